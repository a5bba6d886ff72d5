/*
 * Locks a file through its open descriptor, so the kernel releases it when that is closed, even by
 * a crash.
 */
#include "files/Lock.h"

#include <fcntl.h>
#include <unistd.h>

#include <QDeadlineTimer>
#include <QFile>
#include <QThread>

namespace files {

namespace {

// Start and length stay zero, which means the file to its end, however long it gets.
struct flock wholeFile() {
    struct flock out {};
    out.l_type = F_WRLCK;
    out.l_whence = SEEK_SET;
    return out;
}

}  // namespace

Lock::Lock(const QString& path, int milliseconds)
    : file_(open(QFile::encodeName(path).constData(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
    const QDeadlineTimer late(milliseconds);
    for (struct flock wanted = wholeFile(); file_ >= 0 && fcntl(file_, F_OFD_SETLK, &wanted) != 0;) {
        // Other errors mean that locking doesn't work here, not that somebody holds the file.
        isTaken_ = errno == EAGAIN || errno == EACCES;
        if (!isTaken_ || late.hasExpired()) return;
        QThread::msleep(10);
    }
    isTaken_ = false;
}

Lock::~Lock() {
    if (file_ >= 0) close(file_);
}

bool Lock::isTaken(const QString& path) {
    const int file = open(QFile::encodeName(path).constData(), O_RDONLY | O_CLOEXEC);
    struct flock asked = wholeFile();
    // The call overwrites the request with the lock in its way, or with F_UNLCK.
    const bool answered = file >= 0 && fcntl(file, F_OFD_GETLK, &asked) == 0;
    if (file >= 0) close(file);
    return answered && asked.l_type != F_UNLCK;
}

}  // namespace files
