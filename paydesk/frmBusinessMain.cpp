/*
 * Carries one wage business from the choice of persons through preparing and calculating to saving
 * or filing. The commands call the step methods, which hand the SQL selection from persons() to
 * business_ and then load the grid again. Which commands are enabled follows from the state that
 * business_ reports, and the signal done of commands_ leads to updateCommands(). A business for a
 * single person takes its selection from the tree, any other from the scope of business_. The
 * grid's SetID and CurrentRecordsOnly are shared state: they decide what is shown and whether it
 * can be edited.
 */
#include "paydesk/frmBusinessMain.h"

#include <QActionGroup>
#include <QCloseEvent>
#include <QComboBox>
#include <QLabel>
#include <QMenu>
#include <QMenuBar>
#include <QPlainTextEdit>
#include <QProcess>
#include <QToolButton>
#include <QVBoxLayout>

#include "paydesk/FrmPickstaff.h"
#include "paydesk/Session.h"
#include "platform/desktop/Messages.h"
#include "platform/desktop/Programs.h"
#include "start/Icons.h"
#include "ui_frmBusinessMain.h"

namespace paydesk {

using desktop::Answer;
using desktop::Buttons;
using desktop::Icon;
using desktop::MsgBox;
using grid::Rowpad;

namespace {

// Takes the place of the user's own DEP_TREE in the grid and in the tree.
constexpr auto viewOfUnits = "sr_viewDepartment";

// Names the keys of all kinds of business. addCommands() creates Init only with datamode, and
// either SaveToBuffer or the pair approve and save.
const QStringList toolbar{"Person", "|",     "Init", "Calc",    "approve", "save", "SaveToBuffer",
                          "|",      "Setup", "Find", "Refresh", "History", "|",    "Close"};

const QList<std::pair<QString, QStringList>> menus{
    {"操作(&O)",
     {"Person", "Init", "Calc", "approve", "save", "SaveToBuffer", "|", "Setup", "mnucounter", "|", "Close"}},
    {"编辑(&E)", {"mnucut", "mnucopy", "mnupaste"}},
    {"查看(&K)",
     {"Find", "Refresh", "History", "|", "mnuSetFixedCol", "mnucancelFixedCol", "mnuFieldAdjust", "|",
      "mnuSingleMode", "mnuMultiMode"}},
};

// Four names a line.
QString lines(const QStringList& names) {
    QString text;
    // The break follows the fourth name, at i = 3, so with five names the last one stands alone
    // below.
    for (qsizetype i = 0; i < names.size(); ++i) text += "  " + names[i] + ".  " + (i % 4 == 3 ? "\n\n" : "");
    return text;
}

// A single person can only be exchanged for another, so that text is a statement; for several
// persons it asks whether to go on.
QString waitingText(const QStringList& names, bool single) {
    const QString rule = "\n\n---------=============================----------\n\n";
    return (single ? "当前选择人员存在未审批的业务，不能再进行业务操作请重新选择人员。\n"
                   : "　　下列人员存在未审批的业务，不能再进行业务操作，是否从选择的人员中筛减，否则将"
                     "不能继续业务。" +
                         rule) +
           lines(names) + rule +
           "其他提示：\n　　对于还未审批的已上报人员，如果需要重做业务，您可以进入软件主界面选择【审批数据接"
           "收】功能\n"
           "接收已上报的业务数据包，即可进行此次操作。";
}

}  // namespace

// Keeps references to the session and the main window, so both must outlive it. The session's
// business and BusinessTypeCode must be set before, because the title is made from them.
frmBusinessMain::frmBusinessMain(Session& session, MainWindow& main,
                                 const business::BusinessSettings& settings)
    : session_(session),
      main_(main),
      ui_(std::make_unique<Ui::frmBusinessMain>()),
      commands_(this, "工资管理"),
      business_({session.MainCn, session.StandardCn, session.CurrentUser}, settings) {
    ui_->setupUi(this);
    // The type code UB does not end in M, so the title begins with 调整; a code that does gives 发放.
    setWindowTitle(QStringList{session.BusinessTypeCode.endsWith('M') ? "发放" : "调整",
                               session.business.BusinessName, settings.BusinessItemName}
                       .join(" - "));
    business_.progress = [this](int percent) { main_.ShowProgress(percent); };
    connect(&commands_, &start::Commands::done, this, &frmBusinessMain::updateCommands);
    // The commands must exist before placeCommands() puts them into the toolbar and the menus.
    addCommands();
    addGridCommands();
    placeCommands();
    setupGrid();
    SetupOrgTree();
    LoadSetList();
    // Comes after LoadSetList(), which gives the grid the SetID that isEditable() asks about.
    updateCommands();
    // Set after the steps that load data: when one of them throws, the destructor does not run,
    // and nothing would reset the flag.
    session_.BusinessWindowOpen = true;
    logId_ = session_.SysCommon.LogEnter(windowTitle(), 0);
}

frmBusinessMain::~frmBusinessMain() {
    // The grid works on the session's connections, so its data is let go while the window is still
    // whole.
    ui_->RowpadBMain->UnloadData();
    session_.SysCommon.LogLeave(logId_);
    session_.BusinessWindowOpen = false;
}

// --- commands ---

void frmBusinessMain::addCommands() {
    const business::BusinessSettings& item = business_.settings();
    commands_.add({"Person", "选择", [this] { choosePersons(); }, "person", "F3", "显示处理人员"});
    // Without datamode there is no separate preparing, and updateCommands() lets Calc start from
    // the chosen persons at once.
    if (item.datamode)
        commands_.add({"Init", "编辑", [this] { initialise(); }, "edit", "F4", "工资业务初始化操作"});
    commands_.add({"Calc", "计算", [this] { calculate(); }, "calculator", "F9", "标准表和公式计算"});
    // With overstate the results are saved by one command; otherwise they are approved and filed
    // here.
    if (item.overstate)
        commands_.add({"SaveToBuffer", "保存", [this] { save(); }, "save", "Ctrl+S",
                       item.datamode ? "保存数据到审批库" : "保存数据"});
    else
        addApproval();
    commands_.add({"Setup", "设置", [this] { showSettings(); }, "settings", "", "设置信息浏览"});
    commands_.add({"Find", "查找", [this] { find(); }, "search", "Ctrl+F", "查找"});
    commands_.add({"Refresh", "刷新", [this] { RefreshView(); }, "refresh", "F5", "刷新"});
    // The command exists only where a calculator is found. The path is copied into the action, as
    // the variable ends with this block.
    if (const QString calculator = desktop::calculator(); !calculator.isEmpty())
        commands_.add({"mnucounter", "计算器", [calculator] {
                           if (!QProcess::startDetached(calculator, {}))
                               throw std::runtime_error("计算器应用程序未找到！");
                       }});
    QAction* history =
        commands_.add({"History", "当前记录", [this] { showHistory(); }, "history", "", "显示历史记录"});
    history->setIconText("当前");
    history->setCheckable(true);
    // Checked means current rows only; this must agree with the CurrentRecordsOnly that
    // setupGrid() sets.
    history->setChecked(true);
    QAction* end = commands_.add({"Close", "关闭", {}, "exit", "Ctrl+W", "关闭"});
    end->setIconText("返回");
    // Queued, so that the window closes after the command has returned; closeEvent() refuses while
    // commands_ is busy.
    connect(end, &QAction::triggered, this, &QWidget::close, Qt::QueuedConnection);
}

// Businesses that need no approval from outside.
void frmBusinessMain::addApproval() {
    // The command itself does nothing and only carries the menu; the entries are added as commands
    // of their own, so they too can be reached by key.
    const auto addMenu = [this](const start::Command& command, const QList<QAction*>& entries) {
        auto* menu = new QMenu(this);
        menu->addActions(entries);
        commands_.add(command)->setMenu(menu);
    };
    addMenu({"approve", "审批", {}, "approval", "", "对数据进行审批"},
            {commands_.add({"checkok", "通过", [this] { approve(true); }}),
             commands_.add({"checkcancel", "不通过", [this] { approve(false); }})});
    addMenu({"save", "存档", {}, "save", "", "通过的工资存入人员信息"},
            {commands_.add({"update", "覆盖存档", [this] { file(business::PersonCopies::Overwrite); }}),
             commands_.add({"insert", "追加存档", [this] { file(business::PersonCopies::Append); }})});
}

void frmBusinessMain::addGridCommands() {
    Rowpad* grid = ui_->RowpadBMain;
    commands_.add({"mnucut", "清空", [grid] { grid->CutCells(); }});
    commands_.add({"mnucopy", "复制", [grid] { grid->CopyCells(); }});
    commands_.add({"mnupaste", "粘贴", [grid] { grid->PasteCells(); }});
    // Freezes as many columns as the number of the current one; the next command goes back to 0.
    commands_.add({"mnuSetFixedCol", "冻结指标列", [grid] { grid->setFixedCols(grid->CurrentCol()); }});
    commands_.add({"mnucancelFixedCol", "取消冻结", [grid] { grid->setFixedCols(0); }});
    commands_.add({"mnuFieldAdjust", "指标调整", [grid] { grid->AdjustFields(); }});
    // The group is exclusive, so checking one mode unchecks the other.
    auto* modes = new QActionGroup(this);
    for (const auto& [key, caption, mode] : {std::tuple("mnuSingleMode", "单人处理模式", "CARDPAD"),
                                             {"mnuMultiMode", "多人处理模式", "ROWPAD"}}) {
        // The mode is copied into a QString of the action, because the loop variable ends before
        // the action is used.
        QAction* action = commands_.add({key, caption, [this, mode = QString(mode)] { switchMode(mode); }});
        action->setCheckable(true);
        modes->addAction(action);
    }
    // Needs both actions, as it checks the one that is stored.
    showMode();
}

void frmBusinessMain::placeCommands() {
    commands_.place(ui_->tbrBMain, toolbar);
    // The buttons exist only once the toolbar is filled. They open their menu at the first click,
    // since their commands have no action of their own. A business without these commands has no
    // such button, and the cast gives null.
    for (const char* key : {"approve", "save"})
        if (auto* button = qobject_cast<QToolButton*>(ui_->tbrBMain->widgetForAction(commands_[key])))
            button->setPopupMode(QToolButton::InstantPopup);
    for (const auto& [caption, keys] : menus) commands_.place(menuBar()->addMenu(caption), keys);
}

// Only current rows are saved, so former ones can't be changed here.
bool frmBusinessMain::isEditable() const {
    const Rowpad& grid = *ui_->RowpadBMain;
    return grid.CurrentRecordsOnly && business_.isEditable(grid.SetID, persons());
}

// What can be done follows from how far the business is.
void frmBusinessMain::updateCommands() {
    const business::BusinessSettings& item = business_.settings();
    using business::CBusiness;
    // For a single person this is the state of the one picked in the tree, so it can change with
    // each click there.
    const CBusiness::State state = business_.state(persons());
    // False when the selection finds nobody, for example while the tree stands on a unit.
    const bool somebody = session_.MainCn.value(persons()).isValid();
    // A business for a single person may be prepared again in any state.
    const bool fresh = state == CBusiness::Chosen || item.isSingle();
    const bool prepared = state != CBusiness::Chosen && state != CBusiness::Saved;
    // Other persons can be chosen only when nothing is unsaved.
    commands_.enable("Person", business_.unsaved() == 0);
    commands_.enable("Init", somebody && fresh);
    // With datamode and state Chosen, Calc stays off until Init has moved the state on. Without
    // datamode the same state gives false || (true && true), so Calc is on at once.
    commands_.enable("Calc", somebody && (prepared || (!item.datamode && fresh)));
    // Calculated enables this command and approve alike, but only one of the two exists for a
    // business.
    commands_.enable("SaveToBuffer", state == CBusiness::Calculated);
    commands_.enable("approve", state == CBusiness::Calculated);
    // Filing opens after either verdict, not only after approval.
    commands_.enable("save", state == CBusiness::Refused || state == CBusiness::Approved);
    commands_.enable("mnucut", isEditable());
    commands_.enable("mnupaste", isEditable());
}

void frmBusinessMain::closeEvent(QCloseEvent* event) {
    // While a command runs the window stays open and no question is asked. The empty selection
    // asks about everybody, not only the persons shown.
    event->setAccepted(!commands_.isBusy() && mayDiscard({}));
    if (event->isAccepted()) main_.setUnitPanel({});
}

// True means go on: either nothing is unsaved, or the user has agreed to lose it. Every answer but
// Yes keeps the data.
bool frmBusinessMain::mayDiscard(const QString& persons) {
    const int unsaved = business_.unsaved(persons);
    return unsaved == 0 ||
           MsgBox(
               this,
               {.text = QString("%1 人的业务还没有保存，继续将丢失修改和计算的结果。是否继续？").arg(unsaved),
                .title = "信息提示",
                .icon = Icon::Question,
                .buttons = Buttons::YesNo,
                .loses = true}) == Answer::Yes;
}

void frmBusinessMain::work(const QString& status, const Step& step) {
    // Runs on leaving the method, also when the step throws, so the progress bar and the hourglass
    // never outlast a failed step.
    const auto ready = qScopeGuard([this] {
        main_.ShowProgress(-1);
        main_.SetStatusText(1, "就绪");
    });
    main_.SetStatusText(1, status);
    step();
}

// --- the grid, its sets and the tree ---

void frmBusinessMain::setupGrid() {
    Rowpad& grid = *ui_->RowpadBMain;
    setFocusProxy(&grid);
    grid.read(session_.AppDir, grid.objectName());
    grid.AppPath = session_.AppDir;
    // MainCn and SecondCn are open on the same calculation database, so the grid reads
    // descriptions and data over separate connections.
    grid.MetaCn = &session_.MainCn;
    grid.DataCn = &session_.SecondCn;
    grid.TypeID = business_.settings().PersonType;
    grid.UserName = session_.CurrentUser.toUpper();
    grid.BusinessMode = true;
    grid.AllowRecordEdit = false;
    grid.CurrentRecordsOnly = true;
    grid.rights = session_.rights();
    // Must follow the assignment of the rights, which would overwrite it.
    grid.rights.DEP_TREE = viewOfUnits;
    grid.ModuleCode = business_.settings().GetBusinessAccount();
    connect(&grid, &Rowpad::RowChanged, this, [this, &grid](int row) {
        main_.setUnitPanel(QString("行：%1/%2").arg(row).arg(grid.RecordCount()));
    });
    connect(&grid, &Rowpad::PointerClick, this, [this](int button, const QPoint& place) {
        // The last menu is the last entry of menus, 查看; a menu placed after it would pop up here
        // instead.
        if (button == 2) menuBar()->actions().last()->menu()->popup(place);
    });
}

// One person at a time is chosen in the tree.
void frmBusinessMain::SetupOrgTree() {
    tree::VQXAddTree& tree = *ui_->AddTree1;
    tree.setVisible(business_.settings().isSingle());
    ui_->splitter->setStretchFactor(1, 1);
    // For several persons the tree stays hidden and gets neither a connection nor the click
    // handler, as nothing reads it.
    if (!business_.settings().isSingle()) return;
    tree.Cn = &session_.MainCn;
    tree.UserName = session_.CurrentUser;
    tree.rights = session_.rights();
    tree.rights.DEP_TREE = viewOfUnits;
    tree.UnitType = business_.settings().UnitType;
    tree.TypeID = business_.settings().PersonType;
    tree.CurrentUnit = session_.UserUnitCode;
    tree.ShowPeo = tree.ShowUM = true;
    // The settings above decide what is loaded, so they all come first.
    tree.LoadTree();
    connect(&tree, &tree::VQXAddTree::NodeClick, this, [this, &tree] {
        commands_.run([&] {
            // A click on a unit leaves the grid with the person it showed before.
            if (!tree.CurrentA0100().isEmpty()) GetSelectedPersonsSql();
        });
    });
}

void frmBusinessMain::LoadSetList() {
    auto* sets = new QComboBox(this);
    // GetSelectedPersonsSql() finds the box by this name.
    sets->setObjectName("cboBSetid");
    sets->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    auto* caption = new QLabel("列表(&L)：", this);
    caption->setBuddy(sets);
    ui_->bandSetid->addWidget(caption);
    ui_->bandSetid->addWidget(sets);
    const QStringList& own = business_.settings().sets;  // none: every set of the category
    for (const ado::Row row : session_.MainCn.Execute("select setid,Description from sr_viewcollect where "
                                                      "left(setid,1)='A' and typeid=? order by setid desc",
                                                      {business_.settings().PersonType}))
        if (own.isEmpty() || own.contains(row.text(0)))
            sets->addItem(row.text(0) + " - " + row.text(1), row.text(0));
    // Connected after the box is filled: the first addItem() moves the index from -1 to 0 and
    // would otherwise load the grid too early. The call below does the first load.
    connect(sets, &QComboBox::currentIndexChanged, this,
            [this] { commands_.run([this] { GetSelectedPersonsSql(); }); });
    GetSelectedPersonsSql();
    ui_->RowpadBMain->setFixedCols(4);  // unit to ID: who a row is for
}

// Shows the chosen set for the persons of the business, or for the one that the tree names.
void frmBusinessMain::GetSelectedPersonsSql() {
    Rowpad& grid = *ui_->RowpadBMain;
    grid.CommitEdit();  // the new settings may lock the cell, or belong to another set
    grid.SetID = findChild<QComboBox*>("cboBSetid")->currentData().toString();
    grid.Condition = persons();
    // isEditable() reads the grid's SetID, so the set must be assigned before.
    grid.AllowEdit = isEditable();
    grid.OpenData();
    grid.ShowData();
    grid.RefreshGrid();
}

void frmBusinessMain::RefreshView() {
    Rowpad& grid = *ui_->RowpadBMain;
    // Taken before the reload, which replaces the rows that the position refers to.
    const Rowpad::Place place = grid.Position();
    GetSelectedPersonsSql();
    grid.RestorePosition(place);
}

QString frmBusinessMain::pickedPerson() const {
    const QString main = business_.settings().mainTable().name();
    // Unit and person number are joined into one key: unit 01 and person 00000012 give
    // '0100000012'. When the main table has no such person, the selection is empty.
    return "select " + main + ".B0110+" + main + ".A0100 from " + main + " where " + main + ".B0110+" + main +
           ".A0100=" + common::quoted(ui_->AddTree1->CurrentB0110() + ui_->AddTree1->CurrentA0100());
}

// For whom the next step is, also when they have no wage record yet.
QString frmBusinessMain::persons() const {
    return business_.settings().isSingle() ? pickedPerson() : business_.PersonScopeSql();
}

// --- the steps of a business ---

void frmBusinessMain::choosePersons() {
    if (FrmPickstaff(business_, session_, this).exec() != QDialog::Accepted) return;
    // The tree is loaded again and moved to a person before the grid is, because persons() reads
    // the tree's current node.
    if (business_.settings().isSingle()) {
        ui_->AddTree1->LoadTree();
        ui_->AddTree1->FirstPeop();
    }
    GetSelectedPersonsSql();
}

// All questions come before InitSelectedPersons(), so a refusal at any point leaves the business
// as it was. The order is: data still in use, unsaved work, persons reported but not approved,
// later businesses built upon this one.
void frmBusinessMain::initialise() {
    if (business_.HasPendingBusinessData())
        return void(
            MsgBox(this, "检查是否正在做业务查询或者出汇总表，请退出后再进行工资业务计算！", "信息提示"));
    // Taken once, so that the checks and the preparing use the same selection text even though the
    // dialogs come between.
    const QString chosen = persons();
    if (!mayDiscard(chosen)) return;
    const business::CBusiness::Earlier earlier = business_.earlier(chosen);
    const QStringList& waiting = earlier.reported;
    if (!waiting.isEmpty()) {
        const Answer answer = MsgBox(this, waitingText(waiting, business_.settings().isSingle()), "提示信息",
                                     Icon::Question, Buttons::YesNo);
        // For a single person either answer ends the step; for several persons Yes goes on.
        if (answer == Answer::No || business_.settings().isSingle()) return;
    }
    const QStringList& later = earlier.builtUpon;
    if (!later.isEmpty() &&
        MsgBox(this,
               "　　下列人员做过本业务，后来又做了其他业务。重做本业务会删除后来的业务，需要时请再做一次。"
               "是否继续？\n\n" +
                   lines(later),
               "提示信息", Icon::Question, Buttons::YesNo) != Answer::Yes)
        return;
    // Kept outside the step, so that the message appears after the status bar is back to ready.
    QStringList settled;
    work("正在进行计算的初始化操作...", [&] {
        settled = business_.InitSelectedPersons(chosen).settled;
        RefreshView();
    });
    if (!settled.isEmpty())
        MsgBox(this, "　　下列人员做过其他业务，已不符合本业务的条件，没有处理。\n\n" + lines(settled),
               "提示信息");
}

void frmBusinessMain::calculate() {
    // The calculation works on stored data, so an open cell is committed first. When the grid
    // reports failure, nothing is calculated.
    if (!ui_->RowpadBMain->CommitEdit()) return;
    work("正在计算...", [this] {
        business_.Calculate(persons());
        RefreshView();
    });
}

void frmBusinessMain::approve(bool passes) {
    if (!ui_->RowpadBMain->CommitEdit()) return;
    // Marks everyone in the selection alike, with the verdict of the chosen menu entry.
    business_.SetApprovalMark(persons(), passes);
    RefreshView();
}

void frmBusinessMain::save() {
    // The commit comes before the question, so that what is saved includes the last entry.
    if (!ui_->RowpadBMain->CommitEdit()) return;
    if (MsgBox(this, "保存前请确认已经导出或打印所有需要的表格！\n保存后不能生成表格！", "保存提示！",
               Icon::Information, Buttons::OkCancel) != Answer::Ok)
        return;
    work("正在保存...", [this] {
        // The refresh is part of the step, so the status bar shows it as saving until the new rows
        // stand in the grid.
        business_.SaveToBuffers(persons());
        RefreshView();
    });
}

void frmBusinessMain::file(business::PersonCopies::Filing filing) {
    if (!ui_->RowpadBMain->CommitEdit()) return;
    // The two menu entries differ only in this argument: overwrite or append in the person data.
    business_.File(persons(), filing);
    RefreshView();
}

void frmBusinessMain::find() {
    // A single person is sought in the tree, which then decides what the grid shows; otherwise the
    // row is sought in the grid.
    business_.settings().isSingle() ? ui_->AddTree1->FindNode() : ui_->RowpadBMain->FindRecord();
}

void frmBusinessMain::showHistory() {
    // The action has already toggled when this runs, so isChecked() is the new state, while the
    // tooltip names what the next click will do.
    const bool currentOnly = command("History")->isChecked();
    command("History")->setToolTip(currentOnly ? "显示历史记录" : "显示当前记录");
    // Set before the refresh, because isEditable() reads it and former rows must not become
    // editable.
    ui_->RowpadBMain->CurrentRecordsOnly = currentOnly;
    RefreshView();
    updateCommands();
}

void frmBusinessMain::showSettings() {
    QDialog window(this);
    window.setObjectName("frmcheckmsg");
    window.setWindowTitle("设置信息浏览");
    window.resize(560, 280);
    // Created without a parent; the layout hands it to the dialog, which deletes it when the
    // method ends.
    auto* text = new QPlainTextEdit(business::LoadBusinessSettings(session_.MainCn, business_.settings()));
    text->setReadOnly(true);
    (new QVBoxLayout(&window))->addWidget(text);
    window.exec();
}

// The open window keeps the mode that it began with.
void frmBusinessMain::switchMode(const QString& mode) {
    const QString asked = mode == "CARDPAD" ? "单人" : "多人";
    if (MsgBox(this, "是否需要切换成" + asked + "模式？切换后需要重新登录有效。", "信息提示", Icon::None,
               Buttons::OkCancel) == Answer::Ok) {
        ado::Transaction transaction(session_.StandardCn);
        // Both databases get the mode: showMode() reads it from MainCn, so storing it in the
        // standard one alone would not show.
        for (ado::Connection* cn : {&session_.StandardCn, &session_.MainCn})
            business_.settings().storeInitLoad(*cn, mode);
        transaction.commit();
    }
    // Runs after a cancel too: the click has already moved the check mark, and this puts it back
    // to the stored mode.
    showMode();
}

void frmBusinessMain::showMode() {
    // Every stored value other than CARDPAD counts as the mode for several persons.
    const bool single = business_.settings().GetBusinessInitLoad(session_.MainCn) == "CARDPAD";
    command(single ? "mnuSingleMode" : "mnuMultiMode")->setChecked(true);
}

}  // namespace paydesk
