#include "common/WorkTable.h"

#include "common/Names.h"

namespace common {

WorkTable::WorkTable(ado::Connection& cn, const QString& prefix) : cn_(cn), name_(workTable(prefix)) {}

WorkTable::~WorkTable() {
    if (name_.isEmpty() || cn_.State() == 0) return;
    try {
        cn_.Execute("drop table " + bracketed(name_));
    } catch (const ado::Error&) {
        // Nobody made it, or a failed transaction took it along; else it goes with the connection.
    }
}

}  // namespace common
