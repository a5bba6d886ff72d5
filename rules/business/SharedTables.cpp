/*
 * Brings the calculation database's copies of shared tables up to date in one transaction,
 * emptying and refilling those that exist and creating the others.
 */
#include "business/SharedTables.h"

#include "common/Tables.h"

namespace business {

namespace {

// The brackets make the underscore literal, since LIKE takes a bare one for any character. AND
// binds before OR, so the excluded names limit the first pattern only; the query has to put the
// whole in parentheses.
constexpr const char* shared =
    "name like 'sr[_]%' and name not in ('sr_pno','sr_cx','sr_send_precept') or name like 'dep[_]%' or name "
    "like 'SM[_]User%' or "
    "name like 'ST[_]%' or name like 'ZZ[_]%' or name like 'tj%' or name like 'rpt[_]%' or name like "
    "'mb[_]%' or "
    "name in ('GZ_BusinessItem','Gz_businessType','GZ_SendScheme','GZ_InitPD')";

}  // namespace

// Views that the calculation database has too follow its tables; of others it gets the rows.
void refreshSharedTables(ado::Connection& standard, const QString& calculation) {
    if (standard.sharesTables()) return;
    ado::Transaction transaction(standard);
    for (const ado::Row row :
         standard.Execute("select name from sysobjects where (xtype='U' or xtype='V' and name not in (select "
                          "name from " +
                          common::bracketed(calculation) + "..sysobjects where xtype='V')) and (" +
                          QString(shared) + ")")) {
        const QString name = row.text(0), table = common::bracketed(name),
                      copy = common::bracketed(calculation) + "..";
        if (common::hasTable(standard, copy + name)) {
            // The table is emptied, not dropped, so its definition and keys survive.
            standard.Execute("delete from " + copy + table);
            common::copyRows(standard, name, copy + name);
        } else {
            // SELECT INTO creates the columns and rows, but no keys or indexes.
            standard.Execute("select * into " + copy + table + " from " + table);
        }
    }
    transaction.commit();
}

}  // namespace business
