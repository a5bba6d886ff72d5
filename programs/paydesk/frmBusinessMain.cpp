/*
 * Leads the persons of one wage business from selection through editing and calculation to saving
 * and reporting, or to approval and filing here. Commands run through commands_, and business_
 * does the work on the calculation database. After a step the list, or the card of a single
 * person, is read again, and updateCommands enables what the states of the persons allow. Typed
 * values gather in edited_ until follow computes the amounts that depend on them. Papers take the
 * place of the list in the same window while they are open.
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

#include "ado/Turn.h"
#include "common/Tables.h"
#include "desktop/Messages.h"
#include "desktop/Programs.h"
#include "lists/DAfrmBatModify.h"
#include "lists/DAfrmEditOption.h"
#include "paydesk/BusinessPapers.h"
#include "paydesk/EntryCard.h"
#include "paydesk/FrmPickstaff.h"
#include "paydesk/Reporting.h"
#include "paydesk/Session.h"
#include "paydesk/frmchexiaoCheck.h"
#include "start/Icons.h"
#include "start/dlgProgress.h"
#include "ui_frmBusinessMain.h"

namespace paydesk {

using desktop::Answer;
using desktop::Buttons;
using desktop::Icon;
using desktop::MsgBox;
using grid::Rowpad;

namespace {

// Keys of commands, with a bar for a separator. Both SaveToBuffer with upSend and approve with
// save stand here, though addCommands adds one pair or the other, so a key may be without a
// command.
const QStringList toolbar{"Person",       "|",      "congzuo", "Init",    "Calc", "approve", "save",
                          "SaveToBuffer", "upSend", "|",       "CARDPAD", "HMC",  "HZB",     "|",
                          "Setup",        "Find",   "Refresh", "History", "|",    "Close"};

// placeCommands builds the popup menu from the second and third entry by their index, so a menu
// put in between would change the popup too.
const QList<std::pair<QString, QStringList>> menus{
    {"操作(&O)",
     {"Person", "congzuo", "Init", "Calc", "approve", "save", "SaveToBuffer", "upSend", "|", "CARDPAD", "hmc",
      "HZB", "mnutjb", "ywhmc", "|", "Setup", "mnucounter", "|", "Close"}},
    {"编辑(&E)", {"mnuundo", "|", "mnucopy", "mnupaste", "mnucut", "|", "mnubatmodify"}},
    {"查看(&K)",
     {"Find", "Refresh", "History", "|", "mnuSetFixedCol", "mnucancelFixedCol", "mnuFieldAdjust", "mnuoption",
      "|", "mnuSingleMode", "mnuMultiMode"}},
};

constexpr auto howToDoAgain =
    "\n\n其他提示：\n　　对于还未审批的已上报人员，如果需要重做业务，您可以进入软件主界面选择【审批数据接收】功能\n"
    "接收已上报的业务数据包，即可进行此次操作。";

// Those of the first list that the second one lacks; persons can have the same name.
QStringList without(QStringList names, const QStringList& others) {
    // removeOne takes away one entry for each name. Li, Li, Wang without Li leaves Li, Wang, so
    // the second person called Li is still told of.
    for (const QString& name : others) names.removeOne(name);
    return names;
}

// It looks through what the former business left, and brings the shared tables up to date.
std::unique_ptr<business::CBusiness> open(Session& session, MainWindow& main,
                                          const business::BusinessSettings& settings) {
    const business::CBusiness::Place place{session.MainCn, session.StandardCn, session.CurrentUser};
    return start::finishWithProgress("正在打开业务...", main.widget(),
                                     [&] { return std::make_unique<business::CBusiness>(place, settings); });
}

}  // namespace

// The order of the calls matters. setupCard decides whether card_ exists, and so which editing
// commands are added. The commands must be there before placeCommands puts them into toolbar and
// menus. The grid gets its connection and viewer before LoadSetList opens the first set, and
// updateCommands comes last because it looks at all of them.
frmBusinessMain::frmBusinessMain(Session& session, MainWindow& main,
                                 const business::BusinessSettings& settings)
    : session_(session),
      main_(main),
      ui_(std::make_unique<Ui::frmBusinessMain>()),
      commands_(this, "工资管理"),
      opened_(open(session, main, settings)),
      business_(*opened_) {
    ui_->setupUi(this);
    // A type code that ends in M is titled as paying out, any other, such as UB, as an adjustment.
    setWindowTitle(QStringList{session.BusinessTypeCode.endsWith('M') ? "发放" : "调整",
                               session.business.BusinessName, settings.BusinessItemName}
                       .join(" - "));
    connect(&commands_, &start::Commands::done, this, &frmBusinessMain::updateCommands);
    addCommands();
    addPapers();
    setupCard();
    card_ ? addCardCommands() : addGridCommands();
    addModes();
    placeCommands();
    setupGrid();
    SetupOrgTree();
    LoadSetList();
    updateCommands();
    session_.BusinessWindowOpen = true;
    log_.emplace(session_.SysCommon, windowTitle());
}

frmBusinessMain::~frmBusinessMain() {
    // closeEvent unloads too, but a window can be destroyed without having been closed.
    ui_->RowpadBMain->UnloadData();
    session_.BusinessWindowOpen = false;
}

// --- commands ---

void frmBusinessMain::addCommands() {
    const business::BusinessSettings& item = business_.settings();
    // Wraps a method so that an open cell is ended before it runs, and the method is left out when
    // the value is refused.
    const auto step = [this](void (frmBusinessMain::*work)()) {
        return afterEdit([=, this] { (this->*work)(); });
    };
    commands_.add({"Person", "选择", step(&frmBusinessMain::choosePersons), "person", "F3", "显示处理人员"});
    commands_.add(
        {"congzuo", "重做业务", step(&frmBusinessMain::doAgain), "undo", "", "选择人员删除所有作过的业务"});
    // With datamode the persons are prepared by a step of their own before they can be calculated.
    // Without it updateCommands lets Calc begin with persons who have no state yet.
    if (item.datamode)
        commands_.add(
            {"Init", "编辑", step(&frmBusinessMain::initialise), "edit", "F4", "工资业务初始化操作"});
    commands_.add(
        {"Calc", "计算", step(&frmBusinessMain::calculate), "calculator", "Ctrl+J", "标准表和公式计算"});
    // overstate parts two ways: results are saved and then sent to the superior office, or they
    // are approved and filed right here.
    if (item.overstate) {
        commands_.add({"SaveToBuffer", "保存", step(&frmBusinessMain::save), "save", "Ctrl+S",
                       item.datamode ? "保存数据到审批库" : "保存数据"});
        // An open cell isn't ended first, because the report is made of what is already saved.
        commands_.add({"upSend", "上报",
                       [this] {
                           const int count = report(session_, business_.settings().BusinessItemName,
                                                    business_.saved(), business_.PersonScopeSql(), this);
                           // 0 means that the officer cancelled, and then the former notice stays.
                           if (count > 0)
                               main_.SetStatusText(MainWindow::Notice,
                                                   QString("已上报 %1 人的业务。").arg(count));
                       },
                       "send", "", "业务数据上报"});
    } else {
        addApproval();
    }
    commands_.add({"Setup", "设置", [this] { showSettings(); }, "settings", "", "设置信息浏览"});
    commands_.add({"Find", "查找", [this] { find(); }, "search", "Ctrl+F", "查找"});
    commands_.add({"Refresh", "刷新", step(&frmBusinessMain::refresh), "refresh", "F5", "刷新"});
    if (const QString calculator = desktop::calculator(); !calculator.isEmpty())
        commands_.add({"mnucounter", "计算器", [calculator] {
                           if (!QProcess::startDetached(calculator, {}))
                               throw std::runtime_error("计算器应用程序未找到！");
                       }});
    QAction* end = commands_.add({"Close", "关闭", {}, "back", "Ctrl+W", "关闭"});
    end->setIconText("返回");
    // Queued, so that the command has ended before the window closes: closeEvent refuses as long
    // as commands_ is busy.
    connect(end, &QAction::triggered, this, &QWidget::close, Qt::QueuedConnection);
}

// Businesses that need no approval from outside.
void frmBusinessMain::addApproval() {
    // The command itself does nothing and carries the menu. placeCommands makes a click on its
    // button open that menu at once.
    const auto addMenu = [this](const start::Command& command, const QList<QAction*>& entries) {
        auto* menu = new QMenu(this);
        menu->addActions(entries);
        commands_.add(command)->setMenu(menu);
    };
    addMenu({"approve", "审批", {}, "approval", "", "对列表中选中的人员进行审批（Ctrl+A 选中全部）"},
            {commands_.add({"checkok", "通过", afterEdit([this] { approve(true); })}),
             commands_.add({"checkcancel", "不通过", afterEdit([this] { approve(false); })})});
    addMenu({"save", "存档", {}, "save", "", "通过的工资存入人员信息"},
            {commands_.add({"update", "覆盖存档", afterEdit([this] { file(business::Filing::Overwrite); })}),
             commands_.add({"insert", "追加存档", afterEdit([this] { file(business::Filing::Append); })})});
}

void frmBusinessMain::addGridCommands() {
    Rowpad* grid = ui_->RowpadBMain;
    commands_.add({"mnuundo", "撤消", [grid] { grid->ShowUndoList(false); }, "", "Ctrl+Z"});
    commands_.add({"mnucut", "清空", [grid] { grid->CutCells(); }});
    commands_.add({"mnucopy", "复制", [grid] { grid->CopyCells(); }, "", "Ctrl+C"});
    commands_.add({"mnupaste", "粘贴", [grid] { grid->PasteCells(); }, "", "Ctrl+V"});
    commands_.add({"mnuSetFixedCol", "冻结指标列", [grid] { grid->setFixedCols(grid->CurrentCol()); }});
    commands_.add({"mnucancelFixedCol", "取消冻结", [grid] { grid->setFixedCols(0); }});
    commands_.add({"mnuFieldAdjust", "指标调整", [grid] { grid->AdjustFields(); }});
    commands_.add({"mnubatmodify", "批量修改", afterEdit([this] { modifyAll(); })});
    commands_.add(
        {"mnuoption", "选项", [this, grid] {
             lists::DAfrmEditOption(*grid, {.hasBands = false, .defaults = grid::RowpadLook()}, this).exec();
         }});
    QAction* history =
        commands_.add({"History", "当前记录", [this] { showHistory(); }, "history", "", "显示历史记录"});
    history->setIconText("当前");
    history->setCheckable(true);
    // Checked stands for current rows only and has to agree with CurrentRecordsOnly in setupGrid,
    // since showHistory copies the one to the other.
    history->setChecked(true);
}

void frmBusinessMain::addModes() {
    auto* modes = new QActionGroup(this);
    for (const auto& [key, caption, mode] : {std::tuple("mnuSingleMode", "单人处理模式", "CARDPAD"),
                                             {"mnuMultiMode", "多人处理模式", "ROWPAD"}}) {
        QAction* action = commands_.add({key, caption, [this, mode = QString(mode)] { switchMode(mode); }});
        action->setCheckable(true);
        modes->addAction(action);
    }
    showMode();
}

void frmBusinessMain::placeCommands() {
    commands_.place(ui_->tbrBMain, toolbar);
    for (const char* key : {"approve", "save", "CARDPAD", "HMC"})
        if (auto* button = qobject_cast<QToolButton*>(ui_->tbrBMain->widgetForAction(commands_[key])))
            button->setPopupMode(QToolButton::InstantPopup);
    for (const auto& [caption, keys] : menus) commands_.place(menuBar()->addMenu(caption), keys);
    popup_ = new QMenu(this);
    commands_.place(popup_, menus[1].second + QStringList("|") + menus[2].second);
}

// What was typed into an open cell comes before the command; a value that the list refuses stops it.
frmBusinessMain::Step frmBusinessMain::afterEdit(const Step& step) {
    return [this, step] {
        if (commitEdit()) step();
    };
}

bool frmBusinessMain::commitEdit() {
    // Where there is a card the list is hidden, and the typing happens on the card.
    return card_ ? card_->card().CommitEdit() : ui_->RowpadBMain->CommitEdit();
}

// One person at a time is worked on on a card, where the item has one. The list goes on behind it.
void frmBusinessMain::setupCard() {
    if (!business_.settings().isSingle()) return;
    // The card stays with the unique_ptr until it is known to have templates, so one without them
    // is deleted on return. Then card_ remains null, and the window works with the list although
    // one person is handled at a time.
    auto card = std::make_unique<EntryCard>(session_, business_);
    if (!card->hasTemplates()) return;
    card_ = card.release();
    ui_->splitter->addWidget(card_);
    ui_->RowpadBMain->hide();
    ui_->bandSetid->hide();
    // The first connection notes the person while he is still the chosen one; the queued second
    // one computes after the card has finished its edit.
    connect(card_, &EntryCard::edited, this, [this] { edited_ << person_; });
    connect(card_, &EntryCard::edited, this, &frmBusinessMain::followEdit, Qt::QueuedConnection);
}

void frmBusinessMain::addCardCommands() {
    cards::Cardpad* pad = &card_->card();
    commands_.add({"mnuundo", "撤消", [pad] { pad->UndoEdit(); }, "", "Ctrl+Z"});
    commands_.add({"mnucut", "清空", [pad] { pad->ClearField(); }});
    commands_.add({"mnucopy", "复制", [pad] { pad->CopyCells(); }, "", "Ctrl+C"});
    commands_.add({"mnupaste", "粘贴", [pad] { pad->PasteCells(); }, "", "Ctrl+V"});
    connect(pad, &cards::Cardpad::UndoStateChanged, this,
            [this](int count) { commands_.enable("mnuundo", count > 0); });
    connect(pad, &cards::Cardpad::PopupRequest, this, [this](const QPoint& place) { popup_->popup(place); });
}

// Only current rows are saved, so former ones can't be changed here.
bool frmBusinessMain::isEditable() const {
    const Rowpad& grid = *ui_->RowpadBMain;
    return grid.CurrentRecordsOnly && business_.isEditable(grid.SetID, one());
}

// One field of all persons; amounts follow as after typing.
void frmBusinessMain::modifyAll() {
    lists::BatchModify rows(session_.MainCn, business_.settings().table(ui_->RowpadBMain->SetID), persons(),
                            ui_->RowpadBMain->rights);
    rows.hasHistory = false;  // only current rows are saved
    rows.follow = [this] { business_.follow(); };
    if (lists::DAfrmBatModify(rows, this).exec() != QDialog::Accepted) return;
    RefreshView();
    tell(start::withProgress("正在核对...", this, [&, who = persons()] { return business_.remarks(who); }));
}

// What can be done follows from how far the business is.
void frmBusinessMain::updateCommands() {
    if (session_.MainCn.isLost()) return;  // it was told
    // Remembers for which version the commands were worked out. event compares it and spares the
    // search when nobody wrote since.
    asked_ = business_.version();
    using business::CBusiness;
    const business::BusinessSettings& item = business_.settings();
    // In list mode one() is empty and both sets speak of everybody; otherwise the first one is of
    // the chosen person alone. If all are saved, ofAll holds one state and both flags below are
    // true. With Calculated and Saved side by side isSaved is true and isAllSaved false. With no
    // state at all both are true.
    const std::set<CBusiness::State> states = business_.states(one()), ofAll = business_.states();
    // Those who are saved needn't wait for others; or nobody has begun.
    const bool isSaved = ofAll.empty() || ofAll.contains(CBusiness::Saved),
               isAllSaved = isSaved && ofAll.size() <= 1;
    // Asks whether there is a row at all: a statement without a result gives an invalid value. For
    // a single person it also fails when nobody has been picked in the tree.
    const bool somebody =
        session_.MainCn.value(item.isSingle() ? one() : "select top 1 A0100 from " + item.mainTable().name())
            .isValid();
    // The set is sorted in the order of the State enum, so begin() is the person who is least far;
    // one at or before Calculated is enough for prepared. The test for an empty set has to come
    // before it. A single person counts as fresh in any state, so his business can be begun again.
    const bool fresh = states.empty() || (item.isSingle() && !ui_->AddTree1->CurrentA0100().isEmpty()),
               calculated = states.contains(CBusiness::Calculated),
               prepared = !states.empty() && *states.begin() <= CBusiness::Calculated,
               refused = states.contains(CBusiness::Refused), approved = states.contains(CBusiness::Approved);
    commands_.enable("Person", isSaved);
    papers_->enable(somebody && business_.havePapers(one()));
    commands_.enable("Init", somebody && fresh);
    ui_->RowpadBMain->setEmptyText(somebody ? "选择的人员在这里还没有记录。用“编辑”（F4）开始办理。"
                                            : "先用“选择”（F3）选择办理本业务的人员。");
    commands_.enable("Calc", somebody && (prepared || (!item.datamode && fresh)));
    commands_.enable("SaveToBuffer", calculated);
    commands_.enable("upSend", item.overstate && (item.isSingle() || isSaved) && business_.canReport());
    commands_.enable("congzuo", somebody && isAllSaved);
    commands_.enable("approve", calculated || refused || approved);  // the last word counts
    commands_.enable("save", refused || approved);
    for (const char* key : {"mnucut", "mnupaste", "mnubatmodify"}) commands_.enable(key, isEditable());
    // With seven persons lacking a result the text gives the number 7, the first five names and a
    // sign that there are more.
    const QStringList lacking = business_.withoutResult();
    const QString told = lacking.isEmpty()
                             ? QString()
                             : QString("%1 人没有计算结果：%2%3")
                                   .arg(lacking.size())
                                   .arg(lacking.mid(0, 5).join("、"), lacking.size() > 5 ? "等" : "");
    // Told when it differs from the last text. Otherwise each call would wipe out the notice that
    // a step has just left.
    if (told != withoutResult_) main_.SetStatusText(MainWindow::Notice, withoutResult_ = told);
}

void frmBusinessMain::closeEvent(QCloseEvent* event) {
    // The conditions run from left to right and stop at the first refusal, so the question about
    // unsaved work is asked last, when nothing else keeps the window open.
    event->setAccepted(!commands_.isBusy() && (!card_ || card_->card().CommitEdit()) && papers_->mayLeave() &&
                       mayDiscard({}));
    if (!event->isAccepted()) return;
    commands_.run([this] {
        ui_->RowpadBMain->UnloadData();
        start::withProgress("正在关闭业务...", this, [this] { business_.end(); });
    });
    main_.setUnitPanel(this, {});
}

// Meanwhile a report may have been taken back, or answered. Among everybody's orders it takes a while to find
// that nothing can be reported, so it's asked only after somebody wrote, and never while a paper is worked
// on: its progress gives the active window back.
bool frmBusinessMain::event(QEvent* event) {
    if ((event->type() == QEvent::WindowActivate || event->type() == QEvent::Show) && !commands_.isBusy() &&
        !ado::Turn::isElsewhere())
        desktop::attempt(this, {}, [this] {
            if (session_.MainCn.isLost() || business_.version() == asked_) return;
            updateCommands();
            // With unsaved work the hint would lead nowhere, since refresh doesn't read the
            // persons anew then.
            if (ui_->RowpadBMain->RecordCount() > 0 && business_.unsaved() == 0)
                main_.SetStatusText(MainWindow::Notice, "人员信息有更改，请刷新列表（F5）。");
        });
    return QMainWindow::event(event);
}

// An empty text asks about everybody. The names are looked up only when something is unsaved, so
// the usual case costs one count and no box.
bool frmBusinessMain::mayDiscard(const QString& persons) {
    const int unsaved = business_.unsaved(persons);
    if (unsaved == 0) return true;
    const QStringList names =
        start::finishWithProgress("正在查找...", this, [&] { return business_.unsavedNames(persons); });
    return MsgBox(
               this,
               {.text = QString("%1 人的业务还没有保存，继续将丢失修改和计算的结果。是否继续？").arg(unsaved),
                .title = {},
                .icon = Icon::Question,
                .buttons = Buttons::YesNo,
                .loses = true,
                .names = names}) == Answer::Yes;
}

void frmBusinessMain::work(const QString& status, const Step& step) {
    // Set up before the status is shown, so that the hourglass and the progress also end when the
    // step throws.
    const auto ready = qScopeGuard([this] {
        main_.ShowProgress(-1);
        main_.SetStatusText(MainWindow::State, "就绪");
    });
    main_.SetStatusText(MainWindow::State, status);
    start::dlgProgress progress(status, this);
    connect(&progress, &start::dlgProgress::advanced, this,
            [this](int percent) { main_.ShowProgress(percent); });
    progress.run(step);
}

// All of them get it or nobody, so a failure has to say so.
void frmBusinessMain::workForAll(const QString& status, const QString& failure, const Step& step) {
    try {
        work(status, step);
    } catch (const start::Stopped&) {
        throw;
    } catch (const std::exception& error) {
        throw std::runtime_error(failure.toStdString() + "\n\n" + error.what());
    }
}

// --- the grid, its sets and the tree ---

void frmBusinessMain::setupGrid() {
    Rowpad& grid = *ui_->RowpadBMain;
    setFocusProxy(card_ ? static_cast<QWidget*>(ui_->AddTree1) : &grid);  // there a person is chosen
    grid.read(session_.AppDir, grid.objectName());
    grid.AppPath = session_.AppDir;
    grid.setViewer(session_.businessViewer(business_.settings().PersonType));
    // The list reads through its own connection to the calculation database, apart from MainCn, on
    // which the steps of the business run.
    grid.DataCn = &session_.SecondCn;
    grid.BusinessMode = true;
    grid.AllowRecordEdit = false;
    // Matches the History command, which begins checked.
    grid.CurrentRecordsOnly = true;
    grid.ModuleCode = business_.settings().GetBusinessAccount();
    connect(&grid, &Rowpad::RowChanged, this, &frmBusinessMain::showRow);
    connect(&grid, &Rowpad::PointerClick, this, [this](int button, const QPoint& place) {
        if (button == 2) popup_->popup(place);
    });
    connect(&grid, &Rowpad::KeyDown, this, [this, &grid](int key, Qt::KeyboardModifiers modifiers) {
        if (key == Qt::Key_Delete && modifiers == Qt::NoModifier) grid.ClearCell();
    });
    connect(&grid, &Rowpad::UndoStateChanged, this,
            [this](bool enabled) { commands_.enable("mnuundo", enabled); });
    // The persons are noted at once, and the amounts follow through the queued connection after
    // the grid is done with its edit. If a command is busy by then, followEdit does nothing, and
    // the signal at the end of that command calls it again.
    connect(&grid, &Rowpad::Edited, this,
            [this](const QVector<common::PersonKey>& persons) { edited_ += persons; });
    connect(&grid, &Rowpad::Edited, this, &frmBusinessMain::followEdit, Qt::QueuedConnection);
    connect(&commands_, &start::Commands::done, this, &frmBusinessMain::followEdit, Qt::QueuedConnection);
}

// One person at a time is chosen in the tree.
void frmBusinessMain::SetupOrgTree() {
    tree::VQXAddTree& tree = *ui_->AddTree1;
    tree.setVisible(business_.settings().isSingle());
    ui_->splitter->setStretchFactor(1, 1);
    if (!business_.settings().isSingle()) return;
    tree.setViewer(session_.businessViewer(business_.settings().PersonType));
    tree.CurrentUnit = session_.UserUnitCode;
    tree.ShowPeo = tree.ShowUM = true;
    tree.LoadTree();
    connect(&tree, &tree::VQXAddTree::NodeClick, this, [this] { commands_.run([this] { pickPerson(); }); });
}

// A unit or a department leaves the list as it is.
void frmBusinessMain::pickPerson() {
    const tree::VQXAddTree& tree = *ui_->AddTree1;
    if (tree.CurrentA0100().isEmpty()) return;
    // The edit ends before person_ changes, because the card's edits are noted under person_ and
    // would otherwise count for the next one. When the value is refused, the tree goes back to the
    // person who is still being worked on.
    if (!commitEdit()) return void(ui_->AddTree1->Locate(person_));
    person_ = {tree.CurrentB0110(), tree.CurrentA0100()};
    GetSelectedPersonsSql();
}

void frmBusinessMain::LoadSetList() {
    auto* sets = new QComboBox(this);
    sets->setObjectName("cboBSetid");
    sets->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    auto* caption = new QLabel("列表(&L)：", this);
    caption->setBuddy(sets);
    ui_->bandSetid->addWidget(caption);
    ui_->bandSetid->addWidget(sets);
    const QStringList& own = business_.settings().sets;  // none: every set of the category
    std::vector<common::NamedSet> shown =
        common::shownSets(session_.businessViewer(business_.settings().PersonType));
    // Descending by id, so the set with the highest id stands first and is the one shown at the
    // beginning.
    std::ranges::sort(shown, std::greater{}, &common::NamedSet::id);  // the wages first
    for (const common::NamedSet& set : shown)
        if (own.isEmpty() || own.contains(set.id)) sets->addItem(set.id + " - " + set.name, set.id);
    // Connected after the list is filled, or the first entry would already open the data. The call
    // at the end opens it once.
    connect(sets, &QComboBox::currentIndexChanged, this, [this] {
        commands_.run([this] {
            Rowpad::Place place = ui_->RowpadBMain->Position();
            place.column = 0;  // another set has other columns, but the person stays
            GetSelectedPersonsSql();
            ui_->RowpadBMain->RestorePosition(place);
        });
    });
    GetSelectedPersonsSql();
    ui_->RowpadBMain->setFixedCols(4);  // unit to ID: who a row is for
}

// Shows the chosen set for the persons of the business, or for the one that the tree names.
void frmBusinessMain::GetSelectedPersonsSql() {
    Rowpad& grid = *ui_->RowpadBMain;
    grid.CommitEdit();  // the new settings may lock the cell, or belong to another set
    grid.SetID = findChild<QComboBox*>("cboBSetid")->currentData().toString();
    grid.Condition = one();
    grid.DeptCondition = business_.settings().isSingle() ? QString() : business_.scope();
    // Needs SetID and CurrentRecordsOnly as they now are, since isEditable asks about the set that
    // the grid names.
    grid.AllowEdit = isEditable();
    grid.OpenData();
    grid.ShowData();
    grid.RefreshGrid();
    if (!card_) return;
    card_->show(person_, isEditable());
    // The card shows a person anew, so there is nothing to take back yet.
    commands_.enable("mnuundo", false);
}

void frmBusinessMain::RefreshView() {
    Rowpad& grid = *ui_->RowpadBMain;
    // Read before the data is opened again, which would lose the place.
    const Rowpad::Place place = grid.Position();
    GetSelectedPersonsSql();
    grid.RestorePosition(place);
}

// What a step did is told also to those who stopped reading the list.
void frmBusinessMain::showResult() {
    desktop::attempt(this, {}, [this] { RefreshView(); });
    // A card that was typed into begins anew and hides the box with the focus; the next one is a person away.
    const QWidget* focused = window()->focusWidget();
    if (card_ && !(isAncestorOf(focused) && focused->isVisible())) ui_->AddTree1->setFocus();
}

// For whom the next step is.
QString frmBusinessMain::persons() const {
    return business_.settings().isSingle() ? one() : business_.PersonScopeSql();
}

// The person in work, also when he has no wage record yet; empty: everybody is.
QString frmBusinessMain::one() const {
    if (!business_.settings().isSingle()) return {};
    // The key is B0110 joined with A0100, so the statement fits into an in (...) like the one in
    // requireStill. A person who isn't in the main table gives no row, and updateCommands takes
    // that for nobody.
    const QString main = business_.settings().mainTable().name(), key = main + ".B0110+" + main + ".A0100";
    return "select " + key + " from " + main + " where " + key + "=" + common::quoted(person_.joined());
}

// --- the steps of a business ---

void frmBusinessMain::choosePersons() {
    // The question about unsaved work comes before the dialog, since a new choice replaces the
    // copies that hold it.
    if (mayDiscard({}) && FrmPickstaff(business_, session_, this).exec() == QDialog::Accepted) showChosen();
}

// The list shows copies. What was decided or changed elsewhere comes with new ones, but never in place of
// somebody's work.
void frmBusinessMain::refresh() {
    const bool isWorkedOn = business_.unsaved() > 0;
    // The main table itself serves as the source, so the same persons are chosen again and only
    // their copies are new. doAgain does the same.
    if (!isWorkedOn && business_.isOutdated())
        work("正在重新读取人员信息...",
             [this] { business_.choose(business_.settings().mainTable().name()); });
    main_.SetStatusText(MainWindow::Notice,
                        isWorkedOn ? "还有业务没有保存，保存以后才重新读取人员信息。" : "");
    RefreshView();
}

void frmBusinessMain::showChosen() {
    if (business_.settings().isSingle()) {
        ui_->AddTree1->LoadTree();
        ui_->AddTree1->FirstPeop();
        pickPerson();
    }
    // Needed for a single person too: pickPerson returns early when the tree has nobody to show,
    // and the list would keep its old rows.
    RefreshView();
}

void frmBusinessMain::begin(const QVector<common::PersonKey>& persons) {
    // The step refers to persons by reference, so it has to be finished before this method
    // returns.
    commands_.run([&] {
        QStringList others;
        work("正在选择人员...", [&] { others = business_.choose(persons, session_.rights()); });
        showChosen();
        const QString rule = business::rule(session_.StandardCn, business_.settings());
        // The others are told after the list is shown, so the box stands in front of the persons
        // who were taken.
        if (!others.isEmpty())
            MsgBox(this, {.text = "　　下列人员不符合本业务的条件，没有选择" +
                                  (rule.isEmpty() ? "。" : "：" + rule + "。"),
                          .title = "提示信息",
                          .names = others});
    });
}

void frmBusinessMain::initialise() {
    if (business_.HasPendingBusinessData())
        return void(
            MsgBox(this, "检查是否正在做业务查询或者出汇总表，请退出后再进行工资业务计算！", "信息提示"));
    // For a single person only his own unsaved work is at stake; in list mode one() is empty and
    // everybody's is.
    if (!mayDiscard(one())) return;
    // Kept in a variable, so that the search for earlier businesses and the step itself speak of
    // the same persons.
    const QString chosen = persons();
    const business::CBusiness::Earlier earlier =
        start::withProgress("正在查找已经办理的业务...", this, [&] { return business_.earlier(chosen); });
    const auto saved = askAbout(earlier);
    // A question was answered with no or cancel, and nothing has been changed up to here.
    if (!saved) return;
    business::CBusiness::LeftOut out;
    work("正在进行计算的初始化操作...", [&] { out = business_.InitSelectedPersons(chosen, *saved); });
    main_.SetStatusText(MainWindow::Notice, {});  // what was saved before is another matter
    showResult();
    // Those whose reports were named in askAbout aren't named again. If Li was reported before and
    // the step left out Li and Wang, the box names Wang, whose report came in between.
    for (const auto& [text, names] :
         {std::pair("　　下列人员刚刚上报，正在等待审批，没有处理。",
                    without(out.reported, earlier.reported)),
          {"　　下列人员办过本业务或者其他业务，不再符合本业务的条件，没有处理。", out.settled}})
        if (!names.isEmpty()) MsgBox(this, {.text = text, .title = {}, .names = names});
}

// What the persons did before decides how they begin. No answer: they don't.
std::optional<business::CBusiness::Result> frmBusinessMain::askAbout(
    const business::CBusiness::Earlier& earlier) {
    const auto ask = [this](const QString& text, Buttons buttons, bool loses, const QStringList& names,
                            const QString& title = {}) {
        return MsgBox(this, {.text = text,
                             .title = title,
                             .icon = Icon::Question,
                             .buttons = buttons,
                             .loses = loses,
                             .names = names});
    };
    // One person alone can't be left out of the choice, so a waiting report ends it here. With
    // several persons the next question offers to go on without them.
    if (!earlier.reported.isEmpty() && business_.settings().isSingle()) {
        MsgBox(this, {.text = QString("当前选择人员存在未审批的业务，不能再进行业务操作请重新选择人员。") +
                              howToDoAgain,
                      .title = "提示信息",
                      .names = earlier.reported});
        return {};
    }
    if (!earlier.reported.isEmpty() &&
        ask(QString(
                "　　下列人员存在未审批的业务，不能再进行业务操作，是否从选择的人员中筛减，否则将不能继续业务。") +
                howToDoAgain,
            Buttons::YesNo, true, earlier.reported, "提示信息") != Answer::Yes)
        return {};
    // The names are the persons, while the text lists the businesses that will be deleted, so the
    // user sees both before he agrees.
    if (!earlier.builtUpon.isEmpty() &&
        ask("　　下列人员在本业务以后办过其他业务，或者有其他业务没有通过审批。继续会删除以下业务，需要时请再做一次："
            "\n\n" +
                earlier.going.join("\n") + "\n\n　　是否继续？",
            Buttons::YesNo, true, earlier.builtUpon) != Answer::Yes)
        return {};
    if (!earlier.outdated.isEmpty() &&
        ask("　　下列人员保存过本业务的结果，以后他们的信息改动过，要重新编辑和计算，手工修改的内容不再保留。是否继续？",
            Buttons::YesNo, true, earlier.outdated) != Answer::Yes)
        return {};
    // Without saved results there is nothing to continue, and no question is needed.
    if (earlier.saved.isEmpty()) return business::CBusiness::Anew;
    // Yes goes on from the saved results, no begins anew, and cancel gives no answer, which stops
    // initialise.
    const Answer answer =
        ask("　　下列人员已经保存过本业务的结果。是否在保存的结果上继续修改？\n\n"
            "　　选择“否”则重新编辑和计算，再次保存时替换原来的结果。",
            Buttons::YesNoCancel, false, earlier.saved);
    if (answer == Answer::Cancel) return {};
    return answer == Answer::Yes ? business::CBusiness::Continue : business::CBusiness::Anew;
}

void frmBusinessMain::calculate() {
    const QString who = persons();
    // Stands when nobody corrected anything by hand; the question below is then left out.
    auto typed = business::CBusiness::Keep;
    const QStringList names =
        start::withProgress("正在查找手工修改的数据...", this, [&] { return business_.corrected(who); });
    if (!names.isEmpty()) {
        const Answer answer =
            MsgBox(this, {.text = "　　下列人员的数据手工修改过。计算时是否保留手工修改的内容？\n\n"
                                  "　　选择“否”则以计算结果替换。",
                          .title = {},
                          .icon = Icon::Question,
                          .buttons = Buttons::YesNoCancel,
                          .names = names});
        if (answer == Answer::Cancel) return;
        if (answer == Answer::No) typed = business::CBusiness::Replace;
    }
    QStringList lacking;
    business::CBusiness::Remarks remarks;
    work("正在计算...", [&] {
        lacking = business_.Calculate(who, typed);
        // Read after the calculation and under the same progress, so the remarks belong to the new
        // amounts.
        remarks = business_.remarks(who);
    });
    showResult();
    if (!lacking.isEmpty())
        MsgBox(this, "下列人员没有计算，其他人员已经计算：\n\n" + lacking.join('\n'), {}, Icon::Warning);
    // New amounts may deserve the same remark again, so what was told before the calculation no
    // longer counts.
    told_.clear();
    tell(remarks);
}

// Once for each of them, however much is typed afterwards.
void frmBusinessMain::tell(const business::CBusiness::Remarks& remarks) {
    for (const auto& [text, all] :
         {std::pair("　　下列人员应当先办本次变动，再办现工资的变动。本次以现工资为基础，金额和下次晋升的年份"
                    "可能不对。\n\n"
                    "　　现工资还没有上报的，请重做那项业务，先办本次变动；已经批准的，请逐人核对。",
                    remarks.overtaken),
          {"　　下列人员的结果可能有误，请核对填写的内容和原来的工资。", remarks.doubtful}}) {
        QStringList names;
        // The name is compared together with its remark, so a person is named again when the
        // remark is another one. told_ grows after the loop, and therefore two persons with the
        // same name and remark are both listed.
        for (const business::Remark& each : all)
            if (const QString name = each.name + "（" + each.text + "）"; !told_.contains(name))
                names << name;
        told_ += names;
        if (!names.isEmpty())
            MsgBox(this, {.text = text, .title = {}, .icon = Icon::Warning, .names = names});
    }
}

// Saved businesses go out of the buffers, and the copies begin without them: else the list would go on
// showing what isn't saved any more.
void frmBusinessMain::doAgain() {
    // Filled inside the progress but declared outside, because undo goes on using its condition
    // while the dialog is open.
    std::optional<common::PersonKeys> chosen;
    start::withProgress("正在查找已经保存的业务...", this, [&] {
        ado::asPart(0, 1, [&] { chosen.emplace(session_.MainCn, business_.PersonScopeSql()); });
    });
    const business::BusinessUndo undo(session_.StandardCn, business_.settings().PersonType,
                                      chosen->condition());
    frmchexiaoCheck dialog(undo, session_.SysCommon.codes(), this);
    if (dialog.isEmpty()) return void(MsgBox(this, "没有需要重做的人员信息!", {}));
    if (dialog.exec() != QDialog::Accepted) return;
    main_.SetStatusText(MainWindow::Notice, {});
    start::finishWithProgress("正在选择人员...", this,
                              [this] { business_.choose(business_.settings().mainTable().name()); });
    RefreshView();
}

// Amounts follow a grade that was corrected by hand, at once or after the command that ended the edit.
void frmBusinessMain::followEdit() {
    // If the end of this command calls the method once more, it stops at edited_, which follow has
    // emptied.
    if (!commands_.isBusy() && !edited_.isEmpty()) commands_.run([this] { follow(); });
}

void frmBusinessMain::follow() {
    if (edited_.isEmpty()) return;
    business::CBusiness::Remarks remarks;
    // After a column was pasted they may be everybody. What was typed stays, so nothing of it is stopped.
    const auto compute = [&, edited = std::exchange(edited_, {})] {
        // edited_ was emptied when the lambda was made, so whatever is typed from now on gathers
        // for the next call.
        const ado::Turn::Part whole(0, 1);
        const common::PersonKeys persons(session_.MainCn, edited);
        business_.follow(persons.query());
        remarks = business_.remarks(persons.query());
    };
    {
        // The braces end this guard before tell opens its box, so the user sees the new amounts
        // behind the warning.
        const auto shown = qScopeGuard([this] {  // also when one of them can't be computed
            ui_->RowpadBMain->ReadAgain();
            if (!card_) return;
            // Loading the card again isn't typing. Without the blocker its edited signal could
            // note the person and start the computing anew.
            const QSignalBlocker nobodyTyped(card_);
            card_->card().Reload();
        });
        start::finishWithProgress("正在计算...", this, compute);
    }
    tell(remarks);
}

void frmBusinessMain::approve(bool passes) {
    // The command is busy while this runs, so the queued followEdit would come too late: amounts
    // that hang on the last typed cell have to be computed before they are decided on.
    follow();
    const QVector<common::PersonKey> selected =
        card_ ? QVector{person_} : ui_->RowpadBMain->GetSelectedKeys();
    if (selected.isEmpty()) throw std::runtime_error("请先在列表中选择人员。");
    std::optional<common::PersonKeys> chosen;
    QStringList names;
    start::withProgress("正在查找...", this, [&] {
        // Of the selected persons only those with a calculation remain. If six are selected and
        // four calculated, the box names four and four are decided on.
        chosen.emplace(session_.MainCn,
                       business_.calculated(common::PersonKeys(session_.MainCn, selected).query()));
        const ado::Turn::Part reading(0, 1, ado::Turn::Part::OneStatement);
        for (const ado::Row row :
             session_.MainCn.Execute("select A0101 from " + business_.settings().mainTable().name() +
                                     " where " + chosen->condition() + " order by B0110,ID"))
            names << row.text(0);
    });
    if (names.isEmpty()) throw std::runtime_error("选择的人员还没有计算。");
    if (MsgBox(this,
               {.text = QString("　　下列人员的审批结果将是“%1”。是否继续？").arg(passes ? "通过" : "不通过"),
                .title = {},
                .icon = Icon::Question,
                .buttons = Buttons::YesNo,
                .names = names}) != Answer::Yes)
        return;
    // Uses the same keys as the names in the question, so the decision meets exactly the persons
    // who were shown.
    workForAll("正在审批...", "审批失败！所有人员的审批结果都没有改变。",
               [&] { business_.SetApprovalMark(chosen->query(), passes); });
    RefreshView();
}

// What is stored counts for others, and the user's rights may have changed since he chose these persons.
void frmBusinessMain::requireStill(const QString& persons) {
    const business::BusinessSettings& item = business_.settings();
    const common::Rights now = common::Rights::read(session_.StandardCn, session_.CurrentUser);
    const QString seen = now.clause(item.mainTable()), main = item.mainTable().name();
    // An administrator needs no entry in the item. For others the settings are read again, as the
    // officers may have been changed while the window was open.
    const bool isOfficer =
        session_.SysCommon.isAdministrator() ||
        business::BusinessSettings::read(session_.StandardCn, item.BusinessId, item.BusinessItemName,
                                         item.UnitType, item.PersonType)
            .allows(session_.CurrentUser);
    const auto isStranger = [&] {
        const ado::Turn::Part search(0, 1, ado::Turn::Part::OneStatement);
        // Looks for one chosen person who isn't among those whom the rights let the user see; a
        // single hit is enough to refuse.
        return session_.MainCn
            .value("select top 1 A0100 from " + main + " where B0110+A0100 in (" + persons +
                   ") and A0100 not in (select A0100 from " + main + " where " + seen + ")")
            .isValid();
    };
    // The quick tests come first, and the search is left out when they already fail. An empty
    // clause means that no person is hidden, and then there is nothing to search for.
    if (!isOfficer || !now.TYPE_PRIV.has(item.PersonType) ||
        (!seen.isEmpty() && start::withProgress("正在核对人员...", this, isStranger)))
        throw std::runtime_error("您的权限刚被更改，不能再保存这些人员的工资。");
}

// What is stored has been on the screen before, also after a cell that the command ended.
void frmBusinessMain::save() {
    follow();
    if (MsgBox(this, "保存前请确认已经导出或打印所有需要的表格！\n保存后不能生成表格！", "保存提示！",
               Icon::Information, Buttons::OkCancel) != Answer::Ok)
        return;
    business::CBusiness::Stored stored;
    const QString who = persons();
    // Asked after the confirmation and right before writing, since rights may change while the box
    // is open. file keeps the same order.
    requireStill(who);
    workForAll("正在保存...", "保存失败，所有人员的业务都没有保存。",
               [&] { stored = business_.SaveToBuffers(who); });
    showResult();
    tellStored(stored, "已保存 %1 人的业务数据。", "新的工资在上报并通过审批以后生效。下一步：选择“上报”。");
}

void frmBusinessMain::file(business::Filing filing) {
    const QString who = persons();
    const QStringList passed = start::withProgress("正在查找...", this, [&] {
        const ado::Turn::Part reading(0, 1, ado::Turn::Part::OneStatement);
        return business_.passed(who);
    });
    // Without an approved person there is nothing to store, and the message names the step that
    // has to come first.
    if (passed.isEmpty()) throw std::runtime_error("没有人通过审批，不能存档。请先用“审批 – 通过”决定。");
    // Overwriting loses the present record, so the box says so in its text and is marked as losing
    // something; appending isn't.
    const bool replaces = filing == business::Filing::Overwrite;
    if (MsgBox(this, {.text = replaces ? "　　下列人员的当前记录将被通过的工资替换，不能恢复。是否继续？"
                                       : "　　下列人员通过的工资将存入人员信息。是否继续？",
                      .title = {},
                      .icon = Icon::Question,
                      .buttons = Buttons::YesNo,
                      .loses = replaces,
                      .names = passed}) != Answer::Yes)
        return;
    requireStill(who);
    business::CBusiness::Stored stored;
    workForAll("正在存档...", "存档失败，所有人员的工资都没有存档。",
               [&] { stored = business_.File(who, filing); });
    showResult();
    tellStored(stored, "已存档 %1 人的工资。");
}

// One person after the other needs no box for each.
void frmBusinessMain::tellStored(const business::CBusiness::Stored& stored, const QString& done,
                                 const QString& next) {
    const QString text = done.arg(stored.count);
    main_.SetStatusText(MainWindow::Notice, text);
    QString told = text + "\n\n";
    for (const auto& [reason, names] :
         {std::pair("　　下列人员的信息刚被其他用户更改，没有保存。请重新选择这些人员，再做一次。",
                    stored.changed),
          {"　　下列人员还没有计算，没有保存，仍在列表中。", stored.uncalculated}})
        if (!names.isEmpty())
            MsgBox(this, {.text = std::exchange(told, {}) + reason,
                          .title = {},
                          .icon = Icon::Warning,
                          .names = names});
    // told is still full when no warning came. Then the list mode gets a box with the count and
    // the next step, while for a single person the status bar is enough.
    if (!told.isEmpty() && !business_.settings().isSingle())
        MsgBox(this, next.isEmpty() ? text : told + next, {});
}

// --- papers ---

void frmBusinessMain::addPapers() {
    // Gives the papers a way to end the edit before they read: false when the value was refused,
    // true when the dependent amounts are up to date as well.
    const auto finishEdit = [this] {
        if (!commitEdit()) return false;
        follow();
        return true;
    };
    // The person for the papers is the one picked in the tree, or the one in the current row of
    // the list.
    const auto person = [this] {
        if (business_.settings().isSingle()) return person_;
        return common::PersonKey{ui_->RowpadBMain->CurrentB0110(), ui_->RowpadBMain->CurrentA0100()};
    };
    papers_ = new BusinessPapers(session_, business_, commands_, {finishEdit, person});
    papers_->hide();
    centralWidget()->layout()->addWidget(papers_);
    connect(papers_, &BusinessPapers::opened, this, &frmBusinessMain::showPapers);
    connect(papers_, &BusinessPapers::closed, this, &frmBusinessMain::ShowEntryView);
}

void frmBusinessMain::showPapers() {
    // The list is hidden and not closed, so ShowEntryView finds it with its row and data as they
    // were.
    ui_->splitter->hide();
    ui_->tbrBMain->hide();
    ui_->bandSetid->hide();
    menuBar()->setEnabled(false);  // its commands are for the list
    papers_->show();
    main_.setUnitPanel(this, {});
}

void frmBusinessMain::ShowEntryView() {
    papers_->hide();
    ui_->splitter->show();
    ui_->tbrBMain->show();
    // With a card the choice of sets stays hidden, as setupCard left it.
    ui_->bandSetid->setVisible(!card_);
    menuBar()->setEnabled(true);
    // showPapers gave the panel back to the unit, so the row is written there again. The focus
    // below goes on to the proxy that setupGrid set, the tree or the grid.
    showRow(ui_->RowpadBMain->CurrentRow());
    setFocus();
}

void frmBusinessMain::showRow(int row) {
    main_.setUnitPanel(this, QString("行：%1/%2").arg(row).arg(ui_->RowpadBMain->RecordCount()));
}

void frmBusinessMain::find() {
    business_.settings().isSingle() ? ui_->AddTree1->FindNode() : ui_->RowpadBMain->FindRecord();
}

void frmBusinessMain::showHistory() {
    QAction* history = command("History");
    if (!ui_->RowpadBMain->CommitEdit()) return history->toggle();  // as it was
    // The click has already changed the check mark, so this is the new wish. It has to reach the
    // grid before RefreshView and updateCommands, because isEditable allows changes in current
    // rows only.
    const bool currentOnly = history->isChecked();
    history->setToolTip(currentOnly ? "显示历史记录" : "显示当前记录");
    ui_->RowpadBMain->CurrentRecordsOnly = currentOnly;
    RefreshView();
    updateCommands();
}

void frmBusinessMain::showSettings() {
    QDialog window(this);
    window.setObjectName("frmcheckmsg");
    window.setWindowTitle("设置信息浏览");
    window.resize(560, 280);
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
        for (ado::Connection* cn : {&session_.StandardCn, &session_.MainCn})
            business_.settings().storeInitLoad(*cn, mode);
        transaction.commit();
    }
    // The click has moved the check mark already. Reading the stored mode puts it back when the
    // user cancelled.
    showMode();
}

void frmBusinessMain::showMode() {
    // Shows the mode that is stored for the next time, which after a switch differs from the one
    // this window works in.
    const bool single = business_.settings().GetBusinessInitLoad(session_.MainCn) == "CARDPAD";
    command(single ? "mnuSingleMode" : "mnuMultiMode")->setChecked(true);
}

}  // namespace paydesk
