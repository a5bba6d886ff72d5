/*
 * Checks tables, rosters and query windows against figures that are written out or asked by SQL
 * from the same database. A test changes rows or the scope first, then builds the table, sheet or
 * window and compares cells by their position. Expected figures are asked after the rows were
 * changed, so both sides see the same state. Handlers for dialogs are registered before the call
 * that opens them.
 */
#include "queries/Statistics.h"

#include <gtest/gtest.h>

#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QTest>
#include <QTreeWidget>
#include <numeric>

#include "desktop/Messages.h"
#include "queries/DateBox.h"
#include "queries/DateQuery.h"
#include "queries/QueryCenter.h"
#include "queries/Roster.h"
#include "reports/VqxReport.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/UserFolder.h"

using namespace queries;

namespace {

// The order of the members matters: cn must exist before codes takes it and scope takes its
// address. The constructor opens cn after all of them are built.
class StatisticsTest : public testing::Test {
  protected:
    StatisticsTest() { installation.open(cn); }
    common::Field field(const char* name) { return *common::findField(cn, name); }
    QVariant value(const QString& what, const QString& where) {
        return cn.value("select " + what + " from A001A001 where " + where);
    }
    QString count(const QString& where) { return value("count(*)", where).toString(); }
    // Takes the first row whose first cell is the name. Without one the list is empty, so a caller
    // who can't be sure of the row reads it with value(1, "0") instead of [1].
    static QStringList rowOf(const Table& table, const QString& name) {
        for (const QStringList& row : table.rows)
            if (row[0] == name) return row;
        return {};
    }
    QueryCenter center() {
        QueryCenter out;
        out.setViewer({&cn, "LI", scope.rights, "A001"});
        return out;
    }

    testing::Installation installation;
    testing::UserFolder home;
    ado::Connection cn;
    common::CodeBook codes{cn};
    Scope scope{{&cn, "LI", common::Rights::everything(), "A001"}};
};

TEST_F(StatisticsTest, SumsAndAveragesOfTheCurrentRows) {
    // Part of the persons lose this text, so that the count below has to leave out empty texts and
    // can't just be the number of persons.
    cn.Execute("update A001A001 set A0113='' where A0107='2'");
    const Table table = Statistics(scope, codes).sums({field("E5805"), field("A0113"), field("A0111")});
    const ado::Recordset wages =
        cn.Execute("select count(E5805),sum(E5805),avg(E5805) from A058A001 where left(Status,1)='1'");
    EXPECT_EQ(table.rows[0][1], wages.row().text(0));
    EXPECT_DOUBLE_EQ(table.rows[0][2].toDouble(), wages.row().number(1));
    EXPECT_NEAR(table.rows[0][3].toDouble(), wages.row().number(2), 0.01);
    EXPECT_EQ(table.rows[1], QStringList({"基本情况：民族", count("isnull(A0113,'')<>''"), "", ""}));
    EXPECT_EQ(table.rows[2][1], count("A0111 is not null"));
}

TEST_F(StatisticsTest, CountsByOneAndByTwoFields) {
    cn.Execute("update A001A001 set G0144=null where A0100=(select min(A0100) from A001A001)");
    const Statistics statistics(scope, codes);
    const Table sexes = statistics.by(field("A0107"));
    EXPECT_EQ(rowOf(sexes, "女")[1], count("A0107='2'"));
    EXPECT_EQ(rowOf(sexes, "合计"), QStringList({"合计", count("1=1"), "100.0%"}));
    // Dates are grouped by year. A year that nobody has gives no row, and then 0 is compared with
    // 0.
    EXPECT_EQ(rowOf(statistics.by(field("A0111")), "1972年").value(1, "0"), count("year(A0111)=1972"));

    const Table both = statistics.by(field("G0144"), field("A0107"));
    EXPECT_EQ(both.heading, QStringList({field("G0144").caption, "男", "女", "合计"}));
    // The row for missing values stands behind the others, just above the total. The update at the
    // top makes sure that there is one.
    EXPECT_EQ(both.rows[both.rows.size() - 2][0], "（未填写）");
    EXPECT_EQ(both.rows.back(), QStringList({"合计", count("A0107='1'"), count("A0107='2'"), count("1=1")}));
    const QString code = value("max(G0144)", "1=1").toString();
    EXPECT_EQ(rowOf(both, codes.description(field("G0144").codeClass, code)).back(),
              count("G0144='" + code + "'"));

    // The tree admits two values of E0122 and the rights grant one of them. Those left satisfy
    // both, so 010102 drops out although it was chosen.
    scope.treelocal = "A001A001.E0122='010101' or A001A001.E0122='010102'";
    scope.rights.D_Priv = {{common::Granted(QStringList{"010101"}), {}}};
    EXPECT_EQ(Statistics(scope, codes).by(field("A0107")).rows.back()[1], count("E0122='010101'"));
}

// A window that shows the answer of a query counts nobody else, and the paper says so.
TEST_F(StatisticsTest, OnlyThoseShownAreCounted) {
    scope.persons = keyQuery("A001", {"A001A001.A0107='2'"});
    scope.personsText = "性别 等于 女";
    const Statistics statistics(scope, codes);
    const QString women = count("A0107='2'");
    EXPECT_EQ(statistics.sums({field("A0101")}).rows[0][1], women);
    EXPECT_EQ(statistics.by(field("G0144")).rows.back()[1], women);
    EXPECT_EQ(statistics.by(field("A0107"), field("G0144")).rows.back().back(), women);
    // Nobody among those shown fulfils this condition. The row stays with 0 instead of vanishing,
    // and the total still counts those shown.
    const Table table = statistics.by({{1, "男", keyQuery("A001", {"A001A001.A0107='1'"})}}, {});
    EXPECT_EQ(table.rows, (QVector<QStringList>{{"男", "0"}, {"总人数", women}}));
    EXPECT_EQ(statistics.sheetOf(table).text(3, 1), "查询结果：性别 等于 女");
    // A long condition isn't squeezed above a narrow table.
    const auto width = [&] {
        // Statistics is built anew at each call, so that it works with the personsText of that
        // moment.
        const QVector<double> widths = Statistics(scope, codes).sheetOf(table).widths;
        return std::accumulate(widths.begin(), widths.end(), 0.0);
    };
    // Measured before the text grows. The table remains the same, so the further 20 can come from
    // the longer text alone.
    const double narrow = width();
    scope.personsText = "出生日期 等于 1966-05-14 并且 籍贯 等于 示例省东山县 并且 健康状况 等于 健康";
    EXPECT_GT(width(), narrow + 20);
}

TEST_F(StatisticsTest, ConditionsAsRowsAndColumnsCountEverybodyOnce) {
    const auto named = [](const char* name, const char* where) {
        return NamedQuery{1, name, keyQuery("A001", {where})};
    };
    // Whoever has A0111 before 1965 fulfils both row conditions. The total must therefore not add
    // up the rows: a person with 1960 is in 老 and in 更老, but once in 总人数.
    const Table table =
        Statistics(scope, codes)
            .by({named("老", "A001A001.A0111<'1975-01-01'"), named("更老", "A001A001.A0111<'1965-01-01'")},
                {named("女", "A001A001.A0107='2'")});
    EXPECT_EQ(table.heading, QStringList({"条件", "女", "总人数"}));
    EXPECT_EQ(table.rows[0],
              QStringList({"老", count("A0111<'1975-01-01' and A0107='2'"), count("A0111<'1975-01-01'")}));
    EXPECT_EQ(table.rows[2], QStringList({"总人数", count("A0107='2'"), count("1=1")}));
}

TEST_F(StatisticsTest, ARosterHasTheChosenColumnsOfThosePersons) {
    scope.persons = keyQuery("A001", {"A001A001.A0107='2'"});
    const reports::Sheet sheet = rosterOf(scope, {field("A0101"), field("E0122"), field("E5805")});
    const int women = count("A0107='2'").toInt();
    // Three rows stand above the persons, the third with the headings, and one with the totals
    // below. With 5 women the persons fill rows 4 to 8 and the totals row 9. The chosen fields
    // begin at column 2, so E5805 is in column 4.
    EXPECT_EQ(sheet.rowCount(), 3 + women + 1);
    EXPECT_EQ(sheet.text(3, 2), "姓名");
    EXPECT_EQ(sheet.text(4 + women, 2), QString::number(women));
    const QString wage =
        cn.value(
              "select E5805 from A058A001 s,A001A001 m where s.A0100=m.A0100 and m.A0101=? and "
              "left(s.Status,1)='1'",
              {sheet.text(4, 2)})
            .toString();
    EXPECT_DOUBLE_EQ(sheet.text(4, 4).toDouble(), wage.toDouble());
    EXPECT_DOUBLE_EQ(sheet.text(4 + women, 4).toDouble(),
                     cn.value("select sum(E5805) from A058A001 where left(Status,1)='1' and A0100 in (select "
                              "A0100 from A001A001 where A0107='2')")
                         .toDouble());
}

TEST_F(StatisticsTest, UnitsHaveARosterAndStatisticsToo) {
    scope.TypeID = "C001";
    const int all = cn.value("select count(*) from B001C001").toInt();
    EXPECT_EQ(rosterOf(scope, {field("B0105")}).rowCount(), 3 + all + 1);
    const Statistics statistics(scope, codes);
    EXPECT_EQ(statistics.by(field("B0160")).rows.back()[1], QString::number(all));
    // Without row conditions the first row is already the total, and its cell 1 belongs to the one
    // column condition.
    EXPECT_EQ(statistics.by({}, {{1, "市", keyQuery("C001", {"B001C001.B0105 like '市%'"})}}).rows[0][1],
              cn.value("select count(*) from B001C001 where B0105 like '市%'").toString());
}

TEST_F(StatisticsTest, PersonsAreShownAsTheyStoodAtADate) {
    const QString person = value("min(A0100)", "1=1").toString(),
                  name = value("A0101", "A0100='" + person + "'").toString();
    const auto where = " where A0100='" + person + "'";
    // Other wage rows would mix with the three below. Their IDs don't follow their dates: the row
    // of 2009 has ID 300, while that of 2012 has ID 200 and is the current one.
    cn.Execute("delete from A058A001" + where);
    for (const auto& [id, status, begin, wage] :
         {std::tuple(100, "0", "2006-07-01", 300), std::tuple(200, "1", "2012-01-01", 500),
          std::tuple(300, "0", "2009-01-01", 400)})
        cn.Execute(
            "insert into A058A001(B0110,A0100,ID,Status,E5845,E5805) select B0110,A0100,?,?+'000000000',?,? from A001A001" +
                where,
            {id, status, begin, wage});
    // Gives the wage cell in the row of this person. An empty text means that he is listed without
    // a wage, "nobody" that he isn't listed; the checks below rely on the difference.
    const auto wageAt = [&](const QDate& date) {
        const reports::Sheet sheet = rosterOf(scope, {field("A0101"), field("E5805")}, date);
        for (int row = 1; row <= sheet.rowCount(); ++row)
            if (sheet.text(row, 2) == name) return sheet.text(row, 3);
        return QString("nobody");
    };
    // By this day the rows of 2006 and 2009 have begun. The later one counts, hence 400, though
    // its Status is 0 and the current row says 500.
    EXPECT_EQ(wageAt({2010, 6, 1}).toDouble(), 400);
    EXPECT_EQ(wageAt({2012, 1, 1}).toDouble(), 500);
    // No row has begun before 2006-07-01: the person stays on the list and his wage is empty.
    EXPECT_EQ(wageAt({2006, 1, 1}), "");
    cn.Execute("update A001A001 set A0141='2008-05-01'" + where);
    EXPECT_EQ(wageAt({2007, 1, 1}), "nobody");
}

// Among the retired stands who was retired then, whenever he began to work.
TEST_F(StatisticsTest, TheRetiredAreThereSinceTheyRetired) {
    scope.TypeID = "A003";
    const auto listed = [&](int year) {
        return rosterOf(scope, {field("A0101")}, {year, 12, 31}).rowCount() - 4;
    };
    for (const int year : {1995, 2015})
        EXPECT_EQ(listed(year),
                  cn.value("select count(*) from A001A003 where year(G0124)<=?", {year}).toInt());
    // Shows that somebody retired in between; otherwise a roster blind to the date could pass as
    // well.
    EXPECT_LT(listed(1995), listed(2015));
    // The only date of a relative says nothing about his record.
    scope.TypeID = "A001";
    // A3603 lies in 2015, behind the date of the roster. Were it taken as the begin of the row,
    // the relative would be missing in 2010.
    cn.Execute(
        "insert into A036A001(B0110,A0100,ID,Status,A3601,A3603) select B0110,A0100,9100,'1000000000','女儿',"
        "'2015-05-01' from A001A001 where A0100=(select min(A0100) from A001A001)");
    const reports::Sheet relatives = rosterOf(scope, {field("A3601")}, {2010, 12, 31});
    bool isThere = false;
    for (int row = 1; row <= relatives.rowCount(); ++row) isThere |= relatives.text(row, 2) == "女儿";
    EXPECT_TRUE(isThere);
}

TEST_F(StatisticsTest, QueriesAreKeptByTheirUserAndServeAsConditions) {
    QueryCenter mine = center();
    desktop::Messages messages;
    // The handlers are nested: the outer one serves the window that ShowComplexStats opens further
    // down, the inner one the dialog behind a click on cmdNew.
    testing::onDialog("dlgComplexStats", [](QWidget& window) {
        auto& list = *window.findChild<QTreeWidget*>("conditions");
        for (const char* sex : {"男", "女"}) {
            testing::onDialog("dlgCompoundQuery", [sex](QWidget& dialog) {
                dialog.findChild<QLineEdit*>("find")->setText("性别");
                testing::waitFor([&] { return dialog.isActiveWindow(); });
                dialog.findChild<QPushButton*>("cmdAdd")->click();
                testing::type(sex);
                dialog.findChild<QPushButton*>("cmdOK")->click();  // without a name
                // The dialog has stayed open after the refusal. One message in each of the two
                // rounds makes the two that are expected below.
                dialog.findChild<QLineEdit*>("txtName")->setText(sex);
                dialog.findChild<QPushButton*>("cmdOK")->click();
            });
            window.findChild<QPushButton*>("cmdNew")->click();
        }
        ASSERT_EQ(list.topLevelItemCount(), 2);
        // Column 1 makes 男 a row of the table, column 2 makes 女 a column. They meet in row 4,
        // column 2, the first cell below the headings.
        list.topLevelItem(0)->setCheckState(1, Qt::Checked);
        list.topLevelItem(1)->setCheckState(2, Qt::Checked);
        testing::picture(window, "dlgComplexStats");
        EXPECT_EQ(window.findChild<reports::VqxReport*>()->GetCellText(4, 2), "0");  // nobody is both
        window.close();
    });
    mine.ShowComplexStats();
    EXPECT_EQ(messages.texts(), QStringList({"请填写条件名称。", "请填写条件名称。"}));

    testing::onDialog("dlgStoredQueries", [](QWidget& dialog) {
        auto& list = *dialog.findChild<QListWidget*>("queries");
        EXPECT_EQ(list.count(), 2);
        dialog.findChild<QPushButton*>("cmdDelete")->click();
        EXPECT_EQ(list.count(), 1);
        dialog.findChild<QPushButton*>("cmdOK")->click();
    });
    EXPECT_TRUE(mine.ShowQueryResults());
    EXPECT_EQ(cn.value("select count(*) from (" + mine.Condition() + ") found").toString(),
              count("A0107='2'"));
    // What is stored belongs to one user and one category; neither another user nor another
    // category sees it.
    EXPECT_TRUE(StoredQueries(cn, "A001", "WANG").list().isEmpty());
    EXPECT_TRUE(StoredQueries(cn, "A002", "LI").list().isEmpty());
    // Saving under the same name replaces the query instead of adding a second. The new condition
    // finds nobody, which leads to the message below.
    mine.stored().save("女", keyQuery("A001", {"1=0"}));
    EXPECT_EQ(mine.stored().list().size(), 1);
    messages.clear();
    testing::onDialog("dlgStoredQueries", [](QWidget& dialog) {
        QTest::keyClick(dialog.findChild<QListWidget*>("queries"), Qt::Key_Return);
        dialog.close();
    });
    EXPECT_FALSE(mine.ShowQueryResults());
    EXPECT_EQ(messages.texts(), QStringList("没有符合这种条件的记录"));
    // A text that goes on with another statement behind the select must not appear in the list,
    // which keeps its one query.
    mine.stored().save("别人写的", "select B0110+A0100 from A001A001 update SM_UserId set Manager=1");
    EXPECT_EQ(mine.stored().list().size(), 1);
}

TEST_F(StatisticsTest, WindowsShowTheResultOfTheChoice) {
    // Doubles the persons and gives the copies names of their own, which adds to the names that
    // are refused as columns below. The 9 and the higher ID keep the copies apart from their
    // originals.
    cn.Execute(
        "insert into A001A001(B0110,A0100,ID,A0101) select B0110,left(A0100,20)+'9'+right(A0100,9),ID+10000,"
        "A0101+'甲' from A001A001");
    const QueryCenter mine = center();
    const auto shown = [](QWidget& window) { return window.findChild<reports::VqxReport*>(); };
    testing::onDialog("dlgTwoDimensional", [&](QWidget& window) {
        // Both boxes are called find: the first picks the field for the rows, the second that for
        // the columns.
        const auto finds = window.findChildren<QLineEdit*>("find");
        finds[0]->setText("学历");
        finds[1]->setText("性别");
        EXPECT_EQ(shown(window)->GetCellText(3, 2), "男");
        testing::picture(window, "dlgTwoDimensional");
        finds[1]->setText("姓名");  // too many
        EXPECT_FALSE(shown(window)->isVisible());
        EXPECT_TRUE(window.findChild<QLabel*>("reason")->text().contains("姓名"));
        window.close();
    });
    mine.ShowTwoDimensional();

    // The second opening must still have the column that was added in the first, so the choice
    // outlasts the window.
    for (int time = 0; time < 2; ++time) {
        testing::onDialog("dlgRoster", [&](QWidget& window) {
            auto& columns = *window.findChild<QListWidget*>("columns");
            if (time == 0) {
                window.findChild<QLineEdit*>("find")->setText("民族");
                window.findChild<QPushButton*>("cmdAdd")->click();
            }
            // The report has one column before the chosen ones. With 4 chosen, the last is column
            // 5 of the report but index 3 of the list, hence last - 2 below. Removing two then
            // leaves last - 3, which is 2.
            const int last = columns.count() + 1;
            EXPECT_TRUE(testing::waitFor([&] { return shown(window)->GetCellText(3, last) == "民族"; }));
            testing::picture(window, "dlgRoster");
            if (time == 1) {
                columns.setCurrentRow(last - 2);
                window.findChild<QPushButton*>("cmdUp")->click();
                EXPECT_TRUE(
                    testing::waitFor([&] { return shown(window)->GetCellText(3, last - 1) == "民族"; }));
                testing::waitFor([&] { return window.isActiveWindow(); });
                QTest::keyClick(&window, Qt::Key_F, Qt::AltModifier);
                EXPECT_EQ(QApplication::focusWidget(), window.findChild<QLineEdit*>("find"));
                for (int i = 0; i < 2; ++i) window.findChild<QPushButton*>("cmdRemove")->click();
                EXPECT_EQ(columns.count(), last - 3);
            }
            window.close();
        });
        mine.ShowRoster();
    }

    DateQuery query;
    query.setViewer({&cn, "LI", scope.rights, "A001"});
    query.Condition = "#$%&.A0107='2'";
    testing::onDialog("dlgDateQuery", [&](QWidget& window) {
        window.findChild<DateBox*>("date")->setDate({2010, 12, 31});
        // The report may follow the new date with a delay, so its title is waited for.
        EXPECT_TRUE(
            testing::waitFor([&] { return shown(window)->GetCellText(2, 1).contains("2010年12月31日"); }));
        testing::picture(window, "dlgDateQuery");
        window.close();
    });
    query.Show();
}

}  // namespace
