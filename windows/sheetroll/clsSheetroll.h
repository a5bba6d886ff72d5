#pragma once

#include "sheetroll/Settings.h"

class QWidget;

namespace sheetroll {

// The wage rosters of an office as workbooks. All that programs call:
//
//   sheetroll::clsSheetroll rosters;
//   rosters.AppPath = folder;     // where the templates lie
//   rosters.Cn = &MainCn;
//   rosters.Condition = persons;  // select B0110+A0100 from …
//   rosters.TypeID = "A001";
//   rosters.rights = session.rights();
//   rosters.doShowSheetrol(this);
class clsSheetroll : public Settings {
  public:
    void doShowSheetrol(QWidget* window = nullptr) const;  // until the user closes it
};

}  // namespace sheetroll
