/*
 * Runs the main window, in which the organisation is browsed and changed. One model feeds a tree
 * and a list; the list shows the children of the tree's current node, and listActive_ tells in
 * which of the two the commands find their node. Selecting or expanding a node reads its children
 * again. The five rearrangements are modes: setOperation fixes the source and a snapshot of the
 * structure, the tree lets the user choose a target, and carryOut asks, changes and reloads. Nodes
 * are remembered by code across a reload, because model indexes do not outlive it.
 */
#include "dept/frmOrgan.h"

#include <QActionGroup>
#include <QDir>
#include <QFileDialog>
#include <QFormLayout>
#include <QInputDialog>
#include <QKeyEvent>
#include <QLabel>
#include <QMenu>
#include <QToolButton>

#include "dept/Change.h"
#include "dept/CodeExchange.h"
#include "dept/Commands.h"
#include "dept/Dialog.h"
#include "desktop/Messages.h"
#include "desktop/SaveFile.h"
#include "files/Log.h"
#include "start/Help.h"
#include "start/Icons.h"
#include "start/SuiteConfig.h"
#include "start/dlgProgress.h"
#include "transfer/frmTransfer.h"
#include "tree/VQXAddTree.h"
#include "ui_frmOrgan.h"

// Stands before the namespace opens, because Q_INIT_RESOURCE must not be used inside one.
static void initialiseResources() {
    Q_INIT_RESOURCE(organ);
}

namespace dept {

namespace {

constexpr auto codeFiles = "机构编码 (*.mdb)";

// item is the key of the command in commands_, and target completes the sentence in the status
// bar.
struct Mode {
    const char* item;
    DragOperation operation;
    const char* target;  // what the user chooses for it
};
// Each operation that can be switched on needs its entry here, since showState uses what it finds
// without a check.
constexpr Mode modes[] = {{"mnuMove", DragOperation::Move, "同级机构中的新位置"},
                          {"mnuOrganUnit", DragOperation::Merge, "要并入的机构"},
                          {"mnuTrans", DragOperation::Transfer, "新的上级机构"},
                          {"mnuUp", DragOperation::Upgrade, "更高一级的上级机构"},
                          {"mnuDown", DragOperation::Downgrade, "要转入的同级机构"}};

}  // namespace

frmOrgan::frmOrgan(Session& session, QWidget* parent)
    : QMainWindow(parent),
      session_(session),
      ui_(std::make_unique<Ui::frmOrgan>()),
      commands_(this, "机构/岗位设置"),
      nodes_(new OrganModel(this)),
      state_(new QLabel) {
    initialiseResources();
    ui_->setupUi(this);
    addCommands();
    placeCommands();
    ui_->splitter->setSizes({360, 440});
    state_->setObjectName("state");
    state_->setTextFormat(Qt::PlainText);
    state_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);  // long names would widen the window
    ui_->sbStatusBar->addWidget(state_, 1);  // a message would go when a menu opens
    OrganView* tree = ui_->tvTreeView;
    QTreeView* list = ui_->lvListView;
    // The model is set before the connections below are made: setModel gives a view a new
    // selection model, and a connection to an earlier one would no longer report anything.
    for (QTreeView* view : {static_cast<QTreeView*>(tree), list}) {
        view->setModel(nodes_);
        view->installEventFilter(this);
    }
    tree->hideColumn(1);
    // The hint counts rows that are hidden for lack of rights as absent. With no valid root the
    // list is not called empty, since nothing has been chosen yet.
    emptyList_ = new start::EmptyHint(list, {}, [this, list] {
        const QModelIndex node = list->rootIndex();
        for (int row = 0; row < nodes_->rowCount(node); ++row)
            if (!list->isRowHidden(row, node)) return false;
        return node.isValid();
    });

    connect(tree->selectionModel(), &QItemSelectionModel::currentChanged, this, &frmOrgan::selectNode);
    // Open nodes are kept by code, so that openNodes can find them again after their rows were
    // replaced.
    connect(tree, &QTreeView::expanded, this, [this](const QModelIndex& index) {
        open_ << nodes_->code(index);
        FillNodeChildren(index);
    });
    connect(tree, &QTreeView::collapsed, this,
            [this](const QModelIndex& index) { open_.remove(nodes_->code(index)); });
    tree->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(tree, &QWidget::customContextMenuRequested, this, &frmOrgan::showPopup);
    connect(list->selectionModel(), &QItemSelectionModel::currentChanged, this, &frmOrgan::enableCommands);
    // Activation may come from the second column, while the tree shows the first only. Making the
    // node current there fills the list through selectNode.
    connect(list, &QTreeView::activated, this, [this, tree](const QModelIndex& index) {
        const QModelIndex node = index.siblingAtColumn(0);
        tree->setCurrentIndex(node);
        tree->expand(node);
    });

    // The view asks here whether a target is allowed; an empty answer means yes.
    tree->refusal = [this](const QModelIndex& source, const QModelIndex& target) {
        return refusalOf(source, target);
    };
    connect(tree, &OrganView::targetMoved, this, &frmOrgan::showState);
    // The codes are taken while source and target are still valid, because carryOut ends the
    // operation first and thereby clears the source.
    connect(tree, &OrganView::targetChosen, this, [this, tree](const QModelIndex& target) {
        carryOut(nodes_->code(tree->source()), nodes_->code(target));
    });
    connect(tree, &OrganView::cancelled, this, [this] { setOperation(DragOperation::None); });
}

frmOrgan::~frmOrgan() = default;

// False means that the step did not finish. What it was to assign may then be unset, so callers
// give it a starting value and look at the result before they use it.
bool frmOrgan::guarded(const std::function<void()>& step) {
    const desktop::BusyPointer busy;
    return desktop::attempt(this, windowTitle(), step);
}

void frmOrgan::addCommands() {
    commands_.add({"mnuSendCode", "发送(&S)", [this] { sendCodes(); }});
    commands_.add({"mnuReceiveCode", "接收(&R)", [this] { receiveCodes(); }});
    // Import and export lead to the same two functions as receive and send.
    commands_.add({"MnuDepartmentIn", "机构信息导入(&I)", [this] { receiveCodes(); }});
    commands_.add({"MnuDepartmentOut", "机构信息导出(&O)", [this] { sendCodes(); }});
    commands_.add({"mnuRefresh", "刷新(&F)",
                   [this] { reload(nodes_->code(ui_->tvTreeView->currentIndex())); }, "", "F5"});
    commands_.add({"mnuExit", "退出(&X)", [this] { close(); }, "exit", "", "退出"});
    commands_.add({"mnuCreateUnit", "新建单位(&U)", [this] { createNode(Kind::Unit); }, "unit"});
    commands_.add(
        {"mnuCreateDept", "新建部门(处)室(&P)", [this] { createNode(Kind::Department); }, "department"});
    commands_.add({"mnuCreateStation", "新建岗位(&T)", [this] { createNode(Kind::Post); }, "post"});
    commands_.add({"mnuModify", "修改(&E)", [this] { modifyNode(); }, "modify", "F2", "修改"});
    commands_.add({"mnuOrganRevoke", "撤消(&D)", [this] { revokeNode(); }, "delete", "Del", "撤消"});
    commands_.add({"mnuModifyLength", "修改码长(&M)", [this] { modifyLength(); }});
    // These five have no action of their own here. The loop over modes below makes them switches
    // and connects them.
    commands_.add({"mnuMove", "移动(&V)", {}, "move", "", "移动"});
    commands_.add({"mnuOrganUnit", "合并(&U)", {}, "merge", "", "合并"});
    commands_.add({"mnuTrans", "并转(&Z)", {}, "reassign", "", "并转"});
    commands_.add({"mnuUp", "升格(&S)", {}, "up", "", "向上升一级"});
    commands_.add({"mnuDown", "降格(&X)", {}, "down", "", "向下降一级"});
    commands_.add(
        {"mnuContents", "内容(&C)", [this] { start::showHelp(session_.program(), this); }, "", "F1"});
    commands_.add({"mnuExample", "图例(&L)", [this] { showLegend(); }, "legend", "", "举例说明图标含义"});

    auto* group = new QActionGroup(this);
    // At most one mode is on, and a click on that one switches it off again, which an ordinary
    // exclusive group would not allow.
    group->setExclusionPolicy(QActionGroup::ExclusionPolicy::ExclusiveOptional);
    for (const Mode& mode : modes) {
        QAction* action = group->addAction(commands_[mode.item]);
        action->setCheckable(true);
        connect(action, &QAction::triggered, this, [this, mode](bool on) {
            // Move changes only the order among siblings and needs no check of the codes. When the
            // check fails, setting None also takes the tick off the action that was just clicked.
            const bool isReady = on && (mode.operation == DragOperation::Move || checkCodes());
            setOperation(isReady ? mode.operation : DragOperation::None);
        });
    }
    auto* fresh = new QMenu(this);
    // The commands have to be added before they can be placed, here as well as in placeCommands.
    commands_.place(fresh, {"mnuCreateUnit=单位", "mnuCreateDept=部门", "mnuCreateStation=岗位"});
    commands_.add({"new", "新建", {}, "new"})->setMenu(fresh);
}

void frmOrgan::placeCommands() {
    const std::pair<const char*, QStringList> menus[] = {
        {"文件(&F)",
         {"mnuSendCode", "mnuReceiveCode", "|", "MnuDepartmentIn", "MnuDepartmentOut", "|", "mnuRefresh",
          "mnuExit"}},
        {"编辑(&E)",
         {"mnuCreateUnit", "mnuCreateDept", "mnuCreateStation", "mnuModify", "mnuOrganRevoke",
          "mnuModifyLength"}},
        {"调整(&A)", {"mnuMove", "mnuOrganUnit", "mnuTrans", "mnuUp", "mnuDown"}},
        {"帮助(&H)", {"mnuContents", "mnuExample"}},
    };
    for (const auto& [caption, keys] : menus) commands_.place(ui_->menuBar->addMenu(caption), keys);
    commands_.place(ui_->tbToolbar,
                    {"new", "mnuModify=修改", "mnuOrganRevoke=撤消", "mnuMove=移动", "mnuOrganUnit=合并",
                     "mnuTrans=并转", "mnuUp=升格", "mnuDown=降格", "mnuExample=图例", "mnuExit=退出"});
    // "new" has no action of its own, so a plain click has to open its menu.
    if (auto* button = qobject_cast<QToolButton*>(ui_->tbToolbar->widgetForAction(commands_["new"])))
        button->setPopupMode(QToolButton::InstantPopup);
}

void frmOrgan::load() {
    setWindowTitle(session_.caption());
    const start::SuiteConfig config;
    const auto stored = [&](const char* key, int missing) {
        const QString value = config.ReadIni("Settings", key);
        // The defaults are in twips like the stored values, so one division serves both. A stored
        // text that is no number gives 0.
        return (value.isEmpty() ? missing : value.toInt()) / start::twipsPerPixel;
    };
    QRect at(stored("MainLeft", 1000), stored("MainTop", 1000), stored("MainWidth", 13500),
             stored("MainHeight", 9000));
    // No screen at that point gives null, and the screen of the window itself is taken instead.
    const QScreen* there = QGuiApplication::screenAt(at.center());  // it may have been put away since
    if (const QRect room = (there ? there : screen())->availableGeometry(); !room.contains(at)) {
        // A room of 1920 by 1040 allows at most 1824 by 988. The geometry leaves out the frame,
        // which needs the remaining space.
        at.setSize(at.size().boundedTo(room.size() * 0.95));  // with its frame
        at.moveCenter(room.center());
    }
    setGeometry(at);
    // Without any type for posts, the command that creates one is not shown at all.
    const bool posts = !session_.organisation().types(Kind::Post).isEmpty();
    commands_["mnuCreateStation"]->setVisible(posts);
    // This first reading has no guard, so a failure goes to the caller of load. The reload below
    // reports its own failures.
    nodes_->load(session_.MainCn, session_.rights());
    nodes_->fetch(nodes_->index(0, 0));  // without it there is nothing to show
    reload(rootCode);
    tree::openToFork(*ui_->tvTreeView, nodes_->index(0, 0));
    // Called directly, because currentChanged does not come when the current node is still the
    // same.
    selectNode(ui_->tvTreeView->currentIndex());
    ui_->tvTreeView->setFocus();
}

void frmOrgan::closeEvent(QCloseEvent* event) {
    const start::SuiteConfig config;
    // geometry() leaves out the frame just as setGeometry in load does. With frameGeometry() the
    // window would shift and grow each time it is opened.
    const QRect at = geometry();
    const std::pair<const char*, int> places[] = {
        {"MainLeft", at.x()}, {"MainTop", at.y()}, {"MainWidth", at.width()}, {"MainHeight", at.height()}};
    // A failure to store the place must not keep the window from closing.
    files::tolerate("Place of the window", [&] {
        for (const auto& [key, pixels] : places)
            config.WriteIni("Settings", key, QString::number(pixels * start::twipsPerPixel));
    });
    QMainWindow::closeEvent(event);
}

// Serves both views. Gaining the focus decides which of them is active and brings the choice of
// nodes and the commands into line with it.
bool frmOrgan::eventFilter(QObject* watched, QEvent* event) {
    if (watched == ui_->lvListView && event->type() == QEvent::Resize)
        ui_->lvListView->setColumnWidth(0, ui_->lvListView->width() * 2 / 3);
    // A message that comes from here gives the focus back, and would come again.
    const bool isBack = event->type() == QEvent::FocusIn && listActive_ == (watched == ui_->lvListView) &&
                        static_cast<QFocusEvent*>(event)->reason() == Qt::ActiveWindowFocusReason;
    if (event->type() == QEvent::FocusIn && !isBack) {
        listActive_ = watched == ui_->lvListView;
        if (listActive_) {
            // Targets are chosen in the tree, so going to the list ends an operation that has
            // begun.
            setOperation(DragOperation::None);
            // Picks the current row again if it is still shown, else the first one.
            chooseInList(nodes_->code(ui_->lvListView->currentIndex()));
        } else {
            ui_->lvListView->clearSelection();  // only the node that the commands mean is marked
        }
        enableCommands();
    }
    // Backspace in the list goes to the parent in the tree. At the root only the focus moves. The
    // event ends here, so the list does not handle the key as well.
    if (watched == ui_->lvListView && event->type() == QEvent::KeyPress &&
        static_cast<QKeyEvent*>(event)->key() == Qt::Key_Backspace) {
        ui_->tvTreeView->setFocus();
        const QModelIndex parent = ui_->tvTreeView->currentIndex().parent();
        if (parent.isValid()) ui_->tvTreeView->setCurrentIndex(parent);
        return true;
    }
    return QMainWindow::eventFilter(watched, event);
}

// --- tree and list ---

// Shows the children of a node in the list, as they stand in the database now.
void frmOrgan::FillNodeChildren(const QModelIndex& index) {
    // The rights are read before the children, since the refresh of the model works with them.
    guarded([&] {
        session_.refresh();
        // Rows that were replaced come back closed, so the open nodes are expanded again when the
        // model reports a change.
        if (nodes_->refresh(index, session_.rights())) openNodes();
    });
    // An operation without a source could not be completed, and its button would stay pressed.
    if (operation_ != DragOperation::None && !ui_->tvTreeView->source().isValid())
        setOperation(DragOperation::None);  // the source was among those that have changed
    ui_->lvListView->setRootIndex(index);
    // Whether a row is hidden belongs to the view and its position, not to the node, so it is set
    // anew for each row at each fill.
    if (session_.isRestricted())  // what the tree shows in grey
        for (int row = 0; row < nodes_->rowCount(index); ++row)
            ui_->lvListView->setRowHidden(row, index,
                                          !session_.sees(nodes_->code(nodes_->index(row, 0, index))));
    // The three texts tell apart children that exist but are hidden, a post, which can have none,
    // and a node that has none yet. The hint decides by its own test whether any of them is seen.
    emptyList_->setText(nodes_->rowCount(index) > 0 ? "您没有这里各机构的权限。请在左边选择不是灰色的机构。"
                        : nodes_->node(index).kind == Kind::Post
                            ? "岗位没有下级机构。"
                            : "这里没有下级机构。用“新建”增加单位、部门或岗位。");
    emptyList_->follow();
    // Keys of the user always mean a node that is marked.
    if (listActive_ && !chooseInList({})) ui_->tvTreeView->setFocus();
}

// This node, else the first. False: the list is empty.
bool frmOrgan::chooseInList(const QString& code) {
    QTreeView* list = ui_->lvListView;
    QModelIndex found;
    // Going upwards leaves the first visible row in found when the code is not met. With rows A, B
    // and C, B hidden and an unknown code, found is C and then A.
    for (int row = nodes_->rowCount(list->rootIndex()); row-- > 0;) {
        const QModelIndex index = nodes_->index(row, 0, list->rootIndex());
        if (list->isRowHidden(row, list->rootIndex())) continue;
        found = index;
        if (nodes_->code(index) == code) break;
    }
    if (found.isValid()) list->setCurrentIndex(found);
    return found.isValid();
}

void frmOrgan::selectNode(const QModelIndex& index) {
    // An invalid index arrives when the model is emptied for a new reading; there is nothing to
    // fill then.
    if (!index.isValid()) return;
    FillNodeChildren(index);
    enableCommands();
}

QModelIndex frmOrgan::chosen() const {
    // The current cell of the list may lie in the second column, but the rest of the code works
    // with the first. If the list has no current row, the node of the tree is taken.
    const QModelIndex inList = ui_->lvListView->currentIndex().siblingAtColumn(0);
    return listActive_ && inList.isValid() ? inList : ui_->tvTreeView->currentIndex();
}

void frmOrgan::enableCommands() {
    const QModelIndex index = chosen();
    if (!index.isValid()) return;
    const Node node = nodes_->node(index);
    Selection selection{node.kind, !nodes_->mayUse(index), nodes_->hasChildren(index)};
    // For the root, one child that the user may use is enough. For other nodes the loop does not
    // run.
    for (int row = 0; node.kind == Kind::Root && row < nodes_->rowCount(index); ++row)
        selection.hasFreeChild |= nodes_->mayUse(nodes_->index(row, 0, index));
    // If the question fails, the selection keeps its initial answer and the commands are still
    // set.
    guarded([&] {
        selection.ownsSurroundings = node.kind != Kind::Root && session_.organisation().ownsSurroundings(
                                                                    node.code, session_.rights().units());
    });
    // The rules for what is possible are in enabledCommands, which gets the kind of node and asks
    // for single rights through the function passed in. Below, its answer is only carried over to
    // the actions.
    const QSet<QString> enabled = enabledCommands(
        selection, [this](const QString& right) { return session_.rights().OperPriv.has(right); });
    for (const char* name :
         {"mnuSendCode", "mnuReceiveCode", "MnuDepartmentIn", "MnuDepartmentOut", "mnuCreateUnit",
          "mnuCreateDept", "mnuCreateStation", "mnuModify", "mnuOrganRevoke", "mnuModifyLength"})
        commands_.enable(name, enabled.contains(name));
    for (const Mode& mode : modes)  // one that is on can be switched off anywhere
        commands_.enable(mode.item,
                         operation_ == mode.operation || (!listActive_ && enabled.contains(mode.item)));
    // The button with the menu is of use as soon as one of its three entries is.
    commands_.enable("new", enabled.contains("mnuCreateUnit") || enabled.contains("mnuCreateDept") ||
                                enabled.contains("mnuCreateStation"));
    showState();
}

// Those that were open before they were read anew.
void frmOrgan::openNodes() {
    // The block also keeps the handler of expanded from changing open_ and from reading each node
    // once more.
    const QSignalBlocker quiet(ui_->tvTreeView);  // opening fills the list
    // Works on a copy, since codes that are gone are removed from open_ inside the loop.
    QStringList codes(open_.begin(), open_.end());
    // A code is longer than that of its parent below the top level, so 01 is fetched and opened
    // before 0101 is looked for.
    std::sort(codes.begin(), codes.end(),
              [](const QString& a, const QString& b) { return a.size() < b.size(); });
    for (const QString& code : codes) {
        const QModelIndex index = nodes_->find(code);
        if (!index.isValid()) {
            open_.remove(code);
            continue;
        }
        nodes_->fetch(index);
        ui_->tvTreeView->expand(index);
    }
}

// Reads the tree anew, with the same nodes open.
void frmOrgan::reload(const QString& code) {
    // Ends the operation first, because its source is an index into the rows that are about to be
    // replaced.
    setOperation(DragOperation::None);
    // Kept as a code, taken before the reading makes the index useless.
    const QString inList = listActive_ ? nodes_->code(chosen()) : QString();
    guarded([&] {
        session_.refresh();
        nodes_->load(session_.MainCn, session_.rights());
        openNodes();
    });
    // The node may have been removed or renamed meanwhile; the root is there as long as the tree
    // could be read.
    if (!select(code)) select(rootCode);
    // Comes after select, which gives the list its new parent and lets it pick a row first.
    if (listActive_) chooseInList(inList);
}

// With the node that was changed, in the view where it was chosen.
void frmOrgan::reloadAt(const QString& code) {
    if (!listActive_) return reload(code);
    // The tree stays on the parent, and the changed node is marked among its children.
    reload(nodes_->code(ui_->tvTreeView->currentIndex()));
    chooseInList(code);
}

bool frmOrgan::select(const QString& code) {
    QModelIndex index;
    // If the search fails, the index stays invalid and the answer is false, as for an unknown
    // code.
    guarded([&] { index = nodes_->find(code); });
    if (index.isValid()) ui_->tvTreeView->setCurrentIndex(index);
    return index.isValid();
}

// --- commands ---

void frmOrgan::createNode(Kind kind) {
    const QModelIndex under = chosen();
    if (!nodes_->mayUse(under)) return;
    const Node node = nodes_->node(under);
    // A code has at most 20 characters, so at that length no segment fits behind it.
    if (node.code.size() >= 20) {
        desktop::MsgBox(this,
                        kind == Kind::Unit ? "已经是最底级不能建立下层单位，请增加机构代码层次"
                                           : "已经是最底级不能建立下层部门(处)室，请增加机构层次！",
                        windowTitle());
        return;
    }
    Dialog dialog(session_.organisation(), this);
    dialog.create(kind, node);
    dialog.exec();
    if (!dialog.bCreateOk()) return;
    // The tree keeps its current node. If the new one was created from there, the node is opened
    // to show it.
    reload(nodes_->code(ui_->tvTreeView->currentIndex()));
    if (!listActive_) ui_->tvTreeView->expand(ui_->tvTreeView->currentIndex());
}

void frmOrgan::modifyNode() {
    Dialog dialog(session_.organisation(), this);
    // Taken from a fresh structure and not from the tree, whose nodes lack the short name, the
    // aliases and the other columns that are not shown. If another user has removed the node,
    // node() throws.
    dialog.modify(session_.organisation().structure().node(nodes_->code(chosen())));
    dialog.exec();
    if (!dialog.bCreateOk()) return;
    // The dialog may have changed the code, so the node is looked for under the one it has now.
    reloadAt(dialog.code());
}

Organisation::Persons frmOrgan::countPersons(const QString& code) {
    // The Organisation is created here and captured by value, so the step works on one of its own.
    return start::withProgress("正在查找人员...", this,
                               [&, office = session_.organisation()] { return office.count({code}); });
}

// Persons of a node go elsewhere. False: the user gives up.
bool frmOrgan::movePersons(const QString& code) {
    transfer::frmTransfer window(session_.viewer({}), {.UseType = transfer::Use::Revoke, .CurUnit = code},
                                 this);
    window.load();
    window.exec();
    // Callers decide by this flag alone whether the command goes on.
    return window.m_ok;
}

void frmOrgan::revokeNode() {
    const Node node = nodes_->node(chosen());
    const Organisation office = session_.organisation();
    // Persons who can be moved have to find another place first, and giving up there ends the
    // command.
    if (countPersons(node.code).movable > 0 && !movePersons(node.code)) return;
    // Comes after the move and checks what it left behind. No result is looked at, so only an
    // exception stops the command here.
    start::withProgress("正在查找人员...", this, [&] { office.requireEmpty({node.code}); });
    // Read after the persons were moved, so that the list in the question shows the organisation
    // as it stands now.
    const Structure structure = session_.organisation().structure();
    QStringList names;
    // The subtree contains the node itself, so the user sees each unit, department and post that
    // the question is about.
    for (const QString& code : structure.subtree(node.code)) names << code + " " + structure.fullName(code);
    if (desktop::MsgBox(this, {.text = "您确实要撤消当前选中的机构吗？\n"
                                       "机构自己的信息（基本情况等各指标集中的记录）将被删除。",
                               .title = windowTitle(),
                               .icon = desktop::Icon::Question,
                               .buttons = desktop::Buttons::YesNo,
                               .loses = true,
                               .names = names,
                               .counter = "个机构"}) != desktop::Answer::Yes)
        return;
    if (change(this, session_.organisation(),
               [&](Organisation& office) { office.DeleteUnitData({node.code}); }))
        reload(node.parent);
}

void frmOrgan::modifyLength() {
    const Node node = nodes_->node(chosen());
    // The width of the segment alone, not of the whole code: 010102 under 0101 has the segment 02
    // and thus the width 2.
    const int present = int(Structure::segment(node).size());
    QInputDialog dialog(this);
    dialog.setWindowTitle("修改码长");
    const qsizetype codes = session_.organisation().structure().childCodes(node.parent).size();
    dialog.setLabelText(QString("“%1”及同级机构（共%2个）编码的位数：").arg(node.name).arg(codes));
    dialog.setInputMode(QInputDialog::IntInput);
    dialog.setIntRange(1, 20);
    dialog.setIntValue(present);
    dialog.setOkButtonText("确定");
    dialog.setCancelButtonText("取消");
    // The present width would change nothing, so choosing it is the same as cancelling.
    if (dialog.exec() != QDialog::Accepted || dialog.intValue() == present) return;
    const int width = dialog.intValue();
    QString code;
    if (change(this, session_.organisation(),
               [&](Organisation& office) { code = office.changeCodeWidth(node.code, width); }))
        reloadAt(code);  // else a second change would mean other codes
}

bool frmOrgan::checkCodes() {
    bool numeric = false;
    // A failed check has been reported already and returns without the second message, which is
    // meant for codes that really are not numeric.
    if (!guarded([&] { numeric = session_.organisation().CheckCodesNumeric(); })) return false;
    if (!numeric)
        desktop::MsgBox(this, "机构设置中有非法数据,请修改了所有的非法编码后再进行此操作！", windowTitle(),
                        desktop::Icon::Warning);
    return numeric;
}

void frmOrgan::setOperation(DragOperation operation) {
    // structure_ has a value exactly while an operation is on. It is read once at the beginning,
    // so that testing a target while the mouse moves needs no query.
    operation_ = operation;
    structure_.reset();
    if (operation != DragOperation::None &&
        !guarded([&] { structure_ = session_.organisation().structure(); }))
        operation_ = DragOperation::None;
    // setChecked does not emit triggered, so this does not come back here through the connection
    // in addCommands.
    for (const Mode& mode : modes) commands_[mode.item]->setChecked(mode.operation == operation_);
    // The source is the node that is current in the tree now; without an operation an invalid
    // index clears it.
    ui_->tvTreeView->setSource(structure_ ? ui_->tvTreeView->currentIndex() : QModelIndex());
    enableCommands();
}

QString frmOrgan::refusalOf(const QModelIndex& source, const QModelIndex& target) const {
    // Needs an operation that is on, since structure_ is used without a check below.
    if (!nodes_->mayUse(target)) return "您没有此机构的权限！";
    const QString from = nodes_->code(source), to = nodes_->code(target);
    // The tree is read again while the user opens nodes, but the structure dates from the start of
    // the operation. A node that only the tree knows is refused here instead of being looked up in
    // vain.
    return structure_->has(from) && structure_->has(to) ? refusal(*structure_, operation_, from, to)
                                                        : "机构已被其他用户修改，请刷新！";
}

// The status bar names the chosen node or tells how the operation goes on.
void frmOrgan::showState() {
    const QModelIndex source = ui_->tvTreeView->source(), target = ui_->tvTreeView->target();
    // Without a source no operation is on, and the chosen node is named.
    if (!source.isValid()) return state_->setText(chosen().data().toString());
    // A source is set only together with an operation, so the search finds its entry.
    const Mode& mode = *std::find_if(std::begin(modes), std::end(modes),
                                     [this](const Mode& each) { return each.operation == operation_; });
    const auto name = [this](const QModelIndex& index) {
        // A node that the structure does not know is named as the tree shows it, since fullName
        // would throw.
        const QString code = nodes_->code(index),
                      text = structure_->has(code) ? structure_->fullName(code) : index.data().toString();
        constexpr int widest = 240;  // what to do is read behind it
        return "“" + state_->fontMetrics().elidedText(text, Qt::ElideMiddle, widest) + "”";
    };
    // Cuts off the part with the shortcut key: 移动(&V) becomes 移动.
    const QString begun = commands_[mode.item]->text().section('(', 0, 0) + name(source);
    // As long as the target is the source itself, nothing has been chosen and the user is told how
    // to go on.
    if (target == source)
        return state_->setText(begun + "：请拖到" + mode.target + "，或选中它后按回车。按 Esc 取消。");
    // A target that is also the current node was reached by key and is confirmed with Enter. Any
    // other is under the mouse during a drag and is confirmed by letting go.
    const QString reason = refusalOf(source, target), go = target == ui_->tvTreeView->currentIndex()
                                                               ? "按回车确定，按 Esc 取消。"
                                                               : "松开鼠标确定。";
    state_->setText(begun + " → " + name(target) + "：" + (reason.isEmpty() ? go : reason));
}

// Everybody goes along, but for those who are moved elsewhere first.
bool frmOrgan::confirmMerge(const Structure& structure, const QString& source, const QString& target) {
    // The subtree begins with the source itself, which is not one of the nodes below it.
    const QString lower = QString::number(structure.subtree(source).size() - 1);
    while (true) {
        Organisation::Persons persons;
        // Counted anew in each round, because persons may have been moved out since the last
        // question.
        if (!guarded([&] { persons = countPersons(source); })) return false;
        const desktop::Answer answer = desktop::MsgBox(
            this, {.text = QString("您确实要将“%1”合并到“%2”吗？\n人员（%3人）和下级机构（%4个）一起转入。\n"
                                   "“%1”自己的信息（基本情况等各指标集中的记录）将被删除。")
                               .arg(structure.fullName(source), structure.fullName(target),
                                    QString::number(persons.all), lower),
                   .title = windowTitle(),
                   .icon = desktop::Icon::Question,
                   .buttons = desktop::Buttons::YesNo,
                   .loses = true,
                   .other = persons.movable > 0 ? "先调出部分人员(&P)…" : ""});
        if (answer != desktop::Answer::Other) return answer == desktop::Answer::Yes;
        // Whether the user went through with it does not matter here: the question is asked again
        // with the new numbers.
        movePersons(source);
    }
}

bool frmOrgan::confirmTransfer(const Structure& structure, const QString& source, const QString& target) {
    int persons = 0;
    // If counting fails, the question is not asked and the answer is no.
    return guarded([&] { persons = countPersons(source).all; }) &&
           desktop::MsgBox(this, {.text = QString("您确实要将“%1”转到“%2”下面吗？\n人员（%3人）一起转入。")
                                              .arg(structure.fullName(source), structure.fullName(target),
                                                   QString::number(persons)),
                                  .title = windowTitle(),
                                  .icon = desktop::Icon::Question,
                                  .buttons = desktop::Buttons::YesNo,
                                  .loses = true}) == desktop::Answer::Yes;
}

// A target was chosen for the source.
void frmOrgan::carryOut(const QString& source, const QString& target) {
    // Both are copied before setOperation clears them. Ending the operation first also makes sure
    // that no mode stays on when the user says no or the change fails.
    const DragOperation operation = operation_;
    const Structure structure = *structure_;
    setOperation(DragOperation::None);
    if (operation == DragOperation::Merge) {
        if (!confirmMerge(structure, source, target)) return;
    } else if (operation != DragOperation::Move && !confirmTransfer(structure, source, target)) {
        return;
    }
    // The code to show afterwards. A move keeps the source, a merge leaves only the target, and a
    // transfer gives the node a new code, which TransferUnit returns.
    QString place = source;
    const bool done = change(this, session_.organisation(), [&](Organisation& office) {
        if (operation == DragOperation::Move) {
            office.ChangeUnitOrder(source, target);
        } else if (operation == DragOperation::Merge) {
            office.MergeUnit(source, target);
            place = target;
        } else {
            place = office.TransferUnit(source, target);
        }
    });
    // Without a change the tree is left as it is.
    if (done) reload(place);
}

void frmOrgan::sendCodes() {
    const Node node = nodes_->node(chosen());
    const QString path =
        desktop::askWhereToSave(this, {.title = "发送机构编码", .name = node.name, .kinds = codeFiles});
    if (path.isEmpty()) return;
    const int count = start::withProgress("正在写入机构编码...", this, [&, office = session_.organisation()] {
        return writeCodes(office.structure(), node.code, path);
    });
    desktop::MsgBox(this,
                    QString("%1 个机构编码已经写入文件：\n").arg(count) + QDir::toNativeSeparators(path),
                    windowTitle());
}

void frmOrgan::receiveCodes() {
    const QString path = QFileDialog::getOpenFileName(this, "接收机构编码", desktop::documents(), codeFiles);
    if (path.isEmpty()) return;
    qsizetype count = 0;
    QVector<Node> untyped;
    // Answers the names that the user has to agree to first.
    const auto receive = [&](const QStringList& agreed) -> QStringList {
        try {
            untyped = start::withProgress("正在接收机构编码...", this,
                                          [&, office = session_.organisation()]() mutable {
                                              const QVector<Node> nodes = readCodes(path);
                                              count = nodes.size();
                                              return office.receive(nodes, agreed);
                                          });
            return {};
        } catch (const NamesChange& change) {
            return change.names;
        }
    };
    // The names just agreed to go into the next attempt. If that one finds others, the user is
    // asked again with the new list. Cancelling leaves without a reload.
    for (QStringList names = receive({}); !names.isEmpty(); names = receive(names))
        if (desktop::MsgBox(this,
                            {.text = "下列机构将改为文件中的名称，它们的人员仍留在原来的编码下。\n"
                                     "如果文件中的编码指的是别的机构，或者文件比较旧，请按“取消”。是否接收？",
                             .title = windowTitle(),
                             .icon = desktop::Icon::Warning,
                             .buttons = desktop::Buttons::OkCancel,
                             .loses = true,
                             .names = names,
                             .counter = "个机构"}) != desktop::Answer::Ok)
            return;
    // Their category has no set, so they can hold no data.
    QStringList codes, names;
    for (const Node& node : untyped) {
        codes << node.code;
        names << node.code + " " + node.name;
    }
    // False only if the user wanted the nodes without a set removed and that change did not
    // succeed. Nothing to remove, or a no to the question, counts as done.
    const bool done =
        untyped.isEmpty() ||
        desktop::MsgBox(this, {.text = "下列机构的类别在本单位没有指标集，不能填写信息。是否撤消这些机构？",
                               .title = windowTitle(),
                               .icon = desktop::Icon::Question,
                               .buttons = desktop::Buttons::YesNo,
                               .loses = true,
                               .names = names,
                               .counter = "个机构"}) != desktop::Answer::Yes ||
        change(this, session_.organisation(), [&](Organisation& office) { office.DeleteUnitData(codes); });
    // Needed whatever became of the removal, since the codes were received before it.
    reload(rootCode);
    if (done) desktop::MsgBox(this, QString("%1 个机构编码已经接收。").arg(count), windowTitle());
}

void frmOrgan::showPopup(const QPoint& at) {
    // On a node that the user may not use, no menu appears.
    if (!nodes_->mayUse(ui_->tvTreeView->currentIndex())) return;
    QMenu menu;
    commands_.place(&menu,
                    {"mnuCreateUnit=新建单位(&U)", "mnuCreateDept=新建部门(处)室(&D)",
                     "mnuCreateStation=新建岗位(&T)", "|", "mnuModify=修改(&E)", "mnuOrganRevoke=撤消(&R)",
                     "mnuOrganUnit=合并(&N)", "mnuSendCode=发送", "mnuReceiveCode=接收"});
    // A scroll area reports the position relative to its viewport, so it is mapped from there and
    // not from the tree widget.
    menu.exec(ui_->tvTreeView->viewport()->mapToGlobal(at));
}

void frmOrgan::showLegend() {
    QDialog dialog(this);
    dialog.setObjectName("frmExample");
    dialog.setWindowTitle("图例");
    dialog.setMinimumWidth(200);
    auto* lines = new QFormLayout(&dialog);
    // Only the first entry spells out its type; the others take it over from there.
    for (const auto& [icon, text] :
         {std::pair{"unit", "单位"}, {"department", "部门(处)室"}, {"post", "岗位"}}) {
        auto* picture = new QLabel;
        picture->setPixmap(start::icon(icon).pixmap(24));
        lines->addRow(picture, new QLabel(text));
    }
    dialog.exec();
}

}  // namespace dept
