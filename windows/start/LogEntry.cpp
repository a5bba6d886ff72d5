/*
 * Enters a module in the operation log from a timer, and marks its end in the destructor.
 */
#include "start/LogEntry.h"

#include "ado/Patience.h"

namespace start {

namespace {

constexpr int hardlyNoticed = 20, atTheEnd = 2000, firstPause = 1000;  // milliseconds

}  // namespace

LogEntry::LogEntry(SysCommon& services, const QString& module) : services_(services), module_(module) {
    again_.setSingleShot(true);
    again_.callOnTimeout([this] { enter(); });
    again_.start(0);  // when the window is there
}

LogEntry::~LogEntry() {
    const ado::Patience little(atTheEnd);
    // Not entered yet: a last try, with more patience, gives LogLeave() its row.
    if (id_ == 0) id_ = services_.LogEnter(module_);
    services_.LogLeave(id_);
}

void LogEntry::enter() {
    const ado::Patience little(hardlyNoticed);
    if (!ado::Turn::isElsewhere()) id_ = services_.LogEnter(module_);
    // The pauses grow from 0 to 1000, 3000 and 7000 milliseconds, and so on.
    if (id_ == 0) again_.start(firstPause + 2 * again_.interval());
}

}  // namespace start
