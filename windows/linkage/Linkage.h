#pragma once

#include <QVector>

#include "ado/Connection.h"
#include "common/FieldModel.h"
#include "common/Rights.h"

namespace linkage {

// A set of units whose rows belong to a month or a year, as its dictionary entry tells.
struct PeriodSet {
    common::SetTable table;
    QString description;
    QString field;  // names the period of a row: "202607" or "2026"
    bool isYearly = false;
    QString period(const QDate& day) const { return day.toString(isYearly ? "yyyy" : "yyyyMM"); }
    QString periodName(const QDate& day) const { return day.toString(isYearly ? "yyyy年" : "yyyy年M月"); }
};
// Those with numbers; an empty category: of all kinds of units.
QVector<PeriodSet> periodSets(ado::Connection& cn, const QString& category = {});

// Where a field of such a set comes from: the number of persons who have a value in their field, or the sum
// of these values. Current records count.
struct Link {
    QString field;
    enum Method { Count, Sum } method = Count;
    QString category;  // of the persons; empty: all
    QString sourceSet, sourceField;
    bool operator==(const Link&) const = default;
};
QVector<Link> links(ado::Connection& cn, const PeriodSet& set);
void storeLinks(ado::Connection& cn, const PeriodSet& set, const QVector<Link>& links);
QVector<common::Field> numbersOf(ado::Connection& cn, const PeriodSet& set);  // which can have a link

// Categories of persons, or one of them, that have a field.
QStringList categoriesWith(ado::Connection& cn, const Link& link);

// Writes the totals of the records as they are now for every unit that the user may see, as those of the
// period that has the day. A unit has one row for a period, and the latest one is current; other periods stay
// as they are.
void computeTotals(ado::Connection& cn, const PeriodSet& set, const common::Rights& rights, const QDate& day);
int unitsWithTotals(ado::Connection& cn, const PeriodSet& set, const common::Rights& rights,
                    const QDate& day);  // how many of these have some already

// Makes the table of a set that the dictionary has, and the columns that its table lacks.
void createTable(ado::Connection& cn, const PeriodSet& set);

}  // namespace linkage
