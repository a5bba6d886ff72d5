#pragma once

#include <QString>
#include <vector>

#include "paydesk/Session.h"
#include "start/Launcher.h"

namespace paydesk {

// An entry of the list bar: a program of the suite or a wage business.
struct Entry {
    QString group, caption, icon;
    QString program;    // name for the launcher; empty for a business
    BusinessItem item;  // of a business
};

// Programs that the user may start and that are installed.
std::vector<Entry> programs(Session& session, const start::Launcher& launcher);

// Wage businesses of the current categories of persons and units that the user may carry out.
std::vector<Entry> businesses(Session& session);

}  // namespace paydesk
