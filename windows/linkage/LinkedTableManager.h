#pragma once

#include <QWidget>

#include "common/Viewer.h"
#include "linkage/Linkage.h"

namespace linkage {

// Data linkage: fields of units that follow from the records of their persons, by month or year. A category
// of persons means the totals that these take part in, one of units all of theirs.
class LinkedTableManager : public common::Viewer {
  public:
    QDate Period = ado::serverTime().date();  // a day of the month and year whose totals are computed

    // Tables and columns that the dictionary has and the database lacks.
    void CreateTargetTables();
    void ShowLinkageSettings(QWidget* parent);
    // The month or year, and whether the totals that a former one has may go. False: the user cancelled.
    bool AskPeriod(QWidget* parent);
    QStringList RunLinkage();  // names of the sets that have the totals now

  private:
    QVector<PeriodSet> concerned() const;
};

}  // namespace linkage
