/*
 * Plays rounds of report, approval and answer between two databases, that of a unit and that of
 * its superior office, and compares the wage records afterwards. A round goes from unit.compute()
 * through report(), approve() and take(), with files as the only link between the two sides.
 * settle() runs such a round for one business and ends with expectAgreement(). The category, id,
 * item and entered statement stay set on the unit until somebody changes them. The lists refused,
 * missing and doubtful are overwritten by the next approve(), so a test reads them before that.
 */
#include <gtest/gtest.h>

#include <QFile>

#include "common/Tables.h"
#include "exchange/tests/ReportingUnit.h"
#include "persons/TraPerson.h"
#include "signoff/CBusiness.h"

// Whatever happens on the way, a unit and its superior office pay everybody the same.
namespace {

using testing::wageOf;

struct AgreementTest : testing::Test {
    AgreementTest() { office.open(cn); }

    // A new file name for each report keeps the earlier files, which some tests deliver late or
    // out of order. A report about nobody counts as a failure.
    QString report() {
        unit.file = unit.folder.filePath(QString("report%1").arg(++files));
        EXPECT_GT(unit.report(), 0);
        return unit.file;
    }
    // The office files what its audit lets pass, in place of the former record every other time. Answers the
    // file for the unit.
    QString approve(const QString& report) {
        // The business lives for one approval, so whatever a later approval knows of an earlier
        // one has to come from the database.
        signoff::CBusiness business(cn, "SA");
        exchange::Package package(report);
        business.receive(package, common::Rights::everything());
        // Answers the names that don't pass. As a side effect it fills doubtful with those who
        // have something to be told about, even if they pass. It is cleared on each run and so
        // describes the last audit.
        const auto audit = [&] {
            QStringList out;
            doubtful.clear();
            for (const signoff::Finding& finding : business.audit()) {
                if (!finding.passes()) out << finding.name;
                if (!finding.undue.isEmpty() || !finding.allowances.isEmpty() ||
                    !finding.otherStarts().empty())
                    doubtful << finding.name + finding.undue.join(',') + finding.allowances;
            }
            return out;
        };
        // The audit runs before and after the office's own calculation, and both have to refuse
        // the same persons in the same order. A calculation that took over the unit's mistakes
        // would show as a name that vanishes from the second list.
        const QStringList before = audit();
        missing = business.calculate().names;
        refused = audit();
        EXPECT_EQ(refused, before);
        // The counter starts at 0, so the first filing gives 1 % 2 and overwrites, the second
        // gives 2 % 2 and appends, and so on.
        EXPECT_TRUE(business.file(++filed % 2 ? business::Filing::Overwrite : business::Filing::Append,
                                  [&](const QByteArray& packed) {
                                      exchange::Package::store(packed, report + "-answer");
                                      return true;
                                  }));
        return report + "-answer";
    }
    exchange::SentPackages::Decided take(const QString& answer) {
        exchange::Package package(answer);
        return unit.sent.takeAnswer(package);
    }
    // Answers an empty text for an item without a rule, also when the column holds nothing but
    // blanks.
    QString ruleOf(const QString& item) {
        return unit.cn.value("select LimitExpr from GZ_BusinessItem where BIName=?", {item})
            .toString()
            .trimmed();
    }
    qsizetype dueFor(const QString& item, const QStringList& names) {
        // The rule is a select that yields keys of unit and person joined together, so it can
        // stand inside an "in". Without a rule everybody counts as due, and the number of names is
        // the answer.
        const QString due = ruleOf(item);
        return due.isEmpty() ? names.size()
                             : unit.count("A001" + unit.category + " where A0101 in ('" + names.join("','") +
                                          "') and B0110+A0100 in (" + due + ")");
    }
    // One business from the unit to the office and back.
    void settle(int id, const QString& item, const QStringList& names, const QString& entered = {}) {
        SCOPED_TRACE(item.toStdString());
        // These settings outlast the round. The entered statement is assigned even when it is
        // empty, or the one of the round before would be run again.
        unit.id = id;
        unit.item = item;
        unit.entered = entered;
        EXPECT_EQ(dueFor(item, names), names.size());
        // A failing ASSERT leaves settle() but not the test that called it, so a broken round
        // doesn't keep the following ones from running.
        ASSERT_EQ(unit.compute(names), names.size());
        take(approve(report()));
        // The joined list is empty only if nobody was refused, left out by the calculation or told
        // about as doubtful.
        EXPECT_EQ(refused + missing + doubtful, QStringList());
        expectAgreement();
    }
    // Everybody has passed the years before.
    void goTo(int year) {
        // The table follows from the unit's category, so a test has to set the category before it
        // calls this.
        const QString results = "A025" + unit.category;
        // goTo(2029) enters a result of '12' for 2026, 2027 and 2028 in both databases. Persons
        // who have a result for a year are skipped, so a second call for a later year adds just
        // what is new. The ID is ten times the year, such as 20260. For 2026 itself the loop does
        // nothing.
        for (ado::Connection* place : {&unit.cn, &cn})
            for (int passed = 2026; passed < year && common::hasTable(cn, results); ++passed)
                place->Execute(
                    "insert into " + results +
                        "(B0110,A0100,ID,Status,A2510,A2520) select B0110,A0100,?,'0000000000',?,'12' "
                        "from A001" +
                        unit.category + " where B0110+A0100 not in (select B0110+A0100 from " + results +
                        " where year(A2510)=?)",
                    {passed * 10, QDate(passed, 12, 31), passed});
        // The date of the businesses comes from this clock, always the 9th of March of the year in
        // question.
        ado::setServerTime(QDateTime(QDate(year, 3, 9), QTime(8, 0)));
    }
    // The letter that names the package is read from the report file itself, so the file has to
    // exist still.
    void takeBack(const QString& report) { unit.sent.takeBack(exchange::Package(report).letter()); }

    // What somebody earns is the same in both places, with the dates that the next rise starts from.
    void expectAgreement() {
        for (const QString set : {"A055", "A058"}) {
            const QString table = common::SetTable(set, unit.category).name();
            // Columns that begin with M, the ID and the status columns are left out: the two
            // databases may differ in them without anybody being paid differently.
            QStringList columns;
            for (const QString& column : common::columnsOf(cn, table))
                if (!column.startsWith('M') && column != "ID" && !column.startsWith("Status"))
                    columns << column;
            // rowsOf() gets this in place of a table name, hence the brackets and the alias. It
            // takes the records that are current, with a Status beginning with 1, and whose
            // Status2 is empty, so rows of a pending business don't count.
            const QString current = "(select " + columns.join(',') + " from " + table +
                                    " where left(Status,1)='1' and isnull(Status2,'')='') q";
            EXPECT_EQ(testing::rowsOf(unit.cn, {current}), testing::rowsOf(cn, {current}));
        }
        // Posts and grades are added, whatever becomes of the wage before.
        for (const char* set : {"A007", "A013", "A030"})
            if (const QString table = set + unit.category; common::hasTable(cn, table))
                EXPECT_EQ(unit.count(table), cn.value("select count(*) from " + table).toInt()) << set;
    }

    testing::ReportingUnit unit;
    testing::Installation office;
    ado::Connection cn;
    QStringList refused, missing, doubtful;  // of the last approval
    // The first numbers the report files, the second counts the filings and decides by its parity
    // how the next one is done.
    int files = 0, filed = 0;
};

// The office had approved the first report already. Both files and both answers may come in any order.
TEST_F(AgreementTest, WhatWasApprovedHoldsThoughItWasTakenBack) {
    // Each order of the answers gets a person of its own, since a person's first round leaves a
    // changed wage behind.
    for (const bool firstAnswerFirst : {true, false}) {
        const QString name = firstAnswerFirst ? "何俊" : "李梅";
        SCOPED_TRACE(name.toStdString());
        unit.compute({name});
        // From here on the office pays the new wage, although the unit withdraws the report right
        // afterwards.
        const QString first = report(), answer = approve(first);
        takeBack(first);
        // The officer does it again, wrongly.
        unit.compute({name}, "E5804='09'", name);
        const QString second = report(), refusal = approve(second);
        EXPECT_EQ(refused, QStringList(name));
        // The approval has to win in both orders. Read first, it must survive the refusal that
        // follows; read second, it must still take effect though a refusal of the later report is
        // already in.
        for (const QString& file :
             firstAnswerFirst ? QStringList{answer, refusal} : QStringList{refusal, answer})
            take(file);
        expectAgreement();
        EXPECT_EQ(wageOf(unit.cn, name), firstAnswerFirst ? "22 06 646" : "19 12 1141");
        // An answer counts once. Taking the same file again has to fail and not repeat its
        // changes.
        EXPECT_THROW(take(answer), std::runtime_error);
    }
}

// Each record is right for the post that the person had then. The unit's own calculation proves nothing.
TEST_F(AgreementTest, EveryOrderIsAuditedByTheStandardsOfItsTime) {
    const QString post =
        "update A007A001 set A0724='09',A0707='2026-02-10' where left(Status,1)='1' and Status2<>''";
    // The first pass spoils the rise that lies below the change of post and expects a refusal. The
    // second computes the rise properly and leaves the loop with it unreported, so that settle()
    // below sends both orders together.
    for (const bool isWrong : {true, false}) {
        unit.id = 1;
        unit.item = "1、正常晋升工资";
        unit.entered.clear();
        ASSERT_EQ(unit.compute({"何俊"}), 1);
        if (!isWrong) break;
        // Amount, sum and increase go up by the same 100, in the reported and in the computed rows
        // alike. The record therefore agrees with itself and with the unit's calculation, and just
        // the office's standards can tell that it is wrong.
        for (const char* table : {"GZ_A058A001", "GZ_CAL_A058A001"})
            unit.cn.Execute(
                QString("update %1 set E5805=E5805+100,C5804=C5804+100,E5881=E5881+100").arg(table));
        unit.id = 2;
        unit.item = "01、职务变动";
        unit.entered = post;
        ASSERT_EQ(unit.compute({"何俊"}), 1);
        const std::string before = wageOf(cn, "何俊");
        // The change of post on top is computed from the spoiled rise. Nobody may pass, and the
        // office's wage has to stay as it was.
        EXPECT_EQ(take(approve(report())).passed, 0);
        EXPECT_EQ(refused, QStringList("何俊"));
        EXPECT_EQ(wageOf(cn, "何俊"), before);
    }
    settle(2, "01、职务变动", {"何俊"}, post);
    EXPECT_EQ(wageOf(cn, "何俊"), "21 05 668");
}

// No standard knows what a pension rises by, but both records do.
TEST_F(AgreementTest, AWrongRiseOfAPensionIsRefused) {
    unit.category = "A003";
    unit.item = "4、离退休费调整";
    unit.entered = "update A058A003 set C5865=isnull(C5865,0)+200 where Status2<>''";
    ASSERT_EQ(unit.compute({"史万年"}), 1);
    // C5865 grew by 200, so the increase E5881 is 200 in both tables. Setting both to 0 keeps them
    // equal to each other, and the office has to find the mistake by comparing the new record with
    // the former one.
    for (const char* table : {"GZ_A058A003", "GZ_CAL_A058A003"}) {
        EXPECT_EQ(unit.cn.value(QString("select E5881 from ") + table).toDouble(), 200);
        unit.cn.Execute(QString("update ") + table + " set E5881=0");
    }
    EXPECT_EQ(take(approve(report())).passed, 0);
    EXPECT_EQ(refused, QStringList("史万年"));
}

// Years with a change each, and the ordinary rise at the end.
TEST_F(AgreementTest, ChangesFollowEachOther) {
    struct Change {
        // The id and the item become those of the unit. An entered statement is run for the
        // pending records, which are the ones whose Status2 isn't empty.
        int year, id;
        const char *item, *entered = "";
    };
    // The changes of a person stand in the order of time, because each is computed from the record
    // that the one before left in both databases. Two changes may share a year.
    const struct {
        const char *category, *person;
        std::vector<Change> changes;
    } lives[] = {
        {"A001",
         "何俊",
         {{2026, 1, "1、正常晋升工资"},
          {2027, 2, "01、职务变动",
           "update A007A001 set A0724='09',A0707='2027-02-10' where left(Status,1)='1' and Status2<>''"},
          {2029, 1, "8、级别晋升工资"},
          {2029, 1, "1、正常晋升工资"}}},
        {"A001", "冯小宁", {{2027, 4, "04、转正定级"}, {2029, 1, "1、正常晋升工资"}}},
        {"A002",
         "石磊",
         {{2026, 1, "2、正常晋升工资"},
          {2027, 2, "02、岗位变动",
           "update A030A002 set C3008='208',C3002='2027-02-10' where left(Status,1)='1' and Status2<>''"},
          {2028, 1, "2、正常晋升工资"}}},
        {"A002", "姚娜", {{2027, 4, "05、转正定级"}, {2028, 1, "2、正常晋升工资"}}},
        {"A021",
         "彭守田",
         {{2026, 1, "3、正常晋升工资"},
          {2027, 2, "03、技术等级变动",
           "update A013A021 set A1305='4',C1301='2027-02-10' where left(Status,1)='1' and Status2<>''"},
          {2029, 1, "3、正常晋升工资"}}},
        {"A021",
         "董小军",
         {{2027, 4, "08、学徒熟练期满半年工资"}, {2027, 4, "06、转正定级"}, {2029, 1, "3、正常晋升工资"}}},
        // No standard knows these amounts.
        {"A003",
         "史万年",
         {{2026, 1, "4、离退休费调整", "update A058A003 set C5866=1234.5 where Status2<>''"},
          {2027, 1, "4、离退休费调整",
           "update A058A003 set C5866=1300,C5865=isnull(C5865,0)+200.1 where Status2<>''"}}},
        {"A023",
         "段春梅",
         {{2026, 1, "6、公益性岗位工资调整", "update A058A023 set C5877=2100 where Status2<>''"}}},
    };
    // A teacher, whose wages are raised by a tenth.
    for (ado::Connection* place : {&unit.cn, &cn}) {
        place->Execute("update A001A002 set C9539='100' where A0101='石磊'");
        // 620 and a tenth of it make 682, so both sums grow by the same 62. Without that the next
        // increase would be counted from a sum that doesn't belong to the amounts.
        place->Execute(
            "update A058A002 set I5807=682,C5804=C5804+62,C5877=C5877+62 where I5807=620 and A0100=(select A0100 from A001A002 where "
            "A0101='石磊')");
    }
    for (const auto& [category, person, changes] : lives) {
        SCOPED_TRACE(person);
        unit.category = category;
        for (const Change& change : changes) {
            // The years up to the change need their results first, or the person wouldn't be due
            // and settle() would fail at its first check.
            goTo(change.year);
            settle(change.id, change.item, {person}, change.entered);
        }
    }
}

// Personnel of both offices has entered a better post of December and a technical grade of January.
TEST_F(AgreementTest, ARiseOfJanuaryIsThatOfTheFormerPost) {
    // The fields and the values belong together by position. The wage is the amount of the former
    // post, which has to be there still after the rise.
    const struct {
        const char *category, *person, *item, *posts, *fields, *values;
        double wage;
    } cases[] = {
        {"A001", "何俊", "1、正常晋升工资", "A007A001", "A0724,E0705,A0707", "'08','3','2025-12-15'", 410},
        {"A021", "彭守田", "3、正常晋升工资", "A013A021", "A1305,C1301", "'4','2026-01-05'", 195},
    };
    for (const auto& [category, person, item, posts, fields, values, wage] : cases) {
        unit.category = category;
        for (ado::Connection* place : {&unit.cn, &cn}) {
            const QString key =
                QString(" where A0100=(select A0100 from A001%1 where A0101='%2')").arg(category, person);
            // The posts so far lose their mark as current before the new one is added, so the
            // person has one current post and not two.
            place->Execute(QString("update %1 set Status='0000000000'").arg(posts) + key);
            place->Execute(
                QString("insert into %1(B0110,A0100,ID,Status,%2) select B0110,A0100,900,'1000000000',"
                        "%3 from A001%4")
                    .arg(posts, fields, values, category) +
                key);
        }
        settle(1, item, {person});
        // The amount of the post stands in E5803 for category A001 and in E5811 for the other one
        // here. Had the rise used the newly entered post, the figure would differ from 410 or 195.
        EXPECT_EQ(
            cn.value(QString("select %1 from A058%2 where left(Status,1)='1' and A0100=(select A0100 from "
                             "A001%2 where A0101=?)")
                         .arg(category == QString("A001") ? "E5803" : "E5811", category),
                     {person})
                .toDouble(),
            wage);
    }
}

// For two years nobody did the businesses. Each gives the first rise that was missed, and the next one once
// that is approved.
TEST_F(AgreementTest, MissedRisesFollowEachOther) {
    // Each rise is written as the date it starts from and the two columns named in fields, such as
    // "2026-01-01 13 253".
    const struct {
        const char *category, *person, *fields;
        int year;
        std::vector<std::pair<QString, std::string>> rises;
    } late[] = {
        {"A002",
         "石磊",
         "I5808,I5809",
         2027,
         {{"2、正常晋升工资", "2026-01-01 13 253"}, {"2、正常晋升工资", "2027-01-01 14 273"}}},
        {"A001",
         "何俊",
         "E5804,E5805",
         2028,
         {{"1、正常晋升工资", "2026-01-01 06 646"},
          {"8、级别晋升工资", "2027-01-01 05 668"},
          {"1、正常晋升工资", "2028-01-01 06 709"}}},
    };
    for (const auto& [category, person, fields, year, rises] : late) {
        SCOPED_TRACE(person);
        unit.category = category;
        // The clock jumps over the years at once. In 2028 the first case of A001 therefore still
        // lacks a step of 2026, a grade of 2027 and a step of 2028.
        goTo(year);
        for (const auto& [item, wage] : rises) {
            // settle() checks that the person is due for this item before it computes, so the loop
            // also proves that the rises become due in the listed order.
            settle(1, item, {person});
            const ado::Recordset now = cn.Execute(
                QString("select convert(varchar(10),E5845,120),%1 from A058%2 where left(Status,1)='1' and "
                        "A0100=(select A0100 from A001%2 where A0101=?)")
                    .arg(fields, category),
                {person});
            EXPECT_EQ((now.row().text(0) + " " + now.row().text(1) + " " + now.row().text(2)).toStdString(),
                      wage);
        }
        // When the last missed rise is approved, none of the items may offer the person again.
        for (const auto& [item, wage] : rises) EXPECT_EQ(dueFor(item, {person}), 0);
    }
}

// Both offices load new amounts for posts, grades and scales. What somebody has comes onto them by a business
// of its own, before or after the rise of the same January; the next rise and the next post go on from there.
TEST_F(AgreementTest, NewStandardsArePaidAndNothingElseChanges) {
    // The wage lists the columns that expect() reads for the category. Their order decides the
    // order of the figures in the texts below.
    const struct {
        const char *category, *item, *rise, *wage;
    } staff[] = {
        {"A001", "13、调整工资标准", "1、正常晋升工资", "w.E5806,w.E5804,w.E5803,w.E5805"},
        {"A002", "14、调整工资标准", "2、正常晋升工资", "w.C5806,w.I5808,w.I5807,w.I5809"},
        {"A021", "15、调整工资标准", "3、正常晋升工资", "w.E5808,w.E5811,w.I5807"},
    };
    QString fields;
    // Reads the current records of the office as one line: E5504 and E5507, the columns of the
    // category, then the basic wage, the increase and the month from which it counts. The casts
    // drop decimals.
    const auto expect = [&](const char* name, const std::string& wage) {
        const ado::Recordset now =
            cn.Execute(QString("select o.E5504,o.E5507,%2,cast(w.C5804 as int),"
                               "cast(w.E5881 as int),convert(varchar(7),w.E5845,120) from A001%1 a,A055%1 o,"
                               "A058%1 w where o.A0100=a.A0100 and w.A0100=a.A0100 and left(o.Status,1)='1' "
                               "and left(w.Status,1)='1' and a.A0101=?")
                           .arg(unit.category, fields),
                       {name});
        QStringList values;
        for (int i = 0; i < int(now.columns().size()); ++i) values << now.row().text(i);
        EXPECT_EQ(values.join(' ').toStdString(), wage) << name;
    };
    for (ado::Connection* place : {&unit.cn, &cn}) {
        // A teacher, and somebody whose post of December is entered and not paid yet.
        place->Execute("update A001A002 set C9539='100' where A0101='方静'");
        // 748 is the 680 of the post with a tenth added, and 748 and 549 make the 1297 of both
        // sums.
        place->Execute(
            "update A058A002 set I5807=748,I5809=549,C5804=1297,C5877=1297 where left(Status,1)='1' and "
            "A0100=(select A0100 from A001A002 where A0101='方静')");
        place->Execute(
            "update A007A001 set Status='0000000000' where A0100=(select A0100 from A001A001 where "
            "A0101='赵永红')");
        place->Execute(
            "insert into A007A001(B0110,A0100,ID,Status,A0724,E0705,A0707) select B0110,A0100,900,"
            "'1000000000','09','3','2025-12-15' from A001A001 where A0101='赵永红'");
    }
    settle(1, "1、正常晋升工资", {"林志强"});
    // The rise stays pending in the unit's database, so the new standards have to be computed on
    // top of it and reported together with it.
    ASSERT_EQ(unit.compute({"许明"}), 1);  // nobody reports it yet
    for (const auto& each : staff) {
        unit.category = each.category;
        // As long as the amounts are the old ones, the rule of such an item must not find a single
        // person of the category.
        EXPECT_EQ(unit.count("A001" + unit.category + " where B0110+A0100 in (" + ruleOf(each.item) + ")"),
                  0);
    }
    // Both databases get the same amounts. If the unit alone had them, the office would compute
    // other wages and refuse the reports.
    for (ado::Connection* place : {&unit.cn, &cn})
        for (const char* amount :
             {"update tjGwy_zwgz_new set dc05=700,dc06=745 where jb='22'",
              "update tjGwy_zwgz_new set dc06=680 where jb='23'",
              "update tjGwy_zwgz_new set dc08=950 where jb='20'",
              "update ZZ_JG_GWY_ZWGZ_FLDZW_STANDARDTABLE set ldbz=480 where zw='10'",
              "update ZZ_JG_GWY_ZWGZ_LDZW_STANDARDTABLE set ldbz=600 where zw='09'",
              "update ZZ_02_SYDW_ZYJSRY_JBGZ_STANDARDTABLE set gzbz=700 where [岗位]='21'",
              "update ZZ_02_SYDW_ZYJSRY_JBGZ_STANDARDTABLE set gzbz=750 where [岗位]='20'",
              "update ZZ_01_SYDW_GLRY_XJGZ set gzbz=260 where xj='12'",
              "update ZZ_01_SYDW_GLRY_XJGZ set gzbz=285 where xj='13'",
              "update ZZ_01_SYDW_GLRY_XJGZ set gzbz=550 where xj='23'",
              "update tjJggr_gwgz_new set djgz=230,dc14=1100,dc15=1135 where jb='0202'"})
            place->Execute(amount);

    unit.category = "A001";
    fields = staff[0].wage;
    settle(5, staff[0].item, {"何俊", "林志强", "许明", "赵永红"});
    // Post 480 and grade 700 make 1180. The wage before was 410 and 609, together 1019, which
    // leaves an increase of 161. E5507 stays at 2024, because new standards don't use up the years
    // that the next rise needs.
    expect("何俊", "2022 2024 22 05 480 700 1180 161 2026-01");
    expect("林志强", "2021 2026 20 08 600 950 1550 174 2026-01");
    expect("许明", "2023 2026 23 06 480 680 1160 163 2026-01");
    // Grade and step keep their 750, and the post goes from 410 to 480, so the increase is 70. The
    // post entered in December has no effect until its own business is done.
    expect("赵永红", "2022 2025 21 07 480 750 1230 70 2026-01");
    // Who has been brought onto the new amounts isn't due again. The last name was never settled
    // and isn't due either.
    EXPECT_EQ(dueFor(staff[0].item, {"何俊", "林志强", "许明", "赵永红", "陈志明"}), 0);
    settle(1, staff[0].rise, {"何俊"});
    // The next step starts from the new amounts: 745 less 700 gives 45. Now E5507 moves on to
    // 2026.
    expect("何俊", "2022 2026 22 06 480 745 1225 45 2026-01");
    settle(2, "01、职务变动", {"赵永红"});
    // The change of post goes on from 1230 to 1256, an increase of 26.
    expect("赵永红", "2022 2025 20 06 480 776 1256 26 2026-01");

    unit.category = "A002";
    fields = staff[1].wage;
    settle(5, staff[1].item, {"石磊", "方静"});
    expect("石磊", "2020 2025 211 12 700 260 960 107 2026-01");
    // A teacher gets a tenth more on the new amounts as well: 750 becomes 825 and 550 becomes 605.
    // That makes 1430, and 1430 less the former 1297 is 133.
    expect("方静", "2013 2025 210 23 825 605 1430 133 2026-01");
    settle(1, staff[1].rise, {"石磊"});
    expect("石磊", "2020 2026 211 13 700 285 985 25 2026-01");

    unit.category = "A021";
    fields = staff[2].wage;
    settle(5, staff[2].item, {"彭守田"});
    // 230 and 1100 make 1330, which is 135 more than the 1195 before.
    expect("彭守田", "2006 2024 14 230 1100 1330 135 2026-01");
    settle(1, staff[2].rise, {"彭守田"});
    expect("彭守田", "2006 2026 15 230 1135 1365 35 2026-01");
}

// Nobody can look up the amounts below an order that brings new ones, but typed ones aren't the unit's
// result.
TEST_F(AgreementTest, NewStandardsHideNoTypedWage) {
    const QStringList names{"何俊", "许明"};
    // The wrong amount lies in the rise, which is still pending when the new standards arrive.
    ASSERT_EQ(unit.compute(names, "E5805=9999", "何俊"), 2);
    // The new amount has a fraction, so this also shows that it reaches the record without being
    // rounded.
    for (ado::Connection* place : {&unit.cn, &cn})
        place->Execute("update tjGwy_zwgz_new set dc06=745.6 where jb in ('22','23')");
    unit.id = 5;
    unit.item = "13、调整工资标准";
    ASSERT_EQ(unit.compute(names), 2);
    // The answer isn't taken here, since only the judgement of the office matters.
    approve(report());
    EXPECT_EQ(refused, QStringList{"何俊"});
    EXPECT_EQ(wageOf(cn, "许明"), "23 06 745.6");
}

// Two passed years were full for January 2026, and five for 2027. New standards of July 2027 change no order.
TEST_F(AgreementTest, AMissedStepComesBeforeALaterGradeAlsoAfterNewStandards) {
    goTo(2028);
    // In both calls the step is due and the grade isn't. Whoever offered the grade first would
    // compute it from a step that the person should have had before.
    const auto expectOrder = [&] {
        EXPECT_EQ(dueFor("1、正常晋升工资", {"何俊"}), 1);
        EXPECT_EQ(dueFor("8、级别晋升工资", {"何俊"}), 0);
    };
    expectOrder();
    const QString whose = " from A001A001 where A0101='何俊'";
    // The first record keeps 2022 and 2024 as the years to count from, though the wage itself
    // dates from July 2027. The order of the rises has to follow those years and not the date.
    // Only the unit's database is changed, since dueFor() asks there.
    for (const auto& [table, columns, values] :
         {std::tuple("A055A001", "A5510,A5515,A5545,E5504,E5507", "'11','1F','2027-07-01','2022','2024'"),
          {"A058A001", "E5806,E5804,E5803,E5805,E5845", "'22','05',480,700,'2027-07-01'"}}) {
        // The record so far must give up its mark as current before the new one takes its place.
        unit.cn.Execute(QString("update %1 set Status='0000000000' where A0100=(select A0100").arg(table) +
                        whose + ")");
        unit.cn.Execute(QString("insert into %1(B0110,A0100,ID,Status,%2) select B0110,A0100,9000,"
                                "'1000000000',%3")
                            .arg(table, columns, values) +
                        whose);
    }
    expectOrder();
}

// He moves while his report is under way. The office hears of it before it takes the next one.
TEST_F(AgreementTest, WhoMovesMeanwhileIsPaidAlike) {
    // The key is looked up at each call, because a move changes the unit part of it.
    const auto move = [](ado::Connection& place, const QString& to = "0102",
                         const QString& department = "010202") {
        const ado::Recordset found = place.Execute("select B0110,A0100 from A001A001 where A0101='何俊'");
        for (const persons::Moved& moved :
             persons::TraPerson(place, "A001")
                 .Transfer({{{found.text("B0110"), found.text("A0100")}, to, department, ""}}))
            EXPECT_EQ(moved.refusal, "");
    };
    ASSERT_EQ(unit.compute({"何俊", "陈志明"}), 2);
    const QString first = report();
    move(unit.cn);
    // The answer still names him by the unit he was reported from, and the unit has to find him
    // after his move.
    EXPECT_EQ(take(approve(first)).passed, 2);
    EXPECT_EQ(wageOf(unit.cn, "何俊"), "22 06 646");

    goTo(2028);
    ASSERT_EQ(unit.compute({"何俊", "陈志明"}), 2);
    const QString second = report();
    // This report names him in his new unit, where the office doesn't have him yet. The same file
    // is accepted once the office has moved him, so the failed attempt must leave nothing behind
    // that blocks it.
    EXPECT_THROW(approve(second), std::runtime_error);
    move(cn);
    EXPECT_EQ(take(approve(second)).passed, 2);
    EXPECT_EQ(wageOf(unit.cn, "何俊"), "22 07 683");
    expectAgreement();

    // Both have moved him since the report was made.
    goTo(2030);
    ASSERT_EQ(unit.compute({"何俊", "陈志明"}), 2);
    const QString third = report();
    // The report is older than the move on both sides. The office has to find him by it, and the
    // unit has to find him by the answer.
    for (ado::Connection* place : {&unit.cn, &cn}) move(*place, "0101", "010101");
    EXPECT_EQ(take(approve(third)).passed, 2);
    expectAgreement();
}

// The unit moves him to the retired and reports his first pension. The office knows him where he worked.
TEST_F(AgreementTest, WhoRetiresIsPaidOnce) {
    // Compares whole histories and not just the current record, since the former wages have to
    // move with him. The ID is compared here, too.
    const auto rows = [](ado::Connection& place, const QString& table) {
        QStringList columns;
        for (const QString& column : common::columnsOf(place, table))
            if (!column.startsWith('M') && column != "Status2") columns << column;
        return testing::rowsOf(place, {"(select " + columns.join(',') + " from " + table +
                                       " where A0100 in (select A0100 from A001A003 where A0101='何俊')) q"});
    };
    const ado::Recordset found = unit.cn.Execute("select B0110,A0100 from A001A001 where A0101='何俊'");
    // Counted before the move, because the unit's rows in A058A001 are deleted with it.
    const int wages = unit.count("A058A001 where A0100='" + found.text("A0100") + "'");
    EXPECT_EQ(
        persons::TraPerson(unit.cn, "A001")
            .TransferTo("A003", {{found.text("B0110"), found.text("A0100")}}, persons::TraPerson::Delete)[0]
            .refusal,
        "");
    unit.category = "A003";
    settle(1, "4、离退休费调整", {"何俊"}, "update A058A003 set C5866=1234.5 where Status2<>''");
    for (const char* table : {"A055A003", "A058A003"})
        EXPECT_EQ(rows(cn, table), rows(unit.cn, table)) << table;
    // His former wage records and the one new pension make up the total. Two rounds of the same
    // records would give more.
    EXPECT_EQ(rows(cn, "A058A003").size(), wages + 1);
    // A value without a row is invalid. The office must not keep him in the working category as
    // well, or he would be paid twice.
    EXPECT_FALSE(cn.value("select A0100 from A001A001 where A0101='何俊'").isValid());
    EXPECT_FALSE(cn.value("select A0100 from A058A001 where A0100=?", {found.text("A0100")}).isValid());
}

// A step that fails at one of its writes can be done again, and both offices are as they were.
TEST_F(AgreementTest, AFailureAtAnyWriteChangesNothing) {
    ASSERT_EQ(unit.compute({"何俊"}), 1);
    const QStringList tables{"A055A001",       "A058A001",           "GZ_A055A001",      "GZ_A058A001",
                             "GZ_SentPackage", "GZ_ReceivedPackage", "GZ_ReceivedPerson"};
    // Runs a step again and again, with one write failing each time, until it gets through. After
    // each failure the tables have to be as they were before.
    const auto repeat = [&](ado::Connection& place, const std::function<void()>& step) {
        const QStringList before = testing::rowsOf(place, tables);
        // The failing write is number 0, then 7, then 14 and so on, which keeps the number of runs
        // small. The step succeeds when it has no write of that number any more.
        for (int failing = 0;; failing += 7) {
            int writes = 0;
            place.setWriteGuard([&](const QString&, ado::Connection::Write) { return writes++ != failing; });
            bool isDone = true;
            try {
                step();
            } catch (const std::exception&) {
                isDone = false;
            }
            // The guard refers to variables of this round, so it is removed before they go out of
            // scope.
            place.setWriteGuard({});
            if (isDone) return failing;
            EXPECT_EQ(testing::rowsOf(place, tables), before) << failing;
        }
    };
    // The answer is a multiple of 7. More than 1 means that the write numbered 0 failed at least
    // once; more than 10, as below, means that the one numbered 7 was reached as well.
    EXPECT_GT(repeat(unit.cn, [&] { unit.report(); }), 1);
    QString answer;
    EXPECT_GT(repeat(cn, [&] { answer = approve(unit.file); }), 10);
    EXPECT_GT(repeat(unit.cn, [&] { take(answer); }), 10);
    expectAgreement();
    EXPECT_EQ(wageOf(unit.cn, "何俊"), "22 06 646");
}

}  // namespace
