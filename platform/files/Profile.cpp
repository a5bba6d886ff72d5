#include "platform/files/Profile.h"

#include <QLockFile>
#include <QStringList>
#include <stdexcept>

#include "platform/files/Files.h"

namespace files {

namespace {

struct Place {
    qsizetype line = -1;        // of the key
    qsizetype sectionEnd = -1;  // line behind the section's last entry; -1: no such section
};

Place find(const QStringList& lines, const QString& section, const QString& key) {
    Place place;
    bool inside = false;
    for (qsizetype i = 0; i < lines.size(); ++i) {
        const QString line = lines[i].trimmed();
        if (line.startsWith('[')) {
            if (inside) break;
            inside = line.mid(1, line.indexOf(']') - 1).trimmed().compare(section, Qt::CaseInsensitive) == 0;
            if (inside) place.sectionEnd = i + 1;
        } else if (inside && !line.isEmpty()) {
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

}  // namespace

QString Profile::value(const QString& section, const QString& key) const {
    const QStringList lines = linesOf(path_);
    const Place place = find(lines, section, key);
    return place.line < 0 ? QString() : lines[place.line].section('=', 1).trimmed();
}

void Profile::setValue(const QString& section, const QString& key, const QString& value) const {
    if (key.contains('=') || value.contains('\n') || section.contains(']'))
        throw std::invalid_argument("a setting is one line");
    QLockFile lock(path_ + ".lock");
    if (!lock.tryLock(5000)) throw std::runtime_error(("设置文件正被使用：" + path_).toStdString());
    QStringList lines = linesOf(path_);
    const Place place = find(lines, section, key);
    const QString entry = key + "=" + value;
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
