#pragma once

#include <QString>

#include "ado/Presence.h"
#include "ado/Sqlite.h"
#include "tsql/Translator.h"

namespace ado {

// The "##" tables of an installation and their owners. A table belongs to the connection that made it, and
// goes with it, however it ends.
class WorkTables {
  public:
    WorkTables(Sqlite& files, Presence& presence) : files_(files), presence_(presence) {}

    void open();
    // Connections have numbers, by which everybody knows whether they are still there.
    qint64 enter() { return presence_.enter(); }
    void leave(qint64 connection);
    // Tables of programs that are gone would keep a business locked for ever.
    void sweep();
    void noteOwner(qint64 connection, const tsql::Plan& plan);

  private:
    Sqlite& files_;
    Presence& presence_;
};

}  // namespace ado
