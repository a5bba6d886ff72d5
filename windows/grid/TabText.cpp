/*
 * Turns clipboard text into rows of cells and a row of cells back into one line. Reading walks the
 * text once and looks, at a quote that begins a cell, for the closing one that fits it; without
 * that the quote stays an ordinary sign.
 */
#include "grid/TabText.h"

namespace grid {

namespace {

// Spreadsheets put quotes only around what needs them; others belong to the text, as in "三八"红旗手. Answers
// where the closing one stands, or -1.
qsizetype closingQuote(const QString& text, qsizetype opening) {
    bool isNeeded = false;
    for (qsizetype i = opening + 1; i < text.size(); ++i) {
        const QChar next = i + 1 < text.size() ? text[i + 1] : QChar('\n');
        // The end of the text counts as a line end, so the last cell may close there. In "优秀"
        // nothing needed quoting, so the answer is -1 and the quotes stay.
        if (text[i] == '"' && next != '"') return isNeeded && QString("\t\r\n").contains(next) ? i : -1;
        isNeeded |= QString("\t\r\n\"").contains(text[i]);
        if (text[i] == '"') ++i;
    }
    return -1;
}

}  // namespace

QVector<QStringList> cellsOf(const QString& text) {
    QVector<QStringList> rows;
    QStringList row;
    QString cell;
    const auto endRow = [&] {
        rows << (row << cell);
        row.clear();
        cell.clear();
    };
    for (qsizetype i = 0; i < text.size(); ++i) {
        const QChar c = text[i];
        const qsizetype closing = c == '"' && cell.isEmpty() ? closingQuote(text, i) : -1;
        if (closing > 0) {
            cell = text.mid(i + 1, closing - i - 1).replace("\"\"", "\"");
            i = closing;
        } else if (c == '\t') {
            row << cell;
            cell.clear();
        } else if (c == '\n') {
            endRow();
        } else if (c != '\r') {
            cell += c;
        }
    }
    // A text that ends with a line feed has closed its row already, so no empty one follows.
    if (!cell.isEmpty() || !row.isEmpty()) endRow();
    return rows;
}

QString tabLine(const QStringList& cells) {
    QStringList out;
    for (const QString& cell : cells)
        out << (cell.contains('\t') || cell.contains('\n') || cell.startsWith('"')
                    ? '"' + QString(cell).replace('"', "\"\"") + '"'
                    : cell);
    return out.join('\t');
}

}  // namespace grid
