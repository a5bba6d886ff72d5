#include "standards/StaffKinds.h"

#include <algorithm>

namespace standards {

const StaffKind* staffKind(const QString& code) {
    const QString plain = code.trimmed();
    const auto found =
        std::ranges::find_if(staffKinds, [&](const StaffKind& each) { return plain == each.code; });
    return found == staffKinds.end() ? nullptr : &*found;
}

bool isEstablished(const QString& kind) {
    const StaffKind* staff = staffKind(kind);
    return staff && staff->isEstablished();
}

}  // namespace standards
