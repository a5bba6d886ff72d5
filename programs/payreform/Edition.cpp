/*
 * Describes the personnel program in its form for the wage reform, as one value that the shared
 * staff code is started with. It joins the command families of staff with ReformCommands, sets the
 * switches and supplies the look that lists return to by default.
 */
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

namespace {

grid::RowpadLook defaultLook() {
    // The first two have the highest bit set and don't fit an int as they stand, so they are cast
    // and become negative.
    constexpr int tooltip = int(0x80000018), window = int(0x80000005), grey = 0xDFDFDF;
    grid::RowpadLook out;
    out.FontName = "宋体";
    out.FontSize = 10.5;
    out.LockedColor = out.IntervalColor = grey;
    out.CodeColor = tooltip;
    out.GeneralColor = window;
    out.IntervalRows = 5;
    return out;
}

}  // namespace

staff::Edition edition() {
    using namespace staff;
    // Designated initializers must keep the order in which staff::Edition declares its members.
    return {.families = {family<BatchCommands>, family<QueryCommands>, family<RecordCommands>,
                         family<OfficeCommands>, family<MoveCommands>, family<SendCommands>,
                         family<CardCommands>, family<ReformCommands>},
            .moduleCode = "TG",
            .hidesFields = false,
            .offersNewTemplate = false,
            .offersFiling = false,
            .opensTemplate = true,
            .defaultLook = defaultLook()};
}

}  // namespace payreform
