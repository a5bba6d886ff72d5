#include "standards/StaffKinds.h"

#include <algorithm>

namespace standards {

const StaffKind* staffKind(const QString& code) {
    const QString plain = code.trimmed();
    const StaffKind* found =
        std::ranges::find_if(staffKinds, [&](const StaffKind& each) { return plain == each.code; });
    return found == std::end(staffKinds) ? nullptr : found;
}

bool isEstablished(const QString& kind) {
    const StaffKind* staff = staffKind(kind);
    return staff && staff->isEstablished();
}

QString postDate(const QString& set) {
    return set == "A007" ? "A0707" : set == "A013" ? "C1301" : set == "A030" ? "C3002" : "";
}

QString postGrade(const QString& set) {
    return set == "A007" ? "A0724" : set == "A013" ? "A1305" : set == "A030" ? "C3008" : "";
}

QString paidPost(const QString& set) {
    return set == "A007" ? "E5803" : set == "A013" ? "E5811" : set == "A030" ? "C5806" : "";
}

bool hasPassed(const QString& result) {
    return !result.isEmpty() && QString(passingResults).contains("'" + result + "'");
}

}  // namespace standards
