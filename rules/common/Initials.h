#pragma once

#include <QString>

namespace common {

// Initials of a Chinese text: the first letter of each character's reading, Latin letters as they are.
// Only the characters of the first level of GB 2312 count.
QString initials(const QString& text);

}  // namespace common
