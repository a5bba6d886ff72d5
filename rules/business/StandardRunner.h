#pragma once

#include <QString>

#include "common/Names.h"
#include "common/PersonKeys.h"

namespace business {

// Prepares the rows of a wage business and computes its standard tables and formulas for a set of persons.
// A call does all of its work or none and throws the reason.
class StandardRunner {
  public:
    explicit StandardRunner(ado::Connection& connection) : cn_(connection) {}

    // The business item and its category, and the name for the table of its persons; set before a
    // preparation.
    QString BusinessId, BusinessItemName, TypeId, PersonTable;
    QMap<QString, QStringList> Results;  // by set: fields that new rows start without

    // Puts the persons of the query into PersonTable (B0110, A0100) and gives each a new current row in every
    // table of "A055A001|A058A001|": a copy of the former one, of which each has one, with the mark of the
    // business. Rows that an earlier preparation of the same item gave them go first. PersonTable is made
    // when it isn't there; the caller drops it at the end of the business.
    void PrepareBusinessData(const QString& keyQuery, const QString& tables);
    // Only puts them into PersonTable.
    void addPersons(const common::PersonKeys& persons);
    // Third part of the mark that the last preparation wrote: the name of its person table.
    QString Serial() const { return serial_; }

    // Runs "S12,F7," in this order for the persons of a table (column B0110A0100) and writes the results into
    // their current rows. Kept: fields that stay as they are, see standards::run.
    void RunStandardsAndFormulas(const QString& list, const QString& category, const QString& personTable,
                                 const QString& kept = {});

  private:
    void takeBack(const common::SetTable& set, const common::PersonKeys& persons);
    void addRows(const common::SetTable& set, const common::PersonKeys& persons);

    ado::Connection& cn_;
    QString serial_;
};

}  // namespace business
