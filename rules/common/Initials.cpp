/*
 * Converts each character to its two-byte GB 2312 code and finds that in a table of ascending
 * upper bounds, each with its letter; ASCII skips the lookup.
 */
#include "common/Initials.h"

#include <iconv.h>

#include <array>

namespace common {

namespace {

struct Range {
    int below;
    char letter;
};
// Characters of the first level stand in the order of their reading, from B0A1 to D7F9.
constexpr std::array ranges{
    Range{0xB0C5, 'A'}, Range{0xB2C1, 'B'}, Range{0xB4EE, 'C'}, Range{0xB6EA, 'D'}, Range{0xB7A2, 'E'},
    Range{0xB8C1, 'F'}, Range{0xB9FE, 'G'}, Range{0xBBF7, 'H'}, Range{0xBFA6, 'J'}, Range{0xC0AC, 'K'},
    Range{0xC2E8, 'L'}, Range{0xC4C3, 'M'}, Range{0xC5B6, 'N'}, Range{0xC5BE, 'O'}, Range{0xC6DA, 'P'},
    Range{0xC8BB, 'Q'}, Range{0xC8F6, 'R'}, Range{0xCBFA, 'S'}, Range{0xCDDA, 'T'}, Range{0xCEF4, 'W'},
    Range{0xD1B9, 'X'}, Range{0xD4D1, 'Y'}, Range{0xD7FA, 'Z'},
};

int gb2312(QChar c) {
    static const iconv_t converter = iconv_open("GB2312", "UTF-8");
    QByteArray in = QString(c).toUtf8();
    std::array<unsigned char, 4> out{};
    char* from = in.data();
    char* to = reinterpret_cast<char*>(out.data());
    size_t left = size_t(in.size()), room = out.size();
    // The converter is shared by all calls, so a failure resets it before the next character. The
    // code 0 lies below B0A1, and initials leaves the character out.
    if (iconv(converter, &from, &left, &to, &room) == size_t(-1))
        return iconv(converter, nullptr, nullptr, nullptr, nullptr), 0;
    return room == 2 ? out[0] << 8 | out[1] : 0;
}

}  // namespace

QString initials(const QString& text) {
    QString out;
    for (const QChar c : text) {
        if (c.unicode() < 128) {
            if (c.isLetter()) out += c;
            continue;
        }
        const int code = gb2312(c);
        if (code < 0xB0A1) continue;
        // The first bound above the code decides, so the table must stay ascending: B0C5 isn't
        // below the bound of A but below B2C1, and gives B. Codes from D7FA on give nothing.
        for (const Range& range : ranges) {
            if (code >= range.below) continue;
            out += range.letter;
            break;
        }
    }
    return out;
}

}  // namespace common
