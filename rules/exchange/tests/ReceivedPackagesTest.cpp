/*
 * Tests how an office receives a unit's wage report, holds it for approval, and then files it or
 * gives it up. Before each test one of three persons is deleted from the office, and the unit
 * computes and reports all three, so every report brings two known persons and a newcomer. The
 * tests receive the unit's file and look into the office's tables. Where something is refused or
 * given up, they compare all rows before and after. An answer made by filing goes back to the
 * unit, which closes the circle.
 */
#include "exchange/ReceivedPackages.h"

#include <gtest/gtest.h>

#include "common/Tables.h"
#include "exchange/tests/ReportingUnit.h"

using namespace exchange;
using testing::wageOf;

namespace {

const common::Rights all = common::Rights::everything();

// The office has 何俊 and 李梅 as the unit does. 陈志明 it doesn't know yet.
struct ReceivedPackagesTest : testing::Test {
    void SetUp() override {
        office.open(cn);
        // The procedure wants the codes of unit and person, so both are looked up by the name
        // first.
        cn.Call("vqxp_deleteUnit_or_Person",
                {"A001A001", "", cn.value("select B0110 from A001A001 where A0101='陈志明'"),
                 cn.value("select A0100 from A001A001 where A0101='陈志明'"), 0, 0});
        ASSERT_EQ(unit.compute({"何俊", "李梅", "陈志明"}), 3);
        ASSERT_EQ(unit.report(), 3);
    }
    // A picture of what receiving may touch, to be compared before and after. The pattern has no
    // fixed beginning, so it finds A058A001 as well as GZ_A058A001 and GZ_CAL_A058A001.
    QStringList rows() {
        QStringList tables{"GZ_ReceivedPackage", "GZ_ReceivedPerson"};
        for (const ado::Row row : cn.Execute("select name from sysobjects where xtype='U' and name like "
                                             "'%A[0-9][0-9][0-9]A001'"))
            tables << row.text(0);
        return testing::rowsOf(cn, tables);
    }
    ReceivedPackage receive(const common::Rights& rights = all) {
        Package package(unit.file);
        return received.receive(package, rights);
    }
    // Gives the message of the refusal, or an empty text when the package was received, whose rows
    // then stay in the office. A refusal must leave the tables as they were, which is checked here
    // for each caller. The change is made in the opened package, so the next call starts from the
    // unit's file again.
    QString complaint(const std::function<void(Package&)>& change = {}, const common::Rights& rights = all) {
        const QStringList before = rows();
        Package package(unit.file);
        if (change) change(package);
        try {
            received.receive(package, rights);
        } catch (const std::exception& error) {
            EXPECT_EQ(rows(), before);
            return QString::fromUtf8(error.what());
        }
        return {};
    }
    // Writes the result into the wage change and into the wage record, each of which has a field
    // of its own for it. The package's condition keeps it to reported rows, so older rows of the
    // same person stay untouched.
    void decide(const ReceivedPackage& package, const QString& name, const char* result) {
        for (const auto& [set, field] : {std::pair("A055A001", "M5524"), {"A058A001", "M5824"}})
            cn.Execute(
                QString("update %1 set %2=? where %3 and A0100 in (select A0100 from A001A001 where A0101=?)")
                    .arg(set, field, package.marked()),
                {result, name});
    }
    // Takes whatever may follow "from", so callers add joins and conditions to the table.
    int count(const QString& from) { return cn.value("select count(*) from " + from).toInt(); }

    testing::ReportingUnit unit;
    testing::Installation office;
    ado::Connection cn;
    // Declared after the connection that it is built on, which SetUp() opens only later.
    ReceivedPackages received{cn, "SA"};
};

TEST_F(ReceivedPackagesTest, ReportedRowsStandBehindTheSettledOnes) {
    const int records = count("A058A001");
    const ReceivedPackage package = receive();
    EXPECT_EQ(count(package.persons), 3);
    EXPECT_EQ(count("GZ_A058A001"), 3);
    // The calculated values must have the same person and number as the reported rows. If a row
    // got a new number and its values didn't, this join would find fewer than three.
    EXPECT_EQ(count("GZ_CAL_A058A001 c inner join GZ_A058A001 g on g.A0100=c.A0100 and g.ID=c.ID"), 3);
    EXPECT_EQ(count("A058A001 where left(Status,1)='1' and " + package.marked()), 3);
    EXPECT_GT(count("A058A001"), records + 3);  // with the history of the new person
    EXPECT_EQ(count("A001A001 where A0101='陈志明'"), 1);
}

TEST_F(ReceivedPackagesTest, WhatIsGivenUpLeavesNoTraceAndCanComeAgain) {
    const QStringList before = rows();
    const ReceivedPackage package = receive();
    received.giveUp(package.id);
    // Everything has to be gone, the newcomer with his history too, or the same report couldn't be
    // received again below.
    EXPECT_EQ(rows(), before);
    // A program that ended without giving up leaves its rows to the next one.
    common::dropWorkTable(cn, receive().persons);
    received.giveUpOrphans();
    EXPECT_EQ(rows(), before);
    receive();
}

// Two persons pass with "1" and one is refused with "2", once for each way of filing. The wage of
// the refused one must stay what it was before the first round.
TEST_F(ReceivedPackagesTest, OnlyWhoPassedIsFiled) {
    const std::string liMei = wageOf(cn, "李梅");
    for (const auto filing : {business::Filing::Append, business::Filing::Overwrite}) {
        const int records = count("A058A001 where A0100 in (select A0100 from A001A001 where A0101='何俊')");
        const ReceivedPackage package = receive();
        decide(package, "何俊", "1");
        decide(package, "陈志明", "1");
        decide(package, "李梅", "2");
        // The callback has to deliver the answer. When it says that it couldn't, nothing may be
        // filed, and the three rows go on waiting.
        EXPECT_FALSE(received.file(package, filing, [](const QByteArray&) { return false; }));
        EXPECT_EQ(count("A058A001 where " + package.marked()), 3);
        const QString answer = unit.folder.filePath("answer");
        EXPECT_TRUE(received.file(package, filing, [&](const QByteArray& packed) {
            Package::store(packed, answer);
            return true;
        }));
        EXPECT_EQ(wageOf(cn, "何俊"), "22 06 646");
        EXPECT_EQ(wageOf(cn, "李梅"), liMei);
        // Appending leaves the old current row in the history and so makes one more. Overwriting
        // puts the new wage in its place, and the number stays.
        EXPECT_EQ(count("A058A001 where A0100 in (select A0100 from A001A001 where A0101='何俊')"),
                  records + (filing == business::Filing::Append ? 1 : 0));
        // Nothing may wait any longer: both buffers are empty, and no wage row has a mark of open
        // business.
        EXPECT_EQ(
            count("GZ_A058A001") + count("GZ_CAL_A055A001") + count("A058A001 where isnull(Status2,'')<>''"),
            0);
        EXPECT_TRUE(complaint().contains("已经审批存档"));
        // It can be written again by who may see these persons.
        Package report(unit.file);
        // These rights reach one other unit only, so its holder may not get an answer about
        // persons whom he can't see.
        common::Rights school = all;
        school.D_Priv = {{common::Granted({"0102"}), ""}};
        EXPECT_FALSE(received.answer(report, all).isEmpty());
        EXPECT_THROW(received.answer(report, school), std::runtime_error);

        Package decided(answer);
        EXPECT_TRUE(received.answer(decided, all).isEmpty());  // it is one itself
        // The unit learns from the answer who was refused and files the others itself, so both
        // places end with the same wage.
        EXPECT_EQ(unit.sent.takeAnswer(decided).refused, QStringList("李梅"));
        EXPECT_EQ(wageOf(unit.cn, "何俊"), "22 06 646");
        // The next report, to be filed the other way: as if nothing had been approved here.
        cn.Execute(
            "update A058A001 set E5804='05',E5805=609 where left(Status,1)='1' and A0100 in (select A0100 from "
            "A001A001 where A0101='何俊')");
        // The unit's row is set back like the office's. Otherwise the next computing would start
        // from the risen wage, and the second round would not end with 06 and 646 again.
        unit.cn.Execute(
            "update A058A001 set E5804='05',E5805=609 where left(Status,1)='1' and A0100 in (select A0100 "
            "from A001A001 where A0101='何俊')");
        ASSERT_EQ(unit.compute({"何俊", "李梅", "陈志明"}), 3);
        ASSERT_EQ(unit.report(), 3);
    }
}

// Each case spoils one thing in a good package and expects the reason that belongs to it.
TEST_F(ReceivedPackagesTest, WhatDoesNotBelongHereIsRefused) {
    const auto run = [](const char* sql) { return [sql](Package& package) { package.cn().Execute(sql); }; };
    // One case moves a digit from the unit's code to the person's, so 0101 and X become 010 and
    // 1X. Put together both read 0101X, so only a comparison of the two codes by themselves
    // notices it.
    for (const auto& [sql, reason] : {
             std::pair("update Persons set B0110='99'", "不属于本单位机构"),
             {"update Persons set A0101='某某',C0139='' where A0101='李梅'", "属于别人"},
             {"update GZ_A058A001 set Status2='2,01、职务变动,##x'", "不属于这些业务"},
             {"delete from GZ_A055A001", "缺少下列人员的工资变动"},
             {"delete from GZ_CAL_A058A001", "缺少下列人员的计算值"},
             {"delete from A001A001", "缺少人员信息"},
             {"insert into GZ_A058A001 select * from GZ_A058A001", "重复的记录"},
             {"update GZ_A058A001 set ID=null", "重复的记录"},
             {"update GZ_A058A001 set A0100=right(B0110,1)+A0100,B0110=left(B0110,len(B0110)-1)",
              "不属于任何人员的记录"},
             {"delete from Persons", "没有人员"},
             {"update Persons set A0100=left(A0100,20)+'9999999999' where A0101='陈志明'",
              "人员编码不合规则"},
         })
        EXPECT_TRUE(complaint(run(sql)).contains(reason)) << sql;
    // The name goes in as a parameter and is far longer than the office's column takes.
    const auto lengthen = [](Package& package) {
        package.cn().Execute("update A001A001 set A0101=?", {QString(3000, u'长')});
    };
    EXPECT_TRUE(complaint(lengthen).contains("“姓名”太长"));
    common::Rights school = all;
    school.D_Priv = {{common::Granted({"0102"}), ""}};
    EXPECT_TRUE(complaint({}, school).contains("没有下列人员的权限"));

    const QVariant liMei = cn.value("select A0100 from A001A001 where A0101='李梅'"),
                   unitCode = cn.value("select B0110 from A001A001 where A0101='李梅'");
    cn.Execute("update A001A001 set B0110='0103' where A0100=?", {liMei});
    EXPECT_TRUE(complaint().contains("属于其他机构"));
    // Put back, or the next complaints would be about this and not about their own case.
    cn.Execute("update A001A001 set B0110=? where A0100=?", {unitCode, liMei});

    // Somebody new to this category may be well known here.
    const QString newcomer = "where A0101='陈志明'";
    {
        Package package(unit.file);
        // Cutting off the six signs of "where " leaves the bare condition that copyRows() wants.
        common::copyRows(package.cn(), "A001A001", cn, "A001A002", newcomer.mid(6));
    }
    EXPECT_TRUE(complaint().contains("属于其他人员类别，请先在本单位办理类别变动：陈志明"));
    cn.Execute("delete from A001A002 " + newcomer);

    // This report is received and stays open, so the same file must now be refused, with the user
    // who has it.
    receive();
    EXPECT_TRUE(complaint().endsWith("正在审批。\n接收的用户：系统管理员（SA）"));
    // The changes in the unit let it report once more. The office still has the first report's
    // rows open, and that is the reason for the refusal now.
    unit.cn.Execute("update GZ_SentPackage set State=3");
    unit.cn.Execute("update GZ_A055A001 set M5504=null");
    unit.report();
    EXPECT_TRUE(complaint().contains("没有办完的工资业务"));
}

// The unit has a new department that isn't here yet.
TEST_F(ReceivedPackagesTest, WhoseDepartmentIsUnknownStandsInTheUnit) {
    // A department that the office doesn't know is left empty instead of keeping the newcomer out.
    Package package(unit.file);
    package.cn().Execute("update A001A001 set E0122='010199'");
    received.receive(package, all);
    EXPECT_EQ(cn.value("select isnull(E0122,'') from A001A001 where A0101='陈志明'").toString(), "");
}

// What the transfer library added to a newcomer's records belongs to them.
TEST_F(ReceivedPackagesTest, TheUnitOfANewcomerIsAskedAboutWhenItsNameIsAnother) {
    Package package(unit.file);
    EXPECT_EQ(received.otherUnits(package, all), QStringList());
    cn.Execute("update sr_department set description='市残联' where code='0101'");
    // The text has the code, the sender's name for it and the name here. Before the change both
    // names agreed, so there was nothing to ask.
    EXPECT_EQ(received.otherUnits(package, all), QStringList("0101 市人事局 → 市残联"));
    EXPECT_EQ(received.samePersons(package, all), QStringList());
    received.receive(package, all);  // nothing was changed in it
}

// The marks set here look like open business but stand in older rows. They must not keep a
// newcomer's history from coming in.
TEST_F(ReceivedPackagesTest, NewcomersBringAllTheirRecords) {
    Package package(unit.file);
    package.cn().Execute("update A007A001 set Status2='INTAKE_ADD_RECORD'");
    package.cn().Execute("update A058A001 set Status2='1,1、正常晋升工资,##x' where left(Status,1)<>'1'");
    // Counts one person's rows of a set in either database, finding him by name there.
    const auto records = [&](ado::Connection& place, const char* set) {
        return place
            .value(QString("select count(*) from %1 where A0100 in (select A0100 from A001A001 where "
                           "A0101='陈志明')")
                       .arg(set))
            .toInt();
    };
    const ReceivedPackage taken = received.receive(package, all);
    EXPECT_EQ(records(cn, "A007A001"), records(unit.cn, "A007A001"));
    EXPECT_EQ(records(cn, "A058A001"), 2);  // the settled one and the reported one
}

// Other officers go on moving persons while a report is being approved.
TEST_F(ReceivedPackagesTest, WhoIsMovedMeanwhileKeepsNothingUnapproved) {
    const auto codeOf = [&](const char* name) {
        return cn.value("select A0100 from A001A001 where A0101=?", {name});
    };
    const QVariant heJun = codeOf("何俊"), liMei = codeOf("李梅");
    const std::string before = wageOf(cn, "何俊");
    const ReceivedPackage package = receive();
    for (const QString& table : common::tablesOfCategory(cn, "A001"))
        cn.Execute("update " + table + " set B0110='0103' where A0100=?", {heJun});
    // Exchanges the category at the end of the name: A058A001 becomes A058A002. Tables without a
    // counterpart keep their rows.
    for (const QString& table : common::tablesOfCategory(cn, "A001"))
        if (const QString other = table.chopped(4) + "A002"; common::hasTable(cn, other)) {
            common::copyRows(cn, table, other, "A0100=?", {liMei});
            cn.Execute("delete from " + table + " where A0100=?", {liMei});
        }
    // The callback is empty on purpose: the refusal has to come before an answer is written.
    EXPECT_THROW(received.file(package, business::Filing::Append, {}), std::runtime_error);
    received.giveUp(package.id);
    EXPECT_EQ(wageOf(cn, "何俊"), before);
    EXPECT_EQ(count("A058A001 where " + package.marked()) + count("A058A002 where " + package.marked()) +
                  count("GZ_A055A001") + count("GZ_A055A002") + count("GZ_CAL_A058A002"),
              0);
    // Without the reported row, the settled one before it must be the current one again, in the
    // new category too.
    EXPECT_EQ(cn.value("select count(*) from A058A002 where left(Status,1)='1' and A0100=?", {liMei}).toInt(),
              1);
}

// Rows of sets and persons that a package doesn't name stay in it.
TEST_F(ReceivedPackagesTest, OnlyNamedPersonsAndSetsComeIn) {
    const int records = count("A007A001"), persons = count("A001A001");
    Package package(unit.file);
    for (const char* sql : {"update A001A001 set A0100='5' where A0101='李梅'",
                            "delete from Persons where A0101='李梅'", "update GZ_A055A001 set M5524='1'"})
        package.cn().Execute(sql);
    received.receive(package, all);
    EXPECT_EQ(count("A001A001"), persons + 1);
    EXPECT_EQ(count("GZ_A055A001"), 2);
    // The unit wrote a result of approval into its rows. That is for the office to decide, so it
    // must come in empty.
    EXPECT_EQ(count("GZ_A055A001 where M5524<>''"), 0);
    EXPECT_EQ(count("A007A001 where isnull(Status2,'')<>''"), 0);
    EXPECT_GT(count("A007A001"), records);
}

}  // namespace
