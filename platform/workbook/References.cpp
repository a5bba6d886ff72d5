/*
 * Turns row and column numbers into cell names and back, values into XML text, and rewrites the
 * references inside formulas. shiftedFormula and copiedFormula both hand a callback to rewritten,
 * which walks the formula once and copies whatever isn't a reference unchanged. Rows and columns
 * count from 1, so that 0 can mean none or gone. A reference that loses its cells becomes #REF!,
 * which shiftedRange drops from its list.
 */
#include "workbook/References.h"

#include <QDateTime>
#include <QRegularExpression>
#include <cmath>
#include <functional>

namespace workbook {

QString columnName(int column) {
    QString letters;
    // The letters are digits from 1 to 26 without a zero, hence the - 1: 28 gives B, then (28 - 1)
    // / 26 = 1 gives A.
    for (; column > 0; column = (column - 1) / 26) letters.prepend(QChar('A' + (column - 1) % 26));
    return letters;
}

QString cellName(int row, int column) {
    return columnName(column) + QString::number(row);
}

Place placeOf(const QString& cell) {
    Place place;
    // Other signs are skipped, so $AB$3 gives row 3 and column 1 * 26 + 2 = 28.
    for (const QChar c : cell) {
        if (c.isLetter()) place.column = place.column * 26 + (c.toUpper().unicode() - 'A' + 1);
        if (c.isDigit()) place.row = place.row * 10 + c.digitValue();
    }
    return place;
}

static QByteArray escapedBytes(const QString& text) {
    QByteArray out;
    for (const char c : text.toUtf8()) {
        switch (c) {
            case '&': out += "&amp;"; break;
            case '<': out += "&lt;"; break;
            case '>': out += "&gt;"; break;
            case '"': out += "&quot;"; break;
            default:
                // Without the cast, bytes of UTF-8 above 127 would be negative where char is
                // signed and go with the control characters.
                if (uchar(c) >= ' ' || c == '\n' || c == '\t') out += c;
        }
    }
    return out;
}

QString escaped(const QString& text) {
    return QString::fromUtf8(escapedBytes(text));
}

// Programs cut blanks at the ends unless they are told.
QByteArray textElement(const QString& text) {
    const bool blanks = !text.isEmpty() && (text.front().isSpace() || text.back().isSpace());
    return (blanks ? "<t xml:space=\"preserve\">" : "<t>") + escapedBytes(text) + "</t>";
}

QByteArray numberText(const QVariant& value) {
    double number = value.toDouble();
    if (value.typeId() == QMetaType::QDateTime || value.typeId() == QMetaType::QDate) {
        const QDateTime time = value.toDateTime();
        // The time is a fraction of a day: 1900-03-01 18:00 gives 61.75.
        number =
            double(QDate(1899, 12, 30).daysTo(time.date())) + time.time().msecsSinceStartOfDay() / 86400000.0;
    }
    const bool whole = number == std::trunc(number) && std::abs(number) < 1e15;
    // Below 1e15 the cast can't overflow. Other numbers get at most 15 digits, so 0.1 + 0.2 is
    // written as 0.3.
    return whole ? QByteArray::number(qlonglong(number)) : QByteArray::number(number, 'g', 15);
}

namespace {

// First and last row of a reference after the shift; 0 = gone.
std::pair<int, int> shiftedRows(int first, int last, const RowShift& shift) {
    if (shift.count > 0) return {shift.moved(first), shift.moved(last)};
    const int end = shift.at - shift.count;  // first row behind the deleted ones
    if (first >= shift.at && last < end) return {0, 0};
    // What is left closes up at the cut: with rows 5 to 7 deleted, 6:10 becomes 5:7 and 3:6
    // becomes 3:4.
    return {shift.deletes(first) ? shift.at : shift.moved(first),
            shift.deletes(last) ? shift.at - 1 : shift.moved(last)};
}

QString shiftedReference(const QRegularExpressionMatch& found, const RowShift& shift) {
    // Whole rows such as $5:$8 have groups of their own in the pattern. A single cell counts as a
    // range that ends where it starts.
    const bool wholeRows = found.hasCaptured("rows"), range = wholeRows || found.hasCaptured("last");
    const int first = found.captured(wholeRows ? "first2" : "first").toInt();
    const int last = range ? found.captured(wholeRows ? "last2" : "last").toInt() : first;
    const auto [top, bottom] = shiftedRows(first, last, shift);
    if (top == 0) return "#REF!";
    if (wholeRows) return QString("$%1:$%2").arg(top).arg(bottom);
    return found.captured("left") + QString::number(top) +
           (range ? ":" + found.captured("right") + QString::number(bottom) : QString());
}

// Calls "write" for every reference in a formula. Texts and names are matched too, so that nothing inside
// them is taken for a cell.
QString rewritten(const QString& formula,
                  const std::function<QString(const QRegularExpressionMatch&)>& write) {
    // The order of the alternatives matters: quoted text, reference with an optional sheet, any
    // other word. The lookahead refuses a reference that goes on as a word or opens a parenthesis,
    // so LOG10( is taken whole as a name.
    static const QRegularExpression piece(
        R"("[^"]*"|(?<sheet>'(?:[^']|'')+'!|[\w.]+!)?(?:(?<left>\$?[A-Za-z]{1,3}\$?)(?<first>\d+)(?::(?<right>\$?[A-Za-z]{1,3}\$?)(?<last>\d+))?|(?<rows>\$)(?<first2>\d+):\$(?<last2>\d+))(?![\w(.])|[\w.]+)",
        QRegularExpression::UseUnicodePropertiesOption);
    QString out;
    qsizetype done = 0;
    for (auto all = piece.globalMatch(formula); all.hasNext();) {
        const QRegularExpressionMatch found = all.next();
        const bool reference = found.hasCaptured("first") || found.hasCaptured("first2");
        out +=
            formula.mid(done, found.capturedStart() - done) + (reference ? write(found) : found.captured());
        done = found.capturedEnd();
    }
    return out + formula.mid(done);
}

QString sheetOf(QString prefix) {
    prefix.chop(1);
    return prefix.startsWith('\'') ? prefix.mid(1, prefix.size() - 2).replace("''", "'") : prefix;
}

QString copiedCell(const QString& cell, int rows, int columns) {
    static const QRegularExpression parts(R"(^(\$?)([A-Za-z]+)(\$?)(\d+)$)");
    const QRegularExpressionMatch found = parts.match(cell);
    const Place place = placeOf(cell);
    // A $ holds the part behind it: $B2 copied 3 down and 1 right gives $B5.
    const int row = place.row + (found.captured(3).isEmpty() ? rows : 0);
    const int column = place.column + (found.captured(1).isEmpty() ? columns : 0);
    if (row < 1 || column < 1) return "#REF!";
    return found.captured(1) + columnName(column) + found.captured(3) + QString::number(row);
}

}  // namespace

QString shiftedFormula(const QString& formula, const QString& sheet, const RowShift& shift, bool onlyNamed) {
    return rewritten(formula, [&](const QRegularExpressionMatch& found) {
        const QString prefix = found.captured("sheet");
        // A bare reference belongs to the sheet being shifted, unless onlyNamed is set. One with a
        // prefix moves only if it names that sheet.
        if (prefix.isEmpty() ? onlyNamed : sheetOf(prefix) != sheet) return found.captured();
        return prefix + shiftedReference(found, shift);
    });
}

QString copiedFormula(const QString& formula, int rows, int columns) {
    return rewritten(formula, [&](const QRegularExpressionMatch& found) {
        // The pattern takes whole rows only with $, so a copy keeps them.
        if (found.hasCaptured("rows")) return found.captured();
        QString out = found.captured("sheet") +
                      copiedCell(found.captured("left") + found.captured("first"), rows, columns);
        if (found.hasCaptured("last"))
            out += ":" + copiedCell(found.captured("right") + found.captured("last"), rows, columns);
        return out;
    });
}

QString shiftedRange(const QString& range, const RowShift& shift) {
    QStringList out;
    for (const QString& part : range.split(' ', Qt::SkipEmptyParts)) {
        const QString moved = shiftedFormula(part, {}, shift);
        if (moved != "#REF!") out << moved;
    }
    return out.join(' ');
}

}  // namespace workbook
