#pragma once

#include <QString>
#include <functional>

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
    bool isEmpty() const { return !cn_.value("select top 1 B0110A0100 from " + table_).isValid(); }
    // Does something for all of them, some thousand at a time in the order of their keys. What is read for
    // one person then lies near what was read for the one before, and memory doesn't grow with their number.
    // Each portion is a part of the work that the caller waits for.
    using Portion = std::function<void(const PersonKeys& some)>;
    void inPortions(const Portion& work, int most = 5000) const;

  private:
    ado::Connection& cn_;
    WorkTable table_;
};

}  // namespace common
