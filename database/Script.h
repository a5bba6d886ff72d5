#pragma once

#include <QString>

class QTextStream;
namespace ado {
class Connection;
}

namespace database {

// Runs the batches of a script, ended by lines "go", and writes their results tab-separated.
// A failing batch writes its error and the next one runs. Answers whether all succeeded.
bool runScript(ado::Connection& connection, const QString& script, QTextStream& out);

}  // namespace database
