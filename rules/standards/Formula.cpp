/*
 * Turns the text of a formula into a tree of Nodes. The Lexer cuts it into tokens that carry line
 * and column, and the Parser descends through them, binding operators by their level. Both throw a
 * Fault at the place of the first error. The Parser relies on the Lexer to close the tokens with a
 * LineEnd, even for an empty text.
 */
#include "standards/Formula.h"

#include <QStringList>

namespace standards {

namespace {

struct Token {
    enum Kind { Number, Text, Name, Symbol, LineEnd };
    Kind kind;
    QString text;
    int line, column;
};

// Chinese keyboards give wide signs.
QChar narrow(QChar c) {
    // All four curly quotes become the same sign, so a text may open and close with different
    // ones.
    if (c == u'“' || c == u'”' || c == u'‘' || c == u'’') return u'\'';
    if (c == u'\u3000') return u' ';
    // The wide signs lie 0xFEE0 above the narrow ones: U+FF08 becomes 0x28, "(". One character
    // replaces one, so places in text_ and written_ agree.
    return c.unicode() >= 0xFF01 && c.unicode() <= 0xFF5E ? QChar(c.unicode() - 0xFEE0) : c;
}

class Lexer {
  public:
    // A first column of 5 gives lineStart_ -4, and place 0 is then reported as 0 + 4 + 1 = 5. From
    // the second line on, columns count from the line itself.
    explicit Lexer(const QString& text, int line = 1, int column = 1)
        : text_(text), written_(text), lineStart_(1 - column), line_(line) {
        for (QChar& c : text_) c = narrow(c);
    }

    std::vector<Token> run() {
        while (at_ < text_.size()) next();
        add(Token::LineEnd, at_, {});
        // Gives the tokens away, so a Lexer runs once.
        return std::move(tokens_);
    }

  private:
    QChar here() const { return at_ < text_.size() ? text_[at_] : QChar(); }
    int columnOf(qsizetype place) const { return int(place - lineStart_) + 1; }
    void add(Token::Kind kind, qsizetype from, const QString& text) {
        tokens_.push_back({kind, text, line_, columnOf(from)});
    }
    template <typename Test>
    QString taken(Test test) {
        const qsizetype from = at_;
        while (at_ < text_.size() && test(text_[at_])) ++at_;
        return text_.mid(from, at_ - from);
    }

    void next() {
        const qsizetype from = at_;
        const QChar c = here();
        if (c == u'\n') {
            // Inside brackets a line break is a mere blank, so a long formula can go on in the
            // next line. The token is added before line_ grows and belongs to the line it ends.
            if (depth_ == 0) add(Token::LineEnd, at_, {});
            lineStart_ = ++at_;
            ++line_;
        } else if (c.isSpace()) {
            ++at_;
        } else if (c == u'#') {
            // Stops before the line break, which still has to end the assignment.
            taken([](QChar each) { return each != u'\n'; });
        } else if (c == u'\'') {
            ++at_;
            QString text = taken([](QChar each) { return each != u'\'' && each != u'\n'; });
            // A text can't go beyond its line; at the end of the whole text here() is a null
            // character and fails this test, too.
            if (here() != u'\'') throw Fault(line_, columnOf(from), "引号没有配对。");
            ++at_;
            // Codes are narrow; brackets and blanks of a text stay as they were written.
            for (qsizetype i = 0; i < text.size(); ++i)
                if (!text[i].isLetterOrNumber()) text[i] = written_[from + 1 + i];
            add(Token::Text, from, text);
        } else if (c.isDigit()) {
            // Takes digits and points together, so "1.2.3" is refused as a whole and not cut in
            // two.
            const QString number = taken([](QChar each) { return each.isDigit() || each == u'.'; });
            bool right = false;
            number.toDouble(&right);
            if (!right) throw Fault(line_, columnOf(from), "“" + number + "”不是数。");
            add(Token::Number, from, number);
        } else if (isLetter(c)) {
            add(Token::Name, from, taken([](QChar each) { return isLetter(each) || each.isDigit(); }));
        } else {
            symbol();
        }
    }
    // "且" and "或" stand alone without blanks around them.
    static bool isLetter(QChar c) { return (c.isLetter() || c == u'_') && c != u'且' && c != u'或'; }

    void symbol() {
        const qsizetype from = at_;
        // The first match wins, so the signs of two characters must stand before "<" and ">";
        // otherwise "<=" would come out as "<" and "=".
        for (const char16_t* each : {u"<=", u">=", u"<>", u"<", u">", u"=", u"+", u"-", u"*", u"/", u"(",
                                     u")", u",", u".", u"且", u"或"}) {
            const QStringView sign(each);
            if (!QStringView(text_).mid(at_).startsWith(sign)) continue;
            at_ += sign.size();
            if (sign == u"(") ++depth_;
            // A ")" too many leaves the depth at 0, so line ends keep their meaning; the Parser
            // refuses it.
            if (sign == u")" && depth_ > 0) --depth_;
            return add(Token::Symbol, from, sign.toString());
        }
        throw Fault(line_, columnOf(from), QString("“%1”在公式里没有意义。").arg(text_[at_]));
    }

    QString text_, written_;
    std::vector<Token> tokens_;
    qsizetype at_ = 0, lineStart_;
    int line_, depth_ = 0;
};

class Parser {
  public:
    explicit Parser(std::vector<Token> tokens) : tokens_(std::move(tokens)) {}

    Node value() {
        Node out = expression(0);
        // The last token is the closing LineEnd. Anything else before it, such as the 2 in "1 2",
        // is left over.
        if (at_ + 1 < tokens_.size()) fail(here(), "“" + here().text + "”之前缺少运算符。");
        return out;
    }

    std::vector<Assignment> run() {
        std::vector<Assignment> out;
        while (at_ < tokens_.size()) {
            if (here().kind == Token::LineEnd) {
                ++at_;
                continue;
            }
            // Not expression(), which would take the "=" for a comparison. After the first "=" a
            // further one does compare: "x = a = b" assigns the result of a = b.
            Node target = primary();
            if (target.kind != Node::Name && target.kind != Node::Field)
                fail(target, "等号左边要写指标或名称。");
            expect("=");
            out.push_back({std::move(target), expression(0)});
            if (here().kind != Token::LineEnd)
                fail(here(), "“" + here().text + "”之前缺少运算符，或者应当另起一行。");
        }
        if (out.empty()) throw Fault(1, 1, "公式是空的。");
        return out;
    }

  private:
    // From the loosest to the tightest.
    static int level(const Token& token) {
        static const QStringList levels[] = {
            {"或"}, {"且"}, {"=", "<>", "<", ">", "<=", ">="}, {"+", "-"}, {"*", "/"}};
        if (token.kind == Token::Symbol)
            for (int i = 0; i < int(std::size(levels)); ++i)
                if (levels[i].contains(token.text)) return i;
        // Below any level asked for, so brackets, commas and line ends finish an expression.
        return -1;
    }

    // Past the end it stays at the closing LineEnd.
    const Token& here() const { return tokens_[std::min(at_, tokens_.size() - 1)]; }
    bool is(const char* symbol) const { return here().kind == Token::Symbol && here().text == symbol; }
    [[noreturn]] static void fail(const auto& place, const QString& text) {
        throw Fault(place.line, place.column, text);
    }
    void expect(const char* symbol) {
        if (!is(symbol)) fail(here(), QString("这里缺少“%1”。").arg(symbol));
        ++at_;
    }

    // Bounds the recursion here and the depth of the tree, which grows with each operator in a
    // row. A plain sum may have 99 terms; the hundredth fails.
    void deeper() {
        if (++depth_ > 100) fail(here(), "这个算式太长，请分成几行来写。");
    }

    Node expression(int lowest) {
        const int before = depth_;
        deeper();
        Node left = primary();
        for (int found = level(here()); found >= lowest; found = level(here())) {
            const Token sign = here();
            ++at_;
            deeper();
            // One level tighter on the right, so equal operators bind from the left: 10 - 3 - 2
            // takes only 3 here and becomes (10 - 3) - 2. In 1 + 2 * 3 the right side takes 2 * 3.
            Node right = expression(found + 1);
            left = {Node::Operator,
                    sign.text,
                    sign.line,
                    sign.column,
                    {},
                    false,
                    {std::move(left), std::move(right)}};
        }
        // Arguments and operands side by side don't add up, only those inside one another.
        depth_ = before;
        return left;
    }

    Node primary() {
        const Token token = here();
        ++at_;
        switch (token.kind) {
            case Token::Number: return {Node::Number, token.text, token.line, token.column};
            case Token::Text: return {Node::Text, token.text, token.line, token.column};
            case Token::Name: return named(token);
            case Token::LineEnd: fail(token, "这一行没有写完。");
            case Token::Symbol: break;
        }
        if (token.text == "(") {
            Node inner = expression(0);
            expect(")");
            return inner;
        }
        // A sign becomes a subtraction from 0. Level 4 takes in "*" and "/" but leaves "+" and
        // "-": -a * b is 0 - (a * b), and -a + b is (0 - a) + b.
        if (token.text == "-")
            return {Node::Operator,
                    "-",
                    token.line,
                    token.column,
                    {},
                    false,
                    {{Node::Number, "0", token.line, token.column}, expression(4)}};
        fail(token, "“" + token.text + "”不能在这里。");
    }

    // A058.E5804, 原A058.E5804, 年(…), 档次
    Node named(const Token& token) {
        if (is(".")) {
            ++at_;
            const Token field = here();
            if (field.kind != Token::Name) fail(field, "点号后面要写指标。");
            ++at_;
            const bool former = token.text.startsWith(u'原');
            // The bool counts as 0 or 1 characters to cut: "原A058" gives the set "A058". A name
            // without a point keeps its first character.
            return {
                Node::Field, field.text.toUpper(), token.line, token.column, token.text.mid(former).toUpper(),
                former};
        }
        Node node{Node::Name, token.text, token.line, token.column};
        if (!is("(")) return node;
        node.kind = Node::Call;
        // The first round steps over "(", the later ones over a comma. At least one argument is
        // needed, as ")" can't begin an expression.
        do {
            ++at_;
            node.parts.push_back(expression(0));
        } while (is(","));
        expect(")");
        return node;
    }

    std::vector<Token> tokens_;
    size_t at_ = 0;
    int depth_ = 0;
};

}  // namespace

std::vector<Assignment> parse(const QString& text) {
    return Parser(Lexer(text).run()).run();
}

Node parseValue(const QString& text, int line, int column) {
    return Parser(Lexer(text, line, column).run()).value();
}

}  // namespace standards
