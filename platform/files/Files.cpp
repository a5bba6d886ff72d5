/*
 * Finds the suite's files in any letter case and reads their text in two encodings. findFile and
 * writableFile both ask the user's folder first, so what is written to the path of the one is what
 * the other finds next. Reading tries UTF-8 and then the old code page; writing is in UTF-8, so an
 * old file changes its encoding when it is first saved.
 */
#include "files/Files.h"

#include <iconv.h>

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QStandardPaths>
#include <QStringDecoder>

#include "files/NewFile.h"

namespace files {

namespace {

QString fromOldCodePage(const QByteArray& bytes) {
    const iconv_t converter = iconv_open("UTF-8", "GB18030");
    if (converter == iconv_t(-1)) return QString::fromLocal8Bit(bytes);
    // Two bytes of the old code page become at most three in UTF-8, so this is room enough.
    QByteArray out(bytes.size() * 3 + 4, '\0');
    char* from = const_cast<char*>(bytes.constData());
    char* to = out.data();
    size_t left = size_t(bytes.size()), room = size_t(out.size());
    // iconv stops with its pointers at the byte it can't convert; the loop puts a question mark
    // for it and goes on behind it.
    while (left > 0 && iconv(converter, &from, &left, &to, &room) == size_t(-1) && left > 0 && room > 0) {
        ++from, --left;  // a byte that is no character
        *to++ = '?', --room;
    }
    iconv_close(converter);
    return QString::fromUtf8(out.constData(), to - out.constData());
}

}  // namespace

QString fileIn(const QString& folder, const QString& name) {
    if (folder.isEmpty()) return {};
    // The exact name wins where two differ just by case.
    if (QFile::exists(folder + "/" + name)) return folder + "/" + name;
    for (const QString& entry : QDir(folder).entryList(QDir::Files))
        if (entry.compare(name, Qt::CaseInsensitive) == 0) return folder + "/" + entry;
    return {};
}

QString userFolder() {
    const QString chosen = qEnvironmentVariable("SUITE_HOME");
    const QString folder =
        chosen.isEmpty()
            ? QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + "/wagesuite"
            : chosen;
    QDir().mkpath(folder);
    return folder;
}

QString findFile(const QString& folder, const QString& name) {
    const QString own = fileIn(userFolder(), name);
    return own.isEmpty() ? fileIn(folder, name) : own;
}

QString writableFile(const QString& name) {
    const QString known = fileIn(userFolder(), name);
    // Keeps the spelling of a file that exists, so no second one arises beside it.
    return known.isEmpty() ? userFolder() + "/" + name : known;
}

QString newDocument(const QString& name) {
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    QDir().mkpath(folder);
    const QFileInfo wish(folder + "/" + name);
    QString path = wish.filePath();
    // "2026.12.xlsx" becomes "2026.12(2).xlsx".
    for (int i = 2; QFile::exists(path); ++i)
        path = QString("%1/%2(%3).%4").arg(folder, wish.completeBaseName()).arg(i).arg(wish.suffix());
    return path;
}

QString decoded(const QByteArray& bytes) {
    QStringDecoder utf8(QStringDecoder::Utf8);
    const QString text = utf8(bytes);
    return utf8.hasError() ? fromOldCodePage(bytes) : text;
}

QString readText(const QString& path) {
    if (path.isEmpty()) return {};
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? decoded(file.readAll()) : QString();
}

void writeText(const QString& path, const QString& text) {
    writeFile(path, text.toUtf8());
}

int oldLength(const QString& text) {
    int length = 0;
    // A character outside the basic plane is two units here and counts four.
    for (QChar c : text) length += c.unicode() < 0x80 ? 1 : 2;
    return length;
}

}  // namespace files
