#pragma once

#include <QString>

namespace workbook {

// A text for a file that spreadsheets open: they would run one that begins like a formula. Numbers stay
// numbers.
QString plainText(const QString& text);

}  // namespace workbook
