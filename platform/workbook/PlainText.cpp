/*
 * Puts an apostrophe before texts that would start a formula, singly or in a list.
 */
#include "workbook/PlainText.h"

#include <QRegularExpression>

namespace workbook {

QString plainText(const QString& text) {
    static const QRegularExpression formula(R"(^[=+\-@\t\r].)",
                                            QRegularExpression::DotMatchesEverythingOption),
        number(R"(^[+-]\d+([.,]\d+)*%?$)");
    // -12,5% stays as it is, -2+3 becomes '-2+3, and a lone - stays too.
    return formula.match(text).hasMatch() && !number.match(text).hasMatch() ? "'" + text : text;
}

QStringList plainText(QStringList cells) {
    for (QString& cell : cells) cell = plainText(cell);
    return cells;
}

}  // namespace workbook
