#pragma once

#include <QWidget>

#include "common/Viewer.h"

namespace linkage {

// Data linkage: fields of units that follow from the records of their persons, by month or year. A category
// of persons means the totals that these take part in, one of units all of theirs.
class LinkedTableManager : public common::Viewer {
  public:
    // Tables and columns that the dictionary has and the database lacks.
    void CreateTargetTables();
    void ShowLinkageSettings(QWidget* parent);
    void RunLinkage();
};

}  // namespace linkage
