/*
 * Reads and writes the numbered pairs of caption and ole columns in the one media row of a person
 * or unit. The constructor prepares the table names, the key condition and its values, and the
 * statements append those values after their own. write, add and clear go through put, which
 * creates the row if it is missing. take and has share changes, which compares a foreign row with
 * the own one and yields the assignments still needed; both expect the own row to exist.
 */
#include "common/MediaStore.h"

#include <QFile>
#include <QFileInfo>
#include <stdexcept>

#include "common/Refuse.h"
#include "files/NewFile.h"

namespace common {

namespace {

// The column list in the header names the same five pairs, and changes counts on their order; the
// two must agree.
constexpr int slots_ = 5;

// The slot becomes part of column names such as ole3, so it is checked before a statement is
// built.
void checkSlot(int slot) {
    if (slot < 1 || slot > slots_) throw std::invalid_argument("没有这个媒体位置。");
}

// It becomes part of a path.
QByteArray plain(QByteArray extension) {
    // Other bytes are replaced, not dropped: "a/b" becomes "a_b". The cast is needed because
    // isalnum isn't defined for negative values.
    for (char& sign : extension)
        if (!isalnum(static_cast<unsigned char>(sign))) sign = '_';
    return extension;
}

}  // namespace

MediaStore::MediaStore(ado::Connection& cn, const QString& category, const PersonKey& key)
    : cn_(cn), category_(category) {
    const SetTable main = SetTable::mainOf(category);
    table_ = main.media();
    main_ = main.name();
    key_ = main.keyIs();
    // Two values for a person, one for a unit. The methods below tell the two apart by this size.
    values_ = main.valuesOf(key);
}

QString MediaStore::owner() const {
    const QString name = values_.size() > 1 ? "A0101" : "B0105";
    return cn_.value("select " + name + " from " + main_ + " where " + key_, values_).toString().trimmed();
}

QMap<int, QString> MediaStore::titles() const {
    QMap<int, QString> out;
    QString columns;
    // Asks the server whether a file is there instead of fetching it. Each slot takes two columns:
    // slot 3 has its caption at index 4 and its flag at 5.
    for (int slot = 1; slot <= slots_; ++slot)
        columns += QString("%1caption%2,case when ole%2 is null then 0 else 1 end used%2")
                       .arg(slot > 1 ? "," : "")
                       .arg(slot);
    for (const ado::Row row :
         cn_.Execute("select " + columns + " from " + table_ + " where " + key_, values_))
        for (int slot = 1; slot <= slots_; ++slot)
            if (row.integer(slot * 2 - 1)) out[slot] = row.text(slot * 2 - 2);
    return out;
}

// The stored form is the extension, a zero and the file.
MediaStore::File MediaStore::file(int slot) const {
    checkSlot(slot);
    const QByteArray stored =
        cn_.value(QString("select ole%1 from %2 where %3").arg(slot).arg(table_, key_), values_)
            .toByteArray();
    // "jpg", a zero and the file: the zero is at 3, the extension is the 3 bytes before it, the
    // file starts at 4. Without a zero the extension is empty and the whole value is the file.
    const qsizetype zero = stored.indexOf('\0');
    return {QString::fromUtf8(plain(stored.left(std::max<qsizetype>(zero, 0)))), stored.mid(zero + 1)};
}

QString MediaStore::read(int slot, const QString& file) const {
    const File stored = this->file(slot);
    if (stored.bytes.isEmpty()) return {};
    const QFileInfo wanted(file);
    // The extension asked for gives way to the stored one: "x/a.bmp" becomes "x/a.jpg" for a
    // stored jpg. Callers must go on with the answered path.
    const QString path = wanted.path() + "/" + wanted.completeBaseName() + "." + stored.extension;
    files::writeFile(path, stored.bytes);
    return path;
}

void MediaStore::put(int slot, const QVariant& title, const QVariant& content) {
    checkSlot(slot);
    // Looking for the row, creating it and filling it belong together; without the commit at the
    // end none of it is meant to stay.
    ado::Transaction transaction(cn_, category_);
    if (cn_.value("select count(*) from " + table_ + " where " + key_, values_).toInt() == 0) {
        // Else the file would belong to nobody when the person was moved meanwhile.
        if (values_.size() > 1 &&
            !cn_.value("select A0100 from " + main_ + " where " + key_, values_).isValid())
            throw std::runtime_error("这个人员已被删除或调走。");
        cn_.Execute("insert into " + table_ +
                        (values_.size() > 1 ? "(B0110,A0100) values(?,?)" : "(B0110) values(?)"),
                    values_);
    }
    cn_.Execute(QString("update %1 set caption%2=?,ole%2=? where %3").arg(table_).arg(slot).arg(key_),
                QVariantList{title, content} + values_);
    transaction.commit();
}

void MediaStore::write(int slot, const QString& file, const QString& title) {
    QFile in(file);
    if (!in.open(QFile::ReadOnly)) refuse(file + "：" + in.errorString());
    // plain also turns a zero byte into "_", so the first zero in the stored value is the one that
    // ends the extension.
    const QByteArray extension = plain(QFileInfo(file).suffix().toLower().toUtf8());
    // The right to change photos goes by this title.
    put(slot, slot == 1 ? QString("照片") : title, extension + '\0' + in.readAll());
}

bool MediaStore::add(const QString& file, const QString& title) {
    ado::Transaction transaction(cn_, category_);  // nobody else takes the slot meanwhile
    const QMap<int, QString> used = titles();
    // Slot 1 is left to the photo. titles has no key above 5, so the search ends at 6 at the
    // latest, which means full.
    int slot = 2;
    while (used.contains(slot)) ++slot;
    if (slot > slots_) return false;
    write(slot, file, title);
    transaction.commit();
    return true;
}

void MediaStore::clear(int slot) {
    // The row stays, with an empty title and no content in this slot.
    put(slot, "", {});
}

QStringList MediaStore::changes(const ado::Row& files, Own own, QVariantList& values) const {
    const ado::Recordset found =
        cn_.Execute(QString("select ") + columns + " from " + table_ + " where " + key_, values_);
    const ado::Row here = found.row();
    const auto isFilled = [](const ado::Row& row, qsizetype slot) {
        return !row.value(int(2 * slot + 1)).toByteArray().isEmpty();
    };
    const QString free, used = "used";  // a title begins with a sign
    QStringList titles, changes;
    // A filled slot is noted as "=" and its title, so a file titled "used" isn't mistaken for the
    // mark of a slot already dealt with.
    for (int slot = 0; slot < slots_; ++slot)
        titles << (isFilled(here, slot) ? "=" + here.text(2 * slot).trimmed() : free);
    for (int slot = 0; slot < slots_; ++slot) {
        if (!isFilled(files, slot)) continue;
        const QVariant title = files.value(2 * slot), content = files.value(2 * slot + 1);
        // A photo goes to the photo's place whatever its title. Other files are looked up by title
        // from index 1 on, so that they never hit the photo.
        qsizetype place = slot == 0 ? 0 : titles.indexOf("=" + title.toString().trimmed(), 1);
        const bool isKnown = place >= 0 && titles[place] != free;
        // An unknown title takes the slot it has in the other row, or the first free one: if "b"
        // comes from slot 2 where "a" stands here, and slot 3 is free, it goes into caption3 and
        // ole3.
        if (place < 0) place = titles[slot] == free ? slot : titles.indexOf(free, 1);
        if (place < 0)
            refuse("“" +
                   cn_.value(QString("select ") + (values_.size() > 1 ? "A0101" : "B0105") + " from " +
                                 main_ + " where " + key_,
                             values_)
                       .toString() +
                   "”的多媒体信息已满，放不下“" + title.toString() + "”。");
        // Marked even if nothing changes, so that a second file of the same title finds another
        // place.
        titles[place] = used;
        if (isKnown && (own == Kept || here.value(int(2 * place + 1)) == content)) continue;
        changes << QString("caption%1=?,ole%1=?").arg(place + 1);
        values << title << content;
    }
    return changes;
}

bool MediaStore::has(const ado::Row& files) const {
    QVariantList values;
    // Plays through a replacing take and drops the values. It too ends in refuse when a file finds
    // no place.
    return changes(files, Replaced, values).isEmpty();
}

bool MediaStore::take(const ado::Row& files, Own own) {
    QVariantList values;
    const QStringList changes = this->changes(files, own, values);
    if (changes.isEmpty()) return false;
    // The values of the assignments come before those of the key, as their question marks do in
    // the statement.
    cn_.Execute("update " + table_ + " set " + changes.join(',') + " where " + key_, values + values_);
    return true;
}

}  // namespace common
