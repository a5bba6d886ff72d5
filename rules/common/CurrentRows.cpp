/*
 * Searches for persons or units whose rows don't hold exactly one current Status, and moves the
 * mark to one row. doModify gathers the sets from a category's business items and hands them one
 * by one to doModifySetId, which runs the repair on those of the set's three tables that exist and
 * have a Status.
 */
#include "common/CurrentRows.h"

#include "common/Tables.h"

namespace common {

void repairCurrentRows(ado::Connection& cn, const QString& table, const QString& persons) {
    const bool isOfPersons = hasColumn(cn, table, "A0100");
    // "persons" goes into the statement as text, so its query must yield keys joined in this same
    // order. In a table without A0100 they are compared with B0110 alone.
    const QString key = isOfPersons ? "B0110+A0100" : "B0110",
                  scope = persons.isEmpty() ? QString() : " and " + key + " in (" + persons + ")",
                  wrong = " from " + bracketed(table) + " where B0110<>''" +
                          (isOfPersons ? " and A0100<>''" : "") + " and ID is not null" + scope +
                          " group by " + key +
                          " having sum(case when left(Status,1)='1' then 1 else 0 end)<>1";
    // Mostly there is none. To find that out costs less than an update of no row, and keeps nobody waiting.
    if (!cn.value("select top 1 max(ID) ID" + wrong).isValid()) return;
    // Suppose rows 1 and 2 are current and row 3 isn't: the sum is 2, so row 3 gets the mark and
    // the others lose it. A single current row stays even when a greater ID exists, because its
    // sum is 1.
    cn.Execute("update T set Status=case when T.ID=latest.ID then '1000000000' else '0000000000' end from " +
               bracketed(table) + " T inner join (select " + key + " person,max(ID) ID" + wrong +
               ") latest on T.B0110" + (isOfPersons ? "+T.A0100" : "") +
               "=latest.person where T.ID=latest.ID or left(T.Status,1)='1'");
}

void clsModifyStatus::doModify(const QString& typeId, const QString& persons) {
    if (!isId(typeId.trimmed().toUpper()) || !cn_.mayWrite(SetTable("A001", typeId).name())) return;
    QString listed;
    for (const ado::Row row :
         cn_.Execute("select SetidList from GZ_BusinessItem where Typeid=?", {typeId.trimmed()}))
        listed += row.text(0) + ",";
    const QStringList sets = setIds(listed);
    for (int i = 0; i < sets.size(); ++i) {
        if (progress) progress(i, int(sets.size()));
        doModifySetId(sets[i], typeId, persons);
    }
}

void clsModifyStatus::doModifySetId(const QString& setId, const QString& typeId, const QString& persons) {
    if (!isId(setId.trimmed().toUpper()) || !isId(typeId.trimmed().toUpper())) return;
    const SetTable table(setId, typeId);
    for (const QString& name : {table.name(), table.buffer(), table.calculation()})
        if (hasTable(cn_, name) && hasColumn(cn_, name, "Status")) repairCurrentRows(cn_, name, persons);
}

}  // namespace common
