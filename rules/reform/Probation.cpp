#include "reform/Probation.h"

namespace reform {

namespace {

// The kind of staff by which the standards know a post; workers of institutions and of government bodies earn
// the same.
const char* kindOf(const Probationer& person) {
    if (person.post == "213") return "15";
    if (person.post == "0310") return "25";
    if (person.post == "0105") return "26";
    if (person.isFresh) return "29";
    return person.post == "0206" ? "28" : "27";
}

// Years of a trade, for those whose education has no standard.
int byApprenticeship(const Probationer& person) {
    const QString& years = person.apprenticeship;
    if (years == "1031") return 590;
    if (years == "1032") return 610;
    if (!person.education.isEmpty()) return 0;
    if (years == "1011" || years == "1021") return 570;
    if (years == "1012" || years == "1022") return 590;
    return years == "1023" ? 610 : 0;
}

}  // namespace

int probationWage(standards::gzbz& standards, const Probationer& person) {
    const QString education = person.education.left(2);
    if (person.post == "0207" && !person.isFresh && (education.isEmpty() || education > "11"))
        if (const int wage = byApprenticeship(person)) return wage;
    return standards.GetProbationWage(kindOf(person), education, {}, false, 0);
}

}  // namespace reform
