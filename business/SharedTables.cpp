/*
 * Copies the shared tables of the standard database, chosen by name patterns, into the calculation
 * database, all in one transaction.
 */
#include "paydesk/SharedTables.h"

#include "common/Tables.h"
#include "paydesk/Session.h"

namespace paydesk {

namespace {

// The brackets in [_] make the underscore literal; a bare one would match any character in like.
constexpr const char* shared =
    "name like 'sr[_]%' and name not in ('sr_pno','sr_cx','sr_send_precept') or name like 'dep[_]%' or name "
    "like 'SM[_]User%' or "
    "name like 'ST[_]%' or name like 'ZZ[_]%' or name like 'tj%' or name like 'rpt[_]%' or name like "
    "'mb[_]%' or "
    "name in ('GZ_BusinessItem','Gz_businessType','GZ_SendScheme','GZ_InitPD')";

}  // namespace

void refreshSharedTables(Session& session) {
    const QString calculation = session.CalcDatabaseName + "..";
    ado::Connection& cn = session.StandardCn;
    ado::Transaction transaction(cn);
    for (const ado::Row row :
         cn.Execute("select name from sysobjects where xtype='U' and (" + QString(shared) + ")")) {
        const QString name = row.text(0), table = common::bracketed(name), copy = calculation + table;
        if (common::hasTable(cn, calculation + name)) {
            // An existing copy is emptied and refilled, so it keeps its own definition; a missing
            // one is created by select into.
            cn.Execute("delete from " + copy);
            common::copyRows(cn, name, calculation + name);
        } else {
            cn.Execute("select * into " + copy + " from " + table);
        }
    }
    transaction.commit();
}

}  // namespace paydesk
