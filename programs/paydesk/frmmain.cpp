/*
 * Shows the session's environment, offers the businesses and programs that fit it, and holds the
 * opened windows as pages. The constructor builds only the controls; load fills them from the
 * session and runs again after each refresh or change of environment. A click on an entry goes
 * through run, which checks that it's still offered and then starts a program or opens a business
 * page. While a page besides the home page is open, unit and category are locked. Another login or
 * database waits in next_ until this window has closed.
 */
#include "paydesk/frmmain.h"

#include <QCloseEvent>
#include <QFileDialog>
#include <QImageReader>
#include <QInputDialog>
#include <QProcess>
#include <QScreen>
#include <QStackedWidget>
#include <QTimer>

#include "business/BusinessSettings.h"
#include "desktop/Messages.h"
#include "desktop/Programs.h"
#include "desktop/SaveFile.h"
#include "files/Files.h"
#include "files/Log.h"
#include "paydesk/FrmCxtj.h"
#include "paydesk/Reporting.h"
#include "paydesk/dlgCipher.h"
#include "paydesk/dlgListBar.h"
#include "paydesk/dlgPassword.h"
#include "paydesk/dlgSent.h"
#include "paydesk/dlgUnit.h"
#include "paydesk/frmBusinessMain.h"
#include "paydesk/frmLogin.h"
#include "start/Help.h"
#include "start/Icons.h"
#include "start/SuiteConfig.h"
#include "start/dlgProgress.h"
#include "ui_frmmain.h"

namespace paydesk {

namespace {

// This page is never closed, so a page count of 1 means throughout that no window is open inside.
constexpr int homePage = 0;
constexpr const char* ready = "就绪";
constexpr const char* profileName = "GZSystem.dat";
constexpr const char* unitPanel = "unitPanel";  // of a page: what its panel says

bool isIntake(const BusinessItem& item) {
    return start::Launcher::isIntake(item.BusinessId, item.AccountId);
}

}  // namespace

// The order matters: the toolbar takes its commands from addCommands, and showTools needs the unit
// button and category box from buildToolbar. Nothing here fills in the environment; that is left
// to load.
frmmain::frmmain(Session& session, QWidget* parent)
    : QMainWindow(parent),
      session_(session),
      launcher_(session.SysCommon),
      profile_(files::writableFile(profileName)),
      ui_(std::make_unique<Ui::frmmain>()),
      commands_(this, "工资管理"),
      log_(session.SysCommon, "登 录") {
    ui_->setupUi(this);
    resize(size().boundedTo(screen()->availableSize() * 0.95));  // with its frame on a small screen too
    // Takes away the close button, so the home page's tab can't ask to be closed.
    ui_->pages->tabBar()->setTabButton(homePage, QTabBar::RightSide, nullptr);
    ui_->splitter->setSizes({210, 1030});
    ui_->splitter->setStretchFactor(1, 1);
    addCommands();
    buildToolbar();
    buildStatusBar();
    showTools();
    ui_->ListBar->setFocus();
    connect(ui_->ListBar, &ListBar::chosen, this,
            [this](Entry entry) { commands_.run([&] { run(entry); }); });  // the list may change meanwhile
    connect(ui_->pages, &QTabWidget::currentChanged, this, [this](int page) {
        showTools();
        showUnitPanel();
        (page == homePage ? ui_->ListBar : ui_->pages->currentWidget())->setFocus();
    });
    // Also one that wasn't in front. The windows inside write into the status bar, and end when the server is
    // gone.
    connect(ui_->pages->findChild<QStackedWidget*>(), &QStackedWidget::widgetRemoved, this, [this] {
        // The inner stack reports a page that is gone even if another one was in front, when
        // currentChanged would say nothing.
        showTools();
        if (ui_->pages->count() == 1) files::tolerate("Status bar", [this] { showEnvironment(); });
    });
    // Asks the window itself to close, so its closeEvent can still refuse; the page isn't simply
    // taken out of the tabs.
    connect(ui_->pages, &QTabWidget::tabCloseRequested, this,
            [this](int page) { ui_->pages->widget(page)->close(); });
    // closeEvent writes this value. When it's still empty, restoreGeometry changes nothing and the
    // size set above stays.
    restoreGeometry(QByteArray::fromBase64(profile_.value("APPLICATION", "window").toLatin1()));
}

frmmain::~frmmain() = default;

// Must come before load: as long as openBusiness_ is empty, loadListBar leaves out every business
// that isn't an intake.
void frmmain::onBusiness(std::function<void(Session&, MainWindow&)> open) {
    openBusiness_ = std::move(open);
}

// Brings the whole window in line with the session, which must be open already. It can be repeated
// at will, since the category box and the business menu are emptied before they're filled.
void frmmain::load() {
    commands_.setRights(session_.rights());
    ui_->background->setPicture(profile_.value("APPLICATION", "background"));
    setWindowTitle(session_.titled("人事工资管理系统"));
    loadCategories();
    showEnvironment();
    loadListBar();
    const auto doesWages = [this](const QString& category) {
        return business::doesWages(session_.StandardCn, session_.CurrentUser, category);
    };
    // Receiving needs the right in at least one category, the two commands below need it in the
    // current one. A user who does wages in category A only, with B selected, can receive but
    // neither resend nor report.
    commands_.enable("mnuReceive",
                     std::ranges::any_of(session_.categories(), doesWages, &common::Category::id));
    for (const char* key : {"mnuSent", "mnuReport"}) commands_.enable(key, doesWages(session_.PersonType));
}

void frmmain::refresh() {
    session_.refresh();
    load();
}

void frmmain::buildToolbar() {
    unit_ = new QToolButton;
    unit_->setObjectName("cmdUnit");
    unit_->setIcon(start::icon("environment"));
    unit_->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    category_ = new QComboBox;
    category_->setObjectName("cboPersonType");
    category_->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    auto* caption = new QLabel("  人员类别(&C) ");
    caption->setBuddy(category_);
    ui_->Toolbar1->addWidget(unit_);
    ui_->Toolbar1->addWidget(caption);
    ui_->Toolbar1->addWidget(category_);
    auto* gap = new QWidget;
    // The empty widget takes all spare width and so pushes the commands after it to the right
    // edge.
    gap->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Preferred);
    ui_->Toolbar1->addWidget(gap);
    commands_.place(ui_->Toolbar1, {"mnuXcxx=工资信息", "mnuReceive=审批数据接收", "mnuRefresh=刷新",
                                    "mnuPassword=修改密码", "mnuLogin=重新登录"});
    connect(unit_, &QToolButton::clicked, this, [this] { commands_.run([this] { chooseUnit(); }); });
    // activated comes only from the user's choice. With currentIndexChanged, loadCategories would
    // set off a change of environment whenever it fills the box.
    connect(category_, &QComboBox::activated, this,
            [this](int index) { commands_.run([=, this] { changeCategory(index); }); });
}

void frmmain::buildStatusBar() {
    // Stretch factors in the order of the texts in SetStatusText: of 12 parts the state gets 3 and
    // the number of persons 1.
    constexpr int widths[] = {3, 3, 2, 3, 1};
    for (int i = 0; i < 5; ++i) ui_->StatusBar1->addWidget(panels_[i] = new QLabel, widths[i]);
    progress_ = new QProgressBar;
    progress_->setMaximumWidth(200);
    progress_->hide();
    // A permanent widget sits at the right end and isn't covered by temporary messages.
    ui_->StatusBar1->addPermanentWidget(progress_);
}

// Registers every command under its key first, then places the keys in the menus; buildToolbar and
// loadListBar place some of them a second time.
void frmmain::addCommands() {
    commands_.add({"mnuLogin", "重新登录(&L)…", [this] { logInAgain(); }, "switch"});
    commands_.add({"mnuDatabase", "切换数据库(&D)…", [this] { switchDatabase(); }});
    commands_.add(
        {"mnuPassword", "修改密码(&P)…", [this] { dlgPassword(session_, this).exec(); }, "password"});
    // Rights change with the codes of units. These stay while a business is open.
    const auto anew = [this](void (*step)(Session&, QWidget*)) {
        // The returned function refreshes first when no page is open, then runs the step. As step
        // is a plain function pointer, only free functions and lambdas without captures fit.
        return [this, step] {
            if (ui_->pages->count() == 1) refresh();
            step(session_, this);
        };
    };
    commands_.add({"mnuReceive", "审批数据接收(&A)…", anew(receiveDecision), "receive", "Ctrl+R",
                   "接收上级单位的审批结果，或者撤回本单位上报的数据包"});
    commands_.add({"mnuSent", "已上报的业务(&U)…",
                   anew([](Session& session, QWidget* window) { dlgSent(session, window).exec(); }), "send",
                   "", "重新发送或者撤回还没有审批结果的上报"});
    commands_.add({"mnuReport", "上报调入人员工资(&T)…", anew(reportNewcomers), "send", "",
                   "把已经保存的工作调动人员工资交给上级单位审批"});
    commands_.add({"mnuEncrypt", "文件加密(&E)…", [this] { dlgCipher(dlgCipher::Encrypt, this).exec(); }});
    commands_.add({"mnuDecrypt", "文件解密(&C)…", [this] { dlgCipher(dlgCipher::Decrypt, this).exec(); }});
    commands_.add({"mnuExit", "退出(&X)", [this] { close(); }, "", "Ctrl+Q"});
    commands_.add({"mnuXcxx", "工资信息管理(&L)", [this] { showWageRecords(); }, "wage", "",
                   "查询、统计和修改工资信息", "FUNC_SALY_MANAGER_XCXX"});
    commands_.add({"mnuRefresh", "刷新(&R)", [this] { refresh(); }, "refresh", "F5"});
    for (QAction* part :
         {commands_.add({"mnuToolbar", "工具条(&T)"}), commands_.add({"mnuStatusBar", "状态栏(&S)"})}) {
        part->setCheckable(true);
        part->setChecked(true);
        // Connected after setChecked on purpose: its toggled signal would otherwise call showTools
        // before the unit button exists.
        connect(part, &QAction::toggled, this, &frmmain::showTools);
    }
    commands_.add({"mnuListBar", "列表栏设置(&L)…", [this] { setUpListBar(); }});
    commands_.add({"mnuPicture", "背景图片(&P)…", [this] { choosePicture(); }});
    commands_.add({"mnuNoPicture", "取消背景图片(&N)", [this] {
                       profile_.setValue("APPLICATION", "background", "");
                       ui_->background->setPicture("");
                   }});
    const auto addTool = [this](const char* key, const char* caption, const QString& path) {
        // Without a path the command doesn't exist. If that is so for both tools, their menu stays
        // empty and is removed at the end.
        if (path.isEmpty()) return;
        commands_.add({key, caption, [path] {
                           if (!QProcess::startDetached(path, {}))
                               throw std::runtime_error("不能启动程序：" + path.toStdString());
                       }});
    };
    addTool("mnuCalculator", "计算器(&C)", desktop::calculator());
    addTool("mnuNotepad", "记事本(&N)", desktop::notepad());
    if (!start::helpFile(session_.program()).isEmpty())
        commands_.add(
            {"mnuContents", "帮助内容(&C)", [this] { start::showHelp(session_.program(), this); }, "", "F1"});
    commands_.add({"mnuAbout", "关于(&A)…", [this] { start::SuiteConfig().ShowAbout(this); }});

    commands_.place(ui_->mnuSystem, {"mnuLogin", "mnuDatabase", "mnuPassword", "|", "mnuReceive", "mnuSent",
                                     "|", "mnuEncrypt", "mnuDecrypt", "|", "mnuExit"});
    commands_.place(ui_->mnuView, {"mnuRefresh", "|", "mnuToolbar", "mnuStatusBar", "|", "mnuListBar",
                                   "mnuPicture", "mnuNoPicture"});
    commands_.place(ui_->mnuTools, {"mnuCalculator", "mnuNotepad"});
    commands_.place(ui_->mnuHelp, {"mnuContents", "mnuAbout"});
    if (ui_->mnuTools->isEmpty())  // hidden it would still take its letter from the windows inside
        ui_->menubar->removeAction(ui_->mnuTools->menuAction());
}

// The windows inside work on the environment that they opened with, so nobody changes it meanwhile.
void frmmain::showTools() {
    const bool isFree = ui_->pages->count() == 1;
    ui_->pages->setFocusPolicy(isFree ? Qt::NoFocus : Qt::TabFocus);  // Tab would end at its hidden bar
    ui_->Toolbar1->setVisible(commands_["mnuToolbar"]->isChecked());
    ui_->StatusBar1->setVisible(commands_["mnuStatusBar"]->isChecked());
    unit_->setEnabled(isFree);
    category_->setEnabled(isFree);
    const QString busy = "先关闭打开的业务和工资信息，再选择";
    unit_->setToolTip(isFree ? "选择当前单位 (Ctrl+U)" : busy + "当前单位");
    category_->setToolTip(isFree ? "" : busy + "人员类别");
    for (const char* key : {"mnuRefresh", "mnuToolbar", "mnuStatusBar", "mnuCalculator", "mnuNotepad"})
        commands_.enable(key, isFree);
}

// --- working environment ---

QString frmmain::unitName() const {
    return session_.UserUnitName.isEmpty() ? "全部单位" : session_.UserUnitName;
}

void frmmain::loadCategories() {
    category_->clear();
    for (const common::Category& each : session_.categories()) category_->addItem(each.name, each.id);
    // If the current category isn't among the session's, findData gives -1 and the box shows no
    // choice.
    category_->setCurrentIndex(category_->findData(session_.PersonType));
    category_->setMinimumWidth(category_->sizeHint().width());  // on a small screen commands go first
}

// Writes unit, category and operator from the session, then counts the persons on the server. That
// last step can fail, so callers that mustn't fail wrap the call in tolerate.
void frmmain::showEnvironment() {
    constexpr int widest = 300;  // the commands beside it are needed, too
    unit_->setText(unit_->fontMetrics().elidedText(unitName(), Qt::ElideMiddle, widest));
    unit_->setShortcut(QKeySequence("Ctrl+U"));  // a new text takes the old one away
    ui_->background->setTexts(unitName(), session_.PersonTypeName);
    SetStatusText(State, ready);
    SetStatusText(Notice, session_.IncludeSubUnits ? "包含下级单位" : "");
    SetStatusText(Operator, session_.RealName.isEmpty() ? session_.CurrentUser : session_.RealName);
    // The text is ignored for this panel; it goes back to the name of the current unit.
    SetStatusText(Unit, "");
    // A count still running belongs to the former environment and could put its number over the
    // new one.
    counter_.stop();
    const int persons =
        start::finishWithProgress("正在统计人数...", this, [this] { return session_.personCount(); });
    SetStatusText(Persons, QString::number(persons));
}

// Persons are entered, moved and deleted in other programs: whoever comes back from there sees their number.
void frmmain::countAgain() {
    // Skips the count when the connection is in use elsewhere or lost; this is only a convenience
    // and mustn't get in the way of other work.
    if (ado::Turn::isElsewhere() || session_.StandardCn.isLost()) return;
    // Shared by the two functions below, which outlive this call: the first writes the number, the
    // second reads it.
    const auto count = std::make_shared<int>(0);
    counter_.run([cn = &session_.StandardCn, query = session_.countQuery(),
                  count] { *count = cn->value(query).toInt(); },
                 [this, count](bool isDone) {
                     if (isDone) return SetStatusText(Persons, QString::number(*count));
                     constexpr int moment = 1000;  // milliseconds
                     // The count didn't finish, so it's tried again after one second. With this
                     // window as context, the timer does nothing once the window is gone.
                     QTimer::singleShot(moment, this, [this] {
                         files::tolerate("Number of persons", [this] { countAgain(); });
                     });
                 });
}

bool frmmain::event(QEvent* event) {
    if (event->type() == QEvent::WindowActivate)
        files::tolerate("Number of persons", [this] { countAgain(); });
    return QMainWindow::event(event);
}

void frmmain::changeCategory(int index) {
    // The index still fits when this runs, since the box is refilled only by the load at the end
    // of changeEnvironment.
    changeEnvironment([&] {
        session_.PersonType = category_->itemData(index).toString();
        session_.PersonTypeName = category_->itemText(index);
    });
}

void frmmain::chooseUnit() {
    dlgUnit dialog(session_, this);
    if (dialog.exec() == QDialog::Accepted) changeEnvironment([&] { dialog.store(session_); });
}

// What the change leaves alone stays as it's shown: personnel programs keep their category in the same place.
void frmmain::changeEnvironment(const std::function<void()>& change) {
    // Category and name are copied when the lambda is made, because refresh can replace them. Say
    // A is shown here and another program has stored B: refresh brings B, A is put back if it
    // still exists, and only then is the change applied and everything saved.
    const auto store = [&, category = session_.PersonType, name = session_.PersonTypeName] {
        session_.refresh();
        if (std::ranges::count(session_.categories(), category, &common::Category::id) > 0) {
            session_.PersonType = category;
            session_.PersonTypeName = name;
        }
        change();
        session_.saveEnvironment();
    };
    // After a failure the session may be half changed, so the stored environment is read again.
    // The window is reloaded in both cases.
    if (!desktop::attempt(this, {}, store, desktop::Icon::Critical)) session_.loadEnvironment();
    load();
}

// --- list bar ---

QStringList frmmain::hiddenModules() const {
    // The names are kept as one comma-separated value, as setUpListBar writes it.
    return common::listEntries(profile_.value("LISTBAR", "hidden"));
}

// Businesses go into both the menu and the list bar, programs into the list bar only, unless the
// user has hidden them.
void frmmain::loadListBar() {
    std::vector<Entry> entries;
    ui_->mnuBusiness->clear();
    for (const Entry& entry : businesses(session_)) {
        // An intake is done by a separate program, which must be there; any other business needs
        // the opener given to onBusiness.
        if (isIntake(entry.item) ? !launcher_.isThere("Intake") : !openBusiness_) continue;
        ui_->mnuBusiness->addAction(start::icon(entry.icon), entry.caption, this,
                                    [this, entry] { commands_.run([&] { run(entry); }); });
        entries.push_back(entry);
    }
    ui_->mnuBusiness->addSeparator();
    commands_.place(ui_->mnuBusiness, {"mnuReport", "mnuXcxx"});
    // The report concerns intakes, so it shows only with one on offer. Here the entries are still
    // businesses alone; the programs follow below.
    commands_["mnuReport"]->setVisible(
        std::ranges::any_of(entries, [](const Entry& each) { return isIntake(each.item); }));
    const QStringList hidden = hiddenModules();
    for (const Entry& entry : programs(session_, launcher_))
        if (!hidden.contains(entry.program)) entries.push_back(entry);
    ui_->ListBar->setEntries(std::move(entries));
}

// Rights can change, and the user can work at another desk in another category: a click there and here must
// never mean two things.
bool frmmain::isStillOffered(const Entry& entry) {
    // Remembered before refresh, which can bring in a category chosen elsewhere. Only if the entry
    // is still offered and the category is the same does the click count unchanged.
    const QString category = session_.PersonType;
    session_.refresh();
    const std::vector<Entry> offered = businesses(session_);
    // An entry without an open business item, such as a plain program, can't have been deleted by
    // others and passes this part.
    const bool isOffered = !entry.item.isOpen() || std::ranges::any_of(offered, [&](const Entry& each) {
        return each.item == entry.item;
    });
    if (isOffered && session_.PersonType == category) {
        showEnvironment();
        return true;
    }
    load();
    // A program is started even after the category has changed, because work() hands it the new
    // one. A business has to be chosen again.
    if (!entry.program.isEmpty()) return true;
    desktop::MsgBox(this,
                    session_.PersonType == category
                        ? QString("此种业务可能已被其他用户删除，请重新选择。")
                        : "当前人员类别已改为“" + session_.PersonTypeName + "”，请重新选择。",
                    windowTitle());
    return false;
}

// The caller must pass an entry of its own, not one from the list bar: the check can call load,
// which replaces the list while this entry is still in use.
void frmmain::run(const Entry& entry) {
    const desktop::BusyPointer busy;
    // With a business open the check is left out, since its refresh could change the environment
    // under that business; openBusiness then only brings the open one to the front.
    if (!session_.BusinessWindowOpen && !isStillOffered(entry)) return;
    if (!entry.program.isEmpty()) {
        launcher_.start(entry.program, work(), this);
    } else if (isIntake(entry.item)) {
        launcher_.startIntake(session_.StandardCn, entry.item.BusinessId, entry.item.BusinessItemName,
                              entry.item.AccountId, work(), this);
    } else {
        openBusiness(entry.item);
    }
}

// One window is enough.
void frmmain::showWageRecords() {
    auto* open = ui_->pages->findChild<FrmCxtj*>();
    if (open) return ui_->pages->setCurrentWidget(open);
    showChild(new FrmCxtj(session_, *this));
}

// The environment as it is now, for programs being started and for asking whether one already runs
// with it.
start::Work frmmain::work() const {
    return {session_.login(), session_.PersonType, session_.UnitType, session_.UserUnitCode, {}};
}

// A business begins with a copy of its persons and misses what other programs change later.
bool frmmain::entersBesideOthers() {
    // Asks only when at least one of the offered programs is running; otherwise the answer is yes
    // without a question.
    QStringList open;
    for (const Entry& entry : programs(session_, launcher_))
        if (start::Launcher::isRunning(entry.program, work())) open << "“" + entry.caption + "”";
    return open.isEmpty() ||
           desktop::MsgBox(this, open.join("、") + "正在使用相同的数据。仍要进入工资业务吗？", windowTitle(),
                           desktop::Icon::Question, desktop::Buttons::YesNo) == desktop::Answer::Yes;
}

void frmmain::openBusiness(const BusinessItem& item) {
    if (session_.BusinessWindowOpen) {
        // The click may have moved the mark to another entry, so it's put back on the business
        // that is really open. A message follows only if a different one was wanted.
        ui_->ListBar->mark(session_.business);
        ui_->pages->setCurrentWidget(ui_->pages->findChild<frmBusinessMain*>());
        if (!(item == session_.business))
            desktop::MsgBox(this, "请先关闭“" + session_.business.BusinessItemName + "”，再打开其他业务。",
                            windowTitle());
        return;
    }
    if (entersBesideOthers()) enterBusiness(item);
}

void frmmain::enterBusiness(const BusinessItem& item) {
    SetStatusText(State, "正在调用数据，请稍候...");
    try {
        // Set before the opener is called, which gets nothing but the session and this window and
        // so must find the business there.
        session_.business = item;
        session_.BusinessTypeCode = "UB";
        openBusiness_(session_, *this);
    } catch (const std::exception& error) {
        // Undoes what was set for the opening. If BusinessWindowOpen stayed true, openBusiness
        // would go looking for a page that doesn't exist.
        session_.business = {};
        session_.BusinessWindowOpen = false;
        files::log("Wage business: " + QString::fromUtf8(error.what()));
        QString text = desktop::wordsOf(error);
        // This look at the offers can fail too, for instance for the same reason as the opening.
        // The message then appears without the additional hint.
        files::tolerate("Offered businesses", [&] {
            if (std::ranges::none_of(businesses(session_),
                                     [&](const Entry& each) { return each.item == item; }))
                text += "\n此种业务可能已被其他用户删除，请尝试重新进入业务。";
        });
        desktop::MsgBox(this, text, windowTitle());
    }
    SetStatusText(State, ready);
}

// The persons' list stays open beside the business: whoever is changed there meanwhile can't be saved here.
void frmmain::takeUp(const start::Work& asked) {
    // Takes over persons chosen in another program and opens the requested business for them.
    // Without a readable request nothing happens. The login is compared before any page is closed,
    // so a request from another user costs nothing here.
    const auto request = start::BusinessRequest::read(asked.more.value(0));
    if (!request) return;
    const auto refuse = [this](const QString& text) { desktop::MsgBox(this, text, windowTitle()); };
    const ado::Login& own = session_.login();
    // The server must match exactly; for database and user, case doesn't matter, so Admin and
    // admin are the same user.
    if (asked.login.server != own.server ||
        asked.login.database.compare(own.database, Qt::CaseInsensitive) != 0 ||
        asked.login.user.compare(own.user, Qt::CaseInsensitive) != 0)
        return refuse("选择业务的用户是“" + asked.login.user +
                      "”。请在这里用同一用户登录同一数据库，再重新选择业务。");
    // Needed because the category may have to change, which is locked while pages are open. If a
    // page refuses to close, the request is dropped.
    if (!closeChildren()) return;
    commands_.run([&] {
        session_.refresh();
        const QVector<common::PersonKey> persons = request->takePersons(session_.StandardCn);
        if (persons.isEmpty()) return refuse("选择的人员已经不在，请重新选择。");
        // The category is taken first, since the businesses are looked up for the session's
        // current one. If it can't be taken, the empty list leads to the refusal below.
        const std::vector<Entry> offered =
            takeCategory(request->item.PersonType) ? businesses(session_) : std::vector<Entry>();
        if (std::ranges::none_of(offered, [&](const Entry& each) { return each.item == request->item; }))
            return refuse("您不能进行此种业务，或者它已被其他用户删除。");
        // Set just for this opening. enterBusiness handles a failed opening itself, so the list is
        // cleared either way, and a business opened later from the list bar doesn't start with
        // these persons.
        session_.businessPersons = persons;
        enterBusiness(request->item);
        session_.businessPersons.clear();
    });
}

bool frmmain::takeCategory(const QString& id) {
    for (const common::Category& category : session_.categories())
        if (category.id == id) {
            if (session_.PersonType != id)
                changeEnvironment([&] {
                    session_.PersonType = id;
                    session_.PersonTypeName = category.name;
                });
            // changeEnvironment returns no result, but after a failure it reads the stored
            // environment again; the comparison shows whether the new category has held.
            return session_.PersonType == id;
        }
    return false;
}

void frmmain::setUpListBar() {
    dlgListBar dialog(programs(session_, launcher_), hiddenModules(), this);
    if (dialog.exec() != QDialog::Accepted) return;
    profile_.setValue("LISTBAR", "hidden", dialog.hidden().join(','));
    loadListBar();
}

// --- windows inside, and the way out ---

void frmmain::showChild(QWidget* window) {
    // A closed window is deleted, and the tab widget then drops its page by itself. The title must
    // be set before the call, later changes reach the tab through the connection.
    window->setAttribute(Qt::WA_DeleteOnClose);
    ui_->pages->setCurrentIndex(ui_->pages->addTab(window, window->windowTitle()));
    connect(window, &QWidget::windowTitleChanged, this, [this, window](const QString& title) {
        ui_->pages->setTabText(ui_->pages->indexOf(window), title);
    });
}

// Closes the pages from the last to the first and stops at the first that refuses. Those closed
// before it stay closed.
bool frmmain::closeChildren() {
    while (ui_->pages->count() > 1) {
        QWidget* child = ui_->pages->widget(ui_->pages->count() - 1);
        if (!child->close()) return false;
        // On close Qt only schedules the deletion, so the page would still be counted and the loop
        // would meet it again. Deleting it now also cancels the scheduled deletion.
        delete child;
    }
    return true;
}

void frmmain::closeEvent(QCloseEvent* event) {
    // One refusing page keeps the main window open, and the geometry is saved only when it really
    // closes.
    event->setAccepted(closeChildren());
    if (!event->isAccepted()) return;
    files::tolerate("Size of the main window",
                    [this] { profile_.setValue("APPLICATION", "window", saveGeometry().toBase64()); });
}

// Whoever cancels the login goes on where he was.
void frmmain::logInAgain() {
    // The login works on a session of its own, so the current one stays untouched if it's
    // cancelled.
    auto next = std::make_unique<Session>();
    if (frmLogin(*next, this).exec() == QDialog::Accepted) goOnWith(std::move(next));
}

void frmmain::goOnWith(std::unique_ptr<Session> next) {
    // The new session is held here while the window tries to close. If a page refuses, it's thrown
    // away and work goes on with the old one.
    next_ = std::move(next);
    goesOn_ = close();
    if (!goesOn_) return next_.reset();
    // session_ is still the old session here, so this concerns the programs started under the
    // former login.
    start::Launcher::endAll(session_.login());
}

void frmmain::switchDatabase() {
    // Offers the server's databases without two of its system databases and the calculation
    // database, compared regardless of case.
    QStringList names = ado::databases(session_.StandardCn);
    for (const QString& own : {QString("master"), QString("tempdb"), session_.CalcDatabaseName})
        names.removeIf([&](const QString& name) { return name.compare(own, Qt::CaseInsensitive) == 0; });
    bool chosen = false;
    const QString name =
        QInputDialog::getItem(this, "切换数据库", "数据库：", names,
                              int(names.indexOf(session_.StandardDatabaseName)), false, &chosen);
    if (!chosen || name == session_.StandardDatabaseName) return;
    auto next = std::make_unique<Session>();
    ado::Login login = session_.login();
    login.database = name;
    // Any result but 0 is the number of a message. The new session is then dropped and the current
    // one goes on.
    if (const int message = next->open(login, session_.CalcDatabaseName))
        return session_.SysCommon.ShowMessage(message, this);
    goOnWith(std::move(next));
}

void frmmain::choosePicture() {
    QStringList kinds;
    // Builds the filter from the formats Qt can read here: png and jpg would give *.png *.jpg.
    for (const QByteArray& kind : QImageReader::supportedImageFormats())
        kinds << "*." + QString::fromLatin1(kind);
    const QString file = QFileDialog::getOpenFileName(this, "背景图片", desktop::documents(),
                                                      "图片 (" + kinds.join(' ') + ")");
    if (file.isEmpty()) return;
    // Only the path is stored, so the picture must stay where it is.
    profile_.setValue("APPLICATION", "background", file);
    ui_->background->setPicture(file);
}

// --- status bar ---

void frmmain::SetStatusText(Panel panel, const QString& text) {
    // The order must match the values of Panel, which index both this array and panels_. Unit
    // ignores the given text and always shows the current unit.
    const QString texts[] = {"状态：" + text, text, "操作员：" + text, "单位：" + unitName(),
                             "总人数：" + text};
    panels_[panel]->setText(texts[panel]);
    // Any state but ready also sets the wait cursor, so whoever writes one must set ready again
    // afterwards, as enterBusiness does even after a failure.
    if (panel == State) text == ready ? unsetCursor() : setCursor(Qt::WaitCursor);
}

// The text is kept with the window, so one in the background can set it too; it appears when its
// page comes to the front.
void frmmain::setUnitPanel(QWidget* window, const QString& text) {
    window->setProperty(unitPanel, text);
    if (window == ui_->pages->currentWidget()) showUnitPanel();
}

void frmmain::showUnitPanel() {
    const QString text = ui_->pages->currentWidget()->property(unitPanel).toString();
    // A page that has set nothing, like the home page, gives an empty text, and the panel shows
    // the current unit instead.
    text.isEmpty() ? SetStatusText(Unit, {}) : panels_[Unit]->setText(text);
}

// 0 to 100 shows the bar, a negative value hides it. QProgressBar ignores values outside its
// range, so -1 leaves the last one in place.
void frmmain::ShowProgress(int percent) {
    progress_->setVisible(percent >= 0);
    progress_->setValue(percent);
}

}  // namespace paydesk
