/*
 * Appends lines with their time to a log file named after the program, and keeps one former file
 * beside it.
 */
#include "files/Log.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QFile>

#include "files/Files.h"

namespace files {

void log(const QString& line) {
    QFile file(userFolder() + "/" + QCoreApplication::applicationName() + ".log");
    constexpr qint64 largest = 4 << 20;
    // Above 4 MiB the file becomes the ".1", whose former content is lost.
    if (file.size() > largest) {
        QFile::remove(file.fileName() + ".1");
        QFile::copy(file.fileName(), file.fileName() + ".1");
        QFile::remove(file.fileName());
    }
    if (!file.open(QIODevice::Append | QIODevice::Text)) return;
    file.setPermissions(QFile::ReadOwner | QFile::WriteOwner);
    const QString time = QDateTime::currentDateTime().toString("yyyy-MM-dd HH:mm:ss ");
    // A line break in a message would look like a new entry.
    file.write((time + QString(line).replace('\n', ' ') + "\n").toUtf8());
}

}  // namespace files
