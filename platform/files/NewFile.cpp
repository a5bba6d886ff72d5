#include "files/NewFile.h"

#include <unistd.h>

#include <cerrno>
#include <stdexcept>

namespace files {

NewFile::NewFile(const QString& path) : file_(path) {
    errno = 0;
    if (!file_.open(QIODevice::WriteOnly)) fail();
}

void NewFile::write(const QByteArray& bytes) {
    errno = 0;
    if (file_.write(bytes) != bytes.size()) fail();
}

// commit() takes no notice of a last piece that found no room. Some disks tell only here that they are full.
void NewFile::store() {
    errno = 0;
    if (!file_.flush()) fail();
    if (fsync(file_.handle()) != 0 && errno != EINVAL && errno != ENOTSUP) fail();
}

void NewFile::finish() {
    store();
    if (!file_.commit()) fail();
}

// Qt doesn't know the reason when a part of a piece was still written.
void NewFile::fail() {
    const int reason = errno;
    QString why = file_.errorString();
    if (reason == ENOSPC || reason == EDQUOT) why = "磁盘已满";
    if (reason == EFBIG) why = "磁盘不能存放这么大的文件";
    file_.cancelWriting();
    throw std::runtime_error(QString("不能写文件“%1”：%2。").arg(file_.fileName(), why).toStdString());
}

void writeFile(const QString& path, const QByteArray& bytes) {
    NewFile file(path);
    file.write(bytes);
    file.finish();
}

}  // namespace files
