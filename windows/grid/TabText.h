#pragma once

#include <QString>
#include <QStringList>
#include <QVector>

namespace grid {

// Cells as spreadsheets put them on the clipboard: tabs between cells, a line a row, quotes around texts with
// such signs.
QVector<QStringList> cellsOf(const QString& tabText);
QString tabLine(const QStringList& cells);  // without the end of the line

}  // namespace grid
