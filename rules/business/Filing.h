#pragma once

#include "ado/Connection.h"
#include "common/Names.h"
#include "common/PersonKeys.h"

namespace business {

// The row before a filed one stays as history, or the filed one takes its place.
enum class Filing { Append, Overwrite };

// Only orders and wages are ever replaced; who gets a new post or grade has had the former one all the same.
inline Filing filingOf(const QString& set, Filing asked) {
    return set == "A055" || set == "A058" ? asked : Filing::Append;
}

// Rows that meet the condition become those of their persons in a set table; the current one among them is
// the persons' current row from then on.
void fileRows(ado::Connection& cn, const QString& rows, const QString& set, Filing filing,
              const QString& condition = "1=1", const QVariantList& parameters = {});

// What filed rows of these persons bring for those beside them. Who is confirmed is of another kind of staff
// from then on, as his order says; and a post that somebody had entered before its business stands there
// once.
void settleBeside(ado::Connection& cn, const common::SetTable& table, const common::PersonKeys& persons);

// Somebody who comes from elsewhere gets all his wages since the reform anew. While his last order waits for
// an approval, that history waits beside it in the buffers, with common::transferMark in Status2. Once the
// order counts, the former rows of these persons leave the set table; those of open businesses stay.
void giveWay(ado::Connection& cn, const QString& set, const QString& history,
             const QString& condition = "1=1");

// Gives rows IDs behind those that their persons have in a set table, unless they are so already. Another
// table alike gets the same ones: a saved row and its computed one are found by them.
void follow(ado::Connection& cn, const QString& rows, const QString& set, const QString& condition = "1=1",
            const QString& alike = {});

}  // namespace business
