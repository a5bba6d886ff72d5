/*
 * Settles on entry which databases are worked on, the connection's default first, and keeps the
 * visible units in step with each refresh.
 */
#include "dept/Session.h"

#include "start/SuiteConfig.h"

namespace dept {

int Session::enter(const start::Work&) {
    refresh();
    databases_ = {MainCn.DefaultDatabase()};
    const QString calculation = start::SuiteConfig().CALDatabase();
    // A calculation database equal to the default is not listed twice.
    if (calculation.compare(databases_.first(), Qt::CaseInsensitive) != 0 &&
        ado::databases(MainCn).contains(calculation, Qt::CaseInsensitive))
        databases_ << calculation;
    return 0;
}

void Session::refresh() {
    start::Session::refresh();
    visible_ = rights().units();
}

}  // namespace dept
