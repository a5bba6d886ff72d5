/*
 * Starts other programs of the suite with a password, and lets running ones be found and called.
 * The password travels through a pipe: startProgram fills it and names its end in the environment,
 * takePassword reads it in the new program. Running programs are known by files in the user's
 * folder, whose names are made from machine, program and login: a lock shows that one lives, and a
 * file ending in ".raise" carries arguments to it. Instance ties these together, and a timer in
 * the called program looks for such requests.
 */
#include "desktop/Programs.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QCryptographicHash>
#include <QDesktopServices>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QStandardPaths>
#include <QSysInfo>
#include <QTimer>
#include <QUrl>
#include <vector>

#include "files/Files.h"
#include "files/Lock.h"
#include "files/Log.h"

namespace desktop {

namespace {

// Holds the number of the pipe's end, not the password itself.
constexpr const char* passwordVariable = "SUITE_PASSWORD_PIPE";

constexpr const char *sign = "running-", *lockEnding = ".lock";

// Several machines may share the user's folder.
QString markOf(const QString& part) {
    // The machine's name goes into the hash, so equal logins on two machines get different marks.
    // Hex digits also keep signs of a login that a file name can't bear out of it.
    const QString text = QSysInfo::machineHostName() + " " + part;
    return QString::fromLatin1(
        QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Sha1).toHex().left(16));
}

QString markOf(const Instance::Key& key) {
    return files::userFolder() + "/" + sign + markOf(key.program) + "-" + markOf(key.login);
}

// The marks of running programs; "*" stands for every program or login.
QStringList runningLike(const QString& program, const QString& login) {
    // A lock file alone proves nothing, as it may be left over; it counts while its lock is taken.
    // The paths come back without ".lock", ready for tell to add its own ending.
    QStringList out;
    const QDir folder(files::userFolder());
    for (const QString& name : folder.entryList({sign + program + "-" + login + lockEnding}, QDir::Files))
        if (const QString path = folder.filePath(name); files::Lock::isTaken(path))
            out << path.chopped(qstrlen(lockEnding));
    return out;
}

bool tell(const QString& mark, const QStringList& arguments) {
    return files::tolerate("Call to a running program",
                           [&] { files::writeText(mark + ".raise", arguments.join('\n')); });
}

// The pointers lead into the given texts, which must outlive them; the null at the end is what
// posix_spawn expects of both lists.
std::vector<char*> pointers(std::vector<QByteArray>& texts) {
    std::vector<char*> out;
    for (QByteArray& text : texts) out.push_back(text.data());
    out.push_back(nullptr);
    return out;
}

// The system keeps an ended program until somebody asks for it.
void forgetEnded(std::vector<pid_t>& programs) {
    // With WNOHANG, 0 means still running. An ended program gives its number and an unknown one
    // -1, and both leave the list.
    std::erase_if(programs, [](pid_t program) { return waitpid(program, nullptr, WNOHANG) != 0; });
}

// The first of several programs that the desktop has.
QString installed(const QStringList& programs) {
    for (const QString& program : programs)
        if (const QString path = QStandardPaths::findExecutable(program); !path.isEmpty()) return path;
    return {};
}

}  // namespace

bool startProgram(const QString& path, const QStringList& arguments, const QString& password) {
    if (!QFileInfo(path).isFile() || !QFileInfo(path).isExecutable()) return false;
    int ends[2];
    // Both ends close by themselves in the started program; the copy that dup2 makes there as
    // number 3 stays open.
    if (pipe2(ends, O_CLOEXEC) != 0) return false;
    const QByteArray secret = password.toUtf8();
    // A pipe takes far more than a password without a reader.
    const bool written = write(ends[1], secret.constData(), size_t(secret.size())) == secret.size();
    // The reader finds the end of the password only when no writing end is left open.
    close(ends[1]);

    constexpr int childEnd = 3;
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[0], childEnd);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    // A session of its own detaches the program from the terminal of the one that starts it.
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);

    std::vector<QByteArray> words{path.toLocal8Bit()};
    for (const QString& argument : arguments) words.push_back(argument.toLocal8Bit());
    // Stands before the inherited variables, which follow unchanged.
    std::vector<QByteArray> variables{QByteArray(passwordVariable) + "=" + QByteArray::number(childEnd)};
    for (char** entry = environ; *entry; ++entry) variables.emplace_back(*entry);

    // Kept across calls, so each start also clears away programs that have ended since.
    static std::vector<pid_t> started;
    forgetEnded(started);
    pid_t child = 0;
    const int failed = posix_spawn(&child, words[0].constData(), &actions, &attributes,
                                   pointers(words).data(), pointers(variables).data());
    posix_spawn_file_actions_destroy(&actions);
    posix_spawnattr_destroy(&attributes);
    close(ends[0]);
    if (failed == 0) started.push_back(child);
    return written && failed == 0;
}

// Works once: the variable is removed at the first call, so programs started from here don't
// inherit it either. Nothing returned means that no pipe was named, which differs from an empty
// password.
std::optional<QString> takePassword() {
    bool given = false;
    const int end = qEnvironmentVariableIntValue(passwordVariable, &given);
    qunsetenv(passwordVariable);
    if (!given) return std::nullopt;
    QByteArray secret;
    char buffer[256];
    // Reads until the pipe ends, as one read may bring only a part.
    for (ssize_t n; (n = read(end, buffer, sizeof buffer)) > 0;) secret.append(buffer, n);
    close(end);
    return QString::fromUtf8(secret);
}

struct Instance::Private {
    explicit Private(const QString& mark) : mark(mark), lock(mark + lockEnding) {}
    QString mark;
    files::Lock lock;
    QTimer asked;
};

Instance::Instance(const Key& key, const QStringList& arguments) : p_(new Private(markOf(key))) {
    // A later program passes its arguments on but isn't ended here; its caller must ask isFirst
    // and leave by itself.
    if (!isFirst()) bringToFront(key, arguments);
}

Instance::~Instance() {
    delete p_;
}
bool Instance::isFirst() const {
    return !p_->lock.isTaken();
}

void Instance::onSecond(std::function<void(const QStringList&)> raise) {
    // The request is removed before raise runs, and raise runs only if that worked, so one request
    // isn't answered twice. Splitting an empty text would give one empty argument, hence the empty
    // list. The timer belongs to this object, so the captured pointer isn't used after its end.
    QObject::connect(&p_->asked, &QTimer::timeout, [this, raise = std::move(raise)] {
        const QString request = p_->mark + ".raise";
        if (!QFile::exists(request)) return;
        const QString arguments = files::readText(request);
        if (QFile::remove(request)) raise(arguments.isEmpty() ? QStringList() : arguments.split('\n'));
    });
    // Four looks a second, and they need a running event loop.
    p_->asked.start(250);
}

bool Instance::isRunning(const QString& program) {
    return !runningLike(markOf(program), "*").isEmpty();
}

bool Instance::bringToFront(const Key& key, const QStringList& arguments) {
    const QString mark = markOf(key);
    // Asking for the lock first keeps a request from being left for a program that isn't running.
    return files::Lock::isTaken(mark + lockEnding) && tell(mark, arguments);
}

void Instance::tellAll(const QString& login, const QStringList& arguments) {
    // The login is hashed while the star stays a pattern, so this reaches every program of that
    // login on this machine.
    for (const QString& mark : runningLike("*", markOf(login))) tell(mark, arguments);
}

QString calculator() {
    // The order is the preference; an empty text means that none is installed.
    return installed({"gnome-calculator", "kcalc", "mate-calc", "galculator", "qalculate-gtk", "xcalc"});
}

QString notepad() {
    return installed(
        {"gnome-text-editor", "gedit", "kate", "kwrite", "mousepad", "pluma", "featherpad", "xedit"});
}

bool openDocument(const QString& path) {
    // A file URL needs the whole path, so a relative one is completed from the current folder.
    return QFileInfo::exists(path) &&
           QDesktopServices::openUrl(QUrl::fromLocalFile(QFileInfo(path).absoluteFilePath()));
}

}  // namespace desktop
