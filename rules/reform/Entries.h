#pragma once

#include "reform/Run.h"

// What the officer enters is what the reform starts from. Whoever lacks something that his wage follows from
// is left out, with the box to fill.
namespace reform {

// As cards and lists call a field of the main record: “参加工作时间”.
QString box(const Run& run, const char* field);
QString toFill(const Run& run, const char* field);  // a reason

// Condition on two dates: they can't both be true. Some get their post some months before they begin to work,
// also in the year before.
QString isLongBefore(const QString& date, const QString& later);

// Posts and years that an earlier run filled are worked out again, since what they follow from may have been
// corrected; typed ones stay.
void forgetFilled(Run& run);
void rememberFilled(Run& run);

void leaveOutWithoutStart(Run& run);  // of work, or before his birth
// Who is placed by a post needs the years in it, as it was in July 2006.
void leaveOutWithoutPostYears(Run& run);
// Who is placed high or low says by how much.
void leaveOutHalfPlaced(Run& run);
// Who has no wage in the end, by the condition, is told what it could have come from.
void leaveOutWithoutResult(Run& run, const QString& where);
inline constexpr auto dueToEducation = "，套改的结果与学历有关";  // behind the box to fill
inline constexpr auto noResult = "套改表中没有适合其职务和年限的结果";

}  // namespace reform
