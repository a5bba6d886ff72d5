#pragma once

#include <functional>

#include "common/Records.h"

namespace newcomers {

// The reform gives a first education and post to who has none, out of his main record. They follow it as long
// as nobody typed over them, whatever was put beside them or behind: of a record each value for itself.
class FirstRecords {
  public:
    explicit FirstRecords(ado::Connection& cn) : cn_(cn) {}
    void forget() { filled_.clear(); }
    // Does the work that fills the sets. What it would make of them today replaces what it made before.
    void fill(const QVector<common::SetTable>& sets, const common::PersonKey& person,
              const std::function<void()>& work);

  private:
    struct Record {
        int id = 0;
        common::Values values;
    };
    Record first(const QString& table, const common::PersonKey& person, int id = 0) const;

    ado::Connection& cn_;
    QMap<QString, Record> filled_;  // by table, as they were filled
};

}  // namespace newcomers
