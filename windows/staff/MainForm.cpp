/*
 * Runs the main window: it builds menus and tool bars, holds the child windows in an MDI area and
 * passes commands on to the active one. After a command, stateChanged leads to updateCommands(),
 * which asks the active window what is possible and sets the actions by the answer. The
 * constructor only builds; load() must follow to fill categories, sets and list. The session with
 * its current category and rights is shared, so a change of category goes through choose(), which
 * asks the windows first and returns to the former category if showing the new one fails.
 */
#include "staff/MainForm.h"

#include <QActionGroup>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMenu>
#include <QSignalBlocker>
#include <QTimer>

#include "common/CurrentRows.h"
#include "files/Log.h"
#include "staff/frmListInput.h"
#include "start/Help.h"
#include "start/Icons.h"
#include "start/SuiteConfig.h"
#include "start/dlgProgress.h"
#include "ui_MainForm.h"

namespace staff {

using desktop::Icon;
using desktop::MsgBox;

namespace {

// Commands that the active window answers.
struct Routed {
    // key names the action in commands_; command is the word that the child window gets in run(),
    // isPossible() and isOn().
    const char *key, *caption, *command;
    const char* right = "";  // without what stands for the kind of records
    const char *icon = "", *shortcut = "";
    // Makes the action checkable; updateCommands() sets its mark from the child's isOn().
    bool isSwitch = false;
};
// Two entries may share a command, as mnuundo and undo do, but only one of them has the shortcut:
// Qt runs neither of two actions that have the same key.
constexpr Routed routed[] = {
    {"mnuAddRec", "增加(&A)", "AddRec", "_EDIT_ADD", "add", "Ctrl+L"},
    {"mnuInsertRec", "插入(&I)", "InsertRec", "_EDIT_INSERT", "insert", "Ctrl+I"},
    {"mnuDeleteRec", "删除(&D)", "DeleteRec", "_EDIT_DELETE", "remove"},
    {"mnuSave", "保存(&S)", "Save", "_EDIT", "save", "Ctrl+S"},
    {"mnuundo", "撤消", "undo", "_EDIT", "undo", "Ctrl+Z"},
    {"undo", "撤消", "undo", "_EDIT", "undo"},  // with the next one beside it
    {"selundoitem", "选取撤消项", "selundoitem", "_EDIT"},
    {"mnuCut", "清空(&T)", "Cut", "_EDIT"},
    {"mnuCopy", "复制(&C)", "Copy", "", "", "Ctrl+D"},
    {"mnuPaste", "粘贴(&P)", "Paste", "_EDIT", "", "Ctrl+V"},
    {"mnuLineCopy", "标记移动行(&R)", "MarkMoveRow", "_EDIT"},
    {"mnuLinePaste", "插入移动行(&T)", "InsertMovedRow", "_EDIT"},
    {"mnuFieldCheck", "指标审核(&H)", "FieldCheck", "_EDIT_CHECK"},
    {"mnuViewGroup", "分组显示(&G)", "GroupShow", "", "", "F11"},
    {"mnuViewSort", "排序显示(&S)", "SortShow", "", "", "F12"},
    {"mnuFieldAdjust", "指标调整(&J)", "FieldAdjust"},
    {"mnuLockField", "冻结指标(&F)", "SetFixedCol"},
    {"mnuUnlock", "取消冻结(&C)", "cancelFixedCol"},
    {"mnuViewCurrRec", "显示当前记录(&T)", "CurrentRec", "", "", "", true},
    {"mnuViewCode", "显示代码", "WriteMode", "", "", "", true},
    {"mnuFitColWidth", "最适合的列宽(&Z)", "FitCol", "", "", "F6"},
    {"mnuOption", "选项(&O)", "OptionShow"},
    {"menuFind", "查找定位(&F)", "Search", "", "search", "Ctrl+F"},
    {"mnuToTree", "机构树(&T)", "ToTree", "", "", "Ctrl+1"},
    {"mnuToList", "主列表(&L)", "ToList", "", "", "Ctrl+2"},
    {"mnuToSubList", "子集(&S)", "ToSubList", "", "", "Ctrl+3"},
    {"mnuNextSubSet", "下一个子集(&N)", "NextSubSet", "", "", "Ctrl+PgDown"},
    {"mnuFormerSubSet", "上一个子集(&P)", "FormerSubSet", "", "", "Ctrl+PgUp"},
    {"text", "TXT文本格式", "exportText"},
    {"excel", "Excel文件格式", "exportWorkbook"},
};

constexpr int worthTelling = 500;  // milliseconds of work at the start
constexpr const char *mainList = "主集(&Z): ", *subList = "子集(&Z): ";

// Compares what follows the first character: "A001" and "B001" are main sets, "A004" is not.
bool isMainSet(const QString& id) {
    return id.mid(1) == "001";
}

}  // namespace

MainForm::MainForm(Session& session, QWidget* parent)
    : QMainWindow(parent),
      session_(session),
      launcher_(session.SysCommon),
      ui_(std::make_unique<Ui::MainForm>()),
      commands_(this, session.program().caption),
      menus_(*this, commands_),
      list_(nullptr),
      cmb_zj_(new QComboBox),
      setKind_(new QLabel(mainList)) {
    // The order counts. Commands are added before they are placed, the families add theirs before
    // menus_.build(), and the menu of mnuWindow is used after that. list_ comes last and is null
    // until then, so a command may use it when it runs but not while it is being added.
    ui_->setupUi(this);
    setWindowTitle(session.caption());
    cmb_zj_->setObjectName("cmb_zj");
    cmb_zj_->setMinimumContentsLength(10);
    buildStatusBar();
    addCommands();
    placeCommands();
    for (const Family family : session.edition().families) family(*this);
    menus_.build();
    commands_["mnuWindow"]->menu()->addSeparator();
    connect(commands_["mnuWindow"]->menu(), &QMenu::aboutToShow, this, &MainForm::listWindows);
    ui_->Toolbar2->addWidget(setKind_);
    ui_->Toolbar2->addWidget(cmb_zj_);
    setKind_->setBuddy(cmb_zj_);
    commands_.setRights(session.rights());
    list_ = new frmListInput(*this);

    // Null comes when no window is active any more. The other windows then keep their empty
    // records, but stateChanged still goes out so that commands and status bar follow.
    connect(ui_->windows, &QMdiArea::subWindowActivated, this, [this](const QMdiSubWindow* window) {
        if (window) dropEmptyRecords(window);
        if (window && window->widget() == list_) list_->takeFocus();
        emit stateChanged();
    });
    connect(&commands_, &start::Commands::done, this, &MainForm::stateChanged);
    connect(this, &MainForm::stateChanged, this, &MainForm::updateCommands);
    // Later: the menu may be what asked for it.
    for (const auto change : {&MainForm::categoryChanged, &MainForm::refreshed})
        connect(this, change, this, &MainForm::loadCategories, Qt::QueuedConnection);
    // activated comes from the user's choice only, not from the setCurrentIndex() in
    // updateCommands(), so the two don't call each other in a circle. If the command didn't go
    // through or the list stayed with its set, updateCommands() puts the box back to the set that
    // is shown.
    connect(cmb_zj_, &QComboBox::activated, this, [this](int index) {
        const bool isDone = commands_.run([&] { list_->setMainSet(cmb_zj_->itemData(index).toString()); });
        if (!isDone || list_->mainSet() != cmb_zj_->itemData(index)) updateCommands();
    });
}

MainForm::~MainForm() {  // the windows inside go one by one
    // The child windows are destroyed by the base class, after the members of this one. Without
    // these two lines, an activation or a change of state on the way would still reach
    // updateCommands() and use commands_ and ui_ when they are gone.
    disconnect(this, &MainForm::stateChanged, nullptr, nullptr);
    disconnect(ui_->windows, nullptr, this, nullptr);
}

// Another window, or a command for many, would take an empty record for the current one.
void MainForm::dropEmptyRecords(const QMdiSubWindow* except) {
    // showChild() puts nothing but ChildWindows into the area; the casts here and further down
    // rely on it.
    for (const QMdiSubWindow* each : ui_->windows->subWindowList())
        if (each != except) static_cast<ChildWindow*>(each->widget())->dropEmpty();
}

// The condition that commands_ is given in addCommands(); false stops the command. That happens
// when the active window can't commit its input, or when the rights have changed and the refreshed
// list no longer stands on the same person. With unchanged rights it ends early and refreshes
// nothing.
bool MainForm::settle() {
    if (active() && !active()->commit()) return false;
    dropEmptyRecords();
    // A command works with the rights of now, and for those whom the user sees by them.
    if (common::Rights::read(session_.StandardCn, session_.CurrentUser) == session_.rights()) return true;
    // Taken before the refresh, which may bring other rows, so that isStill() can compare. A list
    // without a current person afterwards lets the command go on.
    const common::PersonKey before = list_->current();
    list_->RefreshView(ChildWindow::All);
    commands_.setRights(session_.rights());
    return list_->current().isEmpty() || list_->isStill(before);  // nobody takes his neighbour for him
}

void MainForm::buildStatusBar() {
    // Panel 0 gets three parts of the width, the others one each. showStatus() rewrites panels 0
    // and 1; the other two get their text below and keep it.
    for (int panel = 0; panel < 4; ++panel) {
        panels_[panel] = new QLabel;
        ui_->sbStatusBar->addWidget(panels_[panel], panel == 0 ? 3 : 1);
    }
    PB1_ = new QProgressBar;
    PB1_->setMaximumWidth(220);
    PB1_->hide();
    ui_->sbStatusBar->addPermanentWidget(PB1_);
    panels_[2]->setText("操作员:" + session_.CurrentUser);
    panels_[3]->setText(start::SuiteConfig().StatusText());
}

// --- commands ---

void MainForm::addCommands() {
    addRouted();  // they know themselves what to write
    addWindowCommands();
    commands_  // also for somebody who was just added
        .add({"subset", "子 集",
              [this] {
                  // The action already has its new mark when this runs, so isChecked() is what the
                  // user wants. If the list refuses, toggle() takes the mark back.
                  QAction* subset = commands_["subset"];
                  if (!list_->setSubListVisible(subset->isChecked())) subset->toggle();
              },
              "subset", "", "显示子集"})
        ->setCheckable(true);
    // Mind the place of this call: the routed commands, those for windows and the subset switch
    // are added before settle() becomes the condition, the options, refreshing, editing and the
    // commands of the families after it.
    commands_.require([this] { return settle(); });
    addOptions();
    commands_.add({"refresh", "刷新(&R)",
                   [this] {
                       // The list has its tree refreshed as well, before its usual view. These
                       // commands use active() without a test, relying on updateCommands() to
                       // disable them while there is no window.
                       if (active() == list_) list_->RefreshView(ChildWindow::Tree);
                       active()->RefreshView();
                   },
                   "refresh", "F5", "刷新记录"});
    commands_.add({"lb", "列表", [this] { active()->RefreshView(ChildWindow::List); }});
    commands_.add({"tree", "机构树", [this] { active()->RefreshView(ChildWindow::Tree); }});
    commands_.add({"all", "全部", [this] { active()->RefreshView(ChildWindow::All); }});
    commands_
        .add({"YnEdit", "编辑", [this] { setEditing(isEditing()); }, "edit", "F4", "编辑状态",
              session_.function("_EDIT")})
        ->setCheckable(true);
}

void MainForm::addWindowCommands() {
    commands_.add({"mnuListInput", "列表(&L)", [this] { showChild(*list_); }});
    commands_.add({"mnuWindowCascade", "层叠(&C)", [this] { ui_->windows->cascadeSubWindows(); }});
    commands_.add({"mnuWindowTileHorizontal", "横向平铺(&H)", [this] { tile(Qt::Horizontal); }});
    commands_.add({"mnuWindowTileVertical", "竖向平铺(&V)", [this] { tile(Qt::Vertical); }});
    commands_.add({"mnuWindowClose", "关闭(&L)", [this] { ui_->windows->closeActiveSubWindow(); }})
        ->setShortcuts({QKeySequence("Ctrl+W"), QKeySequence("Ctrl+F4")});
    // One menu for two commands: mnuRylbMain shows it in the menu bar and classtype on the tool
    // bar. loadCategories() fills it once for both.
    auto* categories = new QMenu(this);
    commands_.add({"mnuRylbMain", session_.isForUnits() ? "单位类别" : "人员类别"})->setMenu(categories);
    commands_.add({"classtype", "类别", {}, "staff"})->setMenu(categories);
    if (session_.program().help)
        commands_.add({"mnuHelpContext", "内容(&C)", [this] { start::showHelp(session_.program(), this); },
                       "help", "F1"});
    commands_.add({"mnuAbout", "关于(&A)...", [this] { start::SuiteConfig().ShowAbout(this); }});
    commands_.add({"mnuExit", "退出(&X)", [this] { close(); }, "exit", "", "退出程序"});
}

void MainForm::addRouted() {
    for (const Routed& each : routed) {
        // The window is looked up when the command runs, so one action serves whichever window is
        // active then. An entry without a right passes an empty one and doesn't go through
        // session_.function().
        QAction* action = commands_.add({each.key, each.caption,
                                         [this, command = QString(each.command)] {
                                             if (ChildWindow* child = active()) child->run(command);
                                         },
                                         each.icon, each.shortcut, "",
                                         *each.right ? session_.function(each.right) : QString()});
        action->setCheckable(each.isSwitch);
    }
}

// A switch of the menus that all windows follow, kept for the user.
void MainForm::option(const char* key, const char* caption, bool ViewOptions::*member, const char* setting) {
    // Only "0" and "1" count. Any other text, an empty one included, leaves the value that
    // ViewOptions starts with, and the mark below shows it.
    const QString stored = start::SuiteConfig().ReadIni(session_.section(), setting);
    if (stored == "1" || stored == "0") options_.*member = stored == "1";
    // Lets setOption() find the member and the name of the setting by the key of the action alone.
    optionKeys_.insert(key, {member, setting});
    QAction* action = commands_.add(
        {key, caption, [this, key = QString(key)] { setOption(key, commands_[key]->isChecked()); }});
    action->setCheckable(true);
    action->setChecked(options_.*member);
}

// All windows follow or none. Each is asked about the copy in wanted before options_ changes, and
// the first refusal ends the asking. If showstation is false, the user ticks it and one window
// refuses, options_.showstation stays false, the tick is taken away again, and nothing is stored
// or passed on.
void MainForm::setOption(const QString& key, bool isOn) {
    const Option option = optionKeys_.value(key);
    ViewOptions wanted = options_;
    wanted.*option.member = isOn;
    // Hidden windows are in this list too, such as the closed main list; they are asked and follow
    // like the others.
    const QList<QMdiSubWindow*> open = ui_->windows->subWindowList();
    const bool isAgreed = std::ranges::all_of(open, [&](const QMdiSubWindow* each) {
        return static_cast<ChildWindow*>(each->widget())->mayFollow(wanted);
    });
    if (isAgreed) options_ = wanted;
    commands_[key]->setChecked(options_.*option.member);
    if (!isAgreed) return;
    start::SuiteConfig().WriteIni(session_.section(), option.setting, isOn ? "1" : "0");
    for (const QMdiSubWindow* each : open) static_cast<ChildWindow*>(each->widget())->follow(options_);
}

void MainForm::setEditing(bool isOn) {
    // The mark needs the right, while the setting below keeps the wish as it came. load()
    // therefore checks the right again before it turns a stored "Edit" into a mark.
    commands_["YnEdit"]->setChecked(isOn && session_.allows("_EDIT"));
    start::SuiteConfig().WriteIni(session_.ownSection(), "EditType", isOn ? "Edit" : "Lock");
    updateCommands();
}

void MainForm::addOptions() {
    option("mnuundomodel", "可撤消状态", &ViewOptions::undomodel, "undomodel");
    option("mnucontractitem", "关联指标项", &ViewOptions::contract, "contract");
    option("mnuautoFieldCheck", "实时指标审核", &ViewOptions::autofieldcheck, "AutoFieldCheck");
    // With units the last two commands don't exist, and their members keep the values that
    // ViewOptions starts with.
    if (session_.isForUnits()) return;
    option("mnuhavechild", "包含下级单位人员", &ViewOptions::dephavechild, "dephavechild");
    option("mnushowstation", "显示岗位", &ViewOptions::showstation, "showstation");
}

// The frame's own commands; the families add theirs between them.
void MainForm::placeCommands() {
    // The numbers rise within each menu and leave gaps, so that an item of a family can go between
    // two of these, for example at 1.2 in the menu bar between 1.1 and 1.3. An item of the frame
    // can do so as well: 5.15 follows 5.1.
    const auto right = [this](const char* suffix) { return session_.function(suffix); };
    menus_.add({"mnuInformation", "信息(&I)"});
    menus_.add({"mnuInputMode", "录入方式(&L)", {}, "", "", "", right("_INPUT")});
    menus_.add({"mnuEdit", "编辑(&E)", {}, "", "", "", right("_EDIT")});
    menus_.add({"mnuView", "查看(&V)"});
    menus_.add({"mnuWindow", "窗口(&W)"});
    menus_.add({"mnuHelp", "帮助(&H)"});
    menus_.add({"rowpadPopup", "弹出窗口"});
    menus_.add({"refreshWhat", "刷 新", {}, "refresh"});
    menus_.add({"mnuGoTo", "光标移到(&K)"});
    menus_.add({"contract", "输出", {}, "output"});
    menus_.place("menuBar", {{1.1, "mnuInformation"},
                             {1.3, "mnuInputMode"},
                             {1.4, "mnuEdit"},
                             {1.5, "mnuView"},
                             {1.8, "mnuWindow"},
                             {1.9, "mnuHelp"}});
    menus_.place("mnuInformation", {{1.1, "mnuRylbMain"}, {9.1, "mnuExit"}});
    menus_.place("mnuInputMode", {{1.1, "mnuListInput"}});
    menus_.place("mnuEdit", {{1.1, "mnuundo"},
                             {1.2, "mnuundomodel"},
                             {1.3, "mnucontractitem"},
                             {2.05, "YnEdit"},
                             {2.1, "mnuAddRec"},
                             {2.2, "mnuInsertRec"},
                             {2.3, "mnuDeleteRec"},
                             {2.9, "mnuSave"},
                             {3.1, "mnuCut"},
                             {3.2, "mnuCopy"},
                             {3.3, "mnuPaste"},
                             {5.1, "mnuFieldCheck"},
                             {5.15, "mnuautoFieldCheck"}});
    menus_.place("mnuView", {{2.1, "mnuViewGroup"},
                             {2.2, "mnuViewSort"},
                             {3.1, "mnuFieldAdjust"},
                             {3.2, "mnuLockField"},
                             {3.3, "mnuUnlock"},
                             {4.3, "mnuhavechild"},
                             {4.4, "mnushowstation"},
                             {6.1, "mnuViewCurrRec"},
                             {6.2, "mnuViewCode"},
                             {6.3, "mnuFitColWidth"},
                             {7.1, "refresh"},
                             {7.15, "mnuGoTo"},
                             {7.2, "mnuOption"}});
    menus_.place("mnuGoTo", {{1.1, "mnuToTree"},
                             {1.2, "mnuToList"},
                             {1.3, "mnuToSubList"},
                             {2.1, "mnuNextSubSet"},
                             {2.2, "mnuFormerSubSet"}});
    menus_.place("mnuWindow", {{1.1, "mnuWindowCascade"},
                               {1.2, "mnuWindowTileHorizontal"},
                               {1.3, "mnuWindowTileVertical"},
                               {1.4, "mnuWindowClose"}});
    menus_.place("mnuHelp", {{1.1, "mnuHelpContext"}, {1.2, "mnuAbout"}});
    // A text after "=" is the caption for this place only: mnuCut has the letter X here and T in
    // the menu mnuEdit.
    menus_.place("rowpadPopup", {{2.2, "menuFind=查找定位(&D)"},
                                 {4.1, "mnuAddRec"},
                                 {4.2, "mnuInsertRec"},
                                 {5.1, "mnuLineCopy"},
                                 {5.2, "mnuLinePaste"},
                                 {6.1, "mnuCut=清空(&X)"},
                                 {6.2, "mnuCopy"},
                                 {6.3, "mnuPaste"},
                                 {7.1, "mnuLockField=冻结指标列(&F)"},
                                 {7.2, "mnuOption"}});
    menus_.place("refreshWhat", {{1.1, "lb"}, {1.2, "tree"}, {1.3, "all"}});
    menus_.addBeside("undo");
    menus_.place("undo", {{1.1, "selundoitem"}});
    menus_.place("contract", {{1.1, "text"}, {1.2, "excel"}});
    menus_.place("Toolbar2", {{1.1, "classtype"}});
    menus_.place("Toolbar1", {{1.1, "mnuAddRec=增 加"},
                              {1.2, "mnuInsertRec=插 入"},
                              {1.3, "mnuDeleteRec=删 除"},
                              {1.4, "refreshWhat"},
                              {1.5, "YnEdit"},
                              {1.6, "undo"},
                              {1.7, "subset"}});
    menus_.place("tbToolbar", {{1.5, "contract"}, {1.9, "mnuExit=退 出"}});
}

// Brings actions, tool bars, set box and status bar in line with the active window. YnEdit is
// settled before the routed commands, because its mark and its enabled state decide whether the
// child is told to edit, and the child's answers may depend on that.
void MainForm::updateCommands() {
    commands_.setRights(session_.rights());  // whoever refreshed them
    ChildWindow* child = active();
    const QString set = list_->mainSet();
    // Asked for the main set of the list, even while another window is active. Choosing another
    // set can therefore disable YnEdit and end the editing.
    const bool mayEdit = session_.rights().T_Priv2.has(set);
    commands_.enable("YnEdit", child && child->isEditable() && mayEdit);
    if (child) child->setEditing(isEditing() && commands_["YnEdit"]->isEnabled());  // before it's asked
    for (const Routed& each : routed) {
        commands_.enable(each.key, child && child->isPossible(each.command));
        if (each.isSwitch) commands_[each.key]->setChecked(child && child->isOn(each.command));
    }
    for (const char* key : {"refresh", "lb", "tree", "all", "mnuWindowClose"}) commands_.enable(key, child);
    // The menu holds both text and excel; whether text is possible decides for the menu as a
    // whole, and each item is enabled by its own command in the loop above.
    commands_.enable("contract", child && child->isPossible("exportText"));
    // No window at all counts as the list, so the tool bars stay in sight, though their routed
    // commands are disabled.
    const bool isList = !child || child == list_;  // the others have tool bars of their own
    for (QToolBar* bar : {ui_->Toolbar2, ui_->Toolbar1, ui_->tbToolbar}) bar->setVisible(isList);
    // A sub list needs a second set beside the main one, while the box below needs just one.
    commands_.enable("subset", child && isList && cmb_zj_->count() > 1);
    cmb_zj_->setEnabled(child && isList && cmb_zj_->count() > 0);
    // findData() gives -1 for a set that isn't in the box, which then shows no choice instead of a
    // wrong one.
    cmb_zj_->setCurrentIndex(cmb_zj_->findData(set));
    setKind_->setText(isMainSet(set) ? mainList : subList);
    showStatus();
}

// --- windows inside ---

ChildWindow* MainForm::active() const {
    // Qt has no active sub window while something outside the area is the active window, such as a
    // dialog. currentSubWindow() still gives the one used last, so commands and status keep their
    // window meanwhile.
    const QMdiSubWindow* window = ui_->windows->activeSubWindow();
    if (!window) window = ui_->windows->currentSubWindow();
    return window ? static_cast<ChildWindow*>(window->widget()) : nullptr;
}

// Opens a window or brings it forward if the area already holds it. In the second case it returns
// before connect(), so stateChanged is connected once for each window.
void MainForm::showChild(ChildWindow& window) {
    for (QMdiSubWindow* each : ui_->windows->subWindowList())
        if (each->widget() == &window) {
            // Closing hides the inner widget as well as its frame, so showing the frame alone
            // would leave it empty.
            window.show();
            each->showMaximized();
            return ui_->windows->setActiveSubWindow(each);
        }
    connect(&window, &ChildWindow::stateChanged, this, &MainForm::stateChanged);
    QMdiSubWindow* frame = ui_->windows->addSubWindow(&window);
    // A window goes for good when it is closed, except the list: list_ is used all the time, for
    // instance by updateCommands(), so its frame is only hidden.
    frame->setAttribute(Qt::WA_DeleteOnClose, &window != list_);
    // A key for two commands runs neither, and the main menu closes windows too.
    for (QAction* each : frame->systemMenu()->actions()) each->setShortcuts({});
    frame->showMaximized();
    // While a progress has the keyboard, the frame would give it back to the former window, and bring that to
    // the front.
    if (!window.isAncestorOf(focusWidget())) window.setFocus();
}

// A window that is hidden gives the focus to whatever comes next, such as the list that wasn't in use.
void MainForm::leave(const ChildWindow& window) {
    // In this order the window used last stands at the end. Without the leaving window and the
    // hidden ones, open.last() is the one the user had before. If none is left, or another window
    // is active already, nothing changes.
    QList<QMdiSubWindow*> open = ui_->windows->subWindowList(QMdiArea::ActivationHistoryOrder);
    open.removeIf([&](const QMdiSubWindow* each) { return each->widget() == &window || !each->isVisible(); });
    if (active() == &window && !open.isEmpty()) ui_->windows->setActiveSubWindow(open.last());
}

// Horizontally: each as wide as the frame, one below the other.
void MainForm::tile(Qt::Orientation orientation) {
    QList<QMdiSubWindow*> open;
    for (QMdiSubWindow* each : ui_->windows->subWindowList())
        if (each->isVisible()) open << each;
    // Also keeps the divisions below from dividing by zero.
    if (open.isEmpty()) return;
    const QSize all = ui_->windows->viewport()->size();
    // Three windows in an area of 900 by 600 become 900 by 200 each at y = 0, 200 and 400, or 300
    // by 600 at x = 0, 300 and 600. The division drops the remainder: a height of 601 leaves one
    // line free at the bottom.
    const QSize one = orientation == Qt::Horizontal ? QSize(all.width(), all.height() / int(open.size()))
                                                    : QSize(all.width() / int(open.size()), all.height());
    for (int i = 0; i < open.size(); ++i) {
        // Windows open maximized; they must leave that state before a geometry of their own can
        // show.
        open[i]->showNormal();
        open[i]->setGeometry(orientation == Qt::Horizontal ? QRect({0, i * one.height()}, one)
                                                           : QRect({i * one.width(), 0}, one));
    }
}

// The open windows stand at the end of their menu.
void MainForm::listWindows() {
    QMenu* menu = commands_["mnuWindow"]->menu();
    // Runs each time the menu is about to show. What the last run added is known by its parent, as
    // QMenu::addAction() makes the menu the parent; fixed commands with another parent stay. The
    // separator belongs to the menu too, hence the second test.
    for (QAction* each : menu->actions())
        if (each->parent() == menu && !each->isSeparator()) delete each;
    for (QMdiSubWindow* each : ui_->windows->subWindowList()) {
        if (!each->isVisible()) continue;
        QAction* action = menu->addAction(each->windowTitle(), this,
                                          [this, each] { ui_->windows->setActiveSubWindow(each); });
        action->setCheckable(true);
        action->setChecked(each->widget() == active());
    }
}

void MainForm::showProgress(int percent) {
    // The bar disappears by itself at 100, so whoever reports progress must end with that.
    PB1_->setVisible(percent < 100);
    PB1_->setValue(percent);
}

void MainForm::showStatus() {
    const ChildWindow* child = active();
    panels_[0]->setText(child ? child->state() : "就绪");
    panels_[1]->setText(child ? child->place() : "");
}

// The current category goes into unitType or personType, depending on what the program manages;
// the other one keeps its initial value.
start::Work MainForm::work() const {
    start::Work out;
    out.login = session_.login();
    (session_.isForUnits() ? out.unitType : out.personType) = session_.CurrentTypeId;
    out.unitCode = session_.UserUnitCode;
    return out;
}

// --- categories and sets ---

void MainForm::load() {
    if (!session_.HasOrganisationUnits()) {
        // Starts from the event loop, when load() has returned. Nothing below is loaded in this
        // case.
        QTimer::singleShot(0, this, &MainForm::setUpUnits);
        return;
    }
    // Comes before the list reads its records, so that it shows them as repaired.
    repairRecords();
    const start::SuiteConfig config;
    commands_["YnEdit"]->setChecked(session_.allows("_EDIT") &&
                                    config.ReadIni(session_.ownSection(), "EditType") == "Edit");
    commands_["subset"]->setChecked(config.ReadIni(session_.section(), "ROWPADsubset") == "1");
    loadCategories();
    list_->load();
    list_->follow(options_);
    // Needs list_->load() before it, because the sets come from the list. The sub list is shown
    // after both.
    loadSets();
    list_->setSubListVisible(commands_["subset"]->isChecked());
    showChild(*list_);
    setWindowState(Qt::WindowMaximized);
    emit categoryChanged();
    emit stateChanged();
    // Reached only when there are units; a start that ends in setUpUnits() leaves log_ empty.
    log_.emplace(session_.SysCommon, session_.program().right);
    QTimer::singleShot(0, this, &MainForm::runStartCommand);
}

// Each person has one current record in a set. Where a program was interrupted that may be otherwise.
void MainForm::repairRecords() {
    files::tolerate("Repair of current records", [this] {
        start::dlgProgress window("正在整理人员记录，请稍候…");
        window.setPatience(worthTelling);
        common::clsModifyStatus repair(session_.StandardCn);
        // The callback refers to window, which is declared before repair and so outlives it.
        repair.progress = [&](int done, int sets) { window.advance(done, sets); };
        window.run([&] { repair.doModify(session_.CurrentTypeId); });
    });
}

// What the starting program asks for: a query or statistics.
void MainForm::runStartCommand() {
    static const QHash<QString, QString> keys{{"1", "menu_JdQuery"},   {"2", "mnuQuery"},
                                              {"3", "mnuSingleStats"}, {"4", "mnuComplexStats"},
                                              {"5", "mnuSimpleStats"}, {"6", "menu_TwoCount"}};
    // "2" triggers mnuQuery. A StartCommand that isn't in the table gives an empty key; the test
    // for null covers that as well as a key whose command isn't there, and then nothing starts.
    if (QAction* command = commands_[keys.value(session_.StartCommand)]) command->trigger();
}

// Without units there is nobody to manage.
void MainForm::setUpUnits() {
    MsgBox(this, "因为库中没有任何机构设置信息,请先进行机构设置!", windowTitle());
    launcher_.start("dept", work(), this);
    close();
}

void MainForm::loadCategories() {
    QMenu* menu = commands_["mnuRylbMain"]->menu();
    menu->clear();
    commands_["classtype"]->setText(session_.category().name);  // the tool bar tells whose list it is
    // The group allows one mark at a time, so a click moves it at once, before choose() has
    // agreed.
    auto* group = new QActionGroup(menu);
    for (const common::Category& category : session_.categories()) {
        QAction* action = menu->addAction(category.name, this, [this, id = category.id] {
            commands_.run([&] { choose(id); });
            loadCategories();  // the mark stays where the category is
        });
        action->setObjectName(category.id);
        action->setCheckable(true);
        action->setChecked(category.id == session_.CurrentTypeId);
        group->addAction(action);
    }
}

void MainForm::loadSets() {
    cmb_zj_->clear();
    // The user sees "id:name", while the bare id is kept as data; setMainSet() and findData() work
    // with that. Which item is current is left to updateCommands().
    for (const common::NamedSet& set : list_->sets()) cmb_zj_->addItem(set.id + ":" + set.name, set.id);
}

// The first window that refuses ends the asking; without windows the answer is yes.
bool MainForm::mayLeave() const {
    return std::ranges::all_of(ui_->windows->subWindowList(), [](const QMdiSubWindow* each) {
        return static_cast<ChildWindow*>(each->widget())->mayLeave();
    });
}

// False means that a window didn't agree and nothing has changed. If showing the new category
// fails, the exception goes on to the caller after the way back. Say the session goes from 1 to 2
// and the second of three windows throws: the first already shows 2, the third still 1. Choosing 1
// again and a second showCategory() bring all three back to 1.
bool MainForm::choose(const QString& category) {
    if (!mayLeave()) return false;
    const QString former = session_.CurrentTypeId;
    // Before the windows, since showCategory() takes the rights from the session.
    session_.choose(category);
    try {
        showCategory();
    } catch (const std::exception&) {  // what the windows show and what commands change stay the same
        session_.choose(former);
        showCategory();
        throw;
    }
    return true;
}

void MainForm::showCategory() {
    commands_.setRights(session_.rights());
    for (const QMdiSubWindow* each : ui_->windows->subWindowList()) {
        auto* child = static_cast<ChildWindow*>(each->widget());
        child->result.showEverybody();  // it names persons of the former category
        child->showCategory();
    }
    // After the loop, when the list has changed to the new category and list_->sets() gives the
    // sets that belong to it.
    loadSets();
    emit categoryChanged();
}

void MainForm::closeEvent(QCloseEvent* event) {
    // All windows are asked before anything is stored. The first refusal ignores the event, and
    // the main window stays open.
    for (const QMdiSubWindow* each : ui_->windows->subWindowList())
        if (!static_cast<ChildWindow*>(each->widget())->mayClose()) return event->ignore();
    files::tolerate("Settings of the windows", [this] {
        // Written only on closing; load() reads it at the next start and takes "1" as shown.
        start::SuiteConfig().WriteIni(session_.section(), "ROWPADsubset",
                                      commands_["subset"]->isChecked() ? "1" : "0");
        list_->saveLayout();
    });
    QMainWindow::closeEvent(event);
}

}  // namespace staff
