/*
 * Guards a change of a server folder by a copy whose folder name tells its state. The constructor
 * copies the databases to overhaul.part and renames this to overhaul.undo when all of it is on the
 * disk; from then on undoOverhaul() restores from it. commit() takes that name away, while the
 * destructor or the next constructor puts back what still has it. Each change of state is one
 * rename, so a crash doesn't leave anything in between.
 */
#include "ado/Overhaul.h"

#include <fcntl.h>
#include <unistd.h>

#include <QDirIterator>
#include <QFile>
#include <QFileInfo>
#include <cerrno>

#include "ado/GroupMask.h"
#include "ado/Journals.h"
#include "ado/Presence.h"
#include "ado/SqliteServer.h"

namespace ado {

namespace {

constexpr auto unfinished = "/overhaul.undo", incomplete = "/overhaul.part";

// Into the file that is there, so that it keeps its owner and rights.
void copy(const QString& from, const QString& to) {
    QFile source(from), target(to);
    // Cleared so that the message below can't blame an older error on a full disk.
    errno = 0;
    bool copied = source.open(QFile::ReadOnly) && target.open(QFile::WriteOnly | QFile::Truncate);
    while (copied && !source.atEnd()) {
        const QByteArray part = source.read(1 << 20);
        // An empty part before the end is a read error and ends the loop.
        copied = !part.isEmpty() && target.write(part) == part.size();
    }
    if (!copied || !target.flush() || fsync(target.handle()) != 0)
        throw Error(tsql::NotReached,
                    "不能复制文件“" + from + "”：" +
                        (errno == ENOSPC || errno == EDQUOT ? "磁盘已满" : target.errorString()) + "。");
    target.setPermissions(source.permissions());
}

void rename(const QString& from, const QString& to) {
    if (!QDir().rename(from, to)) throw Error(tsql::NotReached, "不能改名：" + from);
    // The name must be on the disk before anything that relies on it.
    const int folder = open(QFile::encodeName(to.section('/', 0, -2)).constData(), O_RDONLY | O_CLOEXEC);
    if (folder >= 0) fsync(folder), close(folder);
}

void remove(const QString& folder) {
    QDir(folder).removeRecursively();
}

// A file that can't be put back would close the office to everybody.
void requireWritable(const QString& path) {
    QFile file(path);
    if (file.exists() && !file.open(QFile::ReadWrite | QFile::ExistingOnly))
        throw Error(tsql::NotReached, "文件“" + path + "”不能写入，没有做任何改动。请检查它的权限。");
}

// Its absolute path.
QString installationIn(const QString& folder) {
    const QString path = QDir(folder).canonicalPath(), logins = path + "/master.db";
    if (path.isEmpty() || folder.isEmpty()) throw Error(tsql::NotReached, "找不到服务器文件夹：" + folder);
    if (!QFile::exists(logins)) throw Error(tsql::NotReached, "不是服务器文件夹：" + folder);
    requireWritable(logins);
    return path;
}

}  // namespace

// The order matters. folder_ is declared before presence_, which needs it. Nothing is touched
// until presence_ says that it is the first. The old copy and the journals are settled before
// SQLite opens a database, as it could throw the journals away.
Overhaul::Overhaul(const QString& folder, const QStringList& others)
    : folder_(installationIn(folder)), presence_(std::make_unique<Presence>(folder_)) {
    if (!presence_->isFirst())
        throw Error(tsql::TimedOut, "还有程序正在使用此服务器文件夹，请全部关闭后再试。");
    undoOverhaul(folder_);
    settleJournals(folder_);
    const auto database = [&](const QString& name) {
        return std::make_unique<SqliteServer>(folder_ + "/" + name, Connection::ReadWrite);
    };
    for (const Row row :
         database("master.db")->files().direct("select file from \"~databases\" where file<>''"))
        databases_ << row.text(0);

    const QStringList all = databases_ + others + QStringList{"master.db"};
    for (const QString& name : all) requireWritable(folder_ + "/" + name);
    const GroupMask shared;
    // Left by a copying that was broken off; it counts for nothing.
    remove(folder_ + incomplete);
    try {
        for (const QString& name : all) {
            const QString from = folder_ + "/" + name, to = folder_ + incomplete + "/" + name;
            if (!QFile::exists(from) && others.contains(name)) continue;
            // The first look takes back what a crash left half done.
            if (database(name)->files().direct("pragma quick_check(1)").text("quick_check") != "ok")
                throw Error(tsql::NotReached, "数据库文件“" + from + "”已损坏，请从备份恢复。");
            if (!QDir().mkpath(QFileInfo(to).path()))
                throw Error(tsql::NotReached,
                            "文件夹“" + folder_ + "”不能写入，没有做任何改动。请检查它的权限。");
            copy(from, to);
        }
    } catch (...) {
        remove(folder_ + incomplete);  // it may have filled the disk
        throw;
    }
    // Only now does the copy count: a crash before this leaves just a folder that the next run
    // removes.
    rename(folder_ + incomplete, folder_ + unfinished);
}

Overhaul::~Overhaul() {
    try {
        // After commit() the folder is gone and this returns at once. presence_ is still held
        // meanwhile, as members are destroyed after this body.
        undoOverhaul(folder_);
    } catch (const Error&) {
        // The copy is still there for the next one who opens the installation.
    }
}

void Overhaul::commit(const QString& copy) {
    const QString done = copy.isEmpty() ? folder_ + incomplete : copy;
    remove(done);
    // This rename is the commit. Removing the folder under its old name could stop halfway, and
    // the rest would be taken for a copy to put back.
    rename(folder_ + unfinished, done);
    if (copy.isEmpty()) remove(done);
}

void undoOverhaul(const QString& folder) {
    const QString saved = folder + unfinished;
    if (!QDir(saved).exists()) return;
    if (!QFile::exists(saved + "/master.db"))
        throw Error(tsql::NotReached, "上次升级没有完成，但无法读取其备份“" + saved + "”，不能恢复数据。");
    for (QDirIterator files(saved, QDir::Files, QDirIterator::Subdirectories); files.hasNext();) {
        // With /srv/a as the folder, /srv/a/overhaul.undo/sub/x.db goes to /srv/a/sub/x.db.
        const QString from = files.next(), to = folder + from.mid(saved.size());
        // SQLite could otherwise roll the old journal back into the restored file.
        QFile::remove(to + "-journal");  // of the state that goes
        copy(from, to);
    }
    // Until this rename a crash only means that the next run copies everything again.
    rename(folder + unfinished, folder + incomplete);
    remove(folder + incomplete);
}

}  // namespace ado
