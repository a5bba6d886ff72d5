/*
 * Turns main records into rows of other sets, by SQL for a whole group of persons at once. A
 * caller picks an entry by name and category and hands over a condition, which is empty or begins
 * with "and", since it is put behind a finished where. Ordinary sets get a missing row inserted
 * and earlier fillings refreshed, while the wage set gets a record of the reform that becomes the
 * current one. Both ways fix the persons as keys first, so that the later statements concern the
 * same ones.
 */
#include "common/CurrentRows.h"
#include "common/Names.h"
#include "common/PersonKeys.h"
#include "common/WageAmounts.h"
#include "reform/Filled.h"
#include "reform/PaidWage.h"
#include "reform/Values.h"

namespace reform {

namespace {

// Columns of a set and what they get of the main record.
using Fields = QList<std::pair<QString, QString>>;

// Rows in which nothing is left of what was filled, and nothing was typed.
void removeEmptied(ado::Connection& cn, const QString& table, const common::PersonKeys& persons) {
    static const QStringList keys{"B0110", "A0100", "ID", "Status", "Status2", "Filled"};
    // Rows with an empty or null Filled stay, however bare they are; a lone comma already counts
    // as filled.
    QString emptied = " where Filled<>'' and " + persons.condition();
    const ado::Recordset columns = cn.Execute("select * from " + table + " where 1=0");
    for (int i = 0; i < int(columns.columns().size()); ++i)
        if (const QString name = columns.columnName(i); !keys.contains(name, Qt::CaseInsensitive))
            emptied += " and " + filledText(name) + "=''";
    // The persons are noted before the delete, because afterwards this condition finds nobody and
    // the repair wouldn't know whose rows went.
    const common::PersonKeys theirs(cn, "select B0110+A0100 from " + table + emptied);
    if (theirs.isEmpty()) return;
    cn.Execute("delete from " + table + emptied);
    common::repairCurrentRows(cn, table, theirs.query());
}

// Who has no record in the set gets one out of his main record. What the reform filled in it before follows
// that one.
Value firstRecord(const char* name, const char* categories, const char* id, const Fields& fields,
                  const QString& where) {
    return {name, categories, [=](ado::Connection& cn, const QString& category, const QString& condition) {
                const common::SetTable set(id, category);
                const QString table = set.name(), main = set.main().name();
                const common::PersonKeys persons(
                    cn, "select B0110+A0100 from " + main + " where 1=1" + condition);
                QStringList names, values, followed;
                QString notes;
                // A field is replaced where it is null or still marked as filled, so a typed value
                // stays. Where the condition no longer holds, due is null: the filled value is
                // taken back, and the row may end up empty.
                for (const auto& [field, value] : fields) {
                    const QString due = "case when " + where + " then " + value + " end";
                    names << field;
                    values << value;
                    followed << QString("%1=case when t.%1 is null or %2 then %3 else t.%1 end")
                                    .arg(field, isFilled(field, "t."), due);
                    notes += "+case when " + filledText("t." + field) + "=" + filledText(due) + " then " +
                             filledNote(field, "t.") + " else '' end";
                }
                // A new row starts with Filled=',' so that the updates below find it and add its
                // notes. Who has a row in the set already gets none.
                cn.Execute("insert into " + table + "(B0110,A0100,ID,Status,Status2,Filled," +
                           names.join(',') + ") select B0110,A0100,100,'1000000000','',','," +
                           values.join(',') + " from " + main + " where " + where + " and " +
                           persons.condition() + " and B0110+A0100 not in (select B0110+A0100 from " + table +
                           ")");
                // The order matters: the first update still needs the old notes to know what was
                // filled, the second compares the fields as now written with what is due and
                // rebuilds the notes. In one statement it would compare the old fields.
                for (const QString& change : {followed.join(','), "Filled=','" + notes})
                    cn.Execute("update t set " + change + " from " + table + " t inner join " + main +
                               " m on m.B0110=t.B0110 and m.A0100=t.A0100 where t.Filled<>'' and "
                               "t.B0110+t.A0100 in (" +
                               persons.query() + ")");
                removeEmptied(cn, table, persons);
            }};
}

Fields wageRecord(const QString& category) {
    if (category == "A001")
        return {{"E5803", "E0103"}, {"E5804", "E0104"}, {"E5805", "E0105"},
                {"E5806", "E0106"}, {"C5804", "E0175"}, {"E5831", "E0131"}};
    if (category == "A021")
        return {{"E5808", "E0108"},
                {"E5811", "isnull(E0111,0)"},
                {"I5807", "C0110"},
                {"C5804", "E0175"},
                {"E5831", "E0131"}};
    const auto gradeOf = [](const char* kind) {
        // Raises the last two digits of I0106 by ten: '203' gives 3+10, so '13'. For another C0128
        // the case yields null, so at most one of the three grade columns gets a value.
        return QString(
                   "case C0128 when '%1' then right('0'+cast(cast(right(I0106,2) as int)+10 as "
                   "varchar(3)),2) end")
            .arg(kind);
    };
    const PaidWage paid;
    return {{"C5806", "I0106"},        {"I5815", gradeOf("11")},
            {"I5806", gradeOf("12")},  {"I5816", gradeOf("13")},
            {"I5807", paid.post},      {"I5808", "C0172"},
            {"I5809", paid.scale},     {"C5804", paid.total() + "+isnull(C0174,0)"},
            {"E5831", paid.probation}, {"I5817", "E0104"},
            {"I5818", "A3102"},        {"I5819", "A3103"}};
}

// The record of the reform becomes the current one. That of an earlier run keeps the allowances that were
// entered in it.
void payReformed(ado::Connection& cn, const QString& category, const QString& condition) {
    const common::SetTable set("A058", category);
    const QString table = set.name(), main = set.main().name();
    const common::PersonKeys persons(cn, "select B0110+A0100 from " + main + " where 1=1" + condition);
    // A leading 1 in Status marks the current row. It is taken off first, so that the record
    // marked below is the person's one current row.
    cn.Execute("update " + table + " set Status='0000000000' where left(Status,1)='1' and " +
               persons.condition());
    const QString last = "(select max(w.ID) from " + table + " w where w.B0110+w.A0100=%1.B0110+%1.A0100%2)",
                  ofReform = "E5845='2006-07-01'";
    // The new row goes behind the last one: after ID 300 comes 400, and without rows 0+100=100.
    cn.Execute("insert into " + table + "(B0110,A0100,ID,Status,Status2,E5845) select B0110,A0100,isnull(" +
               last.arg(main, "") + ",0)+100,'','','2006-07-01' from " + main + " where " +
               persons.condition() + " and B0110+A0100 not in (select B0110+A0100 from " + table + " where " +
               ofReform + ")");
    QString values;
    for (const auto& [name, value] : wageRecord(category)) values += "," + name + "=" + value;
    cn.Execute("update t set Status='1000000000',E5881=0" + values + " from " + table + " t inner join " +
               main + " m on m.B0110=t.B0110 and m.A0100=t.A0100 where t." + ofReform + " and t.ID=" +
               last.arg("t", " and w." + ofReform) + " and t.B0110+t.A0100 in (" + persons.query() + ")");
    // The sum needs a statement of its own, because an update reads the columns as they were
    // before it and would add up old amounts.
    const common::WageAmounts amounts(cn, set);
    if (amounts.hasWhole())
        cn.Execute("update " + table + " set C5877=" + amounts.sum() + " where left(Status,1)='1' and " +
                   persons.condition());
}

}  // namespace

// For A021 the last digit is turned round: '0203' gives 5-3, so '2', and '0200' gives '5'. '0205'
// would come to 0 and gets '6' instead.
QString reformedPost(const QString& category) {
    if (category == "A002") return "I0106";
    return category == "A001" ? "right(C0117,2)"
                              : "case G0114 when '0205' then '6' else cast(5-cast(right(G0114,1) as int) as "
                                "varchar(1)) end";
}

const std::vector<Value>& resultSets() {
    // The branches compare text in order, each taking what the one before left: with C0128 '12',
    // '205' is past '204' and gives '202', while '213' falls through to '205'.
    const Fields post{
        {"C3001",
         "case when C0128<>'12' then I0106 when I0106<='204' then '201' when I0106<='207' then '202' when "
         "I0106<='210' then '203' when I0106<='212' then '204' else '205' end"},
        {"C3002", "isnull(case C0128 when '11' then C0150 when '12' then C0151 else C0152 end,G0132)"},
        {"C3008", reformedPost("A002")}};
    // The third argument is the set that is written. A007 and A013 both lead A002 to A030, so the
    // second of them finds the row and just refreshes it.
    static const std::vector<Value> out{
        firstRecord("A004", "A001 A002 A021", "A004", {{"A0405", "G0144"}}, "isnull(G0144,'')<>''"),
        firstRecord("A007", "A001", "A007",
                    {{"A0707", "G0132"},
                     {"A0724", reformedPost("A001")},
                     {"C0716", "'2'+right(C0117,2)"},
                     {"C0703", "C0101"},
                     {"E0705", "case left(C0117,1) when '1' then '1' else '3' end"},
                     {"E0727", "right(C0118,2)"}},
                    "isnull(C0117,'')<>'' and A0141<'2006-07-01'"),
        firstRecord("A013", "A021", "A013",
                    {{"A1305", reformedPost("A021")}, {"C1301", "G0115"}, {"G1301", "C0101"}},
                    "G0114 between '0200' and '0205' and A0141<'2006-07-01'"),
        // Institutions keep all posts in one set.
        firstRecord("A007", "A002", "A030", post, "isnull(I0106,'')<>''"),
        firstRecord("A013", "A002", "A030", post, "isnull(I0106,'')<>''"),
        {"A058", "A001 A002 A021", payReformed},
    };
    return out;
}

}  // namespace reform
