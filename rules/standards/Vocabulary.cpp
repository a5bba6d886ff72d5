/*
 * Resolves the names in a category's formulas to fields and standard tables. The constructor reads
 * the category's fields into a hash once, so field() runs no query and doesn't see later changes,
 * while standard() queries the database on each call. The connection is held by reference and must
 * outlive the object. A name that isn't found gives an empty optional.
 */
#include "standards/Vocabulary.h"

#include <QRegularExpression>

#include "common/Names.h"
#include "common/Refuse.h"
#include "common/WageAmounts.h"

namespace standards {

Vocabulary::Vocabulary(ado::Connection& cn, const QString& category)
    : cn_(cn), category_(category), codes_(cn) {
    for (const ado::Row row : cn.Execute(
             "select b.setid,b.fieldname,s.FieldType,s.FieldLen,b.codeid from sr_builtitem b inner join "
             "sr_sourceitem s on b.setid=s.SetId and b.fieldname=s.FieldName where b.typeid=?",
             {category})) {
        const QString type = row.text(2).toUpper();
        // VARCHAR and TEXT must match whole, DATETIME only at the start; whatever is left counts
        // as Number.
        fields_[row.text(0) + "." + row.text(1).toUpper()] = {type.startsWith("DATETIME") ? Type::Date
                                                              : type == "VARCHAR" || type == "TEXT"
                                                                  ? Type::Text
                                                                  : Type::Number,
                                                              int(row.integer(3)), row.text(4).trimmed()};
    }
}

// The lookup is case-sensitive and the keys hold field names in capitals, so the name must come in
// capitals too.
std::optional<Field> Vocabulary::field(const QString& set, const QString& name) const {
    const auto found = fields_.constFind(set + "." + name);
    return found == fields_.constEnd() ? std::nullopt : std::optional(*found);
}

QStringList Vocabulary::wageAmounts() const {
    return common::WageAmounts(cn_, {"A058", category_}).names();
}

std::optional<NamedStandard> Vocabulary::standard(const QString& name) const {
    const ado::Recordset row = cn_.Execute(
        "select stmID,SourceTable,KeyColumns,AmountColumn from ST_Main where stmName=? and "
        "isnull(SourceTable,'')<>'' order by stmID",
        {name});
    if (row.RecordCount() == 0) return std::nullopt;
    // An office's own may be called like one that came later: no amount is taken by chance.
    for (const ado::Row other : row)
        for (int i = 1; i < 4; ++i)
            if (other.text(i) != row.row().text(i))
                common::refuse("有几个标准表叫“" + name + "”，金额不在同一处。请给自己的改名。");
    // Where several rows agree, the lowest stmID wins: of 3 and 7 it is 3.
    NamedStandard out{int(row.integer("stmID")),
                      row.text("SourceTable"),
                      common::listEntries(row.text("KeyColumns")),
                      {},
                      row.text("AmountColumn"),
                      {}};

    // Reads no rows, but the empty result still describes the columns.
    const ado::Recordset table = cn_.Execute("select * from " + common::bracketed(out.table) + " where 1=0");
    for (const QString& key : std::as_const(out.keys)) {
        const int column = table.columnIndex(key);
        // A key like "dc*" is no column itself, so it gets 2, for the two digits in dc01.
        out.keyLengths << (column < 0 ? 2 : table.columns()[size_t(column)].type.length);
    }
    if (out.keys.last().endsWith('*')) {
        // "dc*" becomes ^dc\d\d$, which takes dc01 but neither dc1 nor dc001.
        const QRegularExpression step("^" + QRegularExpression::escape(out.keys.last().chopped(1)) +
                                      "\\d\\d$");
        for (size_t i = 0; i < table.columns().size(); ++i)
            if (step.match(table.columnName(int(i))).hasMatch()) out.steps << table.columnName(int(i));
    }
    return out;
}

}  // namespace standards
