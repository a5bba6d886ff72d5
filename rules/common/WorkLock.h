#pragma once

#include <QString>
#include <QStringList>

#include "ado/Connection.h"

namespace common {

// A user as others read him: "李梅（LI）".
QString userText(ado::Connection& cn, const QString& user);

// A work table of this name says that somebody works on something, and who it is. It goes with the
// connection. Throws when it is there already.
void takeWorkLock(ado::Connection& cn, const QString& table);
// For whoever comes too late.
QString takenBy(ado::Connection& cn, const QString& table);
// Who has one whose name is like one of the patterns: "李梅（LI）".
QStringList holdersOf(ado::Connection& cn, const QStringList& patterns);

}  // namespace common
