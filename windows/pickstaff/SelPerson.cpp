/*
 * Shows the persons of the selection in one of two views, a list or a tree, and lets the host
 * fill, narrow, tick and commit them. The selection keeps the choice in the database; loaded_
 * names the views that were read and still agree with it. Methods that change persons or ticks
 * there either mend a view in place or take it out of loaded_, and LoadPersons reads a view again
 * when it is not in there. The current person is asked of the view in front before that changes,
 * and is then looked up in the next one.
 */
#include "pickstaff/SelPerson.h"

#include <QStackedLayout>
#include <algorithm>
#include <cmath>

#include "cards/PersonInfoViewer.h"
#include "desktop/Messages.h"
#include "pickstaff/PersonList.h"
#include "pickstaff/Selection.h"
#include "pickstaff/frmCondition.h"
#include "pickstaff/frmDepartment.h"
#include "pickstaff/frmManure.h"
#include "pickstaff/frmScheme.h"
#include "start/dlgProgress.h"
#include "tree/VQXAddTree.h"

namespace pickstaff {

namespace {

constexpr auto title = "信息提示", choosing = "正在选择人员...";

// Rows, from 0, that a text of places names: "3" the first three, "0.5" a share, "2..5", "@3,@5".
QVector<int> rowsOf(QString places, int total) {
    places.remove(' ');
    QVector<int> out;
    const auto add = [&](int place) {
        if (place >= 1 && place <= total) out << place - 1;
    };
    bool isNumber = false;
    const double number = places.toDouble(&isNumber);
    if (isNumber) {
        // A number up to 1 is a share of the list: "0.5" of seven rows is 3.5, rounded to the even
        // 4, and "1" is the whole list. Above 1 it is a count.
        const int count = int(std::nearbyint(number > 1 ? number : std::max(0.0, number) * total));
        for (int place = 1; place <= std::min(count, total); ++place) add(place);
    } else if (places.contains("..")) {
        // Either end may come first: "5..2" gives the rows 1 to 4, as "2..5" does, and what lies
        // beyond the list is cut off.
        const int from = places.section("..", 0, 0).toInt(), to = places.section("..", 1, 1).toInt();
        for (int place = std::max(1, std::min(from, to)); place <= std::min(total, std::max(from, to));
             ++place)
            add(place);
    } else if (places.contains('@')) {
        for (const QString& place : places.remove('@').split(',', Qt::SkipEmptyParts)) add(place.toInt());
    }
    return out;
}

}  // namespace

SelPerson::SelPerson(QWidget* parent)
    : QWidget(parent),
      selection_(std::make_unique<Selection>(*this)),
      lvwPerson_(new PersonList),
      AddTree1_(new tree::VQXAddTree),
      views_(new QStackedLayout(this)) {
    lvwPerson_->setObjectName("lvwPerson");
    lvwPerson_->setSelection(*selection_);
    AddTree1_->setObjectName("AddTree1");
    // showView uses ListStyle as the index, so these two must be added in the order of its values.
    views_->addWidget(lvwPerson_);
    views_->addWidget(AddTree1_);
    const auto click = [this] { emit Click(CurrentB0110(), CurrentA0100(), currentKey()); };
    const auto doubleClick = [this] { emit DblClick(CurrentB0110(), CurrentA0100(), currentKey()); };
    connect(lvwPerson_, &PersonList::picked, this, click);
    connect(AddTree1_, &tree::VQXAddTree::NodeSelected, this, click);
    connect(lvwPerson_, &QTreeView::doubleClicked, this, doubleClick);
    connect(AddTree1_, &QTreeView::doubleClicked, this, doubleClick);
    connect(lvwPerson_->persons(), &PersonListModel::checkedByUser, this, &SelPerson::personChecked);
    connect(AddTree1_, &tree::VQXAddTree::NodeCheck, this, &SelPerson::nodeChecked);
}

// The lists measure their columns once more when the widget closes, and ask the selection for the texts.
SelPerson::~SelPerson() {
    // Members are destroyed before QWidget deletes the children, so a model still attached would
    // ask a selection that is gone.
    for (PersonList* list : findChildren<PersonList*>()) list->setModel(nullptr);
}

// Runs a step on the host's database; a failure is shown.
bool SelPerson::attempt(const std::function<void()>& step) {
    const desktop::BusyPointer busy;
    try {
        step();
        return true;
    } catch (const ado::Error& error) {
        desktop::MsgBox(
            this, "错误号：" + QString::number(error.number()) + "\r\n错误描述：" + desktop::wordsOf(error),
            "选择人员");
    } catch (const std::exception& error) {
        desktop::MsgBox(this, desktop::wordsOf(error), title);
    }
    return false;
}

// Writes checks that the present view shows; the other one is read anew when it comes to the front.
bool SelPerson::write(const std::function<void()>& checks) {
    if (!attempt([&] { start::withProgress(choosing, this, checks); })) return false;
    // Keeps the present view if it had been read, and adds nothing if it had not.
    loaded_.intersect({ListStyle});
    return true;
}

bool SelPerson::fillTable(const QString& strConditon, const QString& FilterConditon) {
    emit LoadStatus(3);
    const bool filled = attempt(
        [&] { start::withProgress(choosing, this, [&] { selection_->fill(strConditon, FilterConditon); }); });
    if (filled) {
        // Neither view matches the new rows now; LoadPersons or refreshPerson reads them.
        loaded_.clear();
        tellCounts();
    }
    // Sent after a failure too, so that a host waiting for 100 gets it.
    emit LoadStatus(100);
    return filled;
}

void SelPerson::filterTmpTbl(const QString& FilterConditon) {
    if (!attempt([&] { start::withProgress(choosing, this, [&] { selection_->filter(FilterConditon); }); }))
        return;
    loaded_.clear();
    tellCounts();
}

void SelPerson::destroyTbl() {
    attempt([&] { start::finishWithProgress("正在关闭...", this, [&] { selection_->drop(); }); });
}

void SelPerson::tell(int chosen) {
    emit TotalPickstaff(chosen);
    emit TotalCheckedPerson(chosen);
}

void SelPerson::tellCounts() {
    attempt([&] { tell(selection_->chosenCount()); });
}

void SelPerson::LoadPersons(bool blnFilter) {
    if (Cn && !loaded_.contains(ListStyle)) return refreshPerson(blnFilter);
    showView(currentPerson());
    emit LoadStatus(100);
}

void SelPerson::refreshPerson(bool blnFilter) {
    // Asked first, since reading resets the view and showView may put another in front.
    const common::PersonKey current = currentPerson();
    const auto read = [&] {
        selection_->prepare();
        if (ListStyle == spTree) return loadTree();
        loadList(blnFilter);
        return true;
    };
    // Out before reading, so that a failure or a tree that was not loaded leaves the view marked
    // as unread, and the next LoadPersons tries again.
    loaded_.remove(ListStyle);
    bool isRead = false;
    if (Cn && attempt([&] { isRead = read(); }) && isRead) loaded_ << ListStyle;
    showView(current);
    emit LoadStatus(100);
}

// Whichever view comes to the front shows the same person.
void SelPerson::showView(const common::PersonKey& current) {
    views_->setCurrentIndex(ListStyle);
    if (current.isEmpty()) return;
    if (ListStyle == splist)
        lvwPerson_->setCurrent(current);
    else
        AddTree1_->Locate(current);
}

// Mostly it shows what was just written, so there is nothing to stop.
void SelPerson::loadList(bool chosenOnly) {
    // Columns and check boxes come before the persons: setCheckable sends no signal of its own,
    // and the reset in setPersons is what makes the view draw anew.
    lvwPerson_->persons()->setColumns(selection_->schemeFields());
    lvwPerson_->persons()->setCheckable(IsHaveCheck);
    lvwPerson_->persons()->setPersons(start::finishWithProgress("正在读取人员...", this, [&] {
        return Listed(chosenOnly ? selection_->chosen() : selection_->all());
    }));
    lvwPerson_->setSortable(ColumnOrder);
}

bool SelPerson::loadTree() {
    tree::TreeSettings& tree = *AddTree1_;
    tree.setViewer(*this);
    tree.PersonTable = TblTemp;
    tree.PersonCondition = selection_->allowedWhere();
    tree.ShowPeo = ShowPeo;
    tree.ShowUM = ShowUM;
    tree.ShowStation = ShowStation;
    tree.IsHaveCheck = IsHaveCheck;
    tree.IsChecked = IsChecked;
    tree.CurrentUnit = NotAutoCurrDpt ? QString() : selection_->workingUnit();
    if (!RootName.isEmpty()) tree.RootName = RootName;
    return AddTree1_->LoadTree();
}

SelPerson::Outcome SelPerson::pickstaffMode(SelectType mode) {
    if (!Cn) {
        desktop::MsgBox(this, "没有使用此功能模块的权限！", title);
        return Refused;
    }
    if (!attempt([&] { selection_->prepare(); })) return Refused;
    std::unique_ptr<ChoiceDialog> dialog;
    if (mode == ConditionSelect) dialog = std::make_unique<frmCondition>(*selection_, this);
    if (mode == DepartMentSelect) dialog = std::make_unique<frmDepartment>(*selection_, this);
    if (mode == ManureSelect) dialog = std::make_unique<frmManure>(*selection_, this);
    if (!dialog->load(currentPerson())) return Refused;
    if (mode == ConditionSelect) static_cast<frmCondition&>(*dialog).ask();
    dialog->exec();
    if (dialog->ChangeFlag()) {
        // The dialog has written the choice, so both views are out of date. The present one is
        // read now and then moves to the person who was current in the dialog, not to the one from
        // before.
        loaded_.clear();
        refreshPerson();
        showView(dialog->current());
    }
    tellCounts();
    return dialog->ChangeFlag() ? Changed : Unchanged;
}

bool SelPerson::commitPickstaff() {
    // A view that was not read, or is out of date, does not show the choice, so nothing is taken
    // from it.
    if (!loaded_.contains(ListStyle)) return false;
    if (!IsHaveCheck) return true;  // the table's rows are the choice
    // Both sets are collected in the capture, before the work starts, so that it reads no widget.
    const bool written = write([&, shown = shownPersons(false), checked = shownPersons(true)] {
        selection_->storeChecks(shown, checked);
    });
    if (written) tellCounts();
    return written;
}

// --- checks ---

Keys SelPerson::shownPersons(bool checkedOnly) const {
    if (views_->currentWidget() == lvwPerson_) return lvwPerson_->persons()->keys(checkedOnly);
    const tree::OrganisationTree& tree = AddTree1_->nodes();
    // The node "UN" must exist, so the tree has to be loaded; commitPickstaff makes sure of it
    // through loaded_.
    return tree.personsBelow(*tree.node(tree.find("UN")), checkedOnly);
}

int SelPerson::checkedCount() const {
    if (views_->currentWidget() != lvwPerson_) return AddTree1_->nodes().checkedPersons();
    return int(std::ranges::count(lvwPerson_->persons()->persons(), true, &Person::checked));
}

void SelPerson::personChecked(int row) {
    PersonListModel& list = *lvwPerson_->persons();
    // A copy with the tick already in its new state; the row itself may be set back below.
    const Person person = list.persons()[row];
    const int limit = selection_->PersonLimit();
    // A limit of 0 means none. With 20, the tick that makes 21 is taken back at once, before
    // anything is written or told.
    if (person.checked && limit > 0 && checkedCount() > limit) {
        list.setChecked(row, false);
        desktop::MsgBox(this, limitMessage(limit), title);
        return;
    }
    // Without AutoUpdateChecked the tick waits for commitPickstaff. If writing fails, the row goes
    // back to what it was.
    if (AutoUpdateChecked && !write([&] { selection_->setChecked({person.key}, person.checked); }))
        return list.setChecked(row, !person.checked);
    emit NodeCheck(person.key.unit, person.key.person, listKey(person.key),
                   "Select B0110+A0100 From " + TblTemp + " Where Checked='1'");
    tell(checkedCount());
}

void SelPerson::nodeChecked(const tree::TreeNode* node) {
    const bool isChecked = node->check == Qt::Checked;
    const tree::OrganisationTree& nodes = AddTree1_->nodes();
    const QStringList units = nodes.unitsBelow(*node);
    // Persons are needed only when unitsBelow gives no unit; they are collected here, before the
    // work starts.
    const auto check = [&, persons = units.isEmpty() ? nodes.personsBelow(*node) : Keys()] {
        if (!units.isEmpty())
            selection_->setUnitsChecked(units, isChecked);  // many times faster than by name
        else
            selection_->setChecked(persons, isChecked);
    };
    // A tick here can reach many nodes, so after a failure the tree is read again instead of being
    // set back node by node.
    if (AutoUpdateChecked && !write(check)) return void(AddTree1_->LoadTree());
    emit NodeCheck(CurrentB0110(), CurrentA0100(), node->key(), {});
    tell(checkedCount());
}

void SelPerson::setItemCheck(const QString& strIndexes, bool ItemCheck, bool Append) {
    PersonListModel& list = *lvwPerson_->persons();
    if (strIndexes.trimmed().isEmpty() || list.rowCount() == 0) return;
    Keys keys;
    const QVector<int> rows = rowsOf(strIndexes, list.rowCount());
    for (const int row : rows) keys << list.persons()[row].key;
    const bool written = attempt([&] {
        start::withProgress(choosing, this, [&] {
            ado::Transaction transaction(*Cn, selection_->writes());
            // Without Append the rest of the persons get the opposite: "2..5" to be ticked unticks
            // all and then ticks four. One commit covers both steps.
            if (!Append) selection_->setAllChecked(!ItemCheck);
            selection_->setChecked(keys, ItemCheck);
            transaction.commit();
        });
    });
    if (!written) return;
    // Only the list is mended below, so the tree must be read again.
    loaded_.remove(spTree);
    if (!Append) list.setAllChecked(!ItemCheck);
    for (const int row : rows) list.setChecked(row, ItemCheck);
    tellCounts();
}

void SelPerson::RemoveListItem(const QString& key) {
    common::PersonKey person = keyOf(key);
    // A second form of the key: "P01.0005" is unit "01" and person "0005".
    if (key.startsWith('P')) person = {key.mid(1).section('.', 0, 0), key.section('.', 1)};
    if (person.isEmpty() || !attempt([&] { selection_->remove(person); })) return;
    if (const int row = lvwPerson_->persons()->rowOf(person); row >= 0) lvwPerson_->persons()->take({row});
    if (loaded_.contains(spTree)) AddTree1_->RemoveNode(person);
    tellCounts();
}

// --- the current person ---

common::PersonKey SelPerson::currentPerson() const {
    // The view in front decides and not ListStyle, which may already name the view that showView
    // is about to bring up.
    if (views_->currentWidget() == lvwPerson_) return lvwPerson_->current();
    return {AddTree1_->CurrentB0110(), AddTree1_->CurrentA0100()};
}

QString SelPerson::currentKey() const {
    return views_->currentWidget() == lvwPerson_ ? listKey(lvwPerson_->current()) : getTreeKey();
}

QString SelPerson::getTreeKey() const {
    const tree::TreeNode* node = AddTree1_->SelectedNode();
    return node ? node->key() : QString();
}

QString SelPerson::CurrentB0110() const {
    return currentPerson().unit;
}
QString SelPerson::CurrentA0100() const {
    return currentPerson().person;
}
common::PersonKey SelPerson::SelectItem() const {
    return currentPerson();
}

QString SelPerson::CurrentUnitType(const QString& key) {
    // A dot marks a person: "P01.0005" gives an empty text, "UN01" gives "UN".
    return key.contains('.') ? QString() : key.left(2);
}

void SelPerson::FirstPeop() {
    if (ShowPeo && ListStyle == spTree) AddTree1_->FirstPeop();
}

void SelPerson::NextPeop() {
    if (ShowPeo && ListStyle == spTree) AddTree1_->NextPeop();
}

int SelPerson::ToTalPerson() const {
    // The list answers from its rows; for the tree the selection is counted, and a failure gives 0
    // without a message.
    if (ListStyle == splist) return lvwPerson_->persons()->rowCount();
    try {
        return selection_->count();
    } catch (const std::exception&) {
        return 0;  // no table yet
    }
}

void SelPerson::find() {
    ListStyle == splist ? lvwPerson_->openFind() : AddTree1_->FindNode();
}

void SelPerson::designScheme() {
    if (Cn) (new frmScheme(*Cn, TypeID, rights, this))->show();
}

void SelPerson::showPersonData() {
    const common::PersonKey person = currentPerson();
    if (!Cn || person.isEmpty()) return;
    cards::PersonInfoViewer(this).ShowDetails(*this, person);
}

}  // namespace pickstaff
