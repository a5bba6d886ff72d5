#pragma once

#include <QString>

namespace testing {

// A way to the database server on which each round trip takes longer, as over a network: SUITE_TRIP tells by
// how many milliseconds. Answers the folder of its socket, which is the server's own when nothing is wished.
QString relayTo(const QString& server);

// How many round trips this process made on it.
int trips();

}  // namespace testing
