/*
 * Shows one set of the person's records in an editable grid and decides whether the wizard may go
 * on from it. load() points the grid at the set; next() stores what is typed, checks the stored
 * records and, on the post and athlete pages, has the wages computed. Missing education stops the
 * user, while doubtful records only raise a question. The grid's edit button governs which
 * commands are enabled.
 */
#include "intake/SetPage.h"

#include <QLabel>
#include <QMenu>
#include <QVBoxLayout>

#include "desktop/Messages.h"
#include "start/dlgProgress.h"

namespace intake {

PersonGrid::PersonGrid(Session& session, const QString& title)
    : session_(session), commands_(this, title), bar_(new QToolBar), grid_(new grid::Rowpad) {
    grid_->setObjectName("Rowpad1");
    grid_->setEmptyText("没有记录。需要时选择“增加”；不能增加时，先按下“编辑”。");
    bar_->setObjectName("Toolbar1");
    bar_->setIconSize({18, 18});
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->setSpacing(4);
    layout->addWidget(bar_);
    layout->addWidget(grid_, 1);
    setFocusProxy(grid_);
    commands_.add({"add", "增 加", [this] { grid_->AddRecord(); }, "add", "Ctrl+L", "增加一条记录"});
    commands_.add({"insert", "插 入", [this] { grid_->InsertRecord(); }, "insert", "Ctrl+I", "插入一条记录"});
    commands_.add(
        {"delete", "删 除", [this] { grid_->DeleteRecord(); }, "remove", "Ctrl+Delete", "删除选择的记录"});
    commands_.add({"YnEdit", "编 辑", {}, "edit", "F4"})->setCheckable(true);
    commands_.add({"refresh", "刷新", [this] { refresh(); }, "refresh", "F5"});
    commands_.add({"qingkong", "清空", [this] { grid_->ClearCell(); }, "clear", "", "清空当前单元格"});
    connect(grid_, &grid::Rowpad::Edited, this, &PersonGrid::edited);
    connect(commands_["YnEdit"], &QAction::toggled, this, &PersonGrid::update);
    connect(grid_, &grid::Rowpad::PointerClick, this, [this](int button, const QPoint& at) {
        QMenu menu;
        commands_.place(&menu, {"qingkong"});
        if (button == 2) menu.exec(at);
    });
    // Comes after the connections: the toggled signal runs update(), which gives the grid and the
    // commands their first state.
    commands_["YnEdit"]->setChecked(true);
}

void PersonGrid::setEditing(bool on) {
    commands_["YnEdit"]->setChecked(on);
}

void PersonGrid::update() {
    const bool isEditing = commands_["YnEdit"]->isChecked(), isMain = grid_->SetID.endsWith("001");
    // Editing can't end while the cell refuses its content. Checking the button again runs
    // update() a second time, now with editing on, so this call has nothing left to do.
    if (!isEditing && !grid_->CommitEdit()) return commands_["YnEdit"]->setChecked(true);
    grid_->AllowEdit = isEditing;
    for (const char* key : {"add", "insert", "delete"}) commands_.enable(key, isEditing && !isMain);
    commands_.enable("qingkong", isEditing);
}

void PersonGrid::showSet(const QString& set, const QString& fields, const QString& rows) {
    const newcomers::Intake& intake = session_.person();
    grid_->setViewer(session_.personViewer());
    // Must follow setViewer(), whose viewer has all fields open; an empty list leaves them so.
    if (!fields.isEmpty()) grid_->rights.F_Priv = common::Granted::of(fields);
    grid_->AppPath = session_.AppDir;
    grid_->ModuleCode = "DR";
    grid_->SetID = set;
    grid_->Condition = intake.persons();
    grid_->MasterB0110 = set == "A001" ? QString() : intake.person().unit;
    grid_->MasterA0100 = set == "A001" ? QString() : intake.person().person;
    grid_->HistoryCondition = rows;
    update();
    refresh();
}

// A record in which nothing was entered is none.
bool PersonGrid::commit() {
    if (!grid_->CommitEdit()) return false;
    grid_->DropEmpty();
    return true;
}

void PersonGrid::refresh() {
    // Reloading would drop what is being typed, so nothing is reloaded until the cell is stored.
    if (!grid_->CommitEdit()) return;
    grid_->OpenData();
    grid_->ShowData();
    grid_->RefreshGrid();
}

// The checks below compare the address of kind_ with educationPage, postPage and athletePage. Pass
// those very objects: a copy with equal contents would miss their special rules.
SetPage::SetPage(Session& session, const SetPageKind& kind)
    : Page(session), kind_(kind), grid_(new PersonGrid(session, kind.caption)) {
    setObjectName(kind.name);
    setWindowTitle(kind.caption);
    auto* hint = new QLabel(kind.hint);
    hint->setWordWrap(true);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(hint);
    layout->addWidget(grid_, 1);
    setFocusProxy(grid_);
    grid_->place({"add", "insert", "delete", "YnEdit", "refresh", "qingkong"});
}

// A page without a fixed set shows the posts of the current kind of staff, so the answer can
// change with the first step.
QString SetPage::set() const {
    return *kind_.set ? kind_.set : person().kind().posts;
}

void SetPage::load() {
    const QString set = this->set();
    // Posts that an earlier run worked out are no entries of the officer.
    grid_->showSet(set, session_.items("DISPLAY_ITEMS_", set), *kind_.set ? "" : "isnull(Status2,'')=''");
}

// Asks whether a record may go without a wage.
bool SetPage::mayPassOver() {
    const newcomers::Intake& intake = person();
    // The education of an athlete never counts.
    if (!kind_.needed || (&kind_ == &educationPage && intake.kind().isAthlete())) return true;
    // Records are numbered from 1, and 0 means nothing found. The first check that finds something
    // wins, so their order is their priority: with 0 incomplete, record 3 in the future and record
    // 2 before work began, the question names record 3. Record 2 comes up only after 3 is put
    // right.
    int record = intake.incompleteRecord(set());
    QString what = "没有填全", advice = QString("要填写%1。").arg(kind_.needed);
    const auto otherwise = [&](int found, const QString& why, const QString& help) {
        if (record > 0 || found == 0) return;
        record = found;
        what = why;
        advice = help;
    };
    otherwise(intake.futureRecord(set()), "晚于本月", "请检查时间。");
    if (&kind_ == &postPage) {
        otherwise(intake.postOfOtherStaff(), QString("不是%1的岗位").arg(intake.kind().caption),
                  "请检查“岗位等级”，或者返回第一步改选人员类别。");
        otherwise(intake.postBeforeWork(), "早于参加工作时间", "请检查任职的时间。");
        otherwise(intake.postBesideReform(), "早于2006年7月，与套改的职务（等级）不同",
                  "请检查任职的时间，或者在“录入基础信息”中改正2006年7月时的职务。");
    }
    return record == 0 ||
           desktop::MsgBox(this, {.text = QString("第 %1 条记录%2，计算工资时不起作用。是否继续？\n\n%3")
                                              .arg(record)
                                              .arg(what, advice),
                                  .title = {},
                                  .icon = desktop::Icon::Question,
                                  .buttons = desktop::Buttons::OkCancel,
                                  .loses = true}) == desktop::Answer::Ok;
}

// commit() comes first because the checks look at stored records. On the post and athlete pages a
// result that is still valid is kept, and otherwise compute() decides; other pages pass without
// computing.
bool SetPage::next() {
    if (!commit()) return false;
    if (&kind_ == &educationPage && !person().kind().isAthlete() && !person().hasEducation()) {
        desktop::MsgBox(this, "请录入学历信息！\n\n" + person().educationNeeded(), "信息提示");
        return false;
    }
    if (!mayPassOver()) return false;
    return (&kind_ != &postPage && &kind_ != &athletePage) || person().isComputed() || compute();
}

// The last set is complete: the wages can be worked out.
bool SetPage::compute() {
    // Asked before anything is computed, so a refusal leaves the corrected result as it is and the
    // page stays.
    if (!mayRecompute()) return false;
    QStringList lacking;
    {
        // The block ends the progress window before the message below appears.
        start::dlgProgress progress("正在计算...", this);
        progress.setPatience(300);
        lacking = person().compute([&](const QString& caption, int done, int steps) {
            progress.tell(caption);
            progress.advance(done, steps);
        });
    }
    // What is lacking is only reported; the wizard goes on all the same.
    if (!lacking.isEmpty()) desktop::MsgBox(this, lacking.join('\n'), "信息提示");
    return true;
}

}  // namespace intake
