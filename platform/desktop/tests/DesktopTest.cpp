/*
 * Tries the desktop helpers and the file layer under them on real files, a real child process and
 * real dialogs. Paths come from the fixture's folder, where the tests put what they read back. A
 * dialog blocks its caller until it is closed, so a handler for it is registered first and the
 * call that opens it comes after. Where a Messages object lives, questions take their answers from
 * it, and their texts can be read afterwards.
 */
#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QFile>
#include <QLineEdit>
#include <QListView>
#include <QTemporaryDir>
#include <QTest>

#include "desktop/Messages.h"
#include "desktop/Programs.h"
#include "desktop/SaveFile.h"
#include "files/Files.h"
#include "files/Log.h"
#include "files/Profile.h"
#include "testing/Dialogs.h"
#include "testing/UserFolder.h"

using namespace desktop;

namespace {

// GoogleTest makes a new object of this for each test, so each has a home of its own.
class Desktop : public testing::Test {
  protected:
    QString path(const QString& name) const { return home.path() + "/" + name; }
    // ASSERT_TRUE leaves just this helper when the file can't be opened; the test that called it
    // goes on. The file closes on return, so its bytes can be read at once.
    void write(const QString& path, const QByteArray& bytes) {
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(bytes);
    }
    testing::UserFolder home;
};

TEST_F(Desktop, ProfileKeepsWhatOthersWrote) {
    write(path("suite.ini"), "[login]\r\nserver = /srv/a\r\n\r\n[Other]\r\nx=1\r\n");
    const files::Profile profile(path("suite.ini"));
    EXPECT_EQ(profile.value("Login", "SERVER"), "/srv/a");
    // A value is one text and no list: the commas, even the last one, have to come back.
    profile.setValue("Login", "Server", "甲,乙,");
    profile.setValue("Login", "UserName", "LI");
    // The first equals sign ends the key, so the second one belongs to the value.
    profile.setValue("New", "k", "v=w");
    EXPECT_EQ(profile.value("login", "server"), "甲,乙,");
    EXPECT_EQ(profile.value("Login", "UserName"), "LI");
    EXPECT_EQ(profile.value("new", "K"), "v=w");
    EXPECT_EQ(profile.value("Other", "x"), "1");
    // Null tells a missing key from one with an empty value, which the loop below checks.
    EXPECT_TRUE(profile.value("Other", "missing").isNull());
    // Blanks at the ends and a pair of outer quotes would get lost in a plain entry, so the second
    // and third value are stored in quotes of their own. The fourth doesn't begin with a quote and
    // is stored as it is.
    for (const char* value : {"", "  two  blanks ", "\"quoted\"", "a=\"b\""}) {
        profile.setValue("Other", "x", value);
        EXPECT_EQ(profile.value("Other", "x"), value);
        EXPECT_FALSE(profile.value("Other", "x").isNull());
    }
}

TEST_F(Desktop, FilesAreFoundInAnyCaseAndReadInBothCodePages) {
    QTemporaryDir programs;
    write(programs.path() + "/ROWPAD1.TXT", "\xcb\xce\xcc\xe5,9");  // 宋体 in the old code page
    EXPECT_EQ(files::readText(files::findFile(programs.path(), "Rowpad1.Txt")), "宋体,9");
    // The copy beside the programs is still there; the next lookup must prefer this one, although
    // its name is spelled in another case.
    files::writeText(files::writableFile("rowpad1.txt"), "黑体,12");
    EXPECT_EQ(files::readText(files::findFile(programs.path(), "Rowpad1.Txt")), "黑体,12");
    EXPECT_EQ(files::findFile(programs.path(), "none.txt"), "");
    EXPECT_EQ(files::oldLength("张三a"), 5);
}

TEST_F(Desktop, PasswordReachesTheProgramUnseen) {
    // The script finds the number of the pipe in its environment. It writes to a file of another
    // name and renames that, so whoever waits for the ".out" file can't read half of it.
    write(path("show.sh"),
          "#!/bin/sh\necho \"$1 $(cat <&$SUITE_PASSWORD_PIPE)\" > \"$0.tmp\"; mv \"$0.tmp\" \"$0.out\"\n");
    QFile::setPermissions(path("show.sh"), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    ASSERT_TRUE(startProgram(path("show.sh"), {"A 001"}, "ge heim;\"'"));
    ASSERT_TRUE(testing::waitFor([&] { return QFile::exists(path("show.sh.out")); }));
    EXPECT_EQ(files::readText(path("show.sh.out")), "A 001 ge heim;\"'\n");
    // The status holds the exit code in its second byte: 768 >> 8 is 3. Had startProgram made this
    // process ignore its children, system() would have no status to return.
    EXPECT_EQ(std::system("exit 3") >> 8, 3);  // other programs can still be waited for
    EXPECT_FALSE(startProgram(path("missing"), {}));
    EXPECT_FALSE(takePassword());
}

TEST_F(Desktop, SecondInstanceRaisesTheFirst) {
    Instance first({"Staffbook", "LI"});
    EXPECT_TRUE(first.isFirst());
    QStringList handed;
    first.onSecond([&](const QStringList& arguments) { handed = arguments; });
    // Two objects in one process stand for two programs. The empty argument in the middle must
    // arrive too, and not fall out on the way.
    EXPECT_FALSE(Instance({"Staffbook", "LI"}, {"A001", "", "人事局"}).isFirst());
    EXPECT_TRUE(testing::waitFor([&] { return !handed.isEmpty(); }));
    EXPECT_EQ(handed, (QStringList{"A001", "", "人事局"}));
    EXPECT_FALSE(Instance::bringToFront({"Staffbook", "WANG"}));  // who has a window of his own
    // This temporary ends with its line, so the next check rests on the first instance alone.
    EXPECT_TRUE(Instance({"Staffbook", "WANG"}).isFirst());
    EXPECT_TRUE(Instance::isRunning("Staffbook"));
    Instance::tellAll("WANG", {"end"});
    // Waiting for what must not happen takes the whole time, hence the limit of its own.
    EXPECT_FALSE(testing::waitFor([&] { return handed == QStringList("end"); }, 400));
    Instance::tellAll("LI", {"end"});
    EXPECT_TRUE(testing::waitFor([&] { return handed == QStringList("end"); }));
    // The first instance still lives under this very key, yet it can't be found from a folder that
    // doesn't exist.
    qputenv("SUITE_HOME", "/proc/none");  // where nothing can be written, nobody else can be running
    EXPECT_TRUE(Instance({"Staffbook", "LI"}).isFirst());
}

TEST_F(Desktop, MessagesAreAnsweredAndFailuresWrittenDown) {
    Messages messages;
    messages.answer({Answer::No});
    EXPECT_EQ(MsgBox(nullptr, "删除吗？", "提示", Icon::Question, Buttons::YesNo), Answer::No);
    EXPECT_EQ(messages.texts(), QStringList("删除吗？"));
    QWidget window;
    window.setWindowTitle("机构设置");
    QWidget inside(&window);
    // The inner widget has no title, so the message takes that of the window around it.
    EXPECT_FALSE(attempt(&inside, {}, [] { throw std::runtime_error("没有权限"); }));
    EXPECT_EQ(messages.shown().back().title, "机构设置");
    EXPECT_FALSE(files::tolerate("画图", [] { throw std::runtime_error("no picture"); }));
    EXPECT_TRUE(files::readText(files::userFolder() + "/" + QCoreApplication::applicationName() + ".log")
                    .contains("画图: no picture"));
}

// Enter and Esc lose nothing, and a hundred names don't make the box grow beyond the screen.
TEST_F(Desktop, AQuestionAboutManyNames) {
    // The handler runs after this lambda has returned, so it captures the key by value.
    const auto press = [](Qt::Key key) {
        testing::onDialog("", [=](QWidget& box) {
            testing::picture(box, "names");
            EXPECT_LT(box.height(), 400);
            EXPECT_EQ(box.findChild<QListView*>("names")->model()->rowCount(), 100);
            QTest::keyClick(&box, key);
        });
    };
    QStringList names;
    for (int i = 1; i <= 100; ++i) names << QString("欧阳%1").arg(i);
    for (const auto& [buttons, safe] :
         {std::pair(Buttons::YesNo, Answer::No), {Buttons::OkCancel, Answer::Cancel}})
        for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Escape}) {
            // With loses set, Enter has to give the same answer as Esc: four rounds, each with a
            // handler for one box.
            press(key);
            EXPECT_EQ(MsgBox(nullptr, {.text = "下列人员的业务将被删除，是否继续？",
                                       .title = "提示信息",
                                       .icon = Icon::Question,
                                       .buttons = buttons,
                                       .loses = true,
                                       .names = names}),
                      safe);
        }
}

TEST_F(Desktop, LongNamesAreReadToTheirEnd) {
    testing::onDialog("", [](QWidget& box) {
        testing::picture(box, "longNames");
        const auto* names = box.findChild<QListView*>("names");
        const QRect first = names->visualRect(names->model()->index(0, 0)),
                    second = names->visualRect(names->model()->index(1, 0));
        // Ninety characters wrap, so the first row is about twice as high as the second at least;
        // 10 pixels are tolerance.
        EXPECT_GT(first.height(), 2 * second.height() - 10);
        // Both rows are seen without scrolling.
        EXPECT_TRUE(names->viewport()->rect().contains(first.united(second)));
        QTest::keyClick(&box, Qt::Key_Return);
    });
    MsgBox(nullptr, {.text = "是否接收？", .title = "提示", .names = {QString(90, u'长'), "市残联"}});
}

TEST_F(Desktop, AFileToSaveHasANameAndReplacesNoneUnasked) {
    Messages messages;
    // Stands in the way of the name that is typed near the end of this test.
    write(path("2026.12花名册.xlsx"), "former");
    const auto ask = [&](const QString& typed) {
        testing::chooseFile("SaveFile", path(typed));
        return askWhereToSave(nullptr, {.name = "市局/花名册", .kinds = "工作簿 (*.xlsx);;PDF (*.pdf)"});
    };
    testing::onDialog("SaveFile", [](QWidget& dialog) {
        // The slash can't be in a file name and becomes a blank; the ending is that of the first
        // kind.
        EXPECT_EQ(dialog.findChild<QLineEdit*>("fileNameEdit")->text(), "市局 花名册.xlsx");
        dialog.close();
    });
    EXPECT_EQ(askWhereToSave(nullptr, {.name = "市局/花名册", .kinds = "工作簿 (*.xlsx);;PDF (*.pdf)"}), "");
    testing::onDialog("SaveFile", [](QWidget& dialog) {
        const QString name = dialog.findChild<QLineEdit*>("fileNameEdit")->text();
        // The name has 313 bytes in UTF-8, above the limit of 200. Its first 36 and last 28
        // characters remain with an ellipsis between them: 108 + 3 + 58 = 169 bytes.
        EXPECT_LT(name.toUtf8().size(), 250);
        EXPECT_TRUE(name.endsWith("局 20270103.gzb"));
        dialog.close();
    });
    askWhereToSave(nullptr,
                   {.name = QString(100, QChar(u'局')) + " 20270103.gzb", .kinds = "数据包 (*.gzb)"});
    EXPECT_EQ(ask("a"), path("a.xlsx"));
    // A known ending counts in any case, so no second one is added.
    EXPECT_EQ(ask("a.PDF"), path("a.PDF"));
    EXPECT_TRUE(messages.texts().isEmpty());

    // After No another name can be given.
    messages.answer({Answer::No});
    // This handler serves the first dialog and the one that ask() registers serves the second. The
    // typed name gets ".xlsx", since ".12花名册" is no known ending, and so meets the file that
    // exists.
    testing::chooseFile("SaveFile", path("2026.12花名册"));
    EXPECT_EQ(ask("b"), path("b.xlsx"));
    EXPECT_EQ(messages.texts(), QStringList("“2026.12花名册.xlsx”已经存在，要替换它吗？"));
    EXPECT_TRUE(messages.shown()[0].loses);
}

TEST_F(Desktop, MessagesFitTheirTitleAndTheScreen) {
    const QString title = "工资业务审批——接收上报单位的工资变动业务数据包";
    testing::onDialog("", [&](QWidget& box) {
        // Otherwise the title bar would cut the title off.
        EXPECT_GT(box.width(), box.fontMetrics().horizontalAdvance(title));
        testing::picture(box, "Message title");
        box.close();
    });
    MsgBox(nullptr, "完毕。", title);
    testing::onDialog("", [&](QWidget& box) {
        // Three hundred lines can't all be shown at once, but the buttons must stay on the screen.
        EXPECT_LT(box.height(), box.screen()->availableSize().height());
        testing::picture(box, "Message long");
        box.close();
    });
    MsgBox(nullptr, QString("下列人员没有保存：\n") + QString("欧阳晓明\n").repeated(300), "提示");
}

}  // namespace
