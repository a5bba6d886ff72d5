#pragma once

#include <QVector>

#include "common/Names.h"
#include "platform/ado/Connection.h"

namespace business {

// A business in the buffers that wasn't reported yet.
struct OpenBusiness {
    QString unit, department;  // codes; the second may be empty
    common::PersonKey person;
    QString name;  // of the person
    QString mark;
    QString key() const { return person.joined() + mark; }
    QString item() const;  // name of the business item
};

// Takes the rows out of all buffers of a category whose joined key and mark stand in a table (BUSINESSID).
void removeBusinesses(ado::Connection& cn, const QString& category, const QString& chosen);

// Takes businesses back out of the buffers, so that they can be done again.
class BusinessUndo {
  public:
    // QueryString: condition on the persons, such as "B0110+A0100 in (…)".
    BusinessUndo(ado::Connection& cn, const QString& category, const QString& QueryString)
        : cn_(cn), category_(category), QueryString_(QueryString) {}
    // By unit, department and person; the oldest of a person first. Transfers can't be done again.
    QVector<OpenBusiness> all() const;
    void remove(const QStringList& keys);

  private:
    ado::Connection& cn_;
    QString category_, QueryString_;
};

}  // namespace business
