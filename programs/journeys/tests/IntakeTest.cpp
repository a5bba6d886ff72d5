// Somebody new in an office: from the wizard's save to the approval at the superior office and the next rise.
#include <gtest/gtest.h>

#include "exchange/tests/ReportingUnit.h"
#include "newcomers/Intake.h"
#include "reports/SummaryTable.h"
#include "signoff/CBusiness.h"

namespace {

// One case of the journey. The fields member is the text of an SQL set list, item names the
// business used for the later rise, and wage is an SQL expression over the alias w. The strings
// now and risen are what that expression must give after the approval and after the rise.
struct Newcomer {
    const char *kind, *category;
    int id;
    const char *fields, *item, *wage, *now, *risen;
    bool isYoung = false;
    // Assessment years up to and including this one get the result "24". Zero leaves the years as
    // they were proposed.
    int failedUntil = 0;
};

// Plays the wizard from begin to save for one person. Only kind, category, id, fields, isYoung and
// failedUntil are used, so a caller that checks wages itself may leave the other strings empty.
void takeIn(testing::ReportingUnit& unit, const Newcomer& newcomer, const QString& name = "新同志") {
    const auto settings = business::BusinessSettings::read(
        unit.cn, newcomer.id,
        unit.cn.value("select BIName from GZ_BusinessItem where BusinessID=?", {newcomer.id}).toString(),
        "C001", newcomer.category);
    const QString fills = QString(newcomer.category) == "A001" ? "F9," : "F29,";
    newcomers::Intake intake({unit.calculation, unit.cn, "SA", "李梅"}, settings, {fills, ",A055,A058,"});
    // The string_view makes find compare the text of the names, not pointers. The result is
    // dereferenced at once, so the kind of a case must be one of newcomers::kinds.
    intake.begin(
        *std::ranges::find(newcomers::kinds, std::string_view(newcomer.kind), &newcomers::Kind::name));
    const common::PersonKey person =
        common::Records(unit.calculation, intake.table("A001")).addPerson("0101", {{"A0101", name}});
    // There is no where clause: the set list reaches every row of this working table, which
    // therefore has to hold nobody but the person just added.
    unit.calculation.Execute("update " + intake.table("A001").name() + " set " + newcomer.fields);
    intake.enter(person, {.after2006 = newcomer.isYoung});
    // The same flag has already set after2006 in enter, so the two must agree: a young newcomer
    // starts without the reform, the others go through it.
    if (newcomer.isYoung)
        intake.beginWithoutReform();
    else
        intake.reform();
    // The years are read, changed and stored back before compute, so that the computation already
    // finds the changed results.
    auto years = assessments(unit.calculation, intake.kind(), person);
    for (newcomers::Assessment& each : years)
        if (each.year <= newcomer.failedUntil) each.result = "24";
    store(unit.calculation, intake.kind(), person, years);
    intake.compute();
    intake.save();
}

// Gives the current wage records of the newcomer, with Status2 straight after the wage and a blank
// between records. A second current record would turn "36" into "36 36", so comparing with a
// single value also proves that there is just one.
std::string wagesOf(ado::Connection& cn, const QString& category, const char* wage) {
    QStringList out;
    for (const ado::Row row :
         cn.Execute("select " + QString(wage) + ",isnull(w.Status2,'') from A058" + category +
                    " w inner join A001" + category +
                    " a on a.B0110=w.B0110 and a.A0100=w.A0100 where a.A0101='新同志' and "
                    "left(w.Status,1)='1'"))
        out << row.text(0) + row.text(1);
    return out.join(' ').toStdString();
}

// The approver sees from which wage he rises, though nobody has settled that.
void expectFittingSummary(ado::Connection& cn, const QString& category) {
    reports::SummaryTable table;
    table.setViewer({&cn, {}, common::Rights::everything(), category});
    table.setPersonSql("select B0110+A0100 from A001" + category + " where A0101='新同志'");
    table.setBusinessData(true);
    const reports::Sheet sheet = table.sheet();
    // Rows count from 1, so rowCount() is itself the last row. The increase stands in the last
    // column but one, and the new total directly before it.
    const int last = sheet.rowCount(), increase = sheet.columnCount() - 2;
    // Looks in row 4 for the first heading "合计", the total of the old wage. The loop has no other
    // end, so the sheet must have such a heading.
    int before = 1;
    while (sheet.text(4, before) != "合计") ++before;
    const auto amount = [&](int column) { return sheet.text(last, column).toDouble(); };
    EXPECT_GT(amount(before), 0);
    // The total found must lie before the new one. Otherwise the sum below would compare the new
    // total with itself plus the increase.
    EXPECT_LT(before, increase - 1);
    EXPECT_EQ(amount(before) + amount(increase), amount(increase - 1));
    // The increase shown must also be the one stored in the current wage record, not merely fit
    // the two totals.
    EXPECT_EQ(amount(increase), cn.value("select E5881 from A058" + category +
                                         " where left(Status,1)='1' and A0100 in (select A0100 from A001" +
                                         category + " where A0101='新同志')")
                                    .toDouble());
}

TEST(IntakeJourney, NewcomersAreReportedApprovedAndRise) {
    for (
        const Newcomer& newcomer : {
            // In the A001 cases the expected wage has two halves: 2305 to 2306 changes only the
            // second, while 1911 to 1810 changes both.
            Newcomer{
                "OptJggwy", "A001", 9,
                "A0141='1990-08-01',G0144='04',C0125='11',C0117='210',G0132='2000-05-01',G0107='10',G0142='4'",
                "8、级别晋升工资", "w.E5806+w.E5804", "1911", "1810"},
            Newcomer{
                "OptSyZyjs", "A002", 11,
                "A0141='1994-08-01',G0144='04',C0125='22',C0170='0102',C0151='2000-05-01',C9539='100',G0135=430",
                "2、正常晋升工资", "w.I5808", "36", "37"},
            Newcomer{"Optydy", "A002", 11, "A0141='2000-08-01',C0125='51',A8100='18',A3105='110',A3104='102'",
                     "9、运动员年度升档", "w.I5817", "10", "11", false, 2020},
            Newcomer{"OptJggwy", "A001", 9, "A0141='2015-07-01',G0144='04',C0125='11'", "1、正常晋升工资",
                     "w.E5806+w.E5804", "2305", "2306", true},
        }) {
        // Unit and office are made anew for each case, so the queries by name find only the
        // newcomer of this round.
        testing::ReportingUnit unit;
        testing::Installation office;
        ado::Connection cn;
        office.open(cn);
        takeIn(unit, newcomer);
        unit.category = newcomer.category;
        // Everything below needs the reported file, so a failure here ends the test instead of
        // going on to the next case.
        ASSERT_EQ(unit.report(), 1) << newcomer.kind;

        signoff::CBusiness business(cn, "SA");
        exchange::Package report(unit.file);
        business.receive(report, common::Rights::everything());
        expectFittingSummary(cn, newcomer.category);
        // The first round audits the figures as they were reported, the second after the office
        // has calculated them itself. Neither may find a wrong difference, and the calculation may
        // name nobody.
        for (const bool isComputedHere : {false, true}) {
            EXPECT_EQ(isComputedHere ? business.calculate().names : QStringList(), QStringList());
            for (const signoff::Finding& finding : business.audit())
                for (const signoff::Difference& each : finding.differences)
                    EXPECT_FALSE(each.isWrong)
                        << newcomer.kind << " " << each.field.toStdString() << " "
                        << each.computed.toStdString() << "/" << each.reported.toStdString()
                        << finding.unchecked.toStdString();
        }
        EXPECT_EQ(business.names(true), QStringList("新同志"));
        // The office's answer goes through a file: the callback writes it while the business is
        // filed, and only then can the unit open it and take over the decision.
        const QString answer = unit.folder.filePath("answer");
        EXPECT_TRUE(business.file(business::Filing::Append, [&](const QByteArray& packed) {
            exchange::Package::store(packed, answer);
            return true;
        }));
        exchange::Package decided(answer);
        EXPECT_EQ(unit.sent.takeAnswer(decided).passed, 1);
        // After the answer both databases must hold the same approved wage, the unit's own and
        // that of the office.
        for (ado::Connection* place : {&unit.cn, &cn})
            EXPECT_EQ(wagesOf(*place, newcomer.category, newcomer.wage), newcomer.now) << newcomer.kind;

        // Two years later, as everybody else.
        ado::setServerTime(QDateTime(QDate(2028, 3, 9), QTime(8, 0)));
        // The rise depends on assessments, so he gets one for each of the two years that ended
        // before the new server date.
        for (const int year : {2026, 2027})
            common::Records(unit.cn, {"A025", newcomer.category})
                .addForAll("select B0110+A0100 from A001" + unit.category + " where A0101='新同志'",
                           {{"A2510", QDate(year, 12, 1)}, {"A2520", unit.category == "A001" ? "12" : "22"}});
        unit.item = newcomer.item;
        // LimitExpr is used as a subquery giving unit and person keys. Checking it before compute
        // tells a person who isn't chosen as due from one whose wage comes out wrong.
        const QString due =
            business::BusinessSettings::read(unit.cn, 1, unit.item, "C001", unit.category).LimitExpr;
        EXPECT_TRUE(unit.cn
                        .value("select A0100 from A001" + unit.category +
                               " where A0101='新同志' and B0110+A0100 in (" + due + ")")
                        .isValid())
            << newcomer.kind;
        EXPECT_EQ(unit.compute({"新同志"}), 1);
        // The new wage is read from GZ_A058, where the computation leaves it. The approved record
        // in A058 isn't looked at here.
        EXPECT_EQ(unit.cn
                      .value("select " + QString(newcomer.wage) + " from GZ_A058" + unit.category +
                             " w where left(w.Status,1)='1'")
                      .toString()
                      .toStdString(),
                  newcomer.risen)
            << newcomer.kind;
    }
}

// Of each kind of staff, with all educations, on 9 March 2026. Workers get 450 for the first six
// months, and ordinary ones 550 then.
TEST(IntakeJourney, WhoIsOnProbationIsPaidByKindAndEducation) {
    // What stands in more is appended to the set list, so it must begin with a comma. The wages
    // follow from the start: on 9 March 2026 somebody from 2025-12-01 is in his fourth month and
    // gets 450, somebody from 2025-08-01 is past the sixth. With the extra tenth, 685 + 68.5 =
    // 753.5 is expected as 754.
    const struct {
        const char *kind, *category;
        int id;
        const char *staffKind, *education, *start;
        int wage;
        const char* more = "";
    } newcomers[]{
        {"OptJggwy", "A001", 9, "1B", "00", "2025-08-01", 845},
        {"OptJggwy", "A001", 9, "1B", "01", "2025-08-01", 770},
        {"OptJggwy", "A001", 9, "15", "04", "2025-08-01", 685},
        {"OptJggwy", "A001", 9, "15", "05", "2025-08-01", 655},
        {"OptJggwy", "A001", 9, "15", "07", "2025-08-01", 590},
        {"OptJgjsgr", "A021", 10, "16", "05", "2025-08-01", 620},
        {"OptJgjsgr", "A021", 10, "16", "11", "2025-12-01", 450},
        {"OptJgptgr", "A021", 10, "19", "07", "2025-08-01", 550},
        {"OptSyxzgl", "A002", 11, "2E", "01", "2025-08-01", 770},
        {"OptSyxzgl", "A002", 11, "25", "02", "2025-08-01", 710},
        {"OptSyZyjs", "A002", 11, "2F", "00", "2025-08-01", 845},
        {"OptSyZyjs", "A002", 11, "26", "04", "2025-08-01", 754, ",C9539='100'"},  // 685 and a tenth
        {"OptSyjsgr", "A002", 11, "29", "07", "2025-08-01", 590},
        {"OptSyjsgr", "A002", 11, "29", "04", "2025-12-01", 450},
        {"OptSyptgr", "A002", 11, "2A", "11", "2025-08-01", 550},
    };
    testing::ReportingUnit unit;
    testing::Installation office;
    ado::Connection cn;
    office.open(cn);
    // Reports and approvals go by category, so the expected names and wages are gathered that way:
    // five people in A001, three in A021 and seven in A002.
    QMap<QString, QStringList> names, wages;  // by category
    for (const auto& [kind, category, id, staffKind, education, start, wage, more] : newcomers) {
        // Kind and education together make a name that occurs once, such as OptSyZyjs04. Its
        // beginning "Opt" later separates the newcomers from the people who were in the tables
        // before.
        const QString name = QString(kind) + education, fields = QString("A0141='%1',G0144='%2',C0125='%3'%4")
                                                                     .arg(start, education, staffKind, more);
        // The bytes from toUtf8 live only until this call ends, which is enough because takeIn
        // doesn't keep the Newcomer. All of them are young here, so none goes through the reform.
        takeIn(unit, {kind, category, id, fields.toUtf8(), "", "", "", "", true}, name);
        names[category] << name;
        wages[category] << name + " " + QString::number(wage);
    }
    for (const QString& category : names.keys()) {
        unit.category = category;
        EXPECT_EQ(unit.report(), names[category].size());
        signoff::CBusiness business(cn, "SA");
        exchange::Package report(unit.file);
        business.receive(report, common::Rights::everything());
        EXPECT_EQ(business.calculate().names, QStringList());
        signoff::Wording wording(cn);
        // A failure is added for each person who doesn't pass, with the reason in words, and the
        // test goes on, so one run shows them all.
        for (const signoff::Finding& finding : business.audit())
            if (!finding.passes())
                ADD_FAILURE() << finding.name.toStdString() << " " << wording.reason(finding).toStdString();
        const QString answer = unit.folder.filePath("answer");
        EXPECT_TRUE(business.file(business::Filing::Append, [&](const QByteArray& packed) {
            exchange::Package::store(packed, answer);
            return true;
        }));
        exchange::Package decided(answer);
        EXPECT_EQ(unit.sent.takeAnswer(decided).passed, names[category].size());
        for (ado::Connection* place : {&unit.cn, &cn}) {
            QStringList found;
            for (const ado::Row row : place->Execute(
                     "select a.A0101,w.E5831 from A058" + category + " w inner join A001" + category +
                     " a on a.B0110=w.B0110 and a.A0100=w.A0100 where a.A0101 like 'Opt%' and "
                     "left(w.Status,1)='1' order by a.ID,a.A0100"))
                found << row.text(0) + " " + QString::number(row.value(1).toInt());
            // Both lists are sorted as text, since the query orders by ID and the cases by their
            // place in the table. Joined into one string, they show every differing person in a
            // single message.
            found.sort();
            wages[category].sort();
            EXPECT_EQ(found.join('\n').toStdString(), wages[category].join('\n').toStdString());
        }
    }
}

// The superior office knows him with another wage: the new one doesn't start from it.
TEST(IntakeJourney, WhoWasThereBeforeIsApprovedToo) {
    testing::ReportingUnit unit;
    testing::Installation office;
    ado::Connection cn;
    office.open(cn);
    const auto settings =
        business::BusinessSettings::read(unit.cn, 9, "12、工作调动人员工资确定", "C001", "A001");
    {
        // This person already has a record in the unit, so he is looked up there and taken by his
        // key, where a newcomer would be added.
        newcomers::Intake intake({unit.calculation, unit.cn, "SA", "李梅"}, settings, {"F9,", ",A055,A058,"});
        const ado::Recordset found = unit.cn.Execute("select B0110,A0100 from A001A001 where A0101='刘建华'");
        const common::PersonKey person{found.text("B0110"), found.text("A0100")};
        intake.take(person);
        intake.enter(person, {});
        intake.reform();
        intake.compute();
        intake.save();
    }
    ASSERT_EQ(unit.report(), 1);
    signoff::CBusiness business(cn, "SA");
    exchange::Package report(unit.file);
    business.receive(report, common::Rights::everything());
    // The findings themselves aren't checked: what counts is that he is still among the names
    // afterwards, although the office knows another wage.
    business.audit();
    EXPECT_EQ(business.names(true), QStringList("刘建华"));
}

}  // namespace
