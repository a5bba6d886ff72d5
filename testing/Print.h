#pragma once

#include <QString>
#include <ostream>

// Failed comparisons show texts as they read.
inline void PrintTo(const QString& text, std::ostream* out) {
    *out << '"' << text.toStdString() << '"';
}
