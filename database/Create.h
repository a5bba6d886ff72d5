#pragma once

#include <QString>

#include "common/Databases.h"

namespace ado {
class Connection;
}

namespace database {

inline constexpr auto standard = common::standardDatabase;
inline constexpr auto calculation = common::calculationDatabase;

inline constexpr auto standardsFile = "salary_standardtable.mdb";

struct Options {
    bool sample = false;  // a government office and a school with their staff
    int persons = 0;      // generated civil servants, for measuring
};

// Makes a new installation: both databases, the standards file and the login SA.
// The folder must not hold one already.
void create(const QString& folder, const QString& adminPassword, const Options& options = {});

// --- stages of create ---

// with views, buffers, dictionary and codes; for each database
void createTables(ado::Connection& connection);
void fillStandards(ado::Connection& connection);   // standard and reform tables of the database
void createFormulas(ado::Connection& connection);  // standard tables and formulas of the wage businesses
void createStandardsFile(const QString& path);
void createPackages(const QString& folder);           // empty packages for sending data and reports
void createSampleUnits(ado::Connection& connection);  // with their users
void createSamplePersons(ado::Connection& connection);
void createManyUnits(ado::Connection& connection, int persons);
void createManyPersons(ado::Connection& connection, int count);

QString resource(const char* name);  // a text file compiled into the program
QByteArray resourceBytes(const char* name);

}  // namespace database
