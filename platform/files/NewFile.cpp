#include "files/NewFile.h"

#include <unistd.h>

#include <QFileInfo>
#include <cerrno>
#include <cstdio>
#include <stdexcept>

namespace files {

namespace {

// Some disks tell only here that they are full.
bool isStored(const QFileDevice& file) {
    return fsync(file.handle()) == 0 || errno == EINVAL || errno == ENOTSUP;
}

// Qt doesn't know the reason when a part of a piece was still written.
[[noreturn]] void refuse(const QString& path, QString why, int reason) {
    if (reason == ENOSPC || reason == EDQUOT) why = "磁盘已满";
    if (reason == EFBIG) why = "磁盘不能存放这么大的文件";
    throw std::runtime_error(QString("不能写文件“%1”：%2。").arg(path, why).toStdString());
}

}  // namespace

NewFile::NewFile(const QString& path) : file_(path) {
    errno = 0;
    if (!file_.open(QIODevice::WriteOnly)) fail();
}

void NewFile::write(const QByteArray& bytes) {
    errno = 0;
    if (file_.write(bytes) != bytes.size()) fail();
}

// commit() takes no notice of a last piece that found no room.
void NewFile::store() {
    errno = 0;
    if (!file_.flush()) fail();
    if (!isStored(file_)) fail();
}

void NewFile::finish() {
    store();
    if (!file_.commit()) fail();
}

void NewFile::fail() {
    const int reason = errno;
    const QString why = file_.errorString();
    file_.cancelWriting();
    refuse(file_.fileName(), why, reason);
}

void writeFile(const QString& path, const QByteArray& bytes) {
    NewFile file(path);
    file.write(bytes);
    file.finish();
}

void replaceFile(const QString& path, const QString& made) {
    QFile file(made);
    if (const QFileInfo former(path); former.exists()) file.setPermissions(former.permissions());
    errno = 0;
    if (file.open(QFile::ReadOnly) && isStored(file) &&
        std::rename(QFile::encodeName(made).constData(), QFile::encodeName(path).constData()) == 0)
        return;
    const int reason = errno;
    file.remove();
    refuse(path, qt_error_string(reason), reason);
}

}  // namespace files
