/*
 * Runs the roster window as a modal dialog on these settings.
 */
#include "sheetroll/clsSheetroll.h"

#include "sheetroll/OpenXlsHMC.h"

namespace sheetroll {

void clsSheetroll::doShowSheetrol(QWidget* window) const {
    OpenXlsHMC(*this, window).exec();
}

}  // namespace sheetroll
