#pragma once

#include "reform/Run.h"

namespace reform {

using Condition = bool (*)(const Options&);
using Work = std::function<void(Run&)>;

struct Step {
    const char* caption;  // empty: the last one stays
    Condition when;       // empty: always
    Work work;
};

// How one kind of staff is reformed.
struct StaffReform {
    const char* category;
    const char* opening;
    const char* whom;  // condition on the main record
    // Tables of the database and of the standards file without whose amounts nobody can be reformed.
    std::vector<const char*> tables;
    std::vector<const standards::Standard*> standards;
    std::vector<Step> steps;
};

const StaffReform& reformOf(ado::Connection& cn, const QString& category);  // an unknown one throws
Outcome run(ado::Connection& cn, const Request& request, const StaffReform& kind);

// Who has no start of work is told so.
inline constexpr auto whoWaits = "A0160='1' and (A0141 is null or A0141<'2006-07-01')";

// The kinds
const StaffReform& civilServants();
const StaffReform& earlyRetired();
const StaffReform& institutionStaff();
const StaffReform& organWorkers();
const StaffReform& retired();

// --- steps that kinds share ---

inline bool bySpecialRules(const Options& options) {
    return options.specialRules;
}
inline bool byTables(const Options& options) {
    return !options.specialRules;
}
inline bool settles(const Options& options) {
    return options.settles;
}

Work computed(const char* name);                                 // Run::compute
Work changed(const QString& values, const QString& where = {});  // Run::change

inline bool isNewcomer(const Options& options) {
    return options.newcomer;
}

// Whose wages went on after the reform, or whose order lies at the superior office.
void leaveOutBusy(Run& run);
// A former wage that counts a year too many.
void correctFormerYears(Run& run);
// The former wage that an education stands for, where the condition asks for it.
void setFormerWage(Run& run, const QString& where);
// Takes the persons out of the buffers of wage businesses.
void clearBuffers(Run& run);
// The sets of the settings get a current row, which the entries of the settings fill.
void fillResults(Run& run);
// Years of work and of the reform, whatever stood there.
void countYears(Run& run);
// Order and wage record of a newcomer.
void tellNewcomer(Run& run);
// The officer signs the orders, and nobody waits any longer.
void settle(Run& run);

}  // namespace reform
