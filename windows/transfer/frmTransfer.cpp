/*
 * Lets the user pick persons on the left, assign them on the right and then carry out the change;
 * settings_.UseType decides whether they get a new place, a new category, must leave a revoked
 * unit or are merely selected. take(), place() and takeBack() only alter the pending set chosen_,
 * and the views are then loaded again from it. confirm() reads that set, asks what has to be
 * asked, runs DoTransfer() in one transaction and lets report() remove those who were moved.
 * viewer_.TypeID holds the current category and ListQuery_ the condition of the left list. After
 * construction, load() has to be called to fill the window.
 */
#include "transfer/frmTransfer.h"

#include <QPushButton>
#include <QScopeGuard>
#include <QShortcut>

#include "ado/Steps.h"
#include "common/KeptRows.h"
#include "common/PersonKeys.h"
#include "desktop/Messages.h"
#include "persons/RetiredPersons.h"
#include "persons/clsSalaryRecordToDb.h"
#include "queries/QueryCenter.h"
#include "start/Background.h"
#include "start/dlgProgress.h"
#include "transfer/dlgRetirement.h"
#include "ui_frmTransfer.h"

namespace transfer {

using common::PersonKey;
using common::quoted;
using desktop::Answer;
using desktop::Buttons;
using desktop::Icon;
using desktop::MsgBox;
using persons::TraPerson;
using tree::OrganisationTree;
using tree::TreeNode;

namespace {

constexpr auto information = "信息提示";

QString title(Use use) {
    switch (use) {
        case Use::Places: return "人员机构调转处理";
        case Use::Category: return "人员类别变动处理";
        case Use::Revoke: return "机构合并撤消";
        default: return "人员选择";
    }
}

// The prefix match includes the code itself: for 0102 it finds 0102 as well as 010203. The code is
// escaped first, so that only the added % works as a wildcard.
QString below(const QString& column, const QString& code) {
    return column + " like " + quoted(common::escapedLike(code) + "%");
}

// The one above, when a person is meant.
const TreeNode* groupOf(const TreeNode* node) {
    // Null comes back as null, so a caller without a sure selection has to test the result.
    return node && node->kind == TreeNode::Person ? node->parent : node;
}

}  // namespace

// The parameter viewer is moved from, so codes_ and chosen_ take the connection from the member
// viewer_. This needs viewer_ to be declared before both of them in the class, as members are
// initialised in the order of declaration.
frmTransfer::frmTransfer(common::Viewer viewer, TransferSettings settings, QWidget* parent)
    : QDialog(parent),
      viewer_(std::move(viewer)),
      settings_(std::move(settings)),
      ui_(std::make_unique<Ui::frmTransfer>()),
      codes_(*viewer_.Cn),
      chosen_(*viewer_.Cn) {
    ui_->setupUi(this);
    setWindowTitle(title(settings_.UseType));
    ui_->categories->setRowVisible(0, isTo(Use::Revoke));
    ui_->categories->setRowVisible(1, isTo(Use::Category));
    ui_->ChkReserve->setVisible(isTo(Use::Category));
    ui_->ProgressBar1->hide();
    // Without these two buttons, the way back from the list to the tree in Use::Revoke is to
    // uncheck ChkMany.
    for (QPushButton* button : {ui_->cmdAll, ui_->cmdQuery}) button->setHidden(isTo(Use::Revoke));
    if (toList()) {
        ui_->labelRight->setText("待选人员：");
        ui_->labelLeft->setText("已选人员：");
        ui_->cmdTake->setText("选入(&A) →");
        ui_->cmdTake->setToolTip("选入左边选中的人员（回车）");
        ui_->cmdTakeBack->setToolTip("退回右边选中的人员（Delete）");
        ui_->to->setCurrentWidget(ui_->listdes);
    }
    connectAll();
}

// Defined here because ui_ can only delete its object where Ui::frmTransfer is a complete type.
frmTransfer::~frmTransfer() = default;

// The numbers in the widget names don't follow the flow: persons come from TreeView2 and go to
// TreeView1.
PersonTree& frmTransfer::source() const {
    return *ui_->TreeView2;
}
PersonTree& frmTransfer::target() const {
    return *ui_->TreeView1;
}

// Steps may throw, as loadCategories() does, so they run inside desktop::attempt. The pointer
// stays busy until the step has returned or thrown.
void frmTransfer::guarded(const std::function<void()>& step) {
    const desktop::BusyPointer busy;
    desktop::attempt(this, windowTitle(), step);
}

void frmTransfer::connectAll() {
    const auto act = [this](QAbstractButton* button, void (frmTransfer::*step)()) {
        connect(button, &QAbstractButton::clicked, this, [this, step] { guarded([&] { (this->*step)(); }); });
    };
    act(ui_->cmdTake, &frmTransfer::take);
    act(ui_->cmdOK, &frmTransfer::confirm);
    connect(ui_->cmdQuery, &QAbstractButton::clicked, this,
            [this] { desktop::attempt(this, windowTitle(), [this] { query(); }); });
    connect(ui_->cmdTakeBack, &QAbstractButton::clicked, this,
            [this] { guarded([&] { takeBack(selectedKeys()); }); });
    connect(ui_->cmdAll, &QAbstractButton::clicked, this, [this] {
        guarded([&] {
            // The condition goes first, then the list is emptied and hidden, and finally both
            // trees are read again from their starting unit.
            ListQuery_.clear();
            showList(false);
            loadTrees();
        });
    });
    connect(ui_->cmdCancel, &QAbstractButton::clicked, this, [this] {
        m_ok = false;
        reject();
    });
    // This uses clicked, not toggled, because showList() calls setChecked itself; toggled would
    // then start the handler a second time.
    connect(ui_->ChkMany, &QAbstractButton::clicked, this, [this](bool isOn) {
        guarded([&] {
            const TreeNode* node = groupOf(source().SelectedNode());
            // A selected person stands for the group above him. Only in Use::Revoke does a
            // department bring its lower departments into the list, since everybody has to leave
            // the unit.
            if (isOn && node) ListQuery_ = nodeCondition(*node, isTo(Use::Revoke));
            showList(isOn);
        });
    });
    // activated comes only from the user's choice. The setCurrentIndex calls in loadCategories()
    // and chooseCategory() therefore don't lead back here.
    connect(ui_->Combo1, &QComboBox::activated, this, [this] { guarded([&] { chooseCategory(); }); });

    // The keys are kept from the start of the drag because place() later takes the destination
    // from the target's current index, and the selection may no longer show who was dragged. A
    // drag from the left needs no keys, as take() reads the selection there.
    dragging_.begin = [this](const QWidget* from) {
        dragged_ = ui_->to->isAncestorOf(from) ? selectedKeys() : QVector<PersonKey>();
    };
    // No value allows the drop, an empty text refuses it without a reason, and any other text is
    // the reason. The target tree accepts drags from both sides, so that persons already chosen
    // can be placed anew; elsewhere a drag has to cross from one side to the other.
    dragging_.refusal = [this](const QWidget* from, const QWidget* to,
                               const QModelIndex& at) -> std::optional<QString> {
        if (to == ui_->TreeView1) return refusal(at);
        const bool goesOver = ui_->to->isAncestorOf(to) != ui_->to->isAncestorOf(from);
        return goesOver ? std::nullopt : std::optional<QString>("");
    };
    dragging_.drop = [this](QWidget* from, QWidget* to) { guarded([&] { drop(from, to); }); };
    for (PersonTree* tree : {&source(), &target()}) {
        tree->dragging = &dragging_;
        connect(tree->selectionModel(), &QItemSelectionModel::selectionChanged, this, &frmTransfer::enable);
    }
    for (PersonList* list : {ui_->List1, ui_->listdes}) {
        list->dragging = &dragging_;
        connect(list->selectionModel(), &QItemSelectionModel::selectionChanged, this, &frmTransfer::enable);
    }

    // The shortcut works only while the view itself has the focus, so Delete or Enter elsewhere
    // keeps its usual meaning. It goes through click(), which does nothing on a disabled button,
    // so the rules in enable() hold for the keys too.
    const auto key = [this](QWidget* view, Qt::Key key, QAbstractButton* button) {
        auto* shortcut = new QShortcut(key, view);
        shortcut->setContext(Qt::WidgetShortcut);
        connect(shortcut, &QShortcut::activated, button, &QAbstractButton::click);
    };
    for (QWidget* view : {static_cast<QWidget*>(&source()), static_cast<QWidget*>(ui_->List1)})
        for (const Qt::Key each : {Qt::Key_Return, Qt::Key_Enter}) key(view, each, ui_->cmdTake);
    for (QWidget* view : {static_cast<QWidget*>(&target()), static_cast<QWidget*>(ui_->listdes)})
        key(view, Qt::Key_Delete, ui_->cmdTakeBack);
    connect(ui_->List1, &QAbstractItemView::doubleClicked, ui_->cmdTake, &QAbstractButton::click);
    connect(&source(), &QAbstractItemView::doubleClicked, this, [this](const QModelIndex& at) {
        // Only where the right side is a list does a double click choose a person, as no
        // destination is needed there.
        if (toList() && OrganisationTree::node(at)->kind == TreeNode::Person) ui_->cmdTake->click();
    });
}

// Escape and the window's close button arrive here too, so pending moves aren't dropped without a
// question. A mere selection has no changes to lose, hence the count of 0.
void frmTransfer::reject() {
    const int count = isTo(Use::Selection) ? 0 : chosen_.count();
    if (count > 0 &&
        MsgBox(this, {.text = QString("%1 人的变动还没有确认，关闭后将取消。是否关闭？").arg(count),
                      .title = windowTitle(),
                      .icon = Icon::Question,
                      .buttons = Buttons::YesNo,
                      .loses = true}) != Answer::Yes)
        return;
    QDialog::reject();
}

// --- categories ---

void frmTransfer::load() {
    // The order matters: loadCategories() settles viewer_.TypeID, loadTrees() hands the viewer to
    // both trees, and locatePersons() searches the loaded source. If the first one throws, the
    // others don't run.
    guarded([&] {
        loadCategories();
        loadTrees();
        locatePersons();
        source().setFocus();
    });
}

void frmTransfer::loadCategories() {
    ui_->Combo1->clear();
    ui_->Combo2->clear();
    for (const common::Category& each : common::personCategories(*viewer_.Cn, viewer_.rights))
        ui_->Combo1->addItem(each.id + ":" + each.name, each.id);
    // findData gives -1 for a category that isn't offered; the first entry is then taken.
    int chosen = std::max(ui_->Combo1->findData(viewer_.TypeID), 0);
    // The category changes only while nobody is chosen, because the persons in chosen_ were added
    // under the current one. The loop ends at the first category with somebody left: if only the
    // third has any, chosen goes from 0 to 2. If none has, it stays as it was.
    if (isTo(Use::Revoke) && chosen_.count() == 0) {  // where somebody is left
        const std::vector<persons::Remaining> left = remaining();
        const auto isLeft = [&](int i) {
            return std::ranges::any_of(left, [id = ui_->Combo1->itemData(i)](const persons::Remaining& each) {
                return each.category.id == id;
            });
        };
        for (int i = 0; !isLeft(chosen) && i < ui_->Combo1->count(); ++i)
            if (isLeft(i)) chosen = i;
    }
    ui_->Combo1->setCurrentIndex(chosen);
    viewer_.TypeID = ui_->Combo1->currentData().toString();
    // With an empty Combo1 the current data is empty as well, so this also catches a user for whom
    // no category is offered.
    if (viewer_.TypeID.isEmpty()) throw std::runtime_error("没有您可以使用的人员类别。");
    for (int i = 0; i < ui_->Combo1->count(); ++i)
        if (i != ui_->Combo1->currentIndex())
            ui_->Combo2->addItem(ui_->Combo1->itemText(i), ui_->Combo1->itemData(i));
    // Nothing is preselected, so confirm() can insist on a deliberate choice of the new category.
    ui_->Combo2->setCurrentIndex(-1);
}

void frmTransfer::chooseCategory() {
    const QString category = ui_->Combo1->currentData().toString();
    // activated is also emitted when the same entry is picked again; pending moves must survive
    // that.
    if (category == viewer_.TypeID) return;
    // viewer_.TypeID still holds the old category at this point, so a refusal can put the box back
    // to it.
    if (chosen_.count() > 0 && MsgBox(this, {.text = "更换人员类别后，尚未确认的变动将取消。是否更换？",
                                             .title = windowTitle(),
                                             .icon = Icon::Question,
                                             .buttons = Buttons::YesNo,
                                             .loses = true}) != Answer::Yes)
        return ui_->Combo1->setCurrentIndex(ui_->Combo1->findData(viewer_.TypeID));
    // The new category has to be in viewer_ before loadTrees(), which copies viewer_ into the
    // trees and builds the source's condition from it.
    viewer_.TypeID = category;
    chosen_.clear();
    ListQuery_.clear();
    showList(false);
    loadTrees();
}

// In the unit that is revoked.
std::vector<persons::Remaining> frmTransfer::remaining() {
    return start::withProgress("正在查找人员...", this,
                               [this] { return persons::personsIn(*viewer_.Cn, {settings_.CurUnit}); });
}

// --- both sides ---

QString frmTransfer::allowed() const {
    // Callers append " and ..." to this without testing it, so it must not be empty. The rights
    // are added only when they have a clause, which avoids a dangling "and".
    const QString rights = viewer_.rights.clause(viewer_.mainSet());
    return chosen_.others() + (rights.isEmpty() ? QString() : " and " + rights);
}

void frmTransfer::loadTrees() {
    // Without a current unit, the trees open at the unit of the first person handed in.
    const QString start = settings_.CurUnit.isEmpty() && !settings_.persons.isEmpty()
                              ? settings_.persons.first().unit
                              : settings_.CurUnit;
    for (PersonTree* tree : {&source(), &target()}) {
        const bool isSource = tree == &source();
        tree->setViewer(viewer_);
        // Persons of a unit that is revoked may go to units that the user doesn't manage.
        if (!isSource && isTo(Use::Revoke)) tree->rights = common::Rights::everything();
        tree->ShowStation = tree->ShowPeo = true;
        if (isSource) tree->Top = settings_.CurUnit;
        tree->CurrentUnit = start;
        // The source reads its persons under allowed(). The target reads them from the table of
        // chosen_ instead, so it shows the pending moves in their new places and not the staff who
        // work there already.
        tree->PersonCondition = isSource ? allowed() : QString();
        tree->PersonTable = isSource ? QString() : chosen_.table();
    }
    // The trees are loaded only after both have all their settings.
    reload();
    for (PersonTree* tree : {&source(), &target()}) tree->expand(tree->currentIndex());
}

// To be called after chosen_ has gained or lost persons, since both sides depend on it. enable()
// comes last because it looks at the selections, which loading may change.
void frmTransfer::reload() {
    source().LoadTree();
    LoadList();
    if (toList()) {
        ui_->listdes->setPersons(start::finishWithProgress("正在读取人员...", this, [this] {
            PersonList::Persons out;
            for (const Chosen::Person& person : chosen_.persons())
                out.add(person.name, person.move.person, placeName(person.move.person.unit, person.former));
            return out;
        }));
        // For an empty list this is -1, which means no current row.
        ui_->listdes->setCurrentRow(ui_->listdes->count() - 1);
    } else {
        target().LoadTree();
    }
    enable();
}

void frmTransfer::LoadList() {
    const int row = ui_->List1->currentRow();
    // No condition means an empty list. Going on would put empty brackets into the statement.
    if (ListQuery_.isEmpty()) return ui_->List1->setPersons({});
    ui_->List1->setPersons(start::finishWithProgress("正在读取人员...", this, [this] {
        const ado::Turn::Part whole(0, 1);
        const ado::Recordset rows = ado::asPart(0, 0.5, [this] {
            // The columns are read by position below: 0 and 1 form the key, 2 is the name and 3
            // the department, so a change here has to be followed there. The query fills the first
            // half of the progress, naming the rows the second.
            return viewer_.Cn->Execute("select B0110,A0100,A0101,E0122 from " + viewer_.mainSet().name() +
                                       " where " + allowed() + " and (" + ListQuery_ + ") order by ID");
        });
        const ado::Turn::Part naming(0.5, 1);
        ado::Steps steps(rows.RecordCount());
        PersonList::Persons out;
        for (const ado::Row row : rows) {
            steps.next();
            out.add(row.text(2), {row.text(0), row.text(1)}, placeName(row.text(0), row.text(3).trimmed()));
        }
        return out;
    }));
    // Keeps the cursor near its old position after persons have left. From row 9 of 10, with three
    // taken, it lands on 6, the last of the remaining 7; an empty list gives 0.
    ui_->List1->setCurrentRow(std::clamp(row, 0, std::max(ui_->List1->count() - 1, 0)));
}

// ListQuery_ has to be set before a call with true, as the list is loaded from it here. A call
// with false discards it.
void frmTransfer::showList(bool isShown) {
    ui_->ChkMany->setChecked(isShown);
    if (!isShown) ListQuery_.clear();
    LoadList();
    ui_->from->setCurrentWidget(isShown ? static_cast<QWidget*>(ui_->List1) : &source());
    ui_->from->currentWidget()->setFocus();
    enable();
}

void frmTransfer::query() {
    queries::QueryCenter center;
    center.setViewer(viewer_);
    // If the query is cancelled, the former condition and view stay as they are.
    if (!center.ShowCompoundQuery(this)) return;
    ListQuery_ = "B0110+A0100 in (" + center.Condition() + ")";
    showList(true);
}

void frmTransfer::locatePersons() {
    if (settings_.persons.isEmpty()) return;
    // One person is looked up in the tree, where his surroundings can be seen. Several are put
    // into the list and all selected, ready to be taken at once.
    if (settings_.persons.size() == 1) {
        const PersonKey& person = settings_.persons.first();
        if (!source().Locate(person)) MsgBox(this, "不能定位到人!", information);
        return;
    }
    QStringList keys;
    // joined() has to give the same text as B0110+A0100 in the statement, the unit followed by the
    // person's number.
    for (const PersonKey& person : settings_.persons) keys << quoted(person.joined());
    ListQuery_ = "B0110+A0100 in (" + keys.join(',') + ")";
    showList(true);
    ui_->List1->selectAll();
}

void frmTransfer::enable() {
    const int count = chosen_.count();
    const bool isList = ui_->from->currentWidget() == ui_->List1;
    const TreeNode* node = source().SelectedNode();
    ui_->cmdAll->setEnabled(isList);
    // While the list is shown the box stays enabled whatever the tree's selection is, or there
    // would be no way to uncheck it.
    ui_->ChkMany->setEnabled(isList || (node && node->kind != TreeNode::Root));
    const bool hasPersons =
        isList ? ui_->List1->selectionModel()->hasSelection() : node && node->kind != TreeNode::Root;
    // An engaged value blocks the button even if its text is empty, as when no place is selected;
    // the label then falls back to its general advice. With 3 persons chosen, some selected on the
    // left and the root selected on the right, it reads "已选 3 人。请选择部门或岗位！".
    const auto against = toList() ? std::nullopt : refusal(target().currentIndex());
    ui_->cmdTake->setEnabled(hasPersons && !against);
    ui_->cmdTakeBack->setEnabled(!selectedKeys().isEmpty());
    const QString why = hasPersons ? against.value_or("") : "";  // the button can't be pressed
    ui_->labelCount->setText(count > 0 ? QString("已选 %1 人").arg(count) + (why.isEmpty() ? "" : "。" + why)
                             : !why.isEmpty() ? why
                             : toList()       ? "请将左边的人员或部门拖到右边"
                             : isTo(Use::Revoke) ? "撤消或合并之前，请将人员拖到右边的部门或岗位"
                                                 : "请将左边的人员或部门拖到右边的部门或岗位");
}

// --- who is meant, and where he goes ---

QString frmTransfer::nodeCondition(const TreeNode& node, bool withLower) const {
    // withLower matters for departments only: a unit always includes the units below it, by
    // prefix, and posts and persons are matched exactly. The root gives a condition that nobody
    // meets, so the whole organisation can't be taken by one click.
    const QString unit = "B0110=" + quoted(node.unit);
    switch (node.kind) {
        case TreeNode::Unit: return below("B0110", node.code);
        case TreeNode::Department:
            return unit + " and " + (withLower ? below("E0122", node.code) : "E0122=" + quoted(node.code));
        case TreeNode::Post: return unit + " and M9021=" + quoted(node.code);
        case TreeNode::Person: return unit + " and A0100=" + quoted(node.code);
        default: return "1=0";
    }
}

QString frmTransfer::selectedNodes() const {
    QStringList parts;
    // Each part has its own brackets, because it contains "and" and is joined with "or". A person
    // selected together with his unit is still found just once. No selection gives "1=0" and not
    // an empty text, which would break the statement in take().
    for (const QModelIndex& index : source().selectionModel()->selectedIndexes())
        parts << "(" + nodeCondition(*OrganisationTree::node(index), false) + ")";
    return parts.isEmpty() ? "1=0" : parts.join(" or ");
}

QVector<PersonKey> frmTransfer::selectedKeys() const {
    if (toList()) return ui_->listdes->selected();
    QVector<PersonKey> out;
    // In the target tree a person's code holds his former key, as his node hangs under the new
    // place: "0101.0007" gives unit 0101 and person 0007. Other selected nodes are skipped, so a
    // department can't be taken back as a whole.
    for (const QModelIndex& index : target().selectionModel()->selectedIndexes())
        if (const TreeNode* node = OrganisationTree::node(index); node->kind == TreeNode::Person)
            out << PersonKey{node->code.section('.', 0, 0), node->code.section('.', 1)};
    return out;
}

// Also departments that the user may not see.
bool frmTransfer::hasDepartments(const QString& unit) const {
    return std::ranges::any_of(codes_.items("UM"), [&](const common::CodeItem& item) {
        return item.kind == "UM" && item.parent == unit;
    });
}

// Persons belong to departments and posts; in a unit that has none, to itself.
std::optional<QString> frmTransfer::refusal(const QModelIndex& at) const {
    // No value means that persons may go there. An empty text refuses without a reason to show,
    // since no place is selected yet; callers must therefore test the optional and not its text.
    if (!at.isValid()) return "";
    const TreeNode* node = groupOf(OrganisationTree::node(at));
    if (node->kind == TreeNode::Root) return "请选择部门或岗位！";
    if (!node->allowed) return "您对此单位/部门无权限！";
    // The comparison is by prefix, so with 0102 revoked, 010201 is refused as well.
    if (isTo(Use::Revoke) && node->code.startsWith(settings_.CurUnit)) return "请选择其他机构的部门或岗位！";
    if (node->kind == TreeNode::Unit && hasDepartments(node->code)) return "请选择单位下面的部门或岗位！";
    return {};
}

// Expects a node that has passed refusal() and groupOf(). Everything but a unit or department is
// treated as a post, whose parent gives the department, so a root or person node would yield a
// wrong place.
Place frmTransfer::placeOf(const TreeNode& node) const {
    switch (node.kind) {
        case TreeNode::Unit: return {node.code, {}, {}};
        case TreeNode::Department: return {node.unit, node.code, {}};
        default: return {node.unit, node.parent->code, node.code};
    }
}

// --- choosing ---

void frmTransfer::take() {
    Place place;
    if (!toList()) {
        const QModelIndex at = target().currentIndex();
        // Silent, because enable() already shows the reason in the label. The test is still needed
        // here for calls that don't come through the button, such as a drop.
        if (refusal(at)) return;
        place = placeOf(*groupOf(OrganisationTree::node(at)));
        target().expand(at);  // persons of an open unit are read with the tree
    }
    const bool isList = ui_->from->currentWidget() == ui_->List1;
    const QVector<PersonKey> listed = isList ? ui_->List1->selected() : QVector<PersonKey>();
    // The selection is read out before the work starts, and reload() below may change it.
    const QString nodes = isList ? QString() : selectedNodes();
    const PersonKey last = start::withProgress("正在选入人员...", this, [&] {
        int count = 0;
        if (isList) {
            const common::PersonKeys keys(*viewer_.Cn, listed);
            // allowed() is applied again, so that the selection can't bring in anybody outside the
            // user's rights, however it came about.
            count = chosen_.add(viewer_.TypeID, allowed() + " and " + keys.condition(), place);
        } else {
            count = chosen_.add(viewer_.TypeID, allowed() + " and (" + nodes + ")", place);
        }
        // An empty key is the sign that nobody was added.
        return count > 0 ? chosen_.last().key() : PersonKey();
    });
    if (last.isEmpty()) return void(MsgBox(this, "所选的机构中没有可以选入的人员。", windowTitle()));
    reload();
    if (!toList()) target().Locate(last);
}

void frmTransfer::place(const QVector<PersonKey>& keys) {
    // refusal() may return an empty text, which still counts as a refusal here because the
    // optional holds a value.
    if (keys.isEmpty() || refusal(target().currentIndex())) return;
    const Place place = placeOf(*groupOf(OrganisationTree::node(target().currentIndex())));
    chosen_.place(keys, place);
    // Only the target is loaded again: the persons were chosen before and still are, so the left
    // side doesn't change.
    target().LoadTree();
    // The node is found by the new unit together with the former key, joined by a dot in the form
    // that selectedKeys() takes apart.
    target().Locate({place.unit, keys.last().unit + "." + keys.last().person});
}

void frmTransfer::takeBack(const QVector<PersonKey>& keys) {
    if (keys.isEmpty()) return;
    const QStringList names = start::withProgress("正在读取人员...", this, [&] {
        // The keys carry no names, so these are looked up among the pending persons, and the list
        // follows the order of chosen_.
        QSet<QString> wanted;
        for (const PersonKey& key : keys) wanted << key.joined();
        QStringList out;
        for (const Chosen::Person& person : chosen_.persons())
            if (wanted.contains(person.move.person.joined())) out << person.name;
        return out;
    });
    const bool isOne = names.size() == 1;
    if (MsgBox(this, {.text = "不对 " + (isOne ? names.first() : QString("以下人员")) + " 进行变动？",
                      .title = windowTitle(),
                      .icon = Icon::Question,
                      .buttons = Buttons::OkCancel,
                      .names = isOne ? QStringList() : names}) != Answer::Ok)
        return;
    start::withProgress("正在退回人员...", this, [&] { chosen_.remove(keys); });
    reload();
}

void frmTransfer::drop(const QWidget* from, const QWidget* to) {
    // Where the drop lands is tested first: on the left it always means taking back. What remains
    // is a drag from the left, or one within the target tree that changes the place.
    if (ui_->from->isAncestorOf(to))
        takeBack(dragged_);
    else if (ui_->from->isAncestorOf(from))
        take();
    else
        place(dragged_);
}

// --- carrying out ---

QString frmTransfer::placeName(const QString& unit, const QString& code) const {
    const QString name = codes_.description("UM", unit);
    // Somebody who belongs to the unit itself has no code below it, or the unit's own; its name is
    // then given once and not twice.
    return code.isEmpty() || code == unit ? name : name + " " + codes_.description("UM", code);
}

QString frmTransfer::line(const Chosen::Person& person) const {
    const QString former = person.name + "（" + placeName(person.move.person.unit, person.former) + "）";
    // A change of category leaves the place alone, so only the former one is shown.
    return isTo(Use::Category)
               ? former
               : former + " → " + placeName(person.move.DesB0110, person.target().innermost());
}

void frmTransfer::confirm() {
    QVector<Chosen::Person> persons;
    QStringList lines;
    QVector<persons::Moved> done;
    // Declared after the three lists it refers to, so it runs before they are destroyed, on every
    // way out of the method. They must not be used after that.
    const auto finished = qScopeGuard(
        [&] { start::discard(std::tuple(std::move(persons), std::move(lines), std::move(done))); });
    start::withProgress("正在读取人员...", this, [&] {
        persons = ado::asPart(0, 0.7, [this] { return chosen_.persons(); });
        const ado::Turn::Part naming(0.7, 1);
        ado::Steps steps(int(persons.size()));
        for (const Chosen::Person& person : persons) {
            steps.next();
            // lines stays parallel to persons; the retirement window, the question and report()
            // rely on equal indexes.
            lines << line(person);
        }
    });
    // A selection writes nothing to the database: the keys are handed over in selection, and the
    // window closes.
    if (isTo(Use::Selection)) {
        if (persons.isEmpty()) return void(MsgBox(this, "请选择人员！", windowTitle(), Icon::Warning));
        for (const Chosen::Person& person : persons) selection << person.move.person;
        return accept();
    }
    if (isTo(Use::Category) && ui_->Combo2->currentIndex() < 0)
        return void(MsgBox(this, "请选择调转的目的类别！", windowTitle(), Icon::Warning));
    // With a revoked unit an empty choice goes on, so that goOnWithOthers() can find out whether
    // anybody is left there.
    if (persons.isEmpty() && !isTo(Use::Revoke))
        return void(MsgBox(this, "请选择变动人员！", windowTitle(), Icon::Warning));
    QStringList moved;
    QVector<QDate> retired;
    // retired stays empty for other categories, and the later steps take that as "no retirements".
    // Otherwise it has one date for each entry of persons.
    if (isTo(Use::Category) && ui_->Combo2->currentData() == persons::retiredCategory) {
        dlgRetirement dialog(lines, this);
        if (dialog.exec() != Accepted) return;
        retired = dialog.dates();
    }
    if (!persons.isEmpty()) {
        QString text = "是否确认进行这个转换操作？";
        if (isTo(Use::Category)) text += "\n" + categoryChange();
        const QString later = retired.isEmpty() ? QString() : laterWages(persons, retired);
        text += later;
        if (MsgBox(this, {.text = text,
                          .title = windowTitle(),
                          .icon = Icon::Question,
                          .buttons = Buttons::OkCancel,
                          .loses = !later.isEmpty(),
                          .names = lines}) != Answer::Ok)
            return;
        const std::optional<TraPerson::Settle> settle = settlement();
        // No value means that the user cancelled. An empty function is a valid answer: go on
        // without settling anything.
        if (!settle) return;
        try {
            done = DoTransfer(persons, *settle, retired);
        } catch (const persons::NotFiled& failure) {
            // After a failed filing the user may still move the persons. The second run gets an
            // empty Settle, so it doesn't try the filing again.
            if (MsgBox(this,
                       QString("工资业务数据导入失败，是否继续做%1变动？\n%2")
                           .arg(isTo(Use::Category) ? "类别" : "机构", QString::fromUtf8(failure.what())),
                       windowTitle(), Icon::Information, Buttons::OkCancel) != Answer::Ok)
                return;
            done = DoTransfer(persons, {}, retired);
        }
        moved = report(persons, lines, done);
    }
    // Set once a run is over, even if some were refused. Those are still in chosen_, which keeps
    // the window open below except when a unit is revoked.
    m_ok = true;
    if (isTo(Use::Revoke))
        goOnWithOthers(moved);
    else if (chosen_.count() == 0)
        accept();
}

// A revoked unit may have persons in other categories, too.
void frmTransfer::goOnWithOthers(const QStringList& moved) {
    QStringList left;
    for (const persons::Remaining& each : remaining())
        left << QString("%1（%2人）").arg(each.category.name).arg(each.count);
    if (left.isEmpty()) {
        // report() says nothing when a revoked unit is cleared without refusals, so the success is
        // told here.
        MsgBox(this, {.text = "转换成功！", .title = windowTitle(), .names = moved});
        return accept();
    }
    if (MsgBox(this,
               QString("%1人已经变动。\n").arg(moved.size()) + "在以下类别中有尚未处理的人员：\n" +
                   left.join('\n') + "\n\n继续吗?",
               windowTitle(), Icon::Warning, Buttons::OkCancel) != Answer::Ok)
        return accept();
    // Loading the categories again moves on to one that still has persons, provided that no
    // refused ones are left in chosen_.
    loadCategories();
    loadTrees();
}

// January's rise, for example, when somebody retired at the end of the year before.
QString frmTransfer::laterWages(const QVector<Chosen::Person>& persons, const QVector<QDate>& retired) {
    const QStringList found = start::withProgress("正在核对工资...", this, [&] {
        QVector<persons::Retirement> retirements;
        // retired and persons are paired by index, as dlgRetirement returned the dates in the
        // order of the lines.
        for (qsizetype i = 0; i < retired.size(); ++i)
            retirements << persons::Retirement{persons[i].move.person, retired[i]};
        return persons::laterWages(*viewer_.Cn, viewer_.TypeID, retirements);
    });
    if (found.isEmpty()) return {};
    constexpr int named = 10;
    // The total is added only when names are cut off: 12 found gives ten names and "等12人", while
    // exactly ten are simply listed.
    return "\n\n以下人员的现工资从离退休以后才开始，请先核对：" + found.mid(0, named).join("、") +
           (found.size() > named ? QString("等%1人").arg(found.size()) : QString()) + "。";
}

// What the officer should know before persons go into another category.
QString frmTransfer::categoryChange() {
    // The entries read "id:name". section takes all that follows the first colon, so a name with a
    // colon of its own stays whole.
    const QString target = ui_->Combo2->currentText().section(':', 1),
                  former = ui_->Combo1->currentText().section(':', 1);
    // Checked means delete, contrary to what the name of the box suggests. DoTransfer() reads it
    // the same way.
    const bool isDeleted = ui_->ChkReserve->isChecked();
    const QString out =
        QString("以下人员转为“%1”，%2原类别“%3”中的记录。").arg(target, isDeleted ? "删除" : "保留", former);
    if (!isDeleted) return out;
    // Only a deletion calls for this search; if the old records are retained, the method has
    // already returned.
    const QStringList kept = start::withProgress(
        "正在查找要保存的内容...", this, [this, category = ui_->Combo2->currentData().toString()] {
            const common::PersonKeys persons(*viewer_.Cn, chosen_.keyQuery());
            QStringList sets;
            for (const auto& [set, rows] :
                 common::KeptRows(*viewer_.Cn, viewer_.TypeID, category).of(persons))
                sets << QString("%1（%2条）").arg(set).arg(rows);
            return sets;
        });
    if (kept.isEmpty()) return out;
    return out +
           QString("\n“%1”没有以下指标集，或者缺少其中一些指标。这些内容将为他们保存，转回“%2”时恢复：\n%3。")
               .arg(target, former, kept.join("、"));
}

// Before they leave, what waits for them in the buffers may be settled. Within their category it goes along
// else; another one knows no such business, so there it is settled or given up. Nothing: the user cancelled.
std::optional<TraPerson::Settle> frmTransfer::settlement() {
    if (isTo(Use::Revoke) || (isTo(Use::Places) && !settings_.offersFiling)) return TraPerson::Settle();
    // Shared, because the returned function uses it long after this method has ended, when the
    // persons are being moved.
    const auto filing = std::make_shared<persons::clsSalaryRecordToDb>(*viewer_.Cn, viewer_.TypeID);
    QStringList orders;
    const QStringList names = start::withProgress("正在查找工资业务...", this, [&] {
        const common::PersonKeys persons(*viewer_.Cn, chosen_.keyQuery());
        if (isTo(Use::Category)) orders = filing->openOrders(persons);
        return isTo(Use::Category) ? filing->namesWithOpenOrders(persons) : filing->namesToSettle(persons);
    });
    if (names.isEmpty()) return TraPerson::Settle();
    if (isTo(Use::Category)) {
        const Answer answer =
            MsgBox(this, {.text = "以下人员有未入库的工资业务，不能带到其他类别：\n" + orders.join("\n") +
                                  "\n按“确定”将这些业务入库；按“放弃业务”则删除这些业务，不再保留。",
                          .title = windowTitle(),
                          .icon = Icon::Question,
                          .buttons = Buttons::OkCancel,
                          .loses = true,
                          .names = names,
                          .other = "放弃业务(&G)"});
        // Here cancelling stops the whole transfer, as the business can't follow into another
        // category. OK falls through to the filing at the end.
        if (answer == Answer::Cancel) return {};
        if (answer == Answer::Other)
            return [filing](const common::PersonKeys& leaving) { filing->giveUp(leaving); };
    } else if (MsgBox(this,
                      {.text = "有已经做工资业务的人员，是否需要将工资业务入库？\n\n"
                               "按“确定”，工资不经审批就生效；按“取消”，业务随人员转到新单位，以后再上报。",
                       .title = information,
                       .icon = Icon::Question,
                       .buttons = Buttons::OkCancel,
                       .loses = true,
                       .names = names}) != Answer::Ok) {
        // Unlike above, this answer doesn't cancel anything: the transfer goes on with an empty
        // function, and the business goes along to the new unit.
        return TraPerson::Settle();
    }
    return [filing](const common::PersonKeys& leaving) { filing->toStandard(leaving); };
}

// All that can go, or after a stop nobody.
QVector<persons::Moved> frmTransfer::DoTransfer(const QVector<Chosen::Person>& persons,
                                                const TraPerson::Settle& settle,
                                                const QVector<QDate>& retired) {
    // The result is read by index against persons, here and in report(), so the order of the
    // persons has to be kept throughout.
    start::dlgProgress progress("正在变动人员...", this);
    ui_->ProgressBar1->setValue(0);
    ui_->ProgressBar1->show();
    // A guard, because the run may be left by an exception such as NotFiled, after which the
    // window stays in use.
    const auto hide = qScopeGuard([this] { ui_->ProgressBar1->hide(); });
    connect(&progress, &start::dlgProgress::advanced, ui_->ProgressBar1, &QProgressBar::setValue);
    TraPerson mover(*viewer_.Cn, viewer_.TypeID, settle);
    const QString category = ui_->Combo2->currentData().toString();
    const auto former = ui_->ChkReserve->isChecked() ? TraPerson::Delete : TraPerson::Retain;
    QVector<persons::Moved> moved;
    progress.run([&] {
        QVector<persons::Move> moves;
        QVector<PersonKey> keys;
        for (const Chosen::Person& person : persons) {
            moves << person.move;
            keys << person.move.person;
        }
        // Moves and retirement dates share one transaction. An exception in between skips the
        // commit, so no one is left moved without his date.
        ado::Transaction transaction(*viewer_.Cn);
        {
            const ado::Turn::Part moving(0, 0.9);
            // A change of category uses only the keys; the places in moves count for the other
            // uses.
            moved = isTo(Use::Category) ? mover.TransferTo(category, keys, former) : mover.Transfer(moves);
        }
        QVector<persons::Retirement> retirements;
        // Somebody who was refused stays in his category and must get no retirement date. With an
        // empty retired the loop doesn't run.
        for (qsizetype i = 0; i < retired.size(); ++i)
            if (moved[i].refusal.isEmpty()) retirements << persons::Retirement{keys[i], retired[i]};
        persons::noteRetirements(*viewer_.Cn, retirements);
        ado::asPart(0.9, 1, [&] { transaction.commit(); });
    });
    return moved;
}

// Who was moved leaves the window; the others stay, with the reason told. Answers the former.
QStringList frmTransfer::report(const QVector<Chosen::Person>& persons, const QStringList& lines,
                                const QVector<persons::Moved>& moved) {
    QStringList there, refused;
    start::finishWithProgress("正在刷新...", this, [&] {
        QVector<PersonKey> done;
        for (qsizetype i = 0; i < persons.size(); ++i) {
            if (const QString& refusal = moved[i].refusal; !refusal.isEmpty()) {
                refused << persons[i].name + "没有变动：" + refusal;
                continue;
            }
            // Only those without a refusal are gathered for removal, so the others can be
            // corrected and confirmed again without being chosen anew.
            done << moved[i].person;
            there << lines[i];
        }
        chosen_.remove(done);
    });
    // Loaded before the messages, so that the window behind them already shows the new state.
    reload();
    if (refused.isEmpty() && !isTo(Use::Revoke))
        MsgBox(this, {.text = "转换完毕！", .title = windowTitle(), .names = there});
    else if (!refused.isEmpty())
        MsgBox(this, {.text = QString("%1人已经变动，%2人没有变动。").arg(there.size()).arg(refused.size()),
                      .title = windowTitle(),
                      .icon = Icon::Warning,
                      .names = refused + there});
    // goOnWithOthers() needs these lines for its own message.
    return there;
}

}  // namespace transfer
