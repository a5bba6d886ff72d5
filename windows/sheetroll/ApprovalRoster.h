#pragma once

#include "sheetroll/Settings.h"

class QWidget;

namespace sheetroll {

// The roster that belongs to an approval: the wage changes of the persons that are approved.
class ApprovalRoster : public Settings {
  public:
    enum Kind { Workers = 10, CivilServants = 11, Institution = 12 };
    void ShowRoster(int kind, QWidget* window = nullptr) const;
};

}  // namespace sheetroll
