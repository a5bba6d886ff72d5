#include "ado/Recordset.h"

#include <algorithm>
#include <numeric>

#include "ado/Connection.h"
#include "ado/Parameters.h"
#include "tsql/Lexer.h"
#include "tsql/Values.h"

namespace ado {

namespace {

QString fromBytes(std::string_view bytes) {
    return QString::fromUtf8(bytes.data(), qsizetype(bytes.size()));
}

QDateTime dateFrom(std::string_view stored) {
    const auto day = tsql::dayOf(stored);
    if (!day) return {};
    const auto two = [&](size_t at) {
        return stored.size() > at + 1 ? (stored[at] - '0') * 10 + stored[at + 1] - '0' : 0;
    };
    return QDateTime(QDate(day->year, day->month, day->day), QTime(two(11), two(14), two(17)));
}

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
    return rows_->columns()[size_t(column)].type.isDate() ? QString::fromStdString(tsql::shownDate(bytes))
                                                          : fromBytes(bytes);
}

qint64 Row::integer(int column) const {
    const Rows::Cell& cell = rows_->cell(row_, column);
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

Recordset::Recordset() = default;
Recordset::Recordset(std::shared_ptr<const Rows> rows) : rows_(std::move(rows)) {}

void Recordset::Open(const QString& source, Connection& connection, const QVariantList& parameters) {
    const auto words = tsql::tokens(source.toStdString());
    const bool bareName = words.size() == 2 && words[0].kind != tsql::Token::Parameter;
    const QString text = bareName ? "select * from [" + QString::fromStdString(words[0].text) + "]" : source;
    *this = connection.Execute(text, parameters);
    if (!rows_) throw Error(tsql::Refused, "这个语句没有结果");
    source_ = text;
    parameters_ = parameters;
    connection_ = &connection;
}

void Recordset::Requery() {
    if (!connection_) throw Error(tsql::Refused, "记录集没有打开");
    Open(source_, *connection_, parameters_);
}

void Recordset::Close() {
    *this = Recordset();
}
int Recordset::State() const {
    return rows_ ? 1 : 0;
}

int Recordset::RecordCount() const {
    if (!rows_) return 0;
    return filtered_ ? int(shown_.size()) : rows_->count();
}

bool Recordset::BOF() const {
    return place_ < 0 || RecordCount() == 0;
}
bool Recordset::AtEOF() const {
    return place_ >= RecordCount();
}
void Recordset::MoveFirst() {
    place_ = 0;
}
void Recordset::MoveNext() {
    place_ = std::min(place_ + 1, RecordCount());
}
void Recordset::MovePrevious() {
    place_ = std::max(place_ - 1, -1);
}
void Recordset::MoveLast() {
    place_ = std::max(RecordCount() - 1, 0);
}
int Recordset::AbsolutePosition() const {
    return BOF() || AtEOF() ? -1 : place_ + 1;
}
void Recordset::setAbsolutePosition(int position) {
    place_ = std::clamp(position - 1, -1, RecordCount());
}

Row Recordset::at(int index) const {
    if (index < 0 || index >= RecordCount()) throw Error(tsql::Refused, "没有当前记录");
    return Row(rows_.get(), filtered_ ? shown_[size_t(index)] : index);
}

Row Recordset::row() const {
    return at(place_);
}

QVariant Recordset::value(const QString& column) const {
    if (!added_.empty()) {
        const int index = columnIndex(column);
        if (index < 0) noColumn(column);
        return added_.back()[index];
    }
    return row().value(column);
}

const std::vector<tsql::Column>& Recordset::columns() const {
    static const std::vector<tsql::Column> none;
    return rows_ ? rows_->columns() : none;
}

QString Recordset::columnName(int column) const {
    return QString::fromStdString(columns()[size_t(column)].name);
}
int Recordset::columnIndex(const QString& name) const {
    return indexOf(columns(), name.toStdString());
}

// "field='text' and field='text'": all that callers ask for.
void Recordset::Filter(const QString& condition) {
    const auto words = tsql::tokens(condition.toStdString());
    filtered_ = words.size() > 1;
    shown_.clear();
    place_ = 0;
    if (!filtered_ || !rows_) return;
    std::vector<std::pair<int, std::string>> wanted;
    for (size_t i = 0; i + 3 < words.size(); i += 4) {
        const int column = indexOf(columns(), words[i].text);
        if (column < 0) noColumn(QString::fromStdString(words[i].text));
        if (!words[i + 1].is("=") || !(words[i + 3].is("and") || words[i + 3].kind == tsql::Token::End))
            throw Error(tsql::Refused, "不支持这个筛选条件：" + condition);
        wanted.emplace_back(column, words[i + 2].text);
    }
    for (int row = 0; row < rows_->count(); ++row) {
        const Row here(rows_.get(), row);
        if (std::ranges::all_of(wanted, [&](const auto& w) {
                return !here.isNull(w.first) &&
                       tsql::compareTexts(here.text(w.first).toStdString(), w.second) == 0;
            }))
            shown_.push_back(row);
    }
}

void Recordset::AddNew() {
    if (!connection_) throw Error(tsql::Refused, "记录集没有打开");
    added_.emplace_back(qsizetype(columns().size()), QVariant());
    set_.emplace_back(columns().size(), false);
}

void Recordset::setValue(const QString& column, const QVariant& value) {
    const int index = columnIndex(column);
    if (index < 0) noColumn(column);
    if (added_.empty()) throw Error(tsql::Refused, "先用 AddNew 新增一行");
    const tsql::Type& type = columns()[size_t(index)].type;
    const std::string text = value.toString().toStdString();
    const bool isText = value.typeId() == QMetaType::QString;
    const bool fits =
        type.family() == tsql::Family::Whole ? bool(tsql::wholeOf(text)) : bool(tsql::numberOf(text));
    if (isText && type.isNumber() && (text.empty() || !fits))
        throw Error(tsql::CannotConvert, QString("“%1”不是数字").arg(value.toString()));
    if (isText && type.isDate() && !tsql::storedDate(text))
        throw Error(tsql::CannotConvert, QString("“%1”不是日期").arg(value.toString()));
    added_.back()[index] = value;
    set_.back()[size_t(index)] = true;
}

void Recordset::Update() {
    if (added_.empty()) return;
    // The table is the word behind the first "from".
    const auto words = tsql::tokens(source_.toStdString());
    const auto from = std::ranges::find_if(words, [](const tsql::Token& t) { return t.is("from"); });
    if (from == words.end()) throw Error(tsql::Refused, "这个记录集不能新增");
    const QString table = QString::fromStdString((from + 1)->text);
    Transaction transaction(*connection_);
    QString insert;
    std::vector<QVariantList> rows;
    const auto write = [&] { connection_->WriteRows(insert, std::exchange(rows, {})); };
    for (size_t row = 0; row < added_.size(); ++row) {
        QStringList names, marks;
        QVariantList values;
        for (size_t i = 0; i < columns().size(); ++i) {
            if (!set_[row][i]) continue;
            names << "[" + columnName(int(i)) + "]";
            marks << "?";
            values << added_[row][qsizetype(i)];
        }
        const QString text =
            "insert into [" + table + "](" + names.join(",") + ") values(" + marks.join(",") + ")";
        if (text != insert) write();  // rows may set different columns
        insert = text;
        rows.push_back(values);
    }
    write();
    transaction.commit();
    added_.clear();
    set_.clear();
}

Recordset recordsetOf(const std::vector<tsql::Column>& columns, const std::vector<QVariantList>& values) {
    auto rows = std::make_shared<Rows>(columns);
    for (const QVariantList& row : values)
        for (const QVariant& value : row) add(*rows, value);
    return Recordset(rows);
}

}  // namespace ado
