#include "grid/TabText.h"

namespace grid {

QVector<QStringList> cellsOf(const QString& text) {
    QVector<QStringList> rows;
    QStringList row;
    QString cell;
    bool quoted = false;
    const auto endRow = [&] {
        rows << (row << cell);
        row.clear();
        cell.clear();
    };
    for (qsizetype i = 0; i < text.size(); ++i) {
        const QChar c = text[i];
        if (quoted && c == '"' && text.mid(i + 1, 1) == "\"") {
            cell += text[++i];
        } else if (c == '"' && (quoted || cell.isEmpty())) {
            quoted = !quoted;
        } else if (quoted) {
            cell += c;
        } else if (c == '\t') {
            row << cell;
            cell.clear();
        } else if (c == '\n') {
            endRow();
        } else if (c != '\r') {
            cell += c;
        }
    }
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
