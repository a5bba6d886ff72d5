#pragma once

#include <QString>

#include "ado/Sqlite.h"

namespace ado {

// Those of a folder. User names ignore letter case; only salted hashes are kept.
bool isPasswordOf(Sqlite& files, const QString& user, const QString& password);
void storePassword(Sqlite& files, const QString& user, const QString& password);

}  // namespace ado
