/*
 * Matches the picture files of a folder with persons or units by file name, and stores those that
 * fit exactly one. Both public methods load the people with shown() and let match() hand over file
 * after file with its candidates; they differ in what they do with them. The flag hasPhoto starts
 * from the database and is changed along the way in the loaded list, which replaced() uses to
 * avoid repeats and ImportFolder() to tell who is still without a photo.
 */
#include "persons/PhotoImporter.h"

#include <QDir>
#include <QHash>
#include <QImageReader>
#include <QSet>
#include <QtEndian>

#include "ado/Steps.h"
#include "common/MediaStore.h"
#include "common/Tables.h"

namespace persons {

namespace {

const QStringList pictures{"*.jpg", "*.jpeg", "*.png", "*.bmp", "*.gif"};

// The reader doesn't tell when a JPEG lacks its end. Its segments, which may hold a small picture with an end
// of its own, tell their size up to the picture itself.
bool isCutOff(const QByteArray& jpeg) {
    qsizetype at = 2;
    // Starts behind the two bytes that open a JPEG. A segment is a marker of two bytes and a
    // length that counts itself: with FF E0 00 10 at 2, the next one is at 2 + 2 + 16 = 20. The
    // walk stops at FF DA, where the picture data begin. A length that leads past the end leaves
    // nothing to search, so the file counts as cut off.
    while (at + 4 <= jpeg.size() && jpeg[at] == '\xFF' && jpeg[at + 1] != '\xFF' && jpeg[at + 1] != '\xDA')
        at += 2 + qFromBigEndian<quint16>(jpeg.constData() + at + 2);
    return !jpeg.mid(at).contains("\xFF\xD9");
}

}  // namespace

// Read whole, though small.
bool isPicture(const QString& path) {
    QImageReader reader(path);
    reader.setDecideFormatFromContent(true);
    if (const QSize size = reader.size(); size.isValid())
        reader.setScaledSize(size.scaled(64, 64, Qt::KeepAspectRatio));
    const bool isJpeg = reader.format() == "jpeg" || reader.format() == "jpg";
    if (reader.read().isNull()) return false;
    QFile file(path);
    // Just a JPEG is read a second time, for its end mark; for other formats the decoding above
    // decides.
    return !isJpeg || (file.open(QFile::ReadOnly) && !isCutOff(file.readAll()));
}

QString PhotoImporter::Result::text() const {
    QString out = QString(stored ? "导入照片成功，共 %1 张。" : "没有导入照片。").arg(stored);
    for (const auto& [names, told] :
         {std::pair(&unknown, "%1 个文件找不到对应的人员。"),
          {&ambiguous, "%1 个文件对应多人，没有导入，请以人员编码或身份证号命名。"},
          {&unreadable, "%1 个文件不是完整的图片，没有导入。"},
          {&without, "%1 人还没有照片。"}})
        if (!names->isEmpty()) out += "\n" + QString(told).arg(names->size());
    return out;
}

QStringList PhotoImporter::Result::details() const {
    QStringList out = unknown + ambiguous + unreadable;
    for (const QString& name : without) out << name + "（没有照片）";
    return out;
}

std::vector<PhotoImporter::Somebody> PhotoImporter::shown(const common::SetTable& main) {
    const bool units = main.isOfUnits();
    const QString key = main.key(), name = units ? "B0105" : "A0101";
    // Units, and main sets without this column, get an empty number, which match() doesn't index.
    const QString number = !units && common::hasColumn(Connection, main.name(), "C0139") ? "C0139" : "''";
    QStringList conditions{"1=1"};
    if (const QString seen = rights.clause(main); !seen.isEmpty()) conditions << seen;
    if (!PersonFilter.isEmpty()) conditions << key + " in (" + PersonFilter + ")";
    QSet<QString> pictured;
    for (const ado::Row row :
         Connection.Execute("select " + key + " from " + main.media() + " where ole1 is not null"))
        pictured << row.text(0);

    std::vector<Somebody> out;
    for (const ado::Row row :
         Connection.Execute("select B0110," + QString(units ? "''" : "A0100") + "," + name + "," + number +
                            " from " + main.name() + " where " + conditions.join(" and ") + " order by ID")) {
        const common::PersonKey person{row.text(0), row.text(1)};
        out.push_back(
            {person, row.text(2).trimmed(), row.text(3).trimmed(), pictured.contains(person.joined())});
    }
    return out;
}

void PhotoImporter::match(std::vector<Somebody>& all, const QString& folder, const Meeting& meet) {
    // Holds pointers into all, so the vector must not grow or shrink while the files are handed
    // over.
    QHash<QString, QVector<Somebody*>> named;
    for (Somebody& each : all)
        for (const QString& word :
             {each.key.person.isEmpty() ? each.key.unit : each.key.person, each.name, each.number})
            if (!word.isEmpty()) named[word.toUpper()] << &each;
    const QFileInfoList files = QDir(folder).entryInfoList(pictures, QDir::Files, QDir::Name);
    ado::Steps reading(int(files.size()));
    for (const QFileInfo& file : files) {
        reading.next();
        // Upper case on both sides makes the match ignore case. Just the last suffix goes:
        // "a.01.jpg" looks for "A.01". A name that nobody has gives an empty list, not a skipped
        // file.
        meet(file, named.value(file.completeBaseName().trimmed().toUpper()));
    }
}

QStringList PhotoImporter::replaced(const QString& category, const QString& folder) {
    std::vector<Somebody> all = shown(common::SetTable::mainOf(category));
    QStringList names;
    match(all, folder, [&](const QFileInfo& file, const QVector<Somebody*>& found) {
        // Someone without a photo is left out, since a new one would replace nothing.
        if (found.size() != 1 || !found[0]->hasPhoto || !isPicture(file.filePath())) return;
        names << found[0]->name;
        found[0]->hasPhoto = false;  // another file of his names him no second time
    });
    return names;
}

PhotoImporter::Result PhotoImporter::ImportFolder(const QString& category, const QString& folder) {
    ado::Transaction transaction(Connection, category);
    std::vector<Somebody> all = shown(common::SetTable::mainOf(category));
    Result result;
    match(all, folder, [&](const QFileInfo& file, const QVector<Somebody*>& found) {
        if (found.isEmpty()) {
            result.unknown << file.fileName();
        } else if (found.size() > 1) {
            // The tests go from cheap to dear: a file is opened only when it belongs to exactly
            // one person.
            result.ambiguous << file.fileName();
        } else if (!isPicture(file.filePath())) {
            result.unreadable << file.fileName();
        } else {
            common::MediaStore(Connection, category, found[0]->key).write(1, file.filePath(), "照片");
            found[0]->hasPhoto = true;
            // Counts files: two that name the same person, one by code and one by name, add 2.
            ++result.stored;
        }
    });
    transaction.commit();
    // Flags from before the import count too, so whoever already had a photo isn't listed.
    for (const Somebody& each : all)
        if (!each.hasPhoto) result.without << each.name;
    return result;
}

}  // namespace persons
