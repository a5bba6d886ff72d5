/*
 * Drives the office's side of an approval step by step: a package of the unit is received, audited
 * against the office's standards, corrected or decided by hand, and then filed or given up. The
 * fixture keeps one business on the office's connection, and receive() comes before anything that
 * judges persons. Both file() and giveUp() close it, so the next package can be received.
 * failing() and told() turn findings into names and short texts to compare. answer() files and
 * lets the unit take the result, after which the wages of both databases can be compared.
 */
#include <gtest/gtest.h>

#include <QFile>

#include "common/Tables.h"
#include "exchange/tests/ReportingUnit.h"
#include "signoff/CBusiness.h"

using namespace signoff;
using testing::wageOf;

namespace {

const common::Rights all = common::Rights::everything();

struct ApprovalTest : testing::Test {
    ApprovalTest() { office.open(cn); }
    void receive() {
        // Reads whatever the unit reported last, so a test that needs an older report has to copy
        // the file first.
        exchange::Package package(unit.file);
        business.receive(package, all);
    }
    static QStringList failing(const std::vector<Finding>& findings) {
        QStringList out;
        for (const Finding& finding : findings)
            if (!finding.passes()) out << finding.name;
        return out;
    }
    // "E5805 646/700": computed and reported.
    static QString told(const Finding& finding) {
        QStringList out;
        // Just the wrong fields are told. A changed value that is null means that the approver
        // left the field alone; otherwise it follows after ">", as in "E5805 1141/1500>1142".
        for (const Difference& each : finding.differences)
            if (each.isWrong)
                out << each.field + " " + each.computed + "/" + each.reported +
                           (each.changed.isNull() ? "" : ">" + each.changed);
        return out.join(' ');
    }
    // The approver changes the reported wage of a grade, and audits again.
    std::string correct(const char* grade, const char* values) {
        // The mark limits the update to rows of the open package, so a settled record of the same
        // grade stays untouched.
        cn.Execute(
            QString("update A058A001 set %1 where E5806=? and %2").arg(values, business.package().marked()),
            {grade});
        // Tells the first finding only, which is enough for a package about one person. An empty
        // audit makes at() throw.
        return told(business.audit().at(0)).toStdString();
    }
    QVector<common::PersonKey> keys(const QStringList& names) {
        // The keys come in the order of the database and not in that of the names, and a name that
        // isn't in A001A001 is left out. Taking the first one needs a person who is there.
        QVector<common::PersonKey> out;
        for (const ado::Row row :
             cn.Execute("select B0110,A0100 from A001A001 where A0101 in ('" + names.join("','") + "')"))
            out << common::PersonKey{row.text(0), row.text(1)};
        return out;
    }
    // Files what passed, and lets the unit take the answer.
    exchange::SentPackages::Decided answer() {
        const QString file = unit.folder.filePath("answer");
        // Both sides are under test here: the office must be able to file, and the unit must be
        // able to read what was packed.
        EXPECT_TRUE(business.file(business::Filing::Append, [&](const QByteArray& packed) {
            exchange::Package::store(packed, file);
            return true;
        }));
        exchange::Package decided(file);
        return unit.sent.takeAnswer(decided);
    }
    int count(const QString& from) { return cn.value("select count(*) from " + from).toInt(); }

    testing::ReportingUnit unit;
    testing::Installation office;
    ado::Connection cn;
    // Members are built in the order of their declaration, so the business gets the connection
    // before the constructor's body opens it. It is also destroyed before the connection.
    CBusiness business{cn, "SA"};
};

// The whole road: 李梅 was given an amount that no standard knows.
TEST_F(ApprovalTest, TheWholeRoadOfAWageChange) {
    const std::string liMei = wageOf(unit.cn, "李梅");
    // The second argument is typed over the calculated wage of the person named in the third. The
    // other two keep what was calculated.
    ASSERT_EQ(unit.compute({"何俊", "李梅", "陈志明"}, "E5805=1500", "李梅"), 3);
    ASSERT_EQ(unit.report(), 3);

    receive();
    EXPECT_EQ(wageOf(cn, "何俊"), "0 rows");  // nothing of it is settled yet
    const std::vector<Finding> findings = business.audit();
    // The typed 1500 is 359 more than the 1141 of the standard. The basic wage and the increase
    // follow from it, so 2010 and 408 are 359 too high as well.
    EXPECT_EQ(failing(findings), QStringList("李梅"));
    for (const Finding& finding : findings)
        if (!finding.passes())
            EXPECT_EQ(told(finding).toStdString(), "E5805 1141/1500 C5804 1651/2010 E5881 49/408");
    EXPECT_EQ(business.names(true), QStringList({"陈志明", "何俊"}));
    // The approver and the day are entered for all three, also for the one who failed.
    EXPECT_EQ(count("A055A001 where M5512='SA' and M5513='2026-03-09' and " + business.package().marked()),
              3);
    const QString answer = unit.folder.filePath("answer");
    // The function gets the packed answer and reports by its result whether it could be stored.
    EXPECT_TRUE(business.file(business::Filing::Append, [&](const QByteArray& packed) {
        exchange::Package::store(packed, answer);
        return true;
    }));
    EXPECT_FALSE(business.isOpen());

    exchange::Package decided(answer);
    const auto out = unit.sent.takeAnswer(decided);
    EXPECT_EQ(out.passed, 2);
    // The reason names the first wrong field in words and adds how many there are in all.
    EXPECT_EQ(out.refused, QStringList("李梅（级别工资上报1500，计算为1141，共3处不同）"));
    // The approved wage is settled in both databases, while the refused one has fallen back to the
    // former record.
    for (ado::Connection* place : {&cn, &unit.cn}) {
        EXPECT_EQ(wageOf(*place, "何俊"), "22 06 646");
        EXPECT_EQ(wageOf(*place, "李梅"), liMei);
    }
    // She does it again, rightly.
    ASSERT_EQ(unit.compute({"李梅"}), 1);
    ASSERT_EQ(unit.report(), 1);
    receive();
    EXPECT_EQ(failing(business.audit()), QStringList());
    // An empty function stands in place of the one that stores the answer. Nothing is sent to the
    // unit here, and the office's wage is all that is looked at.
    EXPECT_TRUE(business.file(business::Filing::Append, {}));
    EXPECT_EQ(wageOf(cn, "李梅"), "19 12 1141");
}

TEST_F(ApprovalTest, AmountsOfAllStaffAreKnownToTheStandards) {
    // The typed value 1 can't be a real amount, so a pass would mean that the field isn't looked
    // up for that kind of staff.
    for (const auto& [category, item, names, typed, wrong] :
         {std::tuple("A002", "2、正常晋升工资", QStringList{"袁正清", "韦淑贞", "郝铁牛", "白凤仙"},
                     "I5809=1", "白凤仙"),
          {"A021", "3、正常晋升工资", QStringList{"邓长生", "彭守田", "曾玉兰"}, "I5807=1", "曾玉兰"}}) {
        unit.category = category;
        unit.item = item;
        ASSERT_EQ(unit.compute(names, typed, wrong), names.size());
        unit.report();
        receive();
        // Only the person with the typed amount may fail. The others show that the standards know
        // the right amounts of their kinds of staff.
        EXPECT_EQ(failing(business.audit()), QStringList(wrong)) << item;
        // The computed rows come from the unit as well; the standards are those of this office.
        const QString wages = "A058" + unit.category;
        // Now the computed rows hold the wrong amount, too, for everybody. An audit that merely
        // compared reported with computed rows would find no difference.
        cn.Execute("update c set " + QString(typed) + " from GZ_CAL_" + wages + " c");
        cn.Execute("update " + wages + " set " + typed + " where left(Status,1)='1' and " +
                   business.package().marked());
        EXPECT_EQ(failing(business.audit()).size(), names.size()) << item;
        // The package has to be given up before the next category can be received.
        business.giveUp();
    }
}

// No standard knows an allowance, but an ordinary rise doesn't change it.
TEST_F(ApprovalTest, AllowancesStayInAnOrdinaryRise) {
    unit.compute({"何俊", "李梅"}, "C5852=9999", "李梅");
    unit.report();
    receive();
    // Typed over the calculation, the allowance differs from what was computed and is refused.
    EXPECT_EQ(failing(business.audit()), QStringList("李梅"));
    business.giveUp();
    // What was entered before the calculation stands in it, too.
    unit.entered = "update A058A001 set C5852=500 where Status2<>'' and E5806='17'";
    // The entered statement meets the one of the two who is in grade 17. His computed record
    // contains the 500 as well, so he passes and the approver is told about the increase.
    unit.compute({"张文斌", "陈志明"});
    unit.report();
    receive();
    QStringList allowances;
    for (const Finding& finding : business.audit()) allowances << finding.name + finding.allowances;
    EXPECT_EQ(allowances, QStringList({"陈志明津贴等增加500", "张文斌"}));
}

// Neither what the unit types over its calculation nor what it typed before.
TEST_F(ApprovalTest, WhatTheUnitTypesIsNoGround) {
    const auto audited = [&] { return told(business.audit().at(0)).toStdString(); };
    // Hides the fixture's function of the same name: this one changes the reported rows of any
    // grade and category.
    const auto correct = [&](const QString& values) {
        cn.Execute("update A058" + unit.category + " set " + values + " where " +
                   business.package().marked());
        return audited();
    };
    unit.entered = "update A058A001 set E5806='20' where Status2<>''";
    unit.compute({"何俊"});
    unit.report();
    receive();
    // Grade 20 pays 776 where 22 pays 646. The difference of 130 returns in the basic wage, 1186
    // for 1056, and in the increase, 167 for 37.
    const std::string otherGrade = "E5805 646/776 E5806 22/20 C5804 1056/1186 E5881 37/167";
    EXPECT_EQ(audited(), otherGrade);
    // The office's own calculation must not take the typed grade for granted, so the findings stay
    // the same after it.
    business.calculate();
    EXPECT_EQ(audited(), otherGrade);
    business.giveUp();

    // The unit would run the statement again at the next calculation.
    unit.entered.clear();
    unit.compute({"李梅"}, "E5806='18',C5801=300", "李梅");
    unit.report();
    receive();
    // Nothing was computed for C5801, hence the empty place before "/300". It has no part in the
    // basic wage, which is off by the 100 of the wrong grade alone.
    const std::string wrong = "E5805 1141/1241 E5806 19/18 C5804 1651/1751 E5881 49/149 C5801 /300";
    EXPECT_EQ(audited(), wrong);
    business.calculate();
    EXPECT_EQ(audited(), wrong);
    // All five fields go back to what follows from grade 19. A single one left over would still be
    // told.
    EXPECT_EQ(correct("E5806='19',E5805=1141,C5804=1651,E5881=49,C5801=null"), "");
    business.giveUp();

    // No formula gives the post's grade and amount. The right ones pass without another calculation.
    unit.category = "A002";
    unit.item = "2、正常晋升工资";
    unit.entered = "update A058A002 set C5806='208',I5807=780 where Status2<>''";
    unit.compute({"方静"});
    unit.report();
    receive();
    EXPECT_EQ(audited(), "C5806 210/208 I5807 680/780");
    // 780 less 680 is 100, so both sums and the increase go down by 100 together with the amount
    // of the post.
    EXPECT_EQ(correct("C5806='210',I5807=680,C5804=C5804-100,C5877=C5877-100,E5881=E5881-100"), "");
}

// Nothing here knows such amounts, so the approver reads what they were.
TEST_F(ApprovalTest, EnteredWagesAreTold) {
    // The last value is the note for the approver. In the first case the amount goes from 680 to
    // 6800, which is 6120 more, and the total goes from 1415 to 7535. Without an earlier record
    // the note says so and gives the new total alone.
    for (const auto& [category, item, name, entered, told] :
         {std::tuple("A003", "4、离退休费调整", "邵桂英", "I5807=6800", "合计1415改为7535"),
          {"A003", "4、离退休费调整", "石宝玉", "E5803=12820", "原来没有工资记录，合计12820"},
          {"A023", "6、公益性岗位工资调整", "段春梅", "C5877=16000", "合计1500改为16000"}}) {
        unit.category = category;
        unit.item = item;
        unit.entered = QString("update A058%1 set %2 where Status2<>''").arg(category, entered);
        ASSERT_EQ(unit.compute({name}), 1);
        unit.report();
        receive();
        const std::vector<Finding> findings = business.audit();
        EXPECT_TRUE(findings.at(0).passes());
        EXPECT_EQ(findings[0].entered.toStdString(), told);
        // The increase goes with what the approver corrects.
        const QString wages = "A058" + unit.category, field = QString(entered).section('=', 0, 0);
        // The amount changes but the increase reported with it doesn't, so the record no longer
        // agrees with itself and fails.
        cn.Execute("update " + wages + " set " + field + "=1600 where " + business.package().marked());
        EXPECT_FALSE(business.audit().at(0).passes());
        business.giveUp();
    }
}

// The officer notices after the calculation that it's another post, and the wage follows.
TEST_F(ApprovalTest, APostEnteredLaterIsTheGround) {
    unit.id = 2;
    unit.item = "01、职务变动";
    unit.entered = "update A007A001 set A0724='09',A0707='2026-03-01' where Status2<>''";
    // The post is first entered as '09' and becomes '08' by this statement. The audit has to judge
    // the wage by the post that stands in the report.
    unit.changed = "update A007A001 set A0724='08' where Status2<>''";
    unit.compute({"何俊"});
    unit.report();
    receive();
    EXPECT_EQ(told(business.audit().at(0)).toStdString(), "");
}

TEST_F(ApprovalTest, NobodyPassesWithoutAnAudit) {
    unit.compute({"何俊", "陈志明"});
    unit.report();
    receive();
    // Neither an approval by hand nor a filing may come before the first audit.
    EXPECT_THROW(business.SetCheckResult(true, keys({"何俊"})), std::runtime_error);
    EXPECT_THROW(business.file(business::Filing::Append, {}), std::runtime_error);
    // An audit that breaks off decides nothing.
    cn.Execute("select * into ##kept from ZZ_JG_GWY_ZWGZ_FLDZW_STANDARDTABLE");
    // Without the table the audit fails on the way. Nobody may be marked as passed by the part
    // that was done before, so the result column M5524 has to be empty for the whole package.
    cn.Execute("drop table ZZ_JG_GWY_ZWGZ_FLDZW_STANDARDTABLE");
    EXPECT_THROW(business.audit(), std::exception);
    EXPECT_FALSE(business.isDecided());
    EXPECT_EQ(count("A055A001 where M5524<>'' and " + business.package().marked()), 0);
    // The audits that follow need the table again.
    cn.Execute("select * into ZZ_JG_GWY_ZWGZ_FLDZW_STANDARDTABLE from ##kept");
    // Without columns to compare nobody was checked.
    for (const char* fields : {"", "A058.E9999,A007.A0724"}) {
        // The first value names no columns at all, the second names ones that give nothing to
        // compare. Both persons have to fail, since a comparison of nothing would otherwise look
        // like agreement.
        cn.Execute("update GZ_SendScheme set Fields=?", {fields});
        EXPECT_EQ(failing(business.audit()).size(), 2) << fields;
    }
    EXPECT_EQ(business.names(true), QStringList());
}

// The disk may be full for a while.
TEST_F(ApprovalTest, WhatCannotBeGivenUpNowGoesWithTheNextPackage) {
    const std::string before = wageOf(cn, "何俊");
    unit.compute({"何俊"});
    unit.report();
    receive();
    business.audit();
    // Lets writes to temporary tables through and stops those to real ones, so giving up fails at
    // the first record that it would restore.
    cn.setWriteGuard([](const QString& table, ado::Connection::Write) { return table.startsWith("##"); });
    EXPECT_THROW(business.giveUp(), std::exception);
    cn.setWriteGuard({});
    // The business counts as closed and undecided even though its rows are still in the tables.
    EXPECT_FALSE(business.isOpen());
    EXPECT_FALSE(business.isDecided());
    // Receiving the next package has to clear away what was left, or the former wage wouldn't come
    // back in the end.
    receive();
    business.giveUp();
    EXPECT_EQ(wageOf(cn, "何俊"), before);
}

// What he decides about one person stands, and the unit reads why.
TEST_F(ApprovalTest, ARefusalByHandIsNoApproval) {
    unit.compute({"何俊", "陈志明"});
    unit.report();
    receive();
    const std::string before = wageOf(unit.cn, "何俊");
    business.audit();
    // He passes the audit and is refused by hand with a reason of the approver's own.
    business.SetCheckResult(false, keys({"何俊"}), "考核结果待定");
    EXPECT_EQ(business.names(true), QStringList("陈志明"));
    // A new calculation and audit find nothing wrong with him, yet they must not turn the refusal
    // into an approval.
    business.calculate();
    EXPECT_EQ(failing(business.audit()), QStringList());
    EXPECT_EQ(business.names(true), QStringList("陈志明"));
    const auto out = answer();
    EXPECT_EQ(out.passed, 1);
    EXPECT_EQ(out.refused, QStringList("何俊（考核结果待定）"));
    for (ado::Connection* place : {&cn, &unit.cn}) {
        EXPECT_EQ(wageOf(*place, "何俊"), before);
        EXPECT_EQ(wageOf(*place, "陈志明"), "17 11 1289");
    }
    // The unit keeps the reason beside its own record, with '3' as the state of the refusal.
    EXPECT_EQ(unit.count("GZ_A055A001 where M5504='3' and M5523='考核结果待定'"), 1);
}

// The unit learns what to correct, and the approver's own words stay.
TEST_F(ApprovalTest, WhoFailsTheAuditReadsWhy) {
    unit.compute({"何俊", "李梅", "陈志明"});
    unit.report();
    receive();
    const QString marked = business.package().marked();
    // The mark keeps the change to the rows of this package, as the person's settled records stand
    // in the same table.
    const auto change = [&](const QString& table, const QString& values, const QString& name) {
        cn.Execute("update " + table + " set " + values + " where A0100=? and " + marked,
                   {keys({name})[0].person});
    };
    const auto opinion = [&](const QString& name) {
        return cn.value("select M5523 from A055A001 where A0100=? and " + marked, {keys({name})[0].person})
            .toString()
            .toStdString();
    };
    // Both the received row and the copy of what was sent are changed, so the difference counts as
    // the unit's and is told as "reported". The change of A5510 below is made in one table only
    // and is told as a change during the approval.
    for (const char* table : {"A058A001", "GZ_A058A001"}) {
        change(table, "E5804='20',E5805=1500", "李梅");
        change(table, "E5805=1500", "何俊");
    }
    change("A055A001", "M5523='请附考核表'", "何俊");
    change("A055A001", "A5510='13'", "陈志明");
    business.audit();
    // Two fields are wrong: step 20 for 12 and 1500 for 1141. The text gives the first and the
    // number of both.
    EXPECT_EQ(opinion("李梅"), "档次上报20档，计算为12档，共2处不同");
    // His amount is wrong as well, but the words were entered before the audit and must not be
    // written over.
    EXPECT_EQ(opinion("何俊"), "请附考核表");
    EXPECT_EQ(opinion("陈志明"), "人员类别审批时改为机关技术工人，计算为公务员");
    // The next audit tells what is left.
    change("A058A001", "E5804='12'", "李梅");
    change("A055A001", "A5510='11'", "陈志明");
    business.audit();
    // With one difference left, the text has no count.
    EXPECT_EQ(opinion("李梅"), "级别工资上报1500，计算为1141");
    // What an audit wrote itself is removed when the reason is gone.
    EXPECT_EQ(opinion("陈志明"), "");
}

// Who came with the package goes altogether; who was here before keeps his records.
TEST_F(ApprovalTest, WhoIsTakenOutIsRefused) {
    // Removed from the office beforehand, so that this person is known there by the package alone.
    // The other one who is taken out has records of her own.
    cn.Call("vqxp_deleteUnit_or_Person",
            {"A001A001", "", keys({"陈志明"})[0].unit, keys({"陈志明"})[0].person, 0, 0});
    unit.compute({"何俊", "李梅", "陈志明"});
    unit.report();
    const std::string before = wageOf(unit.cn, "李梅");
    receive();
    business.audit();
    for (const char* name : {"陈志明", "李梅"}) business.takeOut(keys({name})[0]);
    // The list of persons and the next audit have to agree that one is left.
    EXPECT_EQ(cn.Execute(business.PersonKeySql()).RecordCount(), 1);
    EXPECT_EQ(business.audit().size(), 1);
    const auto out = answer();
    EXPECT_EQ(out.passed, 1);
    // The unit is told about both who were taken out, so none of its persons is left without an
    // answer.
    EXPECT_EQ(out.refused.size(), 2);
    EXPECT_TRUE(keys({"陈志明"}).isEmpty());
    for (ado::Connection* place : {&cn, &unit.cn}) {
        EXPECT_EQ(wageOf(*place, "何俊"), "22 06 646");
        EXPECT_EQ(wageOf(*place, "李梅"), before);
    }
}

// The first one was typed as 1500, and the second one hides it.
TEST_F(ApprovalTest, EveryOrderOfAPersonIsAudited) {
    const std::string before = wageOf(unit.cn, "李梅");
    unit.compute({"李梅"}, "E5805=1500", "李梅");
    // The second business is computed on top of the first, so the typed 1500 no longer stands in
    // the current record.
    unit.item = "8、级别晋升工资";
    ASSERT_EQ(unit.compute({"李梅"}), 1);
    // One person is reported, with two wage records, as the count below shows.
    ASSERT_EQ(unit.report(), 1);
    receive();
    EXPECT_EQ(count("A058A001 where " + business.package().marked()), 2);
    const std::vector<Finding> findings = business.audit();
    ASSERT_EQ(failing(findings), QStringList("李梅"));
    // The difference names the business it belongs to, which is the first one and not the latest.
    EXPECT_EQ(findings[0].differences[0].business, "1、正常晋升工资");
    EXPECT_EQ(told(findings[0]).toStdString(), "E5805 1141/1500 C5804 1651/2010 E5881 49/408");
    // A row that can't be compared is no better.
    cn.Execute("update A058A001 set E5805=1141,C5804=1651,E5881=49 where E5805=1500");
    // The second record brings 1188. Counted from the typed 1500 its increase was -312; counted
    // from the corrected 1141 it is 47.
    EXPECT_EQ(told(business.audit()[0]).toStdString(), "E5881 47/-312");
    cn.Execute("update A058A001 set E5881=47 where E5881=-312");
    EXPECT_EQ(failing(business.audit()), QStringList());
    // The scheme of the first item now names no columns. One record that can't be compared is
    // enough to fail the person, though the other one is right.
    cn.Execute("update GZ_SendScheme set Fields='' where BIName='1、正常晋升工资'");
    EXPECT_EQ(failing(business.audit()), QStringList("李梅"));
    EXPECT_EQ(answer().passed, 0);
    for (ado::Connection* place : {&cn, &unit.cn}) EXPECT_EQ(wageOf(*place, "李梅"), before);
}

// A report that the unit took back comes after the one that took its place.
TEST_F(ApprovalTest, AnOutdatedReportChangesNoWage) {
    unit.compute({"何俊", "李梅"});
    unit.report();
    // The next report writes to the same file, so the first one has to be copied to arrive late.
    const QString late = unit.folder.filePath("late");
    ASSERT_TRUE(QFile::copy(unit.file, late));
    unit.sent.takeBack(exchange::Package(late).letter());
    ASSERT_EQ(unit.report(), 2);
    receive();
    business.audit();
    // One of the two is approved and the other refused, which leaves just the first with a wage
    // that differs from the late report's starting point.
    business.SetCheckResult(false, keys({"李梅"}));
    EXPECT_EQ(answer().passed, 1);
    EXPECT_EQ(wageOf(cn, "何俊"), "22 06 646");

    exchange::Package package(late);
    business.receive(package, all);
    const std::vector<Finding> findings = business.audit();
    // The late report starts from 609 while the office has 646 by now, so it can't be judged for
    // him. She still has the wage that the report starts from and passes.
    EXPECT_EQ(failing(findings), QStringList("何俊"));
    // There are two findings and one of them fails. If the first passes, true serves as index 1,
    // otherwise false as index 0.
    EXPECT_EQ(findings[findings[0].passes()].unchecked.toStdString(),
              "原工资不同：级别工资上报时为609，本单位为646");
    EXPECT_TRUE(business.file(business::Filing::Append, {}));
    EXPECT_EQ(wageOf(cn, "何俊"), "22 06 646");
    EXPECT_EQ(wageOf(unit.cn, "何俊"), "22 06 646");
}

TEST_F(ApprovalTest, TheApproverHasTheLastWordButNotOverTheStandards) {
    unit.compute({"何俊", "李梅"}, "E5805=1500", "李梅");
    unit.report();
    receive();
    business.audit();
    business.SetCheckResult(false, keys({"何俊", "李梅"}));
    EXPECT_EQ(business.names(false).size(), 2);
    // The approver may take back his refusal of the one who passed the audit. The other one has a
    // wrong amount and stays refused.
    business.SetCheckResult(true, keys({"何俊", "李梅"}));
    EXPECT_EQ(business.names(false), QStringList("李梅"));
    // He corrects the amount with what follows from it, and the unit gets it so.
    cn.Execute("update A058A001 set E5805=1141 where E5805=1500");
    // The basic wage and the increase still contain the typed 1500, so the amount alone isn't
    // enough.
    EXPECT_EQ(failing(business.audit()), QStringList("李梅"));
    cn.Execute("update A058A001 set C5804=1651,E5881=49 where C5804=2010");
    EXPECT_EQ(failing(business.audit()), QStringList());
    // What changes afterwards is noticed.
    cn.Execute("update A058A001 set E5805=1142 where E5805=1141 and " + business.package().marked());
    EXPECT_THROW(business.file(business::Filing::Append, {}), std::runtime_error);
    const std::vector<Finding> findings = business.audit();
    ASSERT_EQ(failing(findings), QStringList("李梅"));
    EXPECT_EQ(told(findings[findings[0].passes()]).toStdString(), "E5805 1141/1500>1142");
    cn.Execute("update A058A001 set E5805=1141 where E5805=1142 and " + business.package().marked());
    EXPECT_EQ(failing(business.audit()), QStringList());
    // The unit is told the reported and the approved value of each of the three fields. The 1142
    // that stood there for a while doesn't appear.
    EXPECT_EQ(answer().changed,
              QStringList({"李梅　级别工资：1500.00 改为 1141.00", "李梅　基本工资：2010.00 改为 1651.00",
                           "李梅　增资额：408.00 改为 49.00"}));
}

// The unit gave one step too many, and a grade on it. Who corrects the step has the grade computed anew.
TEST_F(ApprovalTest, ACorrectedOrderIsTheGroundOfTheNext) {
    unit.compute({"何俊"}, "E5804='07'", "何俊");
    unit.item = "8、级别晋升工资";
    unit.compute({"何俊"});
    unit.report();
    receive();
    // With the step put right, the grade on top of it is computed from step 06 and gives 05 and
    // 668. Its basic wage is 1078, and 1078 less 1056 is 22. The unit had come to 1119 less 1093,
    // which is 26.
    EXPECT_EQ(correct("22", "E5804='06',E5805=646,C5804=1056,E5881=37"),
              "E5804 05/06 E5805 668/709 C5804 1078/1119 E5881 22/26");
    EXPECT_EQ(correct("21", "E5804='05',E5805=668,C5804=1078,E5881=22"), "");
    // A slip that was put right again leaves no trace.
    EXPECT_NE(correct("22", "C5804=1065,E5881=46"), "");
    EXPECT_EQ(correct("22", "C5804=1056,E5881=37"), "");
}

// The unit's assessments aren't those of this office. Each order is judged by what was there before it.
TEST_F(ApprovalTest, WhoIsNotDueByTheRecordsHereIsTold) {
    unit.compute({"何俊", "李梅"});
    unit.item = "8、级别晋升工资";
    unit.compute({"李梅"});
    unit.report();
    receive();
    const auto undue = [&](const char* result) {
        // Changes the office's result for 2023 of the one person who has two businesses. It stays
        // changed until the next call.
        cn.Execute("update A025A001 set A2520=? where year(A2510)=2023 and A0100=?",
                   {result, keys({"李梅"})[0].person});
        QStringList out;
        for (const Finding& finding : business.audit())
            if (finding.passes()) out << finding.name + finding.undue.join(',');
        return out;
    };
    EXPECT_EQ(undue("11"), QStringList({"李梅", "何俊"}));
    // With '14' for 2023 the later business isn't due any more, while the first one still is. She
    // passes nevertheless, as this is a note for the approver and not a mistake in an amount.
    EXPECT_EQ(undue("14"), QStringList({"李梅8、级别晋升工资", "何俊"}));
    // Without results for 2025 the office tells nobody as undue, though the '14' is still there.
    cn.Execute("delete from A025A001 where year(A2510)=2025");
    EXPECT_EQ(undue("14"), QStringList({"李梅", "何俊"}));
}

// With a post on top of both: each order is compared with what follows from the one below it.
TEST_F(ApprovalTest, EachOfSeveralOrdersFollowsTheOneBelow) {
    unit.compute({"何俊"}, "E5804='07'", "何俊");
    unit.item = "8、级别晋升工资";
    unit.compute({"何俊"});
    unit.id = 2;
    unit.item = "01、职务变动";
    unit.entered = "update A007A001 set A0724='09',A0707='2026-03-01' where Status2<>''";
    unit.compute({"何俊"});
    unit.report();
    receive();
    // Three orders lie on top of each other, in grades 22, 21 and 20. Only that of grade 21 is
    // told now: the one of grade 20 still agrees with the record below it as it stands.
    EXPECT_EQ(correct("22", "E5804='06',E5805=646,C5804=1056,E5881=37"),
              "E5804 05/06 E5805 668/709 C5804 1078/1119 E5881 22/26");
    // Now that the order of grade 21 is right, that of grade 20 no longer follows from it. 1166
    // less 1078 makes 88, where the unit had 1211 less 1119, which is 92.
    EXPECT_EQ(correct("21", "E5804='05',E5805=668,C5804=1078,E5881=22"),
              "E5804 04/05 E5805 686/731 C5804 1166/1211 E5881 88/92");
    EXPECT_EQ(correct("20", "E5804='04',E5805=686,C5804=1166,E5881=88"), "");
    // The office's own calculation gets through all three orders and agrees with the corrected
    // records.
    EXPECT_EQ(business.calculate().names, QStringList());
    EXPECT_EQ(failing(business.audit()), QStringList());
    EXPECT_EQ(answer().passed, 1);
    for (ado::Connection* place : {&cn, &unit.cn}) EXPECT_EQ(wageOf(*place, "何俊"), "20 04 686");
}

// A unit that gives two steps at once computes them so, too, and each step has its standard.
TEST_F(ApprovalTest, TheOfficeComputesForItself) {
    unit.compute({"何俊", "李梅"});
    unit.report();
    receive();
    // The received rows, the copy of what was sent and the unit's calculation are changed alike.
    // Step 07 with 683 is a pair that the standards know, so an audit without the office's own
    // calculation finds nothing.
    for (const char* table : {"A058A001", "GZ_A058A001", "GZ_CAL_A058A001"})
        cn.Execute(QString("update %1 set E5804='07',E5805=683 where E5806='22' and %2")
                       .arg(table, business.package().marked()));
    EXPECT_EQ(failing(business.audit()), QStringList());
    // She keeps what the unit computed: there is no step behind the one that she has here.
    cn.Execute("update A058A001 set E5804='20' where Status2='' and A0100=?", {keys({"李梅"})[0].person});
    // The names that calculate() answers are those it couldn't compute.
    EXPECT_EQ(business.calculate().names, QStringList("李梅"));
    const std::vector<Finding> findings = business.audit();
    // Both fail now, for different reasons: his step differs from the office's result, and for her
    // there is no such result to compare with.
    ASSERT_EQ(failing(findings), QStringList({"李梅", "何俊"}));
    EXPECT_EQ(told(findings[1]).toStdString(), "E5804 06/07 E5805 646/683");
    // Of her the approver has to know better; about him he can't decide.
    EXPECT_EQ(business.names(true), QStringList());
    // Shows in advance whom an approval by hand would reach. SetCheckResult() below has to keep to
    // the same choice though it is given both.
    EXPECT_EQ(business.choice(true, keys({"何俊", "李梅"})).names, QStringList("李梅"));
    business.SetCheckResult(true, keys({"何俊", "李梅"}));
    EXPECT_EQ(business.names(true), QStringList("李梅"));
    // Her approval by hand outlasts another audit.
    EXPECT_EQ(failing(business.audit()), QStringList("何俊"));
    const auto out = answer();
    EXPECT_EQ(out.passed, 1);
    EXPECT_EQ(out.refused, QStringList("何俊（档次上报7档，计算为6档，共2处不同）"));
}

TEST_F(ApprovalTest, TwoApproversDoNotMeet) {
    const auto take = [&](CBusiness& approval, const QString& name) {
        unit.compute({name});
        unit.report();
        exchange::Package package(unit.file);
        approval.receive(package, all);
    };
    // The second approver has a connection and a login of his own to the same office, so the two
    // packages can be open at the same time.
    ado::Connection second;
    office.open(second, "Wage", "LI");
    CBusiness other(second, "LI");
    take(business, "何俊");
    take(other, "李梅");
    // Each audit finds one person and not two, though both packages lie in the same tables.
    EXPECT_EQ(business.audit().size(), 1);
    EXPECT_EQ(other.audit().size(), 1);
    other.SetCheckResult(false, keys({"李梅"}));
    EXPECT_EQ(business.names(true), QStringList("何俊"));
    // Filing one package must neither settle nor drop the other one, whose refusal is still there
    // afterwards.
    EXPECT_TRUE(business.file(business::Filing::Append, {}));
    EXPECT_EQ(wageOf(cn, "何俊"), "22 06 646");
    EXPECT_EQ(other.names(false), QStringList("李梅"));
    other.giveUp();
    EXPECT_EQ(wageOf(cn, "李梅"), "19 11 1092");
}

// Other programs write persons' records during an approval, and move persons.
TEST_F(ApprovalTest, WhatOthersDoMeanwhileHidesNoAmount) {
    ASSERT_EQ(unit.compute({"何俊", "李梅"}, "E5805=1500", "李梅"), 2);
    unit.report();
    receive();
    // A record with the right amount stands before the reported one.
    const QString reported = " where left(Status,1)='1' and E5805=1500";
    // The copy is made while the reported record is current, so it keeps that mark when the
    // original loses it. With an empty Status2 it doesn't belong to the package, and the higher ID
    // keeps the two apart.
    cn.Execute("select * into ##added from A058A001" + reported);
    cn.Execute("update A058A001 set Status='0000000000'" + reported);
    cn.Execute("update ##added set E5805=1141,Status2='',ID=ID+1");
    common::copyRows(cn, "##added", "A058A001");
    // The unit part of his key changes in all tables of the category during the approval. The
    // person number stays, and by it the package has to find him again.
    for (const QString& table : common::tablesOfCategory(cn, "A001"))
        cn.Execute("update " + table +
                   " set B0110='0103' where A0100=(select A0100 from A001A001 where "
                   "A0101='何俊')");
    // The right amount in the added record must not hide that the reported one can no longer be
    // judged.
    EXPECT_EQ(failing(business.audit()), QStringList("李梅"));
    const QString answer = unit.folder.filePath("answer");
    EXPECT_TRUE(business.file(business::Filing::Append, [&](const QByteArray& packed) {
        exchange::Package::store(packed, answer);
        return true;
    }));
    // He is filed under his new unit with the approved wage.
    EXPECT_EQ(wageOf(cn, "何俊"), "22 06 646");
    EXPECT_EQ(wageOf(cn, "李梅"), "19 12 1141");  // the one that somebody added
    const std::string before = wageOf(unit.cn, "李梅");
    exchange::Package decided(answer);
    EXPECT_EQ(unit.sent.takeAnswer(decided).refused,
              QStringList("李梅（无法审核：上报的记录已不是当前记录）"));
    EXPECT_EQ(wageOf(unit.cn, "何俊"), "22 06 646");
    EXPECT_EQ(wageOf(unit.cn, "李梅"), before);
}

// A step that is missing is no first step.
TEST_F(ApprovalTest, AMissingStepHasNoStandard) {
    standards::gzbz standards(cn);
    // A step that exists has an amount for this post, so the zeros below come from the step and
    // not from an unknown post.
    EXPECT_GT(standards.GetJgJsgrGwgzStandard("0204", "1"), 0);
    // Neither an empty text nor one that isn't a number may be read as step 1 or any other, or a
    // record without a step would seem to have an amount.
    for (const char* step : {"", "x"}) {
        EXPECT_EQ(standards.GetJgJsgrGwgzStandard("0204", step), 0);
        EXPECT_EQ(standards.GetJgPtgrGwgzStandard(step), 0);
        EXPECT_EQ(standards.GetJgGwyJbgzStandard("22", step), 0);
    }
}

}  // namespace
