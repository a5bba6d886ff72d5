#pragma once

#include "reports/Sheet.h"

namespace reports {

// The sheet as it is printed: merged cells, borders, fonts, row heights, page breaks, headings, photos.
// Amounts are written as numbers. All throw a std::runtime_error.
void writeWorkbook(const Sheet& sheet, const QString& path);
void writeText(const Sheet& sheet, const QString& path);  // tabs between the cells
void writeHtml(const Sheet& sheet, const QString& path);  // one table

}  // namespace reports
