/*
 * Shows the sets of the person in one grid, where the box picks the set, and offers to save, print
 * or list them. Each of these first commits the grid and stops if that fails, so they work with
 * what was last typed. Saving first tells which stored records would be replaced or deleted.
 */
#include "intake/frmResult.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QVBoxLayout>

#include "desktop/Messages.h"
#include "intake/frmRegistry.h"
#include "reports/SummaryTable.h"

namespace intake {

using desktop::MsgBox;

frmResult::frmResult(Session& session)
    : Page(session), ComList_(new QComboBox), grid_(new PersonGrid(session, "调入结果")) {
    setObjectName("frmResult");
    setWindowTitle("调入结果");
    ComList_->setObjectName("ComList");
    ComList_->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    auto* head = new QHBoxLayout;
    auto* caption = new QLabel("子集(&J)：");
    caption->setBuddy(ComList_);
    head->addWidget(caption);
    head->addWidget(ComList_);
    head->addStretch();
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addLayout(head);
    layout->addWidget(grid_, 1);
    setFocusProxy(grid_);
    start::Commands& commands = grid_->commands();
    commands.add({"save", "保存", [this] { save(); }, "save", "Ctrl+S", "保存以后，可以在工资管理中上报"});
    commands.add({"registry", "审批表", [this] { printForm(); }, "", "Ctrl+P"});
    commands.add({"roster", "花名册", [this] { showRoster(); }, "roster"});
    grid_->place({"save", "registry", "roster", "|", "YnEdit=编辑", "add", "insert", "delete", "refresh"});
    // Only an edit in the wage set has consequences for other amounts. They are worked out by the
    // person, not by the grid, so the grid has to read its rows again.
    connect(grid_, &PersonGrid::edited, this, [this] {
        if (!ComList_->currentText().startsWith("A058")) return;
        desktop::attempt(this, {}, [this] { person().followAmounts(); });
        grid_->readAgain();
    });
    // activated comes only from a choice of the user, not from filling the box, which is why load
    // calls showSet itself.
    connect(ComList_, &QComboBox::activated, this, [this] { grid_->commands().run([this] { showSet(); }); });
}

void frmResult::load() {
    const newcomers::Kind& kind = person().kind();
    // As a string_view, it is compared by its text. A value other than the two tested gets the
    // entry for A030.
    const std::string_view posts = kind.posts;
    ComList_->clear();
    ComList_->addItems({"A001：人员基本信息情况", "A004：学历学位子集"});
    if (!kind.isAthlete())
        ComList_->addItem(posts == "A007"   ? "A007：公务员职务子集"
                          : posts == "A013" ? "A013：机关工人技术等级子集"
                                            : "A030：事业单位岗位子集");
    ComList_->addItems({"A025：考核信息情况子集",
                        kind.isAthlete() ? "A021:运动员情况子集" : "A028：高（低）定子集",
                        "A055：工资变动情况子集", "A058：工资子集"});
    // The last entry is the wage set: index 5 of 6 for athletes, 6 of 7 for others.
    ComList_->setCurrentIndex(ComList_->count() - 1);
    grid_->setEditing(false);
    showSet();
}

void frmResult::showSet() {
    // The first four characters of an entry are the name of its set, so "A055：…" gives A055. New
    // entries have to keep to this form. Edits in the present set are committed before the grid
    // changes.
    if (grid_->commit()) grid_->showSet(ComList_->currentText().left(4));
}

void frmResult::save() {
    if (!commit()) return;
    newcomers::Intake& intake = person();
    const int former = intake.formerRecords();
    const QStringList open = intake.openBusinesses();
    QString lost;
    if (former > 0)
        lost = QString("“%1”原有的 %2 条工资记录%3将由新的工资变动代替。")
                   .arg(intake.name())
                   .arg(former)
                   .arg(intake.settings().overstate ? "在审批通过以后" : "");
    // The name is given once: if the sentence on former records already has it, this one says "他".
    if (!open.isEmpty())
        lost += "已经为" + (lost.isEmpty() ? "“" + intake.name() + "”" : QString("他")) + "保存的“" +
                open.join("”、“") + "”将被删除。";
    // Asks only if something would be lost and there are unsaved entries. Saving again without new
    // entries goes straight through.
    if (!lost.isEmpty() && intake.hasEntries() &&
        MsgBox(this, {.text = lost + "是否保存？",
                      .title = {},
                      .icon = desktop::Icon::Question,
                      .buttons = desktop::Buttons::OkCancel,
                      .loses = true}) != desktop::Answer::Ok)
        return;
    intake.save();
    MsgBox(this,
           intake.settings().overstate
               ? "保存成功!\n\n请在工资管理中选择“业务 – 上报调入人员工资”，交给上级单位审批。"
               : "保存成功!",
           {});
}

void frmResult::printForm() {
    // The commit lets the form include the last edit. The dialog lives until exec returns.
    if (commit()) frmRegistry(session_, this).exec();
}

void frmResult::showRoster() {
    // The roster is built from a query on the person, so the grid's open edit has to be committed
    // first.
    if (!commit()) return;
    reports::SummaryTable table;
    table.setViewer(session_.personViewer());
    table.setPersonSql(person().persons());
    table.setBusinessData(true);
    table.SetBusiness(person().settings().BusinessItemName);
    table.ShowSummary(this);
}

}  // namespace intake
