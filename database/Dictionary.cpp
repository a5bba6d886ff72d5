/*
 * Reads sets.txt into categories, sets and fields, once at the first request; all callers share
 * that result.
 */
#include "database/Dictionary.h"

#include "database/Create.h"

namespace database {

namespace {

// Goes by the first word of a line. A field belongs to the last set above it, so a set must come
// first. The categories of an "in" line hold for all fields below, across sets too, until the next
// one.
Dictionary read(const QString& text) {
    Dictionary out;
    QStringList categories;
    for (const QString& line : text.split('\n', Qt::SkipEmptyParts)) {
        const QStringList words = line.split(' ', Qt::SkipEmptyParts);
        if (line.startsWith('#')) continue;
        if (words[0] == "category")
            out.categories.push_back({words[1], words[2], words[3]});
        else if (words[0] == "set")
            out.sets.push_back({words[1],
                                words[2],
                                words.value(3) == "buffers",
                                words.value(3).contains('=') ? words[3] : QString(),
                                {}});
        else if (words[0] == "in")
            categories = words.mid(1);
        else
            out.sets.back().fields.push_back(
                {words[0], words[1], words.value(2), words.value(3), categories});
    }
    return out;
}

}  // namespace

QStringList Set::categories() const {
    QStringList out;
    for (const Field& field : fields) out += field.categories;
    out.removeDuplicates();
    out.sort();
    return out;
}

// Pads but never cuts: 123 stays "123".
QString two(int number) {
    return QString("%1").arg(number, 2, 10, QChar('0'));
}

const Dictionary& dictionary() {
    static const Dictionary known = read(resource("sets.txt"));
    return known;
}

}  // namespace database
