/*
 * Computes a formula given as text in two passes. prepare first checks the signs and their
 * neighbours and rewrites the formula in capitals with PI as a number; Reader then relies on that
 * form and works through it by recursive descent, with a text as the result of each step. A step
 * that can't go on throws Failure, which ExpCalc catches and turns into an empty result, with a
 * message where the failure has a text.
 */
#include "reports/clsCalculater.h"

#include <QDate>
#include <QHash>
#include <QRegularExpression>
#include <cmath>
#include <numbers>

#include "desktop/Messages.h"

namespace reports {

namespace {

constexpr const char* wrong = "计算式错误。";

// A step that failed; an empty text says nothing to the user.
struct Failure {
    QString text;
};
// Throws, so code after a call is not reached; callers need no return of their own for the failed
// case.
[[noreturn]] void fail(const char* text = "") {
    throw Failure{text};
}

QString written(double value) {
    if (!std::isfinite(value)) fail();
    return QString::number(value == 0 ? 0 : value, 'G', 15);
}

bool isDigit(QChar c) {
    return c >= u'0' && c <= u'9';
}
bool isIn(QChar c, QStringView signs) {
    return !c.isNull() && signs.contains(c);
}

// Exact at any size: the digits, the last one first, times one number after the other.
QString factorial(double argument) {
    // Halves go to the even neighbour, so 2.5 counts as 2 and 3.5 as 4; the sign is dropped.
    const double count = std::abs(std::nearbyint(argument));
    // Written as a negation so that NaN fails too. The limit bounds the work, which grows with
    // both the factors and the digits.
    if (!(count <= 20000)) fail();
    // Nine digits to a group: a group times 20000 plus the carry stays far below the limit of 64
    // bits. The carry left at the end is smaller than the factor, so one new group holds it. 12!
    // is the single group 479001600; times 13 it leaves 227020800 and carries 6.
    constexpr quint64 base = 1'000'000'000;
    std::vector<quint64> groups{1};
    for (quint64 factor = 2; factor <= quint64(count); ++factor) {
        quint64 carry = 0;
        for (quint64& group : groups) {
            carry += group * factor;
            group = carry % base;
            carry /= base;
        }
        if (carry) groups.push_back(carry);
    }
    // The highest group is written as it is; the others need their leading zeros, or a group of 20
    // would lose seven digits.
    QString out = QString::number(groups.back());
    for (auto group = groups.rbegin() + 1; group != groups.rend(); ++group)
        out += QString::number(*group).rightJustified(9, '0');
    return out;
}

double arcSine(double x) {
    if (std::abs(x) > 1) fail("无效的参数。");
    return std::asin(x);
}
double logarithm(double x) {
    if (x <= 0) fail("算式错误,对数函数的真数必须为正数,请仔细检查!");
    return std::log(x);
}
double root(double x) {
    if (x < 0) fail("算式错误,不支持负数开平方!");
    return std::sqrt(x);
}

// Names are in capitals because prepare has made the formula so. Angles are in radians. ACOS and
// LOG go through arcSine and logarithm and so share their checks and messages.
const QHash<QString, double (*)(double)>& functions() {
    static const QHash<QString, double (*)(double)> all{
        {"SIN", [](double x) { return std::sin(x); }},
        {"COS", [](double x) { return std::cos(x); }},
        {"TAN", [](double x) { return std::tan(x); }},
        {"ATN", [](double x) { return std::atan(x); }},
        {"ASIN", arcSine},
        {"ACOS", [](double x) { return std::numbers::pi / 2 - arcSine(x); }},
        {"LN", logarithm},
        {"LOG", [](double x) { return logarithm(x) / std::log(10.0); }},
        {"EXP", [](double x) { return std::exp(x); }},
        {"SQR", root},
        {"INT", [](double x) { return std::floor(x); }},
    };
    return all;
}

// 2006, 20063, 200603, 2006301, 20060301, 2006-3-1, 2006/03; anything else is no date.
QDate dateOf(const QString& text) {
    static const QRegularExpression parted(R"(^(\d{4})[-/](\d{1,2})(?:[-/](\d{1,2}))?$)");
    // Reads the month with the given number of digits after the year and takes what remains as the
    // day; without a day it is the first.
    const auto date = [&](int monthLength) {
        const QString day = text.mid(4 + monthLength);
        return QDate(text.left(4).toInt(), text.mid(4, monthLength).toInt(), day.isEmpty() ? 1 : day.toInt());
    };
    if (const auto parts = parted.match(text); parts.hasMatch())
        return {parts.captured(1).toInt(), parts.captured(2).toInt(),
                parts.captured(3).isEmpty() ? 1 : parts.captured(3).toInt()};
    switch (text.size()) {
        case 4: return {text.toInt(), 1, 1};
        case 5: return date(1);
        case 6:
        case 8: return date(2);
        // Seven digits can be split in two ways, and a month of one digit is tried first: 2006123
        // is January 23. 2006031 would have month 0 that way, so it is read as March 1.
        case 7: return date(1).isValid() ? date(1) : date(2);
        default: return {};
    }
}

// "(200612,MAX(200601,200603))" with the later date in place of MAX.
QString getMax(const QString& arguments) {
    static const QRegularExpression call(R"(MAX[^(]*\(([^,)]*),([^)]*)\))");
    const QRegularExpressionMatch found = call.match(arguments);
    if (!found.hasMatch()) fail();
    // Compares the two as texts, which is the order of the dates when both are written in the same
    // way, such as 200601 and 200603.
    const QString later = std::max(found.captured(1), found.captured(2));
    return QString(arguments).replace(found.capturedStart(), found.capturedLength(), later);
}

// Months from the second date to the first, "(200612,200603)"; "0" when there are none.
QString getDateDiff_MonthValue(const QString& arguments) {
    const QString dates = QString(arguments).remove('(').remove(')');
    if (!dates.contains(',')) fail("参数不匹配。");
    // Splits at the first comma; a further one stays in the second part, which then is no date.
    const QDate later = dateOf(dates.section(',', 0, 0)), earlier = dateOf(dates.section(',', 1));
    if (!later.isValid() || !earlier.isValid()) return "0";
    // Days don't count: 20061231 and 20060101 give 12-1=11. A first date before the second gives
    // 0, not a negative number.
    return QString::number(
        std::max(0, (later.year() - earlier.year()) * 12 + later.month() - earlier.month()));
}

// Refuses what can't be computed and writes the formula as the reader wants it.
void prepare(QString& formula) {
    // The formula must not be empty here, since its first and last signs are looked at next;
    // ExpCalc has sorted that out. It is replaced at the very end, so a refused formula has lost
    // its blanks and nothing else.
    formula.remove(' ');
    if (isIn(formula[0], u"+*/)") || isIn(formula.back(), u"+*/(-")) fail(wrong);
    const QString capitals = formula.toUpper();
    static const QRegularExpression known(
        "^(?:ASIN|ACOS|SIN|COS|LOG|EXP|JCH|TAN|ATN|LN|PI|INT|SQR|MAX|DATEDIFF_MONTH|[-+*/^0-9().])*$");
    // Commas pass when DATEDIFF_MONTH occurs somewhere; MAX(1,2) alone is refused for its comma.
    if (!known.match(capitals.contains("DATEDIFF_MONTH") ? QString(capitals).remove(',') : capitals)
             .hasMatch())
        fail("计算式错误或包含有非法字符。");
    // Has to be checked before PI is replaced: 2PI would otherwise turn into the number
    // 23.14159265358979.
    static const QRegularExpression joinedPi(R"([0-9.)]PI|PI[0-9.(A-Z])");
    if (joinedPi.match(capitals).hasMatch()) fail(wrong);
    QString text = capitals;
    text.replace("PI", "3.14159265358979");

    int open = 0;
    // Looks at each sign with its neighbours. A minus may follow an opening bracket but not
    // another operator, so 2*(-3) passes and 2*-3 doesn't. A closing bracket needs a digit or
    // another closing bracket before it, and an operator, a closing bracket or the end after it.
    for (qsizetype i = 0; i < text.size(); ++i) {
        const QChar before = i > 0 ? text[i - 1] : QChar(),
                    after = i + 1 < text.size() ? text[i + 1] : QChar();
        if (text[i] == u'(') {
            if (isIn(after, u".)+*/^") || isDigit(before) || isIn(before, u").")) fail(wrong);
            ++open;
        } else if (text[i] == u')') {
            if (!isDigit(before) && before != u')') fail(wrong);
            if (!after.isNull() && !isIn(after, u")+*/^-")) fail(wrong);
            // Below zero means a bracket is closed before it was opened, as in (1)), which the sum
            // at the end alone would not show for )(.
            if (--open < 0) fail("括号不匹配或计算式错误。");
        } else if (isIn(text[i], u"+-*/^") && isIn(after, u"+-*/^.")) {
            fail(wrong);
        }
    }
    if (open > 0) fail("括号不匹配,请仔细检查!");
    formula = text;
}

// Reads a prepared formula from left to right. Every value is a text: a number alone comes back as it was
// written.
class Reader {
  public:
    // Keeps a reference, so the text must outlive the reader.
    explicit Reader(const QString& text) : text_(text) {}

    // Powers bind tighter than products, products tighter than sums; all go from left to right.
    QString expression(int lowest = 0) {
        // The right side is read one level higher, so it stops at a sign of the same level and
        // leaves that to this loop. In 7-2-1 the first right side is 2, which gives 5 and then 4.
        // In 2+3*4 the right side of the plus takes in 3*4, as the product has the higher level.
        QString left = factor();
        for (int level = levelHere(); level >= lowest; level = levelHere()) {
            const QChar sign = text_[at_++];
            left = applied(left, sign, expression(level + 1));
        }
        return left;
    }

  private:
    QChar here() const { return at_ < text_.size() ? text_[at_] : QChar(); }
    int levelHere() const {
        const QChar c = here();
        return c == u'+' || c == u'-' ? 0 : c == u'*' || c == u'/' ? 1 : c == u'^' ? 2 : -1;
    }

    static QString applied(const QString& left, QChar sign, const QString& right) {
        const double x = left.toDouble(), y = right.toDouble();
        // These two cases get a message of their own. Other results that are no finite number,
        // such as (-8)^0.5, fail in written without one.
        if ((sign == u'/' && y == 0) || (sign == u'^' && x == 0 && y < 0)) fail("算式错误,导致了0作除数!");
        switch (sign.unicode()) {
            case u'+': return written(x + y);
            case u'-': return written(x - y);
            case u'*': return written(x * y);
            case u'/': return written(x / y);
            default: return written(std::pow(x, y));
        }
    }

    QString factor() {
        if (here() == u'(') return bracket();
        if (here() == u'-') {
            ++at_;  // the sign belongs to the number: -2^2 is 4
            const QString value = factor();
            // The sign is changed in the text, so the digits stay as they were: -(2-5) takes the
            // minus off -3.
            return value.startsWith('-') ? value.mid(1) : "-" + value;
        }
        return isDigit(here()) || here() == u'.' ? number() : function();
    }

    QString number() {
        // Takes digits and points as far as they go, so 1.2.3 is read whole and then refused as a
        // number.
        const qsizetype from = at_;
        while (isDigit(here()) || here() == u'.') ++at_;
        const QString value = text_.mid(from, at_ - from);
        bool right = false;
        value.toDouble(&right);
        if (!right) fail("数字输入错误,请仔细检查!");
        return value.startsWith('.') ? "0" + value : value;
    }

    QString bracket() {
        // Nested brackets call each other recursively; the limit keeps the call stack from running
        // out.
        if (++depth_ > 500) fail(wrong);
        ++at_;
        const QString value = expression();
        if (here() != u')') fail();
        ++at_;
        --depth_;
        return value;
    }

    QString function() {
        const qsizetype open = text_.indexOf('(', at_);
        if (open < 0) fail("括号不匹配。");
        // The name is what stands before the next bracket. prepare lets names stand side by side,
        // so SINCOS comes through as one name and fails here because the table lacks it.
        const QString name = text_.mid(at_, open - at_);
        at_ = open;
        // Handled before the table because its arguments are dates, not values: as an expression,
        // 2006-3-1 would be a subtraction.
        if (name == "DATEDIFF_MONTH") return months();
        // Returned without passing through written, so a factorial keeps all its digits; a further
        // step would round it to 15.
        if (name == "JCH") return factorial(bracket().toDouble());
        const auto found = functions().constFind(name);
        if (found == functions().constEnd()) fail();
        return written((*found)(bracket().toDouble()));
    }

    QString months() {
        // Copies the text from the opening bracket to the one that closes it, counting those of
        // MAX in between, and leaves the reading position behind it.
        const qsizetype from = at_;
        int open = 0;
        do {
            open += here() == u'(' ? 1 : here() == u')' ? -1 : 0;
            ++at_;
        } while (open > 0 && at_ < text_.size());
        const QString arguments = text_.mid(from, at_ - from);
        return getDateDiff_MonthValue(arguments.contains("MAX") ? getMax(arguments) : arguments);
    }

    const QString& text_;
    qsizetype at_ = 0;
    int depth_ = 0;
};

}  // namespace

QString clsCalculater::ExpCalc(QString& formula) const {
    // Takes the blanks out of the caller's own text; a formula of blanks alone is no mistake and
    // gives no message.
    if (formula.remove(' ').isEmpty()) return {};
    try {
        prepare(formula);
        return Reader(formula).expression();
    } catch (const Failure& failure) {
        if (failure.text.isEmpty()) return {};
        if (tell_)
            tell_(failure.text);
        else
            desktop::MsgBox(nullptr, failure.text, "错误!", desktop::Icon::Warning);
        return {};
    }
}

}  // namespace reports
