/*
 * Gives fonts, text widths and line breaks in twips. linesOf() tries smaller and smaller sizes,
 * has broken() wrap the text at each, and prefers the first size that fits without a cut word or a
 * lone last character. Widths are kept as parts of the font size, so one measurement serves all
 * sizes of a font. The caches belong to their thread, so threads share neither fonts nor widths
 * and need no lock.
 */
#include "reports/Text.h"

#include <QFontMetricsF>
#include <QHash>
#include <optional>

namespace reports {

namespace {

// The names by which offices know them, and what takes their place where they are missing.
const QStringList& familiesOf(const QString& font) {
    static const QHash<QString, QStringList> all{
        {"宋体", {"宋体", "SimSun", "Noto Serif CJK SC", "AR PL UMing CN"}},
        {"黑体", {"黑体", "SimHei", "Noto Sans CJK SC"}},
        {"楷体", {"楷体", "KaiTi", "AR PL UKai CN", "Noto Serif CJK SC"}},
        {"仿宋", {"仿宋", "FangSong", "Noto Serif CJK SC"}},
    };
    const auto found = all.constFind(font);
    return found == all.constEnd() ? all.constFind("宋体").value() : *found;
}

// Widths of the characters of one font, each measured once.
class Widths {
  public:
    // 1000 / point is 50 points, which fontOf() turns into 1000 pixels, so an advance divided by
    // 1000 is a part of the size. -1 marks a character not yet measured, and there is a place for
    // each UTF-16 unit.
    explicit Widths(const forms::Style& style) : metrics_(fontOf(style, 1000 / point)), known_(0x10000, -1) {}
    double of(QChar c) {
        float& width = known_[c.unicode()];
        if (width < 0)
            width = c.isLowSurrogate()    ? 0
                    : c.isHighSurrogate() ? 1
                                          : float(metrics_.horizontalAdvance(c) / 1000);
        return width;
    }

  private:
    QFontMetricsF metrics_;
    std::vector<float> known_;  // in parts of the font's size
};

Widths& widths(const forms::Style& style) {
    thread_local QHash<QString, std::shared_ptr<Widths>> all;
    // The size isn't in the key, since the widths don't depend on it. The shared pointer keeps a
    // Widths in place when the hash grows.
    std::shared_ptr<Widths>& found = all[style.font + (style.bold ? "*" : "")];
    if (!found) found = std::make_shared<Widths>(style);
    return *found;
}

bool isWide(QChar c) {
    return c.unicode() >= 0x2E80;
}
bool mayBegin(QChar c) {
    static const QString closing = "，。、；：！？）》」』】”’…％—,.;:!?)%";
    return !closing.contains(c);
}
bool mayEnd(QChar c) {
    static const QString opening = "（《「『【“‘(";
    return !opening.contains(c);
}
bool mayBreak(QChar before, QChar after) {
    // These marks forbid a break even beside a wide character: "（" stays with what follows it, "。"
    // with what precedes it.
    if (!mayBegin(after) || !mayEnd(before)) return false;
    return isWide(before) || isWide(after) || before.isSpace() || before == u'-' || before == u'/';
}

struct Broken {
    std::vector<Sheet::Range> lines;
    bool wellDone = true;  // False: a number or word is cut, or one character stands alone in the last line
};

Broken broken(const QString& text, Widths& widths, double room) {
    Broken out;
    // chance is the last place where the line may break, -1 for none, and sinceChance is the width
    // from there on, which moves to the next line after a break.
    int from = 0, chance = -1;
    double used = 0, sinceChance = 0;
    const auto end = [&](int to, int next) {
        out.lines.push_back({from, to - from});
        from = next;
        chance = -1;
    };
    for (int i = 0; i < text.size(); ++i) {
        const QChar c = text[i];
        if (c == u'\n') {
            end(i, i + 1);
            used = 0;
            continue;
        }
        if (i > from && mayBreak(text[i - 1], c)) chance = i, sinceChance = 0;
        const double width = widths.of(c);
        used += width;
        sinceChance += width;
        // A space may hang over the edge, and the first character of a line is taken however wide
        // it is, so each line moves on. With room 3 and widths of 1, "ab cde" overflows at "c" and
        // breaks there into "ab " and "cde".
        if (used <= room || i == from || c.isSpace()) continue;
        if (chance < 0) {
            out.wellDone = false;
            chance = i;
            sinceChance = width;
        }
        used = sinceChance;
        end(chance, chance);
    }
    out.lines.push_back({from, int(text.size()) - from});
    if (out.lines.size() == 2 && out.lines[1].length == 1 && out.lines[0].length > 1) out.wellDone = false;
    return out;
}

}  // namespace

const QFont& fontOf(const forms::Style& style, double size) {
    thread_local QHash<QString, QFont> all;
    const int pixels = std::max(1, qRound(size * point));
    const auto made = [&] {
        QFont font;
        font.setFamilies(familiesOf(style.font));
        font.setPixelSize(pixels);
        font.setBold(style.bold);
        // Without kerning and shaping a text is as wide as the sum of its characters, which is how
        // widthOf() and broken() reckon.
        font.setKerning(false);
        font.setHintingPreference(QFont::PreferNoHinting);
        font.setStyleStrategy(QFont::PreferNoShaping);
        return font;
    };
    QFont& found = all[style.font + (style.bold ? "*" : "") + QString::number(pixels)];
    if (found.pixelSize() != pixels) found = made();
    return found;
}

double widthOf(QStringView text, const forms::Style& style, double size) {
    Widths& known = widths(style);
    double sum = 0;
    for (const QChar c : text) sum += known.of(c);
    return sum * size * point;
}

Lines linesOf(const QString& text, const forms::Style& style, double width, double height, bool grows) {
    if (text.isEmpty()) return {style.size, style.spacing, {}};
    Widths& known = widths(style);
    // 10 points may shrink to 7.5 and 8 points to 7, while a style of 6 points stays at 6.
    const double readable = std::min(style.size, std::max(7.0, style.size * 0.75));
    std::optional<Lines> fitting;  // the largest
    for (double size = style.size;; size -= 0.5) {
        // The small addition keeps a text that fits exactly from being wrapped by rounding.
        Broken found = broken(text, known, width / (size * point) + 0.001);
        const Lines out{size, style.spacing, std::move(found.lines)};
        const bool fits = out.height() <= height + 1;
        if (fits && found.wellDone) return out;
        if (fits && !fitting) fitting = out;
        // Down to the readable size a better break is still looked for; then the largest size that
        // fitted is taken. If none did, a growing row gets this size with more height than it
        // offered, and a fixed one shrinks on to 3 points or less.
        if (size <= readable && (fitting || grows || size <= 3)) return fitting.value_or(out);
    }
}

}  // namespace reports
