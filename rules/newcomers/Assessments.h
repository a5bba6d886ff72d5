#pragma once

#include <QString>
#include <QVector>

#include "common/PersonKeys.h"
#include "newcomers/Kind.h"

namespace newcomers {

struct Assessment {
    int year = 0;
    QString result;  // a code of class CC
};

// One a year since the reform, as far as the person worked then, up to last year. A year without a result
// was a competent one.
QVector<Assessment> assessments(ado::Connection& cn, const Kind& kind, const common::PersonKey& person);
// They take the place of those stored since 2006; earlier ones stay.
void store(ado::Connection& cn, const Kind& kind, const common::PersonKey& person,
           const QVector<Assessment>& assessments);

// Codes and names of the results that a category has.
QVector<std::pair<QString, QString>> resultsOf(ado::Connection& cn, const Kind& kind);

}  // namespace newcomers
