#pragma once

#include <QString>
#include <functional>
#include <stdexcept>

#include "ado/Connection.h"
#include "common/PersonKeys.h"

// Standard tables and formulas: what wage businesses compute, kept as data. database/formulas.md shows their
// language.
namespace standards {

// What the lists of wage businesses name: a standard table "S12" or a formula "F7".
struct Entry {
    QString id, name, category, formula;
    QString title() const { return (id.startsWith('S') ? "标准表“" : "公式“") + name + "”"; }
};

// Throws an ado::Error that names an unknown entry.
Entry entryOf(ado::Connection& cn, const QString& id);

// Throws a Fault (Formula.h) with the place of what is wrong.
void check(ado::Connection& cn, const QString& category, const QString& formula);
// Checks the entry and writes category and formula into its row in ST_Main or ST_Formula, which must be
// there.
void store(ado::Connection& cn, const Entry& entry);

// Why some persons get no result: "刘建华、李梅等5人算不出结果，…".
struct Lack {
    QString before, after;  // the names
    QStringList names;      // of the first ones
    int count = 0;
    QVector<common::PersonKey> persons = {};  // all of them, where the others were computed
    QString text() const;
};
// One line for each reason, however many portions of persons have it.
QStringList texts(const QVector<Lack>& all);

// Some persons lack what a result needs. Without them the others can be computed.
class Incomplete : public std::runtime_error {
  public:
    Incomplete(const Lack& lack, const QVector<common::PersonKey>& persons)
        : runtime_error(lack.text().toStdString()), lack(lack), persons(persons) {}
    const Lack lack;
    const QVector<common::PersonKey> persons;
};

// Runs "S12,F7," in this order for the persons of a table (column B0110A0100) and writes the results into
// their current rows: all of them or none. Throws when it can't. Kept: a table of fields that stay as they
// are in the current rows (B0110A0100, Field such as "A058.E5804"); what depends on them follows.
void run(ado::Connection& cn, const QString& list, const QString& category, const QString& persons,
         const QString& kept = {});
// The same without those who lack something: they leave the persons, and the reasons are answered.
QVector<Lack> runForMost(ado::Connection& cn, const QString& list, const QString& category,
                         const common::PersonKeys& persons, const QString& kept = {});
// Adds to such a table whatever the current rows have otherwise than the list gives it, and writes no result.
void findChanged(ado::Connection& cn, const QString& list, const QString& category, const QString& persons,
                 const QString& kept);
// What the list will write into a field ("A055.A5545") once a business has begun with the persons, of those
// who get a wage ("A058.C5804"), too: into a table (B0110A0100, Value). Writes nothing else.
void foresee(ado::Connection& cn, const QString& list, const QString& category, const QString& persons,
             const QString& field, const QString& wage, const QString& into);
// Fields that the list writes: "A058.E5804".
QStringList results(ado::Connection& cn, const QString& list, const QString& category);

}  // namespace standards
