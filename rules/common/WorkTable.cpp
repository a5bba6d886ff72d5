#include "common/WorkTable.h"

#include "common/Names.h"
#include "common/Tables.h"

namespace common {

WorkTable::WorkTable(ado::Connection& cn, const QString& prefix) : cn_(cn), name_(workTable(prefix)) {}

WorkTable::~WorkTable() {
    if (name_.isEmpty() || cn_.State() == 0) return;
    try {
        dropWorkTable(cn_, name_);
    } catch (const ado::Error&) {
        // A failed transaction takes the table along, else it goes with the connection.
    }
}

}  // namespace common
