/*
 * Lays what a unit reported for one person beside what was computed, line by line, and marks the
 * columns where the two differ. The constructor settles the fields once, and their order then
 * fixes the columns of both headers() and the lines. Each call of of() reads the order and wage
 * buffers afresh through part(), once for the reported and once for the computed side, and
 * compares the finished texts rather than the raw values.
 */
#include "signoff/Comparison.h"

#include "signoff/Audit.h"

namespace signoff {

using common::SetTable;

Comparison::Comparison(ado::Connection& cn, const common::CodeBook& codes,
                       const exchange::ReceivedPackage& package, const common::Rights& rights)
    : cn_(cn), values_(codes), package_(package) {
    // Names have the form "set.field". Where the audit compares nothing for this package, the
    // built-in items of its category in both sets stand in.
    QStringList names = Audit(cn, package_).comparedFields();
    if (names.isEmpty())
        for (const ado::Row row :
             cn.Execute("select setid,fieldname from sr_builtitem where typeid=? and setid in "
                        "('A055','A058') order by setid,ordersame",
                        {package_.category}))
            names << row.text(0).trimmed() + "." + row.text(1).trimmed();
    // A set that the user has no right to gives an empty list, so its fields drop out without an
    // error. Names are matched without regard to case.
    for (const QString& name : names)
        for (const common::Field& field :
             rights.T_Priv.has(name.section('.', 0, 0))
                 ? common::readFields(cn, {name.section('.', 0, 0), package_.category}, rights)
                 : QVector<common::Field>())
            if (field.name.compare(name.section('.', 1), Qt::CaseInsensitive) == 0) fields_ << field;
}

QStringList Comparison::headers() const {
    // Column 0 is the line number, so field i stands in column i + 1, as in part().
    QStringList out{"编号"};
    for (const common::Field& field : fields_) out << field.caption;
    return out;
}

Comparison::Lines Comparison::of(const common::PersonKey& listed) const {
    Lines out{part(listed, &SetTable::buffer), part(listed, &SetTable::calculation)};
    if (out.reported.empty()) {  // he was moved since
        const common::PersonKey now{
            cn_.value("select B0110 from " + SetTable("A055", package_.category).buffer() + " where A0100=?",
                      {listed.person})
                .toString(),
            listed.person};
        // Both sides are read again under the unit found in the reported buffer, or new reported
        // lines would stand beside computed ones sought under the old unit.
        out = {part(now, &SetTable::buffer), part(now, &SetTable::calculation)};
    }
    // Only lines that both sides have are compared: with 2 reported and 1 computed, the second
    // gets no marks. Column 0 is left out, being the same running number on both sides.
    for (size_t line = 0; line < out.reported.size() && line < out.computed.size(); ++line)
        for (int column = 1; column < out.reported[line].texts.size(); ++column)
            if (out.reported[line].texts[column] != out.computed[line].texts[column])
                out.reported[line].wrong << column;
    return out;
}

// The n-th order and the n-th wage record of a person stand in one line.
std::vector<Comparison::Line> Comparison::part(const common::PersonKey& person,
                                               QString (SetTable::*buffer)() const) const {
    // Rows with an empty Status2 don't count as lines. Two orders and one wage record give two
    // lines, the second with its wage columns empty.
    std::vector<Line> out;
    for (const QString set : {"A055", "A058"}) {
        const ado::Recordset rows =
            cn_.Execute("select * from " + (SetTable(set, package_.category).*buffer)() +
                            " where B0110=? and A0100=? and isnull(Status2,'')<>'' order by ID",
                        {person.unit, person.person});
        for (int line = 0; line < rows.RecordCount(); ++line) {
            // The sets share the lines, so one is added only where the earlier set had fewer rows;
            // "line" grows by one and can't skip past the end.
            if (line == int(out.size())) {
                out.push_back({{QString::number(line + 1)}, {}});
                out.back().texts.resize(fields_.size() + 1);
            }
            for (int i = 0; i < fields_.size(); ++i)
                if (fields_[i].set == set)
                    out[size_t(line)].texts[i + 1] =
                        values_.text(fields_[i], rows.at(line).value(fields_[i].name));
        }
    }
    return out;
}

}  // namespace signoff
