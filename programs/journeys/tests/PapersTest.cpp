/*
 * Computes wage businesses and a reform for named persons, then reads the printed forms, rosters,
 * summaries and workbooks back cell by cell. Their amounts are compared with sums from the
 * database or with figures given in the tables of cases. The fixture shares two numbers, the wage
 * before and after: a test sets them, and approvalForm, roster and summary compare every total
 * with them, so they must be right before any of the three is called. The category and item held
 * in the unit steer the printing as well and have to be set first.
 */
#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QTemporaryDir>

#include "common/WageAmounts.h"
#include "desktop/Messages.h"
#include "exchange/tests/ReportingUnit.h"
#include "files/Profile.h"
#include "reform/Procedures.h"
#include "reform/Reform.h"
#include "reports/FormPrinter.h"
#include "reports/SummaryTable.h"
#include "reports/VqxReport.h"
#include "sheetroll/OpenRoster.h"
#include "signoff/CBusiness.h"
#include "testing/Print.h"
#include "workbook/Workbook.h"

namespace {

using common::SetTable;

// What the office prints and sends is what people sign and are paid by: each paper of each business says what
// its rows say, whatever the wage consists of.
class PapersJourney : public testing::Test {
  protected:
    // HOME leads to the temporary folder, so what is written below it goes away with the test. The
    // printer and the report both work on the unit's connection, so they see what a test has just
    // computed.
    PapersJourney() {
        qputenv("HOME", home.path().toUtf8());
        printer.Init(unit.cn, common::Rights::everything());
        printer.setWithBuffers(true);
        report.SetConnection(unit.cn);
    }

    // Somebody who gets every allowance that the dictionary has.
    void giveAllowances(const QString& who) {
        const common::WageAmounts wage(unit.cn, {"A058", unit.category});
        QMap<QString, QString> written;
        QString values;
        for (const common::Field& field : wage.all()) {
            // Asks which totals the field counts towards; C5804 among them marks it as part of the
            // basic wage, which must stay as the standards give it.
            const auto totals = wage.totals({field.name});
            const bool isBasic = std::ranges::count(totals, QString("C5804"), &common::Field::name) > 0;
            if (isBasic || field.name == "E5831" || field.name == "C5877") continue;
            // Each field gets another amount: the first 10 more, the second 11, the third 12. With
            // equal amounts, two columns exchanged on a paper would go unnoticed. A null counts as
            // 0, since null plus a number would stay null.
            written[field.name] = QString("isnull(%1,0)+%2").arg(field.name).arg(10 + written.size());
            values += "," + field.name + "=" + written[field.name];
        }
        // Without a field to write, the statement would have an empty list, so nothing is
        // executed. The first comma is cut off by mid(1). The totals are built from the
        // expressions and not from the column names, because the right-hand sides of an SQL update
        // read the row as it was before.
        if (!values.isEmpty())
            unit.cn.Execute("update A058" + unit.category + " set " + values.mid(1) +
                                wage.assignments(written) + " where left(Status,1)='1' and A0100=?",
                            {who});
    }
    // Applies one sum to whichever table is named: the lasting records before a business, and
    // those with the prefix GZ_ after it. Both figures thus consist of the same parts and can be
    // subtracted. Only the current record counts, whose Status begins with 1; if there is none,
    // the result is 0.
    double paid(const QString& table, const QString& who) {
        const common::WageAmounts wage(unit.cn, {"A058", unit.category});
        return unit.cn
            .value("select " + wage.sum() + " from " + table + " where left(Status,1)='1' and A0100=?", {who})
            .toDouble();
    }

    // Rows and columns count from 1. Text that is no number, such as a dash or an empty cell,
    // gives 0.
    double at(const reports::Sheet& sheet, int row, int column) const {
        return sheet.text(row, column).toDouble();
    }
    // Column whose heading begins so; the n-th one.
    int column(const reports::Sheet& sheet, const QString& heading, int ordinal = 1) const {
        // Only heading rows are searched, from the top and from left to right. The ordinal is
        // lowered last in the chain of conditions, hence only at a match: asked for the second
        // "合计", the first match brings 2 down to 1 and the next one to 0, which is returned. Wide
        // spaces are removed first because headings are padded with them.
        for (int row = 1; row <= sheet.rowCount(); ++row)
            for (int i = 1; i <= sheet.columnCount() && sheet.rows[size_t(row - 1)].heading; ++i)
                if (sheet.cell({row, i}).isFirst() &&
                    QString(sheet.text(row, i)).remove(u'　').startsWith(heading) && --ordinal == 0)
                    return i;
        // A fatal assertion cannot be used in a function that returns a value. The failure is
        // recorded, and column 1 lets the caller go on with an index that exists.
        ADD_FAILURE() << "no column " << heading.toStdString();
        return 1;
    }

    // Checks the form twice over: the printed totals against the expected wage, and the amounts
    // listed above them against the same figures. A total that is right over wrong parts fails as
    // well. Column 2 holds the former amount, 4 the present one and 6 the increase.
    void approvalForm(int code, const common::PersonKey& key) {
        ASSERT_TRUE(printer.FillRegistrationForm(code, unit.category, report, key.unit, key.person));
        const reports::Sheet& sheet = report.sheet();
        double sums[2] = {};
        bool isAmount = false;
        for (int row = 1; row <= sheet.rowCount(); ++row) {
            const QString name = QString(sheet.text(row, 1)).remove(u'　');
            if (name == "合计") {
                EXPECT_EQ(at(sheet, row, 2), before);
                EXPECT_EQ(at(sheet, row, 4), after);
                EXPECT_EQ(at(sheet, row, 6), after - before);
                EXPECT_EQ(sums[0], before);
                EXPECT_EQ(sums[1], after);
                // The total ends the check, so whatever stands below it is not added. Coming to
                // the end of the sheet instead means that there was no total.
                return;
            }
            // A dash in the column of increases marks a row whose amounts are left out of the
            // sums.
            if (isAmount && sheet.text(row, 6) != "—")
                sums[0] += at(sheet, row, 2), sums[1] += at(sheet, row, 4);
            // Set after the addition, so the heading that ends in "项目" is not counted itself and
            // adding starts with the row below it.
            isAmount |= name.endsWith("项目");
        }
        ADD_FAILURE() << "no total";
    }

    // Expects a selection of exactly one person. The last two rows then have to show the same
    // amounts, and both are compared with the same figures.
    void roster(int code, const QString& persons) {
        ASSERT_TRUE(printer.FillRoster(code, unit.category, report, "", persons));
        const reports::Sheet& sheet = report.sheet();
        // The categories are compared as text: A001, A002, A003 and A021 come before "A022" and
        // have a column "合计"; from A022 on it is called "现工资".
        const int total = column(sheet, unit.category < "A022" ? "合计" : "现工资"),
                  rise = column(sheet, "月增资额");
        for (const int row : {sheet.rowCount() - 1, sheet.rowCount()}) {
            EXPECT_EQ(at(sheet, row, total), after);
            EXPECT_EQ(at(sheet, row, rise), after - before);
        }
    }

    // Builds its own table instead of printing into the shared report. In the last row, each of
    // the two totals must be right and must equal the sum of the columns that lead up to it.
    void summary(const QString& persons) {
        reports::SummaryTable table;
        table.setViewer({&unit.cn, {}, common::Rights::everything(), unit.category});
        table.setPersonSql(persons);
        table.SetBusiness(unit.item);
        const reports::Sheet sheet = table.sheet();
        // Two columns have the same heading: the first is the total before, the second the total
        // after.
        const int former = column(sheet, "合计"), present = column(sheet, "合计", 2), last = sheet.rowCount();
        // The end is not included. With the former total in column 10, sum(4, former) adds columns
        // 4 to 9, and the next sum starts at 11, so no total is added to its own parts.
        const auto sum = [&](int from, int to) {
            double out = 0;
            for (int i = from; i < to; ++i) out += at(sheet, last, i);
            return out;
        };
        EXPECT_EQ(at(sheet, last, former), before);
        EXPECT_EQ(sum(4, former), before);
        EXPECT_EQ(at(sheet, last, present), after);
        EXPECT_EQ(sum(former + 1, present), after);
        EXPECT_EQ(at(sheet, last, column(sheet, "增资额")), after - before);
        // The first cell must hold no digit, so a number from the item's name, such as the 1 in
        // "1、正常晋升工资", would be noticed there.
        EXPECT_FALSE(sheet.text(1, 1).contains(QRegularExpression("\\d")));
    }

    // The increase in a workbook for the superior office, or what it says, or what is said, in its place.
    QString workbookSays(int kind, bool isRoster, const QString& persons) {
        // Always gives text, so a number, a notice inside the workbook and a message instead of
        // one can be compared in the same way by the caller.
        sheetroll::Settings settings;
        settings.setViewer({&unit.cn, {}, common::Rights::everything(), unit.category});
        settings.AppPath = QCoreApplication::applicationDirPath() + "/bin";
        settings.IsApprove = true;
        settings.Condition = persons;
        // Has to exist before the workbook is made, because the path is learnt only from the
        // message that is caught here.
        desktop::Messages messages;
        isRoster ? OpenRoster(settings, sheetroll::RosterType(kind), nullptr)
                 : OpenSummary(settings, sheetroll::SummaryType(kind), nullptr);
        // The path is all that follows the first wide colon. A message without one yields an empty
        // path and is itself the answer, as when nobody meets the conditions.
        const QString path = messages.texts().value(0).section("：", 1);
        if (path.isEmpty()) return messages.texts().value(0);
        const workbook::Workbook book(path);
        if (!isRoster && book.cell(2, 1).toString().startsWith("本表不含")) return book.cell(2, 1).toString();
        // The heading is looked for in the first 11 rows and 39 columns, and the first cell that
        // ends in "增资额" decides.
        for (int row = 1; row < 12; ++row)
            for (int column = 1; column < 40; ++column)
                if (book.cell(row, column).toString().endsWith("增资额")) {
                    double sum = 0;
                    // Takes the 13 rows below the heading: for one in row 4, rows 5 to 17.
                    for (int below = row + 1; below < 14 + row; ++below) {
                        const QString name = book.cell(below, 2).toString();
                        // A roster may have a row that numbers its columns; there the second cell
                        // is a positive number, whereas a person's row has text that converts to
                        // 0. In a summary only a row of totals counts, and its word may stand in
                        // either of the first two cells, so both are joined before the ending is
                        // tested.
                        const bool isNumber = name.toInt() > 0,  // of a column
                            isTotal = (book.cell(below, 1).toString() + name).endsWith("计");
                        if (isRoster ? !isNumber : isTotal) sum += book.cell(below, column).toDouble();
                    }
                    // Written by the same conversion as the increase the caller expects, so 37
                    // becomes "37" on both sides.
                    return QString::number(sum);
                }
        return "no increase";
    }

    QTemporaryDir home;
    // Declared before the printer and the report, which use its connection, and therefore
    // destroyed after them.
    testing::ReportingUnit unit;
    reports::FormPrinter printer;
    reports::VqxReport report;
    // The wage of the person being checked, before and after the business; replaced for each case.
    double before = 0, after = 0;
};

TEST_F(PapersJourney, EveryPaperSaysWhatTheBusinessSays) {
    using namespace sheetroll;
    // One row for each business and person. The text in entered is a statement that stands for
    // what an officer would type in, such as a new post and its date; where it is empty, the
    // business needs no entry.
    const struct {
        int id;
        const char *category, *item, *person;
        double increase;  // by the standards
        const char* entered = "";
    } businesses[] = {
        {1, "A001", "1、正常晋升工资", "何俊", 37},
        {1, "A001", "8、级别晋升工资", "何俊", 59},
        {2, "A001", "01、职务变动", "何俊", 88,
         "update A007A001 set A0724='09',A0707='2026-02-10' where left(Status,1)='1' and Status2<>''"},
        {4, "A001", "04、转正定级", "冯小宁", 75},
        {5, "A001", "13、调整工资标准", "何俊", 50, "update tjGwy_zwgz_new set dc05=659 where jb='22'"},
        {1, "A002", "2、正常晋升工资", "石磊", 20},
        {2, "A002", "02、岗位变动", "石磊", 160,
         "update A030A002 set C3008='208',C3002='2026-02-10' where left(Status,1)='1' and Status2<>''"},
        {4, "A002", "05、转正定级", "姚娜", 56},
        {4, "A002", "05、转正定级", "崔小龙", 45},
        {1, "A002", "9、运动员年度升档", "康健", 20},
        {5, "A002", "14、调整工资标准", "石磊", 10, "update ZZ_01_SYDW_GLRY_XJGZ set gzbz=243 where xj='12'"},
        {1, "A021", "3、正常晋升工资", "彭守田", 30},
        {2, "A021", "03、技术等级变动", "彭守田", 81,
         "update A013A021 set A1305='4',C1301='2026-02-10' where left(Status,1)='1' and Status2<>''"},
        {4, "A021", "06、转正定级", "董小军", 175},
        {4, "A021", "08、学徒熟练期满半年工资", "董小军", 140},
        {5, "A021", "15、调整工资标准", "彭守田", 15, "update tjJggr_gwgz_new set djgz=210 where jb='0202'"},
        {1, "A003", "4、离退休费调整", "史万年", 200,
         "update A058A003 set C5868=isnull(C5868,0)+200 where Status2<>''"},
        {1, "A023", "6、公益性岗位工资调整", "段春梅", 100,
         "update A058A023 set C5877=C5877+100 where Status2<>''"},
        {1, "A024", "7、公益性岗位工资调整", "钟阿妹", 100,
         "update A058A024 set C5877=C5877+100 where Status2<>''"},
    };
    for (const auto& [id, category, item, person, increase, entered] : businesses) {
        SCOPED_TRACE(item);
        SCOPED_TRACE(person);
        unit.id = id;
        unit.category = category;
        unit.item = item;
        unit.entered = entered;
        const QString table = "A058" + unit.category,
                      persons =
                          QString("select B0110+A0100 from A001%1 where A0101='%2'").arg(category, person);
        const ado::Recordset found =
            unit.cn.Execute("select B0110,A0100 from A001" + unit.category + " where A0101=?", {person});
        const common::PersonKey key{found.text("B0110"), found.text("A0100")};
        // The same person comes up in several rows, so what an earlier business left in the
        // working tables is removed. Not every category has all five tables, hence the question to
        // sysobjects first.
        for (const QString set : {"A055", "A058", "A007", "A030", "A013"})
            if (unit.cn.value("select name from sysobjects where name=?", {"GZ_" + set + category}).isValid())
                unit.cn.Execute("delete from GZ_" + set + category);
        // The allowances are written to the lasting records and add up when a person returns in a
        // later row. The wage before is therefore read afresh after this call and not given in the
        // table of cases.
        giveAllowances(key.person);
        before = paid(table, key.person);
        ASSERT_EQ(unit.compute({person}), 1);
        after = paid("GZ_" + table, key.person);
        // Whatever allowances are paid are on both sides and cancel out, so the increase must be
        // exactly that of the standards.
        EXPECT_EQ(after - before, increase);

        const ado::Recordset papers =
            unit.cn.Execute("select DJb_List,HMCList,TJBList from GZ_BusinessItem where BIName=?", {item});
        // The item names its papers as lists of codes separated by commas, and the first of each
        // list is printed.
        approvalForm(papers.text("DJb_List").section(',', 0, 0).toInt(), key);
        roster(papers.text("HMCList").section(',', 0, 0).toInt(), persons);
        ASSERT_TRUE(printer.FillSummaryTable(report, papers.text("TJBList").section(',', 0, 0).toInt(),
                                             category, "2026-03-09", "", persons));
        EXPECT_EQ(at(report.sheet(), 5, 8), after - before);
        summary(persons);

        const QString rise = QString::number(after - before);
        // True for names with "晋升" only. The yearly rise of athletes is called "升档" and so counts
        // among the others, whose summary must say that it does not contain them.
        const bool isYearly = unit.item.contains("晋升");
        const auto summarised = [&](SummaryType type) {
            const QString text = workbookSays(type, false, persons);
            // For a promotion the whole text must be the amount; otherwise its first four
            // characters must be those of the notice, whatever follows them.
            EXPECT_EQ(isYearly ? text : text.left(4), isYearly ? rise : "本表不含");
        };
        // Only civil servants, workers and institution staff have workbooks to check here. A003,
        // A023 and A024 match no branch and end with the printed papers.
        if (unit.category == "A001") {
            EXPECT_EQ(workbookSays(CivilServantRoster, true, persons), rise);
            // The roster of promotions finds nobody for a first grading (4), lists the person
            // without an increase for new standards (5), and shows the full increase otherwise.
            EXPECT_EQ(workbookSays(PromotionRoster, true, persons), id == 4   ? "没有符合条件人员！"
                                                                    : id == 5 ? "0"
                                                                              : rise);
            summarised(OrganSummary);
        } else if (unit.category == "A021") {
            EXPECT_EQ(workbookSays(WorkerRoster, true, persons),
                      unit.item.contains("学徒") ? "没有符合条件人员！" : rise);
            summarised(OrganSummary);
        } else if (unit.category == "A002") {
            EXPECT_EQ(workbookSays(InstitutionRoster, true, persons), rise);
            summarised(InstitutionSummary);
        }
    }
}

// The first record of wages is that of the reform; what was paid until then stands in the main record.
TEST_F(PapersJourney, TheReformStartsFromTheWageBefore) {
    reform::registerProcedures();
    const files::Profile delivered(TEST_FOLDER "/../../payreform/beside/suite.ini");
    // The former wage is written as the sum of its parts, so one can see where the checked part
    // comes from: 326 + 295 + 230 + 16 is 867, and the 230 must be found again on the form.
    const struct {
        const char *category, *person;
        int form, roster;
        double before, after;
        const char *part, *amount;  // one that wages have no more
        const char* entered = "";
    } cases[] = {
        {"A001", "程国栋", 201, 302, 326 + 295 + 230 + 16, 1178, "原基础工资", "230"},
        {"A002", "余慧", 202, 303, 311 + 134, 997, "原津贴部分", "134"},
        {"A002", "江川", 202, 303, 319 + 137, 880 + 402, "原职务工资", "319", "C9539='100'"},
        {"A021", "任铁柱", 203, 304, 195 + 108 + 130, 925, "原奖金部分", "130"},
        {"A003", "石宝玉", 204, 305, 1012, 1012 + 270, "", ""},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.person);
        unit.category = each.category;
        const QString main = "A001" + unit.category,
                      persons = QString("select B0110+A0100 from %1 where A0101='%2'").arg(main, each.person);
        // The entries are kept per category: "ST_2006_" and A001 together make the key
        // ST_2006_A001.
        const auto entry = [&](const char* key) {
            return delivered.value("FILL_SUB_SETID", key + unit.category);
        };
        // Must come before the reform, which is to start from what was entered.
        if (*each.entered)
            unit.cn.Execute("update " + main + " set " + each.entered + " where A0101=?", {each.person});
        ASSERT_EQ(reform::run(unit.cn, {.category = unit.category,
                                        .persons = persons,
                                        .rights = common::Rights::everything(),
                                        .options = reform::payreform,
                                        .entries = entry("ST_2006_"),
                                        .sets = entry("fillSubSetIds_"),
                                        .officer = "李梅"})
                      .reformed,
                  1);
        const ado::Recordset found =
            unit.cn.Execute("select B0110,A0100 from " + main + " where A0101=?", {each.person});
        const common::PersonKey key{found.text("B0110"), found.text("A0100")};
        before = each.before;
        after = each.after;
        unit.item = "工资套改";
        // The first round checks the bare wages, the second adds 60 to both sides: 867 and 1178
        // become 927 and 1238, while the increase stays 311. The update follows the reform, so the
        // papers have to count the allowance into the former wage as well.
        for (const double allowance : {0, 60}) {  // somebody has it before and after
            if (allowance > 0)
                unit.cn.Execute("update A058" + unit.category + " set " +
                                    (unit.category == "A002" ? "C5877=C5877+60,C5866=60" : "C5801=60") +
                                    " where A0100=?",
                                {key.person});
            before += allowance;
            after += allowance;
            approvalForm(each.form, key);
            const reports::Sheet& sheet = report.sheet();
            // Searches from the bottom for the row of a part that was abolished. It must show its
            // former amount and nothing in the column of the present one. Where the case names no
            // part, the row is not used.
            int row = sheet.rowCount();
            while (row > 0 && sheet.text(row, 1) != each.part) --row;
            if (*each.part) {
                EXPECT_EQ(sheet.text(row, 2), each.amount);
                EXPECT_EQ(sheet.text(row, 4), "");
            }
            roster(each.roster, persons);
            summary(persons);
        }
    }

    // She worked then, and has had nothing else since.
    const QString whom = " where A0100 in (select A0100 from A001A003 where A0101='顾云芝')";
    // Takes away the later records and makes the remaining ones current, so that the reform is the
    // last thing that happened to her wage.
    unit.cn.Execute("delete from A058A003" + whom + " and ID>100");
    unit.cn.Execute("update A058A003 set Status='1000000000'" + whom);
    const ado::Recordset retired = unit.cn.Execute("select B0110,A0100 from A001A003" + whom);
    // The category is still A003 and the item still the reform, both left from the last case
    // above; the form and the roster here rely on that.
    before = 873;
    after = 410 + 832;
    approvalForm(204, {retired.text("B0110"), retired.text("A0100")});
    roster(305, "select B0110+A0100 from A001A003" + whom);
}

// Also who has no business, such as those who left their posts before they retired.
TEST_F(PapersJourney, EverybodyHasARegistrationFormAndALineInARoster) {
    // Takes the last person of each category by number, without computing anything first.
    for (const QString category : {"A001", "A002", "A003", "A021", "A022", "A023", "A024"}) {
        SCOPED_TRACE(category.toStdString());
        const ado::Recordset person =
            unit.cn.Execute("select top 1 B0110,A0100,A0101 from A001" + category + " order by ID desc");
        QSet<int> kinds;
        // Asks the report tables themselves which forms apply to the category, so a form added
        // there is checked too. Type 1 is printed for the person alone and type 2 for the whole
        // unit, where the name has to turn up among the others.
        for (const ado::Row form :
             unit.cn.Execute("select c.rptcode,t.rpttype from rpt_class c inner join rpt_table t on "
                             "t.rptcode=c.rptcode where t.rpttype in (1,2) and c.applytype like ?",
                             {"%" + category + "%"})) {
            const int code = int(form.integer(0)), kind = int(form.integer(1));
            kinds << kind;
            ASSERT_TRUE(kind == 1 ? printer.FillRegistrationForm(code, category, report, person.text("B0110"),
                                                                 person.text("A0100"))
                                  : printer.FillRoster(code, category, report, person.text("B0110")));
            bool isNamed = false;
            for (int row = 1; row <= report.RowCount(); ++row)
                isNamed |= report.GetCellText(row, 2) == person.text("A0101");
            EXPECT_TRUE(isNamed) << code;
        }
        // Both types must have occurred. Without this, a category for which no form is found would
        // pass with nothing checked.
        EXPECT_EQ(kinds.size(), 2);
    }
}

// A step and then a post: 646 and 410 a month become 668 and 480, from 609 and 410 before both.
TEST_F(PapersJourney, TheOfficeSeesWhatAllOrdersOfAReportAdd) {
    // The first business runs with the unit's initial settings; the second is computed on top of
    // it for the same person, and a single report then carries both.
    ASSERT_EQ(unit.compute({"何俊"}), 1);
    unit.id = 2;
    unit.item = "01、职务变动";
    unit.entered =
        "update A007A001 set A0724='09',A0707='2026-02-10' where left(Status,1)='1' and Status2<>''";
    ASSERT_EQ(unit.compute({"何俊"}), 1);
    ASSERT_EQ(unit.report(), 1);
    // The superior office has its own database and learns of the two businesses only from the
    // package.
    const testing::Installation superior;
    ado::Connection cn;
    superior.open(cn);
    signoff::CBusiness business(cn, "SA");
    exchange::Package package(unit.file);
    business.receive(package, common::Rights::everything());
    reports::SummaryTable table;
    table.setViewer({&cn, {}, common::Rights::everything(), "A001"});
    table.setPersonSql("select B0110+A0100 from A001A001 where A0101='何俊'");
    table.setBusinessData(true);
    const reports::Sheet sheet = table.sheet();
    // The wage before must be that before the first business, not the 646 between the two. The
    // increase is 668 + 480 - 1019 = 129: 37 from the step, and 22 and 70 from the post.
    EXPECT_EQ(at(sheet, sheet.rowCount(), column(sheet, "合计")), 609 + 410);
    EXPECT_EQ(at(sheet, sheet.rowCount(), column(sheet, "增资额")), 129);
    // Reasons and starting months of both businesses stand in one cell, in the order in which they
    // were computed.
    EXPECT_EQ(sheet.text(5, column(sheet, "变动原因")), "考核晋升档次、职务变动");
    EXPECT_EQ(sheet.text(5, column(sheet, "起薪时间")), "2026-01、2026-03");
    // Comes last, when all that was received has been read from the sheet.
    business.giveUp();
}

}  // namespace
