#pragma once

#include <QString>

namespace ado {

// Prepares an installation that nobody has open for the first one who comes in after a crash.
//
// A commit over several databases is done when SQLite removes its super-journal, the file in which the
// journals of the databases meet. They name it by its whole path: in a folder that was moved or copied since,
// SQLite doesn't find it, takes the commit for done and throws the journals away, though some databases are
// written and others aren't. Here such journals lose that name, so that each takes its own database back.
void settleJournals(const QString& folder);

}  // namespace ado
