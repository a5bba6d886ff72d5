#pragma once

#include <QString>

namespace ado {

class Engine;

// User names ignore letter case. Only salted hashes are kept.
bool isPasswordOf(Engine& engine, const QString& user, const QString& password);
void storePassword(Engine& engine, const QString& user, const QString& password);

}  // namespace ado
