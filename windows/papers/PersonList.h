#pragma once

#include "ado/Connection.h"
#include "common/Names.h"
#include "start/PersonList.h"

namespace papers {

// Persons or units of a key query as lists show them: B0110, A0100 and name. The order is that of the file
// "A001Sort.TXT", where an office has put one beside the programs: fields as "A058&&%%E5803&&%%1", each on a
// line or behind a comma, with "0" the smallest first. Of sub-sets the current rows count.
ado::Recordset readListed(ado::Connection& cn, const common::SetTable& main, const QString& keys);
// Reads them into a list while the windows live.
void showListed(start::PersonList& list, ado::Connection& cn, const common::SetTable& main,
                const QString& keys);

}  // namespace papers
