/*
 * Answers calls of stored procedures with functions that get the connection and the arguments by
 * position; a missing argument reads as an empty text or 0. Those that work on many persons first
 * put their keys into a PersonKeys table, so that later statements don't depend on the query that
 * named them. Where current marks are at stake, the old ones are cleared and repairCurrentRows
 * then settles the new ones.
 */
#include "common/Procedures.h"

#include "common/CurrentRows.h"
#include "common/PersonSets.h"
#include "common/Records.h"
#include "common/Tables.h"

namespace common {

namespace {

using ado::Connection;
using ado::Recordset;

// "A055A001|A058A001|" -> set tables that exist
QStringList listedTables(Connection& cn, const QString& list) {
    QStringList out;
    // The names go into statements as they are, so an entry that isn't the name of a set table is
    // dropped, and so is one without a table here.
    for (const QString& entry : list.split('|', Qt::SkipEmptyParts)) {
        const QString name = entry.trimmed();
        if (isSetTable(name) && hasTable(cn, name)) out << name;
    }
    return out;
}

// Taken before anything is emptied: the table may be one of those.
QString personsOf(const QVariant& table) {
    return "select distinct B0110+A0100 from " + bracketed(table.toString());
}

// An unknown user gives a recordset without rows.
Recordset isManager(Connection& cn, const QVariantList& arguments) {
    return cn.Execute("select Manager from SM_UserId where UserName=?", {arguments.value(0).toString()});
}

// Database, category, table of persons, and 1 to fetch their sets or else to return their buffers.
Recordset ioTrans(Connection& cn, const QVariantList& arguments) {
    const PersonSets sets(cn, arguments.value(0).toString(), arguments.value(1).toString().trimmed());
    const PersonKeys persons(cn, personsOf(arguments.value(2)));
    // One transaction spans both steps of fetching, since the copies are empty between them.
    ado::Transaction transaction(cn, arguments.value(1).toString().trimmed());
    // After empty and fetch the copies hold these persons and nobody else. Another number, or
    // none, means the way back.
    if (arguments.value(3).toInt() == 1) {
        sets.empty();
        sets.fetch(persons);
    } else {
        sets.returnBuffers(persons);
    }
    transaction.commit();
    return {};
}

Recordset ioView(Connection& cn, const QVariantList&) {
    for (
        const ado::Row row : cn.Execute(
            "select name from sysobjects where xtype='U' and name like 'GZ_A[0-9][0-9][0-9]A[0-9][0-9][0-9]'")) {
        // GZ_A055A001 is cut into the set A055 and the category A001.
        const SetTable table(row.text(0).mid(3, 4), row.text(0).mid(7, 4));
        // A view that exists stays as it is. "union all" joins columns by position, so a set and
        // its buffer need the same columns in the same order.
        if (hasTable(cn, table.name()) && !hasTable(cn, table.viewAll()))
            cn.Execute("create view " + table.viewAll() + " as select * from " + table.name() +
                       " union all select * from " + table.buffer());
    }
    return {};
}

// Takes the rows of a business off the sets of its persons; their latest remaining row is current again.
Recordset deleteBusinessData(Connection& cn, const QVariantList& arguments) {
    ado::Transaction transaction(cn);
    const PersonKeys persons(cn, personsOf(arguments.value(2)));
    for (const QString& table : listedTables(cn, arguments.value(0).toString())) {
        // The mark in Status2 tells which rows belong to the business.
        cn.Execute("delete from " + table + " where Status2=? and " + persons.condition(),
                   {arguments.value(3).toString()});
        // Marks that are left go too, so that the repair below starts from persons without a
        // current row.
        cn.Execute("update " + table + " set Status='0000000000' where left(Status,1)='1' and " +
                   persons.condition());
        repairCurrentRows(cn, table, persons.query());
    }
    transaction.commit();
    return {};
}

// For every set the persons' rows of its buffer take the place of those with the same mark, or follow the
// others.
Recordset showBuffers(Connection& cn, const QVariantList& arguments) {
    const QString category = arguments.value(2).toString().trimmed();
    ado::Transaction transaction(cn, category);
    // Here the argument is a key query itself, not the name of a table as in the procedures above.
    const PersonKeys persons(cn, arguments.value(0).toString());
    for (const QString& set : setIds(arguments.value(1).toString())) {
        const SetTable table(set, category);
        if (!hasTable(cn, table.name()) || !hasTable(cn, table.buffer())) continue;
        // Called again, the rows of the last time go first.
        cn.Execute("delete from " + table.name() + " where " + persons.condition() +
                   " and exists(select * from " + table.buffer() + " b where b.B0110=" + table.name() +
                   ".B0110 and b.A0100=" + table.name() + ".A0100 and b.ID=" + table.name() +
                   ".ID and isnull(b.Status2,'')=isnull(" + table.name() + ".Status2,''))");
        // Only persons with rows in the buffer lose their mark; the others get nothing new and
        // keep their current row. If the set has 100 and 200 and the buffer 300, then 200 loses it
        // and 300 is copied. On a second call the old 300 is deleted above and comes in again.
        cn.Execute(
            "update " + table.name() +
            " set Status='0000000000' where left(Status,1)='1' and B0110+A0100 in (select B0110+A0100 from " +
            table.buffer() + " where " + persons.condition() + ")");
        copyRows(cn, table.buffer(), table.name(), persons.condition());
        repairCurrentRows(cn, table.name(), persons.query());
    }
    transaction.commit();
    return {};
}

// "A001" + category, '', unit, person, 0, 0
Recordset deletePerson(Connection& cn, const QVariantList& arguments) {
    // "A001A017" gives the category A017.
    const QString category = arguments.value(0).toString().trimmed().right(4).toUpper();
    Records(cn, SetTable("A001", category))
        .removePerson({arguments.value(2).toString(), arguments.value(3).toString()});
    return {};
}

// Calls of such a procedure succeed and get an empty answer.
Recordset nothing(Connection&, const QVariantList&) {
    return {};
}

}  // namespace

void registerProcedures() {
    ado::registerProcedure("sp_F_TKP_IsManger", isManager);
    ado::registerProcedure("VQXP_IO_TRANS", ioTrans);
    ado::registerProcedure("VQXP_IO_VIEW", ioView);
    ado::registerProcedure("VQXP_DelBusinessData", deleteBusinessData);
    ado::registerProcedure("VQXP_CHECKA055A058NEW", nothing);
    ado::registerProcedure("VQX_HTSJ", showBuffers);
    ado::registerProcedure("vqxp_deleteUnit_or_Person", deletePerson);
}

}  // namespace common
