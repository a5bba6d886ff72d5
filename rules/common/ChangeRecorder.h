#pragma once

#include "common/Changes.h"

namespace common {

// Notes changes of linked fields (sr_tkp_relation), which other offices and programs follow, in the table
// sr_tkp_change. Hosts call it when links are switched on.
class ChangeRecorder {
  public:
    explicit ChangeRecorder(ado::Connection& cn) : cn_(cn) {}

    QStringList linkedFields(const SetTable& table) const;
    enum Mode { NewRecordOrMove = 0, RowEdited = 1 };
    void RecordChange(const PersonKey& person, const SetTable& table, const QString& field, Mode mode);
    // Those of edited rows that are linked. They are written already: a failure goes into the log.
    void RecordChanges(const QString& category, const QVector<Change>& changes);

  private:
    ado::Connection& cn_;
};

}  // namespace common
