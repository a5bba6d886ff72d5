/*
 * Exchanges organisation codes in stored SQL and in the suite's formulas without parsing the whole
 * language. The text becomes tokens, the tokens are split into comparisons at words such as "and"
 * or "where", and conditions in brackets are entered by recursion. A code column compared with
 * plain texts gets new codes from the CodeReader; a form that can't be handled so is reported to
 * its other() and stays as written. The result is the source copied piece by piece, which requires
 * that comparisons are visited from left to right.
 */
#include "dept/CodeText.h"

#include <QRegularExpression>
#include <QScopedValueRollback>
#include <algorithm>
#include <vector>

#include "tsql/Lexer.h"
#include "tsql/Types.h"

namespace dept {

namespace {

using tsql::Token;

bool isOneOf(const Token& token, std::initializer_list<const char*> words) {
    return std::any_of(words.begin(), words.end(), [&](const char* word) { return token.is(word); });
}

// Stands between two comparisons, in statements or in the suite's formulas.
bool isBorder(const Token& token) {
    return isOneOf(token,
                   {"and",  "or",  "where",  "on",    "when",  "then", "else",  "case",   "end", "select",
                    "from", "set", "having", "group", "order", "by",   "union", "exists", "且",  "或"});
}

bool isSign(const Token& token) {
    return isOneOf(token, {"=", "<>", "!=", "<", ">", "<=", ">=", "in", "like", "between"});
}

// In upper case, so the caller's set of columns must hold upper-case names too.
QString name(const Token& token) {
    return QString::fromStdString(token.text).toUpper();
}

class Reading {
  public:
    // Tokens come from a copy, yet their positions are used to cut sql_. That works because the
    // marker and "main" are both four bytes long.
    Reading(const QByteArray& sql, const QSet<QString>& columns, const CodeReader& reader)
        : sql_(sql), columns_(columns), reader_(reader) {
        // The marker for the main set's table is no word of the language.
        tokens_ = tsql::tokens(QByteArray(sql).replace("#$%&", "main").toStdString());
        // With a=1 on one line and b=2 on the next, a ";" goes in before b, at b's own position,
        // so that they are read as two comparisons.
        for (size_t i = 1; i < tokens_.size(); ++i)
            if (startsSentence(i)) {
                tokens_.insert(tokens_.begin() + long(i), {Token::Sign, ";", at(i).position});
                ++i;
            }
        // The last token stays outside the ranges; its position shows where the last comparison
        // ends.
        end_ = tokens_.size() - 1;
    }

    QString changed() {
        conditions(0, end_, false);
        return QString::fromUtf8(out_ + sql_.mid(done_));
    }

  private:
    // Beyond the end this answers the last token, and so does at(from - 1) for from = 0, where the
    // subtraction wraps round to a huge number.
    const Token& at(size_t i) const { return tokens_[std::min(i, tokens_.size() - 1)]; }

    // In a formula each line sets a value.
    bool startsSentence(size_t i) const {
        // No border may come in behind "not", or the negation would be cut off from its
        // comparison.
        const size_t sign = path(i);
        return sign > i && at(sign).is("=") && !at(i - 1).is("not") && bytes(i - 1, i).contains('\n');
    }

    // "code" and "pptr" name units where a statement reads a tree; lists of other codes have them too.
    bool isCode(const QString& column) const {
        return columns_.contains(column) || (readsTree_ && (column == "CODE" || column == "PPTR"));
    }

    // Brackets are skipped, so a tree read by an inner select doesn't make codes of the outer
    // statement's columns.
    bool namesTree(size_t from, size_t to) const {
        for (size_t i = from; i < to; i = at(i).is("(") ? behind(i) : i + 1)
            if (name(at(i)).endsWith("DEPARTMENT") || name(at(i)).startsWith("DEP_")) return true;
        return false;
    }

    // The place behind the bracket that closes the one at "open", or behind everything.
    size_t behind(size_t open) const {
        int depth = 0;
        for (size_t i = open; i < end_; ++i) {
            depth += at(i).is("(") - at(i).is(")");
            if (depth == 0) return i + 1;
        }
        // For an unclosed bracket this is more than any "to", so comparison() can't take it for
        // one that encloses the whole range.
        return end_ + 1;
    }

    void conditions(size_t from, size_t to, bool negated) {
        // A select in brackets decides anew whether it reads a tree; plain brackets inherit the
        // answer. Leaving either brings the former one back.
        const QScopedValueRollback reading(readsTree_);
        if (from == 0 || at(from).is("select")) readsTree_ = namesTree(from, to);
        bool isRange = false;  // the next "and" belongs to a "between"
        for (size_t i = from; i < to; i = at(i).is("(") ? behind(i) : i + 1) {
            isRange |= at(i).is("between");
            if (!isBorder(at(i)) && !isOneOf(at(i), {",", ";"})) continue;
            // In "B0110 between '01' and '02' and E0122='0101'" the first "and" stays inside the
            // comparison, the second ends it.
            if (std::exchange(isRange, false) && at(i).is("and")) continue;
            comparison(from, i, negated);
            from = i + 1;
        }
        comparison(from, to, negated);
    }

    void comparison(size_t from, size_t to, bool negated) {
        // The negation is handed down: in "not (B0110='01' or B0110='02')" both comparisons count
        // as negated.
        for (; from < to && at(from).is("not"); ++from) negated = !negated;
        if (from >= to) return;
        if (at(from).is("(") && behind(from) == to) return conditions(from + 1, to - 1, negated);
        bool holdsOthers = false;  // x in(select … where …)
        for (size_t i = from; i < to; ++i) {
            const size_t close = at(i).is("(") ? behind(i) : i;
            if (std::none_of(tokens_.begin() + long(i), tokens_.begin() + long(close), isSign)) continue;
            holdsOthers = true;
            // In "x not in(select …)" the "not" stands two tokens before the bracket and turns the
            // negation for what is inside. The test of i keeps this look back within the
            // comparison.
            conditions(i + 1, close - 1, negated != (i > from + 1 && at(i - 2).is("not")));
            i = close - 1;
        }
        const auto first = tokens_.begin() + long(from), last = tokens_.begin() + long(to);
        // Must be noted before the values behind "when" are reached, since these show no column of
        // their own.
        if (at(from - 1).is("case"))  // case E0122 when '0101' …
            isCaseOfCodes_ = std::any_of(first, last, [&](const Token& each) { return isCode(name(each)); });
        if (holdsOthers || named(from, to, negated)) return;
        if (std::any_of(first, last, isSign))
            other(from, to);
        else if (isCaseOfCodes_ && at(from - 1).is("when") && at(from).kind == Token::Text)
            reader_.other({shown(from, to), {}, {QString::fromStdString(at(from).text)}});
    }

    // A column, alone or as isnull(column,''). The place behind it; "from" when something else stands there.
    size_t operand(size_t from, QString& column) const {
        // Wrappers may be nested. For "isnull(B0110,'')='01'" the column ends at token 3, the
        // comma and text lead to 5, the bracket, and the answer is 6, the "=".
        if (isOneOf(at(from), {"isnull", "ltrim", "rtrim", "upper"}) && at(from + 1).is("(")) {
            size_t i = operand(from + 2, column);
            if (i == from + 2) return from;
            if (at(i).is(",") && at(i + 1).kind == Token::Text) i += 2;
            return at(i).is(")") ? i + 1 : from;
        }
        size_t i = path(from);
        if (i > from) column = name(at(i - 1));
        return i;
    }

    // "B0110", "A001A001.B0110", "Wage..A001A001.B0110"
    size_t path(size_t from) const {
        // A path must end in a name: "A001.*" answers "from", as if nothing stood there.
        size_t i = from;
        while (at(i).kind == Token::Word || at(i).kind == Token::Name) {
            if (!at(i + 1).is(".")) return i + 1;
            for (++i; at(i).is(".");) ++i;
        }
        return from;
    }

    // The texts behind an operator: one, or a list in brackets. Empty: something else stands there.
    std::vector<size_t> values(size_t from, size_t to) const {
        std::vector<size_t> out;
        const bool isList = at(from).is("(");
        // Texts stand at every second token: in "('01','02')" at 1 and 3, with the comma checked
        // at 2.
        for (size_t i = from + isList; i < to - isList; i += 2) {
            const bool isLast = i + 1 == to - isList;
            if (at(i).kind != Token::Text || (!isLast && !(isList && at(i + 1).is(",")))) return {};
            out.push_back(i);
        }
        return out;
    }

    // False: another form than those of NamedCode.
    bool named(size_t from, size_t to, bool negated) {
        QString column;
        size_t sign = operand(from, column);
        std::vector<size_t> texts;
        if (sign == from) {  // '0101'=B0110
            sign = from + 1;
            if (at(from).kind == Token::Text && operand(sign + 1, column) == to) texts = {from};
        } else {
            if (at(sign).is("not")) ++sign, negated = !negated;
            texts = values(sign + 1, to);
        }
        if (texts.empty() || !isOneOf(at(sign), {"=", "<>", "!=", "in", "like"})) return false;
        // Texts compared with another column are no codes; true keeps them from being reported.
        if (!isCode(column)) return true;
        if (isOneOf(at(sign), {"<>", "!="})) negated = !negated;

        // Collected before anything is written: if one code of a list has no replacement, the
        // whole list stays and is reported.
        std::vector<std::pair<size_t, QString>> fresh;
        for (const size_t text : texts) {
            NamedCode code{QString::fromStdString(at(text).text).trimmed(), false, negated};
            if (at(sign).is("like")) {
                // '0101%' is looked up as 0101 with all below it and gets its "%" back; '01_1' or
                // '%01' goes to other().
                code.withBelow = code.code.endsWith('%');
                code.code.chop(code.withBelow);
                if (code.code.contains(QRegularExpression("[%_[]"))) return false;
            }
            const std::optional<QString> replacement = reader_.replacement(code);
            if (!replacement) return false;
            if (*replacement != code.code)
                fresh.emplace_back(text, *replacement + (code.withBelow ? "%" : ""));
        }
        for (const auto& [text, code] : fresh) {
            // The position may be that of the N. In "B0110=N'0101'" the quote is found at 7, so
            // "B0110=N" is copied, the new text follows, and done_ becomes 13.
            const qsizetype start = sql_.indexOf('\'', qsizetype(at(text).position));  // N'0101'
            out_ += sql_.mid(done_, start - done_) + '\'' + code.toUtf8() + '\'';
            done_ = sql_.indexOf('\'', start + 1) + 1;
        }
        return true;
    }

    QByteArray bytes(size_t from, size_t to) const {
        return sql_.mid(qsizetype(at(from).position), qsizetype(at(to).position - at(from).position));
    }

    QString shown(size_t from, size_t to) const { return QString::fromUtf8(bytes(from, to)).trimmed(); }

    // Builds a form in which columns are placeholders: "left(E0122,2)='01'" gives "left({code}
    // ,2)='01'" with the value 01. Without a code column or a text that isn't empty, nothing is
    // reported.
    void other(size_t from, size_t to) {
        OtherComparison found{shown(from, to)};
        QByteArray form;
        size_t copied = from;
        for (size_t i = from; i < to; ++i) {
            if (at(i).kind == Token::Text && !at(i).text.empty())
                found.values << QString::fromStdString(at(i).text);
            const size_t next = path(i);
            if (next == i) continue;
            if (isCode(name(at(next - 1)))) {
                form += bytes(copied, i) + (at(next - 1).is("B0110") ? "{unit} " : "{code} ");
                copied = next;
            }
            i = next - 1;
        }
        if (copied == from || found.values.isEmpty()) return;
        found.form = QString::fromUtf8(form + bytes(copied, to));
        reader_.other(found);
    }

    // out_ is the finished text for sql_ up to done_; changed() adds the rest, so a Reading serves
    // for one call.
    QByteArray sql_, out_;
    const QSet<QString>& columns_;
    const CodeReader& reader_;
    std::vector<Token> tokens_;
    size_t end_ = 0;
    bool readsTree_ = false, isCaseOfCodes_ = false;
    qsizetype done_ = 0;
};

}  // namespace

QString withNewCodes(const QString& sql, const QSet<QString>& columns, const CodeReader& reader) {
    try {
        return Reading(sql.toUtf8(), columns, reader).changed();
    } catch (const tsql::Error&) {
        // When the text can't be read as tokens, what stands between quotes is at the odd places:
        // "a='01' and b='02'" gives 01 and 02. They are reported without a form.
        QStringList values;
        const QStringList pieces = sql.split('\'');
        for (qsizetype i = 1; i < pieces.size(); i += 2) values << pieces[i];
        reader.other({sql.left(80), {}, values});
        return sql;
    }
}

}  // namespace dept
