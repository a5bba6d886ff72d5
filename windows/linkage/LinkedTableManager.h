#pragma once

#include <QWidget>

#include "ado/Connection.h"

namespace linkage {

// Data linkage: fields of units that follow from the records of their persons, by month or year.
class LinkedTableManager {
  public:
    ado::Connection* Connection = nullptr;
    QString UserName;
    QString TypeId;  // of persons: totals that these take part in; of units: all of theirs

    // Tables and columns that the dictionary has and the database lacks.
    void CreateTargetTables();
    void ShowLinkageSettings(QWidget* parent);
    void RunLinkage();
};

}  // namespace linkage
