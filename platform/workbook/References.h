#pragma once

#include <QByteArray>
#include <QString>
#include <QVariant>

// Names of cells and what happens to them when rows move.
namespace workbook {

QString columnName(int column);         // 28 -> AB
QString cellName(int row, int column);  // 3, 28 -> AB3
struct Place {
    int row = 0, column = 0;
};
Place placeOf(const QString& cell);

QString escaped(const QString& text);          // for XML; control characters go
QByteArray textElement(const QString& text);   // <t>…</t>
QByteArray numberText(const QVariant& value);  // dates as days since 1899-12-30

// Rows inserted before a row, or deleted from it on.
struct RowShift {
    int at = 1, count = 1;  // count < 0: deleted
    bool deletes(int row) const { return count < 0 && row >= at && row < at - count; }
    int moved(int row) const { return row < at ? row : row + count; }
};

// "B5:D9" after the shift; empty when all its rows are gone.
QString shiftedRange(const QString& range, const RowShift& shift);
// A formula, or the text of a defined name. References to other sheets stay. With "onlyNamed" bare ones stay
// too.
QString shiftedFormula(const QString& formula, const QString& sheet, const RowShift& shift,
                       bool onlyNamed = false);
// As it reads in a cell so many rows below and columns to the right.
QString copiedFormula(const QString& formula, int rows, int columns);

}  // namespace workbook
