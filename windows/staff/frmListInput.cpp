/*
 * Shows the persons or units of the node chosen in the tree in an upper list and, if wanted, the
 * rows of the current one in a lower list with a tab for each sub-set. A click in the tree leads
 * through nodeClicked() to showMain(), and a new row above leads through rowChanged() to
 * showSubList(). Commands go to the list that isMainActive_ names. Before other rows are shown,
 * open input has to be accepted; if it is refused, the window goes back to where it was typed.
 */
#include "staff/frmListInput.h"

#include <QApplication>
#include <QMenu>
#include <QScopedValueRollback>
#include <QSignalBlocker>

#include "business/BusinessQuery.h"
#include "common/Records.h"
#include "desktop/Messages.h"
#include "desktop/SaveFile.h"
#include "lists/DAfrmEditOption.h"
#include "lists/dlgSchemes.h"
#include "staff/MainForm.h"
#include "start/SuiteConfig.h"
#include "ui_frmListInput.h"
#include "ui_pageGeneral.h"

namespace staff {

using grid::Rowpad;
using tree::TreeNode;

namespace {

// Given to the lower list as its master when there is no current person, so that it comes out
// empty.
constexpr auto nobody = "AAAAAAAAAA";  // a key that matches no person

}  // namespace

frmListInput::frmListInput(MainForm& main) : ChildWindow(main), ui_(std::make_unique<Ui::frmListInput>()) {
    ui_->setupUi(this);
    ui_->img_tree->setStretchFactor(1, 1);
    ui_->Tab_Rowpad1->setExpanding(false);
    ui_->Picture2->hide();
    addAnswers();
    connectGrid(*ui_->Rowpad2);
    connectGrid(*ui_->Rowpad1);
    // After a refused value the lower list may still hold the input, so commands turn to the upper
    // list only if the click went through.
    connect(ui_->AddTree1, &tree::VQXAddTree::NodeClick, this, [this] {
        if (nodeClicked()) turnToMain();  // who is added next belongs there
    });
    connect(ui_->Rowpad2, &Rowpad::RowChanged, this, &frmListInput::rowChanged);
    connect(ui_->Tab_Rowpad1, &QTabBar::currentChanged, this, &frmListInput::tabChanged);
    ui_->Tab_Rowpad1->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(ui_->Tab_Rowpad1, &QWidget::customContextMenuRequested, this, &frmListInput::listTabs);
}

frmListInput::~frmListInput() = default;

Rowpad& frmListInput::mainList() {
    return *ui_->Rowpad2;
}
Rowpad& frmListInput::ActiveRowpad() {
    return isMainActive_ ? *ui_->Rowpad2 : *ui_->Rowpad1;
}
QString frmListInput::mainSet() const {
    return ui_->Rowpad2->SetID;
}
common::PersonKey frmListInput::current() const {
    return {ui_->Rowpad2->CurrentB0110(), ui_->Rowpad2->CurrentA0100()};
}
bool frmListInput::isUnitMainSet() const {
    return isMainActive_ && mainSet() == "B001";
}

// --- commands ---

// What a command does in the list that had the focus last.
void frmListInput::answerGrid(const QString& command, void (Rowpad::*act)(), bool changesRows) {
    // The list is looked up when the command runs, not when it is registered, so one entry serves
    // both lists. A command that changes rows also needs editing switched on and at least one row.
    answer(
        command, [this, act] { (ActiveRowpad().*act)(); },
        [this, changesRows] { return !changesRows || (isEditing_ && ActiveRowpad().RecordCount() > 0); });
}

void frmListInput::answerNewRow(const QString& command, void (Rowpad::*act)()) {
    answer(
        command,
        [this, act] {
            // Stores the typed cells first and stops if one is refused, as the new row would take
            // the user away from it.
            if (!commitCells()) return;
            // A new person is placed at the node chosen in the tree; units get an empty place.
            ui_->Rowpad2->AddRecordValues =
                session_.isForUnits() ? common::Place() : ui_->AddTree1->NodePath();
            (ActiveRowpad().*act)();
        },
        [this] { return isEditing_ && !isUnitMainSet(); });
}

void frmListInput::addAnswers() {
    answer(
        "Save", [this] { ActiveRowpad().CommitEdit(); }, [this] { return isEditing_; });
    answerNewRow("AddRec", &Rowpad::AddRecord);
    answerNewRow("InsertRec", &Rowpad::InsertRecord);
    answerGrid("Cut", &Rowpad::CutCells, true);
    answerGrid("Copy", &Rowpad::CopyCells);
    answerGrid("Paste", &Rowpad::PasteCells, true);
    if (!session_.isForUnits()) {  // units keep the order of the organisation
        answerGrid("MarkMoveRow", &Rowpad::MarkMoveRow, true);
        answerGrid("InsertMovedRow", &Rowpad::InsertMovedRow, true);
    }
    answer("FieldCheck", [this] { checkFields(); });
    answerGrid("FieldAdjust", &Rowpad::AdjustFields);
    answerGrid("Search", &Rowpad::FindRecord);
    answerGrid("FitCol", &Rowpad::RefreshGrid);
    const auto hasRows = [this] { return ActiveRowpad().RecordCount() > 0; };
    answer(
        "DeleteRec", [this] { ActiveRowpad().DeleteRecord(); },
        [this] { return isEditing_ && ActiveRowpad().MayDelete(); });
    // The flag serves as index: 1 is the upper list, 0 the lower. Each list has undo steps of its
    // own.
    answer(
        "undo", [this] { ActiveRowpad().ShowUndoList(false); }, [this] { return mayUndo_[isMainActive_]; });
    answer(
        "selundoitem", [this] { ActiveRowpad().ShowUndoList(true); },
        [this] { return mayUndo_[isMainActive_]; });
    answer(
        "SetFixedCol", [this] { ActiveRowpad().setFixedCols(ActiveRowpad().CurrentCol()); }, hasRows);
    answer(
        "cancelFixedCol", [this] { ActiveRowpad().setFixedCols(0); },
        [this] { return ActiveRowpad().FixedCols() > 0; });
    answer("SortShow", [this] {
        lists::arrange(*ui_->Rowpad2, lists::Schemes::Sorting, CurrentSortId);
        // Stored for each category by itself, and read again by showCategory().
        start::SuiteConfig().WriteIni(session_.ownSection(), "Sort " + session_.CurrentTypeId,
                                      QString::number(CurrentSortId));
    });
    answer("GroupShow", [this] { lists::arrange(*ui_->Rowpad2, lists::Schemes::Grouping, CurrentGroupId); });
    answer("OptionShow", [this] { OptionShow(); });
    answer("ToTree", [this] { ui_->AddTree1->setFocus(); });
    answer("ToList", [this] { ui_->Rowpad2->setFocus(); });
    answer(
        "ToSubList",
        [this] {
            // If a cell is refused the lower list isn't opened and the focus stays with the input.
            if (!setSubListVisible(true)) return;
            // The command may come from the keyboard, so the tick of the menu entry is set to
            // match.
            main_.commands()["subset"]->setChecked(true);
            ui_->Rowpad1->setFocus();
        },
        [this] { return ui_->Tab_Rowpad1->count() > 0; });
    for (const auto& [command, by] : {std::pair("NextSubSet", 1), {"FormerSubSet", -1}})
        answer(
            command,
            [this, by = by] {
                // Adding the count keeps the sum from going below zero: from tab 0 of 5 backwards,
                // (0 - 1 + 5) % 5 = 4. The count isn't zero, since the command is possible only
                // with tabs. While the lower list is hidden the first call only shows it.
                const int count = ui_->Tab_Rowpad1->count();
                if (isSubListWanted_) ui_->Tab_Rowpad1->setCurrentIndex((tab_ + by + count) % count);
                run("ToSubList");
            },
            [this] { return isPossible("ToSubList"); });
    // Makes the action for a switch of the active list. Input is stored first, because ShowData()
    // reads the rows anew under the changed setting.
    const auto toggled = [this](bool grid::RowpadSettings::*member) {
        return [this, member] {
            Rowpad& grid = ActiveRowpad();
            if (!grid.CommitEdit()) return;
            grid.*member = !(grid.*member);
            grid.ShowData();
        };
    };
    answer(
        "CurrentRec", toggled(&Rowpad::CurrentRecordsOnly), [] { return true; },
        [this] { return ActiveRowpad().CurrentRecordsOnly; });
    answer(
        "WriteMode", toggled(&Rowpad::WriteMode), [] { return true; },
        [this] { return ActiveRowpad().WriteMode; });
    answer(
        "exportText", [this] { save(Rowpad::TextFile); }, hasRows);
    answer(
        "exportWorkbook", [this] { save(Rowpad::Workbook); }, hasRows);
}

// The area of windows forgets what had the focus in one that comes back, and others may have written rows.
void frmListInput::takeFocus() {
    for (Rowpad* grid : {ui_->Rowpad2, ui_->Rowpad1}) grid->ReadAgain();
    const QWidget* focus = QApplication::focusWidget();
    // Focus that is already in the tree or a list is left there. Otherwise the list last used gets
    // it.
    for (const QWidget* each : QList<QWidget*>{ui_->AddTree1, ui_->Rowpad2, ui_->Rowpad1})
        if (each == focus || each->isAncestorOf(focus)) return;
    ActiveRowpad().setFocus();
}

// Typing goes on in the list, wherever the command was chosen.
void frmListInput::run(const QString& command) {
    ChildWindow::run(command);
    if (command != "ToTree" && !ActiveRowpad().isAncestorOf(QApplication::focusWidget()))
        ActiveRowpad().setFocus();
}

void frmListInput::checkFields() {
    // Looked up for its name in the question. If the list shows no set of this category, nothing
    // is asked or checked.
    const auto set = std::ranges::find(sets_, ActiveRowpad().SetID, &common::NamedSet::id);
    if (set != sets_.end() &&
        desktop::MsgBox(this, "即将对" + set->name + "进行指标审核", {}, desktop::Icon::Question,
                        desktop::Buttons::OkCancel) == desktop::Answer::Ok)
        ActiveRowpad().CheckFields();
}

void frmListInput::save(Rowpad::Format format) {
    // A value still being typed is stored before the export, and if it is refused there is no
    // export.
    if (!ActiveRowpad().CommitEdit()) return;
    const QString file = desktop::askWhereToSave(
        this, {.title = "保存到",
               .name = session_.category().name,
               .kinds = format == Rowpad::TextFile ? "文本文件 (*.txt);;所有文件 (*)"
                                                   : "Excel文件 (*.xlsx);;所有文件 (*)"});
    if (!file.isEmpty() && ActiveRowpad().ExportData(format, file))
        desktop::MsgBox(this, "已导出到：" + file, {});
}

void frmListInput::connectGrid(Rowpad& grid) {
    // Copied into the handlers below, so that each one knows which list it speaks for.
    const bool isMain = &grid == ui_->Rowpad2;
    connect(&grid, &Rowpad::GotFocus, this, [this, isMain] {
        isMainActive_ = isMain;
        emit stateChanged();
    });
    connect(&grid, &Rowpad::StateChanged, this, [this, isMain] {
        if (isMainActive_ == isMain) emit stateChanged();
    });
    // Remembered for the inactive list too: when it gets the focus, its undo command has to be
    // right at once.
    connect(&grid, &Rowpad::UndoStateChanged, this, [this, isMain](bool mayUndo) {
        mayUndo_[isMain] = mayUndo;
        if (isMainActive_ == isMain) emit stateChanged();
    });
    // Queued, because following reads this very list again and mustn't do so while the list is
    // still sending the signal.
    connect(&grid, &Rowpad::PlaceGone, this, &frmListInput::followOrganisation, Qt::QueuedConnection);
    connect(&grid, &Rowpad::PointerClick, this, [this](int button, const QPoint& at) {
        if (button == 2 && !businesses_) main_.commands()["rowpadPopup"]->menu()->popup(at);
    });
    // Both may show the same rows.
    Rowpad& other = isMain ? *ui_->Rowpad1 : *ui_->Rowpad2;
    connect(&grid, &Rowpad::Edited, &other, &Rowpad::ReadAgain);
    connect(&grid, &Rowpad::Progress, this, [this](int percent) { main_.showProgress(percent); });
    connect(&grid, &Rowpad::KeyDown, this, [this, isMain](int key, Qt::KeyboardModifiers modifiers) {
        // A person goes only with a second key pressed, a row of a sub-set with one.
        if (key == Qt::Key_Delete && (!isMain || modifiers != Qt::NoModifier))
            main_.commands()["mnuDeleteRec"]->trigger();
    });
}

// --- what is shown ---

void frmListInput::load() {
    const start::SuiteConfig config;
    // Widths are stored in twips, 1,440 to the inch, so the default of 3600 is 2.5 inches.
    // saveLayout() multiplies by the same factor that is divided by here.
    const int tree = config.number(session_.isForUnits() ? "UnitTreeWidth" : "PersonTreeWidth", 3600) /
                     start::twipsPerPixel;
    ui_->img_tree->setSizes({tree, std::max(width() - tree, 600)});
    ui_->AddTree1->CurrentUnit =
        session_.isForUnits() ? QString() : config.CurrentUnitCode(session_.CurrentUser);
    for (Rowpad* grid : {ui_->Rowpad2, ui_->Rowpad1}) grid->read(session_.AppDir, grid->objectName());
    tellWhatToAdd();
    showCategory();
}

// Open businesses are only looked at.
void frmListInput::tellWhatToAdd() {
    ui_->Rowpad1->setEmptyText(
        businesses_ ? "没有记录。" : "没有记录。需要时按下“编辑”，单击这里（Ctrl+3），再选择“增加”。");
    if (!session_.isForUnits())
        ui_->Rowpad2->setEmptyText(businesses_ ? "这里没有正在办理业务的人员。"
                                               : "这里没有人员。在左边选中部门，按下“编辑”，再选择“增加”。");
}

void frmListInput::saveLayout() const {
    start::SuiteConfig().setNumber(session_.isForUnits() ? "UnitTreeWidth" : "PersonTreeWidth",
                                   ui_->img_tree->sizes().value(0) * start::twipsPerPixel);
}

void frmListInput::applySettings() {
    for (Rowpad* grid : {ui_->Rowpad2, ui_->Rowpad1}) {
        // Set before the lists are opened: showCategory() and RefreshView() both call this first,
        // the latter after the session has read its rights and settings again.
        grid->setViewer(session_.viewer());
        grid->AppPath = session_.AppDir;
        grid->ModuleCode = session_.edition().moduleCode;
        grid->ColumnScheme = session_.hiddenFields();
    }
    tree::VQXAddTree& tree = *ui_->AddTree1;
    tree.setViewer(session_.viewer());
    tree.ShowStation = session_.showsPosts(main_.options().showstation);
    tree.DepHaveChild = main_.options().dephavechild;
}

void frmListInput::showCategory() {
    sets_ = session_.sets();
    ui_->img_tree->setVisible(!sets_.empty());
    if (sets_.empty()) {
        for (Rowpad* grid : {ui_->Rowpad2, ui_->Rowpad1}) {  // what the former category shows
            grid->SetID.clear();
            grid->ShowData();
        }
        emit stateChanged();
        desktop::MsgBox(this, "没有模块适合看到的指标集", "提示");
        return;
    }
    ui_->Rowpad2->SetID = sets_.front().id;
    applySettings();
    // Read before nodeClicked() opens the list, so that the first reading is already sorted. A
    // category without a stored choice gives an empty text, which toInt() makes 0.
    const QString sorting =
        start::SuiteConfig().ReadIni(session_.ownSection(), "Sort " + session_.CurrentTypeId);
    CurrentSortId = lists::sort(*ui_->Rowpad2, sorting.toInt());
    loadTabs();
    ui_->AddTree1->LoadTree();
    nodeClicked();
}

void frmListInput::loadTabs() {
    // Removing and adding tabs changes the current one, and tabChanged() would answer by reading
    // rows for a half-filled strip. As the signal is blocked, tab_ is set by hand below.
    const QSignalBlocker quiet(ui_->Tab_Rowpad1);
    while (ui_->Tab_Rowpad1->count() > 0) ui_->Tab_Rowpad1->removeTab(0);
    for (const common::NamedSet& set : sets_)
        if (!set.isMain()) {
            // Added without a text to learn its index first; the label counts from one, so index 2
            // begins with (3).
            const int tab = ui_->Tab_Rowpad1->addTab({});
            ui_->Tab_Rowpad1->setTabText(tab, QString("(%1)%2").arg(tab + 1).arg(set.name));
            ui_->Tab_Rowpad1->setTabData(tab, set.id);
        }
    tab_ = 0;
    placeSubList();
}

// Posts have no sub-sets, and so nothing to show below.
void frmListInput::placeSubList() {
    const bool isShown = isSubListWanted_ && ui_->Tab_Rowpad1->count() > 0;
    ui_->Picture2->setVisible(isShown);
    // A hidden list can't take commands, so they turn to the upper one.
    if (!isShown) isMainActive_ = true;
}

bool frmListInput::nodeClicked() {
    tree::VQXAddTree& tree = *ui_->AddTree1;
    if (!commit()) {  // the refused value waits where it was typed
        // The tree has already moved on, so it is put back to the node whose rows are still shown.
        tree.Locate(node_);
        return false;
    }
    // Kept for RefreshView(), which compares it with the tree after a reload, and for going back
    // after a refusal.
    node_ = tree.SelectedCode();
    strtreelocal_ = tree.TreeLocation();
    showMain();
    return true;
}

void frmListInput::showMain(const queries::Asked& filter) {
    Rowpad& list = *ui_->Rowpad2;
    // Replaced on each call, so a call without a filter drops the former one.
    filter_ = filter;
    // The conditions have to be in place before OpenData(), as the list is read by them.
    list.HistoryCondition = filter.query;
    list.DeptCondition = strtreelocal_;
    list.Condition = cxstring();
    list.OpenData();
    list.ShowData();
    list.RefreshGrid();
    tellWhatIsShown();
    emit stateChanged();
}

// An empty list may ask by a code that another program has changed since.
void frmListInput::checkPlace(const QString& code) {
    // While a reload is under way nothing is checked; otherwise a list that stays empty would ask
    // for one reload after another. The reload is queued, since this is called while a list is
    // still being filled.
    if (!isFollowing_ && !code.isEmpty() && code != "UN" &&
        !common::Records::hasPlace(session_.StandardCn, code))
        QMetaObject::invokeMethod(this, &frmListInput::followOrganisation, Qt::QueuedConnection);
}

// Whoever was in front stays there, whatever the code of his unit is now.
void frmListInput::followOrganisation() {
    if (isFollowing_) return;
    // Goes back to false on each way out, even by an exception, so a failed reload doesn't block
    // the next.
    const QScopedValueRollback<bool> following(isFollowing_, true);
    // Taken before the reload, which moves the lists to other rows.
    const common::PersonKey before = current();
    RefreshView(All);
    isStill(before);
}

bool frmListInput::isStill(const common::PersonKey& before) {
    // Only the person's number is compared. Someone who was in unit 0101 and is now in 0203 under
    // the same number still counts as the same, and if nobody was in front there is nothing to
    // lose.
    if (before.isEmpty() || current().person == before.person) return true;
    ui_->Rowpad2->RestorePosition({.row = 0, .top = 1});  // and nobody in his place
    desktop::MsgBox(this, "机构或您的权限刚被更改，原来的人员不在这个列表中。请重新选择。", {},
                    desktop::Icon::Warning);
    return false;
}

// Who isn't in the list may be missing by a query of this morning.
void frmListInput::tellWhatIsShown() {
    QStringList by;
    if (!result.isEverybody() && !businesses_) by << "查询结果：" + result.text();
    if (!filter_.query.isEmpty()) by << "子集过滤：" + filter_.text;
    ui_->lblShown->setText(by.join("；"));
    ui_->lblShown->setVisible(!by.isEmpty());
}

QString frmListInput::cxstring() const {
    return businesses_ ? businesses_->BusinessQuerySql() : result.cxstring();
}

void frmListInput::showBusinesses(const business::BusinessQuery* query) {
    businesses_ = query;
    // While businesses are shown the lists read other tables in place of their own; an empty table
    // of names brings back the usual ones.
    for (Rowpad* grid : {ui_->Rowpad2, ui_->Rowpad1})
        grid->Instead = query ? query->tables() : QHash<QString, QString>();
    tellWhatToAdd();
    showMain();
    // Called by itself, since the same person may be in front as before and rowChanged() then
    // leaves the lower list alone.
    showSubList();
    emit businessesShown();
}

void frmListInput::ShowQuery() {
    if (commit()) showMain();
}

void frmListInput::filter(const queries::Asked& rows) {
    if (!commit()) return;
    showMain(rows);
    turnToMain();
}

// What the user chose for the upper list the next command is for.
void frmListInput::turnToMain() {
    isMainActive_ = true;
    const QWidget* focused = window()->focusWidget();
    // The focus moves only if it was in the lower list. In the tree it stays, so that the user can
    // go on with the arrow keys.
    if (focused && ui_->Rowpad1->isAncestorOf(focused)) ui_->Rowpad2->setFocus();
    main_.showStatus();
    emit stateChanged();
}

// Whose rows are filtered away isn't shown.
QString frmListInput::shownOf(const QString& query) const {
    // Without a filter the rows above decide nothing, and the answer of the base class holds. With
    // one, a person must be in that answer and also have a row that the upper list shows.
    if (filter_.query.isEmpty()) return ChildWindow::shownOf(query);
    const QString category = session_.CurrentTypeId;
    const common::SetTable table(mainSet(), category);
    return queries::keyQuery(
        category, {queries::among(category, ChildWindow::shownOf(query)),
                   queries::among(category, "select " + table.key(table.name()) + " from " + table.name() +
                                                " where " + ui_->Rowpad2->ShownRows())});
}

queries::QueryResult frmListInput::found() const {
    queries::QueryResult out = ChildWindow::found();
    // The filter is added as a step of its own with its text, so that whoever takes over the
    // result can tell how it came about.
    if (!filter_.query.isEmpty()) out.add({shown(), filter_.text});
    return out;
}

void frmListInput::setMainSet(const QString& set) {
    // The set already shown isn't read again, and after a refused value the list stays as it is.
    if (set == mainSet() || !commit()) return;
    ui_->Rowpad2->SetID = set;
    showMain();
    turnToMain();
}

void frmListInput::RefreshView(Refresh what) {
    if (!commit()) return;
    // The session comes first, because applySettings() hands its rights and hidden fields on to
    // the lists and the tree.
    session_.refresh();
    applySettings();
    if (what != List) ui_->AddTree1->LoadTree();
    if (what == Tree) return;
    for (Rowpad* grid : {ui_->Rowpad2, ui_->Rowpad1}) grid->OpenData();  // codes may have new names
    // The chosen unit may have another code now.
    const Rowpad::Place place = ui_->Rowpad2->Position();
    // If the unit changed from 0101 to 0203, the tree now gives 0203 while node_ still says 0101,
    // and the conditions have to be built anew. That drops a filter of rows; the other branch
    // keeps the conditions and so the filter.
    if (what == All || ui_->AddTree1->SelectedCode() != node_) {
        nodeClicked();
        ui_->Rowpad2->RestorePosition(place);
    } else {
        showChanged();
    }
    emit main_.refreshed();
}

int frmListInput::shownCount() const {
    return ui_->Rowpad2->RecordCount();
}

// Reads the rows again under the same conditions and goes back to the same place. The lower list
// is read by hand, as its person may not have changed.
void frmListInput::showChanged() {
    Rowpad& list = *ui_->Rowpad2;
    const Rowpad::Place place = list.Position();
    list.ShowData();
    list.RestorePosition(place);
    showSubList();
    emit stateChanged();
}

void frmListInput::OptionShow() {
    lists::DAfrmEditOption dialog(ActiveRowpad(), {.defaults = session_.edition().defaultLook}, this);
    auto* page = new QWidget;
    Ui::pageGeneral general;
    general.setupUi(page);
    dialog.addPage(page, page->windowTitle());
    const std::pair<QCheckBox*, const char*> switches[] = {{general.undomodel, "mnuundomodel"},
                                                           {general.autofieldcheck, "mnuautoFieldCheck"},
                                                           {general.contract, "mnucontractitem"},
                                                           {general.dephavechild, "mnuhavechild"}};
    for (const auto& [box, key] : switches) {
        const QAction* command = main_.commands()[key];
        // A switch without a command in this program is hidden, and left out again when the
        // settings are applied.
        box->setVisible(command);
        box->setChecked(command && command->isChecked());
    }
    (main_.isEditing() ? general.Edit : general.Lock)->setChecked(true);
    // The handlers hold references to locals, which is sound because exec() returns only when the
    // dialog has closed.
    connect(&dialog, &lists::DAfrmEditOption::defaultsShown, this, [&] {
        for (const auto& [box, key] : switches) box->setChecked(false);
    });
    connect(&dialog, &lists::DAfrmEditOption::applied, this, [&] {
        // Only a switch that differs is set, as each change may make the window read its lists
        // again.
        for (const auto& [box, key] : switches)
            if (const QAction* command = main_.commands()[key];
                command && box->isChecked() != command->isChecked())
                main_.setOption(key, box->isChecked());
        main_.setEditing(general.Edit->isChecked());
    });
    dialog.exec();
}

// --- the rows of one person ---

bool frmListInput::setSubListVisible(bool isVisible) {
    // Checked before anything is changed, so after a refused value the lists stay as they are and
    // the caller learns it by false.
    if (!commitCells()) return false;
    if (!isVisible) turnToMain();
    isSubListWanted_ = isVisible;
    placeSubList();
    // A lower part that was pushed shut would stay invisible, so it gets a quarter of the height.
    if (ui_->Image1->sizes().value(1) == 0) ui_->Image1->setSizes({3 * height() / 4, height() / 4});
    showSubList();
    main_.showStatus();
    return true;
}

QString frmListInput::place() const {
    return QString("行:%1/%2").arg(ui_->Rowpad2->CurrentRow()).arg(ui_->Rowpad2->RecordCount());
}

void frmListInput::rowChanged(int row) {
    main_.showStatus();
    if (ui_->Rowpad2->RecordCount() == 0) checkPlace(node_);
    if (!ui_->Picture2->isVisibleTo(this)) return;
    // The same person on a real row needs no new reading. Row 0 means that no row is current, and
    // then the lower list has to be emptied.
    if (shownPerson_ == current() && row > 0) return;
    if (!ui_->Rowpad1->CommitEdit()) {  // a refused value belongs to the person whose rows are shown
        // Goes back to the row of the person whose value was refused. Queued, because the upper
        // list is still changing its row while it sends this signal.
        QMetaObject::invokeMethod(
            this, [this] { ui_->Rowpad2->RestorePosition(place_); }, Qt::QueuedConnection);
        return;
    }
    showSubList();
}

void frmListInput::tabChanged(int tab) {
    if (ui_->Rowpad1->CommitEdit()) {
        tab_ = tab;
        return showSubList();
    }
    // Going back to the former tab would send the signal again and check the same refused value a
    // second time.
    const QSignalBlocker quiet(ui_->Tab_Rowpad1);
    ui_->Tab_Rowpad1->setCurrentIndex(tab_);
}

// All sub-sets below each other: the strip has room for a few.
void frmListInput::listTabs(const QPoint& at) {
    QMenu menu;
    for (int tab = 0; tab < ui_->Tab_Rowpad1->count(); ++tab)
        menu.addAction(ui_->Tab_Rowpad1->tabText(tab), this,
                       [this, tab] { ui_->Tab_Rowpad1->setCurrentIndex(tab); });
    menu.exec(ui_->Tab_Rowpad1->mapToGlobal(at));
}

void frmListInput::showSubList() {
    // Nothing is read for a hidden list. The comparison with the count also covers a strip without
    // tabs, where tab_ is 0.
    if (!ui_->Picture2->isVisibleTo(this) || tab_ >= ui_->Tab_Rowpad1->count()) return;
    Rowpad& list = *ui_->Rowpad1;
    // Kept together with the place: rowChanged() compares the next person with this one and
    // returns to this place if his input is refused.
    shownPerson_ = current();
    place_ = ui_->Rowpad2->Position();
    const bool isSomebody = !shownPerson_.isEmpty();
    list.MasterB0110 = isSomebody ? shownPerson_.unit : nobody;
    list.MasterA0100 = isSomebody ? shownPerson_.person : nobody;
    list.AllowRecordEdit = isEditing_ && isSomebody;
    // The set is opened only when the tab changes. Going from person to person changes only the
    // keys, for which ShowData() is enough.
    if (const QString set = ui_->Tab_Rowpad1->tabData(tab_).toString(); set != list.SetID) {
        list.SetID = set;
        list.OpenData();
    }
    list.ShowData();
    list.RefreshGrid();  // each person's texts are as long as they are
    if (list.RecordCount() == 0) checkPlace(shownPerson_.unit);
}

// --- state ---

bool frmListInput::commit() {
    // For leaving the current person. The order matters: cells first, then empty rows below, and
    // last the newcomer above, who can still be refused.
    if (!commitCells()) return false;
    ui_->Rowpad1->DropEmpty();  // an empty row of his would keep a newcomer
    return ui_->Rowpad2->SettleNewcomer();
}

void frmListInput::dropEmpty() {
    // The lower list first, for the same reason as in commit().
    for (Rowpad* grid : {ui_->Rowpad1, ui_->Rowpad2}) grid->DropEmpty();
}

// While the user stays with his person.
bool frmListInput::commitCells() {
    // If the upper list refuses, the lower one isn't asked, so the user deals with one refused
    // value at a time.
    return ui_->Rowpad2->CommitEdit() && ui_->Rowpad1->CommitEdit();
}

bool frmListInput::mayClose() {
    return ui_->Rowpad2->CloseEdit() && ui_->Rowpad1->CloseEdit() && commit();
}

void frmListInput::follow(const ViewOptions& options) {
    for (Rowpad* grid : {ui_->Rowpad2, ui_->Rowpad1}) {
        grid->UndoMode = options.undomodel;
        grid->IsContractField = options.contract;
        grid->AutoFieldCheck = options.autofieldcheck;
    }
    tree::VQXAddTree& tree = *ui_->AddTree1;
    // The tree is read again only if posts appear or vanish in it. A change of dephavechild leaves
    // its nodes as they are and needs only the persons of the node again; if neither changed,
    // nothing is read.
    const bool hasOtherNodes = !session_.isForUnits() && tree.ShowStation != options.showstation;
    if (!hasOtherNodes && tree.DepHaveChild == options.dephavechild) return;
    tree.DepHaveChild = options.dephavechild;
    if (hasOtherNodes) {
        tree.ShowStation = options.showstation;
        tree.LoadTree();
    }
    nodeClicked();
}

void frmListInput::setEditing(bool isOn) {
    isEditing_ = isOn;
    for (Rowpad* grid : {ui_->Rowpad2, ui_->Rowpad1}) grid->AllowEdit = isOn;
    ui_->Rowpad2->AllowRecordEdit = isOn;
    // Rows below need a person to belong to. showSubList() sets this again whenever the person
    // changes.
    ui_->Rowpad1->AllowRecordEdit = isOn && !shownPerson_.isEmpty();
}

}  // namespace staff
