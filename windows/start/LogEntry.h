#pragma once

#include <QTimer>

#include "start/SysCommon.h"

namespace start {

// A row of the operation log, for as long as this object lives. Nobody waits for it: while others write, it
// tries again a moment later.
class LogEntry {
  public:
    LogEntry(SysCommon& services, const QString& module);
    ~LogEntry();
    LogEntry(const LogEntry&) = delete;
    LogEntry& operator=(const LogEntry&) = delete;

  private:
    void enter();

    SysCommon& services_;
    const QString module_;
    QTimer again_;
    int id_ = 0;
};

}  // namespace start
