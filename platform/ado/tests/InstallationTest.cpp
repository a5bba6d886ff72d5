/*
 * Lets programs die in the middle of their work and checks that the databases of a folder are
 * whole when somebody opens them again. SQLite's calls to the system are replaced in a child
 * program by ones that can end it before the real call, while the test looks at what is left.
 * Other tests spoil files, rights or the list of users and compare the reason that is given. An
 * overhaul must go back unless it was committed, even if its program died.
 */
#include <gtest/gtest.h>
#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>

#include <QDir>
#include <QFile>
#include <QProcess>

#include "ado/Engine.h"
#include "ado/Overhaul.h"
#include "ado/Presence.h"
#include "ado/Turn.h"
#include "ado/tests/Office.h"

using namespace ado;
using testing::Program;

namespace {

// SQLite changes files through these calls. The process ends at one of them, as if the power had failed.
int stepsLeft = 0;
double shareLeft = 1;  // of the work, as somebody who waits sees it
// With stepsLeft at 3 two calls go through and the third ends the process. A start at 0 counts
// down from -1 and so leaves the decision to the share. _exit runs no destructors, so nothing is
// rolled back or tidied up.
void step() {
    if (--stepsLeft == 0 || Turn::done() > shareLeft) _exit(9);
}
// The comma has step() run first, so the call at which the process ends changes nothing in the
// file.
ssize_t writeOrDie(int file, const void* bytes, size_t count) {
    return step(), write(file, bytes, count);
}
ssize_t pwriteOrDie(int file, const void* bytes, size_t count, off_t at) {
    return step(), pwrite(file, bytes, count, at);
}
int truncateOrDie(int file, off_t size) {
    return step(), ftruncate(file, size);
}
int unlinkOrDie(const char* path) {
    return step(), unlink(path);
}

// The calls are replaced for the whole process, so this belongs in a child program only.
void dieAtStep(int number) {
    stepsLeft = number;
    sqlite3_vfs* files = sqlite3_vfs_find(nullptr);
    const std::pair<const char*, sqlite3_syscall_ptr> calls[] = {
        {"write", sqlite3_syscall_ptr(writeOrDie)},     {"pwrite", sqlite3_syscall_ptr(pwriteOrDie)},
        {"pwrite64", sqlite3_syscall_ptr(pwriteOrDie)}, {"ftruncate", sqlite3_syscall_ptr(truncateOrDie)},
        {"unlink", sqlite3_syscall_ptr(unlinkOrDie)},
    };
    for (const auto& [name, call] : calls) files->xSetSystemCall(files, name, call);
}

class InstallationTest : public Office {
  protected:
    // An empty text means that the work went through without a refusal.
    static QString reason(const std::function<void()>& work) {
        const auto error = refusal(work);
        return error ? error->text() : "";
    }
    // Opening for writing alone empties the file, so nothing is left of the old content.
    void damage(const QString& name) {
        QFile file(folder() + "/" + name);
        ASSERT_TRUE(file.open(QFile::WriteOnly));
        file.write(QByteArray(8192, 'x'));
    }
};

// A transaction over both databases is there or not, wherever the power fails and whatever the folder is
// called afterwards.
TEST_F(InstallationTest, PowerFailsAtEveryStepOfACommit) {
    int before = 0, after = 0, left = 0;
    // Each round dies one call later on a fresh copy of the folder. The loop ends with the first
    // program that gets through its commit and exits with 0.
    for (int step = 1;; ++step) {
        const QString copy = parent.filePath(QString::number(step)), moved = copy + " moved";
        ASSERT_EQ(std::system(qPrintable("cp -r '" + folder() + "' '" + copy + "'")), 0);
        Program program([&] {
            // With this mask new files would be private to their user, which makes the check of
            // group rights below mean something.
            umask(077);
            Connection cn;
            open(cn, "Wage", copy);
            // Comes after the opening, so only the calls of the transaction are counted.
            dieAtStep(step);
            Transaction transaction(cn);
            cn.Execute("update Counter set n=1");
            cn.Execute("update Calc..Counter set n=1");
            transaction.commit();
            _exit(0);
        });
        const int code = program.ended();
        // Colleagues must be able to read what is left, so that their programs can take the commit back.
        for (const QFileInfo& file : QDir(copy).entryInfoList({"*-mj*"}, QDir::Files)) {
            ++left;
            EXPECT_TRUE(file.permissions() & QFile::ReadGroup);
        }
        // SQLite writes full paths into the journals that tie two databases together. After the
        // move these paths lead nowhere, and the commit must still be taken back or finished in
        // both.
        ASSERT_TRUE(QDir().rename(copy, moved));
        Connection cn;
        open(cn, "Wage", moved);
        const int standard = cn.value("select n from Counter").toInt();
        ASSERT_EQ(standard, cn.value("select n from Calc..Counter").toInt()) << "step " << step;
        ++(standard ? after : before);
        if (code == 0) break;
        ASSERT_EQ(code, 9);
    }
    // The deaths must have fallen on both sides of the point where the commit becomes valid, and
    // some must have left a journal for both databases. Otherwise the loop would have proved
    // little.
    EXPECT_GT(before, 5);
    EXPECT_GT(after, 1);
    EXPECT_GT(left, 2);
}

// The end of the work is its commit, which has half of the bar here.
TEST_F(InstallationTest, PowerFailsWhileALargeCommitTellsHowFarItIs) {
    Program program([&] {
        Connection cn;
        open(cn);
        cn.Execute("create table T(a varchar(4000))");
        // The commit fills the bar from 0.5 to 1, so 0.75 is passed when about half of it is done.
        shareLeft = 0.75;
        dieAtStep(0);
        const Turn turn;
        Transaction transaction(cn);
        cn.Execute("update Calc..Counter set n=1");
        // These are 24 million characters, enough for the commit to take many writes.
        cn.WriteRows("insert into T values(?)", std::vector<QVariantList>(6000, {QString(4000, 'x')}));
        asPart(0.5, 1, [&] { transaction.commit(); });
        _exit(0);
    });
    EXPECT_EQ(program.ended(), 9);
    Connection cn;
    open(cn);
    EXPECT_EQ(cn.value("select count(*) from T").toInt(), 0);
    EXPECT_EQ(cn.value("select n from Calc..Counter").toInt(), 0);
}

TEST_F(InstallationTest, OneMachineWorksInAFolderUnderOnePath) {
    Connection cn;
    open(cn);
    QFile users(folder() + "/present.lock");
    ASSERT_TRUE(users.open(QFile::ReadWrite));
    const QStringList here = QString::fromUtf8(users.readAll()).split('\n');
    // Puts other lines into the list and tries to join as a new user. The flush is needed because
    // the list is read again from the file.
    const auto others = [&](const QStringList& lines) {
        users.resize(0);
        users.seek(0);
        users.write(lines.join('\n').toUtf8());
        users.flush();
        return reason([&] { Presence{QDir(folder()).canonicalPath()}; });
    };
    EXPECT_EQ(others(here), "");
    // Another first line means another computer, and the third line is the name shown for it. With
    // the same first line and another second one, the path is what differs.
    EXPECT_TRUE(others({"x", here[1], "人事科"}).contains("另一台计算机“人事科”"));
    EXPECT_TRUE(others({here[0], "/srv/other", here[2]}).contains("/srv/other"));
    cn.Close();  // nobody is left: whoever comes is welcome
    EXPECT_EQ(others({"x", here[1], "人事科"}), "");
}

TEST_F(InstallationTest, AWorkTableGoesWithItsConnectionEvenIfTheDiskFails) {
    Connection cn, colleague;
    open(colleague);
    open(cn);
    cn.Execute("create table ##GZLock(run bit null)");
    const std::shared_ptr<Engine> engine = Engine::ofInstallation(folder());
    // Makes every write of the engine fail, so Close cannot drop the work table and has to say so.
    files(engine).direct("pragma query_only=on");
    EXPECT_NE(reason([&] { cn.Close(); }), "");
    files(engine).direct("pragma query_only=off");
    // The name must be free all the same, or a lock of this kind would stay with nobody to release
    // it.
    colleague.Execute("create table ##GZLock(run bit null)");
}

TEST_F(InstallationTest, DamagedFilesAreNamedAndWorkTablesMadeAnew) {
    // Work tables don't outlive their owners, so a spoiled file of them can be replaced without a
    // word. For calc.db the user is told its path.
    damage("tempdb.db");
    Connection cn;
    open(cn);
    cn.Execute("create table ##t(n int)");
    cn.Close();
    damage("calc.db");
    EXPECT_EQ(reason([&] { open(cn); }), "数据库文件“" + folder() + "/calc.db”已损坏，请从备份恢复。");
}

TEST_F(InstallationTest, ADamagedDatabaseIsNotOverhauled) {
    constexpr int page = 4096;
    QFile file(folder() + "/wage.db");
    // Only the last page is spoiled. The beginning of the file is still good, so it takes a look
    // at all pages to notice.
    ASSERT_TRUE(file.open(QFile::ReadWrite) && file.seek(file.size() - page));
    file.write(QByteArray(page, 'x'));
    file.close();
    EXPECT_TRUE(reason([&] { Overhaul{folder()}; }).contains("wage.db"));
    EXPECT_FALSE(QFile::exists(folder() + "/overhaul.part"));
}

TEST_F(InstallationTest, OnlyAnInstallationIsOverhauled) {
    EXPECT_EQ(reason([&] { Overhaul{parent.path()}; }), "不是服务器文件夹：" + parent.path());
    EXPECT_EQ(reason([&] { Overhaul{folder() + "/x"}; }), "找不到服务器文件夹：" + folder() + "/x");
}

TEST_F(InstallationTest, AFileThatCantBeWrittenStopsAnOverhaulBeforeItBegins) {
    ASSERT_EQ(chmod(qPrintable(folder() + "/wage.db"), 0444), 0);
    Program program([&] {
        constexpr uid_t somebody = 65534;  // the administrator of the machine writes everywhere
        if (geteuid() == 0) {
            // The files must go to the other user while this program still has the right to give
            // them away.
            if (QProcess::execute("chown", {"-R", QString::number(somebody), parent.path()}) != 0) _exit(1);
            if (seteuid(somebody) != 0) _exit(2);
        }
        // The exit code tells what happened: 9 for the expected reason, 3 for another one or none.
        _exit(reason([&] { Overhaul{folder()}; }).contains("wage.db”不能写入") ? 9 : 3);
    });
    EXPECT_EQ(program.ended(), 9);
    EXPECT_FALSE(QFile::exists(folder() + "/overhaul.undo"));
}

TEST_F(InstallationTest, AnUnfinishedOverhaulIsTakenBack) {
    // Each count opens the installation anew, which is when an unfinished overhaul has to be taken
    // back.
    const auto count = [&] {
        Connection cn;
        open(cn);
        return cn.value("select n from Counter").toInt();
    };
    const auto change = [&](int n) {
        Connection cn;
        cn.OpenFile(folder() + "/wage.db", Connection::ReadWrite);
        cn.Execute("update Counter set n=?", {n});
    };
    Program program([&] {
        umask(077);
        const Overhaul overhaul(folder());
        change(1);
        // Ends without the destructor of Overhaul, as a power failure would.
        _exit(9);
    });
    EXPECT_EQ(program.ended(), 9);
    // Without this right on the folder the programs of colleagues could not enter it to take the
    // overhaul back.
    EXPECT_TRUE(QFileInfo(folder() + "/overhaul.undo").permissions() & QFile::ExeGroup);
    EXPECT_EQ(count(), 0);
    {
        // Here the destructor runs, but without a commit, so the 2 goes back like the 1 before it.
        const Overhaul overhaul(folder());
        change(2);
    }
    EXPECT_EQ(count(), 0);
    {
        Overhaul overhaul(folder());
        change(3);
        // Makes the change stay and keeps the state from before in the given folder.
        overhaul.commit(folder() + "/before");
    }
    EXPECT_EQ(count(), 3);
    EXPECT_TRUE(QFile::exists(folder() + "/before/wage.db"));
    Connection cn;
    open(cn);
    // The connection cn is still open, and an overhaul must not begin while somebody works.
    EXPECT_NE(reason([&] { Overhaul{folder()}; }), "");
}

}  // namespace
