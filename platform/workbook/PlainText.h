#pragma once

#include <QStringList>

namespace workbook {

// A text for a file that spreadsheets open: they would run one that begins like a formula. Numbers stay
// numbers.
QString plainText(const QString& text);
QStringList plainText(QStringList cells);

}  // namespace workbook
