/*
 * Holds a category by creating a global temporary table named after database and category, and
 * gives it up by dropping that table.
 */
#include "business/BusinessLock.h"

#include "common/Tables.h"
#include "platform/files/Log.h"

namespace business {

BusinessLock::BusinessLock(ado::Connection& cn, const QString& category)
    : cn_(cn), table_("##GZLock_" + cn.DefaultDatabase().toUpper() + "_" + category.toUpper()) {
    try {
        cn.Execute("create table " + common::bracketed(table_) + "(run bit null)");
    } catch (const ado::Error&) {
        // Only an existing table means that somebody holds the category.
        if (common::hasTable(cn, table_)) throw BusinessRefused("有其他用户正在操作，请稍后再试。");
        throw;
    }
}

BusinessLock::~BusinessLock() {
    files::tolerate("release of a business", [this] { common::dropWorkTable(cn_, table_); });
}

}  // namespace business
