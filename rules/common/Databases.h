#pragma once

#include <QStringList>
#include <optional>

#include "ado/Connection.h"

namespace common {

// What the databases of an installation are called, unless its administrator chose other names.
inline constexpr auto standardDatabase = "Wage";         // all persons, units and standards
inline constexpr auto calculationDatabase = "WageCalc";  // the same tables; the persons of running businesses

// Version of an installation that these programs work with, and what came with each version after another
// one.
int installationVersion();
QStringList changesSince(int version);

// What a database is there for. It knows it itself, whatever name or place it has.
enum class Role { Standard, Calculation };

// Before a program works with a database of its connection's server: throws unless it has this role and the
// programs' version.
void requireDatabase(ado::Connection& cn, const QString& database, Role role);

// Who uses a database of a former year has the rights of today. Where users and rights stand, as the beginning
// of a table's name: "Wage..", or nothing for the connection's own database.
QString placeOfRights(ado::Connection& cn);

// --- for those who make databases; without a name the connection's own one ---

int versionOf(ado::Connection& cn);  // 0: from the time before there were versions
// It has this version, and what the description of an installation says today.
bool isUpToDate(ado::Connection& cn, const QString& database = {});
std::optional<Role> roleOf(ado::Connection& cn);
void setDatabase(ado::Connection& cn, Role role);

}  // namespace common
