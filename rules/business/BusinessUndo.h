#pragma once

#include <QVector>

#include "ado/Connection.h"
#include "common/Names.h"
#include "common/WorkTable.h"

namespace business {

// A business in the buffers that can be done again.
struct OpenBusiness {
    QString unit, department;  // codes; the second may be empty
    common::PersonKey person;
    QString name;   // of the person
    int place = 0;  // in the list of persons
    QString mark;
    QString key() const { return person.joined() + mark; }
    QString item() const;  // name of the business item
};

// Takes rows out of all buffers of a category: those of the persons and marks in a table (person, Status2).
void removeBusinesses(ado::Connection& cn, const QString& category, const QString& chosen);

// Takes businesses back out of the buffers, so that they can be done again. With one go all that the person
// did later; what was reported stays with the approval, a transfer can't be done again, and what lies below
// these stays too.
class BusinessUndo {
  public:
    // QueryString: condition on the persons, such as "B0110+A0100 in (…)".
    BusinessUndo(ado::Connection& cn, const QString& category, const QString& QueryString)
        : cn_(cn), category_(category), QueryString_(QueryString) {}
    // By unit, department and person; the oldest of a person first.
    QVector<OpenBusiness> all() const;
    QStringList named(const QVector<OpenBusiness>& businesses) const;  // as common::savedOrders names them
    // Throws when one of these has been reported or taken back meanwhile.
    void remove(const QVector<OpenBusiness>& businesses);

  private:
    common::WorkTable table(const QVector<OpenBusiness>& businesses) const;  // (person, Status2)
    QString persons() const;
    QString open(const QString& persons) const;
    ado::Connection& cn_;
    QString category_, QueryString_;
};

}  // namespace business
