#pragma once

#include "common/PersonKeys.h"

namespace persons {

// Rows of wage businesses wait in buffers until somebody approves them. Here an officer settles them without
// that, before the persons leave. Not with orders that were reported or refused: those go along as they are.
class clsSalaryRecordToDb {
  public:
    clsSalaryRecordToDb(ado::Connection& cn, const QString& category) : cn_(cn), category_(category) {}
    bool hasBufferedRows(const common::PersonKeys& persons) const;
    void toStandard(const common::PersonKeys& persons);  // one transaction

  private:
    QString waiting(const common::PersonKeys& persons) const;
    ado::Connection& cn_;
    const QString category_;
};

}  // namespace persons
