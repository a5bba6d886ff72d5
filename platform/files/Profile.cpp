/*
 * Reads and changes single settings in a text file and leaves its other lines in their order.
 * Nothing is cached: each call reads the file again and so sees what other programs wrote. A
 * change holds a lock from reading to writing, or of two writers at once one would undo the
 * other's entry.
 */
#include "files/Profile.h"

#include <QStringList>
#include <stdexcept>

#include "files/Files.h"
#include "files/Lock.h"

namespace files {

namespace {

struct Place {
    qsizetype line = -1;        // of the key
    qsizetype sectionEnd = -1;  // line behind the section's last entry; -1: no such section
};

// Looks just in the first section of this name and ends at the next header.
Place find(const QStringList& lines, const QString& section, const QString& key) {
    Place place;
    bool inside = false;
    for (qsizetype i = 0; i < lines.size(); ++i) {
        const QString line = lines[i].trimmed();
        if (line.startsWith('[')) {
            if (inside) break;
            inside = line.mid(1, line.indexOf(']') - 1).trimmed().compare(section, Qt::CaseInsensitive) == 0;
            // A section without entries takes a new key right below its header.
            if (inside) place.sectionEnd = i + 1;
        } else if (inside && !line.isEmpty()) {
            // Empty lines don't count, so a new key goes above the blank line before the next
            // section.
            place.sectionEnd = i + 1;
            if (line.section('=', 0, 0).trimmed().compare(key, Qt::CaseInsensitive) == 0) {
                place.line = i;
                break;
            }
        }
    }
    return place;
}

QStringList linesOf(const QString& path) {
    return readText(path).remove('\r').remove(QChar(0xFEFF)).split('\n');
}

// Blanks around a value mean nothing unless quotes keep them.
bool isQuoted(const QString& value) {
    return value.size() > 1 && value.startsWith('"') && value.endsWith('"');
}

// A value that has quotes already gets a second pair, since read() takes one off.
QString written(const QString& value) {
    return value != value.trimmed() || isQuoted(value) ? '"' + value + '"' : value;
}

QString read(const QString& text) {
    const QString value = text.trimmed();
    return isQuoted(value) ? value.mid(1).chopped(1) : value;
}

}  // namespace

QString Profile::value(const QString& section, const QString& key) const {
    const QStringList lines = linesOf(path_);
    const Place place = find(lines, section, key);
    if (place.line < 0) return {};
    const QString value = read(lines[place.line].section('=', 1));
    // An entry without a value is empty but not null; null is kept for a missing key.
    return value.isEmpty() ? QString("") : value;
}

void Profile::setValue(const QString& section, const QString& key, const QString& value) const {
    if (key.contains('=') || value.contains('\n') || value.contains('\r') || section.contains(']'))
        throw std::invalid_argument("a setting is one line");
    // The lock is a file of its own because writeText puts a new file in the place of the old one,
    // and a lock on the old one would no longer hold anybody back. Another writer is waited for up
    // to five seconds.
    const Lock lock(path_ + ".lock", 5000);
    if (lock.isTaken()) throw std::runtime_error(("设置文件正被使用：" + path_).toStdString());
    QStringList lines = linesOf(path_);
    const Place place = find(lines, section, key);
    const QString entry = key + "=" + written(value);
    if (place.line >= 0)
        lines[place.line] = entry;
    else if (place.sectionEnd >= 0)
        lines.insert(place.sectionEnd, entry);
    else
        lines << "[" + section + "]" << entry << "";
    while (!lines.isEmpty() && lines.first().isEmpty()) lines.removeFirst();
    writeText(path_, lines.join('\n'));
}

}  // namespace files
