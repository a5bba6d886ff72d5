/*
 * Clears the wage orders of persons who are about to leave a category, either by filing them or by
 * giving them up. Both ways choose from the order buffer of A055, but by different conditions:
 * waiting picks whose orders may be filed, open whose orders may be dropped. The functions that
 * return names use the same conditions as toStandard and giveUp, so what is shown beforehand
 * matches what is then done, as long as the orders don't change in between.
 */
#include "persons/clsSalaryRecordToDb.h"

#include "business/BusinessRows.h"
#include "business/BusinessUndo.h"
#include "business/Filing.h"
#include "business/OrderMarks.h"
#include "common/SavedOrders.h"
#include "common/Tables.h"
#include "common/TransferMark.h"
#include "common/WorkTable.h"
#include "files/Log.h"

namespace persons {

using common::PersonKeys;
using common::SetTable;

// Joined keys of those whose orders may be settled.
QString clsSalaryRecordToDb::waiting(const PersonKeys& persons) const {
    using namespace business;
    // One order that failed or was reported keeps its person out altogether, even if his others
    // could be filed. The result is the text of a query, to be put into others.
    const QString orders = SetTable("A055", category_).buffer();
    return QString(
               "select distinct B0110+A0100 from %1 where %2 and B0110+A0100 not in (select B0110+A0100 "
               "from %1 where %3 or not %4)")
        .arg(orders, persons.condition(), hasFailed(), isUnreported());
}

QStringList clsSalaryRecordToDb::names(const QString& keyQuery) const {
    QStringList out;
    for (const ado::Row row : cn_.Execute("select A0101 from " + SetTable("A001", category_).name() +
                                          " where B0110+A0100 in (" + keyQuery + ") order by ID"))
        out << row.text(0).trimmed();
    return out;
}

QStringList clsSalaryRecordToDb::namesToSettle(const PersonKeys& persons) const {
    return names(waiting(persons));
}

// The try block spans the whole function, so the transaction has ended before a handler logs the
// error.
void clsSalaryRecordToDb::toStandard(const PersonKeys& persons) try {
    ado::Transaction transaction(cn_, category_);
    // Chosen before anything is written; every step below works on these same persons.
    const PersonKeys filed(cn_, waiting(persons));
    business::BusinessSettings settings;
    settings.PersonType = category_;
    const QStringList sets = business::SelectSet(cn_, category_);
    for (const char* set : {"A055", "A058"}) {
        const SetTable table(set, category_);
        business::giveWay(cn_, table.name(), table.buffer(), filed.condition());
        cn_.Execute("update " + table.buffer() + " set Status2='' where " + common::isHistory() + " and " +
                    filed.condition());
    }
    // Has its turn while the buffer rows still stand; the loop below deletes them.
    business::BusinessRows(cn_, settings, sets, {}).showBuffered(filed);
    for (const QString& set : sets) {
        const SetTable table(set, category_);
        if (table.isMain()) continue;
        // Noted before the deletion, since afterwards the buffer no longer tells who had rows in
        // this set.
        const PersonKeys changed(
            cn_, "select distinct B0110+A0100 from " + table.buffer() + " where " + filed.condition());
        // Clears Status2 except for the transfer mark, which has to survive. The isnull makes the
        // comparison hold for null as well.
        cn_.Execute("update " + table.name() + " set Status2=null where isnull(Status2,'')<>? and " +
                        filed.condition(),
                    {common::transferMark});
        for (const QString& buffer : {table.buffer(), table.calculation()})
            cn_.Execute("delete from " + buffer + " where " + filed.condition());
        business::settleBeside(cn_, table, changed);
    }
    transaction.commit();
} catch (const ado::Error& error) {
    // A stop by the user passes unchanged. Any other database error becomes NotFiled, which
    // Attempt in TraPerson.cpp lets through instead of trying in halves.
    if (error.number() == tsql::Stopped) throw;
    files::log("Filing before a transfer: " + error.text());
    throw NotFiled(error.text().toStdString());
}

// Condition on orders: of persons none of whose orders is under way.
QString clsSalaryRecordToDb::open(const PersonKeys& persons) const {
    // Unlike waiting, this excludes only persons with a reported order; a failed one may be given
    // up.
    return persons.condition() + " and B0110+A0100 not in (select B0110+A0100 from " +
           SetTable("A055", category_).buffer() + " where M5504=" + common::quoted(business::Reported) + ")";
}

QStringList clsSalaryRecordToDb::namesWithOpenOrders(const PersonKeys& persons) const {
    return names("select B0110+A0100 from " + SetTable("A055", category_).buffer() + " where " +
                 open(persons));
}

QStringList clsSalaryRecordToDb::openOrders(const PersonKeys& persons) const {
    return common::savedOrders(cn_, category_, open(persons));
}

void clsSalaryRecordToDb::giveUp(const PersonKeys& persons) {
    const common::WorkTable chosen(cn_, "GivenUp");
    ado::Transaction transaction(cn_, category_);
    // Several rows with the same person and Status2 give one entry. The list is written down
    // before removeBusinesses starts, so it doesn't depend on order rows that disappear meanwhile.
    cn_.Execute("select distinct B0110+A0100 person,Status2 into " + chosen + " from " +
                SetTable("A055", category_).buffer() + " where " + open(persons));
    business::removeBusinesses(cn_, category_, chosen);
    transaction.commit();
}

}  // namespace persons
