/*
 * Gives an SQLite connection a collation and the functions named tsql_…, so that conversions,
 * arithmetic, texts and dates follow the rules coded here. registerFunctions walks the table of
 * entries and binds each to one shared Surroundings, which holds the catalogue and the clock. When
 * SQLite calls a function that takes arguments, unlessNull first turns a NULL argument into a NULL
 * answer; then the body reads its arguments, computes and reports through answer or refuse. A body
 * that reports nothing also yields NULL, and several bodies rely on that.
 */
#include <sqlite3.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <memory>
#include <random>

#include "tsql/Lexer.h"
#include "tsql/Translator.h"
#include "tsql/Values.h"

namespace tsql {

namespace {

using Context = sqlite3_context*;
using Values = sqlite3_value**;

// The catalogue is held by reference, so it has to outlive the connection; the clock is kept by
// value.
struct Surroundings {
    Catalogue& catalogue;
    std::function<std::string()> clock;
};

// The view points into SQLite's memory and ends with the function call at the latest. The text is
// asked for before its size, because the size belongs to the UTF-8 form which that call produces.
std::string_view text(sqlite3_value* value) {
    const auto* bytes = reinterpret_cast<const char*>(sqlite3_value_text(value));
    return bytes ? std::string_view(bytes, size_t(sqlite3_value_bytes(value))) : std::string_view{};
}

bool isNull(sqlite3_value* value) {
    return sqlite3_value_type(value) == SQLITE_NULL;
}
bool isText(sqlite3_value* value) {
    return sqlite3_value_type(value) == SQLITE_TEXT;
}

// SQLITE_TRANSIENT makes SQLite copy the bytes, which is needed because callers pass views of
// arguments and of temporary strings.
void answer(Context context, std::string_view out) {
    sqlite3_result_text(context, out.data(), int(out.size()), SQLITE_TRANSIENT);
}

void answer(Context context, double out) {
    // A double without a fraction goes out as an integer: 499.0 becomes 499, while 2.5 stays.
    // Below 9e15 a double holds each whole number exactly, so the cast loses nothing.
    if (out == std::trunc(out) && std::abs(out) < 9e15)
        sqlite3_result_int64(context, int64_t(out));
    else
        sqlite3_result_double(context, out);
}

// The word in front tells the connection which error it is.
void refuse(Context context, const std::string& what) {
    const std::string out = "convert:" + what;
    sqlite3_result_error(context, out.c_str(), int(out.size()));
}
void refuse(Context context, std::string_view value, const char* what) {
    refuse(context, "“" + std::string(value) + "”" + what);
}

// The body is a template argument, so each instance is a plain function that SQLite can call. The
// body doesn't learn the argument count and relies on the one in the table of entries.
template <void (*body)(Context, Values)>
void unlessNull(Context context, int count, Values values) {
    for (int i = 0; i < count; ++i)
        if (isNull(values[i])) return;
    body(context, values);
}

void date(Context context, Values values) {
    const auto stored =
        isText(values[0]) ? storedDate(text(values[0])) : dateFromDays(sqlite3_value_double(values[0]));
    stored ? answer(context, *stored) : refuse(context, text(values[0]), "不是日期");
}

void showDate(Context context, Values values) {
    answer(context, shownDate(text(values[0])));
}

void shown(Context context, Values values) {
    if (sqlite3_value_type(values[0]) == SQLITE_FLOAT)
        answer(context, shownNumber(sqlite3_value_double(values[0])));
    else
        answer(context, text(values[0]));
}

// Text that isn't a number sets no result and so becomes NULL; strictNumber raises an error for
// the same input.
void number(Context context, Values values) {
    if (!isText(values[0])) return sqlite3_result_value(context, values[0]);
    if (const auto out = numberOf(text(values[0]))) answer(context, *out);
}

void strictNumber(Context context, Values values) {
    if (!isText(values[0])) return sqlite3_result_value(context, values[0]);
    const std::string_view given = text(values[0]);
    const auto out = numberOf(given);
    out ? answer(context, *out) : refuse(context, given, "不是数字");
}

constexpr auto tooLarge = "太大，超出了这一列的范围";

// What a column keeps: of whole numbers the second argument tells the digits, which stand for the type.
void whole(Context context, Values values) {
    // Stays empty for text that isn't a whole number and for numbers near or beyond the 64-bit
    // limit, which SQLite would clamp. A fraction is cut off: 2.9 becomes 2.
    std::optional<int64_t> given;
    if (isText(values[0]))
        given = wholeOf(text(values[0]));
    else if (std::abs(sqlite3_value_double(values[0])) < 9.2e18)
        given = sqlite3_value_int64(values[0]);
    if (!given) return refuse(context, text(values[0]), isText(values[0]) ? "不是整数" : tooLarge);
    const int digits = sqlite3_value_int(values[1]);
    // 3 digits stand for 0 to 255, 5 for 16 bits, 10 for 32 bits and any other count for 64 bits,
    // so 256 with 3 digits is refused.
    const int64_t last = digits == 3 ? 255 : digits == 5 ? INT16_MAX : digits == 10 ? INT32_MAX : INT64_MAX;
    const int64_t first = digits == 3 ? 0 : -last - 1;
    if (*given < first || *given > last) return refuse(context, text(values[0]), tooLarge);
    sqlite3_result_int64(context, *given);
}

// Of numerics the second argument tells all digits, the third those behind the point.
void exact(Context context, Values values) {
    const int digits = sqlite3_value_int(values[1]), scale = sqlite3_value_int(values[2]);
    const std::optional<double> given =
        isText(values[0]) ? numberOf(text(values[0])) : std::optional(sqlite3_value_double(values[0]));
    if (!given) return refuse(context, text(values[0]), "不是数字");
    // The limit is checked after rounding, since rounding can add a digit. With 5 digits and scale
    // 2 the limit is 1000: 999.99 fits, but 999.999 rounds to 1000 and is refused.
    const double out = roundedAt(*given, scale);
    if (std::abs(out) >= std::pow(10.0, digits - scale)) return refuse(context, text(values[0]), tooLarge);
    sqlite3_value_type(values[0]) == SQLITE_INTEGER ? sqlite3_result_value(context, values[0])
                                                    : answer(context, out);
}

template <bool lenient>
void bit(Context context, Values values) {
    // Numbers are read through their text too, and any but zero gives 1. Text that is neither a
    // number nor true or false is an error, or NULL in the lenient form.
    const std::string_view given = text(values[0]);
    const bool yes = same(given, "true"), no = same(given, "false");
    const std::optional<double> number = yes || no ? std::optional(double(yes)) : numberOf(given);
    if (number)
        sqlite3_result_int(context, *number != 0);
    else if (!lenient)
        refuse(context, given, "不是真或假");
}

void round(Context context, Values values) {
    if (sqlite3_value_type(values[0]) == SQLITE_INTEGER && sqlite3_value_int(values[1]) >= 0)
        return sqlite3_result_value(context, values[0]);
    answer(context, roundedAt(sqlite3_value_double(values[0]), sqlite3_value_int(values[1])));
}

void cut(Context context, Values values) {
    answer(context, cutAt(sqlite3_value_double(values[0]), sqlite3_value_int(values[1])));
}

// NULL divided by zero is NULL, so these see both sides. A numeric column keeps 499.00 as 499, which SQLite
// itself would divide as a whole number.
template <typename Number, Number (*divide)(Number, Number)>
void division(Context context, Values values) {
    const auto number = [](sqlite3_value* value) {
        if constexpr (std::is_integral_v<Number>)
            return Number(sqlite3_value_int64(value));
        else
            return sqlite3_value_double(value);
    };
    const Number divisor = number(values[1]);
    if (divisor == 0) return refuse(context, "不能除以零");
    const Number out = divide(number(values[0]), divisor);
    if constexpr (std::is_integral_v<Number>)
        sqlite3_result_int64(context, out);
    else
        sqlite3_result_double(context, out);
}

double quotient(double a, double b) {
    return a / b;
}
// With 7.5 and 2 the quotient 3.75 is cut to 3, and 7.5 - 3 * 2 leaves 1.5.
double remainder(double a, double b) {
    return a - cutAt(a / b, 0) * b;
}
// The processor stops at the smallest number divided by -1.
int64_t wholeQuotient(int64_t a, int64_t b) {
    // Unsigned subtraction wraps instead of overflowing: 5 gives -5, and the smallest number gives
    // itself.
    return b == -1 ? int64_t(0 - uint64_t(a)) : a / b;
}
int64_t wholeRemainder(int64_t a, int64_t b) {
    return b == -1 ? 0 : a % b;
}

// Tells how many bytes the first characters of a UTF-8 text take. A byte of the form 10xxxxxx
// continues a character, so it is passed together with the one that began it: the first character
// of "é1" is 2 bytes. A count of zero or less gives 0, one beyond the end the whole size.
size_t bytesOf(std::string_view value, int64_t count) {
    size_t at = 0;
    for (; count > 0 && at < value.size(); --count)
        for (++at; at < value.size() && (value[at] & 0xC0) == 0x80;) ++at;
    return at;
}

void left(Context context, Values values) {
    const std::string_view value = text(values[0]);
    answer(context, value.substr(0, bytesOf(value, sqlite3_value_int64(values[1]))));
}

void right(Context context, Values values) {
    const std::string_view value = text(values[0]);
    const int64_t length = std::ranges::count_if(value, [](char c) { return (c & 0xC0) != 0x80; });
    // A negative count becomes 0 and a large one the full length, so the number of characters to
    // skip stays in range: 2 of "abcde" skips 3.
    const int64_t wanted = std::clamp<int64_t>(sqlite3_value_int64(values[1]), 0, length);
    answer(context, value.substr(bytesOf(value, length - wanted)));
}

void substring(Context context, Values values) {
    std::string_view value = text(values[0]);
    int64_t start = sqlite3_value_int64(values[1]), length = sqlite3_value_int64(values[2]);
    // Positions count from 1, and those in front of the text use up length: start 0 with length 3
    // leaves the first 2 characters. The length has to be reduced before start is overwritten. If
    // it falls below zero, the answer is an empty text.
    if (start < 1) length += start - 1, start = 1;
    value.remove_prefix(bytesOf(value, start - 1));
    answer(context, value.substr(0, bytesOf(value, length)));
}

void charIndex(Context context, Values values) {
    sqlite3_result_int64(context, positionOf(text(values[0]), text(values[1])));
}

void replace(Context context, Values values) {
    answer(context, replacedIn(text(values[0]), text(values[1]), text(values[2])));
}

void like(Context context, Values values) {
    sqlite3_result_int(context, isLike(text(values[1]), text(values[0])));
}

void dateAdd(Context context, Values values) {
    const auto shifted = shiftedMonths(text(values[1]), sqlite3_value_int64(values[0]));
    shifted ? answer(context, *shifted) : refuse(context, text(values[1]), "加减这些月份后不是日期");
}

void dateDiff(Context context, Values values) {
    const auto from = dayOf(text(values[0])), to = dayOf(text(values[1]));
    // Only years and months count, not days: from 31 January to 1 February is 1. If either side
    // isn't a date, the answer is NULL.
    if (from && to) sqlite3_result_int64(context, (to->year - from->year) * 12 + to->month - from->month);
}

// The id comes from the name alone, whatever its case, so tsql_object_id and the system lists
// agree without storing it. The mask clears the top bit, which keeps the id from being negative in
// 32 bits. Two names can share an id.
int64_t nameId(std::string_view name) {
    uint32_t hash = 2166136261u;
    for (char c : lower(name)) hash = (hash ^ static_cast<unsigned char>(c)) * 16777619u;
    return hash & 0x7fffffff;
}

void nameIdOf(Context context, Values values) {
    sqlite3_result_int64(context, nameId(text(values[0])));
}

Surroundings& around(Context context) {
    return **static_cast<std::shared_ptr<Surroundings>*>(sqlite3_user_data(context));
}

TablePtr named(Context context, std::string_view own, std::string_view name) {
    std::vector<std::string> path = pathOf(name);
    if (path.back().empty()) return nullptr;
    // A name with fewer than three parts is looked up in the caller's own database: "dbo.T" with
    // own "shop" becomes "shop", "", "T".
    if (path.size() < 3) path = {std::string(own), "", path.back()};
    try {
        return around(context).catalogue.find(path);
    } catch (...) {
        return nullptr;  // an unknown database has no such table; nothing may be thrown through SQLite
    }
}

void objectId(Context context, Values values) {
    // An unknown table leaves NULL. The form with three arguments doesn't read the third.
    if (const TablePtr table = named(context, text(values[0]), text(values[1])))
        sqlite3_result_int64(context, nameId(table->name));
}

void columnLength(Context context, Values values) {
    const TablePtr table = named(context, text(values[0]), text(values[1]));
    const Column* column = table ? table->column(text(values[2])) : nullptr;
    if (column) sqlite3_result_int(context, column->type.isDate() ? 8 : std::max(1, column->type.length));
}

// Only asked with the id of a table that was just found.
void objectProperty(Context context, Values values) {
    sqlite3_result_int(context, same(text(values[2]), "IsUserTable") ? 1 : 0);
}

void now(Context context, int, Values) {
    answer(context, around(context).clock());
}

void newId(Context context, int, Values) {
    static std::mt19937_64 random{std::random_device{}()};
    std::array<char, 48> out;
    const uint64_t a = random(), b = random();
    // The first three groups come from a, the last two from b. With braces and dashes that is 38
    // characters, so the closing zero fits too.
    std::snprintf(out.data(), out.size(), "{%08X-%04X-%04X-%04X-%012llX}", unsigned(a >> 32),
                  unsigned(a >> 16) & 0xffff, unsigned(a) & 0xffff, unsigned(b >> 48),
                  static_cast<unsigned long long>(b & 0xffffffffffffull));
    answer(context, std::string_view(out.data()));
}

void filling(Context context, int, Values) {
    answer(context, std::string(128, '_'));
}

int collation(void*, int lengthA, const void* a, int lengthB, const void* b) {
    return compareTexts({static_cast<const char*>(a), size_t(lengthA)},
                        {static_cast<const char*>(b), size_t(lengthB)});
}

struct Entry {
    const char* name;
    int arguments;
    void (*function)(Context, int, Values);
    bool fixed = true;  // same arguments, same answer
};

constexpr std::array entries{
    Entry{"tsql_date", 1, unlessNull<date>},
    Entry{"tsql_showndate", 1, unlessNull<showDate>},
    Entry{"tsql_shownnumber", 1, unlessNull<shown>},
    Entry{"tsql_number", 1, unlessNull<number>},
    Entry{"tsql_strictnumber", 1, unlessNull<strictNumber>},
    Entry{"tsql_whole", 2, unlessNull<whole>},
    Entry{"tsql_exact", 3, unlessNull<exact>},
    Entry{"tsql_bit", 1, unlessNull<bit<false>>},
    Entry{"tsql_lenientbit", 1, unlessNull<bit<true>>},
    Entry{"tsql_round", 2, unlessNull<round>},
    Entry{"tsql_cut", 2, unlessNull<cut>},
    Entry{"tsql_quotient", 2, unlessNull<division<double, quotient>>},
    Entry{"tsql_remainder", 2, unlessNull<division<double, remainder>>},
    Entry{"tsql_wholequotient", 2, unlessNull<division<int64_t, wholeQuotient>>},
    Entry{"tsql_wholeremainder", 2, unlessNull<division<int64_t, wholeRemainder>>},
    Entry{"tsql_left", 2, unlessNull<left>},
    Entry{"tsql_right", 2, unlessNull<right>},
    Entry{"tsql_substring", 3, unlessNull<substring>},
    Entry{"tsql_charindex", 2, unlessNull<charIndex>},
    Entry{"tsql_replace", 3, unlessNull<replace>},
    Entry{"tsql_like", 2, unlessNull<like>},
    Entry{"tsql_dateadd", 2, unlessNull<dateAdd>},
    Entry{"tsql_datediff", 2, unlessNull<dateDiff>},
    Entry{"tsql_name_id", 1, unlessNull<nameIdOf>},
    Entry{"tsql_object_id", 2, unlessNull<objectId>, false},
    Entry{"tsql_object_id", 3, unlessNull<objectId>, false},
    Entry{"tsql_col_length", 3, unlessNull<columnLength>, false},
    Entry{"tsql_objectproperty", 3, unlessNull<objectProperty>, false},
    Entry{"tsql_getdate", 0, now, false},
    Entry{"tsql_newid", 0, newId, false},
    Entry{"tsql_filling", 0, filling},
};

}  // namespace

void registerFunctions(sqlite3* database, Catalogue& catalogue, std::function<std::string()> clock) {
    sqlite3_create_collation(database, "TSQL", SQLITE_UTF8, nullptr, collation);
    // A Bloom filter goes by the length of a text, so "A" would not find "A " that the collation calls equal.
    constexpr int bloomFilter = 0x80000;
    // Bits set in this mask switch optimizations off. The call replaces the whole mask, so a
    // further one has to be added to the same value.
    sqlite3_test_control(SQLITE_TESTCTRL_OPTIMIZATIONS, database, bloomFilter);
    const auto shared = std::make_shared<Surroundings>(Surroundings{catalogue, std::move(clock)});
    for (const Entry& entry : entries) {
        // Innocuous functions may also stand in views and column defaults. A deterministic one may
        // be computed once and reused, so a function that depends on the catalogue, the clock or
        // chance has to be marked as not fixed.
        const int flags = SQLITE_UTF8 | SQLITE_INNOCUOUS | (entry.fixed ? SQLITE_DETERMINISTIC : 0);
        // Each registration gets a handle of its own, because the destructor below runs once for
        // each of them.
        auto* owned = new std::shared_ptr<Surroundings>(shared);
        // SQLite hands back the plain pointer, and releases the share when the database closes.
        sqlite3_create_function_v2(database, entry.name, entry.arguments, flags, owned, entry.function,
                                   nullptr, nullptr,
                                   [](void* p) { delete static_cast<std::shared_ptr<Surroundings>*>(p); });
    }
}

}  // namespace tsql
