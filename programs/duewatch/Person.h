#pragma once

#include <QDate>
#include <QHash>
#include <QString>
#include <algorithm>
#include <vector>

#include "ado/Connection.h"
#include "common/Names.h"

namespace duewatch {

// What decides about a person's next rises.
struct Person {
    common::PersonKey key;
    bool isCivilServant = false;

    struct Assessment {
        int year;
        QString result;  // may be missing yet
    };
    std::vector<Assessment> assessments;  // one a year

    struct Order {
        QString kind, reason, state;
        QDate date;
    };
    QString kind;               // staff kind (A5510) of the current order
    std::vector<Order> orders;  // dated in the year before the check or later

    // Years of the last change of grade and of step or salary scale, as the current order tells them. Where
    // it doesn't, an earlier one holds. What an earlier check found due and nobody carried out is due still.
    int gradeChange = 2006, stepChange = 2006;
    // The date of the person's first placement after the reform, from which years without a pass count.
    QDate placed;

    int passesSince(int first, int year) const;                // assessments before the year
    int yearsWithoutPass(int year, const QDate& start) const;  // since the reform or a later start
    bool gradeDue(int year) const { return passesSince(gradeChange, year) >= 5; }
    bool stepDue(int year) const { return passesSince(stepChange, year) >= 2; }
    // Did last year earn a salary scale, or an earlier one that brought none yet?
    bool hasEarned(int year) const { return passesSince(std::min(stepChange, year - 1), year) > 0; }
};

using Persons = QHash<QString, Person>;  // by their joined keys

// The persons of a key query, each with what a check of the year needs.
Persons readPersons(ado::Connection& cn, const QString& category, const QString& keyQuery, int year);

}  // namespace duewatch
