#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace tsql {

struct Token {
    enum Kind { Word, Name, Text, Whole, Decimal, Binary, Parameter, Sign, End };
    Kind kind = End;
    std::string text;     // a name without its brackets, a text without its quotes, binary digits without 0x
    size_t position = 0;  // byte in the statement

    // Word and sign only: a name in brackets is never a key word.
    bool is(std::string_view word) const;
};

// Words, signs and values of a statement, closed by one End. Comments and blanks are gone.
std::vector<Token> tokens(std::string_view statement);

// "… （第 2 行第 7 列，“x”附近）": the place of a fault, for people.
std::string place(std::string_view statement, size_t position);

}  // namespace tsql
