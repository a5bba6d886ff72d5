/*
 * Holds a category of a database by creating a global temporary table under a name made from both.
 */
#include "business/BusinessLock.h"

#include "common/Tables.h"
#include "common/WorkLock.h"

namespace business {

BusinessLock::BusinessLock(const ado::Connection& cn, const QString& category) {
    const QString table = "##GZLock_" + cn.DefaultDatabase().toUpper() + "_" + category.toUpper();
    // A connection of its own keeps the lock apart from cn's transactions.
    cn_.OpenBeside(cn);
    const auto take = [&] { common::takeWorkLock(cn_, table); };
    try {
        take();
    } catch (const ado::Error&) {
        // If the table exists, its holder is reported; otherwise one more attempt is made, whose
        // error goes to the caller.
        if (common::hasTable(cn_, table)) throw BusinessRefused(common::takenBy(cn_, table));
        take();  // whoever held it has just gone
    }
}

void BusinessLock::createTable(const QString& name, const QString& columns) {
    cn_.Execute("create table " + name + "(" + columns + ")");
}

}  // namespace business
