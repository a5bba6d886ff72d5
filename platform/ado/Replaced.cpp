/*
 * Enters a work table under another table's database and lower-case name in the server's map of
 * replacements, and takes it out at the end, each time under a Turn.
 */
#include "ado/Replaced.h"

#include "ado/Engine.h"
#include "ado/Turn.h"

namespace ado {

Replaced::Replaced(const Connection& connection, const QString& table, const QString& workTable)
    : engine_(Engine::of(connection)),
      name_(connection.DefaultDatabase().toStdString() + "." + tsql::lower(table.toStdString())) {
    const Turn turn;
    Engine::of(connection)->server().tables().replaced[name_] = workTable.toStdString();
}

Replaced::~Replaced() {
    const Turn turn;
    // Held weakly: if the engine is gone, nothing needs undoing.
    if (const std::shared_ptr<Engine> engine = engine_.lock())
        engine->server().tables().replaced.erase(name_);
}

}  // namespace ado
