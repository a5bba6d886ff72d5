#include <gtest/gtest.h>

#include <QFile>

#include "common/Tables.h"
#include "exchange/tests/ReportingUnit.h"
#include "signoff/CBusiness.h"

// Whatever happens on the way, a unit and its superior office pay everybody the same.
namespace {

using testing::wageOf;

struct AgreementTest : testing::Test {
    AgreementTest() { office.open(cn); }

    QString report() {
        unit.file = unit.folder.filePath(QString("report%1").arg(++files));
        EXPECT_GT(unit.report(), 0);
        return unit.file;
    }
    // The office files what its audit lets pass. Answers the file for the unit.
    QString approve(const QString& report) {
        signoff::CBusiness business(cn, "SA");
        exchange::Package package(report);
        business.receive(package, common::Rights::everything());
        refused.clear();
        for (const signoff::Finding& finding : business.audit())
            if (!finding.passes()) refused << finding.name;
        EXPECT_TRUE(business.file(business::Filing::Append, [&](const QByteArray& packed) {
            exchange::Package::store(packed, report + "-answer");
            return true;
        }));
        return report + "-answer";
    }
    exchange::SentPackages::Decided take(const QString& answer) {
        exchange::Package package(answer);
        return unit.sent.takeAnswer(package);
    }
    // One business from the unit to the office and back.
    void settle(int id, const QString& item, const QStringList& names, const QString& entered = {}) {
        SCOPED_TRACE(item.toStdString());
        unit.id = id;
        unit.item = item;
        unit.entered = entered;
        ASSERT_EQ(unit.compute(names), names.size());
        take(approve(report()));
        EXPECT_EQ(refused, QStringList());
        expectAgreement();
    }
    // Everybody has passed the years before.
    void goTo(int year) {
        const QString results = "A025" + unit.category;
        for (ado::Connection* place : {&unit.cn, &cn})
            for (int passed = 2026; passed < year && common::hasTable(cn, results); ++passed)
                place->Execute(
                    "insert into " + results +
                        "(B0110,A0100,ID,Status,A2510,A2520) select B0110,A0100,?,'0000000000',?,'12' "
                        "from A001" +
                        unit.category + " where B0110+A0100 not in (select B0110+A0100 from " + results +
                        " where year(A2510)=?)",
                    {passed * 10, QDate(passed, 12, 31), passed});
        ado::setServerTime(QDateTime(QDate(year, 3, 9), QTime(8, 0)));
    }
    void takeBack(const QString& report) { unit.sent.takeBack(exchange::Package(report).letter()); }

    // What somebody earns is the same in both places, with the dates that the next rise starts from.
    void expectAgreement() {
        for (const QString set : {"A055", "A058"}) {
            const QString table = common::SetTable(set, unit.category).name();
            QStringList columns;
            for (const QString& column : common::columnsOf(cn, table))
                if (!column.startsWith('M') && column != "ID" && !column.startsWith("Status"))
                    columns << column;
            const QString current = "(select " + columns.join(',') + " from " + table +
                                    " where left(Status,1)='1' and isnull(Status2,'')='') q";
            EXPECT_EQ(testing::rowsOf(unit.cn, {current}), testing::rowsOf(cn, {current}));
        }
    }

    testing::ReportingUnit unit;
    testing::Installation office;
    ado::Connection cn;
    QStringList refused;
    int files = 0;
};

// The office had approved the first report already. Both files and both answers may come in any order.
TEST_F(AgreementTest, WhatWasApprovedHoldsThoughItWasTakenBack) {
    for (const bool firstAnswerFirst : {true, false}) {
        const QString name = firstAnswerFirst ? "何俊" : "李梅";
        SCOPED_TRACE(name.toStdString());
        unit.compute({name});
        const QString first = report(), answer = approve(first);
        takeBack(first);
        // The officer does it again, wrongly.
        unit.compute({name}, "E5804='09'", name);
        const QString second = report(), refusal = approve(second);
        EXPECT_EQ(refused, QStringList(name));
        for (const QString& file :
             firstAnswerFirst ? QStringList{answer, refusal} : QStringList{refusal, answer})
            take(file);
        expectAgreement();
        EXPECT_EQ(wageOf(unit.cn, name), firstAnswerFirst ? "22 06 646" : "19 12 1141");
        EXPECT_THROW(take(answer), std::runtime_error);
    }
}

// Each record is right for the post that the person had then. The unit's own calculation proves nothing.
TEST_F(AgreementTest, EveryOrderIsAuditedByTheStandardsOfItsTime) {
    const QString post =
        "update A007A001 set A0724='09',A0707='2026-02-10' where left(Status,1)='1' and Status2<>''";
    for (const bool isWrong : {true, false}) {
        unit.id = 1;
        unit.item = "1、正常晋升工资";
        unit.entered.clear();
        ASSERT_EQ(unit.compute({"何俊"}), 1);
        if (!isWrong) break;
        for (const char* table : {"GZ_A058A001", "GZ_CAL_A058A001"})
            unit.cn.Execute(
                QString("update %1 set E5805=E5805+100,C5804=C5804+100,E5881=E5881+100").arg(table));
        unit.id = 2;
        unit.item = "01、职务变动";
        unit.entered = post;
        ASSERT_EQ(unit.compute({"何俊"}), 1);
        const std::string before = wageOf(cn, "何俊");
        EXPECT_EQ(take(approve(report())).passed, 0);
        EXPECT_EQ(refused, QStringList("何俊"));
        EXPECT_EQ(wageOf(cn, "何俊"), before);
    }
    settle(2, "01、职务变动", {"何俊"}, post);
    EXPECT_EQ(wageOf(cn, "何俊"), "21 05 668");
}

// Years with a change each, and the ordinary rise at the end.
TEST_F(AgreementTest, ChangesFollowEachOther) {
    struct Change {
        int year, id;
        const char *item, *entered = "";
    };
    const struct {
        const char *category, *person;
        std::vector<Change> changes;
    } lives[] = {
        {"A001",
         "何俊",
         {{2026, 1, "1、正常晋升工资"},
          {2027, 2, "01、职务变动",
           "update A007A001 set A0724='09',A0707='2027-02-10' where left(Status,1)='1' and Status2<>''"},
          {2029, 1, "1、正常晋升工资"}}},
        {"A001", "冯小宁", {{2026, 4, "04、转正定级"}, {2028, 1, "1、正常晋升工资"}}},
        {"A002",
         "石磊",
         {{2026, 1, "2、正常晋升工资"},
          {2027, 2, "02、岗位变动",
           "update A030A002 set C3008='208',C3002='2027-02-10' where left(Status,1)='1' and Status2<>''"},
          {2028, 1, "2、正常晋升工资"}}},
        {"A002", "姚娜", {{2026, 4, "05、转正定级"}, {2027, 1, "2、正常晋升工资"}}},
        {"A021",
         "彭守田",
         {{2026, 1, "3、正常晋升工资"},
          {2027, 2, "03、技术等级变动",
           "update A013A021 set A1305='4',C1301='2027-02-10' where left(Status,1)='1' and Status2<>''"},
          {2029, 1, "3、正常晋升工资"}}},
        {"A021", "董小军", {{2026, 4, "06、转正定级"}, {2028, 1, "3、正常晋升工资"}}},
        // No standard knows these amounts.
        {"A003",
         "史万年",
         {{2026, 1, "4、离退休费调整", "update A058A003 set C5866=1234.5 where Status2<>''"},
          {2027, 1, "4、离退休费调整", "update A058A003 set C5866=1300 where Status2<>''"}}},
        {"A023",
         "段春梅",
         {{2026, 1, "6、公益性岗位工资调整", "update A058A023 set C5877=2100 where Status2<>''"}}},
    };
    for (const auto& [category, person, changes] : lives) {
        SCOPED_TRACE(person);
        unit.category = category;
        for (const Change& change : changes) {
            goTo(change.year);
            settle(change.id, change.item, {person}, change.entered);
        }
    }
}

}  // namespace
