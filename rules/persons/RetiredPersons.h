#pragma once

#include <QDate>

#include "common/PersonKeys.h"
#include "common/Rights.h"

namespace persons {

// Who retired stands in the category of the retired, while his former records still stay where he worked.
struct RetiredPerson {
    common::PersonKey key;
    QString category;  // of the former records
    QString department, name, identity;
};

inline constexpr auto retiredCategory = "A003";

// When somebody retired, who stands among the retired now. Assessments and queries of a day ask for it.
struct Retirement {
    common::PersonKey person;
    QDate date;
};
void noteRetirements(ado::Connection& cn, const QVector<Retirement>& retirements);
// Whose wage begins after he retired, as "李梅（2027年1月起）": it would be what his pension goes on from.
QStringList laterWages(ado::Connection& cn, const QString& category, const QVector<Retirement>& retirements);
// Of those who come back into a category: they have the wage again with which they retired. Pensions were
// adjusted meanwhile, and such a record knows no post and no scale.
void restoreWages(ado::Connection& cn, const QString& category, const common::PersonKeys& persons);

const QStringList& formerCategories();  // where the retired worked
// Condition: two main rows of one number, named by their aliases, have the same name or identity number.
QString isSame(const QString& one, const QString& other);

// Of a key query; empty: all.
QVector<RetiredPerson> retiredPersons(ado::Connection& cn, const common::Rights& rights,
                                      const QString& keys = {});
// Takes the former records out of all sets of their category: all of them or none. What came for the retired
// from elsewhere needn't be everything, so the rest goes along.
void removeFormerRecords(ado::Connection& cn, const QVector<RetiredPerson>& persons,
                         const common::Rights& rights);

}  // namespace persons
