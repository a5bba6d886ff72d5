#include "payreform/Edition.h"

#include "payreform/ReformCommands.h"
#include "staff/BatchCommands.h"
#include "staff/CardCommands.h"
#include "staff/MoveCommands.h"
#include "staff/OfficeCommands.h"
#include "staff/QueryCommands.h"
#include "staff/RecordCommands.h"
#include "staff/SendCommands.h"

namespace payreform {

staff::Edition edition() {
    using namespace staff;
    return {.families = {family<BatchCommands>, family<QueryCommands>, family<RecordCommands>,
                         family<OfficeCommands>, family<MoveCommands>, family<SendCommands>,
                         family<CardCommands>, family<ReformCommands>},
            .moduleCode = "TG",
            .hidesFields = false,
            .offersNewTemplate = false,
            .offersFiling = false,
            .opensTemplate = true};
}

}  // namespace payreform
