/*
 * Checks the selection behind the control, without any widget. Settings carry the connection, the
 * rights, the ranges and the limit, and Selection follows changes to them from one call to the
 * next, so tests alter them between calls. The table holds one row for each person, and
 * Checked='1' marks the chosen ones: count() is about rows, checked() about marks. With
 * IsHaveCheck off, rows that aren't chosen don't stay in the table after a replacement.
 */
#include "pickstaff/Selection.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <QElapsedTimer>

#include "common/Tables.h"
#include "testing/Installation.h"
#include "testing/Program.h"

using namespace pickstaff;

namespace {

// The selection is built from the settings and the settings point to the connection, so the
// members must be declared in this order.
class SelectionTest : public testing::Test {
  protected:
    SelectionTest() {
        installation.open(cn);
        settings.setViewer({&cn, "SA", common::Rights::everything(), "A001"});
        settings.TblTemp = "##sel";
        settings.IsHaveCheck = true;
        // Switched on so that fills aren't cut down to the user's own unit. The first test turns
        // it off to see that limit work.
        settings.NotAutoCurrDpt = true;
    }
    // Sorted here and not by the database, whose order may differ. Lists compared with the result
    // must be sorted in the same way.
    static QStringList names(const Persons& persons) {
        QStringList out;
        for (const Person& person : persons) out << person.name;
        out.sort();
        return out;
    }
    static Keys keys(const Persons& persons) {
        Keys out;
        for (const Person& person : persons) out << person.key;
        return out;
    }
    int checked() { return cn.value("select count(*) from ##sel where Checked='1'").toInt(); }

    testing::Installation installation;
    ado::Connection cn;
    Settings settings;
    Selection selection{settings};
    const QString office = "select B0110+A0100 from A001A001 where E0122='010101'";
};

TEST_F(SelectionTest, AFillChoosesThePersonsOfItsQuery) {
    selection.fill("");
    EXPECT_EQ(selection.count(), 0);
    selection.fill("(" + office + ")");
    const int all = selection.count();
    ASSERT_GT(all, 5);
    EXPECT_EQ(checked(), all);
    // The query may also come as the second argument, and a query in brackets is accepted in
    // either place.
    selection.fill("0", "(" + office + ")");
    EXPECT_EQ(selection.count(), all);
    // Copying the table into itself would enter each person a second time. The table itself must
    // refuse that, not only the code that fills it.
    EXPECT_THROW(cn.Execute("insert into ##sel select * from ##sel"), ado::Error);  // each person once

    settings.NotAutoCurrDpt = false;  // only the unit that the user works on
    settings.UserName = "WANG";
    selection.fill(office);
    EXPECT_EQ(selection.count(), 0);
}

TEST_F(SelectionTest, FiltersLeaveSomeChosen) {
    selection.fill(office);
    const int all = selection.count(), men = cn.value("select count(*) from ##sel where A0107='1'").toInt();
    // Each filter starts again from all rows, or nothing could follow the first case. A number
    // below 1 is a share and 1 means everybody, not one person. From there on it is a number of
    // persons, and 999 takes as many as there are. Conditions may come as a where clause, a bare
    // condition or a whole query.
    const struct {
        QString filter;
        int chosen;
    } cases[] = {{"0", 0},
                 {"0.5", int(std::nearbyint(all / 2.0))},
                 {"1", all},
                 {"3", 3},
                 {"999", all},
                 {"where A0107='1'", men},
                 {"B0110+A0100 in (select B0110+A0100 from A001A001 where A0107='1')", men},
                 {"select B0110+A0100 from A001A001 where A0107='1'", men}};
    for (const auto& c : cases) {
        EXPECT_EQ(selection.filter(c.filter), c.chosen) << c.filter.toStdString();
        EXPECT_EQ(checked(), c.chosen);
    }
    settings.IsHaveCheck = false;
    // Without check boxes the filter does nothing, so the marks of the last case are still there.
    selection.filter("0");
    EXPECT_EQ(checked(), men);
}

TEST_F(SelectionTest, ALimitIsANumberOrAShareOfTheLastFill) {
    selection.fill(office);
    const int all = selection.count();
    settings.CheckedScope = "0.5";
    EXPECT_EQ(selection.PersonLimit(), std::nearbyint(all * 0.5));
    selection.fill("select top 4 B0110+A0100 from A001A001");
    // The share follows the latest fill: half of 4 is 2. The filter in the next line asks for 3
    // and is cut down to 2 without an error.
    EXPECT_EQ(selection.PersonLimit(), 2);
    EXPECT_EQ(selection.filter("3"), 2);
    settings.CheckedScope = "abc";
    EXPECT_EQ(selection.PersonLimit(), 0);

    settings.CheckedScope = "3";
    const Keys four = keys(selection.all());
    try {
        // Four persons are given and three allowed. Unlike the filter this call throws, and it
        // changes nothing: the 2 marks from before remain. Exactly three are accepted further
        // down.
        selection.ClearCheckedState(four, Selection::ReplaceAndEmpty);
        FAIL() << "one too many was accepted";
    } catch (const std::runtime_error& error) {
        EXPECT_STREQ(error.what(), "已经达到限定的人数(3人),请去掉部分人员后再进行选择！");
    }
    EXPECT_EQ(checked(), 2);
    selection.ClearCheckedState(four.first(3), Selection::ReplaceAndEmpty);
    EXPECT_EQ(checked(), 3);
}

TEST_F(SelectionTest, WhatFailsLeavesTheSelection) {
    selection.fill(office);
    const QStringList before = names(selection.all());
    EXPECT_THROW(selection.fill("select nothing from nowhere"), ado::Error);
    // Here the query is good and only the filter fails, so the fill must be undone as a whole.
    EXPECT_THROW(selection.fill(office, "where nothing=1"), ado::Error);
    EXPECT_THROW(selection.filter("where nothing=1"), ado::Error);
    EXPECT_EQ(names(selection.chosen()), before);
}

// Whoever may not be seen can't be reached, whatever way is taken.
TEST_F(SelectionTest, RangesAndRightsHoldOnEveryWay) {
    const QString everybody = "select B0110+A0100 from A001A001";
    const struct {
        common::Granted units;
        QString condition, allowed;
    } cases[] = {{QStringList{"010101"}, "", "E0122='010101'"},
                 {QStringList{"010101"}, "#$%&.A0107='2'", "E0122='010101' and A0107='2'"},
                 {common::Granted::everything(), "#$%&.A0107='2'", "A0107='2'"},
                 {{}, "", "1=0"}};
    for (const auto& c : cases) {
        // Rights and condition are reset so that the fill brings in everybody. The limits come
        // after it, and each call below has to keep out persons who are already in the table.
        settings.rights = common::Rights::everything();
        settings.ConditionPower = "";
        selection.fill(everybody);
        selection.filter("0");
        settings.rights.D_Priv = {{c.units, {}}};
        settings.ConditionPower = c.condition;
        QStringList allowed;
        // The expected names are asked for directly with the case's condition, past the selection
        // and its rights.
        for (const ado::Row row : cn.Execute("select A0101 from A001A001 where " + c.allowed))
            allowed << row.text(0);
        allowed.sort();

        EXPECT_EQ(names(selection.all()), allowed);
        EXPECT_EQ(names(selection.candidates()), allowed);
        EXPECT_EQ(names(selection.inRange()), allowed);
        EXPECT_EQ(names(selection.found(everybody)), allowed);
        EXPECT_EQ(names(selection.everywhereIn("01")), allowed);
        EXPECT_EQ(selection.named("梁玉珍").size(), allowed.contains("梁玉珍") ? 1 : 0);
        // This time the limits hold during the fill itself, so those not allowed don't even get a
        // row.
        selection.fill(everybody);
        EXPECT_EQ(selection.count(), allowed.size());
    }
}

TEST_F(SelectionTest, UnitsTakeTheirSubtreeAndDepartmentRangesLimitIt) {
    const auto count = [&](const QString& where) {
        return cn.value("select count(*) from A001A001 where " + where).toInt();
    };
    // A unit's key is the beginning of the keys below it, so 0101 takes all units that begin with
    // it. The longer key in the next line is a department and is compared with E0122.
    EXPECT_EQ(selection.everywhereIn("0101").size(), count("B0110 like '0101%'"));
    EXPECT_EQ(selection.everywhereIn("010101").size(), count("E0122='010101'"));
    // A plain key means that department alone. With % or $ at its end it takes those below it,
    // too.
    const struct {
        QString range, where;
    } cases[] = {
        {"010101", "E0122='010101'"}, {"0101%", "E0122 like '0101%'"}, {"0101$", "E0122 like '0101%'"}};
    for (const auto& c : cases) {
        settings.DepRange = c.range;
        EXPECT_EQ(selection.inRange().size(), count(c.where)) << c.range.toStdString();
    }
}

TEST_F(SelectionTest, DialogsReplaceOrAppend) {
    selection.fill(office);
    const int before = selection.count();
    // These two come from another department, so appending them adds two new rows.
    const Keys two = keys(selection.everywhereIn("010102")).first(2);
    selection.ClearCheckedState(two, Selection::Append);
    EXPECT_EQ(checked(), before + 2);
    selection.ClearCheckedState(two, Selection::Append);  // again: still once each
    EXPECT_EQ(selection.count(), before + 2);
    // Replace takes the marks from the others but keeps their rows. With 12 persons before there
    // are 14 rows and 2 marks. ReplaceAndEmpty then removes the other 12 rows.
    selection.ClearCheckedState(two, Selection::Replace);
    EXPECT_EQ(checked(), 2);
    EXPECT_EQ(selection.count(), before + 2);
    selection.ClearCheckedState(two, Selection::ReplaceAndEmpty);
    EXPECT_EQ(selection.count(), 2);
    selection.ClearCheckedState({}, Selection::Replace);
    EXPECT_EQ(checked(), 0);

    settings.IsHaveCheck = false;
    selection.ClearCheckedState(two, Selection::Replace);
    EXPECT_EQ(checked(), 2);  // hosts ask for Checked = '1' in either mode
    // Without check boxes Replace also removes the rows that aren't chosen, so one row is left and
    // not two.
    selection.ClearCheckedState(two.first(1), Selection::Replace);
    EXPECT_EQ(selection.count(), 1);
}

TEST_F(SelectionTest, ChoosingDoesntWaitForThoseWhoWriteTheDatabases) {
    // Closed before the second process starts and opened again once that process holds its locks,
    // so each side works on a connection of its own.
    cn.Close();
    int written[2];
    ASSERT_EQ(pipe(written), 0);
    testing::Program colleague([&] {
        ado::Connection own;
        installation.open(own);
        ado::Transaction transaction(own);
        own.Execute("update A001A001 set A0101=A0101");
        // The byte tells the test that the update is done. After it the process just sleeps with
        // its transaction open, so the rows stay locked during all the steps below.
        if (write(written[1], "", 1) == 1) pause();
    });
    char signal;
    // Waits for that byte. Without it the steps could run before the update and meet no lock at
    // all.
    ASSERT_EQ(read(written[0], &signal, 1), 1);
    installation.open(cn);
    QElapsedTimer time;
    time.start();
    selection.fill(office);
    const Keys all = keys(selection.all());
    selection.filter("3");
    selection.setChecked(all, true);
    selection.setUnitsChecked({"0101"}, false);
    selection.storeChecks(all, all.first(2));
    selection.ClearCheckedState(all.first(4), Selection::Replace);
    selection.remove(all.first());
    // The marks go from 3 to all, to none as the office belongs to unit 0101, to 2, and then to 4.
    // Removing the first of these four leaves 3.
    EXPECT_EQ(checked(), 3);
    EXPECT_LT(time.elapsed(), 20'000);  // who waits does so for 40 seconds
}

// An ordinary table of the host may lack the column, or have it already.
TEST_F(SelectionTest, OrdinaryTablesServeToo) {
    settings.TblTemp = "Trans20070101";
    // Creates the table if there is none. Further down it meets one without the column Checked,
    // adds it and counts every person there as chosen.
    selection.prepare();
    EXPECT_TRUE(common::hasColumn(cn, settings.TblTemp, "Checked"));
    selection.fill(office);
    selection.fill(office);
    EXPECT_GT(selection.chosenCount(), 0);
    selection.drop();
    cn.Execute("select B0110,A0100,E0122,A0101,A0107,ID into Trans20070101 from A001A001");
    selection.prepare();
    EXPECT_EQ(selection.chosenCount(), selection.count());
    selection.drop();
    // Dropping a table that is already gone must not throw.
    selection.drop();
    EXPECT_FALSE(common::hasTable(cn, settings.TblTemp));
}

TEST_F(SelectionTest, SchemesBringColumnsAndOrder) {
    const auto scheme = [&](const QString& fields, const QString& order) {
        cn.Execute("delete from Rs_Pickstaff");
        cn.Execute("insert into Rs_Pickstaff(ModuleName,FieldsScheme,[Order]) values('S',?,?)",
                   {fields, order});
    };
    settings.FieldsScheme = "S";
    // Blanks, small letters, a line break and empty entries are tolerated. The unknown A9999 is
    // left out, and a0101 is a column anyway, so two further fields remain. In the order only the
    // entry that names a field counts.
    scheme(" a0101,A0141, G0144,A9999,\r\n", "A0111 desc,drop table x,");
    selection.fill(office);
    const QVector<common::Field> fields = selection.schemeFields();
    ASSERT_EQ(fields.size(), 2);
    EXPECT_EQ(fields[0].caption, "参加工作时间");
    EXPECT_EQ(selection.GetCodeName(fields[1].codeClass, "没有"), "没有");
    const Persons persons = selection.all();
    EXPECT_EQ(
        persons.first().name,
        cn.value("select top 1 A0101 from A001A001 where E0122='010101' order by A0111 desc").toString());
    EXPECT_FALSE(persons.first().more[0].isEmpty());
    // Who isn't chosen shows the same.
    EXPECT_EQ(selection.named(persons.first().name).first().more, persons.first().more);

    // An order set by the host goes before that of the scheme. It sorts upwards where the scheme
    // sorted downwards, so the first person becomes the last.
    settings.OrderFields = "Order By A001A001.A0111";
    EXPECT_EQ(selection.all().last().name, persons.first().name);
}

TEST_F(SelectionTest, FuzzyQueriesTakeTheKeyAsTyped) {
    const auto found = [&](const QString& key, bool name, bool initials, bool unit) {
        return int(selection.found(selection.BuildMatchCondition(key, name, initials, unit)).size());
    };
    EXPECT_EQ(found("玉珍", true, false, false), 1);
    // The key is taken literally: as a wildcard this one would find everybody. In the next line
    // the apostrophe mustn't end the SQL text, or the query would fail instead of finding nobody.
    EXPECT_EQ(found("%", true, true, true), 0);
    EXPECT_EQ(found("O'Neil", true, false, true), 0);
    EXPECT_GT(found("办公室", false, false, true), 5);
    // With no method chosen there is no condition at all, rather than one that fits everybody.
    EXPECT_TRUE(selection.BuildMatchCondition("x", false, false, false).isEmpty());
}

}  // namespace
