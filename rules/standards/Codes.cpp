/*
 * Reads numbers from texts and writes codes with two digits. Whatever isn't a plain whole number
 * from 0 up goes through amount()'s second attempt, which decides between a value and an
 * exception.
 */
#include "standards/Codes.h"

#include <cmath>
#include <stdexcept>

namespace standards {

double amount(const QString& text) {
    bool ok = false;
    if (const int whole = text.toInt(&ok); ok && whole >= 0) return whole;
    // The leading 0 turns blank text into 0 and ".5" into 0.5, while "-5" becomes "0-5" and
    // throws.
    const double value = ("0" + text.trimmed()).toDouble(&ok);
    if (!ok) throw std::runtime_error(("“" + text + "”不是数字").toStdString());
    return value;
}

int number(const QString& text) {
    return int(std::nearbyint(amount(text)));
}

QString two(int number) {
    if (number < 0 || number > 99) return QString::number(number);
    const QChar digits[]{QChar('0' + number / 10), QChar('0' + number % 10)};
    return QString(digits, 2);
}

QString two(const QString& text) {
    const QString plain = text.trimmed();
    if (plain.size() == 2) return plain;
    bool ok = false;
    const int value = plain.toInt(&ok);
    return ok ? two(value) : plain;
}

}  // namespace standards
