/*
 * Presents the rows of a set as a table with group headings between them. show() determines the
 * columns and the query, then readRows() loads the rows and hands them to the view in portions.
 * The view speaks of lines, which include headings, while cells, checks and changes use rows;
 * headingsUpTo() is the base for converting between them. data() doesn't fetch what is lacking but
 * emits a signal for it and returns nothing. Edits are only checked here and turned into a Change;
 * writing them is up to the editor.
 */
#include "grid/RowpadModel.h"

#include <QApplication>
#include <QPalette>
#include <QScopeGuard>
#include <algorithm>

#include "common/Names.h"
#include "common/Tables.h"
#include "desktop/Messages.h"
#include "start/Background.h"

namespace grid {

QColor colourOf(int colour) {
    // From the lowest byte up the colour holds red, green and blue, so 0x0000FF is red. In a
    // negative number only the lowest byte counts and picks a palette colour: -2147483633 is
    // 0x8000000F and gives that of a button.
    if (colour >= 0) return QColor(colour & 0xFF, (colour >> 8) & 0xFF, (colour >> 16) & 0xFF);
    const QPalette palette = QApplication::palette();
    switch (colour & 0xFF) {
        case 0x0F: return palette.color(QPalette::Button);
        case 0x16: return palette.color(QPalette::AlternateBase);
        case 0x18: return palette.color(QPalette::ToolTipBase);
        default: return palette.color(QPalette::Base);
    }
}

QColor textOn(const QColor& back) {
    constexpr int enough = 90, middle = 128;
    const QColor usual = QApplication::palette().color(QPalette::Text);
    // The usual text colour stays if it differs enough from the background. Black text, lightness
    // 0, on a background of 60 differs by less than 90, and as 60 is dark, the text becomes white.
    if (back.alpha() == 0 || std::abs(back.lightness() - usual.lightness()) >= enough) return usual;
    return back.lightness() < middle ? Qt::white : Qt::black;
}

namespace {

// Columns in front that belong to no field of the set.
common::Field lockedField(const char* name, const char* caption,
                          common::Field::Type type = common::Field::Text, const char* codes = "") {
    common::Field field{"", name, caption, type, 0, 0, codes, ""};
    // This one flag makes the editor refuse the field, takes the edit flag from its cells and
    // gives them the colour of locked ones.
    field.editable = false;
    return field;
}

}  // namespace

RowpadModel::RowpadModel(const RowpadSource& shown, const RowpadSettings& settings, const RowpadLook& look,
                         QObject* parent)
    : QAbstractTableModel(parent),
      shown_(shown),
      settings_(settings),
      look_(look),
      editor_(shown, settings) {}

// "value" is the place in the values of a row; -1 stands for a column that value() fills from the
// key.
void RowpadModel::addColumn(const common::Field& field, int value, bool hidden) {
    columns_.push_back({field, value, hidden});
}

void RowpadModel::open() {
    // The new code book is told what the old one was asked for, so this has to be taken before the
    // old one goes. The texts work on the code book and are made anew with it.
    const QStringList asked = codes_ ? codes_->asked() : QStringList();
    codes_ = std::make_unique<common::CodeBook>(*settings_.Cn, settings_.rights.DEP_TREE);
    codes_->expect(asked);
    texts_ = std::make_unique<common::FieldValues>(*codes_);
}

void RowpadModel::show(const QStringList& chosen) {
    if (!shown_.Cn) return;
    if (!codes_) open();
    beginResetModel();
    {
        // Ends the reset on every way out, including the early return and an exception from
        // openColumns().
        const auto ended = qScopeGuard([this] { endResetModel(); });
        forgetRows();
        columns_.clear();
        fields_.clear();
        query_ = {};
        // Without valid identifiers and a right to the set the grid stays empty, and isUnread_
        // stays false as forgetRows() left it.
        if (!common::isId(shown_.SetID.toUpper()) || !common::isId(shown_.TypeID.toUpper()) ||
            !shown_.rights.T_Priv.has(shown_.SetID))
            return;
        // Set before the columns are opened: if that throws, the mark remains and tells an unread
        // list from an empty one. Afterwards it stays only if there are columns, until readRows()
        // is done.
        isUnread_ = true;  // also when nobody can say what there is
        openColumns(chosen);
        isUnread_ = !columns_.empty();
    }
    // Outside the block above, because readRows() begins a reset of its own and resets must not be
    // nested.
    if (!columns_.empty()) readRows();
}

// Callers must be within a model reset, since lines vanish here without further notice to the
// view. rows_ gets an empty object at once and is never null.
void RowpadModel::forgetRows() {
    coming_ = 0;
    isUnread_ = false;
    start::discard(std::shared_ptr<RowpadRows>(std::exchange(rows_, std::make_unique<RowpadRows>())));
}

// The view may paint meanwhile, so the rows come in when they are complete.
void RowpadModel::readRows() {
    auto rows = std::make_unique<RowpadRows>();
    readWithProgress(0, [&](const TellRead&) {
        const ado::Turn::Part search(0, 1, ado::Turn::Part::OneStatement);
        rows->load(shown_.dataCn(), query_);
    });
    // A header that gets some million lines at once is deaf too long.
    constexpr int most = 1'000'000;
    // Begins only when loading is complete; if that throws, the previous rows_ stays in place.
    beginResetModel();
    rows_ = std::move(rows);
    isUnread_ = false;
    // rowCount() subtracts coming_, so it must be 0 before the full number is taken. With
    // 2,500,000 lines coming_ becomes 1,500,000; the reset shows the first million, and the loop
    // adds 1,000,000 and then 500,000.
    coming_ = 0;
    coming_ = std::max(0, rowCount() - most);
    endResetModel();
    while (coming_ > 0) {
        // Lets the view paint between portions, but holds back the user's input until all lines
        // are there.
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
        const int some = std::min(coming_, most);
        beginInsertRows({}, rowCount(), rowCount() + some - 1);
        // Between begin and end, because the view must find the old count before the insertion and
        // the new one after it.
        coming_ -= some;
        endInsertRows();
    }
}

// The fields that the user may see, and of these the chosen ones in their order.
QVector<common::Field> RowpadModel::readShownFields(const common::SetTable& table,
                                                    const QStringList& chosen) {
    const QStringList hidden = common::listEntries(shown_.ColumnScheme);
    const QStringList stored = common::columnsOf(shown_.dataCn(), table.name());  // a package may lack some
    for (const common::Field& field : common::readFields(*shown_.Cn, table, shown_.rights))
        if (!hidden.contains(field.name, Qt::CaseInsensitive) &&
            stored.contains(field.name, Qt::CaseInsensitive))
            fields_ << field;
    // Moves one field to the front and keeps the order of the others: A, B, C with C first becomes
    // C, A, B.
    if (const auto first = std::ranges::find(fields_, shown_.FirstField, &common::Field::name);
        first != fields_.end())
        std::rotate(fields_.begin(), first, first + 1);
    // Chosen names that the user may no longer see are skipped. If none is left, all the fields
    // are shown rather than an empty grid.
    QVector<common::Field> shown;
    for (const QString& name : chosen)
        for (const common::Field& field : fields_)
            if (field.name == name) shown << field;
    return shown.isEmpty() ? fields_ : shown;
}

void RowpadModel::openColumns(const QStringList& chosen) {
    const common::SetTable table = shown_.table();
    QVector<common::Field> shown = readShownFields(table, chosen);
    if (shown.isEmpty()) return;
    const bool units = shown_.isUnitSet(), main = table.isMain();
    addColumn(lockedField("B0110", "单位", common::Field::Text, "UN"), -1);
    if (!units) addColumn(lockedField("A0100", "人员编码"), -1, true);
    // "next" runs through the fields, "value" through the places in a row's values. Place 0 is the
    // ID, so fields start at 1; in a subset of people the name takes 1 and fields start at 2. The
    // numbers must agree with the order in which the query delivers its values.
    qsizetype next = 0;
    int value = 1;
    if (!units && main) {
        // The name stands in front, also where the dictionary has it elsewhere.
        const auto name = std::ranges::find(shown, QString("A0101"), &common::Field::name);
        if (name != shown.end()) {
            std::rotate(shown.begin(), name, name + 1);
            addColumn(shown[next++], value++);
        }
    } else if (!units) {
        // Without the right the name is hidden, but still takes its place, so the numbers of the
        // fields behind it don't depend on rights.
        const bool visible = shown_.rights.seesField("A001", "A0101");
        addColumn(lockedField("A0101", "姓名"), value++, !visible);
    }
    addColumn(lockedField("ID", "序号", common::Field::Whole), 0, main);
    while (next < shown.size()) addColumn(shown[next++], value++);
    // Built from "shown" after the name was moved to the front, so that columns and query have the
    // same order.
    query_ = RowpadQuery(shown_, shown);
}

// Unlike show(), this also drops the acts that could be undone. The caller decides whether the
// empty grid counts as unread.
void RowpadModel::clear(bool isUnread) {
    beginResetModel();
    forgetRows();
    columns_.clear();
    fields_.clear();
    query_ = {};
    isUnread_ = isUnread;
    editor_.forgetActs();
    endResetModel();
}

// Ascending, which the binary searches in RowpadClipboard rely on.
QVector<int> RowpadModel::shownColumns() const {
    QVector<int> out;
    for (int i = 0; i < columnCount(); ++i)
        if (!columns_[size_t(i)].hidden) out << i;
    return out;
}

int RowpadModel::columnOf(const QString& field) const {
    for (size_t i = 0; i < columns_.size(); ++i)
        if (columns_[i].field.name.compare(field, Qt::CaseInsensitive) == 0) return int(i);
    return -1;
}

// --- lines and rows ---

// Heading i stands on line headings[i].row + i. Answers how many stand up to a line.
int RowpadModel::headingsUpTo(int line) const {
    const auto& headings = rows_->headings();
    int before = 0, behind = int(headings.size());
    while (before < behind) {
        const int middle = (before + behind) / 2;
        if (headings[size_t(middle)].row + middle <= line)
            before = middle + 1;
        else
            behind = middle;
    }
    return before;
}

const RowpadRows::Heading* RowpadModel::headingAt(int line) const {
    // Only the last heading up to the line can stand on the line itself; -1 or another line before
    // the first heading gives nothing.
    const int last = headingsUpTo(line) - 1;
    if (last < 0) return nullptr;
    const RowpadRows::Heading& heading = rows_->headings()[size_t(last)];
    return heading.row + last == line ? &heading : nullptr;
}

int RowpadModel::headOf(int line) const {
    while (headingAt(line - 1)) --line;
    // The first of the headings directly above a line, or the line itself if there is none. The
    // loop ends at the top, as headingAt(-1) finds nothing.
    return line;
}

int RowpadModel::rowAt(int line) const {
    return headingAt(line) ? -1 : line - headingsUpTo(line);
}

int RowpadModel::lineOf(int row) const {
    const auto& headings = rows_->headings();
    const auto behind = std::ranges::upper_bound(headings, row, {}, &RowpadRows::Heading::row);
    return row + int(behind - headings.begin());
}

QString RowpadModel::headingText(const RowpadRows::Heading& heading) const {
    const common::Field& field = query_.groups()[heading.level];
    const QString text = texts_->text(field, heading.value);
    return QString("%1：%2（%3）").arg(field.caption, text.isEmpty() ? "空" : text).arg(heading.count);
}

// --- cells ---

QVariant RowpadModel::value(int row, int column) const {
    const Column& shown = columns_[size_t(column)];
    if (shown.value < 0) {
        const common::PersonKey person = rows_->key(row).person;
        return shown.field.name == "A0100" ? person.person : person.unit;
    }
    // A place that the row lacks gives an invalid QVariant, so a row without values reads as empty
    // cells.
    return rows_->values(row).value(shown.value);
}

QString RowpadModel::shownText(const common::Field& field, const QVariant& value) const {
    // While writing is on, code names aren't asked for, whatever ShowCodeNames says.
    return texts_->text(field, value, settings_.ShowCodeNames && !settings_.WriteMode);
}

QString RowpadModel::text(int row, int column) const {
    return shownText(columns_[size_t(column)].field, value(row, column));
}

Change RowpadModel::changeOf(int row, int column) const {
    return {rows_->shown(row), columns_[size_t(column)].field, value(row, column), {}};
}

QString RowpadModel::check(const QString& typed, Change& change) const {
    const QString locked = editor_.lock(change.field);
    // A locked field is refused before the typed text is looked at.
    return locked.isEmpty() ? common::check(*texts_, typed, change) : locked;
}

QString RowpadModel::check(int row, int column, const QString& typed, Change& change) const {
    // Whatever the caller had in "change" is replaced by the present state of the cell.
    change = changeOf(row, column);
    return check(typed, change);
}

// Marks of the keys are enough. Rows that were just added may miss the conditions of the list.
std::vector<int> RowpadModel::rowsWith(const QString& keys, const QVariantList& values) const {
    // Both sides go through this one function, so they hash the same types in the same order. In a
    // main set the ID is left out, and unit and person alone identify the row.
    const auto mark = [this](const QString& unit, const QString& person, int id) {
        return qHashMulti(0, unit, person, query_.isMain() ? 0 : id);
    };
    std::vector<size_t> marks;
    const ado::Turn::Part search(0, 1, ado::Turn::Part::OneStatement);
    shown_.dataCn().ReadRows(keys, values, [&](const ado::Recordset& some) {
        // The statement in "keys" must deliver unit, person and ID in this order.
        for (const ado::Row row : some) marks.push_back(mark(row.text(0), row.text(1), int(row.integer(2))));
    });
    std::ranges::sort(marks);
    std::vector<int> out;
    // Without marks only the added rows can match, so the search starts there. Added rows are
    // always part of the answer, and the result is in ascending order.
    for (int row = marks.empty() ? rows_->firstAdded() : 0; row < rows_->count(); ++row) {
        const RowKey key = rows_->key(row);
        if (row >= rows_->firstAdded() ||
            std::ranges::binary_search(marks, mark(key.person.unit, key.person.person, key.id)))
            out.push_back(row);
    }
    return out;
}

void RowpadModel::changed() {
    // Values are dropped before the view is told, so that its repainting asks for new ones. This
    // is no reset: the number of lines stays the same.
    rows_->forgetValues();
    showAgain();
}

void RowpadModel::showAgain() {
    if (rowCount() > 0) emit dataChanged(index(0, 0), index(rowCount() - 1, columnCount() - 1));
}

void RowpadModel::setKeys(RowKeys keys) {
    if (rows_->isRead()) return;  // somebody couldn't wait for them
    rows_->setKeys(std::move(keys));
    changed();
}

bool RowpadModel::readPerson(const common::PersonKey& person) {
    beginResetModel();
    // Ends the reset also when reading throws.
    const auto ended = qScopeGuard([this] { endResetModel(); });
    return rows_->readPerson(person);
}

void RowpadModel::addRow(const RowKey& key) {
    // The new line is announced at the end while rowCount() still has the old number; only then is
    // the row added.
    beginInsertRows({}, rowCount(), rowCount());
    rows_->add(key);
    endInsertRows();
}

// --- for the view ---

int RowpadModel::rowCount(const QModelIndex& parent) const {
    // Lines still to be announced by readRows() are left out. Cells have no children in a table,
    // hence 0 for a valid parent.
    return parent.isValid() ? 0 : rows_->count() + int(rows_->headings().size()) - coming_;
}

int RowpadModel::columnCount(const QModelIndex& parent) const {
    return parent.isValid() ? 0 : int(columns_.size());
}

QColor RowpadModel::background(int row, const Column& column) const {
    // Bands go by row, so headings don't shift them: with 3 rows each, rows 0 to 2 are plain and 3
    // to 5 coloured. The first test also avoids a division by zero. Locked columns keep their own
    // colour throughout.
    const bool band = look_.IntervalRows > 0 && (row / look_.IntervalRows) % 2 == 1;
    if (!column.field.editable) return colourOf(look_.LockedColor);
    if (band) return colourOf(look_.IntervalColor);
    return colourOf(column.field.isCoded() ? look_.CodeColor : look_.GeneralColor);
}

QVariant RowpadModel::data(const QModelIndex& index, int role) const {
    if (role == Qt::DisplayRole || role == Qt::EditRole) {
        // The view asks while it paints, where an error would find nobody.
        try {
            const RowpadRows::Heading* heading = headingAt(index.row());
            if (heading) return headingText(*heading);
            const int row = rowAt(index.row());
            // The order matters: only a row whose key is read and whose values aren't awaited can
            // be called gone when it has none. In these three cases a signal is sent and the cell
            // stays blank for now.
            if (!rows_->isRead(row))
                emit unread();
            else if (rows_->isWaiting(row))
                emit waiting();
            else if (rows_->values(row).isEmpty())
                emit gone(row);
            else
                return text(row, index.column());
            return {};
        } catch (const std::exception& error) {
            emit unreadable(desktop::wordsOf(error));
            return {};
        }
    }
    const int row = rowAt(index.row());
    if (row < 0) return {};
    const Column& column = columns_[size_t(index.column())];
    switch (role) {
        case Qt::TextAlignmentRole:
            return int(Qt::AlignVCenter | (column.field.isNumber() ? Qt::AlignRight : Qt::AlignLeft));
        case Qt::BackgroundRole: return background(row, column);
        // Uses the same background as the cell, so the text stays legible in whatever colours the
        // user chose.
        case Qt::ForegroundRole: return textOn(background(row, column));
        default: return {};
    }
}

QVariant RowpadModel::headerData(int section, Qt::Orientation orientation, int role) const {
    if (orientation == Qt::Horizontal && (role == Qt::DisplayRole || role == Qt::ToolTipRole))
        return columns_[size_t(section)].field.caption;
    if (orientation == Qt::Vertical && role == Qt::DisplayRole) {
        // Numbers count rows from 1 and leave headings blank, so they run on across groups.
        const int row = rowAt(section);
        return row < 0 ? QVariant() : QVariant(row + 1);
    }
    if (role == Qt::TextAlignmentRole) return int(Qt::AlignCenter);
    return {};
}

Qt::ItemFlags RowpadModel::flags(const QModelIndex& index) const {
    // Headings can't be selected or edited. For other cells the edit flag is only a first barrier:
    // check() also asks the editor's lock, which knows further reasons to refuse.
    if (rowAt(index.row()) < 0) return Qt::NoItemFlags;
    const bool editable = settings_.AllowEdit && columns_[size_t(index.column())].field.editable;
    return Qt::ItemIsEnabled | Qt::ItemIsSelectable | (editable ? Qt::ItemIsEditable : Qt::NoItemFlags);
}

}  // namespace grid
