#pragma once

#include <QFont>
#include <vector>

#include "reports/Sheet.h"

namespace reports {

// Everything is laid out in twips, 1/1440 of an inch: fonts of half points have whole sizes then.
inline constexpr double millimetre = 1440 / 25.4, point = 20;

const QFont& fontOf(const forms::Style& style, double size);  // for a painter whose unit is the twip
double widthOf(QStringView text, const forms::Style& style, double size);

// A text broken into lines, with the size at which it fits. All painters take the same lines.
struct Lines {
    double size = 0, spacing = 0;  // as in forms::Style
    std::vector<Sheet::Range> lines;
    double lineHeight() const { return size * spacing * point; }
    double height() const { return lineHeight() * double(lines.size()); }
};
// A text that doesn't fit is wrapped, then set smaller. While a row can still grow, it stays readable and may
// need more than this height.
Lines linesOf(const QString& text, const forms::Style& style, double width, double height,
              bool grows = false);

}  // namespace reports
