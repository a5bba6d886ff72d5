#pragma once

#include "common/Names.h"
#include "common/Rights.h"

namespace persons {

// Who retired stands in the category of the retired, while his former records still stay where he worked.
struct RetiredPerson {
    common::PersonKey key;
    QString category;  // of the former records
    QString name, identity;
};

inline constexpr auto retiredCategory = "A003";
const QStringList& formerCategories();  // where the retired worked
// Condition: two main rows of one number, named by their aliases, have the same name or identity number.
QString isSame(const QString& one, const QString& other);

QVector<RetiredPerson> retiredPersons(ado::Connection& cn, const common::Rights& rights);
// Takes the former records out of all sets of their category: all of them or none. What came for the retired
// from elsewhere needn't be everything, so the rest goes along.
void removeFormerRecords(ado::Connection& cn, const QVector<RetiredPerson>& persons,
                         const common::Rights& rights);

}  // namespace persons
