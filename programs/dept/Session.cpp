/*
 * Rereads the user's unit rights and gathers the databases that changes to the organisation work
 * on.
 */
#include "dept/Session.h"

#include "common/Databases.h"
#include "start/SuiteConfig.h"

namespace dept {

int Session::enter(const start::Work&) {
    refresh();
    databases_ = {MainCn.DefaultDatabase()};
    const QString calculation = start::SuiteConfig().CALDatabase();
    if (ado::databases(MainCn).contains(calculation, Qt::CaseInsensitive)) {
        common::requireDatabase(MainCn, calculation, common::Role::Calculation);
        databases_ << calculation;
    }
    return 0;
}

void Session::refresh() {
    start::Session::refresh();
    // The base call comes first, because this takes its copy from rights().
    visible_ = rights().units();
}

}  // namespace dept
