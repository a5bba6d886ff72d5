#pragma once

#include <QDate>
#include <QString>

#include "ado/Connection.h"
#include "common/Names.h"
#include "postmove/Assessments.h"

namespace postmove {

// Results of the reform hold from the day after.
inline const QDate reform(2006, 6, 30);

// Reads what the tables GT_A004A001, GT_A025A021 … hold of a person.
class HistoryReader {
  public:
    HistoryReader(ado::Connection& cn, const char* category, const common::PersonKey& key)
        : cn_(cn), category_(category), key_(key) {}

    ado::Recordset main(const QString& columns) const;  // of the main set
    ado::Recordset reformed() const;                    // one row, or none
    // Records with a date, as they were entered. What happened counts by its date: the caller sorts them, and
    // of several on one day the one entered last stays the last.
    enum Since { Ever, Reform };
    ado::Recordset dated(const QString& columns, const char* set, const char* date,
                         Since since = Reform) const;
    Assessments assessments(int workingYear) const;

  private:
    ado::Connection& cn_;
    const char* const category_;
    const common::PersonKey& key_;
};

}  // namespace postmove
