/*
 * A window to browse, query, count and edit the wage records of persons or units, one set at a
 * time. Category, tree node, set, approval mark and query result together decide what is listed;
 * each handler changes one of them and then calls RefreshForm(), which hands all of them to the
 * grid. Most handlers first call CommitEdit() and give up if a typed value is refused. Statistics
 * and batch changes work on the persons that shown() selects, and updateCommands() derives from
 * the rights and the state what may be done.
 */
#include "paydesk/FrmCxtj.h"

#include <QActionGroup>
#include <QCloseEvent>
#include <QMenu>
#include <QMenuBar>
#include <QScopedValueRollback>
#include <QSignalBlocker>
#include <QToolButton>

#include "cards/frmbddViewWindow.h"
#include "common/Records.h"
#include "grid/NotedRows.h"
#include "lists/DAfrmBatModify.h"
#include "lists/DAfrmEditOption.h"
#include "paydesk/Session.h"
#include "start/dlgProgress.h"
#include "ui_FrmCxtj.h"

namespace paydesk {

using grid::Rowpad;
using queries::QueryCenter;
using queries::QueryResult;

namespace {

// Stem of the names of rights: commands append _CX for queries, _TJ for statistics and _EDIT for
// editing.
const QString function = "FUNC_SALY_MANAGER_XCXX";
// The approval marks of orders can be chosen.
constexpr auto filterSet = "A055", filterField = "M5503", filterClass = "KJ";
constexpr int fixedColumns = 4;  // unit to ID: who a row is for

}  // namespace

FrmCxtj::FrmCxtj(Session& session, MainWindow& main)
    : session_(session),
      main_(main),
      ui_(std::make_unique<Ui::FrmCxtj>()),
      commands_(this, "薪酬福利信息浏览"),
      cmb_zj_(new QComboBox),
      cmb_filter_(new QComboBox),
      setKind_(new QLabel),
      query_(new QLabel) {
    ui_->setupUi(this);
    ui_->imgSplitter->setSizes({240, 900});
    ui_->imgSplitter->setStretchFactor(1, 1);
    cmb_zj_->setObjectName("cmb_zj");
    cmb_filter_->setObjectName("cmb_filter");
    for (QComboBox* box : {cmb_zj_, cmb_filter_}) box->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    setKind_->setBuddy(cmb_zj_);
    ui_->sets->addWidget(setKind_);
    ui_->sets->addWidget(cmb_zj_);
    filterCaption_ = ui_->sets->addWidget(new QLabel("　审批标示："));
    filterAction_ = ui_->sets->addWidget(cmb_filter_);
    ui_->sets->addWidget(query_);
    // These three only define commands. placeCommands() puts them into menus and bars by key, so
    // it has to come after them.
    addQueries();
    addEditing();
    addView();
    placeCommands();
    commands_.setRights(session.rights());

    Rowpad& grid = *ui_->Rowpad2;
    setFocusProxy(&grid);
    grid.read(session.AppDir, grid.objectName());
    connect(&grid, &Rowpad::RowChanged, this, [this, &grid](int row) {
        main_.setUnitPanel(this, QString("行：%1/%2").arg(row).arg(grid.RecordCount()));
    });
    connect(&grid, &Rowpad::StateChanged, this, &FrmCxtj::updateCommands);
    // Queued, because the handler reloads the grid that sends the signal. The grid's own work is
    // finished by then.
    connect(&grid, &Rowpad::PlaceGone, this, &FrmCxtj::followOrganisation, Qt::QueuedConnection);
    connect(&grid, &Rowpad::UndoStateChanged, this, [this](bool mayUndo) {
        mayUndo_ = mayUndo;
        updateCommands();
    });
    connect(&grid, &Rowpad::PointerClick, this, [this](int button, const QPoint& at) {
        if (button == 2) commands_["mnuCk"]->menu()->popup(at);
    });
    connect(&commands_, &start::Commands::done, this, &FrmCxtj::updateCommands);
    connect(ui_->AddTree1, &tree::VQXAddTree::NodeClick, this, &FrmCxtj::nodeClicked);
    connect(cmb_zj_, &QComboBox::activated, this, [this] { commands_.run([this] { chooseSet(); }); });
    connect(cmb_filter_, &QComboBox::activated, this, [this] { commands_.run([this] { RefreshForm(); }); });
    // The marks must be in their box before the first category is chosen, since that already fills
    // the grid. It comes after the connections, too, so that the first load reaches the handlers.
    loadFilter();
    chooseCategory(session.PersonType);
}

// Defined here, where Ui::FrmCxtj is a complete type, as the unique_ptr needs it to delete the
// object.
FrmCxtj::~FrmCxtj() = default;

void FrmCxtj::closeEvent(QCloseEvent* event) {
    // A refused value keeps the window open, and the panel is cleared only when it really closes.
    event->setAccepted(ui_->Rowpad2->CommitEdit());
    if (event->isAccepted()) main_.setUnitPanel(this, {});
}

// A business would begin with an empty record as the current wage.
void FrmCxtj::hideEvent(QHideEvent* event) {
    ui_->Rowpad2->DropEmpty();
    QWidget::hideEvent(event);
}

// --- commands ---

void FrmCxtj::addQueries() {
    // Makes a command out of a window method of QueryCenter. The parameter hides the method ask(),
    // hence this->ask.
    const auto asked = [this](bool (QueryCenter::*ask)(QWidget*), QueryResult::Kind kind) {
        return [=, this] { this->ask(kind, [&](QueryCenter& center) { return (center.*ask)(this); }); };
    };
    commands_.add({"jdquery", "简单查询",
                   [this] {
                       ask(QueryResult::First, [this](QueryCenter& center) {
                           return center.ShowSimpleQuery(*ui_->Rowpad2, this);
                       });
                   },
                   "", "", "", function + "_CX"});
    commands_.add({"compound", "复合查询", asked(&QueryCenter::ShowCompoundQuery, QueryResult::First), "", "",
                   "", function + "_CX"});
    commands_.add({"twoCx", "二次查询", asked(&QueryCenter::ShowSecondQuery, QueryResult::Second), "", "", "",
                   function + "_CX"});
    commands_.add(
        {"location", "查找定位", [this] { ui_->Rowpad2->FindRecord(); }, "", "Ctrl+F", "", function + "_CX"});
    struct Table {
        const char *key, *caption;
        void (QueryCenter::*show)(QWidget*) const;
    };
    // The center is made anew at each click, so the statistics count what is listed at that
    // moment. show is copied because each ends with the loop.
    for (const Table& each : {Table{"single", "简单统计", &QueryCenter::SingleStatistics},
                              {"complex", "综合统计", &QueryCenter::ShowComplexStats},
                              {"simple", "一维分析", &QueryCenter::OneDimensionalAnalysis},
                              {"tool_TwoCount", "二维分析", &QueryCenter::ShowTwoDimensional}})
        commands_.add({each.key, each.caption, [this, show = each.show] { (center().*show)(this); }, "", "",
                       "", function + "_TJ"});
}

void FrmCxtj::addEditing() {
    Rowpad* grid = ui_->Rowpad2;
    commands_
        .add({"Edit", "编辑",
              [this, grid] {
                  // The action has already changed its check when this runs. If the value is
                  // refused while editing is being switched off, the check is set again, so that
                  // the user can correct the value.
                  if (!grid->CommitEdit()) commands_["Edit"]->setChecked(true);
                  grid->setFocus();
              },
              "edit", "F4", "编辑", function + "_EDIT"})
        ->setCheckable(true);
    commands_.add({"Add", "增加", [grid] { grid->AddRecord(); }, "add", "Ctrl+L"});
    commands_.add({"Delete", "删除", [grid] { grid->DeleteRecord(); }, "remove"});
    commands_.add({"plzj", "批量增加", [this] { addForAll(); }});
    commands_.add({"plxg", "批量修改", [this] { modifyAll(); }});
    commands_.add({"mnuundo", "撤消", [grid] { grid->ShowUndoList(false); }, "undo", "Ctrl+Z"});
    commands_.add({"Copy", "复制", [grid] { grid->CopyCells(); }, "", "Ctrl+C"});
    commands_.add({"Paste", "粘贴", [grid] { grid->PasteCells(); }, "", "Ctrl+V"});
}

// The same row for each person, also for those who have none yet.
void FrmCxtj::addForAll() {
    // What was typed is stored and empty records are dropped before the dialog opens, so that the
    // batch starts from finished rows. A refused value ends the command.
    if (!ui_->Rowpad2->CommitEdit()) return;
    ui_->Rowpad2->DropEmpty();
    cards::CardSettings settings;
    settings.setViewer(viewer());
    settings.FunctionCode = mCategory_.startsWith('A') ? "FUNC_WORK" : "FUNC_UNITCARD";
    // The box shows "id:name", and everything after the first colon is the name. "X:a:b" gives
    // "a:b".
    const common::NamedSet set{setId(), cmb_zj_->currentText().section(':', 1)};
    // Reloads only if the dialog reports success; after a cancel the grid stays untouched.
    if (cards::frmbddViewWindow::chooseSet(settings, {set}, shown(), this)) RefreshData();
}

void FrmCxtj::modifyAll() {
    if (!ui_->Rowpad2->CommitEdit()) return;
    ui_->Rowpad2->DropEmpty();
    lists::BatchModify rows(session_.StandardCn, {setId(), mCategory_}, shown(), session_.rights());
    // Lives until the method ends, and so through the dialog that works with its condition.
    const grid::NotedRows noted(session_.StandardCn, *ui_->Rowpad2);
    rows.condition = noted.condition();
    // Follows the view: while only current records are listed, the batch is told that there is no
    // history.
    rows.hasHistory = !ui_->Rowpad2->CurrentRecordsOnly;
    if (lists::DAfrmBatModify(rows, this).exec() == QDialog::Accepted) RefreshData();
}

void FrmCxtj::addView() {
    Rowpad* grid = ui_->Rowpad2;
    commands_.add({"mnu_setcol", "冻结指标", [grid] { grid->setFixedCols(grid->CurrentCol()); }});
    commands_.add({"mnu_cancelcol", "取消冻结", [grid] { grid->setFixedCols(0); }});
    commands_.add({"mnuAllrecord", "所有记录", [this, grid] {
                       if (!grid->CommitEdit()) return;
                       // Drops the query only. The tree node and the approval mark are kept
                       // elsewhere and still apply.
                       result_.showEverybody();
                       RefreshForm();
                   }});
    commands_
        .add({"currec", "当前记录",
              [this, grid] {
                  // After a refusal the check is turned back, so that it agrees with
                  // CurrentRecordsOnly, which has not changed.
                  if (!grid->CommitEdit()) return commands_["currec"]->toggle();
                  grid->CurrentRecordsOnly = commands_["currec"]->isChecked();
                  RefreshForm();
              },
              "history", "", "只显示每人的当前记录"})
        ->setCheckable(true);
    commands_.add({"allrec", "刷新", [this] { RefreshData(); }, "refresh", "F5"});
    commands_.add(
        {"OptionShow", "选项",
         [this, grid] {
             lists::DAfrmEditOption(*grid, {.hasBands = false, .defaults = grid::RowpadLook()}, this).exec();
         },
         "settings"});
    QAction* end = commands_.add({"exit", "返 回", {}, "back", "Ctrl+W", "关闭"});
    // Closing is queued rather than given as the command's action, so that the window closes only
    // after the command has run to its end.
    connect(end, &QAction::triggered, this, &QWidget::close, Qt::QueuedConnection);
}

void FrmCxtj::placeCommands() {
    // The entries must have been added as commands before. "xtlb" starts empty and gets its
    // entries, the categories, at the end of this method.
    const auto menu = [this](const start::Command& command, const QStringList& keys) {
        auto* entries = new QMenu(this);
        commands_.place(entries, keys);
        commands_.add(command)->setMenu(entries);
    };
    menu({"xtlb", "类别", {}, "staff"}, {});
    menu({"query", "查询", {}, "query", "", "信息查询"}, {"jdquery", "compound", "twoCx", "location"});
    menu({"count", "统计", {}, "count", "", "信息统计"},
         {"single", "complex", "|", "simple", "tool_TwoCount"});
    menu({"batch", "批量", {}, "roster", "", "批量增加和修改"}, {"plzj", "plxg"});
    menu({"mnuEdit", "编辑(&E)"},
         {"mnuundo", "|", "Add", "Delete", "|", "Copy", "Paste", "|", "plzj", "plxg"});
    menu({"mnuCk", "查看(&K)"},
         {"mnu_setcol", "mnu_cancelcol", "|", "mnuAllrecord", "currec", "|", "allrec", "OptionShow"});
    commands_.place(menuBar(), {"xtlb=类别(&C)", "query=查询(&Q)", "count=统计(&J)", "mnuEdit", "mnuCk"});
    commands_.place(ui_->tbToolbar, {"xtlb", "query", "count", "|", "Edit", "Add", "Delete", "batch", "|",
                                     "currec", "allrec", "exit"});
    for (QAction* entry : menuBar()->actions()) entry->setIcon({});  // it would stand in place of the text
    // The commands with a menu do nothing by themselves, so their buttons open the menu at once.
    for (auto* button : ui_->tbToolbar->findChildren<QToolButton*>())
        if (button->defaultAction() && button->defaultAction()->menu())
            button->setPopupMode(QToolButton::InstantPopup);
    // The group is exclusive: checking one category unchecks the other.
    auto* kinds = new QActionGroup(this);
    for (const auto& [category, name] : {std::pair(session_.PersonType, session_.PersonTypeName),
                                         std::pair(session_.UnitType, session_.UnitTypeName)}) {
        // A category that the user has no right to gets no entry.
        if (!session_.rights().TYPE_PRIV.has(category)) continue;
        // The category is copied into the action, which outlives the loop variable.
        QAction* kind = commands_["xtlb"]->menu()->addAction(
            category + " " + name, this,
            [this, category = category] { commands_.run([&] { chooseCategory(category); }); });
        kind->setCheckable(true);
        kind->setData(category);
        kinds->addAction(kind);
    }
}

void FrmCxtj::updateCommands() {
    Rowpad& grid = *ui_->Rowpad2;
    // T_Priv2 is tested for changing a set, T_Priv3 for adding rows and T_Priv4 for deleting them.
    // With the first two but not the third, and Edit checked, "Add" is enabled and "Delete" is
    // not. The main set can't be edited here at all.
    const bool isEditing = this->isEditing() && session_.rights().T_Priv2.has(setId());
    // Does not depend on isEditing, or else editing could never be switched on.
    commands_.enable("Edit", !isMainSet() && session_.rights().T_Priv2.has(setId()));
    // Set before the commands below, which read AllowEdit instead of repeating the test.
    grid.AllowEdit = grid.AllowRecordEdit = isEditing && !isMainSet();
    commands_.enable("Add", grid.AllowEdit && session_.rights().T_Priv3.has(setId()));
    commands_.enable("Delete",
                     grid.AllowEdit && session_.rights().T_Priv4.has(setId()) && grid.CurrentRow() > 0);
    commands_.enable("plzj", grid.AllowEdit && session_.rights().T_Priv3.has(setId()));
    commands_.enable("mnuundo", grid.AllowEdit && mayUndo_);
    for (const char* key : {"batch", "plxg", "Paste"}) commands_.enable(key, grid.AllowEdit);
    commands_.enable("twoCx", result_.mayNarrow());
}

// --- what is shown ---

QString FrmCxtj::setId() const {
    // Empty when the user may see no set of the category, since the box then has no entry.
    return cmb_zj_->currentData().toString();
}

queries::Scope FrmCxtj::scope() const {
    return {viewer(), treelocal_};
}

QString FrmCxtj::markShown() const {
    // The mark counts only while its own set is shown, even though the box keeps its choice under
    // other sets. The entry for all marks carries an empty code and gives no condition.
    const QString mark = setId() == filterSet ? cmb_filter_->currentData().toString() : QString();
    return mark.isEmpty() ? QString() : QString(filterField) + "=" + common::quoted(mark);
}

QString FrmCxtj::shown() const {
    // A query for the keys of those listed: tree node, rights and query result first, then the
    // approval mark if one applies. The mark is looked up in the table named by set and category,
    // for category X in A055X. Somebody may have several such rows, hence distinct.
    const QString all = scope().keyQuery(result_.cxstring());
    return markShown().isEmpty() ? all
                                 : "select distinct B0110+A0100 from " + setId() + mCategory_ + " where " +
                                       markShown() + " and B0110+A0100 in (" + all + ")";
}

common::Viewer FrmCxtj::viewer() const {
    common::Viewer out = session_.viewer(mCategory_);
    // Names the same right that the command "Edit" asks for.
    out.changes = function + "_EDIT";
    return out;
}

QueryCenter FrmCxtj::center() const {
    QueryCenter center;
    center.setViewer(viewer());
    center.CodeId = mCategory_.startsWith('A') ? "UN" : "UM";
    center.TreeLocation = treelocal_;
    // Takes in the node, the query and the mark, so that a window of the center works on the same
    // persons as the grid.
    center.RecordFilter = shown();
    QStringList who{result_.text()};
    if (!markShown().isEmpty()) who << "审批标示 " + cmb_filter_->currentText();
    // Without a query its text is empty. Removing it keeps the joining words from standing before
    // the mark alone.
    who.removeAll("");
    center.FilterText = who.join("，其中");
    return center;
}

// Runs a query window and, if it found something the user accepts, lists the answer. The window
// calls Find, perhaps more than once, and the last answer counts. A second query counts records,
// the first one persons or units, depending on whether the category begins with A.
void FrmCxtj::ask(QueryResult::Kind kind, const std::function<bool(QueryCenter&)>& window) {
    if (!ui_->Rowpad2->CommitEdit()) return;
    const bool isSecond = kind == QueryResult::Second;
    const queries::Counting counting{isSecond                     ? "条记录"
                                     : mCategory_.startsWith('A') ? "个人员"
                                                                  : "个单位",
                                     isSecond};
    std::optional<queries::Found> answer;
    QueryCenter center = this->center();
    center.Find = [&](const queries::Asked& query, QWidget* dialog) {
        answer = result_.find(scope(), query, dialog, kind, counting);
        return answer.has_value();
    };
    // Works on a copy. If the window is cancelled, the offer declined or the search fails with an
    // exception, the former result stays in force.
    QueryResult result = result_;
    // The order matters: the answer is read without a check, so the window may return true only
    // after Find has succeeded.
    if (!window(center) || !result.offer(*answer, this)) return;
    auto found = start::withProgress("正在查询...", this, [&] {
        const ado::Turn::Part search(0, 1, ado::Turn::Part::OneStatement);
        return std::make_unique<common::PersonKeys>(session_.StandardCn, result.cxstring());
    });
    // From here on the result refers to the keys just collected instead of the original condition.
    // That is why result_ and found_ have to be replaced together, before the grid is filled.
    result.replace(found->query());
    result_ = std::move(result);
    found_ = std::move(found);
    RefreshForm();
}

void FrmCxtj::chooseCategory(const QString& category) {
    // Choosing the present category again does nothing, so an edit or a query in progress is not
    // lost.
    if (category == mCategory_ || !ui_->Rowpad2->CommitEdit()) return;
    mCategory_ = category;
    // A new category begins without editing and without the former query, whose keys belong to the
    // other category.
    commands_["Edit"]->setChecked(false);
    result_.showEverybody();
    for (QAction* kind : commands_["xtlb"]->menu()->actions()) kind->setChecked(kind->data() == category);
    setWindowTitle("薪酬福利信息浏览-" +
                   (category == session_.PersonType ? session_.PersonTypeName : session_.UnitTypeName));
    Rowpad& grid = *ui_->Rowpad2;
    grid.setViewer(viewer());
    grid.AppPath = session_.AppDir;
    grid.ModuleCode = "CXTJ";
    // The sets and the tree come before nodeClicked(), which reads the selected node and fills the
    // grid with the set that the box then shows.
    loadSets();
    loadTree();
    nodeClicked();
    grid.setFixedCols(fixedColumns);
}

void FrmCxtj::loadSets() {
    // Only activated is connected, which the user's choice sends. Clearing and filling the box
    // therefore loads nothing.
    cmb_zj_->clear();
    for (const common::NamedSet& set : common::shownSets(viewer(), common::SetUse::WageQuery))
        cmb_zj_->addItem(set.id + ":" + set.name, set.id);
    cmb_zj_->setEnabled(cmb_zj_->count() > 0);
    ui_->Rowpad2->setEmptyText(cmb_zj_->count() > 0 ? "没有符合条件的记录。"
                                                    : "您没有查看这个类别的指标集的权限。");
}

void FrmCxtj::loadFilter() {
    cmb_filter_->addItem("全部", "");
    for (const common::CodeItem& item : session_.SysCommon.codes().items(filterClass))
        cmb_filter_->addItem(item.code + ":" + item.description, item.code);
}

void FrmCxtj::loadTree() {
    tree::VQXAddTree& tree = *ui_->AddTree1;
    tree.setViewer(viewer());
    tree.CurrentUnit = session_.UserUnitCode;
    // Nodes below a unit count for a user who is bound to no unit, or whose session includes the
    // units below his own.
    tree.DepHaveChild = session_.UserUnitCode.isEmpty() || session_.IncludeSubUnits;
    tree.LoadTree();
}

void FrmCxtj::nodeClicked() {
    tree::VQXAddTree& tree = *ui_->AddTree1;
    if (!ui_->Rowpad2->CommitEdit()) {
        // The grid still shows the former node, so the tree goes back to it.
        tree.Locate(node_);
        return;
    }
    node_ = tree.SelectedCode();
    treelocal_ = tree.TreeLocation();
    RefreshForm();
}

// Another program has changed the organisation. The answer of a query names persons by the former codes.
void FrmCxtj::followOrganisation() {
    // While this is set, an empty list in RefreshForm() does not queue this method again. It could
    // otherwise call itself without end. The former value returns even after an exception.
    const QScopedValueRollback<bool> following(isFollowing_, true);
    const Rowpad::Place place = ui_->Rowpad2->Position();
    // Has to be read before the next line discards the query.
    const bool hadQuery = !result_.isEverybody();
    result_.showEverybody();
    // The new rights must be there before the commands, the grid and the tree take them over.
    session_.refresh();
    commands_.setRights(session_.rights());
    ui_->Rowpad2->setViewer(viewer());
    loadTree();
    nodeClicked();
    // Only now do the rows exist to return to. The message waits until the new list stands behind
    // it.
    ui_->Rowpad2->RestorePosition(place);
    if (hadQuery) desktop::MsgBox(this, "机构或您的权限刚被更改，查询结果已取消。请重新查询。", {});
}

void FrmCxtj::chooseSet() {
    if (ui_->Rowpad2->CommitEdit()) {
        // Each set starts without editing, so a change needs a fresh decision.
        commands_["Edit"]->setChecked(false);
        return RefreshForm();
    }
    // SetID is still the set in the grid, as it changes only in RefreshForm(). The box returns to
    // it.
    cmb_zj_->setCurrentIndex(cmb_zj_->findData(ui_->Rowpad2->SetID));
}

void FrmCxtj::RefreshForm() {
    Rowpad& grid = *ui_->Rowpad2;
    const bool hasFilter = setId() == filterSet;
    filterAction_->setVisible(hasFilter);
    filterCaption_->setVisible(hasFilter);
    setKind_->setText(isMainSet() ? "主集(&L)：" : "子集(&L)：");
    const QString note =
        isMainSet() ? QString("　在“%1”中修改").arg(mCategory_.startsWith('A') ? "人员管理" : "机构/岗位管理")
                    : QString();
    query_->setText(note + (result_.isEverybody() ? "" : "　查询结果：" + result_.text()));
    // Set, mark, query and tree node go to the grid as separate conditions, so that one can change
    // without the others being built anew. All have to be set before OpenData().
    grid.SetID = setId();
    grid.HistoryCondition = markShown();
    grid.Condition = result_.cxstring();
    grid.DeptCondition = treelocal_;
    grid.OpenData();
    grid.ShowData();
    grid.RefreshGrid();
    // After the load, because "Delete" depends on the current row.
    updateCommands();
    // An empty list may ask by a code that another program has changed since.
    if (grid.RecordCount() == 0 && !isFollowing_ && !node_.isEmpty() && node_ != "UN" &&
        !common::Records::hasPlace(session_.StandardCn, node_))
        QMetaObject::invokeMethod(this, &FrmCxtj::followOrganisation, Qt::QueuedConnection);
}

// The same rows, as they stand now.
void FrmCxtj::RefreshData() {
    Rowpad& grid = *ui_->Rowpad2;
    if (!grid.CommitEdit()) return;
    // Taken before the reload, which would lose it, and restored afterwards, so the user stays
    // where he was.
    const Rowpad::Place place = grid.Position();
    RefreshForm();
    grid.RestorePosition(place);
}

}  // namespace paydesk
