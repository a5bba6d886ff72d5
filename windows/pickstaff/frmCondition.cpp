#include "pickstaff/frmCondition.h"

#include <QCheckBox>
#include <QToolBar>

#include "desktop/Messages.h"
#include "pickstaff/frmMatching.h"
#include "pickstaff/frmPgr.h"
#include "queries/QueryCenter.h"
#include "start/Icons.h"
#include "ui_ChoiceDialog.h"

namespace pickstaff {

frmCondition::frmCondition(Selection& selection, QWidget* parent)
    : ChoiceDialog(selection, "frmCondition", "条件选择", parent), chkAppend_(new QCheckBox) {
    ui_->fraNotSelect->hide();
    ui_->moves->hide();
    auto* tools = new QToolBar;
    tools->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    tools->addAction(start::icon("search"), "条件查询", this, &frmCondition::ask);
    tools->addAction(start::icon("search"), "模糊查询", this, &frmCondition::askFuzzy)
        ->setObjectName("fuzzy");
    ui_->outer->insertWidget(0, tools);
    chkAppend_->setObjectName("chkAppend");
    chkAppend_->setText("覆盖：如果选择是则覆盖原来选择的人员，否则追加到选择的人员");
    chkAppend_->setChecked(selection.isProposal());  // or the found ones would be lost among the proposed
    ui_->outer->insertWidget(2, chkAppend_);
    onChange(chosen()->persons(), &PersonListModel::checkedByUser, [] {});
}

void frmCondition::readLists() {
    chosen()->persons()->setCheckable(selection_.settings().IsHaveCheck);
    chosen()->persons()->setPersons(read([this] { return selection_.all(); }));
}

Selection::Write frmCondition::how() const {
    return chkAppend_->isChecked() ? Selection::ReplaceAndEmpty : Selection::Append;
}

void frmCondition::ask() {
    const Settings& settings = selection_.settings();
    queries::QueryCenter center;
    center.setViewer(settings);
    center.ShowCompoundQuery(isVisible() ? this : parentWidget());
    addFound(center.Condition());
}

void frmCondition::askFuzzy() {
    frmMatching dialog(selection_, this);
    if (dialog.exec() == QDialog::Accepted) addFound(dialog.Condition());
}

void frmCondition::addFound(const QString& keyQuery) {
    if (keyQuery.isEmpty()) return;
    Listed found;
    const bool ran = attempt([&] { frmPgr(this).run([&] { found = selection_.found(keyQuery); }); });
    if (!ran) return;
    if (found.persons.isEmpty()) {
        desktop::MsgBox(this, "没有查询到结果！", "信息提示");
        return;
    }
    // The persons of the selection stood there only as long as nothing was found.
    if (!touched_) chosen()->persons()->setPersons({});
    chosen()->persons()->add(std::move(found));
    touched_ = true;
    listsChanged();
}

}  // namespace pickstaff
