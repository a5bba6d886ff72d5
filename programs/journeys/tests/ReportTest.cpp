// Wage changes on their way between a unit and its superior office, while others go on working there.
// Whatever happens, both have the same orders and wages afterwards.
#include <gtest/gtest.h>

#include "common/Tables.h"
#include "dept/Organisation.h"
#include "exchange/tests/ReportingUnit.h"
#include "newcomers/Intake.h"
#include "signoff/CBusiness.h"
#include "signoff/Comparison.h"

namespace {

const common::Rights everything = common::Rights::everything();

struct ReportJourney : testing::Test {
    ReportJourney() { office.open(cn); }

    static void renumber(ado::Connection& place, const QString& code, const QString& newCode) {
        dept::Organisation organisation(place, {"Wage", "WageCalc"}, "SA");
        dept::Node bureau = organisation.structure().node(code);
        bureau.code = newCode;
        organisation.modify(code, bureau);
    }

    // All orders and wages of a person; offices count IDs on by themselves.
    QStringList wagesOf(ado::Connection& place, const QString& name) {
        QStringList out;
        for (const char* set : {"A055", "A058"}) {
            const common::SetTable table(set, unit.category);
            QStringList columns;
            for (const QString& column : common::columnsOf(place, table.name()))
                if (!column.startsWith('M') && column != "ID" && column != "B0110") columns << column;
            int row = 0;
            const ado::Recordset rows =
                place.Execute("select " + columns.join(',') + " from " + table.name() +
                                  " where B0110+A0100 in (select B0110+A0100 from " + table.main().name() +
                                  " where A0101=?) order by ID",
                              {name});
            for (const ado::Row each : rows) {
                QStringList values{QString(set) + " " + QString::number(++row)};
                for (int i = 0; i < columns.size(); ++i) values << each.text(i);
                out << values.join(' ');
            }
        }
        return out;
    }
    void expectAgreement(const QString& name) { EXPECT_EQ(wagesOf(unit.cn, name), wagesOf(cn, name)); }
    common::PersonKey find(const QString& name) {
        const ado::Recordset found = cn.Execute(
            "select B0110,A0100 from " + common::SetTable("A001", unit.category).name() + " where A0101=?",
            {name});
        return found.RecordCount() ? common::PersonKey{found.text("B0110"), found.text("A0100")}
                                   : common::PersonKey{};
    }
    void receive() {
        exchange::Package package(unit.file);
        business.receive(package, everything);
        business.audit();
    }
    exchange::SentPackages::Decided answer(business::Filing filing = business::Filing::Append) {
        const QString file = unit.folder.filePath("answer");
        EXPECT_TRUE(business.file(filing, [&](const QByteArray& packed) {
            exchange::Package::store(packed, file);
            return true;
        }));
        exchange::Package decided(file);
        return unit.sent.takeAnswer(decided);
    }

    testing::ReportingUnit unit;
    testing::Installation office;
    ado::Connection cn;
    signoff::CBusiness business{cn, "SA"};
};

// His wages since the reform are worked out anew, and stay a proposal until the office has passed him.
TEST_F(ReportJourney, ATransferredPersonIsRefusedCorrectedAndApproved) {
    const auto takeIn = [&](const char* post) {
        newcomers::Intake intake(
            {unit.calculation, unit.cn, "SA", "李梅"},
            business::BusinessSettings::read(unit.cn, 9, "12、工作调动人员工资确定", "C001", "A001"),
            {"F9,", ",A055,A058,"});
        const common::PersonKey person = find("刘建华");
        intake.take(person);
        unit.calculation.Execute("update A001A001 set C0117=?", {post});
        intake.enter(person, {});
        intake.reform();
        intake.compute();
        intake.save();
        return wagesOf(unit.calculation, "刘建华");
    };
    const QStringList before = wagesOf(unit.cn, "刘建华");
    EXPECT_GT(before.size(), 2);
    takeIn("209");
    EXPECT_EQ(wagesOf(unit.cn, "刘建华"), before);
    ASSERT_EQ(unit.report(), 1);
    receive();
    business.SetCheckResult(false, {find("刘建华")}, "职务不对");
    EXPECT_EQ(answer().refused, QStringList("刘建华（职务不对）"));
    for (ado::Connection* place : {&unit.cn, &cn}) EXPECT_EQ(wagesOf(*place, "刘建华"), before);

    const QStringList renewed = takeIn("210");
    for (ado::Connection* place : {&unit.cn, &cn}) EXPECT_EQ(wagesOf(*place, "刘建华"), before);
    ASSERT_EQ(unit.report(), 1);
    receive();
    EXPECT_EQ(business.names(true), QStringList("刘建华"));
    EXPECT_EQ(answer().passed, 1);
    expectAgreement("刘建华");
    EXPECT_EQ(wagesOf(unit.cn, "刘建华").size(), renewed.size());
}

// The office knows a teacher, who has become a manager at her school. It learns the post that her wage is
// paid by, and can't compute the wage without the rest of her records: then the approver decides.
TEST_F(ReportJourney, ATeacherBecomesAManager) {
    unit.category = "A002";
    const common::PersonKey person = find("夏雨");
    newcomers::Intake intake(
        {unit.calculation, unit.cn, "SA", "李梅"},
        business::BusinessSettings::read(unit.cn, 11, "10、工作调动人员工资确定", "C001", "A002"),
        {"F29,", ",A055,A058,"});
    intake.begin(*std::ranges::find(newcomers::kinds, std::string_view("OptSyxzgl"), &newcomers::Kind::name));
    intake.take(person);
    unit.calculation.Execute("update A001A002 set C0125='21',C0146='0307',C0150='2004-05-01'");
    common::Records(unit.calculation, {"A030", "A002"})
        .add(person, {{"C3002", QDate(2020, 5, 1)}, {"C3008", "107"}});
    intake.enter(person, {});
    intake.reform();
    intake.compute();
    intake.save();
    ASSERT_EQ(unit.report(), 1);

    const auto posts = [&](ado::Connection& place) {
        QString out;
        for (const ado::Row row : place.Execute(
                 "select C3008,left(Status,1) from A030A002 where A0100=? order by ID", {person.person}))
            out += row.text(0) + (row.text(1) == "1" ? "! " : " ");
        return out;
    };
    const QString known = posts(cn), settled = posts(unit.cn);
    receive();
    EXPECT_EQ(posts(cn), known.chopped(2) + " 107! ");
    EXPECT_EQ(business.names(true), QStringList("夏雨"));
    business.giveUp();
    EXPECT_EQ(posts(cn), known);

    receive();
    EXPECT_EQ(business.calculate().names, QStringList("夏雨"));
    business.audit();
    EXPECT_EQ(business.names(false), QStringList("夏雨"));
    business.SetCheckResult(true, {person});
    EXPECT_EQ(business.names(true), QStringList("夏雨"));
    EXPECT_EQ(answer().passed, 1);
    expectAgreement("夏雨");
    EXPECT_EQ(posts(cn), known.chopped(2) + " 107! ");
    EXPECT_EQ(posts(unit.cn), settled);
}

// Nobody here ever saw the wage that he starts from. Refused he is gone again, with the wrong record of his
// first report.
TEST_F(ReportJourney, WhomTheOfficeDoesNotKnowTheApproverDecides) {
    const common::PersonKey person = find("何俊");
    common::Records(cn, {"A001", "A001"}).removePerson(person);
    unit.cn.Execute("update A001A001 set A0114='错' where A0101='何俊'");
    for (const bool passes : {false, true}) {
        SCOPED_TRACE(passes);
        const QStringList reported = passes ? QStringList{"何俊"} : QStringList{"何俊", "李梅"};
        ASSERT_EQ(unit.compute(reported), reported.size());
        ASSERT_EQ(unit.report(), reported.size());
        receive();
        EXPECT_EQ(business.names(false), QStringList("何俊"));
        if (passes) business.SetCheckResult(true, {find("何俊")});
        const auto decided = answer();
        EXPECT_EQ(decided.passed, 1);
        if (!passes) {
            EXPECT_EQ(decided.refused, QStringList("何俊（审批单位没有他的原工资）"));
            EXPECT_EQ(find("何俊").person, "");
            unit.cn.Execute("update A001A001 set A0114='对' where A0101='何俊'");
        }
        expectAgreement(passes ? "何俊" : "李梅");
    }
    EXPECT_EQ(cn.value("select A0114 from A001A001 where A0101='何俊'").toString(), "对");
    EXPECT_EQ(testing::wageOf(cn, "何俊"), "22 06 646");
}

// The unit gets another code in both places before its report comes in, and once more in the office while the
// report is there.
TEST_F(ReportJourney, AUnitIsRenumberedMeanwhile) {
    const QStringList liMei = wagesOf(cn, "李梅");
    ASSERT_EQ(unit.compute({"何俊", "李梅"}), 2);
    ASSERT_EQ(unit.report(), 2);
    for (ado::Connection* place : {&unit.cn, &cn}) renumber(*place, "0101", "0105");
    receive();
    const common::PersonKey listed = find("李梅");
    renumber(cn, "0105", "0109");
    ASSERT_EQ(find("李梅").unit, "0109");
    // The list still has her under the old code.
    EXPECT_EQ(signoff::Comparison(cn, common::CodeBook(cn), business.package(), everything)
                  .of(listed)
                  .reported.size(),
              1u);
    const signoff::CBusiness::Choice choice = business.choice(false, {listed});
    EXPECT_EQ(choice.names, QStringList("李梅"));
    business.SetCheckResult(false, {listed}, "考核结果待定");
    EXPECT_EQ(business.names(true), QStringList("何俊"));
    EXPECT_EQ(cn.Execute(business.PersonKeySql()).RecordCount(), 2);
    EXPECT_EQ(answer().passed, 1);
    exchange::Package again(unit.file);  // for a lost answer
    EXPECT_FALSE(
        exchange::ReceivedPackages(cn, "LI").answer(again, common::Rights::read(cn, "LI")).isEmpty());
    for (const char* name : {"何俊", "李梅"}) expectAgreement(name);
    EXPECT_EQ(wagesOf(cn, "李梅"), liMei);
    EXPECT_EQ(testing::wageOf(cn, "何俊"), "22 06 646");
}

// Only the office has given the unit another code, and the unit has somebody new.
TEST_F(ReportJourney, ANewcomerComesIntoTheUnitThatHasAnotherCodeHere) {
    common::Records(cn, {"A001", "A001"}).removePerson(find("何俊"));
    const QString department = unit.cn.value("select E0122 from A001A001 where A0101='何俊'").toString();
    renumber(cn, "0101", "0109");
    for (const int report : {1, 2}) {
        SCOPED_TRACE(report);
        ASSERT_EQ(unit.compute({"何俊"}), 1);
        ASSERT_EQ(unit.report(), 1);
        if (report == 1) {  // a unit of another name is none that the office knows
            cn.Execute("update sr_department set description='市残联' where code='0109'");
            EXPECT_THROW(receive(), std::exception);
            cn.Execute("update sr_department set description='市人事局' where code='0109'");
        }
        receive();
        EXPECT_EQ(find("何俊").unit, "0109");
        EXPECT_EQ(cn.value("select E0122 from A001A001 where A0101='何俊'").toString(),
                  "0109" + department.mid(4));
        business.SetCheckResult(true, {find("何俊")});
        EXPECT_EQ(answer().passed, 1);
        expectAgreement("何俊");
        unit.id = 2;  // the next order is a new post
        unit.item = "01、职务变动";
        unit.entered =
            "update A007A001 set A0724='09',A0707='2026-02-10' where left(Status,1)='1' and Status2<>''";
    }
}

}  // namespace
