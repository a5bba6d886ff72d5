/*
 * Lists the command families of the staffbook program, leaving the other fields of the edition at
 * their defaults.
 */
#include "staff/Edition.h"

#include "staff/BatchCommands.h"
#include "staff/CardCommands.h"
#include "staff/MoveCommands.h"
#include "staff/OfficeCommands.h"
#include "staff/QueryCommands.h"
#include "staff/RecordCommands.h"
#include "staff/ReformMenu.h"
#include "staff/RetirementReminder.h"
#include "staff/SendCommands.h"
#include "staff/WageCommands.h"

namespace staff {

Edition Edition::staffbook() {
    // BatchCommands, which adds the menu mnuBathUnit, stands ahead of CardCommands, which places
    // an entry in it.
    return {.families = {family<BatchCommands>, family<QueryCommands>, family<RecordCommands>,
                         family<OfficeCommands>, family<MoveCommands>, family<SendCommands>,
                         family<CardCommands>, family<WageCommands>, family<ReformMenu>,
                         family<RetirementReminder>}};
}

}  // namespace staff
