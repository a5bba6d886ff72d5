#pragma once

#include <QString>
#include <vector>

#include "ado/Carry.h"
#include "common/Databases.h"
#include "standards/StandardsFile.h"

namespace ado {
class Connection;
}

namespace database {

inline constexpr auto standard = common::standardDatabase;
inline constexpr auto calculation = common::calculationDatabase;

// Files of an installation: the standard database, and the wage standards that the transfer of persons reads.
inline constexpr auto databaseFile = "wage.db", standardsFile = standards::fileName;

struct Options {
    bool sample = false;  // a government office and a school with their staff
    // Generated for measuring: civil servants, and staff of institutions who wait for the reform.
    int persons = 0, staff = 0;
};

// Makes a new installation: both databases, the standards file and the login SA.
// The folder must not hold one already.
void create(const QString& folder, const QString& adminPassword, const Options& options = {});

// The same on a database server: "postgresql://HOST/NAME".
void createOnServer(const QString& address, const QString& adminPassword, const Options& options = {});
// Moves an office there. The folder stays; everybody gets a new password.
std::vector<ado::Account> moveToServer(const QString& folder, const QString& address);

// Gives an installation what a fresh one of today has beyond it, and keeps what the office changed. All or
// nothing; throws while somebody works in it, and for one that is newer than this program.
struct Upgrade {
    int from, to;            // versions
    QString copy;            // folder with the former state, unless it was up to date
    QStringList left{};      // views that stay behind: somebody has put more than a query into them
    QStringList replaced{};  // amounts that stood in the file of standards only
    QStringList moved{};     // the office's own, to numbers that the suite doesn't use
    // Formulas and rules of businesses that stay as the office wrote them, though there are newer ones.
    QStringList kept{};
};
Upgrade upgrade(const QString& folder);
Upgrade upgradeOnServer(const QString& address);  // the copy is a database there

// Keeps the standard database as it stands today, as that of a year: whoever logs in can look back into it.
// The connection is that of SA to the standard database. Answers the name.
QString archive(ado::Connection& cn, int year);

// --- stages ---

// What every installation holds, and nothing of an office. An upgrade makes it too and compares, so whatever
// is added here reaches the older ones as well.
void describe(const QString& folder, const QString& adminPassword);

// with views, buffers, dictionary and codes; for each database
void createTables(ado::Connection& connection);
void fillStandards(ado::Connection& connection);         // standard and reform tables of the database
void createFixedStandards(ado::Connection& connection);  // as views; for each database
void createBusinesses(ado::Connection& connection);      // what they compute, for whom, and their papers
void createFormulas(ado::Connection& connection);       // standard tables and formulas of the wage businesses
void createStandardsFile(ado::Connection& connection);  // after the standards
void createSampleUnits(ado::Connection& connection);    // with their users
void createSamplePersons(ado::Connection& connection);
void createManyUnits(ado::Connection& connection, int persons);
void createManyPersons(ado::Connection& connection, int count, const QString& category);

// Saved orders are marked with the caption of their business. When that one got another, so do they: the send
// scheme still has the former.
void followCaptions(ado::Connection& cn);

QString resource(const char* name);  // a text file compiled into the program
ado::ServerRules serverRules();
QByteArray resourceBytes(const char* name);

}  // namespace database
