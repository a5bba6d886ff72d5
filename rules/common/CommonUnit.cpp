/*
 * Climbs from one unit through its parents until a unit's code begins the other code; an unknown
 * code ends the climb with an empty result.
 */
#include "common/CommonUnit.h"

namespace common {

QString commonUnit(const CodeBook& codes, const QString& one, const QString& other) {
    const CodeItem* unit = codes.find("UN", one);
    while (unit && !other.startsWith(unit->code)) unit = codes.find("UN", unit->parent);
    return unit ? unit->code : QString();
}

}  // namespace common
