#pragma once

#include <QString>

namespace workbook {

// Makes a template workbook from a text that describes it, so that it can be read, compared and changed
// without a spreadsheet program. Programs fill its cells by their addresses, and lists row by row. A line
// each, "#" for remarks:
//
//   like jggwy.txt           starts with all that another template has; later lines win, also over merged cells
//   sheet 名册               name of the sheet
//   widths 5 8 4             columns A, B, C … in digits; 0 hides one
//   heights 1:2 30           rows; without it a row is as high as its texts
//   repeat 5:8               rows that head every page
//   A1:Z1 title 工资名册      merged cells, their look and text
//   A9..Z9 data              cells of their own
//
// In a text \n breaks the line, = at its start makes it a formula. Looks: title; left, center, right without
// a frame; cell with one; data with one, long texts in smaller letters; numbers: framed, 1, 2, 3 … Long texts
// of right and cell stand in several lines. Pages are A4, across, as wide as the sheet.
void makeTemplate(const QString& textFile, const QString& workbookFile);

}  // namespace workbook
