/*
 * Leads one received business from receipt to filing and keeps the list, toolbar and status bar in
 * step with it. The state lies in session_.CurrentBusiness: commands change it, SetToolbarState()
 * derives from it what may be done next, and ShowSelectedSet() loads the list from it.
 * showBusiness() is for a change of business, RefreshView() for changes within one, as it keeps
 * the place in the list. hasWork_ remembers whether closing would lose something, and the two side
 * windows are deleted whenever another business, or none, is shown.
 */
#include "signoff/frmMain.h"

#include <QCloseEvent>
#include <QDialogButtonBox>
#include <QDir>
#include <QInputDialog>
#include <QLineEdit>
#include <QMenu>
#include <QPushButton>
#include <QToolButton>

#include "desktop/Messages.h"
#include "signoff/ApprovalBridge.h"
#include "signoff/ApprovalSetup.h"
#include "signoff/Rosters.h"
#include "signoff/frmAudit.h"
#include "signoff/frmCheck.h"
#include "signoff/frmClassTypeChg.h"
#include "signoff/frm_peombinfo.h"
#include "start/Help.h"
#include "start/dlgProgress.h"
#include "ui_frmMain.h"

namespace signoff {

using namespace desktop;
using grid::Rowpad;

frmMain::frmMain(Session& session, QWidget* parent)
    : QMainWindow(parent),
      session_(session),
      ui_(std::make_unique<Ui::frmMain>()),
      commands_(this, "工资业务审批"),
      cboSets_(new QComboBox(this)) {
    ui_->setupUi(this);
    cboSets_->setObjectName("cboSets");
    cboSets_->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    auto* caption = new QLabel("列表(&L)：", this);
    caption->setBuddy(cboSets_);
    ui_->bandSets->addWidget(caption);
    ui_->bandSets->addWidget(cboSets_);
    setTabOrder(cboSets_, ui_->Rowpadmain);
    // From left to right: the sender, the number of persons or a hint about the next step, the
    // user, the server's date.
    for (QLabel*& panel : panels_) ui_->StatusBar1->addWidget(panel = new QLabel, 1);
    addCommands();
    connect(&commands_, &start::Commands::done, this, &frmMain::SetToolbarState);
    connect(cboSets_, &QComboBox::currentIndexChanged, this,
            [this] { commands_.run([this] { ShowSelectedSet(); }); });
}

frmMain::~frmMain() = default;

// The grid gets its modes before showBusiness() loads data into it. SetToolbarState() is called
// once more because ShowSelectedSet() returns before its own call when there is no set to show.
void frmMain::load() {
    panels_[2]->setText("用户:" + (session_.RealName.isEmpty() ? session_.CurrentUser : session_.RealName));
    panels_[3]->setText(ado::serverTime().toString("yyyy-MM-dd"));
    SetupListGrid();
    showBusiness();
    SetToolbarState();
    setWindowState(Qt::WindowMaximized);
}

// --- commands ---

void frmMain::addCommands() {
    // Hands back key and popup mode instead of setting the mode at once: the tool button doesn't
    // exist until placeAlone() has put the action on the toolbar. The entries named in keys are
    // added further up, before their menu is built.
    const auto menu = [this](const start::Command& command, const QStringList& keys,
                             QToolButton::ToolButtonPopupMode mode) {
        auto* entries = new QMenu(this);
        commands_.place(entries, keys);
        commands_.add(command)->setMenu(entries);
        return std::pair(command.key, mode);
    };
    // What was typed into an open cell comes first; a value that the list refuses stops the command.
    const auto step = [this](const std::function<void()>& work) {
        return [this, work] {
            if (ui_->Rowpadmain->CommitEdit()) work();
        };
    };
    commands_.add({"receive", "接收", [this] { receive(); }, "receive", "Ctrl+R", "接收下级单位上报的业务"});
    commands_.add({"count", "计算", step([this] { count(); }), "calculator", "Ctrl+J", "对数据进行重新计算"});
    commands_.add({"audit", "审核", step([this] { audit(); }), "", "Ctrl+H", "对下级部门发送的数据进行审核"});
    commands_.add({"checkok", "通过", [this] { SetCheckResult(true); }});
    commands_.add({"checkcancel", "不通过", [this] { SetCheckResult(false); }});
    commands_.add(
        {"send", "发送", [this] { send(); }, "send", "", "把审批结果发送给上报单位，通过的工资追加存档"});
    commands_.add({"update", "覆盖存档", [this] { save(business::Filing::Overwrite); }});
    commands_.add({"insert", "追加存档", [this] { save(business::Filing::Append); }});
    commands_.add({"setup", "设置", [this] { ApprovalSetup(session_).ShowSetup(this); }, "settings"});
    commands_.add({"check", "变动情况", step([this] { showComparison(); })});
    commands_.add({"mb", "基础信息", step([this] {
                       // open() may bring back a window that is connected already. Without the
                       // unique connection, one person taken out would then call showPresent()
                       // several times.
                       open(templates_);
                       connect(templates_, &frm_peombinfo::personTakenOut, this, &frmMain::showPresent,
                               Qt::UniqueConnection);
                       templates_->choose(current());
                   })});
    commands_.add({"hmc", "花名册", step([this] { showRoster(session_, this); })});
    commands_.add({"hzb", "汇总表", step([this] { showSummary(session_, this); })});
    commands_.add({"ywhmc", "业务花名册", step([this] { showBusinessRosters(session_, this); })});
    const std::pair<QString, QToolButton::ToolButtonPopupMode> menus[]{
        menu({"approve", "审批", {}, "approval", "", "对列表中选中的人员进行审批（Ctrl+A 选中全部）"},
             {"checkok", "checkcancel"}, QToolButton::InstantPopup),
        menu({"save", "存档", {}, "save", "", "把审批后的工资存入人员信息"}, {"update", "insert"},
             QToolButton::InstantPopup),
        menu({"Checkin", "查看", step([this] { checkIn(); }), "history", "Ctrl+B", "对比报送值和计算值"},
             {"check", "mb"}, QToolButton::MenuButtonPopup),
        menu({"table", "表格", {}, "roster"}, {"hmc", "hzb", "ywhmc"}, QToolButton::InstantPopup)};
    commands_.add({"help", "帮助", [this] { start::showHelp(session_.program(), this); }, "help", "F1"});
    commands_.add({"exit", "退出", {}, "exit", "Ctrl+Q", "退出工资业务审批"});
    // Queued, so that close() runs from the event loop after the action has been dealt with;
    // closeEvent() refuses while a command is busy.
    connect(commands_["exit"], &QAction::triggered, this, &QWidget::close, Qt::QueuedConnection);
    commands_.placeAlone(ui_->Toolbar1, {"receive", "|", "count", "audit", "|", "approve", "send", "save",
                                         "|", "setup", "|", "Checkin", "table", "|", "help", "exit"});
    for (const auto& [key, mode] : menus)
        if (auto* button = qobject_cast<QToolButton*>(ui_->Toolbar1->widgetForAction(commands_[key])))
            button->setPopupMode(mode);
}

// Without a business one can receive; with an open one count, audit, view and print tables; once
// it is decided also approve, send and save. Amounts can be edited in the middle stage alone, open
// and not yet decided, so a decision isn't followed by a silent change in the grid.
void frmMain::SetToolbarState() {
    const CBusiness& business = *session_.CurrentBusiness;
    commands_.enable("receive", !business.isOpen());
    for (const char* key : {"count", "audit", "Checkin", "table"}) commands_.enable(key, business.isOpen());
    for (const char* key : {"approve", "send", "save"}) commands_.enable(key, business.isDecided());
    commands_.enable("hmc", hasRoster(session_.PersonType));
    ui_->Rowpadmain->AllowEdit = business.isOpen() && !business.isDecided();
}

void frmMain::closeEvent(QCloseEvent* event) {
    // The order matters: a running command refuses at once, then an open cell is committed, which
    // may set hasWork_, and only then does mayGiveUp() look at that flag and ask.
    event->setAccepted(!commands_.isBusy() && ui_->Rowpadmain->CommitEdit() && mayGiveUp());
    if (!event->isAccepted()) return;
    closeViews();
    ui_->Rowpadmain->UnloadData();
    bool isStopped = false;
    commands_.run([&] {
        try {
            start::withProgress("正在放弃接收的数据...", this,
                                [this] { session_.CurrentBusiness->giveUp(); });
        } catch (const start::Stopped&) {
            // Noted here and thrown on, because commands_.run() is still to see the stop while the
            // code after it has to know of it too.
            isStopped = true;
            throw;
        }
    });
    if (!isStopped) return;
    // The user stopped the giving up, so the window stays. Its grid was unloaded above and has to
    // be filled again.
    event->ignore();
    commands_.run([this] { ShowSelectedSet(); });
}

// Asks only if there is something to lose; no open business, or one without corrections and
// decisions, may go without a question.
bool frmMain::mayGiveUp() {
    return !session_.CurrentBusiness->isOpen() || !hasWork_ ||
           MsgBox(this, {.text = "这项业务还没有存档。关闭后，修改过的金额和审批结果都会丢失，"
                                 "数据包可以重新接收。是否关闭？",
                         .title = {},
                         .icon = Icon::Question,
                         .buttons = Buttons::YesNo,
                         .loses = true}) == Answer::Yes;
}

// --- the list ---

void frmMain::SetupListGrid() {
    Rowpad& grid = *ui_->Rowpadmain;
    grid.read(session_.AppDir, grid.objectName());
    grid.AppPath = session_.AppDir;
    grid.BusinessMode = true;
    grid.AllowRecordEdit = false;  // a new row would belong to no business
    connect(&grid, &Rowpad::Edited, this, [this] { hasWork_ = true; });
}

// The wage set is what an approver looks at first.
void frmMain::FillSetList() {
    // Clearing and filling would signal changes and load the list in between; showBusiness() loads
    // it once afterwards.
    const QSignalBlocker quiet(cboSets_);
    cboSets_->clear();
    // Inserting at the top turns the order round: sets reported as A, B, C appear as C, B, A, and
    // C is selected.
    for (const common::NamedSet& set : session_.reportedSets())
        cboSets_->insertItem(0, set.id + " - " + set.name, set.id);
    cboSets_->setCurrentIndex(0);
}

void frmMain::ShowSelectedSet() {
    Rowpad& grid = *ui_->Rowpadmain;
    grid.CommitEdit();
    // Comes before viewer(), so that the grid gets the viewer as it is after the refresh.
    session_.refresh();
    grid.setViewer(session_.viewer());
    start::withProgress("正在查找...", this, [this] { session_.CurrentBusiness->follow(); });
    grid.TypeID = session_.PersonType;
    grid.SetID = cboSets_->currentData().toString();
    // An empty box has no data, which becomes an empty string here. Nothing can be loaded then,
    // and the grid keeps its former conditions.
    if (grid.SetID.isEmpty()) return;
    grid.FirstField = CBusiness::resultField(grid.SetID);
    grid.setEmptyText(session_.CurrentBusiness->isOpen()
                          ? "所有人员都已移出本次业务。选择“审核”，再把结果发送给上报单位。"
                          : "选择“接收”，打开下级单位上报的数据包。");
    grid.DeptCondition = session_.CurrentBusiness->scope();
    // All that was reported; what stands before it is settled.
    grid.HistoryCondition =
        session_.CurrentBusiness->isOpen() ? session_.CurrentBusiness->package().marked() : QString();
    // Sets AllowEdit as well, and so stands before the data are opened and shown.
    SetToolbarState();
    grid.OpenData();
    grid.ShowData();
    grid.RefreshGrid();
}

void frmMain::RefreshView() {
    // Taken first, since the reload below replaces the rows that it refers to.
    const Rowpad::Place place = ui_->Rowpadmain->Position();
    ShowSelectedSet();
    ui_->Rowpadmain->RestorePosition(place);
}

// Another business, or none.
void frmMain::showBusiness() {
    // A reference to the session's business, so isOpen() tells the state after the step that led
    // here. package() is asked for only while one is open.
    const CBusiness& business = *session_.CurrentBusiness;
    closeViews();
    hasWork_ = false;
    setWindowTitle(session_.titled(business.isOpen() ? "工资业务审核(" + session_.BusinessItemName() + ")"
                                                     : "工资业务审批"));
    panels_[0]->setText(business.isOpen() ? "上报单位：" + business.package().sender : "请接收上报的业务");
    countPersons();
    FillSetList();
    ShowSelectedSet();
    ui_->Rowpadmain->setFocus();
}

void frmMain::countPersons() {
    const CBusiness& business = *session_.CurrentBusiness;
    // Counts the persons still present in the package, so the number falls when somebody is taken
    // out; without a business the panel is empty.
    panels_[1]->setText(
        business.isOpen()
            ? QString("%1 人").arg(
                  session_.MainCn.value("select count(*) from (" + business.package().present() + ") a")
                      .toInt())
            : QString());
}

void frmMain::showPresent() {
    // The QPointer becomes null by this, and the next showComparison() builds a window with the
    // new list of persons.
    delete check_;  // lists those who were there
    hasWork_ = true;
    countPersons();
    RefreshView();
}

// --- the steps ---

void frmMain::receive() {
    if (ApprovalBridge(session_, this).Receive()) showBusiness();
}

void frmMain::count() {
    const CBusiness::Uncomputed left =
        start::withProgress("正在计算...", this, [this] { return session_.CurrentBusiness->calculate(); });
    // Loads the new values before the message below, so the approver sees them in the list behind
    // it.
    RefreshView();
    panels_[1]->setText("计算值已按本单位的标准表和公式更新，请审核。");
    if (!left.names.isEmpty())
        MsgBox(this, {.text = left.reasons.join('\n') +
                              "\n\n　　下列人员的工资本单位算不出，计算值仍是上报单位的。审核以后由您决定"
                              "他们是否通过。",
                      .title = {},
                      .names = left.names});
}

void frmMain::audit() {
    CBusiness& business = *session_.CurrentBusiness;
    session_.refresh();
    // For this category the retired persons are shown first; if he ends the operation there, the
    // audit window isn't opened and the business stays as it was.
    if (session_.PersonType == "A003" && !frmClassTypeChg::confirm(session_, this)) return;
    frmAudit window(session_, this);
    window.load();
    window.exec();
    // The second question is put only if the audit ended with Again. Yes keeps the business and
    // goes on below like any other result; No gives it up.
    if (window.AuditResult == frmAudit::Again &&
        MsgBox(
            this,
            "没有人员通过审核。是否保留这项业务，以便把“不通过”的结果发送给上报单位？\n\n选择“否”则放弃这次接收的数据，"
            "可以重新接收。",
            windowTitle(), Icon::Question, Buttons::YesNo) == Answer::No) {
        try {
            start::withProgress("正在放弃接收的数据...", this, [&] { business.giveUp(); });
        } catch (...) {
            // giveUp() can fail after the business has closed. The window must then show that
            // there is none before the error goes on; if it is still open, the display is still
            // right.
            if (!business.isOpen()) showBusiness();
            throw;
        }
        return showBusiness();
    }
    // Adds to the flag and doesn't reset it: amounts corrected before an undecided audit still
    // count as work.
    hasWork_ |= business.isDecided();
    RefreshView();
    if (business.isDecided()) panels_[1]->setText("需要修改金额时，先选择“计算”。");
}

// Nothing: the approver thought better of it.
std::optional<QString> frmMain::askReason(const QStringList& names) {
    constexpr int shown = 8, longest = 25;
    QInputDialog dialog(this);
    dialog.setObjectName("frmReason");
    dialog.setWindowTitle("不通过");
    // Names are cut after eight, the number isn't: with 11 persons the text says 11, lists 8 and
    // ends in “等”.
    dialog.setLabelText(
        QString("下列 %1 人的审批结果将是“不通过”：\n%2%3\n\n原因（上报单位可以看到，最多 %4 个字）：")
            .arg(names.size())
            .arg(names.mid(0, shown).join("、"), names.size() > shown ? "等" : "")
            .arg(longest));
    dialog.setOkButtonText("确定");
    dialog.setCancelButtonText("取消");
    dialog.setTextValue({});
    // QInputDialog makes its line and buttons itself and has no access to them, so they are looked
    // up among its children once it has been set up.
    auto* line = dialog.findChild<QLineEdit*>();
    line->setMaxLength(longest);
    // Wide enough for 27 full characters: the 25 allowed and two to spare.
    line->setMinimumWidth(line->fontMetrics().horizontalAdvance("字") * (longest + 2));
    // Without a reason the unit doesn't know what to correct.
    QPushButton* ok = dialog.findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Ok);
    ok->setEnabled(false);
    // Trimmed as in the result below, so a reason of nothing but spaces can't be confirmed.
    connect(&dialog, &QInputDialog::textValueChanged, ok,
            [ok](const QString& typed) { ok->setEnabled(!typed.trimmed().isEmpty()); });
    return dialog.exec() == QDialog::Accepted ? std::optional(dialog.textValue().trimmed()) : std::nullopt;
}

// business.choice() sorts the selected persons first; those refused are named and the rest go on.
// A refusal then needs a reason, a pass needs a yes, and without it nothing is stored. The
// selection itself isn't passed on, only choice.persons.
void frmMain::SetCheckResult(bool passes) {
    const QVector<common::PersonKey> persons = ui_->Rowpadmain->GetSelectedKeys();
    if (persons.isEmpty()) throw std::runtime_error("请先在列表中选择人员。");
    CBusiness& business = *session_.CurrentBusiness;
    const CBusiness::Choice choice =
        start::withProgress("正在查找...", this, [&] { return business.choice(passes, persons); });
    if (!choice.refused.isEmpty())
        MsgBox(this, {.text = "　　下列人员没有通过审核，不能审批通过。",
                      .title = "提示信息",
                      .names = choice.refused});
    if (choice.persons.isEmpty()) return;
    QString reason;
    if (!passes) {
        const std::optional<QString> told = askReason(choice.names);
        if (!told) return;
        reason = *told;
    } else if (MsgBox(this,
                      {.text = (choice.unclear.isEmpty()
                                    ? QString()
                                    : "　　本单位没有下列人员的原工资，或者算不出他们的工资，请先核对：" +
                                          choice.unclear.join("、") + "。\n\n") +
                               "　　下列人员的审批结果将是“通过”。是否继续？",
                       .title = "通过",
                       .icon = Icon::Question,
                       .buttons = Buttons::YesNo,
                       .names = choice.names}) != Answer::Yes) {
        return;
    }
    try {
        start::withProgress("正在审批...", this,
                            [&] { business.SetCheckResult(passes, choice.persons, reason); });
    } catch (const start::Stopped&) {
        // Passed on as it is: the handler below would make a runtime_error of it, and a stop could
        // no longer be told from a failure.
        throw;
    } catch (const std::exception& error) {
        throw std::runtime_error(std::string("审核失败！") + error.what());
    }
    hasWork_ = true;
    RefreshView();
}

// For who is about to file them.
frmMain::Decided frmMain::decided() {
    CBusiness& business = *session_.CurrentBusiness;
    // The rights are checked as they are now and not as they were when the business was opened.
    // Both send() and save() come through here before they ask or write.
    session_.refresh();
    if (!CBusiness::mayApprove(session_.rights(), business.package().category))
        throw std::runtime_error("你没有此人员类别的审批权限!");
    return start::withProgress("正在查找...", this, [&] {
        Decided out;
        {
            // The inner block ends this part before the second begins, so the two queries take 0
            // to 0.5 and 0.5 to 1 of the progress in turn.
            const ado::Turn::Part part(0, 0.5);
            out.passed = business.names(true);
        }
        const ado::Turn::Part part(0.5, 1);
        out.refused = business.names(false);
        return out;
    });
}

// If nobody passed, that is said first, even for an overwrite, as no wage would be replaced. An
// overwrite is also marked as losing data.
bool frmMain::confirmFiling(const Decided& persons, const QString& title, business::Filing filing) {
    const bool replaces = filing == business::Filing::Overwrite;
    return MsgBox(this,
                  {.text = persons.passed.isEmpty() ? "　　没有人通过审批，业务将以“不通过”结束。是否继续？"
                           : replaces ? "　　下列人员的当前工资将被通过的工资替换，不能恢复。是否继续？"
                                      : "　　下列人员通过的工资将存入人员信息。是否继续？",
                   .title = title,
                   .icon = Icon::Question,
                   .buttons = Buttons::YesNo,
                   .loses = replaces,
                   .names = persons.passed}) == Answer::Yes;
}

void frmMain::send() {
    CBusiness& business = *session_.CurrentBusiness;
    const Decided persons = decided();
    if (!confirmFiling(persons, "发送", business::Filing::Append)) return;
    const QString path = ApprovalBridge(session_, this).answerFile(business.package().sender);
    if (path.isEmpty()) return;
    // Chosen and opened before anything is filed: whoever cancels the file dialog has changed
    // nothing.
    exchange::PackageFile answer(path);
    start::withProgress("正在存档...", this, [&] {
        // The answer is written from within file(), and publish() below is reached only if that
        // returned. An exception leaves this method before the file is published.
        business.file(business::Filing::Append,
                      [&](const QByteArray& packed) { return answer.write(packed); });
    });
    // Stands before publish(), so the window shows how far the business is even if publishing
    // fails.
    showBusiness();
    answer.publish();
    tellFiled("审批结果已经存入文件，请交给上报单位：\n" + QDir::toNativeSeparators(path), persons);
}

void frmMain::save(business::Filing filing) {
    CBusiness& business = *session_.CurrentBusiness;
    const Decided persons = decided();
    if (!confirmFiling(persons, "存档", filing)) return;
    // A copy, because sender and id are needed below, when the business is filed and
    // showBusiness() has run.
    const exchange::ReceivedPackage package = business.package();
    // The empty function means that no answer is written with the filing; it can be sent further
    // down.
    start::withProgress("正在存档...", this, [&] { business.file(filing, {}); });
    showBusiness();
    tellFiled({}, persons);
    if (MsgBox(this, "是否现在把审批结果发送给上报单位？\n\n以后再接收一次同一个数据包，也可以发送。", "存档",
               Icon::Question, Buttons::YesNo) == Answer::Yes)
        ApprovalBridge(session_, this).sendAgain(package.sender, [&] {
            // Fetched by the id of the package, not from the current business, which no longer has
            // to be this one. It is a function, so sendAgain() decides when the answer is read.
            return exchange::ReceivedPackages(session_.MainCn, session_.CurrentUser).answer(package.id);
        });
}

// An empty text for sent means that no answer file was made. The number counts those who passed;
// the names listed are those who didn't.
void frmMain::tellFiled(const QString& sent, const Decided& persons) {
    const QString text = QString("已存档 %1 人的工资。").arg(persons.passed.size()) + sent;
    if (persons.refused.isEmpty())
        MsgBox(this, text, "存档");
    else
        MsgBox(this, {.text = text + "\n\n　　下列人员没有通过，他们的工资没有改变。",
                      .title = "存档",
                      .names = persons.refused});
}

// --- windows beside this one ---

void frmMain::checkIn() {
    const QString main = common::SetTable("A001", session_.PersonType).name();
    // One row is enough to know that somebody is there; without a row the value isn't valid. The
    // menu entry “变动情况” goes to showComparison() without this test.
    if (!session_.MainCn
             .value("select top 1 B0110 from " + main + " where " + session_.CurrentBusiness->scope())
             .isValid())
        return void(MsgBox(this, "没有此业务人员数据", windowTitle(), Icon::None));
    showComparison();
}

void frmMain::showComparison() {
    open(check_);
    // Also for a window that was open already, so it moves to the person in front in the list and
    // reads him again.
    check_->choose(current());
}

common::PersonKey frmMain::current() const {
    return {ui_->Rowpadmain->CurrentB0110(), ui_->Rowpadmain->CurrentA0100()};
}

template <class Window>
void frmMain::open(QPointer<Window>& window) {
    // The window is owned here until load() has succeeded. If that throws, it is destroyed and the
    // pointer stays null, so the next call starts anew. Afterwards it deletes itself on closing,
    // which sets the QPointer back to null.
    if (!window) {
        auto fresh = std::make_unique<Window>(session_, this);
        fresh->load();
        window = fresh.release();
        window->setAttribute(Qt::WA_DeleteOnClose);
    }
    window->show();
    window->raise();
    window->activateWindow();
}

// They show the persons of a business, so they go with it.
void frmMain::closeViews() {
    // Either may be null, which delete allows; both pointers are null afterwards, so open() builds
    // new windows.
    delete check_;
    delete templates_;
}

}  // namespace signoff
