#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace tsql {

// The numbers are those that recordsets report for a column.
enum class Code {
    Null = 0,
    SmallInt = 2,
    Int = 3,
    Real = 4,
    Float = 5,
    Money = 6,
    Bit = 11,
    BigInt = 20,
    Char = 129,
    Numeric = 131,
    DateTime = 135,
    VarChar = 200,
    Text = 201,
    NVarChar = 202,
    VarBinary = 204,
    Image = 205,
};

// Families that behave alike. Their order is the order of precedence when two of them meet.
enum class Family { Null, Binary, Text, Bit, Whole, Exact, Approximate, Date };

struct Type {
    Code code = Code::Null;
    int length = 0;  // characters, or digits of a numeric
    int scale = 0;

    Family family() const;
    bool isText() const { return family() == Family::Text; }
    bool isNumber() const { return family() >= Family::Bit && family() <= Family::Approximate; }
    bool isDate() const { return code == Code::DateTime; }
    std::string declared() const;
    bool operator==(const Type&) const = default;

    static Type text(int length) { return {Code::VarChar, length < 1 ? 1 : length, 0}; }
    static Type whole() { return {Code::Int, 10, 0}; }
    static Type date() { return {Code::DateTime, 0, 0}; }
    static Type number() { return {Code::Float, 0, 0}; }
};

// "varchar(20)", "numeric(10,2)", "INT" …; nothing when the name is no type.
std::optional<Type> typeFromText(std::string_view text);
// The type that both sides of an operator, a union or the branches of a case take.
Type commonType(const Type& a, const Type& b);
// What two numbers answer for + - * / and % when one of them is a numeric.
Type numericResult(char sign, const Type& a, const Type& b);

struct Column {
    std::string name;
    Type type;
    bool folded = false;  // no text in it has a capital letter, and its table sees to that
};

// Names and texts compare without regard to the letter case of a to z.
std::string lower(std::string_view text);
bool same(std::string_view a, std::string_view b);
// "x" in double quotes, for SQLite.
std::string quoted(std::string_view name);
std::string literal(std::string_view text);

// Numbers that callers test.
enum ErrorNumber : long {
    LoginFailed = long(0x80040E4D),
    NotReached = long(0x80004005),
    PermissionDenied = long(0x80040E09),
    Refused = long(0x80040E14),
    DuplicateKey = long(0x80040E2F),
    MissingValue = long(0x80040E21),  // for a column that must have one
    CannotConvert = long(0x80040E07),
    TimedOut = long(0x80040E31),
    Stopped = long(0x80040E4E),  // by the user
};

struct Error {
    long number = Refused;
    std::string text;
};

}  // namespace tsql
