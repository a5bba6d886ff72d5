#pragma once

namespace paydesk {

class Session;

// Units, users, dictionary, codes, standards and business items are kept in the standard database. Running
// businesses read them from the calculation database: brings its copies up to date.
void refreshSharedTables(Session& session);

}  // namespace paydesk
