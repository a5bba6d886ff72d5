/*
 * Holds persons in a table model and shows them in a view that can tick, sort, search and hand
 * them on to another list. The model keeps the persons in their order and beside them a set of
 * their keys, which answers whether somebody is listed; both must change together. A reset of the
 * model makes the first row current, so sorting notes the person's key before and looks him up
 * again afterwards. Ticks of the user are announced by checkedByUser, those set by the program are
 * not.
 */
#include "pickstaff/PersonList.h"

#include <QCollator>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLocale>
#include <QMenu>
#include <QMetaMethod>
#include <QScopeGuard>
#include <algorithm>

#include "desktop/Messages.h"
#include "pickstaff/frmFind.h"
#include "start/Background.h"
#include "start/Icons.h"

namespace pickstaff {

namespace {

const QString keyMark = "pKey";
// The first four stand in the order of the captions in setColumns; a column from FirstOfScheme on,
// less 4, is a place in Person::more.
enum Column { Name, Unit, Department, Sex, FirstOfScheme };

QIcon personIcon(const QString& sex) {
    return start::icon(sex == "1" ? "male" : sex == "2" ? "female" : "person");
}

// Blanks and case do not count in a search: "Li Ming" and "liming" both become "LIMING".
QString plainName(const QString& name) {
    return QString(name).remove(' ').toUpper();
}

}  // namespace

// Unit "01" and person "0005" give "01pKey0005"; an empty key gives an empty text, which keyOf
// turns back into an empty key.
QString listKey(const common::PersonKey& key) {
    return key.isEmpty() ? QString() : key.unit + keyMark + key.person;
}

common::PersonKey keyOf(const QString& listKey) {
    const qsizetype mark = listKey.indexOf(keyMark);
    return mark < 0 ? common::PersonKey{}
                    : common::PersonKey{listKey.left(mark), listKey.mid(mark + keyMark.size())};
}

Listed::Listed(Persons all) : persons(std::move(all)) {
    keys.reserve(persons.size());
    for (const Person& person : std::as_const(persons)) keys.insert({person.key.unit, person.key.person});
}

// --- model ---

PersonListModel::PersonListModel(const Selection& selection, QObject* parent)
    : QAbstractTableModel(parent), selection_(selection) {
    setColumns({});
}

PersonListModel::~PersonListModel() {
    start::discard(std::move(listed_));
}

void PersonListModel::setColumns(const QVector<common::Field>& scheme) {
    const Settings& settings = selection_.settings();
    const auto caption = [](const QString& given, const char* usual) {
        return given.isEmpty() ? QString(usual) : given;
    };
    QStringList columns{"姓名", caption(settings.B0110Name, "单位名称"), caption(settings.E0122Name, "部门"),
                        "性别"};
    for (const common::Field& field : scheme) columns << field.caption;
    if (!settings.Notes.isEmpty()) columns << settings.NotesName;
    if (columns == columns_) return;  // a long list takes a moment to be laid out
    beginResetModel();
    columns_ = std::move(columns);
    endResetModel();
}

int PersonListModel::rowOf(const common::PersonKey& key) const {
    const auto found = std::ranges::find(persons(), key, &Person::key);
    return found == persons().end() ? -1 : int(found - persons().begin());
}

void PersonListModel::setPersons(Listed persons) {
    beginResetModel();
    // The old list goes out in the parameter and is given away after the reset has ended, when
    // views already ask for the new rows.
    std::swap(listed_, persons);
    endResetModel();
    start::discard(std::move(persons));
}

void PersonListModel::add(Listed more) {
    // The reset also makes the first person current, which inserted rows would not do.
    if (persons().isEmpty()) return setPersons(std::move(more));
    more.persons.removeIf([this](const Person& person) { return holds(person.key); });
    if (more.persons.isEmpty()) return;
    beginInsertRows({}, rowCount(), rowCount() + int(more.persons.size()) - 1);
    listed_.keys.unite(more.keys);
    listed_.persons.append(std::move(more.persons));
    endInsertRows();
}

// The other rows stay where they are, and so does the current one.
Listed PersonListModel::take(QVector<int> rows) {
    // As many rows as the list has means all of them, so a row must not be named twice.
    if (rows.size() == rowCount()) {
        beginResetModel();
        // The guard ends the reset after the list has been emptied for the return value.
        const auto ended = qScopeGuard([this] { endResetModel(); });
        return std::exchange(listed_, {});
    }
    std::ranges::sort(rows);
    Persons out;
    out.reserve(rows.size());
    for (const int row : rows) out << std::move(listed_.persons[row]);
    // Runs of neighbouring rows go from the end, so that the numbers before them stay right: of 2,
    // 3, 4 and 7, first 7 goes, then 2 to 4 in one piece.
    for (qsizetype last = rows.size(); last > 0;) {
        qsizetype first = last - 1;
        while (first > 0 && rows[first - 1] == rows[first] - 1) --first;
        beginRemoveRows({}, rows[first], rows[last - 1]);
        listed_.persons.remove(rows[first], last - first);
        endRemoveRows();
        last = first;
    }
    Listed taken(std::move(out));
    listed_.keys.subtract(taken.keys);
    return taken;
}

void PersonListModel::setChecked(int row, bool checked) {
    listed_.persons[row].checked = checked;
    emit dataChanged(index(row, 0), index(row, 0), {Qt::CheckStateRole});
}

void PersonListModel::setAllChecked(bool checked) {
    for (Person& person : listed_.persons) person.checked = checked;
    // One signal covers the whole name column; an empty list has no row to name in it.
    if (!persons().isEmpty()) emit dataChanged(index(0, 0), index(rowCount() - 1, 0), {Qt::CheckStateRole});
}

QString PersonListModel::text(const Person& person, int column) const {
    switch (column) {
        case Name: return person.name;
        case Unit: return selection_.GetCodeName("UN", person.key.unit);
        case Department: return selection_.GetCodeName("UM", person.department);
        case Sex: return person.sex.isEmpty() ? "未说明" : selection_.GetCodeName("AX", person.sex);
        default: return person.more.value(column - FirstOfScheme);
    }
}

QVariant PersonListModel::data(const QModelIndex& index, int role) const {
    if (!index.isValid()) return {};  // Ctrl+C where nothing is current
    const Person& person = persons()[index.row()];
    if (role == Qt::DisplayRole || role == Qt::ToolTipRole) return text(person, index.column());
    if (index.column() != Name) return {};
    if (role == Qt::DecorationRole) return personIcon(person.sex);
    if (role == Qt::CheckStateRole && checkable_) return person.checked ? Qt::Checked : Qt::Unchecked;
    return {};
}

QVariant PersonListModel::headerData(int section, Qt::Orientation orientation, int role) const {
    if (orientation != Qt::Horizontal || role != Qt::DisplayRole) return {};
    return columns_[section];
}

Qt::ItemFlags PersonListModel::flags(const QModelIndex& index) const {
    Qt::ItemFlags flags = QAbstractTableModel::flags(index);
    if (checkable_ && index.column() == Name) flags |= Qt::ItemIsUserCheckable;
    return flags;
}

bool PersonListModel::setData(const QModelIndex& index, const QVariant& value, int role) {
    if (role != Qt::CheckStateRole || !checkable_) return false;
    // The signal comes after the tick is set, so that its receiver finds the new state and can
    // take it back with setChecked without being called again.
    setChecked(index.row(), value.toInt() == Qt::Checked);
    emit checkedByUser(index.row());
    return true;
}

void PersonListModel::sortByName(Qt::SortOrder order) {
    const QCollator collator(QLocale(QLocale::Chinese));
    beginResetModel();
    // Persons of the same name keep their order among themselves in both directions, since equal
    // names compare as false either way.
    std::ranges::stable_sort(listed_.persons, [&](const Person& a, const Person& b) {
        const int difference = collator.compare(a.name, b.name);
        return order == Qt::AscendingOrder ? difference < 0 : difference > 0;
    });
    endResetModel();
}

// --- view ---

PersonList::PersonList(QWidget* parent) : QTreeView(parent) {
    setRootIsDecorated(false);
    setUniformRowHeights(true);
    setAllColumnsShowFocus(true);
    setSelectionMode(ExtendedSelection);
    setContextMenuPolicy(Qt::CustomContextMenu);
    connect(this, &QWidget::customContextMenuRequested, this, &PersonList::showMenu);
    connect(this, &QTreeView::clicked, this, &PersonList::picked);
}

void PersonList::setSelection(const Selection& selection) {
    model_ = new PersonListModel(selection, this);
    setModel(model_);
    connect(header(), &QHeaderView::sectionClicked, this, &PersonList::toggleOrder);
    setSortable(true);
    connect(model_, &PersonListModel::checkedByUser, this,
            [this](int row) { setCurrentIndex(model_->index(row, Name)); });
    // As long as there are persons, one is the current one.
    connect(model_, &QAbstractItemModel::modelReset, this, [this] { setCurrentIndex(model_->index(0, 0)); });
    connect(model_, &QAbstractItemModel::modelReset, this, &PersonList::fitColumns);
    // The model set its columns before anybody was connected, so the first layout is asked for
    // here.
    fitColumns();
}

// Names share the width that others leave; with those of a long display scheme they take what
// they need.
void PersonList::fitColumns() {
    // Up to six columns, the four fixed ones and two more, share the window without a scroll bar:
    // the first three stretch and the others take what they need.
    const bool few = model_->columnCount() <= 6;
    header()->setStretchLastSection(!few);
    for (int column = 0; column < model_->columnCount(); ++column)
        header()->setSectionResizeMode(
            column, few && column < Sex ? QHeaderView::Stretch : QHeaderView::ResizeToContents);
    setHorizontalScrollBarPolicy(few ? Qt::ScrollBarAlwaysOff : Qt::ScrollBarAsNeeded);
}

void PersonList::setSortable(bool sortable) {
    header()->setSectionsClickable(sortable);
}

// The space bar ticks a person whichever column was clicked.
void PersonList::keyPressEvent(QKeyEvent* event) {
    // The tick sits in the name column alone; NoUpdate moves the current cell there and leaves the
    // selected rows as they are.
    if (event->key() == Qt::Key_Space)
        selectionModel()->setCurrentIndex(currentIndex().siblingAtColumn(Name),
                                          QItemSelectionModel::NoUpdate);
    const common::PersonKey before = current();
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) {
        if (isSignalConnected(QMetaMethod::fromSignal(&PersonList::entered))) return emit entered();
        return event->ignore();  // the window's own button
    }
    QTreeView::keyPressEvent(event);
    if (current() != before) emit picked();
}

// Whatever column is clicked, persons sort by their names.
void PersonList::toggleOrder() {
    // Taken before sorting, whose reset moves to the first row. isAscending_ starts as false, so
    // the first click sorts upwards and sets it, and the second sorts downwards.
    const common::PersonKey key = current();
    // Not the heading's own order: it begins anew at each other column.
    const Qt::SortOrder order =
        std::exchange(isAscending_, !isAscending_) ? Qt::DescendingOrder : Qt::AscendingOrder;
    model_->sortByName(order);
    header()->setSortIndicator(Name, order);
    header()->setSortIndicatorShown(true);
    setCurrent(key);
}

common::PersonKey PersonList::current() const {
    const QModelIndex index = currentIndex();
    return index.isValid() ? model_->persons()[index.row()].key : common::PersonKey{};
}

void PersonList::setCurrent(const common::PersonKey& key) {
    // A person who is not listed leaves the current row where it is.
    const int row = key.isEmpty() ? -1 : model_->rowOf(key);
    if (row >= 0) setCurrentIndex(model_->index(row, 0));
}

QVector<int> PersonList::selectedRows() const {
    QVector<int> out;
    // A tree view selects whole rows, so no row comes twice, as take needs it.
    for (const QItemSelectionRange& range : selectionModel()->selection())
        for (int row = range.top(); row <= range.bottom(); ++row) out << row;
    return out;
}

Listed PersonList::takeSelected() {
    const QVector<int> rows = selectedRows();
    if (rows.isEmpty()) return {};
    Listed taken = model_->take(rows);
    // So that the next press of a button takes the next person.
    const int next = std::min(std::ranges::min(rows), model_->rowCount() - 1);
    // Of ten rows the last two taken leave eight: the smaller of 8 and 7 is 7, the new last row.
    // An emptied list gives -1.
    if (next >= 0) setCurrentIndex(model_->index(next, 0));
    return taken;
}

void PersonList::moveSelectedTo(PersonList& other) {
    Listed moved = takeSelected();
    if (moved.persons.isEmpty()) return;
    const common::PersonKey last = moved.persons.last().key;
    other.persons()->add(std::move(moved));
    other.setCurrent(last);
}

bool PersonList::find(const QString& name, int position) {
    const Persons& all = model_->persons();
    const QString sought = plainName(name);
    // Position 3 begins at row 2, one past the end at row 0. Without a position it goes on behind
    // the current row; where there is none, that row is -1 and the search begins at 0.
    const int start = position > all.size() ? 0 : position > 0 ? position - 1 : currentIndex().row() + 1;
    for (int i = 0; i < all.size(); ++i) {
        // Ten rows from 8 on are looked at as 8, 9, 0 to 7, so the current person comes last and
        // is found again if he alone has the name.
        const int row = int((start + i) % all.size());
        if (plainName(all[row].name) != sought) continue;
        setCurrentIndex(model_->index(row, 0));
        return true;
    }
    return false;
}

void PersonList::openFind() {
    frmFind dialog(window());
    dialog.setSearch([&](const QString& name, int position) {
        // find moves the current row without a signal, so the pick is told here.
        if (find(name, position))
            emit picked();
        else
            desktop::MsgBox(&dialog, "没有查询到结果！", "信息提示");
        return frmFind::Stay;
    });
    dialog.exec();
}

void PersonList::showMenu(const QPoint& position) {
    QMenu menu(this);
    menu.addAction("查找(&F)", this, &PersonList::openFind);
    menu.exec(viewport()->mapToGlobal(position));
}

}  // namespace pickstaff
