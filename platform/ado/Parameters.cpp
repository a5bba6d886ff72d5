/*
 * Brings parameter values into Rows and finds the one type by which each column of them can be
 * sent. codeOf() types a single value, common() joins two types, and both codesOf() apply it down
 * the columns. An empty vector says that the rows don't agree.
 */
#include "ado/Parameters.h"

#include <QDateTime>
#include <optional>

#include "tsql/Values.h"

namespace ado {

using tsql::Code;

namespace {

Code codeOf(const QVariant& value) {
    switch (value.typeId()) {
        case QMetaType::UnknownType: return Code::Null;
        case QMetaType::Bool:
        case QMetaType::Int:
        case QMetaType::UInt:
        case QMetaType::LongLong:
        case QMetaType::ULongLong: return Code::Int;
        case QMetaType::Float:
        case QMetaType::Double: return Code::Float;
        // An invalid date counts as null, so add() stores a null for it.
        case QMetaType::QDate: return value.toDate().isValid() ? Code::DateTime : Code::Null;
        case QMetaType::QDateTime: return value.toDateTime().isValid() ? Code::DateTime : Code::Null;
        case QMetaType::QByteArray: return Code::VarBinary;
        default: return Code::VarChar;
    }
}

Code codeOf(const Rows& rows, int row, int column) {
    const Rows::Cell& cell = rows.cell(row, column);
    switch (cell.kind) {
        case Rows::Null: return Code::Null;
        case Rows::Whole: return Code::Int;
        case Rows::Real: return Code::Float;
        case Rows::Binary: return Code::VarBinary;
        case Rows::Text: break;
    }
    const std::string_view text = rows.bytes(cell);
    // Text is a date only if the column is declared so and the value has the full 19 characters
    // and is left unchanged by storedDate(): "2024-05-01" has 10 and stays VarChar.
    const bool isDate =
        rows.columns()[size_t(column)].type.isDate() && text.size() == 19 && tsql::storedDate(text) == text;
    return isDate ? Code::DateTime : Code::VarChar;
}

// One for both; nothing when they don't go together.
std::optional<Code> common(Code a, Code b) {
    const auto isNumber = [](Code code) { return code == Code::Int || code == Code::Float; };
    // Null gives way to the other type, Int and Float meet in Float, and other pairs such as Int
    // and VarChar give nothing.
    if (a == b || b == Code::Null) return a;
    if (a == Code::Null) return b;
    return isNumber(a) && isNumber(b) ? std::optional(Code::Float) : std::nullopt;
}

}  // namespace

void add(Rows& rows, const QVariant& value) {
    const auto text = [&](const QByteArray& bytes) {
        rows.addBytes(Rows::Text, bytes.constData(), size_t(bytes.size()));
    };
    switch (codeOf(value)) {
        case Code::Null: return rows.addNull();
        case Code::Int: return rows.addWhole(value.toLongLong());
        case Code::Float: return rows.addReal(value.toDouble());
        // A plain date becomes midnight, "2024-05-01 00:00:00", so both kinds take the same 19
        // characters.
        case Code::DateTime: return text(value.toDateTime().toString("yyyy-MM-dd HH:mm:ss").toLatin1());
        case Code::VarBinary: {
            const QByteArray bytes = value.toByteArray();
            return rows.addBytes(Rows::Binary, bytes.constData(), size_t(bytes.size()));
        }
        default: text(value.toString().toUtf8());
    }
}

Rows packed(std::span<const QVariantList> rows) {
    // The first row gives the count of columns, so there must be at least one row.
    Rows out(std::vector<tsql::Column>(size_t(rows.front().size())));
    for (const QVariantList& row : rows)
        for (const QVariant& value : row) add(out, value);
    return out;
}

std::vector<Code> codesOf(std::span<const QVariantList> rows) {
    // Null is the neutral start: null, 1, 2.5 goes Null, Int, Float, and a column of nulls alone
    // stays Null. Here too a first row is needed.
    std::vector<Code> out(size_t(rows.front().size()), Code::Null);
    for (const QVariantList& row : rows) {
        if (size_t(row.size()) != out.size()) return {};
        for (size_t i = 0; i < out.size(); ++i) {
            const std::optional<Code> both = common(out[i], codeOf(row[qsizetype(i)]));
            if (!both) return {};
            out[i] = *both;
        }
    }
    return out;
}

std::vector<Code> codesOf(const Rows& rows) {
    // Without rows this gives Null for each column, not the empty vector of a disagreement.
    std::vector<Code> out(rows.columns().size(), Code::Null);
    for (int row = 0; row < rows.count(); ++row)
        for (size_t i = 0; i < out.size(); ++i) {
            const std::optional<Code> both = common(out[i], codeOf(rows, row, int(i)));
            if (!both) return {};
            out[i] = *both;
        }
    return out;
}

}  // namespace ado
