// Through the real windows, as an officer goes: keyboard in the card, buttons between the pages.
#include "intake/Wizard.h"

#include <gtest/gtest.h>

#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QTableView>
#include <QTableWidget>
#include <QTest>
#include <QWheelEvent>

#include "cards/Keyform.h"
#include "cards/clsViewParameters.h"
#include "common/CurrentRows.h"
#include "common/Procedures.h"
#include "common/Tables.h"
#include "desktop/Messages.h"
#include "grid/Rowpad.h"
#include "pickstaff/PersonList.h"
#include "start/SuiteConfig.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/UserFolder.h"

using desktop::Answer;
using intake::Session;

namespace {

// Drives the wizard against an installed sample database. open() builds session and window, the
// helpers act on what is visible, and the tests compare two stores: cn reads the standard
// database, session->MainCn the entries that aren't saved yet.
struct WizardTest : testing::Test {
    WizardTest() {
        common::registerProcedures();
        // With the day fixed at 9 March 2010 the expected number of wage records and their amounts
        // don't move with the calendar.
        ado::setServerTime(QDateTime(QDate(2010, 3, 9), QTime(8, 0)));
        start::SuiteConfig::setAppPath(TEST_FOLDER "/../../payreform/beside");
        installation.open(cn);
    }
    // The window was built on *session, so it goes first. The server time isn't a member and would
    // outlast the fixture, hence it is taken back here.
    ~WizardTest() override {
        wizard.reset();
        ado::setServerTime({});
    }
    // May be called several times in a test: the old window is gone before its session is
    // replaced. An empty category leaves the choice of all kinds open; more holds the further
    // arguments of a caller. The ASSERT inside ends only this helper, not the test that calls it.
    void open(const QString& category, const QStringList& more = {}, const char* user = "LI") {
        wizard.reset();
        session = std::make_unique<Session>();
        start::Work work{
            {installation.server(), "Wage", user, installation.password()}, category, {}, {}, more};
        ASSERT_EQ(session->open(start::suiteProgram("Intake"), work), 0);
        wizard = std::make_unique<intake::Wizard>(*session);
        wizard->load();
        wizard->show();
        QApplication::processEvents();
    }
    // Pages share object names such as Rowpad1, so the first visible match counts. Throwing makes
    // the test fail with the name that was sought instead of crashing on a null pointer. It serves
    // for a QAction too, which also has isVisible().
    template <class Widget = QWidget>
    Widget* find(const QString& name) {
        for (auto* found : wizard->findChildren<Widget*>(name))
            if (found->isVisible()) return found;
        throw std::runtime_error("not on the screen: " + name.toStdString());
    }
    std::string page() { return wizard->windowTitle().toStdString(); }
    void press(const char* button) { QTest::mouseClick(find(button), Qt::LeftButton); }
    // Presses without looking at the page in between. Where a page refuses to be left, the
    // remaining presses go to that same page, so callers check page() or the messages afterwards.
    void next(int times = 1) {
        while (times-- > 0) press("cmdNext");
    }
    // Types into the card as an officer would. Focus that comes by Tab selects the text of a
    // QLineEdit, so typing replaces it: 13 typed over 21 gives 13 and not 2113. Fields are entered
    // in the given order, and an unknown one ends the filling at that point.
    void fill(const QList<std::pair<QString, QString>>& fields) {
        auto* card = find<cards::Keyform>("HandInputData1");
        testing::activate(*wizard);
        for (const auto& [field, text] : fields) {
            auto* box = card->findChild<QLineEdit*>(field);
            ASSERT_TRUE(box) << field.toStdString();
            box->setFocus(Qt::TabFocusReason);
            testing::type(text);
        }
    }
    // Pending events are handled first, so that the picture shows the page as it is after the last
    // step.
    void look(const char* name) {
        QApplication::processEvents();
        testing::picture(*wizard, QString("Intake-") + name);
    }
    // The text goes behind "from" as it is, so it can carry a where clause after the table.
    int count(const QString& from) { return cn.value("select count(*) from " + from).toInt(); }

    testing::UserFolder home;
    testing::Installation installation;
    ado::Connection cn;
    // Declared before wizard and therefore destroyed after it, as the window works on this
    // session.
    std::unique_ptr<Session> session;
    std::unique_ptr<intake::Wizard> wizard;
    desktop::Messages messages;
};

// Each kind, with the pages that it has, up to the last wage record of March 2010: the result of the reform
// for 17 years of work, then two steps (government bodies) or four scales.
TEST_F(WizardTest, NewcomersOfEachKindFromCardToFiledWage) {
    // One row of the table below: fields are typed into the card, wage is an SQL expression over
    // the filed wage record, and result is the text that it must give. For E5806 22 and E5804 06
    // that is "22 06".
    struct Newcomer {
        const char *category, *kind;
        QList<std::pair<QString, QString>> fields;
        const char *wage, *result;
    };
    // Shared by OptJGjzgb and OptSYjzgb; each adds its own C0125, 11 or 21.
    const QList<std::pair<QString, QString>> army{
        {"C0300", "09"}, {"C0409", "1999-03-01"}, {"C0400", "10"}, {"C0410", "1994-03-01"}};
    const std::vector<Newcomer> newcomers{
        {"A001",
         "OptJggwy",
         {{"C0125", "11"}, {"C0117", "210"}, {"G0132", "2000-05-01"}, {"G0107", "10"}, {"G0142", "4"}},
         "E5806+' '+E5804",
         "22 06"},
        {"A001", "OptJGjzgb", army + QList<std::pair<QString, QString>>{{"C0125", "11"}}, "E5806+' '+E5804",
         "17 06"},
        {"A021", "OptJgjsgr", {{"C0125", "13"}, {"G0114", "0203"}, {"G0115", "2000-05-01"}}, "E5808", "08"},
        {"A021", "OptJgptgr", {{"C0125", "14"}, {"G0114", "0205"}, {"G0115", "2000-05-01"}}, "E5808", "08"},
        {"A002",
         "OptSyxzgl",
         {{"C0125", "21"}, {"C0146", "0307"}, {"C0150", "2000-05-01"}},
         "C5806+' '+I5808",
         "108 20"},
        {"A002",
         "OptSyZyjs",
         {{"C0125", "22"}, {"C0147", "0102"}, {"C0151", "2000-05-01"}},
         "C5806+' '+I5808",
         "210 22"},
        {"A002",
         "OptSyjsgr",
         {{"C0125", "23"}, {"C0149", "0203"}, {"C0152", "2000-05-01"}},
         "C5806+' '+I5808",
         "304 18"},
        {"A002",
         "OptSyptgr",
         {{"C0125", "24"}, {"C0149", "0205"}, {"C0152", "2000-05-01"}},
         "C5806+' '+I5808",
         "306 16"},
        {"A002", "OptSYjzgb", army + QList<std::pair<QString, QString>>{{"C0125", "21"}}, "C5806+' '+I5808",
         "106 25"},
        {"A002",
         "Optydy",
         {{"C0125", "51"}, {"A8100", "18"}, {"A3105", "110"}, {"A3104", "102"}},
         "I5817",
         "17"},
    };
    for (const Newcomer& newcomer : newcomers) {
        open(newcomer.category);
        find<QRadioButton>(newcomer.kind)->setChecked(true);
        next();
        // The kind's own name serves as the person's name, so that the queries below can find him
        // by A0101.
        fill({{"A0101", newcomer.kind}, {"A0141", "1990-08-01"}, {"G0144", "04"}});
        fill(newcomer.fields);
        look((std::string(newcomer.kind) + "-card").c_str());
        // Optydy has one page fewer between the card and the result than the others.
        next(QString(newcomer.kind) == "Optydy" ? 5 : 6);
        look((std::string(newcomer.kind) + "-result").c_str());
        ASSERT_EQ(page(), "调入结果") << newcomer.kind << messages.texts().join(';').toStdString();
        // Finds the person's key through his card, so the same clause fits each table with an
        // A0100 column. Until the save it finds nobody in the standard database, which is what the
        // first count of 0 checks.
        const QString own = " where A0100 in (select A0100 from A001" + QString(newcomer.category) +
                            " where A0101='" + newcomer.kind + "')",
                      waiting = "GZ_A058" + QString(newcomer.category);
        EXPECT_EQ(count("A001" + QString(newcomer.category) + own), 0);
        messages.clear();
        testing::activate(*wizard);
        QTest::keyClick(wizard.get(), Qt::Key_S, Qt::ControlModifier);
        ASSERT_EQ(messages.shown().size(), 1u);
        EXPECT_TRUE(messages.texts()[0].startsWith("保存成功!"));
        // The save files the wages in the GZ_ table. Several records may be there; the one whose
        // Status begins with 1 is compared.
        EXPECT_EQ(cn.value("select " + QString(newcomer.wage) + " from " + waiting + own +
                           " and left(Status,1)='1'")
                      .toString()
                      .toStdString(),
                  newcomer.result)
            << newcomer.kind;
        const newcomers::Kind& kind = session->person().kind();
        // An athlete has no set of posts to look at here, so A004 merely gets checked twice for
        // him.
        for (const QString& set : {QString("A004"), QString(kind.isAthlete() ? "A004" : kind.posts)})
            EXPECT_EQ(count(set + newcomer.category + own), 1) << set.toStdString() << newcomer.kind;
        QString form;
        // The handler has to be in place before Ctrl+P is sent, since it closes the dialog that
        // the key opens.
        testing::onDialog("frmRegistry", [&](QWidget& dialog) {
            form = dialog.findChild<QComboBox*>("cboRegistry")->currentText();
            testing::picture(dialog, QString("Intake-") + newcomer.kind + "-form");
            QTest::keyClick(&dialog, Qt::Key_Escape);
        });
        testing::activate(*wizard);
        QTest::keyClick(wizard.get(), Qt::Key_P, Qt::ControlModifier);
        EXPECT_EQ(form.startsWith("运动员"), QString(newcomer.kind) == "Optydy") << form.toStdString();
        messages.clear();
        // Focus is put on the grid first, so that finding it in A0101 afterwards shows that the
        // wizard moved it. On the last page cmdNext leads to an empty card for the next person.
        find<grid::Rowpad>("Rowpad1")->setFocus();
        find<QPushButton>("cmdNext")->click();
        EXPECT_EQ(find<QLineEdit>("A0101")->text(), "");
        EXPECT_EQ(wizard->focusWidget(), find("A0101"));
    }
}

// Back on his card the officer sees what he typed; what depends on it follows, and nothing of it reaches the
// standard database before the save. The questions name him.
TEST_F(WizardTest, AnExistingTeacherBackAndForth) {
    open("A002", {}, "WANG");
    // The sample goes on after this test's day.
    ado::Connection& standard = session->StandardCn;
    // The deletion can take the current record of a person along, so the marks of current records
    // are set anew for everybody before the wizard reads them.
    standard.Execute("delete from A030A002 where C3002>?", {ado::serverTime()});
    common::repairCurrentRows(standard, "A030A002", "select B0110+A0100 from A001A002");
    find<QRadioButton>("OptSyZyjs")->setChecked(true);
    next();
    const QString name = "贾春生";
    // Looks for the name in every cell of the list, because the test doesn't depend on the column.
    // Return takes the person; if the dialog is still open after that, Escape closes it, so that a
    // failed choice ends in a failed expectation and not in a test that hangs.
    const auto choose = [&] {
        testing::onDialog("frmPickstaff", [&](QWidget& dialog) {
            auto* list = dialog.findChild<pickstaff::PersonList*>();
            const QAbstractItemModel& model = *list->model();
            for (int row = 0; row < model.rowCount(); ++row)
                for (int column = 0; column < model.columnCount(); ++column)
                    if (model.index(row, column).data().toString() == name)
                        list->setCurrentIndex(model.index(row, column));
            testing::picture(dialog, "Intake-choose");
            QTest::keyClick(&dialog, Qt::Key_Return);
            if (dialog.isVisible()) QTest::keyClick(&dialog, Qt::Key_Escape);
        });
        press("cmdSelPerson");
    };
    choose();
    EXPECT_EQ(messages.texts(), QStringList("是否选择该人员？\n\n贾春生（1970年3月26日出生）"));
    EXPECT_TRUE(wizard->findChild<QLabel*>("who")->text().startsWith(name));
    // Going back to the kinds and on again with the same one is no change: frmTransfer::next()
    // returns at once and the chosen person stays.
    press("cmdPrevious");
    next();
    EXPECT_EQ(find<QLineEdit>("A0101")->text(), name);
    look("teacher");
    messages.clear();
    next(6);
    EXPECT_EQ(messages.texts(), QStringList("工资套改完成"));
    ASSERT_EQ(page(), "调入结果");
    auto* grid = find<grid::Rowpad>("Rowpad1");
    EXPECT_EQ(grid->RecordCount(), 6);
    messages.clear();
    // What is corrected in the result stays as long as nothing before it changes.
    session->MainCn.Execute("update A058A002 set C5865=200 where left(Status,1)='1'");
    press("cmdPrevious");
    next();
    EXPECT_EQ(session->MainCn.value("select count(*) from A058A002 where C5865=200").toInt(), 1);
    EXPECT_EQ(messages.texts(), QStringList());

    for (int i = 0; i < 6; ++i) press("cmdPrevious");
    ASSERT_EQ(page(), "录入基础信息");
    EXPECT_EQ(find<QLineEdit>("A0101")->text(), name);
    // Nothing on the card was changed, so the officer may decline a new computation and still goes
    // on. That the step was taken shows in the next cmdPrevious, which leads back to the card that
    // fill() needs.
    messages.answer({Answer::Cancel});
    next();
    EXPECT_EQ(messages.texts(), QStringList("是否重新套改？"));
    press("cmdPrevious");
    messages.clear();
    fill({{"C9539", "100"}});
    // Now the card differs from what the wages were computed from. Cancel keeps him on the card;
    // the second try takes Ok for the warning and Ok for the notice that follows. mid(1) leaves
    // out the warning that was cancelled.
    messages.answer({Answer::Cancel, Answer::Ok, Answer::Ok});
    next();
    EXPECT_EQ(page(), "录入基础信息");
    next();
    EXPECT_EQ(messages.texts().mid(1),
              QStringList({"录入的信息有变化，工资要重新计算，在调入结果中手工修改的内容会丢失。是否继续？",
                           "工资套改完成"}));
    next(5);
    // The five pages up to the result add no message, so the wages were computed once and not
    // again on the way.
    EXPECT_EQ(messages.shown().size(), 3u);
    messages.clear();
    const QString own = " where A0100=(select A0100 from A001A002 where A0101='贾春生')";
    // Counted before the save, because the question names this number and because the save must
    // leave these records as they are.
    const int former = count("A058A002" + own);
    // The first Ctrl+S is cancelled at the question, the second one saves and brings a third
    // message. The new records wait in GZ_A058A002, while A058A002 keeps its former count.
    messages.answer({Answer::Cancel, Answer::Ok});
    for (int i = 0; i < 2; ++i) {
        testing::activate(*wizard);
        QTest::keyClick(wizard.get(), Qt::Key_S, Qt::ControlModifier);
    }
    const QString question =
        QString("“贾春生”原有的 %1 条工资记录在审批通过以后将由新的工资变动代替。是否保存？").arg(former);
    EXPECT_EQ(messages.texts().mid(0, 2), QStringList({question, question}));
    EXPECT_EQ(messages.shown().size(), 3u);
    EXPECT_EQ(count("A058A002" + own), former);
    EXPECT_EQ(count("GZ_A058A002" + own), 6);
    EXPECT_EQ(count("GZ_A058A002" + own + " and I5807=1023 and left(Status,1)='1'"), 1);
    messages.clear();
    messages.answer({Answer::Cancel});
    // On the result page closing asks even after a save, and Cancel leaves the window open.
    EXPECT_FALSE(wizard->close());
    EXPECT_EQ(messages.texts(), QStringList("确定要退出？"));
    // Saved is saved, wherever he leaves.
    for (int i = 0; i < 6; ++i) press("cmdPrevious");
    messages.clear();
    EXPECT_TRUE(wizard->close());
    EXPECT_EQ(messages.texts(), QStringList());
}

TEST_F(WizardTest, WhatIsWrongKeepsTheOfficerOnHisPage) {
    open("A021");
    // The session is for A021, so kinds of other categories can't be picked and the first enabled
    // one is already chosen. That is why next() works without a click.
    EXPECT_FALSE(find("OptJggwy")->isEnabled());
    next();
    // The checks come one at a time. C0125 21 doesn't fit the kind; with 13 in its place G0114 is
    // missing, and with that filled G0115. Each time one message appears and the card stays.
    fill({{"A0101", "新工人"}, {"A0141", "1990-08-01"}, {"C0125", "21"}});
    next();
    EXPECT_EQ(messages.texts(),
              QStringList("人员类别不正确，请检查！\n\n机关技术工人应选择“机关技术工人”。"));
    messages.clear();
    fill({{"C0125", "13"}});
    next();
    EXPECT_EQ(messages.texts(), QStringList("请填写“现技术等级”"));
    messages.clear();
    fill({{"G0114", "0203"}});
    next();
    EXPECT_EQ(messages.texts(), QStringList("请填写“技术等级时间”，套改的结果由任职年限决定"));
    EXPECT_EQ(page(), "录入基础信息");
    // He may stay, keep the entries, or drop them.
    messages.clear();
    // Cancel stops the closing and stores nothing. No means that the entries aren't deleted: the
    // window closes and the card is found in the standard database.
    messages.answer({Answer::Cancel, Answer::No});
    EXPECT_FALSE(wizard->close());
    EXPECT_EQ(count("A001A021 where A0101='新工人'"), 0);
    EXPECT_TRUE(wizard->close());
    EXPECT_EQ(count("A001A021 where A0101='新工人'"), 1);
    EXPECT_EQ(messages.shown().size(), 2u);
    EXPECT_TRUE(messages.texts()[0].startsWith("是否要删除临时信息?"));
}

// Whoever looks for him with 选择人员, as he is told to, or leaves, doesn't store him a second time by Enter.
TEST_F(WizardTest, WhoIsHereAlreadyIsNotKeptBesideHimself) {
    open("A001");
    next();
    // Name and C0139 are those of somebody in the database, which is what makes the newcomer look
    // like her.
    fill({{"A0101", "李梅"},
          {"A0141", "1990-08-01"},
          {"C0125", "11"},
          {"C0139", cn.value("select C0139 from A001A001 where A0101='李梅'").toString()}});
    // Used up in this order: next() takes Cancel and stays; the first close() takes No, to keep
    // the entries, and then Cancel at the warning that she may be there already, so the window
    // stays open; the second close() takes Yes and drops the entries.
    messages.answer({Answer::Cancel, Answer::No, Answer::Cancel, Answer::Yes});
    next();
    EXPECT_EQ(page(), "录入基础信息");
    EXPECT_FALSE(wizard->close());
    ASSERT_EQ(messages.shown().size(), 3u);
    EXPECT_TRUE(messages.texts()[2].contains("可能已经录入：李梅")) << messages.texts()[2].toStdString();
    EXPECT_TRUE(wizard->close());
    EXPECT_EQ(count("A001A001 where A0101='李梅'"), 1);
}

// Cadres of institutions are managers or professional staff, and each finds his boxes on the card. The one
// that is corrected last counts.
TEST_F(WizardTest, AProfessionalCadreHasHisBoxes) {
    open("A002");
    find<QRadioButton>("OptSYjzgb")->setChecked(true);
    next();
    // C0147 is filled without its date C0151, and so the card can't be left until the next fill()
    // brings the date.
    fill({{"A0101", "新教师"}, {"A0141", "1990-08-01"}, {"C0125", "22"}, {"C0147", "0103"}});
    next();
    EXPECT_EQ(messages.texts(), QStringList("请填写“专技任职时间”，套改的结果由任职年限决定"));
    fill({{"C0151", "2000-05-01"}});
    next();
    press("cmdPrevious");
    // The value is corrected after the card had already been passed once with 0103. C0170 in the
    // working data must follow to 0102 and not keep what it got the first time.
    fill({{"C0147", "0102"}});
    next();
    EXPECT_EQ(session->MainCn.value("select C0170 from A001A002"), "0102");
}

// Nothing typed is lost without a question, also before the first step.
TEST_F(WizardTest, ACardThatIsLeftIsStoredWhenTheOfficerSaysSo) {
    open("A001");
    next();
    fill({{"A0101", "新同志"}, {"A0141", "1990-08-01"}, {"C0125", "11"}});
    // Cancel keeps the window open and Yes stores the card, so the same question comes twice and
    // one record results, although the officer never pressed Next on the card.
    messages.answer({Answer::Cancel, Answer::Yes});
    EXPECT_FALSE(wizard->close());
    EXPECT_TRUE(wizard->close());
    EXPECT_EQ(messages.texts(), QStringList({"是否存盘", "是否存盘"}));
    EXPECT_EQ(count("A001A001 where A0101='新同志'"), 1);
}

// The officer chose somebody by mistake, and typed the newcomer over her.
TEST_F(WizardTest, SomebodyElseGetsACardOfHisOwn) {
    open("A001");
    next();
    const common::PersonKey chosen{"0101",
                                   cn.value("select A0100 from A001A001 where A0101='周秀英'").toString()};
    // Takes the person without the dialog. The card is left and entered again, so that it shows
    // her before it is typed over.
    session->person().take(chosen);
    press("cmdPrevious");
    next();
    fill({{"A0101", "新同志"}, {"A0111", "1990-01-01"}, {"A0141", "2008-08-01"}});
    // No gives the newcomer a card of his own. What was typed stays, as A0141 shows, but C0117 is
    // empty, because values of the person chosen before mustn't pass to him.
    messages.answer({Answer::No});
    next();
    ASSERT_EQ(messages.texts().size(), 1);
    EXPECT_TRUE(messages.texts()[0].startsWith("“周秀英”的信息改成了“新同志”的。"));
    EXPECT_EQ(page(), "录入基础信息");
    const auto* card = find<cards::Keyform>("HandInputData1");
    EXPECT_EQ(card->GetFieldValue("A0141"), "2008-08-01");
    EXPECT_EQ(card->findChild<QLineEdit*>("C0117")->text(), "");
    fill({{"C0125", "11"}, {"G0144", "04"}});
    next();
    EXPECT_EQ(page(), "工作简历信息");
    // No keeps the entries on closing. Both names are counted, so the newcomer was added and the
    // other person's record wasn't renamed.
    messages.answer({Answer::No});
    EXPECT_TRUE(wizard->close());
    EXPECT_EQ(count("A001A001 where A0101 in ('周秀英','新同志')"), 2);
}

TEST_F(WizardTest, ADoubleClickPassesOnePage) {
    open("A001");
    // Looked up once and used for all clicks, as the mouse stays in its place while the page
    // changes. A further step from the empty card would have brought a message.
    auto* button = find("cmdNext");
    QTest::mouseClick(button, Qt::LeftButton);
    QTest::mouseDClick(button, Qt::LeftButton);
    QTest::mouseRelease(button, Qt::LeftButton);
    EXPECT_EQ(page(), "录入基础信息");
    EXPECT_EQ(messages.texts(), QStringList());  // the empty card couldn't be left
}

// The kind of staff was wrong: the card goes along before it is filled.
TEST_F(WizardTest, WhoGoesBackKeepsAHalfFilledCard) {
    open("A001");
    // Return on a kind goes on to the card, just as cmdNext does.
    QTest::keyClick(find("OptJggwy"), Qt::Key_Return);
    fill({{"A0141", "1990-08-01"}, {"A0101", "新同志"}});
    press("cmdPrevious");
    find<QRadioButton>("OptJGjzgb")->setChecked(true);
    // This is the No of frmTransfer::change(): both kinds belong to A001, so the card is kept and
    // only its kind changes. C0125 was not filled and isn't derived from the kind, hence the
    // message at the end.
    messages.answer({Answer::No});
    next();
    EXPECT_EQ(page(), "录入基础信息");
    EXPECT_EQ(find<cards::Keyform>("HandInputData1")->GetFieldValue("A0141"), "1990-08-01");
    ASSERT_EQ(messages.texts().size(), 1);
    EXPECT_TRUE(messages.texts()[0].contains("保留录入的信息"));
    next();
    EXPECT_EQ(messages.texts().last(), "人员类别不能为空值！");
}

// The officer's view of cards holds here too, but no box is missing that his wage needs. Ctrl+S tells that
// the office doesn't know the newcomer yet.
TEST_F(WizardTest, ACardFollowsTheOfficersView) {
    // The view and the setting that names it have to be stored before open(), so that they are
    // there when the session and its card are built.
    cards::clsViewParameters view(cn, "LI");
    view.AddNewViewItem("简表", cards::clsViewParameters::Private, "");
    view.LoadParameters("简表", "A001A001");
    view.setShownFields("A001A001", {"C0125", "A0101", "A0141"});
    view.SaveParameters(cards::clsViewParameters::Fields);
    start::SuiteConfig().WriteIni("InputData", "FUNC_WORK", "简表");
    open("A001");
    next();
    QStringList boxes;
    for (const QLineEdit* box : find<cards::Keyform>("HandInputData1")->findChildren<QLineEdit*>())
        boxes << box->objectName();
    // Children are listed in the order in which they were added. B0110 leads, the view's fields
    // follow in the view's order, and then come the boxes that the view lacks, C0117 among them.
    EXPECT_EQ(boxes.mid(0, 5), QStringList({"B0110", "C0125", "A0101", "A0141", "A0107"}));
    EXPECT_TRUE(boxes.contains("C0117"));
    fill({{"A0101", "新同志"}, {"A0141", "1990-08-01"}, {"C0125", "11"}});
    // On the card Ctrl+S reaches the working data only: one record in MainCn, none in the standard
    // database.
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_S, Qt::ControlModifier);
    EXPECT_EQ(messages.texts(), QStringList("录入的内容已记下。在“调入结果”中保存以后，才写入信息库。"));
    EXPECT_EQ(count("A001A001 where A0101='新同志'"), 0);
    EXPECT_EQ(session->MainCn.value("select count(*) from A001A001 where A0101='新同志'").toInt(), 1);
}

// A wrong kind of staff can be corrected without typing the card again.
TEST_F(WizardTest, AnotherKindKeepsWhoIsOnTheCard) {
    open("A002");
    find<QRadioButton>("OptSyxzgl")->setChecked(true);
    next();
    fill({{"A0101", "新教师"},
          {"A0141", "1990-08-01"},
          {"G0144", "04"},
          {"C0125", "21"},
          {"C0146", "0307"},
          {"C0150", "2000-05-01"}});
    next();
    for (int i = 0; i < 2; ++i) press("cmdPrevious");
    messages.clear();
    find<QRadioButton>("OptSyZyjs")->setChecked(true);
    // Cancel leaves the officer on the page of the kinds, No keeps the entries and goes on. Both
    // kinds are of A002, so the question comes from frmTransfer::change() and not from leaving the
    // person.
    messages.answer({Answer::Cancel, Answer::No});
    next();
    EXPECT_EQ(page(), "调动（转岗）工资管理");
    next();
    EXPECT_TRUE(messages.texts()[1].startsWith("是否要删除临时信息?")) << messages.texts()[1].toStdString();
    EXPECT_EQ(find<QLineEdit>("A0101")->text(), "新教师");
    // The fields of the former kind are still filled. The new C0125 with C0147 and C0151 must
    // decide the wage: 210 instead of the 108 that C0146 0307 stands for in the table above.
    fill({{"C0125", "22"}, {"C0147", "0102"}, {"C0151", "2000-05-01"}});
    next(6);
    ASSERT_EQ(page(), "调入结果");
    EXPECT_EQ(session->MainCn.value("select C5806+' '+I5808 from A058A002 where left(Status,1)='1'"),
              "210 22");

    testing::activate(*wizard);
    QTest::keyClick(wizard.get(), Qt::Key_S, Qt::ControlModifier);
    // Six pages back to the card and one more to the kinds. After the save hasEntries() has to be
    // false, so that the other kind is taken without a question and closing asks nothing either.
    for (int i = 0; i < 7; ++i) press("cmdPrevious");
    messages.clear();
    find<QRadioButton>("OptSyxzgl")->setChecked(true);
    next();
    EXPECT_EQ(find<QLineEdit>("A0101")->text(), "新教师");
    EXPECT_TRUE(wizard->close());
    EXPECT_EQ(messages.texts(), QStringList());
}

// F4 lets him correct an amount; total and increase follow, and are saved so.
TEST_F(WizardTest, ACorrectedAmountTakesItsTotalsAlong) {
    open("A002");
    find<QRadioButton>("OptSyZyjs")->setChecked(true);
    next();
    fill({{"A0101", "新教师"},
          {"A0141", "1990-08-01"},
          {"G0144", "04"},
          {"C0125", "22"},
          {"C0147", "0102"},
          {"C0151", "2000-05-01"}});
    next(6);
    ASSERT_EQ(page(), "调入结果");
    testing::activate(*wizard);
    // Until F4 the grid isn't open for corrections, so the key comes before the cell is chosen.
    QTest::keyClick(wizard.get(), Qt::Key_F4);
    auto* grid = find<grid::Rowpad>("Rowpad1");
    auto* table = grid->findChild<QTableView*>();
    table->setFocus();
    table->setCurrentIndex(table->model()->index(table->model()->rowCount() - 1, 0));
    const auto key = [](int key) { QTest::keyClick(QApplication::focusWidget(), Qt::Key(key)); };
    // Moves to the column by keyboard. The limit of 60 steps ends the loop if the column doesn't
    // exist or can't be reached.
    for (int i = 0; i < 60 && grid->ColFieldName() != "I5807"; ++i) key(Qt::Key_Right);
    for (const int digit : {Qt::Key_7, Qt::Key_0, Qt::Key_0, Qt::Key_Return}) key(digit);
    look("corrected");
    // Four checks in one text: I5807 is the typed 700, C5804 less I5809 is 700 again, so the total
    // took the correction along, C5877 doesn't differ from C5804, and E5881 is 48.
    EXPECT_EQ(session->MainCn
                  .value("select cast(I5807 as varchar(10))+' '+cast(C5804-I5809 as varchar(10))+' '+"
                         "cast(C5877-C5804 as varchar(10))+' '+cast(E5881 as varchar(10)) from A058A002 "
                         "where left(Status,1)='1'")
                  .toString()
                  .toStdString(),
              "700 700 0 48");
}

// Started by hand, the business follows from the kind of staff.
TEST_F(WizardTest, WithoutACallerEveryKindCanBeChosen) {
    open("");
    // Each kind leads to a lock of its own. Going back and choosing the second one must release
    // the first lock, which the last line checks. After cmdPrevious the focus is on the chosen
    // kind, as frmTransfer::load() makes it the page's focus proxy.
    for (const auto& [kind, lock] : {std::pair("OptJgjsgr", "##GZ_10_10工作调动人员工资确定"),
                                     {"OptJggwy", "##GZ_9_12工作调动人员工资确定"}}) {
        find<QRadioButton>(kind)->click();
        next();
        EXPECT_EQ(page(), "录入基础信息");
        EXPECT_TRUE(common::hasTable(cn, lock)) << lock;
        press("cmdPrevious");
        EXPECT_EQ(wizard->focusWidget(), find(kind));
    }
    EXPECT_FALSE(common::hasTable(cn, "##GZ_10_10工作调动人员工资确定"));
}

TEST_F(WizardTest, WhoBeganLaterNeedsHisEducation) {
    open("A001");
    next();
    // A0101 is left out on purpose, to see that the name is asked for before anything else on this
    // card.
    fill({{"A0141", "2007-07-01"}, {"G0144", "04"}, {"C0125", "11"}});
    next();
    EXPECT_EQ(messages.texts(), QStringList("姓名指标项不能为空值！"));
    messages.clear();
    fill({{"A0101", "新科员"}});
    next();
    EXPECT_TRUE(find<grid::Rowpad>("Rowpad1")->findChild<QLabel*>("hint")->isVisible());
    look("empty");
    next();
    auto* result = static_cast<QComboBox*>(find<QTableWidget>("khTable")->cellWidget(0, 1));
    const QString before = result->currentText();
    const QPointF at(5, 5);
    // One notch of the wheel downwards, sent straight to the box in the table cell. Somebody who
    // scrolls the table mustn't change an assessment by it.
    QWheelEvent turned(at, result->mapToGlobal(at), {}, {0, -120}, Qt::NoButton, Qt::NoModifier,
                       Qt::NoScrollPhase, false);
    QApplication::sendEvent(result, &turned);
    EXPECT_EQ(result->currentText(), before);
    // The first press leads to the page of education, the second is refused there because the date
    // is missing.
    next(2);
    EXPECT_EQ(messages.texts(), QStringList("请录入学历信息！\n\n工资按学历确定，请填写学历和毕业时间。"));
    EXPECT_EQ(page(), "学历变动信息");
    // Writes the date into the working data in place of typing it into the grid; the page then
    // lets him pass. With a start in 2007 there are 3 wage records, where the teacher who began
    // earlier had 6.
    session->MainCn.Execute("update A004A001 set A0430='2007-06-30'");
    messages.clear();
    next(3);
    EXPECT_EQ(messages.texts(), QStringList());
    look("young");
    EXPECT_EQ(find<grid::Rowpad>("Rowpad1")->RecordCount(), 3);
}

// A promotion without its date changes no wage, and the officer is told so.
TEST_F(WizardTest, ARecordThatCantCountIsAskedFor) {
    open("A021");
    next();
    fill({{"A0101", "新工人"},
          {"A0141", "1990-08-01"},
          {"C0125", "13"},
          {"G0114", "0203"},
          {"G0115", "2000-05-01"}});
    next(5);
    ASSERT_EQ(page(), "职务变动信息");
    // Adds a second post with its code but without a date, directly in the working data. It is the
    // record that the message calls the second.
    session->MainCn.Execute(
        "insert into A013A021(B0110,A0100,ID,A1305) select B0110,A0100,200,'3' from A001A021");
    messages.clear();
    // Cancel keeps the officer on the page so that he can complete the record, Ok goes on without
    // it.
    messages.answer({Answer::Cancel, Answer::Ok});
    next();
    EXPECT_EQ(page(), "职务变动信息");
    next();
    EXPECT_EQ(page(), "调入结果");
    ASSERT_EQ(messages.shown().size(), 2u);
    EXPECT_TRUE(messages.texts()[1].startsWith("第 2 条记录没有填全"));

    press("cmdPrevious");
    press("cmdPrevious");
    ASSERT_EQ(page(), "高低定情况信息");
    messages.clear();
    // The new row stays empty. Such a row isn't an incomplete record, so it brings no message and
    // doesn't hold him up.
    find<QAction>("add")->trigger();  // by mistake
    next();
    EXPECT_EQ(page(), "职务变动信息");
    EXPECT_TRUE(messages.texts().isEmpty());
}

// The lock that Paydesk took lives with this program; a second one, or a business of Paydesk, waits.
TEST_F(WizardTest, OneProgramWorksOnABusiness) {
    const QString lock = "##GZ_9_12工作调动人员工资确定";
    {
        // On SQL Server a ## table vanishes with the connection that made it once nobody uses it.
        // This connection closes at the end of the block, so the table seen below shows that the
        // intake keeps the lock by itself.
        ado::Connection paydesk;
        installation.open(paydesk, "Wage", "LI");
        paydesk.Execute("create table [" + lock + "](run bit null)");
        open("A001", {"9,12、工作调动人员工资确定", lock, "2500"});
    }
    EXPECT_TRUE(common::hasTable(cn, lock));
    next();
    // Moved out and kept alive, so that the first program still holds the lock while open() builds
    // a second one. Declared in this order, the window is destroyed before its session.
    const auto first = std::move(session);
    const auto window = std::move(wizard);
    open("A001");
    next();
    EXPECT_EQ(messages.texts(),
              QStringList("有其他用户正在操作，请稍后再试。\n打开业务窗口的用户：李梅（LI）"));
    EXPECT_EQ(page(), "调动（转岗）工资管理");

    messages.clear();
    // Another user meets the same lock and is refused as well.
    open("A001", {}, "WANG");
    next();
    EXPECT_EQ(messages.shown().size(), 1u);
}

}  // namespace
