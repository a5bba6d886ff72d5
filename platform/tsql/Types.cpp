/*
 * Maps type names to types and back, works out the type that two operands share or produce, and
 * offers the small text helpers for names and literals. Lengths and scales carry the arithmetic:
 * for numbers the length counts decimal digits in all, and the scale those behind the point.
 * typeFromText sets both, commonType and numericResult combine them, and declared writes them out
 * again.
 */
#include "tsql/Types.h"

#include <algorithm>
#include <array>

namespace tsql {

namespace {

struct TypeName {
    std::string_view name;
    Code code;
    int length;  // when none is given
};

// Several names may share a code, so the way back is not exact: tinyint becomes SmallInt with 3
// digits, and declared() then says smallint.
constexpr std::array typeNames{
    TypeName{"varchar", Code::VarChar, 30},
    TypeName{"char", Code::Char, 30},
    TypeName{"nvarchar", Code::NVarChar, 30},
    TypeName{"nchar", Code::NVarChar, 30},
    TypeName{"int", Code::Int, 10},
    TypeName{"integer", Code::Int, 10},
    TypeName{"smallint", Code::SmallInt, 5},
    TypeName{"tinyint", Code::SmallInt, 3},
    TypeName{"bigint", Code::BigInt, 19},
    TypeName{"numeric", Code::Numeric, 18},
    TypeName{"decimal", Code::Numeric, 18},
    TypeName{"float", Code::Float, 0},
    TypeName{"real", Code::Real, 0},
    TypeName{"money", Code::Money, 19},
    TypeName{"smallmoney", Code::Money, 10},
    TypeName{"datetime", Code::DateTime, 0},
    TypeName{"smalldatetime", Code::DateTime, 0},
    TypeName{"bit", Code::Bit, 1},
    TypeName{"text", Code::Text, 2147483647},
    TypeName{"ntext", Code::Text, 1073741823},
    TypeName{"image", Code::Image, 2147483647},
    TypeName{"varbinary", Code::VarBinary, 30},
    TypeName{"binary", Code::VarBinary, 30},
};

// Changes A to Z only, whatever the locale. Bytes of multibyte characters pass through untouched.
char lowerByte(char c) {
    return c >= 'A' && c <= 'Z' ? char(c + 32) : c;
}

// A quote inside the text is written twice so that it doesn't end the text: it's becomes 'it''s'.
std::string doubled(std::string_view text, char quote) {
    std::string out(1, quote);
    for (char c : text) {
        if (c == quote) out += quote;
        out += c;
    }
    return out += quote;
}

}  // namespace

// The default takes in the character types, long text among them.
Family Type::family() const {
    switch (code) {
        case Code::Null: return Family::Null;
        case Code::SmallInt:
        case Code::Int:
        case Code::BigInt: return Family::Whole;
        case Code::Real:
        case Code::Float: return Family::Approximate;
        case Code::Money:
        case Code::Numeric: return Family::Exact;
        case Code::Bit: return Family::Bit;
        case Code::DateTime: return Family::Date;
        case Code::VarBinary:
        case Code::Image: return Family::Binary;
        default: return Family::Text;
    }
}

// Only types with a variable size write it out, as in numeric(18,2) or varchar(30). An untyped
// null is declared as int, since a column needs some type.
std::string Type::declared() const {
    switch (code) {
        case Code::Null:
        case Code::Int: return "int";
        case Code::SmallInt: return "smallint";
        case Code::BigInt: return "bigint";
        case Code::Real: return "real";
        case Code::Float: return "float";
        case Code::Money: return "money";
        case Code::Bit: return "bit";
        case Code::DateTime: return "datetime";
        case Code::Text: return "text";
        case Code::Image: return "image";
        case Code::Numeric: return "numeric(" + std::to_string(length) + "," + std::to_string(scale) + ")";
        case Code::Char: return "char(" + std::to_string(length) + ")";
        case Code::VarChar: return "varchar(" + std::to_string(length) + ")";
        case Code::NVarChar: return "nvarchar(" + std::to_string(length) + ")";
        case Code::VarBinary: return "varbinary(" + std::to_string(length) + ")";
    }
    return "int";
}

// Case doesn't matter, and blanks may stand before the parenthesis: "Numeric (10, 2)" gives length
// 10 and scale 2. An unknown name gives nullopt.
std::optional<Type> typeFromText(std::string_view text) {
    const std::string all = lower(text);
    const size_t open = all.find('(');
    // Without a parenthesis "open" is npos, and substr then takes the whole text.
    std::string name = all.substr(0, open);
    while (!name.empty() && name.back() == ' ') name.pop_back();
    const auto found = std::ranges::find(typeNames, name, &TypeName::name);
    if (found == typeNames.end()) return std::nullopt;
    // Start from the defaults of the name; what stands in parentheses replaces them below. Money
    // has four digits behind the point from the outset.
    Type type{found->code, found->length, found->code == Code::Money ? 4 : 0};
    if (open != std::string::npos && !type.isDate()) {
        // atoi skips leading blanks, stops at the comma or parenthesis, and gives 0 for a word
        // such as "max", which the next line catches.
        type.length = std::atoi(all.c_str() + open + 1);
        if (type.length < 1) type.length = 8000;  // varchar(max)
        const size_t comma = all.find(',', open);
        if (comma != std::string::npos) type.scale = std::atoi(all.c_str() + comma + 1);
    }
    return type;
}

// The order of the Family values serves as precedence: the higher family gives the result, and a
// tie goes to a until the branches below adjust it.
Type commonType(const Type& a, const Type& b) {
    const Type& high = a.family() >= b.family() ? a : b;
    const Type& low = a.family() >= b.family() ? b : a;
    Type result = high;
    if (high.family() == Family::Text && low.family() == Family::Text) {
        result.length = std::max(a.length, b.length);
        // Long text wins over the other character types, whichever side it is on.
        if (a.code == Code::Text || b.code == Code::Text) result.code = Code::Text;
    } else if (high.family() == Family::Exact) {
        if (low.code == Code::Numeric) result.code = Code::Numeric;
        // Digits before and behind the point are maximised separately, so neither side loses any
        // below the limit of 38. numeric(10,2) with numeric(8,4) needs 8 before and 4 behind:
        // numeric(12,4).
        const int whole = std::max(a.length - a.scale, b.length - b.scale);
        result.scale = std::max(a.scale, b.scale);
        result.length = std::min(38, whole + result.scale);
    } else if (high.family() == Family::Whole && low.family() == Family::Whole && low.length > high.length) {
        // Both are whole numbers, so the one with more digits wins: smallint (5) with int (10)
        // gives int.
        result = low;
    }
    return result;
}

Type numericResult(char sign, const Type& a, const Type& b) {
    const int wholeA = a.length - a.scale, wholeB = b.length - b.scale;
    // Rule for signs other than * and /, with one digit more for the carry: numeric(5,2) +
    // numeric(4,1) gives 4 before and 2 behind, numeric(6,2).
    int whole = std::max(wholeA, wholeB) + 1, scale = std::max(a.scale, b.scale);
    if (sign == '*') whole = wholeA + wholeB + 1, scale = a.scale + b.scale;
    // A quotient gets at least six digits behind the point. numeric(5,2) / numeric(4,1) has 3 + 1
    // before and 2 + 4 + 1 behind: numeric(11,7).
    if (sign == '/') whole = wholeA + b.scale, scale = std::max(6, a.scale + b.length + 1);
    // There are 38 digits in all. Those behind the point give way, but for six.
    scale = std::min(scale, std::max(6, 38 - whole));
    // Two numeric(38,10) multiplied would need 57 digits before the point and 20 behind; the scale
    // drops to 6 and the length stops at 38.
    return {Code::Numeric, std::min(38, whole + scale), scale};
}

std::string lower(std::string_view text) {
    std::string out(text);
    std::ranges::transform(out, out.begin(), lowerByte);
    return out;
}

// Equal but for the case of A to Z. Sizes are compared first, and no lowered copies are made.
bool same(std::string_view a, std::string_view b) {
    return a.size() == b.size() && std::ranges::equal(a, b, {}, lowerByte, lowerByte);
}

// For names of tables and columns; literal() does the same for text values with single quotes.
std::string quoted(std::string_view name) {
    return doubled(name, '"');
}
std::string literal(std::string_view text) {
    return doubled(text, '\'');
}

}  // namespace tsql
