#pragma once

#include <QString>

#include "common/Names.h"
#include "common/WorkTable.h"

namespace common {

// The persons of a key query as they are now, in a work table (column B0110A0100) that goes with this object.
class PersonKeys {
  public:
    PersonKeys(ado::Connection& cn, const QString& keyQuery);
    PersonKeys(ado::Connection& cn, const QVector<PersonKey>& persons);
    const QString& table() const { return table_; }
    QString query() const { return "select B0110A0100 from " + table_; }
    QString condition() const { return "B0110+A0100 in (" + query() + ")"; }
    int count() const { return cn_.value("select count(*) from " + table_).toInt(); }
    bool isEmpty() const { return !cn_.value(query()).isValid(); }

  private:
    ado::Connection& cn_;
    const WorkTable table_;
};

}  // namespace common
