/*
 * Opens the roster that fits an approval's kind, with this object's own settings; a kind outside
 * the enum opens nothing.
 */
#include "sheetroll/ApprovalRoster.h"

#include "sheetroll/OpenRoster.h"

namespace sheetroll {

void ApprovalRoster::ShowRoster(int kind, QWidget* window) const {
    switch (kind) {
        case Workers: return OpenRoster(*this, WorkerRoster, window);
        case CivilServants: return OpenRoster(*this, CivilServantRoster, window);
        case Institution: return OpenRoster(*this, InstitutionRoster, window);
    }
}

}  // namespace sheetroll
