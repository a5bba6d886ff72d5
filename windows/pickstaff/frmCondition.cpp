#include "pickstaff/frmCondition.h"

#include <QCheckBox>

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
    auto* queries = new QHBoxLayout;
    ui_->outer->insertLayout(0, queries);
    const auto add = [&](const QString& caption, void (frmCondition::*ask)()) {
        auto* button = new QPushButton(start::icon("search"), caption);
        button->setAutoDefault(false);
        queries->addWidget(button);
        connect(button, &QPushButton::clicked, this, ask);
        return button;
    };
    auto *exact = add("条件查询(&Q)", &frmCondition::ask),
         *fuzzy = add("模糊查询(&F)", &frmCondition::askFuzzy);
    fuzzy->setObjectName("fuzzy");
    queries->addStretch();
    chkAppend_->setObjectName("chkAppend");
    chkAppend_->setText("覆盖(&W)：如果选择是则覆盖原来选择的人员，否则追加到选择的人员");
    chkAppend_->setChecked(selection.isProposal());  // or the found ones would be lost among the proposed
    ui_->outer->insertWidget(2, chkAppend_);
    setTabOrder(exact, fuzzy);
    setTabOrder(fuzzy, chosen());
    setTabOrder(chosen(), chkAppend_);
    setTabOrder(chkAppend_, ui_->SupOK);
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
    Listed found;
    center.Find = [&](const queries::Asked& asked, QWidget* window) {
        return find(asked.query, window, found);
    };
    if (center.ShowCompoundQuery(isVisible() ? this : parentWidget())) add(std::move(found));
}

void frmCondition::askFuzzy() {
    Listed found;
    frmMatching dialog(
        selection_, [&](QWidget* window) { return find(dialog.Condition(), window, found); }, this);
    if (dialog.exec() == QDialog::Accepted) add(std::move(found));
}

// False: nobody, and the window that asks stays open.
bool frmCondition::find(const QString& keyQuery, QWidget* window, Listed& found) {
    const bool ran = desktop::attempt(
        window, {}, [&] { frmPgr(window).run([&] { found = selection_.found(keyQuery); }); });
    if (ran && found.persons.isEmpty()) desktop::MsgBox(window, "没有查询到结果！", "信息提示");
    return ran && !found.persons.isEmpty();
}

void frmCondition::add(Listed found) {
    // The persons of the selection stood there only as long as nothing was found.
    if (!touched_) chosen()->persons()->setPersons({});
    chosen()->persons()->add(std::move(found));
    touched_ = true;
    listsChanged();
}

}  // namespace pickstaff
