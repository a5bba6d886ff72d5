#pragma once

#include <QStringList>
#include <stdexcept>

#include "common/PersonKeys.h"

namespace persons {

// Waiting wage businesses couldn't be settled, and nothing has changed.
struct NotFiled : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Rows of wage businesses wait in buffers until somebody approves them. Here an officer settles them without
// that, before the persons leave. Not with orders that were reported or refused: those go along as they are.
// Into another category nothing goes along: what isn't settled is given up, unless it was reported.
class clsSalaryRecordToDb {
  public:
    clsSalaryRecordToDb(ado::Connection& cn, const QString& category) : cn_(cn), category_(category) {}
    QStringList namesToSettle(const common::PersonKeys& persons) const;
    void toStandard(const common::PersonKeys& persons);  // one transaction, or NotFiled

    QStringList namesWithOpenOrders(const common::PersonKeys& persons) const;  // without reported ones
    QStringList openOrders(const common::PersonKeys& persons) const;           // see common::savedOrders
    void giveUp(const common::PersonKeys& persons);

  private:
    QStringList names(const QString& keyQuery) const;
    QString open(const common::PersonKeys& persons) const;
    QString waiting(const common::PersonKeys& persons) const;
    ado::Connection& cn_;
    const QString category_;
};

}  // namespace persons
