/*
 * Cuts the text of a statement into tokens and describes places in it for error messages. Reader
 * walks the text once with a single byte index: next() skips blanks and comments, then picks the
 * kind of token from the first byte or two and leaves the index behind what it took. Tokens own
 * their text and keep the byte where they began, which place() later turns into a line and column.
 * Quotes, brackets and comments that never close throw an Error.
 */
#include "tsql/Lexer.h"

#include <algorithm>
#include <cctype>

#include "tsql/Types.h"

namespace tsql {

namespace {

bool isDigit(char c) {
    return c >= '0' && c <= '9';
}
bool isBlank(char c) {
    return c == ' ' || c == '\t' || c == '\r' || c == '\n' || c == '\f' || c == '\v';
}
// Letters of all languages; bytes from 0x80 on belong to them.
bool startsName(char c) {
    // "#" and "@" count as letters here, so "##work" and "@x" each come out as one word.
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' || c == '#' || c == '@' ||
           static_cast<unsigned char>(c) >= 0x80;
}
bool insideName(char c) {
    return startsName(c) || isDigit(c) || c == '$';
}

class Reader {
  public:
    explicit Reader(std::string_view text) : text_(text) {}

    std::vector<Token> all() {
        std::vector<Token> out;
        // The End token is pushed as well, so the list is never empty and its last entry is End.
        do out.push_back(next());
        while (out.back().kind != Token::End);
        return out;
    }

  private:
    // Yields '\0' behind the end, so looking ahead needs no check of its own and the digit loops
    // stop there.
    char at(size_t i) const { return i < text_.size() ? text_[i] : '\0'; }

    void skipBlanks() {
        while (here_ < text_.size()) {
            // The ideographic blank slips in from Chinese keyboards.
            if (isBlank(at(here_)))
                ++here_;
            else if (text_.substr(here_, 3) == "\u3000")
                here_ += 3;
            else if (at(here_) == '-' && at(here_ + 1) == '-')
                here_ = std::min(text_.size(), text_.find('\n', here_));
            else if (at(here_) == '/' && at(here_ + 1) == '*')
                skipComment();
            else
                return;
        }
    }

    // Comments may stand in comments. One without an end would hide the rest of a statement.
    void skipComment() {
        const size_t start = here_;
        int open = 0;
        do {
            const std::string_view sign = text_.substr(here_, 2);
            if (sign.size() < 2) throw Error{Refused, "注释没有结束" + place(text_, start)};
            open += sign == "/*" ? 1 : sign == "*/" ? -1 : 0;
            here_ += sign == "/*" || sign == "*/" ? 2 : 1;
        } while (open > 0);
    }

    Token next() {
        skipBlanks();
        const size_t start = here_;
        if (start >= text_.size()) return {Token::End, "", text_.size()};
        const char c = at(start);
        if (c == '\'') return {Token::Text, enclosed('\''), start};
        if ((c == 'N' || c == 'n') && at(start + 1) == '\'') {
            // Steps over the N, because enclosed() expects to stand on the opening quote.
            ++here_;
            return {Token::Text, enclosed('\''), start};
        }
        if (c == '[') return {Token::Name, enclosed(']'), start};
        if (c == '"') return {Token::Name, enclosed('"'), start};
        if (isDigit(c) || (c == '.' && isDigit(at(start + 1)))) return number(start);
        if (startsName(c)) {
            // The bytes of the ideographic blank are all 0x80 or above and would pass as letters,
            // so it has to be ruled out by itself.
            while (here_ < text_.size() && insideName(at(here_)) && text_.substr(here_, 3) != "\u3000")
                ++here_;
            return {Token::Word, std::string(text_.substr(start, here_ - start)), start};
        }
        ++here_;
        if (c == '?') return {Token::Parameter, "?", start};
        // Blanks may stand inside: "> =".
        size_t second = here_;
        while (isBlank(at(second))) ++second;
        const char d = at(second);
        // Only "<=", "<>", ">=" and "!=" are joined. Otherwise the index stays right behind the
        // first sign, and the blanks looked over are skipped by the next call.
        if ((c != '<' || (d != '=' && d != '>')) && ((c != '>' && c != '!') || d != '='))
            return {Token::Sign, std::string(1, c), start};
        here_ = second + 1;
        return {Token::Sign, {c, d}, start};
    }

    // A closing sign written twice stands for itself.
    std::string enclosed(char close) {
        const size_t start = here_++;
        std::string out;
        while (here_ < text_.size()) {
            if (at(here_) == close) {
                // 'it''s' gives it's, and [a]]b] gives a]b: the first of the two signs is passed
                // over and the second copied.
                if (at(here_ + 1) != close) {
                    ++here_;
                    return out;
                }
                ++here_;
            }
            out += at(here_++);
        }
        throw Error{Refused, "引号或方括号没有结束" + place(text_, start)};
    }

    Token number(size_t start) {
        if (at(start) == '0' && (at(start + 1) == 'x' || at(start + 1) == 'X')) {
            here_ += 2;
            while (std::isxdigit(static_cast<unsigned char>(at(here_)))) ++here_;
            const std::string digits(text_.substr(start + 2, here_ - start - 2));
            // Two digits make a byte, so an odd count gets a zero in front: 0xABC becomes "0ABC".
            return {Token::Binary, digits.size() % 2 ? "0" + digits : digits, start};
        }
        Token::Kind kind = Token::Whole;
        while (isDigit(at(here_))) ++here_;
        if (at(here_) == '.') {
            kind = Token::Decimal;
            ++here_;
            while (isDigit(at(here_))) ++here_;
        }
        // The first digit an exponent would have: two bytes on in "2e-3", one in "2e3". If no
        // digit stands there, as in "2em", the number ends before the "e".
        const size_t sign = at(here_ + 1) == '+' || at(here_ + 1) == '-' ? here_ + 2 : here_ + 1;
        if ((at(here_) == 'e' || at(here_) == 'E') && isDigit(at(sign))) {
            kind = Token::Decimal;
            here_ = sign;
            while (isDigit(at(here_))) ++here_;
        }
        return {kind, std::string(text_.substr(start, here_ - start)), start};
    }

    std::string_view text_;
    size_t here_ = 0;
};

}  // namespace

bool Token::is(std::string_view word) const {
    return (kind == Word || kind == Sign) && same(text, word);
}

std::vector<Token> tokens(std::string_view statement) {
    return Reader(statement).all();
}

std::string place(std::string_view statement, size_t position) {
    position = std::min(position, statement.size());
    const std::string_view before = statement.substr(0, position);
    const auto line = 1 + std::ranges::count(before, '\n');
    const size_t lineStart = before.rfind('\n') == std::string_view::npos ? 0 : before.rfind('\n') + 1;
    const auto isFirstByte = [](char c) { return (c & 0xC0) != 0x80; };
    // Counts characters, not bytes: in "a,中 x" the x is byte 6 but column 5.
    const auto column = 1 + std::ranges::count_if(before.substr(lineStart), isFirstByte);
    size_t end = position;
    while (end < statement.size() && !isBlank(statement[end]) && end - position < 30) ++end;
    while (end < statement.size() && !isFirstByte(statement[end])) ++end;
    std::string out = "（第 " + std::to_string(line) + " 行第 " + std::to_string(column) + " 列";
    if (end > position) out += "，“" + std::string(statement.substr(position, end - position)) + "”附近";
    return out + "）";
}

}  // namespace tsql
