/*
 * Turns the packed cells of a result into Qt values. A row holds no values, only a pointer to the
 * cells and its number, so each accessor fetches its cell and goes by the kind stored there; the
 * declared column type is asked only where a text may be a date or a whole number may stand for a
 * bit or a decimal. Access by column name goes through find() and ends in the same accessors by
 * index.
 */
#include "ado/Recordset.h"

#include "ado/Connection.h"
#include "ado/Parameters.h"
#include "tsql/Values.h"

namespace ado {

namespace {

QString fromBytes(std::string_view bytes) {
    return QString::fromUtf8(bytes.data(), qsizetype(bytes.size()));
}

// Reads the parts of the time from fixed places: "2024-05-01 08:30:00" has the hour at 11, the
// minute at 14 and the second at 17. A part that the text is too short for counts as 0, so
// "2024-05-01" gives midnight.
QDateTime dateFrom(std::string_view stored) {
    const auto day = tsql::dayOf(stored);
    if (!day) return {};
    const auto two = [&](size_t at) {
        return stored.size() > at + 1 ? (stored[at] - '0') * 10 + stored[at + 1] - '0' : 0;
    };
    return QDateTime(QDate(day->year, day->month, day->day), QTime(two(11), two(14), two(17)));
}

// Of several columns with the same name the first one wins.
int indexOf(const std::vector<tsql::Column>& columns, std::string_view name) {
    for (size_t i = 0; i < columns.size(); ++i)
        if (tsql::same(columns[i].name, name)) return int(i);
    return -1;
}

[[noreturn]] void noColumn(const QString& name) {
    throw Error(tsql::Refused, QString("结果里没有列“%1”").arg(name));
}

}  // namespace

int Row::find(const char* column) const {
    const int found = indexOf(rows_->columns(), column);
    if (found < 0) noColumn(QString::fromUtf8(column));
    return found;
}

bool Row::isNull(int column) const {
    return rows_->cell(row_, column).kind == Rows::Null;
}

QString Row::text(int column) const {
    const Rows::Cell& cell = rows_->cell(row_, column);
    switch (cell.kind) {
        case Rows::Null: return {};
        case Rows::Whole: return QString::number(cell.whole);
        case Rows::Real: return QString::fromStdString(tsql::shownNumber(cell.real));
        default: break;
    }
    const std::string_view bytes = rows_->bytes(cell);
    // Dates are kept as text cells, so only the column type tells them from other texts.
    return rows_->columns()[size_t(column)].type.isDate() ? QString::fromStdString(tsql::shownDate(bytes))
                                                          : fromBytes(bytes);
}

qint64 Row::integer(int column) const {
    const Rows::Cell& cell = rows_->cell(row_, column);
    // Not by way of number(): a double holds whole numbers exactly only up to 2^53. Other kinds do
    // go that way and lose their fraction, so 2.9 gives 2.
    if (cell.kind == Rows::Whole) return cell.whole;
    return qint64(number(column));
}

double Row::number(int column) const {
    const Rows::Cell& cell = rows_->cell(row_, column);
    switch (cell.kind) {
        case Rows::Whole: return double(cell.whole);
        case Rows::Real: return cell.real;
        case Rows::Text: return tsql::numberOf(rows_->bytes(cell)).value_or(0);
        default: return 0;
    }
}

// The column needn't be of a date type: storedDate() decides whether the text is a date. value()
// instead goes by the type and takes the bytes as already stored in that form.
QDateTime Row::date(int column) const {
    const Rows::Cell& cell = rows_->cell(row_, column);
    if (cell.kind != Rows::Text) return {};
    const auto stored = tsql::storedDate(rows_->bytes(cell));
    return stored ? dateFrom(*stored) : QDateTime();
}

QVariant Row::value(int column) const {
    const Rows::Cell& cell = rows_->cell(row_, column);
    const tsql::Type& type = rows_->columns()[size_t(column)].type;
    switch (cell.kind) {
        case Rows::Null: return {};
        case Rows::Whole:
            if (type.code == tsql::Code::Bit) return cell.whole != 0;
            // A cell of these families gives a double even when it was stored whole, as a Real
            // cell does, so the type of the QVariant doesn't change from row to row.
            if (type.family() == tsql::Family::Exact || type.family() == tsql::Family::Approximate)
                return double(cell.whole);
            // A sum may be larger than its columns.
            return type.code == tsql::Code::BigInt || cell.whole != int(cell.whole)
                       ? QVariant(qlonglong(cell.whole))
                       : QVariant(int(cell.whole));
        case Rows::Real: return cell.real;
        case Rows::Binary: {
            const std::string_view bytes = rows_->bytes(cell);
            return QByteArray(bytes.data(), qsizetype(bytes.size()));
        }
        case Rows::Text: break;
    }
    return type.isDate() ? QVariant(dateFrom(rows_->bytes(cell))) : QVariant(fromBytes(rows_->bytes(cell)));
}

// Two recordsets without rows_ are the same, but one without them differs from a query that found
// nothing.
bool Recordset::hasSameValues(const Recordset& other) const {
    return rows_ == other.rows_ || (rows_ && other.rows_ && *rows_ == *other.rows_);
}

int Recordset::RecordCount() const {
    return rows_ ? rows_->count() : 0;
}

Row Recordset::at(int index) const {
    if (index < 0 || index >= RecordCount()) throw Error(tsql::Refused, "没有当前记录");
    // The row gets a bare pointer, so it may be used only while this recordset or a copy of it
    // lives.
    return Row(rows_.get(), index);
}

const std::vector<tsql::Column>& Recordset::columns() const {
    // Static, because the caller gets a reference that must outlast this call.
    static const std::vector<tsql::Column> none;
    return rows_ ? rows_->columns() : none;
}

QString Recordset::columnName(int column) const {
    return QString::fromStdString(columns()[size_t(column)].name);
}
int Recordset::columnIndex(const QString& name) const {
    return indexOf(columns(), name.toStdString());
}

Recordset recordsetOf(const std::vector<tsql::Column>& columns, const std::vector<QVariantList>& values) {
    auto rows = std::make_shared<Rows>(columns);
    for (const QVariantList& row : values)
        for (const QVariant& value : row) add(*rows, value);
    return Recordset(rows);
}

}  // namespace ado
