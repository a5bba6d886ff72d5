/*
 * Checks long work that runs beside the window thread while a progress dialog lets the user stop
 * it. The tests arrange first what happens to the dialog, then start the work, which blocks until
 * it is finished or start::Stopped is thrown. Whether a stop came in time shows in the database:
 * the work deletes all persons in a transaction, and their number must be the old one unless the
 * commit went through. Later tests cover waiting for another program, the share of the work that
 * is done, and background readers that give way to the window thread.
 */
#include <gtest/gtest.h>

#include <unistd.h>
#include <QLabel>
#include <QProgressBar>
#include <QPushButton>
#include <QScopeGuard>
#include <QThread>

#include "ado/Patience.h"
#include "ado/Steps.h"
#include "ado/Turn.h"
#include "files/Log.h"
#include "start/Background.h"
#include "start/dlgProgress.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/Program.h"
#include "testing/Pulse.h"

namespace {

// Takes minutes where nobody stops it.
constexpr auto endless =
    "select count(*) from sr_department a,sr_department b,sr_department c,sr_department d,sr_department e,"
    "sr_department f,sr_department g,sr_department h "
    "where a.code+b.code+c.code+d.code+e.code+f.code+g.code+h.code='x'";

// Each test gets its own installation and an open connection. The installation is declared before
// cn, so the connection is destroyed first.
struct ProgressTest : testing::Test {
    ProgressTest() { installation.open(cn); }
    int persons() { return cn.value("select count(*) from A001A001").toInt(); }
    // Has to be called before the work starts, since the caller is then blocked. The button must
    // turn grey at once, so a stop can't be asked for twice.
    void stopIt() {
        testing::onDialog("dlgProgress", [](QWidget& dialog) {
            testing::picture(dialog, "progress");
            dialog.findChild<QPushButton*>("cmdStop")->click();
            EXPECT_FALSE(dialog.findChild<QPushButton*>("cmdStop")->isEnabled());
        });
    }

    testing::Installation installation;
    ado::Connection cn;
};

TEST_F(ProgressTest, StoppedWorkLeavesEverythingAsBeforeWhileTheWindowsLive) {
    const int before = persons();
    // Wraps the given rest between a delete of all persons and the commit. If the rest is stopped,
    // the commit is never reached and the transaction must bring the persons back.
    const auto emptied = [&](const std::function<void()>& rest) {
        return [&, rest] {
            ado::Transaction transaction(cn);
            cn.Execute("delete from A001A001");
            rest();
            transaction.commit();
        };
    };
    testing::Pulse pulse;
    stopIt();  // in the middle of a statement
    EXPECT_THROW(start::withProgress("正在计算...", nullptr, emptied([&] { cn.Execute(endless); })),
                 start::Stopped);
    stopIt();  // between two steps
    start::dlgProgress progress("正在计算...");
    EXPECT_THROW(progress.run(emptied([&] {
        // No statement runs here, so the stop can come out of nothing but advance. The loop has no
        // other end.
        for (;;) progress.advance(1, 2);
    })),
                 start::Stopped);
    // The pulse measures how long the window thread stood still, in milliseconds; the work must
    // not hold it up.
    EXPECT_LE(pulse.longest(), 1000);  // also on a busy machine
    EXPECT_EQ(persons(), before);
}

TEST_F(ProgressTest, AStopIsNoFailureThatCanBeTolerated) {
    const int before = persons();
    stopIt();
    EXPECT_THROW(start::withProgress("正在计算...", nullptr,
                                     [&] {
                                         ado::Transaction transaction(cn);
                                         cn.Execute("delete from A001A001");
                                         // tolerate lets the work go on after an ordinary failure.
                                         // If it swallowed the stop as well, the commit below
                                         // would follow and the persons would be gone.
                                         files::tolerate("statistics", [&] { cn.Execute(endless); });
                                         transaction.commit();
                                     }),
                 start::Stopped);
    EXPECT_EQ(persons(), before);
}

TEST_F(ProgressTest, AStopBeforeTheCommitIsHeard) {
    const int before = persons();
    EXPECT_THROW(start::withProgress("正在保存...", nullptr,
                                     [&] {
                                         ado::Transaction transaction(cn);
                                         cn.Execute("delete from A001A001");
                                         // Asks for the stop from within the work, after the last
                                         // statement, so that commit is the only place left where
                                         // it can be noticed.
                                         ado::Turn::stop();
                                         transaction.commit();
                                     }),
                 start::Stopped);
    EXPECT_EQ(persons(), before);
}

TEST_F(ProgressTest, WhatIsCommittedCannotBeStopped) {
    // Set in one thread and read in the other, hence atomic.
    std::atomic<bool> isCommitted = false, isSeen = false;
    const auto look = [&](QWidget& dialog) {
        EXPECT_FALSE(dialog.findChild<QPushButton*>("cmdStop")->isEnabled());
        dynamic_cast<QDialog&>(dialog).reject();
        isSeen = true;
    };
    // The condition holds the look at the dialog back until the commit is through; before that the
    // button would rightly be enabled.
    testing::onDialog("dlgProgress", look, [&] { return isCommitted.load(); });
    // After the commit the work goes on with harmless statements until the dialog has been seen.
    // If the refused stop still had an effect, one of them would throw and no number would come
    // back.
    const int left = start::withProgress("正在保存...", nullptr, [&] {
        ado::Transaction transaction(cn);
        cn.Execute("delete from A001A001");
        transaction.commit();
        isCommitted = true;
        while (!isSeen) cn.Execute("select count(*) from A058A001");
        return persons();
    });
    EXPECT_EQ(left, 0);
    // A statement that fails by itself must arrive as ado::Error and not be taken for a stop.
    EXPECT_THROW(start::withProgress("", nullptr, [&] { cn.Execute("select nothing"); }), ado::Error);

    // Nor what belongs to it and still waits for its turn.
    isSeen = false;
    testing::onDialog("dlgProgress", [&](QWidget& dialog) {
        dynamic_cast<QDialog&>(dialog).reject();
        isSeen = true;
    });
    std::atomic<bool> isHeld = false;
    // Holds the turn until the dialog has been rejected, so that finishWithProgress is surely
    // still waiting when the user tries to leave.
    std::thread other([&] {
        const ado::Turn turn;
        isHeld = true;
        while (!isSeen) QThread::msleep(5);
    });
    while (!isHeld) QThread::msleep(1);
    // The persons were deleted above, so 0 is the right answer; what matters is that no Stopped is
    // thrown.
    EXPECT_EQ(start::finishWithProgress("正在刷新...", nullptr, [&] { return persons(); }), 0);
    other.join();
}

// The other one has all of a folder for itself, so even a look waits; on a server only who writes does.
TEST_F(ProgressTest, WhoWaitsForAnotherProgramSeesItAndCanStop) {
    cn.Close();
    // Through this pipe the other process tells when it has made its change. Without the sign this
    // one might be first and never have to wait.
    int isHeld[2];
    ASSERT_EQ(pipe(isHeld), 0);
    testing::Program other([&] {
        ado::Connection own;
        installation.open(own);
        ado::Transaction all(own, ado::Connection::Large);
        own.Execute("update A001A001 set A0101='别人' where ID=100");
        // Keeps the transaction open for five seconds, time enough to see the dialog, stop once
        // and wait again.
        if (write(isHeld[1], "x", 1) == 1) sleep(5);
        all.commit();
    });
    char sign;
    ASSERT_EQ(read(isHeld[0], &sign, 1), 1);

    start::showWaits();
    // The notice of waits is set for the whole process, so it is taken back even when an assertion
    // leaves the test early.
    const auto hidden = qScopeGuard([] { ado::onWait({}); });
    const auto isTold = [] {
        const QWidget* window = QApplication::activeModalWidget();
        const auto* message = window ? window->findChild<QLabel*>("lblMsg") : nullptr;
        return message && message->text().contains("正在等待");
    };
    testing::Pulse pulse;
    const auto stop = [](QWidget& dialog) { dialog.findChild<QPushButton*>("cmdStop")->click(); };
    const QString change = "update A001A001 set A0101=A0101+'！' where ID=100";
    testing::onDialog("dlgProgress", stop, isTold);
    // In a folder already the opening waits, on a server only the update does. Either is stopped
    // once; the second time the dialog is left alone, and the wait ends when the other program
    // commits.
    if (installation.isFolder()) {
        EXPECT_THROW(installation.open(cn), start::Stopped);
        testing::onDialog(
            "dlgProgress", [](QWidget&) {}, isTold);
    }
    installation.open(cn);
    if (!installation.isFolder()) {
        EXPECT_THROW(cn.Execute(change), start::Stopped);
        testing::onDialog(
            "dlgProgress", [](QWidget&) {}, isTold);
    }
    ado::Transaction transaction(cn);
    cn.Execute(change);
    transaction.commit();
    // The other's name with a single mark behind it: his change was waited for, and the stopped
    // attempt left no mark of its own.
    EXPECT_EQ(cn.value("select distinct A0101 from A001A001 where ID=100").toString(), "别人！");
    EXPECT_LE(pulse.longest(), 3000);  // of five seconds, on a busy machine
}

// Rules tell how far they are without knowing who waits for them.
TEST_F(ProgressTest, PartsOfTheWorkMoveTheBar) {
    std::atomic<int> percent = -1;
    testing::onDialog("dlgProgress", [&](QWidget& dialog) {
        { const ado::Turn::Part painted(0, 1); }  // of the window
        // The work stands at 0.6. The part above was made in the window thread and must not count
        // for it, or the work would seem to have moved on.
        EXPECT_LT(ado::Turn::done(), 0.7);
        percent = dialog.findChild<QProgressBar*>("pgMain")->value();
    });
    start::withProgress("正在计算...", nullptr, [&] {
        // The parts nest in the order of their declaration: second covers 0.5 to 1, first the
        // leading 0.4 of that, so 0.5 to 0.7. Half of first is 0.6, and the bar shows 60.
        const ado::Turn::Part second(0.5, 1), first(0, 0.4);
        first.advance(0.5);
        while (percent < 0) QThread::msleep(5);
    });
    EXPECT_EQ(percent, 60);
}

TEST_F(ProgressTest, OneLongStatementTellsHowFarItIs) {
    if (!installation.isFolder()) GTEST_SKIP() << "a server doesn't tell it";
    cn.Execute("select top 5000 a.ID into ##numbers from A001A001 a,A001A001 b,A001A001 c");
    start::Job job([&] {
        const ado::Turn::Part all(0, 1, ado::Turn::Part::OneStatement);
        cn.Execute(
            "select count(*) from ##numbers a where ID in (select sum(b.ID) from ##numbers b,##numbers c)");
    });
    // Begins with 0 so that back() has a value; after that only rising values are added.
    std::vector<double> told{0};
    while (!job.isDone(1))
        if (const double done = ado::Turn::done(); done > told.back()) told.push_back(done);
    job.end();
    // At least three different values from the middle are needed; a jump from nothing to finished
    // wouldn't do.
    EXPECT_GT(std::ranges::count_if(told, [](double done) { return done > 0.2 && done < 0.8; }), 2);
}

TEST_F(ProgressTest, ALoopWithoutStatementsCanBeStopped) {
    stopIt();
    const auto endlessly = [] {
        // The loop has no condition, so it can end only by what next() throws.
        for (ado::Steps steps(1'000'000'000);;) steps.next();
    };
    EXPECT_THROW(start::withProgress("正在导出...", nullptr, endlessly), start::Stopped);
}

TEST_F(ProgressTest, ReadingInTheBackgroundGivesWay) {
    start::Background reader;
    // -1 means no answer yet, 0 that the reader gave way, 1 that he came to the end.
    int done = -1;
    const auto then = [&](bool isDone) { done = isDone; };
    std::atomic<bool> isBegun = false;
    reader.run(
        [&] {
            isBegun = true;
            cn.Execute(endless);
        },
        then);
    // Having begun isn't enough: the statement must also have reached the point where it can be
    // stopped.
    ASSERT_TRUE(testing::waitFor([&] { return isBegun && ado::Turn::canStop(); }));
    ado::Turn::settle();  // says nothing about the reader
    EXPECT_TRUE(ado::Turn::canStop());
    // This call from the window thread needs the turn and gets it because the reader is stopped,
    // which his answer 0 then confirms.
    EXPECT_GT(persons(), 0);
    EXPECT_TRUE(testing::waitFor([&] { return done == 0; }));
    reader.run([&] { persons(); }, then);
    EXPECT_TRUE(testing::waitFor([&] { return done == 1; }));
    // Another reader waits for it, also one who has read before.
    start::Background other;
    // Both orders are tried, so each reader is once the one who reads and once the one who waits.
    // The first must come to his end, not give way; his statement joins four tables instead of
    // eight so that he can.
    for (const auto& [first, second] : {std::pair(&reader, &other), std::pair(&other, &reader)}) {
        bool isOtherDone = false;
        done = -1;
        isBegun = false;
        first->run(
            [&] {
                isBegun = true;
                cn.Execute(
                    "select count(*) from sr_department a,sr_department b,sr_department c,sr_department d "
                    "where a.code+b.code+c.code+d.code='x'");
            },
            then);
        ASSERT_TRUE(testing::waitFor([&] { return bool(isBegun); }));
        second->run([&] { persons(); }, [&](bool isDone) { isOtherDone = isDone; });
        EXPECT_TRUE(testing::waitFor([&] { return done == 1 && isOtherDone; }));
    }
    // He gives way as well when both wait for a third, and he is the next.
    std::atomic<bool> isHeld = false;
    std::thread work([&] {
        const ado::Turn turn;
        isHeld = true;
        QThread::msleep(100);
    });
    ASSERT_TRUE(testing::waitFor([&] { return bool(isHeld); }));
    reader.run([&] { cn.Execute(endless); }, then);
    // Gives the reader time to queue up behind the thread that holds the turn for 100 ms. If he
    // kept his place before persons(), the endless statement would run first.
    QThread::msleep(30);
    EXPECT_GT(persons(), 0);
    work.join();
    // Also between portions of what was found already.
    done = -1;
    isBegun = false;
    reader.run(
        [&] {
            cn.ReadRows("select top 100000 a.ID from A001A001 a,A001A001 b,A001A001 c,A001A001 d", {},
                        [&](const ado::Recordset&) {
                            isBegun = true;
                            // Slows the portions down, so that persons() falls between two of them
                            // and not behind the last.
                            QThread::msleep(10);
                        });
        },
        then);
    ASSERT_TRUE(testing::waitFor([&] { return bool(isBegun); }));
    EXPECT_GT(persons(), 0);
    EXPECT_TRUE(testing::waitFor([&] { return done == 0; }));
    // Still runs when the test ends. The reader is destroyed before the fixture's connection, and
    // the test can end in reasonable time only if he stops the statement then.
    reader.run([&] { cn.Execute(endless); }, then);
}

}  // namespace
