#include "ado/WorkTables.h"

#include <vector>

namespace ado {

void WorkTables::open() {
    files_.attachTempdb();
    files_.direct("create table if not exists tempdb.\"~owners\"(name text primary key,owner integer)");
    sweep();
}

// From here on everybody sees that the connection's tables have no owner, also when they can't be dropped
// now.
void WorkTables::leave(qint64 connection) {
    presence_.leave(connection);
    if (!files_.isLost()) sweep();
}

void WorkTables::sweep() {
    if (sqlite3_db_readonly(files_.handle(), "tempdb") == 1) return;  // an installation that may only be read
    files_.holdTempdb();
    for (sqlite3_stmt* s = nullptr; (s = sqlite3_next_stmt(files_.handle(), s));)
        if (sqlite3_stmt_busy(s)) return;  // a table can't be dropped while a statement runs
    sqlite3_stmt* owners = files_.prepared("select distinct owner from tempdb.\"~owners\"");
    std::vector<qint64> gone;
    int code = SQLITE_ROW;
    while ((code = sqlite3_step(owners)) == SQLITE_ROW)
        if (const qint64 owner = sqlite3_column_int64(owners, 0); !presence_.isHere(owner))
            gone.push_back(owner);
    sqlite3_reset(owners);
    if (code != SQLITE_DONE) files_.fail(code);
    for (const qint64 owner : gone) {
        for (const Row row : files_.direct("select name from tempdb.\"~owners\" where owner=?", {owner}))
            files_.direct("drop table if exists tempdb." + tsql::quoted(row.text(0).toStdString()));
        files_.direct("delete from tempdb.\"~owners\" where owner=?", {owner});
    }
}

void WorkTables::noteOwner(qint64 connection, const tsql::Plan& plan) {
    if (plan.writes != "tempdb") return;
    const QString name = QString::fromStdString(plan.target);
    if (plan.change == tsql::Plan::Makes)
        files_.direct("insert or replace into tempdb.\"~owners\" values(?,?)", {name, connection});
    else if (plan.change == tsql::Plan::Drops)
        files_.direct("delete from tempdb.\"~owners\" where name=? collate nocase", {name});
}

}  // namespace ado
