#pragma once

#include "queries/FieldTree.h"
#include "queries/Statistics.h"
#include "queries/dlgResult.h"

namespace queries {

class QueryCenter;

// Counts persons by the fields that the user chooses.
class dlgStatistics : public dlgResult {
    Q_OBJECT
  public:
    enum Kind { Sums, OneField, TwoFields };
    dlgStatistics(const QueryCenter& center, Kind kind, QWidget* parent);

  private:
    void count();

    Kind kind_;
    common::CodeBook codes_;
    Statistics statistics_;
    FieldTree* fields_;
    FieldTree* columns_ = nullptr;
};

}  // namespace queries
