/*
 * Moves a category's sets between the standard and the calculation database. fetch and saveBuffers
 * call the same procedure with 1 or 0 as the last argument for the direction; file writes passed
 * rows straight into the standard sets. saveBuffers opens no transaction, so its caller must hold
 * one, whereas fetch, empty and file open their own.
 */
#include "business/PersonCopies.h"

#include "common/CurrentRows.h"
#include "common/PersonKeys.h"
#include "common/Tables.h"

namespace business {

PersonCopies::PersonCopies(ado::Connection& calculation, ado::Connection& standard,
                           const BusinessSettings& settings)
    : cn_(calculation),
      standard_(standard),
      settings_(settings),
      sets_(SelectSet(standard, settings.PersonType)) {
    for (const QString& set : sets_)
        for (ado::Connection* cn : {&cn_, &standard_}) common::ensureSetBuffers(*cn, settings_.table(set));
}

void PersonCopies::fetch(const QString& persons) {
    ado::Transaction transaction(cn_);
    cn_.Call("VQXP_IO_TRANS", {standard_.DefaultDatabase(), settings_.PersonType, persons, 1});
    common::clsModifyStatus(cn_).doModify(settings_.PersonType);
    transaction.commit();
}

void PersonCopies::empty() {
    ado::Transaction transaction(cn_);
    // refresh takes its persons from the main table; with that emptied it fetches nobody, which
    // clears the other sets too.
    cn_.Execute("delete from " + settings_.mainTable().name());
    refresh();
    transaction.commit();
}

void PersonCopies::saveBuffers(const QString& persons) {
    cn_.Call("VQXP_IO_TRANS", {standard_.DefaultDatabase(), settings_.PersonType, persons, 0});
}

QString PersonCopies::stamp(const QString& persons) const {
    // Two unmarked orders with IDs 5 and 6 give "2,11,0"; once one of them gets M5504 '2' the
    // answer is "2,11,2".
    const ado::Recordset orders =
        cn_.Execute("select count(*),sum(ID),sum(cast(isnull(M5504,'') as int)) from " +
                    standard_.DefaultDatabase() + ".." + settings_.table("A055").buffer() +
                    " where B0110+A0100 in (select B0110+A0100 from " + persons + ")");
    return orders.row().text(0) + "," + orders.row().text(1) + "," + orders.row().text(2);
}

void PersonCopies::file(const QString& mark, bool overwrite) {
    ado::Transaction transaction(cn_);
    const common::PersonKeys passed(
        cn_, "select B0110+A0100 from " + settings_.table("A055").name() +
                 " where left(Status,1)='1' and M5503='1' and Status2=" + common::quoted(mark));
    const QString current = " where left(Status,1)='1' and " + passed.condition();
    for (const QString& set : settings_.sets) {
        const QString table = settings_.table(set).name(),
                      target = standard_.DefaultDatabase() + ".." + table;
        if (settings_.table(set).isMain()) continue;
        // The old current rows go or lose their flag before the copy, else the new rows would be
        // hit too.
        cn_.Execute(overwrite ? "delete from " + target + current
                              : "update " + target + " set Status='0000000000'" + current);
        common::copyRows(cn_, table, target, "Status2=? and " + passed.condition(), {mark});
        // Without a mark the filed rows count as settled.
        cn_.Execute("update " + target + " set Status2='' where Status2=?", {mark});
    }
    transaction.commit();
}

}  // namespace business
