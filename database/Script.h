#pragma once

#include <QString>

class QTextStream;
namespace ado {
class Connection;
}

namespace database {

// Runs the batches of a script, ended by lines "go", and writes their results tab-separated.
// A failing batch changes nothing and writes its error; the next one runs. Answers whether all succeeded.
bool runScript(ado::Connection& connection, const QString& script, QTextStream& out);

}  // namespace database
