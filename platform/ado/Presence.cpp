/*
 * Shows through locks on single bytes of "present.lock" who is at work in a server folder. The
 * constructor takes the byte at the door, finds out whether anybody else is there and compares
 * machine and path with what the first one wrote. The door stays locked until openDoor(), so the
 * caller can finish its start before the next one that needs it gets in. After that each
 * connection holds a byte of its own from enter() to leave(), and other processes can ask for it.
 */
#include "ado/Presence.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <QFile>
#include <QRandomGenerator>
#include <QStringList>
#include <QSysInfo>
#include <QThread>
#include <algorithm>

#include "ado/Patience.h"

namespace ado {

namespace {

constexpr qint64 door = 0;
constexpr int longestWaitAtStart = 20'000;  // milliseconds
constexpr auto noLocks = "服务器文件夹所在的文件系统不能加锁，请换一个位置。";

struct flock range(short kind, qint64 from, qint64 length = 1) {
    // The braces also set l_pid to 0, which the F_OFD commands demand.
    struct flock out {};
    out.l_type = kind;
    out.l_whence = SEEK_SET;
    out.l_start = from;
    out.l_len = length;  // 0: to the end
    return out;
}

// These locks belong to the open file, not to the process: closing another handle of the file keeps them.
bool lock(int file, short kind, qint64 place) {
    struct flock wanted = range(kind, place);
    return fcntl(file, F_OFD_SETLK, &wanted) == 0;
}

bool isLocked(int file, qint64 from, qint64 length) {
    // Asking for a write lock finds shared locks as well as exclusive ones. Locks held through
    // this same open file don't conflict and are not reported.
    struct flock asked = range(F_WRLCK, from, length);
    return fcntl(file, F_OFD_GETLK, &asked) == 0 && asked.l_type != F_UNLCK;
}

// A new file belongs to whom the folder belongs, also when the administrator of the machine makes it.
void share(int file, const QString& folder) {
    struct stat state {};
    // A file with content has been set up before.
    if (fstat(file, &state) != 0 || state.st_size > 0) return;
    if (fchmod(file, 0660) != 0 || stat(QFile::encodeName(folder).constData(), &state) != 0) return;
    if (fchown(file, geteuid() == 0 ? state.st_uid : uid_t(-1), state.st_gid) != 0)
        errno = 0;  // who isn't in the folder's group works there alone
}

// The running system: it changes with every start of the machine, and so do all locks.
QString here(const QString& folder) {
    QFile boot("/proc/sys/kernel/random/boot_id");
    const QString id =
        boot.open(QFile::ReadOnly) ? QString::fromLatin1(boot.readAll().trimmed()) : QSysInfo::bootUniqueId();
    // requireSame() compares the first two lines; the machine's name serves its message only.
    return QStringList{id, folder, QSysInfo::machineHostName()}.join('\n');
}

QString written(int file) {
    QByteArray text(8192, '\0');
    text.resize(std::max<ssize_t>(0, pread(file, text.data(), size_t(text.size()), 0)));
    return QString::fromUtf8(text);
}

void write(int file, const QString& text) {
    const QByteArray bytes = text.toUtf8();
    if (ftruncate(file, 0) != 0 || pwrite(file, bytes.constData(), size_t(bytes.size()), 0) != bytes.size())
        throw Error(tsql::NotReached, "无法写服务器文件夹，请检查磁盘空间。");
}

void requireSame(const QString& others, const QString& own) {
    // With the same first line and "/srv/a" against "/data/a" in the second, the machine is the
    // same and the message names the other path.
    if (others.section('\n', 0, 1) == own.section('\n', 0, 1)) return;
    const bool sameMachine = others.section('\n', 0, 0) == own.section('\n', 0, 0);
    throw Error(tsql::NotReached, sameMachine
                                      ? "此服务器文件夹正以另一路径使用：" + others.section('\n', 1, 1)
                                      : "此服务器文件夹正由另一台计算机“" + others.section('\n', 2, 2) +
                                            "”使用，一个文件夹只能用于一台计算机。");
}

}  // namespace

Presence::Presence(const QString& folder) {
    const QByteArray path = QFile::encodeName(folder + "/present.lock");
    const bool mayWrite = access(QFile::encodeName(folder + "/master.db").constData(), W_OK) == 0;
    file_ = open(path.constData(), mayWrite ? O_RDWR | O_CREAT | O_CLOEXEC : O_RDONLY | O_CLOEXEC, 0660);
    if (file_ < 0 && !mayWrite) return;  // who only reads disturbs nobody
    if (file_ < 0)
        throw Error(tsql::NotReached,
                    "无法写服务器文件夹“" + folder + "”（" + qt_error_string(errno) + "）。");
    try {
        if (mayWrite) share(file_, folder);
        const qint64 since = Patience::clock();
        // Who may write takes the door alone, while those who only read can share it. The lock
        // call doesn't wait, so this tries again every 20 milliseconds, for the user's patience
        // but 20 seconds at most.
        while (!lock(file_, mayWrite ? F_WRLCK : F_RDLCK, door)) {
            if (errno != EAGAIN && errno != EACCES) throw Error(tsql::NotReached, noLocks);
            if (Turn::takeStop()) throw stopped();
            if (Patience::clock() - since > std::min(Patience::now(), longestWaitAtStart))
                throw Error(tsql::TimedOut, "服务器文件夹正在维护，请稍后再试。");
            Patience::tell(since);
            QThread::msleep(20);
        }
        // Reliable only while the door is held, since nobody else can pass from the check to the
        // writing of the text.
        const bool nobodyElse = isAlone();
        isFirst_ = nobodyElse && mayWrite;
        if (isFirst_) write(file_, here(folder));
        if (!nobodyElse) requireSame(written(file_), here(folder));
    } catch (...) {
        // The destructor doesn't run when a constructor throws.
        close(file_);
        throw;
    }
}

Presence::~Presence() {
    if (file_ >= 0) close(file_);
}

void Presence::openDoor() {
    lock(file_, F_UNLCK, door);
}

qint64 Presence::enter() {
    // The shift leaves 62 bits and the 1 keeps the number off the door, so it lies between 1 and
    // 2^62 and fits a qint64. Bytes beyond the end of a file can be locked too.
    const qint64 number = qint64(QRandomGenerator::system()->generate64() >> 2) + 1;
    if (file_ >= 0 && !lock(file_, F_RDLCK, number)) throw Error(tsql::NotReached, noLocks);
    own_.insert(number);
    return number;
}

void Presence::leave(qint64 number) {
    if (own_.erase(number)) lock(file_, F_UNLCK, number);
}

bool Presence::isAlone() const {
    // Covers every byte behind the door. Connections of this object don't count, and without a
    // file the answer is true.
    return !isLocked(file_, door + 1, 0);
}

bool Presence::isHere(qint64 number) const {
    // The own numbers need the set, because the lock query doesn't report locks of this open file.
    return own_.contains(number) || isLocked(file_, number, 1);
}

}  // namespace ado
