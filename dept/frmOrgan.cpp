/*
 * Shows the organisation as a tree with a list of the current node's children beside it, and
 * carries out the user's changes to it. Making a tree node current or expanding it rereads the
 * rights, loads its children once and refills the list. Commands act on what chosen() answers, the
 * list row or the tree node, depending on which view last had the focus. After a change the tree
 * is rebuilt by reload, which deletes the items, so pointers to them must not be used afterwards.
 * Drag modes last for one drop, and database work runs through guarded.
 */
#include "dept/frmOrgan.h"

#include <QActionGroup>
#include <QFileDialog>
#include <QFormLayout>
#include <QInputDialog>
#include <QKeyEvent>
#include <QLabel>
#include <QMenu>
#include <QToolButton>

#include "dept/CodeExchange.h"
#include "dept/Commands.h"
#include "dept/Dialog.h"
#include "platform/desktop/Messages.h"
#include "start/Icons.h"
#include "start/SuiteConfig.h"
#include "ui_frmOrgan.h"

// Q_INIT_RESOURCE declares a function and therefore has to stand outside any namespace. The
// constructor calls this before it builds the form.
static void initialiseResources() {
    Q_INIT_RESOURCE(organ);
}

namespace dept {

namespace {

// Settings hold the window's place in twips, so a stored width of 13500 means 900 pixels.
constexpr int twipsPerPixel = 15;
constexpr auto codeFiles = "机构编码 (*.mdb)";

struct Mode {
    const char* item;
    DragOperation operation;
};
// The one table that ties a command to its drag operation. Grouping, check marks and enabling all
// loop over it, so a new mode needs an entry here as well as its command.
constexpr Mode modes[] = {{"mnuMove", DragOperation::Move},
                          {"mnuOrganUnit", DragOperation::Merge},
                          {"mnuTrans", DragOperation::Transfer},
                          {"mnuUp", DragOperation::Upgrade},
                          {"mnuDown", DragOperation::Downgrade}};

}  // namespace

frmOrgan::frmOrgan(Session& session, QWidget* parent)
    : QMainWindow(parent),
      session_(session),
      ui_(std::make_unique<Ui::frmOrgan>()),
      commands_(this, "机构/岗位设置") {
    initialiseResources();
    ui_->setupUi(this);
    addCommands();
    placeCommands();
    ui_->splitter->setSizes({360, 440});
    for (QWidget* view : {static_cast<QWidget*>(ui_->tvTreeView), static_cast<QWidget*>(ui_->lvListView)})
        view->installEventFilter(this);

    // The casts here and below rely on both views being filled with NodeItem objects alone.
    connect(ui_->tvTreeView, &QTreeWidget::currentItemChanged, this,
            [this](QTreeWidgetItem* item) { selectNode(static_cast<NodeItem*>(item)); });
    connect(ui_->tvTreeView, &QTreeWidget::itemExpanded, this,
            [this](QTreeWidgetItem* item) { FillNodeChildren(static_cast<NodeItem*>(item)); });
    ui_->tvTreeView->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(ui_->tvTreeView, &QWidget::customContextMenuRequested, this, &frmOrgan::showPopup);
    connect(ui_->lvListView, &QTreeWidget::currentItemChanged, this, [this] { enableCommands(chosen()); });
    // Activating a list row enters that node: the tree moves to it and opens it.
    connect(ui_->lvListView, &QTreeWidget::itemActivated, this, [this](QTreeWidgetItem* item) {
        if (select(static_cast<NodeItem*>(item)->node.code))
            ui_->tvTreeView->currentItem()->setExpanded(true);
    });

    // Judges the drag by the organisation as it stands in the database, not by the loaded items. A
    // database error becomes the reason for refusal, so that no exception leaves this callback and
    // passes through Qt's event handling.
    ui_->tvTreeView->refusal = [this](const Node& source, const Node& target) {
        try {
            return refusal(session_.organisation().structure(), operation_, source.code, target.code);
        } catch (const ado::Error& error) {
            return error.text();
        }
    };
    ui_->tvTreeView->dropped = [this](const Node& source, const Node& target) { carryOut(source, target); };
    connect(ui_->tvTreeView, &OrganView::dragged, ui_->sbStatusBar,
            [this](const QString& text) { ui_->sbStatusBar->showMessage(text); });
}

frmOrgan::~frmOrgan() = default;

// Callers go on only when this answers true. The busy pointer lasts until the return, which is why
// dialogs and questions are run outside the step.
bool frmOrgan::guarded(const std::function<void()>& step) {
    const desktop::BusyPointer busy;
    return desktop::attempt(this, windowTitle(), step);
}

void frmOrgan::addCommands() {
    commands_.add({"mnuSendCode", "发送(&S)", [this] { sendCodes(); }});
    commands_.add({"mnuReceiveCode", "接收(&R)", [this] { receiveCodes(); }});
    commands_.add(
        {"mnuRefresh", "刷新(&F)", [this] { reload(ui_->tvTreeView->current()->node.code); }, "", "F5"});
    commands_.add({"mnuExit", "退出(&X)", [this] { close(); }, "exit", "", "退出"});
    commands_.add({"mnuCreateUnit", "新建单位(&U)", [this] { createNode(Kind::Unit); }, "unit"});
    commands_.add(
        {"mnuCreateDept", "新建部门(处)室(&P)", [this] { createNode(Kind::Department); }, "department"});
    commands_.add({"mnuCreateStation", "新建岗位(&T)", [this] { createNode(Kind::Post); }, "post"});
    commands_.add({"mnuModify", "修改(&E)", [this] { modifyNode(); }, "modify", "F2", "修改"});
    commands_.add({"mnuOrganRevoke", "撤消(&D)", [this] { revokeNode(); }, "delete", "Del", "撤消"});
    commands_.add({"mnuModifyLength", "修改码长(&M)", [this] { modifyLength(); }});
    commands_.add({"mnuMove", "移动(&V)", {}, "move", "", "移动"});
    commands_.add({"mnuOrganUnit", "合并(&U)", {}, "merge", "", "合并"});
    commands_.add({"mnuTrans", "并转(&Z)", {}, "reassign", "", "并转"});
    commands_.add({"mnuUp", "升格(&S)", {}, "up", "", "向上升一级"});
    commands_.add({"mnuDown", "降格(&X)", {}, "down", "", "向下降一级"});
    commands_.add({"mnuExample", "图例(&L)", [this] { showLegend(); }, "legend", "", "举例说明图标含义"});

    auto* group = new QActionGroup(this);
    // Lets the user click the checked mode off again; a plain exclusive group would keep one mode
    // checked.
    group->setExclusionPolicy(QActionGroup::ExclusionPolicy::ExclusiveOptional);
    for (const Mode& mode : modes) {
        QAction* action = group->addAction(commands_[mode.item]);
        action->setCheckable(true);
        // Listens to triggered, which setChecked does not emit, so setOperation can change the
        // check marks without coming back here. Move goes ahead without the test for numeric
        // codes. If that test fails for another mode, the mode falls back to None and the mark
        // disappears.
        connect(action, &QAction::triggered, this, [this, mode](bool on) {
            const bool isReady = on && (mode.operation == DragOperation::Move || checkCodes());
            setOperation(isReady ? mode.operation : DragOperation::None);
        });
    }
    auto* fresh = new QMenu(this);
    commands_.place(fresh, {"mnuCreateUnit=单位", "mnuCreateDept=部门", "mnuCreateStation=岗位"});
    commands_.add({"new", "新建", {}, "new"})->setMenu(fresh);
}

void frmOrgan::placeCommands() {
    const std::pair<const char*, QStringList> menus[] = {
        {"文件(&F)", {"mnuSendCode", "mnuReceiveCode", "mnuRefresh", "mnuExit"}},
        {"编辑(&E)",
         {"mnuCreateUnit", "mnuCreateDept", "mnuCreateStation", "mnuModify", "mnuOrganRevoke",
          "mnuModifyLength"}},
        {"调整(&A)", {"mnuMove", "mnuOrganUnit", "mnuTrans", "mnuUp", "mnuDown"}},
        {"帮助(&H)", {"mnuExample"}},
    };
    for (const auto& [caption, keys] : menus) commands_.place(ui_->menuBar->addMenu(caption), keys);
    commands_.place(ui_->tbToolbar,
                    {"new", "mnuModify=修改", "mnuOrganRevoke=撤消", "mnuMove=移动", "mnuOrganUnit=合并",
                     "mnuTrans=并转", "mnuUp=升格", "mnuDown=降格", "mnuExample=图例", "mnuExit=退出"});
    // The command has no action of its own, so a click has to open its menu at once.
    if (auto* button = qobject_cast<QToolButton*>(ui_->tbToolbar->widgetForAction(commands_["new"])))
        button->setPopupMode(QToolButton::InstantPopup);
}

void frmOrgan::load() {
    const start::SuiteConfig config;
    // The defaults are in twips too: a missing MainLeft gives 1000 / 15 = 66 pixels. Text that is
    // not a number counts as 0.
    const auto stored = [&](const char* key, int missing) {
        const QString value = config.ReadIni("Settings", key);
        return (value.isEmpty() ? missing : value.toInt()) / twipsPerPixel;
    };
    setGeometry(stored("MainLeft", 1000), stored("MainTop", 1000), stored("MainWidth", 13500),
                stored("MainHeight", 9000));
    // Without a category for posts none could be created, so the command is hidden.
    const bool posts = !session_.organisation().types(Kind::Post).isEmpty();
    commands_["mnuCreateStation"]->setVisible(posts);
    reload(rootCode);
    ui_->tvTreeView->setFocus();
}

void frmOrgan::closeEvent(QCloseEvent* event) {
    const start::SuiteConfig config;
    const QRect at = geometry();
    const std::pair<const char*, int> places[] = {
        {"MainLeft", at.x()}, {"MainTop", at.y()}, {"MainWidth", at.width()}, {"MainHeight", at.height()}};
    // Whole multiples of 15 are written, so load gets exactly the same pixels back: 900 becomes
    // 13500 and then 900 again.
    for (const auto& [key, pixels] : places)
        config.WriteIni("Settings", key, QString::number(pixels * twipsPerPixel));
    QMainWindow::closeEvent(event);
}

bool frmOrgan::eventFilter(QObject* watched, QEvent* event) {
    if (watched == ui_->lvListView && event->type() == QEvent::Resize)
        ui_->lvListView->setColumnWidth(0, ui_->lvListView->width() * 2 / 3);
    // Just gaining the focus switches the active view. Losing it to a menu or dialog leaves
    // listActive_, and with it the answer of chosen(), as it was.
    if (event->type() == QEvent::FocusIn) {
        listActive_ = watched == ui_->lvListView;
        // Marks the first row if none is marked, so that commands have a row to act on. An empty
        // list yields null here and stays without one.
        if (listActive_ && !ui_->lvListView->currentItem())
            ui_->lvListView->setCurrentItem(ui_->lvListView->topLevelItem(0));
        // Dragging belongs to the tree, so going to the list ends a mode that is switched on.
        if (listActive_) setOperation(DragOperation::None);
        enableCommands(chosen());
    }
    if (watched == ui_->lvListView && event->type() == QEvent::KeyPress &&
        static_cast<QKeyEvent*>(event)->key() == Qt::Key_Backspace) {
        // The focus moves first, so that the tree is the active view when its parent node becomes
        // current and the list is refilled. At the root only the focus changes.
        ui_->tvTreeView->setFocus();
        if (QTreeWidgetItem* parent = ui_->tvTreeView->currentItem()->parent())
            ui_->tvTreeView->setCurrentItem(parent);
        return true;
    }
    return QMainWindow::eventFilter(watched, event);
}

// --- tree and list ---

ado::Recordset frmOrgan::childrenOf(const QString& code) {
    // The order is stored as text; without the cast 10 would come before 9. The table name is put
    // into the text because a parameter can only stand for a value.
    return session_.MainCn.Execute("select * from " + common::bracketed(session_.rights().DEP_TREE) +
                                       " where pptr=? order by cast(flag as integer),codeid,code,codelevel",
                                   {code});
}

void frmOrgan::loadChildren(NodeItem* item) {
    // Current and expanded nodes both lead here, so this check keeps children from being added
    // twice. Only reload, which makes new items, brings changed children into the tree.
    if (item->loaded) return;
    QList<QTreeWidgetItem*> children;
    for (const ado::Row row : childrenOf(item->node.code)) {
        const Node node = nodeOf(row);
        // Nodes are greyed only for a restricted user; for others the allowed mark has no effect.
        auto* child = new NodeItem(node, session_.isRestricted() && !node.allowed);
        items_.insert(node.code, child);
        children << child;
    }
    item->addChildren(children);
    item->loaded = true;
    // Only now is it known that there is nothing below, so the expand mark is taken away.
    if (children.isEmpty()) item->setChildIndicatorPolicy(QTreeWidgetItem::DontShowIndicatorWhenChildless);
}

void frmOrgan::fillList(const NodeItem* item) {
    // Has to be read before the clear, which deletes the row that chosen() may point to.
    const QString before = chosen() ? chosen()->node.code : QString();
    ui_->lvListView->clear();
    QList<QTreeWidgetItem*> rows;
    QTreeWidgetItem* current = nullptr;
    for (const ado::Row row : childrenOf(item->node.code)) {
        const Node node = nodeOf(row);
        // Nodes the user does not see are left out here, while loadChildren puts them in the tree.
        if (!session_.sees(node.code)) continue;
        rows << new NodeItem(node, session_.isRestricted() && !node.allowed);
        rows.last()->setChildIndicatorPolicy(QTreeWidgetItem::DontShowIndicator);
        // The first row is taken provisionally and replaced when the earlier code turns up. With
        // rows A, B, C and B marked before, it goes from A to B and stays there; if B is gone, A
        // is marked.
        if (!current || node.code == before) current = rows.last();
    }
    ui_->lvListView->addTopLevelItems(rows);
    if (!listActive_) return;
    // Keys of the user always mean a node that is marked.
    if (current)
        ui_->lvListView->setCurrentItem(current);
    else
        ui_->tvTreeView->setFocus();
}

void frmOrgan::FillNodeChildren(NodeItem* item) {
    guarded([&] {
        // The rights come first, because both fills below decide by them what is greyed and what
        // is left out.
        session_.refresh();
        loadChildren(item);
        fillList(item);
    });
}

// A node became the current one.
void frmOrgan::selectNode(NodeItem* item) {
    // The signal passes null when the tree is left without a current item.
    if (!item) return;
    FillNodeChildren(item);
    enableCommands(item);
}

// The item belongs to its view and lives until the next refill or reload. It can be null, so
// callers check it.
const NodeItem* frmOrgan::chosen() const {
    if (listActive_ && ui_->lvListView->currentItem())
        return static_cast<const NodeItem*>(ui_->lvListView->currentItem());
    return ui_->tvTreeView->current();
}

void frmOrgan::enableCommands(const NodeItem* item) {
    if (!item) return;
    const Node& node = item->node;
    Selection selection{node.kind, item->greyed, false, false, false};
    // Counts loaded children only; selectNode therefore loads them before it calls this.
    for (int i = 0; i < item->childCount(); ++i) {
        selection.hasChildren = true;
        selection.hasFreeChild |= !static_cast<const NodeItem*>(item->child(i))->greyed;
    }
    // Stays empty if the step below fails, and then all commands listed further down are switched
    // off.
    QSet<QString> enabled;
    guarded([&] {
        // A new code width changes the codes of the siblings and of all that lies below.
        const QString foreign =
            "select top 1 code from sr_department where left(code,2)<>'UP' and code like ?+'_%' and code not "
            "in(select code from " +
            common::bracketed(session_.rights().DEP_TREE) + " where privilege='1')";
        // Owning the surroundings means that no code below the parent lies outside the user's
        // rights. For parent 0101 the pattern 0101_% takes in 010102 but not 0101 itself, since
        // the underscore asks for at least one more character. Directly below the root the prefix
        // is empty and every code is tested.
        selection.ownsSurroundings =
            session_.MainCn.Execute(foreign, {node.parent == rootCode ? QString() : node.parent})
                .RecordCount() == 0;
        enabled = enabledCommands(selection,
                                  [this](const QString& right) { return session_.SysCommon.allows(right); });
    });
    for (const char* name : {"mnuSendCode", "mnuReceiveCode", "mnuCreateUnit", "mnuCreateDept",
                             "mnuCreateStation", "mnuModify", "mnuOrganRevoke", "mnuModifyLength"})
        commands_.enable(name, enabled.contains(name));
    // Drag modes need the tree, so they are off while the list is active.
    for (const Mode& mode : modes) commands_.enable(mode.item, !listActive_ && enabled.contains(mode.item));
    commands_.enable("new", enabled.contains("mnuCreateUnit") || enabled.contains("mnuCreateDept") ||
                                enabled.contains("mnuCreateStation"));
    ui_->sbStatusBar->showMessage(node.name);
}

// Reads the tree anew, with the same nodes open.
void frmOrgan::reload(QString code) {
    QStringList open;
    for (const NodeItem* item : std::as_const(items_))
        if (item->isExpanded()) open << item->node.code;
    // A child's code is its parent's plus a segment, so sorting by length puts parents first: 01,
    // 0101, 010102. The loop below needs this, because an item can be found only after its
    // parent's children are loaded.
    std::sort(open.begin(), open.end(),
              [](const QString& a, const QString& b) { return a.size() < b.size(); });
    guarded([&] {
        // Keeps clearing and expanding from refilling the list again and again. The handlers do
        // not run meanwhile, so children are loaded explicitly here, and the select at the end
        // fills the list once.
        const QSignalBlocker quiet(ui_->tvTreeView);
        session_.refresh();
        // The items die here. The code parameter is a copy because callers pass the code of such
        // an item.
        items_.clear();
        ui_->tvTreeView->clear();
        Node root;
        root.code = rootCode;
        root.name = "机构设置";
        root.kind = Kind::Root;
        auto* top = new NodeItem(root);
        ui_->tvTreeView->addTopLevelItem(top);
        items_.insert(rootCode, top);
        loadChildren(top);
        top->setExpanded(true);
        for (const QString& each : open)
            if (NodeItem* item = itemOf(each)) {
                loadChildren(item);
                item->setExpanded(true);
            }
    });
    // The node may have been deleted or be missing from the user's tree; the root then takes its
    // place.
    if (!select(code)) select(rootCode);
}

// Opens the way to a node that is not loaded yet by selecting its parent first. For 010102 it
// selects 0101, loads the children and looks again; the recursion ends at the first ancestor that
// has an item. False if the code is unknown or not in the user's tree. The code is passed by
// value, since it may come from a list row that is deleted when the list is refilled on the way.
bool frmOrgan::select(QString code) {
    if (!itemOf(code)) {
        const QString parent =
            session_.MainCn.value("select pptr from sr_department where code=?", {code}).toString().trimmed();
        if (parent.isEmpty() || !select(parent)) return false;
        loadChildren(itemOf(parent));
        if (!itemOf(code)) return false;
    }
    ui_->tvTreeView->setCurrentItem(itemOf(code));
    return true;
}

// --- commands ---

void frmOrgan::createNode(Kind kind) {
    const NodeItem* under = chosen();
    if (!under || under->greyed) return;
    // A code of 20 characters counts as full, so nothing can be appended for a child.
    if (under->node.code.size() >= 20) {
        desktop::MsgBox(this,
                        kind == Kind::Unit ? "已经是最底级不能建立下层单位，请增加机构代码层次"
                                           : "已经是最底级不能建立下层部门(处)室，请增加机构层次！",
                        windowTitle());
        return;
    }
    Dialog dialog(session_.organisation(), this);
    if (!guarded([&] { dialog.create(kind, under->node); })) return;
    dialog.exec();
    if (!dialog.bCreateOk()) return;
    // The tree stays on its current node even if the new one was made under a list row. The reload
    // deletes the item behind under, so the current item is fetched anew for expanding.
    reload(ui_->tvTreeView->current()->node.code);
    if (!listActive_) ui_->tvTreeView->current()->setExpanded(true);
}

void frmOrgan::modifyNode() {
    const NodeItem* item = chosen();
    if (!item || item->greyed || item->node.kind == Kind::Root) return;
    Dialog dialog(session_.organisation(), this);
    // The dialog gets the node as the database has it now, not the copy held by the item.
    if (!guarded([&] { dialog.modify(session_.organisation().structure().node(item->node.code)); })) return;
    dialog.exec();
    // The code itself may have been changed, so the tree looks for the dialog's code. If a list
    // row was modified, the tree stays on the node whose children are listed.
    if (dialog.bCreateOk()) reload(listActive_ ? ui_->tvTreeView->current()->node.code : dialog.code());
}

void frmOrgan::revokeNode() {
    const NodeItem* item = chosen();
    if (!item || item->greyed || item->node.kind == Kind::Root) return;
    const Node node = item->node;
    bool inUse = true;
    // Checked before the question, so that the user is not asked to confirm something that persons
    // in the node rule out.
    if (!guarded([&] { inUse = session_.organisation().UnitInUse(node.code); })) return;
    if (inUse) return void(desktop::MsgBox(this, "您选择的机构下面还有人员！", windowTitle()));
    if (desktop::MsgBox(this, "您确实要撤消当前选中的机构吗？", windowTitle(), desktop::Icon::Question,
                        desktop::Buttons::YesNo) != desktop::Answer::Yes)
        return;
    // The node no longer exists, so its parent is selected.
    if (guarded([&] { session_.organisation().DeleteUnitData({node.code}); })) reload(node.parent);
}

void frmOrgan::modifyLength() {
    const NodeItem* item = chosen();
    if (!item) return;
    const Node node = item->node;
    // Only the part behind the parent's code counts: for 010102 under 0101 the width is 2.
    const int present = int(Structure::segment(node).size());
    QInputDialog dialog(this);
    dialog.setWindowTitle("修改码长");
    dialog.setLabelText("“" + node.name + "”及同级机构编码的位数：");
    dialog.setInputMode(QInputDialog::IntInput);
    dialog.setIntRange(1, 20);
    dialog.setIntValue(present);
    dialog.setOkButtonText("确定");
    dialog.setCancelButtonText("取消");
    if (dialog.exec() != QDialog::Accepted || dialog.intValue() == present) return;
    // The node's own code changes along with its siblings' codes, so the tree returns to the
    // parent.
    if (guarded([&] { session_.organisation().changeCodeWidth(node.code, dialog.intValue()); }))
        reload(node.parent);
}

// Answers false both when the check could not be made and when a code is not numeric; only the
// latter brings the warning.
bool frmOrgan::checkCodes() {
    bool numeric = false;
    if (!guarded([&] { numeric = session_.organisation().CheckCodesNumeric(); })) return false;
    if (!numeric)
        desktop::MsgBox(this, "机构设置中有非法数据,请修改了所有的非法编码后再进行此操作！", windowTitle(),
                        desktop::Icon::Warning);
    return numeric;
}

// Keeps the mode, the check marks and the tree's readiness to drag in step, so the mode should be
// changed only through here. None matches no entry of the table and clears all marks.
void frmOrgan::setOperation(DragOperation operation) {
    operation_ = operation;
    for (const Mode& mode : modes) commands_[mode.item]->setChecked(mode.operation == operation);
    ui_->tvTreeView->setDragEnabled(operation != DragOperation::None);
}

// The dragged node was dropped.
void frmOrgan::carryOut(const Node& source, const Node& target) {
    // Copied first, because the next line resets the member. A mode serves one drop and ends even
    // if the user then answers no.
    const DragOperation operation = operation_;
    setOperation(DragOperation::None);
    const QString question = operation == DragOperation::Merge
                                 ? "您确实要将“%1”合并到“%2”吗？人员和下级机构一起转入。"
                                 : "您确实要将“%1”转到“%2”下面吗？";
    // A move only changes the order among siblings and is done without asking.
    if (operation != DragOperation::Move &&
        desktop::MsgBox(this, question.arg(source.name, target.name), windowTitle(), desktop::Icon::Question,
                        desktop::Buttons::YesNo) != desktop::Answer::Yes)
        return;
    // The node to select afterwards. A merge deletes the source, so the target is taken; a
    // transfer gives the node a new code, so 010102 put under 0102 is found by the answer of
    // TransferUnit. Upgrade and downgrade are transfers too.
    QString place = source.code;
    const bool done = guarded([&] {
        Organisation organisation = session_.organisation();
        if (operation == DragOperation::Move) {
            organisation.ChangeUnitOrder(source.code, target.code);
        } else if (operation == DragOperation::Merge) {
            organisation.MergeUnit(source.code, target.code);
            place = target.code;
        } else {
            place = organisation.TransferUnit(source.code, target.code);
        }
    });
    if (done) reload(place);
}

void frmOrgan::sendCodes() {
    const NodeItem* item = chosen();
    if (!item) return;
    QFileDialog dialog(this, "发送机构编码", {}, codeFiles);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setDefaultSuffix("mdb");
    dialog.selectFile(item->node.name + ".mdb");
    // The file is written only after the dialog was accepted, and success is reported only if the
    // writing went through.
    if (dialog.exec() == QDialog::Accepted && guarded([&] {
            writeCodes(session_.organisation().structure(), item->node.code, dialog.selectedFiles().first());
        }))
        desktop::MsgBox(this, "机构编码已经写入文件。", windowTitle());
}

void frmOrgan::receiveCodes() {
    const QString path = QFileDialog::getOpenFileName(this, "接收机构编码", {}, codeFiles);
    if (path.isEmpty()) return;
    QVector<Node> untyped;
    // The codes are taken over in this step and stay, whatever is answered to the question below.
    if (!guarded([&] { untyped = session_.organisation().receive(readCodes(path)); })) return;
    // Their category has no set, so they can hold no data.
    QStringList codes, names;
    for (const Node& node : std::as_const(untyped)) {
        codes << node.code;
        names << node.code + " " + node.name;
    }
    // The count is filled in before the names are appended, so a percent sign in a name is not
    // taken for a placeholder.
    const QString question =
        QString("下列%1个机构的类别没有建立指标集，是否撤消？\n").arg(names.size()) + names.join('\n');
    // With no such nodes nothing is asked. Answering no keeps them and still counts as done; after
    // a yes the deletion decides.
    const bool done = untyped.isEmpty() ||
                      desktop::MsgBox(this, question, windowTitle(), desktop::Icon::Question,
                                      desktop::Buttons::YesNo) != desktop::Answer::Yes ||
                      guarded([&] { session_.organisation().DeleteUnitData(codes); });
    // Needed even if the deletion failed, because the received codes are already stored.
    reload(rootCode);
    if (done) desktop::MsgBox(this, "机构编码已经接收。", windowTitle());
}

void frmOrgan::showPopup(const QPoint& at) {
    // The menu is for the current node; the position of the click only decides where it opens.
    const NodeItem* item = ui_->tvTreeView->current();
    if (!item || item->greyed) return;
    QMenu menu;
    commands_.place(&menu,
                    {"mnuCreateUnit=新建单位(&U)", "mnuCreateDept=新建部门(处)室(&D)",
                     "mnuCreateStation=新建岗位(&T)", "|", "mnuModify=修改(&E)", "mnuOrganRevoke=撤消(&R)",
                     "mnuOrganUnit=合并(&N)", "mnuSendCode=发送", "mnuReceiveCode=接收"});
    // For a scrolling view Qt gives the position relative to the viewport, so that is what it has
    // to be mapped from.
    menu.exec(ui_->tvTreeView->viewport()->mapToGlobal(at));
}

void frmOrgan::showLegend() {
    QDialog dialog(this);
    dialog.setObjectName("frmExample");
    dialog.setWindowTitle("图例");
    auto* lines = new QFormLayout(&dialog);
    // These are the icon names that the three commands for new nodes use, so the legend shows the
    // same pictures.
    for (const auto& [icon, text] :
         {std::pair{"unit", "单位"}, {"department", "部门(处)室"}, {"post", "岗位"}}) {
        auto* picture = new QLabel;
        picture->setPixmap(start::icon(icon).pixmap(24));
        lines->addRow(picture, new QLabel(text));
    }
    dialog.exec();
}

}  // namespace dept
