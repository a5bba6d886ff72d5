/*
 * Converts, calculates and compares single values, most of which arrive as text. A date is taken
 * apart by readTime and readDay and put together by stored, and the functions that shift or count
 * dates return that same form, so one result can be fed to the next. Numbers are doubles, and
 * rounding and display both keep to 15 decimal digits. Texts are handled as UTF-8 bytes, with
 * steps and counts made in whole characters where a caller would notice. No call leaves state
 * behind, and input that can't be converted gives an empty optional.
 */
#include "tsql/Values.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <cstring>

#include "tsql/Types.h"

namespace tsql {

namespace {

// Only A to Z change. Bytes from 128 up stay as they are, so folding can't damage a UTF-8
// character, and the locale has no say.
constexpr std::array<unsigned char, 256> foldTable = [] {
    std::array<unsigned char, 256> table{};
    for (int i = 0; i < 256; ++i) table[i] = static_cast<unsigned char>(i >= 'A' && i <= 'Z' ? i + 32 : i);
    return table;
}();

unsigned char fold(char c) {
    return foldTable[static_cast<unsigned char>(c)];
}

// Takes off blanks alone; a tab or line break stays and makes the conversion fail.
std::string_view trimmed(std::string_view text) {
    while (!text.empty() && text.back() == ' ') text.remove_suffix(1);
    while (!text.empty() && text.front() == ' ') text.remove_prefix(1);
    return text;
}

template <typename Number>
std::optional<Number> parsed(std::string_view text) {
    text = trimmed(text);
    if (text.empty()) return 0;
    // from_chars accepts a minus but no plus.
    if (text.front() == '+') text.remove_prefix(1);
    Number out = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), out);
    // The number must reach the end of the text: "12abc" fails, and so does "12.5" when a whole
    // number is wanted. A value out of range for Number fails too.
    if (error != std::errc{} || end != text.data() + text.size()) return std::nullopt;
    return out;
}

std::string_view withoutEndBlanks(std::string_view text) {
    while (!text.empty() && text.back() == ' ') text.remove_suffix(1);
    return text;
}

bool allDigits(std::string_view text) {
    return !text.empty() && std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; });
}

constexpr int firstYear = 1753, lastYear = 9999;

// The leading zeros give every part a fixed place, which shownDate, dayOf and shiftedMonths count
// on: the day in the first 10 characters, the time with its blank in the 9 behind.
std::string stored(int year, int month, int day, int hour = 0, int minute = 0, int second = 0) {
    std::array<char, 64> out;
    std::snprintf(out.data(), out.size(), "%04d-%02d-%02d %02d:%02d:%02d", year, month, day, hour, minute,
                  second);
    return out.data();
}

// "12:30", "12:30:05", "12:30:05.123"
bool readTime(std::string_view text, int& hour, int& minute, int& second) {
    std::array<int, 3> parts{};
    size_t count = 0;
    while (!text.empty() && count < 3) {
        const size_t end = std::min(text.find(':'), text.size());
        std::string_view part = text.substr(0, end);
        // A fraction may follow the seconds only. Its digits are checked and then dropped, so
        // "12:30:05.987" keeps 5 seconds.
        if (const size_t point = part.find('.'); count == 2 && point != part.npos) {
            if (!allDigits(part.substr(point + 1))) return false;
            part = part.substr(0, point);
        }
        if (!allDigits(part) || part.size() > 2) return false;
        std::from_chars(part.data(), part.data() + part.size(), parts[count++]);
        text = end == text.size() ? std::string_view{} : text.substr(end + 1);
    }
    hour = parts[0], minute = parts[1], second = parts[2];
    // "12" alone is no time, since count is 1. Text left over after three parts, as in "1:2:3:4",
    // fails as well.
    return text.empty() && count > 1 && hour < 24 && minute < 60 && second < 60;
}

bool readDay(std::string_view text, Day& day) {
    if (allDigits(text)) {
        int number = 0;
        std::from_chars(text.data(), text.data() + text.size(), number);
        // The count of digits decides: "2024" is January 1 of that year, and "20240315" splits
        // into 2024, 202403 % 100 = 3 and 15.
        if (text.size() == 4)
            day = {number, 1, 1};
        else if (text.size() == 8)
            day = {number / 10000, number / 100 % 100, number % 100};
        else
            return false;
    } else {
        const char sign = text.find('-') != text.npos ? '-' : text.find('/') != text.npos ? '/' : '.';
        std::array<int, 3> parts{};
        std::array<size_t, 3> widths{};
        for (size_t i = 0; i < 3; ++i) {
            const size_t end = text.find(sign);
            const std::string_view part = text.substr(0, end);
            // The first two parts need a separator behind them and the third must have none, so
            // "2024-03" and "2024-03-15-1" both fail.
            if (!allDigits(part) || (end == text.npos) != (i == 2)) return false;
            std::from_chars(part.data(), part.data() + part.size(), parts[i]);
            widths[i] = part.size();
            if (end != text.npos) text.remove_prefix(end + 1);
        }
        // The part with four digits is the year. "3/15/2024" has widths 1, 2 and 4 and becomes
        // March 15; a year of two digits is refused.
        if (widths[0] == 4)
            day = {parts[0], parts[1], parts[2]};
        else if (widths[2] == 4)  // month first
            day = {parts[2], parts[0], parts[1]};
        else
            return false;
    }
    // The month has to be checked before daysInMonth, which uses it as an index.
    return day.year >= firstYear && day.year <= lastYear && day.month >= 1 && day.month <= 12 &&
           day.day >= 1 && day.day <= daysInMonth(day.year, day.month);
}

// A double holds 15 digits of a decimal number; 113.30/1.10 is 102.99999999999999.
double toHeldDigits(double number) {
    // Scales the number to 15 digits before the point: for 102.99999999999999 the factor is 10^12,
    // and rounding gives 103. Zero has no logarithm, but cutAt comes here only with large shifted
    // values.
    const double factor = std::pow(10.0, 14 - std::floor(std::log10(std::abs(number))));
    return std::round(number * factor) / factor;
}

// Without the digits behind the given place, after adding a part of the last one that stays.
double cutAt(double number, int digits, double added) {
    // The power stays positive and is divided by where needed, because 100 is exact in a double
    // and 0.01 isn't.
    const double factor = std::pow(10.0, std::abs(digits));
    const double shifted = digits < 0 ? number / factor : number * factor;
    if (!std::isfinite(shifted) || std::abs(number) >= 1e15) return number;
    // More places are wanted than a double holds: 123.456 at 13 places would shift to 1.23456e15.
    if (std::abs(shifted) >= 1e15) return toHeldDigits(number);
    // 1.005 is stored a little below itself; the tiny push restores the digits that people see.
    const double whole = std::trunc(shifted + std::copysign(added + std::abs(shifted) * 4e-16, shifted));
    return digits < 0 ? whole * factor : whole / factor;
}

// Bytes of the form 10xxxxxx continue a UTF-8 character, so they are counted with the byte at the
// start.
size_t characterLength(std::string_view text, size_t at) {
    size_t end = at + 1;
    while (end < text.size() && (text[end] & 0xC0) == 0x80) ++end;
    return end - at;
}

bool sameBytes(std::string_view a, std::string_view b) {
    return a.size() == b.size() && std::ranges::equal(a, b, {}, fold, fold);
}

// "[0-9a-f]" or "[^x]" at the start of the pattern; moves behind it.
bool matchesSet(std::string_view character, std::string_view pattern, size_t& at) {
    // The search starts two places on, so a "]" right behind the "[" belongs to the set, as in
    // "[]a]". Without a closing bracket nothing matches.
    const size_t close = pattern.find(']', at + 2);
    if (close == pattern.npos) return false;
    std::string_view set = pattern.substr(at + 1, close - at - 1);
    at = close + 1;
    const bool negated = set.size() > 1 && set.front() == '^';
    if (negated) set.remove_prefix(1);
    bool found = false;
    while (!set.empty() && !found) {
        const size_t first = characterLength(set, 0);
        // A "-" makes a range only with something on both sides; in "[a-]" it stands for itself.
        if (first < set.size() - 1 && set[first] == '-') {
            const std::string_view low = set.substr(0, first);
            const std::string_view high = set.substr(first + 1, characterLength(set, first + 1));
            found = compareTexts(low, character) <= 0 && compareTexts(character, high) <= 0;
            set.remove_prefix(first + 1 + high.size());
        } else {
            found = sameBytes(set.substr(0, first), character);
            set.remove_prefix(first);
        }
    }
    return found != negated;
}

}  // namespace

std::optional<std::string> storedDate(std::string_view text) {
    text = trimmed(text);
    if (text.empty()) return stored(1900, 1, 1);
    int hour = 0, minute = 0, second = 0;
    // Only a day with a time behind it is split here. "12:30" alone goes to readDay and fails.
    const size_t gap = text.find_first_of(" T");
    if (gap != text.npos) {
        if (!readTime(trimmed(text.substr(gap + 1)), hour, minute, second)) return std::nullopt;
        text = text.substr(0, gap);
    }
    Day day;
    if (!readDay(text, day)) return std::nullopt;
    return stored(day.year, day.month, day.day, hour, minute, second);
}

std::string shownDate(std::string_view stored) {
    return std::string(stored.ends_with(" 00:00:00") ? stored.substr(0, 10) : stored);
}

std::optional<double> numberOf(std::string_view text) {
    const auto out = parsed<double>(text);
    // from_chars also reads "inf" and "nan", which are no numbers here.
    return out && std::isfinite(*out) ? out : std::nullopt;
}
std::optional<int64_t> wholeOf(std::string_view text) {
    return parsed<int64_t>(text);
}

std::string shownNumber(double number) {
    if (number == std::trunc(number) && std::abs(number) < 1e15) return std::to_string(int64_t(number));
    std::array<char, 64> out;
    std::snprintf(out.data(), out.size(), "%.15g", number);
    if (std::strchr(out.data(), 'e')) return out.data();
    return out.data();
}

double roundedAt(double number, int digits) {
    return cutAt(number, digits, 0.5);
}
double cutAt(double number, int digits) {
    return cutAt(number, digits, 0);
}

int daysInMonth(int year, int month) {
    constexpr std::array days{31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
    const bool leap = (year % 4 == 0 && year % 100 != 0) || year % 400 == 0;
    return month == 2 && leap ? 29 : days[size_t(month - 1)];
}

std::optional<Day> dayOf(std::string_view stored) {
    Day day;
    if (stored.size() < 10 || !readDay(stored.substr(0, 10), day)) return std::nullopt;
    return day;
}

std::optional<std::string> shiftedMonths(std::string_view text, int64_t months) {
    const std::optional<Day> day = dayOf(text);
    // This limit comes before the conversion to int, so the sum below can't overflow.
    if (!day || months < -12 * lastYear || months > 12 * lastYear) return std::nullopt;
    // Months counted from year 0. January 31, 2024 plus one month is 24289, which is year 2024,
    // month 2; the day is then held to 29.
    const int count = day->year * 12 + day->month - 1 + int(months);
    const int year = count / 12, month = count % 12 + 1;
    // A negative count leaves a month below 1, so the year must be refused before daysInMonth sees
    // the month.
    if (year < firstYear || year > lastYear) return std::nullopt;
    std::string out = stored(year, month, std::min(day->day, daysInMonth(year, month)));
    if (text.size() >= 19) out.replace(10, 9, text.substr(10, 9));
    return out;
}

std::optional<std::string> dateFromDays(double given) {
    constexpr double first = -53690, end = 2958464;  // 1753-01-01, 10000-01-01
    // Written as a negation so that NaN is refused too.
    if (!(given >= first && given < end)) return std::nullopt;
    // Rounding to seconds could reach 10000-01-01, so the last second before it is the limit.
    const int64_t seconds = std::min<int64_t>(std::llround(given * 86400), int64_t(end) * 86400 - 1);
    // Keeps the time positive before 1900: -0.25 is -21600 seconds, which gives 18:00 on day -1,
    // December 31, 1899.
    const int64_t time = (seconds % 86400 + 86400) % 86400;
    int64_t days = (seconds - time) / 86400;
    int year = 1900, month = 1;
    const auto inYear = [](int y) { return 337 + daysInMonth(y, 2); };
    while (days < 0) days += inYear(--year);
    while (days >= inYear(year)) days -= inYear(year++);
    while (days >= daysInMonth(year, month)) days -= daysInMonth(year, month++);
    return stored(year, month, int(days) + 1, int(time / 3600), int(time / 60 % 60), int(time % 60));
}

int compareTexts(std::string_view a, std::string_view b) {
    a = withoutEndBlanks(a);
    b = withoutEndBlanks(b);
    const size_t both = std::min(a.size(), b.size());
    size_t i = 0;
    // Keys mostly share long beginnings: skip them eight bytes at a time.
    for (; i + 8 <= both; i += 8) {
        uint64_t x, y;
        std::memcpy(&x, a.data() + i, 8);
        std::memcpy(&y, b.data() + i, 8);
        // The blocks may differ in letter case alone, so this decides nothing; the loop below goes
        // on from here with folded bytes.
        if (x != y) break;
    }
    for (; i < both; ++i) {
        const int difference = int(fold(a[i])) - int(fold(b[i]));
        if (difference) return difference;
    }
    return a.size() == b.size() ? 0 : a.size() < b.size() ? -1 : 1;
}

// Blanks at the end of the value may be there or not. Only the last "%" is ever tried again, so the time
// stays within length of value times length of pattern.
bool isLike(std::string_view value, std::string_view pattern) {
    const size_t ending = withoutEndBlanks(value).size();
    size_t v = 0, p = 0, lastPercent = pattern.npos, lastValue = 0;
    while (v < value.size()) {
        // The pattern is used up and only blanks are left in the value. Blanks at the end of the
        // pattern do count: "abc" isn't like "abc ".
        if (p == pattern.size() && v >= ending) return true;
        if (p < pattern.size() && pattern[p] == '%') {
            // The "%" first stands for nothing. After each failure further on it takes in one more
            // character: for "abcbd" and "%bd" the attempt at the first "b" fails on "c", and the
            // one at the second succeeds.
            lastPercent = p++;
            lastValue = v;
            continue;
        }
        if (p < pattern.size()) {
            const size_t length = characterLength(value, v);
            if (pattern[p] == '_') {
                v += length, ++p;
                continue;
            }
            if (pattern[p] == '[') {
                // A copy, because matchesSet moves its position even when the character isn't in
                // the set.
                size_t next = p;
                if (matchesSet(value.substr(v, length), pattern, next)) {
                    v += length, p = next;
                    continue;
                }
            } else if (fold(pattern[p]) == fold(value[v])) {
                ++v, ++p;
                continue;
            }
        }
        if (lastPercent == pattern.npos) return false;
        lastValue += characterLength(value, lastValue);
        v = lastValue;
        p = lastPercent + 1;
    }
    while (p < pattern.size() && pattern[p] == '%') ++p;
    return p == pattern.size();
}

int64_t positionOf(std::string_view sought, std::string_view text) {
    if (sought.empty()) return 0;
    const auto found = std::ranges::search(text, sought, {}, fold, fold);
    if (found.empty()) return 0;
    // The search finds a byte, but callers count characters, so continuation bytes are left out.
    return 1 + std::count_if(text.begin(), found.begin(), [](char c) { return (c & 0xC0) != 0x80; });
}

std::string replacedIn(std::string_view text, std::string_view sought, std::string_view with) {
    std::string out;
    // The search goes on behind each match, so the inserted text isn't searched again and
    // replacing "a" with "aa" comes to an end. With nothing sought, the text stays as it is.
    while (!sought.empty()) {
        const auto found = std::ranges::search(text, sought, {}, fold, fold);
        if (found.empty()) break;
        const size_t at = size_t(found.begin() - text.begin());
        out += text.substr(0, at);
        out += with;
        text.remove_prefix(at + sought.size());
    }
    return out += text;
}

}  // namespace tsql
