#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Conversions of single values, the same for constants in a statement and for rows.
namespace tsql {

// The one stored form, "YYYY-MM-DD HH:MM:SS"; nothing when the text is no date or none between the years 1753
// and 9999. '' is 1900-01-01.
std::optional<std::string> storedDate(std::string_view text);
// "YYYY-MM-DD", with the time only when it isn't midnight.
std::string shownDate(std::string_view stored);
// '' is 0; nothing when the text is no number.
std::optional<double> numberOf(std::string_view text);
std::optional<int64_t> wholeOf(std::string_view text);
// Without trailing zeros.
std::string shownNumber(double number);
// Halves go away from zero, counted on the decimal digits that people see.
double roundedAt(double number, int digits);
double cutAt(double number, int digits);

struct Day {
    int year = 1900, month = 1, day = 1;
};
int daysInMonth(int year, int month);
std::optional<Day> dayOf(std::string_view stored);
// Nothing when the date leaves the years that there are.
std::optional<std::string> shiftedMonths(std::string_view stored, int64_t months);
std::optional<std::string> dateFromDays(double days);  // since 1900-01-01, the time behind the point

// Blanks at the end and letter case don't count.
int compareTexts(std::string_view a, std::string_view b);
bool isLike(std::string_view value, std::string_view pattern);
// Position of the first character, from 1; 0 when missing.
int64_t positionOf(std::string_view sought, std::string_view text);
std::string replacedIn(std::string_view text, std::string_view sought, std::string_view with);

}  // namespace tsql
