#pragma once

#include <QDate>
#include <QHash>
#include <QVector>
#include <map>

#include "ado/Connection.h"
#include "common/Names.h"

namespace retirewatch {

// Ages at which people retire (sr_retireage). They rise step by step with the month of birth.
class RetirementAges {
  public:
    explicit RetirementAges(ado::Connection& cn);
    // In months; 0: the table doesn't know these people.
    int months(const QString& sex, const QString& staff, const QDate& born) const;
    // Who was born later retires later, whoever he is.
    QDate latestBirth(const QDate& until) const { return until.addMonths(1 - lowest_); }

  private:
    QHash<QString, std::map<int, int>> ages_;  // by sex and staff: first month of birth -> months
    int lowest_ = 0;
};

struct Retirement {
    common::PersonKey person;
    QString department, name, sex, staff;
    QDate born, day;  // on which the person reaches the age
    int age = 0;      // in months
};

// Who of a category retires until a day, the earliest first. Condition: on the main set, empty = everybody.
// A category without kinds of staff (sr_retirestaff) has nobody who is still to retire.
QVector<Retirement> retirements(ado::Connection& cn, const QString& category, const QString& condition,
                                const QDate& until);

}  // namespace retirewatch
