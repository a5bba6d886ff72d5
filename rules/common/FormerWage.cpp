/*
 * The constructor settles for a category which fields of the main record make up the old wage, and
 * which of them go on under a field of today's wages. amounts first finds the whole and then
 * returns the parts if they add up to it; fields names what the main record must be read with for
 * that.
 */
#include "common/FormerWage.h"

#include <cmath>

namespace common {

namespace {

constexpr auto total = "G0141";

}  // namespace

FormerWage::FormerWage(const QString& category) {
    if (category == "A001")
        parts_ = {{"G0143", "E5803"}, {"G0108", "E5805"}, {"G0109", ""}, {"G0110", ""}, {"C0116", "E5831"}};
    if (category == "A002") {
        parts_ = {{"G0135", ""}, {"G0136", ""}, {"C0130", ""}, {"I0141", ""}, {"C0116", "E5831"}};
        ownTotal_ = "C0168";
    }
    if (category == "A021") parts_ = {{"G0121", "I5807"}, {"G0120", ""}, {"G0122", ""}, {"C0116", "E5831"}};
    if (category == "A003") whole_ = "E5803";
}

QStringList FormerWage::fields() const {
    if (parts_.empty() && whole_.isEmpty()) return {};
    QStringList out{total, "E0175", "C0106"};
    for (const Part& part : parts_) out << part.field;
    if (!ownTotal_.isEmpty()) out << ownTotal_;
    return out;
}

QStringList FormerWage::parts() const {
    QStringList out;
    for (const Part& part : parts_)
        if (part.successor.isEmpty()) out << part.field;
    if (!out.isEmpty()) out << total;
    return out;
}

Values FormerWage::amounts(const Values& main) const {
    const auto of = [&](const QString& field) { return main.value(field).toDouble(); };
    // The increase says which of the recorded totals the reform started from.
    const double whole = !main.value("C0106").isNull() && of("E0175") > 0 ? of("E0175") - of("C0106")
                         : of(ownTotal_) > 0                              ? of(ownTotal_)
                                                                          : of(total);
    if (whole <= 0) return {};
    if (!whole_.isEmpty()) return {{whole_, whole}};
    Values out;
    // Successors within a category must differ: a second one would overwrite the first in the map
    // and spoil the sum.
    for (const Part& part : parts_)
        if (of(part.field) != 0) out[part.successor.isEmpty() ? part.field : part.successor] = of(part.field);
    // With E0175 1000 and C0106 100 the whole is 900. Parts of 500, 300 and 100 are returned as
    // they are; 500 and 300 alone give just G0141 with 900. The margin absorbs rounding errors of
    // double.
    return std::abs(sum(out) - whole) < 0.005 ? out : Values{{total, whole}};
}

double FormerWage::sum(const Values& amounts) {
    double out = 0;
    for (const QVariant& amount : amounts) out += amount.toDouble();
    return out;
}

}  // namespace common
