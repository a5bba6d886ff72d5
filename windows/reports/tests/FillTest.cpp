/*
 * Fills forms, rosters and statistics tables from a test database and checks the cells, the PDF
 * files and the exported workbooks. A printer reads through the connection with the rights it was
 * given and writes into one report view, whose cells the tests read by row and column, counted
 * from 1. A fill replaces what the view held, so values needed later are taken before the next
 * one. Server time stands still in July 2026, because ages and back pay rest on it. A failure
 * shows as a false result and as a collected message.
 */
#include <gtest/gtest.h>

#include <QBuffer>
#include <QFileInfo>
#include <QTemporaryDir>
#include <QTest>

#include "common/PersonKeys.h"
#include "desktop/Messages.h"
#include "forms/Catalogue.h"
#include "reports/FormFill.h"
#include "reports/FormPrinter.h"
#include "reports/RosterColumns.h"
#include "reports/SummaryTable.h"
#include "reports/VqxReport.h"
#include "testing/Dialogs.h"
#include "testing/FullDisk.h"
#include "testing/Installation.h"
#include "workbook/Workbook.h"

namespace {

using common::PersonKey;
using reports::RosterColumns;
using reports::Sheet;

class FillTest : public testing::Test {
  protected:
    FillTest() {
        installation.open(cn);
        // The clock is set before anything is filled, since ages and the month of back pay are
        // reckoned from it. The printer starts with all rights; tests of narrower ones call Init
        // again.
        ado::setServerTime(QDateTime(QDate(2026, 7, 15), QTime(9, 0)));
        printer.Init(cn, common::Rights::everything());
        report.SetConnection(cn);
    }
    // The server time isn't a member of this class; without the reset, later tests of the same run
    // would also live on 15 July 2026.
    ~FillTest() override { ado::setServerTime(std::nullopt); }

    PersonKey person(const char* name, const char* category = "A001") {
        const ado::Recordset row =
            cn.Execute("select B0110,A0100 from A001" + QString(category) + " where A0101=?", {name});
        return {row.text("B0110"), row.text("A0100")};
    }
    bool fill(int code, const PersonKey& key, const char* category = "A001") {
        return printer.FillRegistrationForm(code, category, report, key.unit, key.person);
    }
    // The text right of a label, whose blanks don't count.
    QString beside(const QString& label) const {
        const Sheet& sheet = report.sheet();
        const auto plain = [](QString text) { return text.remove(u'　').remove(u'\n'); };
        // The last column is left out, as nothing stands right of it. isFirst skips the covered
        // cells of a merged area, and the width leads past the whole area: a label in column 1
        // that spans 2 columns gives the text of column 3.
        for (int row = 1; row <= sheet.rowCount(); ++row)
            for (int column = 1; column < sheet.columnCount(); ++column)
                if (sheet.cell({row, column}).isFirst() && plain(sheet.text(row, column)) == label)
                    return sheet.text(row, column + sheet.cell({row, column}).columns);
        // A missing label gives a text of its own, so it can't be taken for an empty value.
        return "no " + label;
    }
    // Names stand in column 2 of a roster and must match whole. 0 means not found, as rows count
    // from 1.
    int rowOf(const QString& name) const {
        for (int row = 1; row <= report.RowCount(); ++row)
            if (report.GetCellText(row, 2) == name) return row;
        return 0;
    }

    testing::Installation installation;
    ado::Connection cn;
    reports::FormPrinter printer;
    reports::VqxReport report;
    desktop::Messages messages;
};

TEST_F(FillTest, ARegistrationFormShowsWhatIsRecorded) {
    ASSERT_TRUE(fill(101, person("李梅")));
    EXPECT_EQ(report.GetCellText(1, 1), "机关公务员登记表");
    EXPECT_EQ(beside("性别"), "女");
    // Born in December 1969, she is still 56 in July 2026, as that year's birthday is yet to come.
    EXPECT_EQ(beside("出生年月"), "1969.12\n（56岁）");
    EXPECT_EQ(beside("年度考核结果").section('\n', 0, 0), "2021年度　称职");
    EXPECT_EQ(report.pages().count(), 2);
    EXPECT_EQ(report.sheet().photos.size(), 1);

    // Nobody is chosen yet: the form is the unit's, and empty.
    ASSERT_TRUE(fill(101, {"0101", ""}));
    EXPECT_EQ(report.GetCellText(1, 1), "机关公务员登记表");
    EXPECT_EQ(beside("姓名"), "");
    testing::picture(report, "registration");
}

TEST_F(FillTest, NamesAreShortWhenAsked) {
    cn.Execute("update sr_department set shortname='人事局',alias2='人社' where code='0101'");
    // Each call sets both choices and then fills the form anew. Kind 0 takes the unit's full name,
    // 1 the short one and 3 the second alias; the flag shortens names of codes, such as 大学本科 to
    // 本科.
    const auto place = [&](int kind, bool codes) {
        printer.setUnitNameKind(kind);
        printer.setUseShortCodeNames(codes);
        fill(101, person("李梅"));
        return beside("工作单位及现任职务") + beside("学历");
    };
    EXPECT_EQ(place(0, false), "市人事局工资福利科乡科级正职大学本科");
    EXPECT_EQ(place(1, true), "人事局工资福利科正科级本科");
    EXPECT_EQ(place(3, false),
              "人社工资福利科乡科级正职大学本科");  // the second alias, full names where there is none
}

TEST_F(FillTest, AnApprovalFormComparesTheFormerWageWithTheNewOne) {
    ASSERT_TRUE(fill(201, person("周秀英")));
    // The total's row is found by its first cell; columns 2, 4 and 6 hold the former sum, the new
    // one and the difference. Without such a row the list stays empty, and the assertion on its
    // size ends the test before it is indexed.
    const QStringList total = [&] {
        QStringList out;
        for (int row = 1; row <= report.RowCount(); ++row)
            if (report.GetCellText(row, 1) == "合　计")
                out = {report.GetCellText(row, 2), report.GetCellText(row, 4), report.GetCellText(row, 6)};
        return out;
    }();
    ASSERT_EQ(total.size(), 3);
    EXPECT_GT(total[0].toInt(), 0);
    EXPECT_EQ(total[1].toInt() - total[0].toInt(), total[2].toInt());
    EXPECT_GT(total[2].toInt(), 0);
    // The years on which the order rests. What was assessed again holds as it was last.
    EXPECT_EQ(beside("年度考核").trimmed(), "2022年：称职　2023年：称职");
    // The second result for 2023 replaces the first instead of joining it. With it the year no
    // longer counts, so only 2022 is left in the order.
    cn.Execute(
        "insert into A025A001(B0110,A0100,ID,A2510,A2520) select B0110,A0100,99,'2023-12-31','14' from "
        "A001A001 where A0101='周秀英'");
    ASSERT_TRUE(fill(201, person("周秀英")));
    EXPECT_EQ(beside("年度考核").trimmed(), "2022年：称职");
}

// Of a batch each portion is read anew.
TEST_F(FillTest, EverybodyHasHisOwnWageBeforeTheReform) {
    // The form is a single cell with the former wage. One object serves both persons: if read kept
    // the first portion, 837 would turn up again where 772 is expected.
    reports::FormFill form(cn, forms::parse("[1 登记表 A001 原工资]\n列 20\n|{原工资合计}|").front(), "A001",
                           {common::Rights::everything()});
    for (const auto& [name, wage] : {std::pair("罗大成", "837"), {"梁玉珍", "772"}}) {
        form.read({person(name)});
        EXPECT_EQ(form.registration(person(name))->text(1, 1), wage);
    }
}

TEST_F(FillTest, ARosterTakesTheBackPayAndItsTotal) {
    ASSERT_TRUE(report.OpenReport(302));
    // This heading tells up to which month back pay is reckoned. columnOf reads June from it, and
    // the column keeps that month although the fill below lays out the roster afresh, with July
    // from the server's time.
    report.SetCellText(6, 12, "补发至2026年6月");  // by the officer
    RosterColumns columns(cn);
    const RosterColumns::Column column = columns.columnOf(report.sheet(), 302);
    ASSERT_TRUE(column.backPay);
    const RosterColumns::BackPay layout = *column.backPay;
    ASSERT_TRUE(printer.FillRoster(302, "A001", report, "0101"));
    EXPECT_EQ(report.GetCellText(6, layout.ResultCol), "补发至2026年7月");
    EXPECT_EQ(report.GetCellText(report.RowCount(), layout.ResultCol), "END");
    report.SetCellText(layout.StartRow, layout.DateCol, "2026-09");  // begins after that month
    report.SetCellText(layout.StartRow + 1, layout.DateCol, "2026-04");
    // Both ends count: April, May and June 2026 are 3 months, and 3 * 104.50 = 313.50.
    report.SetCellText(layout.StartRow + 1, layout.AmountCol, "104.50");
    // The column taken before the fill is used here, so the month is June again and the heading
    // follows it.
    columns.fill(report.changeSheet(), 302, column);
    EXPECT_EQ(report.GetCellText(6, layout.ResultCol), "补发至2026年6月");

    // From September back to June there is nothing to pay. The result is 0 and not blank, since a
    // blank means that the row is left to the officer.
    EXPECT_EQ(report.GetCellText(layout.StartRow, layout.ResultCol), "0");
    EXPECT_EQ(report.GetCellText(layout.StartRow + 1, layout.ResultCol), "313.50");
    const int row = rowOf("李梅");
    // January 2024 to June 2026 are 12 + 12 + 6 = 30 months, the factor expected below.
    EXPECT_EQ(report.GetCellText(row, layout.DateCol), "2024-01");
    EXPECT_EQ(report.GetCellText(row, layout.ResultCol).toInt(),
              30 * report.GetCellText(row, layout.AmountCol).toInt());
    // Ten years and more are left to the officer, who is told of them below the table.
    const int end = report.RowCount() - 1;
    double total = 0;
    QStringList left;
    for (int i = layout.StartRow; i < end; ++i) {
        total += report.GetCellText(i, layout.ResultCol).toDouble();
        // An amount without a result marks a row left to the officer, and its number from column 1
        // has to turn up in the note. Rows without an amount don't belong there.
        if (report.GetCellText(i, layout.ResultCol).isEmpty() &&
            report.GetCellText(i, layout.AmountCol).toDouble() != 0)
            left << report.GetCellText(i, 1);
    }
    EXPECT_GT(total, 313.5);
    EXPECT_EQ(report.GetCellText(end, layout.ResultCol).toDouble(), total);
    EXPECT_FALSE(left.isEmpty());
    EXPECT_TRUE(report.GetCellText(end + 1, 1).startsWith("序号" + left.join("、") + "的补发"));
    const QTemporaryDir folder;
    ASSERT_TRUE(report.exportTo(folder.filePath("roster.xlsx")));
    EXPECT_EQ(workbook::Workbook(folder.filePath("roster.xlsx")).cell(end, layout.ResultCol).toDouble(),
              total);
    testing::picture(report, "roster");
    // The column for probation and allowances goes where nobody gets any.
    EXPECT_GT(report.sheet().widths[7], 0);
    ASSERT_TRUE(
        printer.FillRoster(302, "A001", report, "", "select B0110+A0100 from A001A001 where A0101='李梅'"));
    EXPECT_EQ(report.sheet().widths[7], 0);
}

TEST_F(FillTest, NobodyStaysOnARosterThatCannotBeFilled) {
    ASSERT_TRUE(printer.FillRoster(302, "A001", report, "0101"));
    EXPECT_GT(rowOf("李梅"), 0);
    const int filled = report.RowCount();
    // This query can't run, so the fill fails after a good one. The view must then have fewer
    // rows, or the former persons could be taken for the result of the new query.
    EXPECT_FALSE(printer.FillRoster(302, "A001", report, "", "select nothing"));
    EXPECT_EQ(messages.texts().size(), 1);
    EXPECT_LT(report.RowCount(), filled);
}

TEST_F(FillTest, AConfiguredRuleComputesItsColumn) {
    // The rule multiplies column 10 by the months from the date in column 9 to ENDDATE and writes
    // to column 11. It also tries how rules are read: blanks within brackets, wide brackets, and a
    // name that stands for no column and adds nothing.
    cn.Execute(
        "insert into rpt_RosterConfig(rptcode,bfCol,QXSJCol,dataStartRow,IsDateCols,calRule) "
        "values(302,11,9,7,'9','([ENDDATE]-[ 9 ])*［10］+[nothing]')");
    ASSERT_TRUE(printer.FillRoster(302, "A001", report, "0101"));
    Sheet& sheet = report.changeSheet();
    sheet.setText(7, 9, "2026-01");
    sheet.setText(7, 10, "100");
    sheet.setText(8, 9, "");
    sheet.setText(9, 9, "2026-06");
    sheet.setText(9, 10, "2.5");
    // The other persons' amounts are emptied, so that only the rows set above add to the total in
    // the last row.
    for (int row = 10; row < sheet.rowCount(); ++row) sheet.setText(row, 10, "");
    RosterColumns columns(cn);
    ASSERT_TRUE(columns.HasRosterConfig(302));
    EXPECT_FALSE(columns.HasRosterConfig(301));
    // Unlike the back pay above, the end month doesn't count here: January to July 2026 are 6
    // months, 6 * 100 = 600, and June to July is 1 month, 1 * 2.5 = 2.5. The total has two places,
    // 602.50.
    columns.ApplyRosterCalRule(sheet, 302, QDate(2026, 7, 1));
    EXPECT_EQ(sheet.text(7, 11), "600");
    EXPECT_EQ(sheet.text(8, 11), "");  // no date, no result
    EXPECT_EQ(sheet.text(9, 11), "2.5");
    EXPECT_EQ(sheet.text(sheet.rowCount(), 11), "602.50");

    // A wrong rule is told once, not for every row.
    cn.Execute("update rpt_RosterConfig set calRule='1+'");
    ASSERT_TRUE(printer.FillRoster(302, "A001", report, "0101"));
    columns.ApplyRosterCalRule(report.changeSheet(), 302, QDate(2026, 7, 1));
    columns.tellWrongRules();
    // The whole list is compared, so a second message of whatever kind fails the test.
    EXPECT_EQ(messages.texts(), QStringList("计算式错误。"));
}

TEST_F(FillTest, StatisticsCountEverybodyOnce) {
    ASSERT_TRUE(printer.FillSummaryTable(report, 401, "A001,C001", "2026-07-15", "01"));
    const int persons = cn.value("select count(*) from A001A001").toInt();
    // Row 5 holds the total and the rows below it the parts. Somebody missing from the parts, or
    // counted in two of them, would shift their sum.
    EXPECT_EQ(report.GetCellText(5, 2).toInt(), persons);
    int sum = 0;
    for (int row = 6; row <= report.RowCount(); ++row) sum += report.GetCellText(row, 2).toInt();
    EXPECT_EQ(sum, persons);
}

TEST_F(FillTest, NobodyPrintsWhatHeMayNotSee) {
    common::Rights rights = common::Rights::read(cn, "WANG");  // only the school, and not every set
    printer.Init(cn, rights);
    EXPECT_FALSE(fill(101, person("李梅")));
    ASSERT_TRUE(fill(101, person("韦淑贞", "A002"), "A002"));
    EXPECT_EQ(beside("姓名"), "韦淑贞");
    EXPECT_EQ(beside("身份证号").size(), 18);
    EXPECT_EQ(beside("简历"), "");

    rights.F_Priv = QStringList{"A001.A0101"};
    printer.Init(cn, rights);
    ASSERT_TRUE(fill(101, person("韦淑贞", "A002"), "A002"));
    EXPECT_EQ(beside("姓名"), "韦淑贞");
    EXPECT_EQ(beside("身份证号"), "");
    // The cell joins date and age with a line break. Both are hidden, so only the break remains.
    EXPECT_EQ(beside("出生年月"), "\n");
    ASSERT_TRUE(printer.FillRoster(301, "A002", report, "01"));
    EXPECT_EQ(rowOf("康健"), 0);
    EXPECT_GT(rowOf("韦淑贞"), 0);
    // A count that rests on a hidden field would be wrong.
    EXPECT_EQ(report.GetCellText(report.RowCount(), 2).right(3), "女性人");

    printer.Init(cn, {});
    EXPECT_FALSE(fill(101, person("韦淑贞", "A002"), "A002"));
}

TEST_F(FillTest, ManyFormsAreOneJobAndAFailureNamesItsPerson) {
    const QTemporaryDir folder;
    std::vector<PersonKey> keys;
    for (const ado::Row row : cn.Execute("select B0110,A0100 from A001A001 order by ID"))
        keys.push_back({row.text(0), row.text(1)});
    const auto print = [&](const QString& file, const reports::FormPrinter::Progress& progress) {
        start::PrintJob job("forms", {210, 297});
        job.writeTo(folder.filePath(file));
        return printer.PrintForms(101, "A001", keys, job, progress);
    };
    int last = 0;
    // The comma stores the number first and then returns true, so the batch goes on to its end.
    EXPECT_TRUE(print("all.pdf", [&](int done, int) { return last = done, true; }));
    EXPECT_EQ(last, int(keys.size()));
    const qint64 size = QFileInfo(folder.filePath("all.pdf")).size();
    EXPECT_GT(size, 10000);

    // What was there before stays.
    EXPECT_FALSE(print("all.pdf", [](int done, int) { return done < 3; }));
    EXPECT_EQ(QFileInfo(folder.filePath("all.pdf")).size(), size);
    EXPECT_EQ(messages.texts(), QStringList("已停止，整批都没有打印。"));
    messages.clear();

    // Room for half the file fails in the midst of writing, one byte too few only at the very end.
    // Either way the error has to be noticed and the former file kept.
    for (const qint64 room : {size / 2, size - 1}) {
        const testing::FullDisk disk{rlim_t(room)};
        EXPECT_FALSE(print("all.pdf", {}));
        EXPECT_EQ(QFileInfo(folder.filePath("all.pdf")).size(), size);
        EXPECT_TRUE(messages.texts().last().contains("不能写文件"));
    }
    // Emptied because the messages below are read by their number: 0 is the failure, 1 the
    // refusal.
    messages.clear();

    // keys[2] is the third person, and progress throws once done is 3, so the message has to begin
    // with this name. That only all.pdf is in the folder afterwards shows that a failed job leaves
    // no file behind.
    const QString third = cn.value("select A0101 from A001A001 where A0100=?", {keys[2].person}).toString();
    EXPECT_FALSE(print("failed.pdf",
                       [](int done, int) { return done < 3 ? true : throw std::runtime_error("卡纸"); }));
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList("all.pdf"));
    EXPECT_TRUE(messages.texts().value(0).startsWith(third));

    // Who may not be seen isn't named either.
    printer.Init(cn, common::Rights::read(cn, "WANG"));
    EXPECT_FALSE(print("unseen.pdf", [](int, int) { return true; }));
    EXPECT_FALSE(messages.texts().value(1).contains(
        cn.value("select top 1 A0101 from A001A001 order by ID").toString()));

    int groups = 0;
    printer.Init(cn, common::Rights::everything());
    const auto printGroups = [&](const reports::FormPrinter::Groups& of, int code) {
        start::PrintJob job("groups", {297, 210});
        job.writeTo(folder.filePath("groups.pdf"));
        return printer.PrintGroups(of, code, "A001", job,
                                   [&](int, int count) { return groups = count, true; });
    };
    EXPECT_TRUE(printGroups({2, "select B0110+A0100 from A001A001 where B0110 like '01%'"}, 301));
    EXPECT_EQ(groups, 4);  // three departments, and who is in none
    // Only those whom a query found, with what the program computes.
    QString persons;
    // The last member is handed the group's sheet and could change it; here it only reads the
    // count of persons from the last row. Both persons fall into one group, hence 2人.
    EXPECT_TRUE(printGroups({1, "select B0110+A0100 from A001A001 where A0101 in ('何俊','李梅')",
                             [&](Sheet& sheet) { persons = sheet.text(sheet.rowCount(), 2); }},
                            302));
    EXPECT_EQ(groups, 1);
    EXPECT_EQ(persons, "2人");
}

TEST_F(FillTest, TheWorkbookLooksLikeThePaper) {
    const QTemporaryDir folder;
    ASSERT_TRUE(printer.FillRoster(302, "A001", report, "0101"));
    ASSERT_TRUE(report.exportTo(folder.filePath("roster.xlsx")));
    const workbook::Workbook book(folder.filePath("roster.xlsx"));
    EXPECT_EQ(book.cell(4, 1), "公务员工资变动花名册");
    EXPECT_EQ(book.cell(7, 6), report.GetCellText(7, 6).toInt());  // an amount is a number
    EXPECT_FALSE(book.cell(report.RowCount(), 12).isValid());      // "END" is no text
    workbook::Package package;
    package.read(folder.filePath("roster.xlsx"));
    const QByteArray sheet = package.part("xl/worksheets/sheet1.xml");
    // The title spans the 12 columns A to L. The $6:$6 looked for below makes the heading in row 6
    // repeat on printed pages.
    EXPECT_TRUE(sheet.contains("<mergeCell ref=\"A4:L4\"/>"));
    EXPECT_TRUE(package.part("xl/workbook.xml").contains("$6:$6"));

    // October isn't January.
    ASSERT_TRUE(printer.FillRoster(301, "A001", report, "0101"));
    ASSERT_TRUE(report.exportTo(folder.filePath("staff.xlsx")));
    const workbook::Workbook staff(folder.filePath("staff.xlsx"));
    // As a number, a month like 1970.10 would turn into 1970.1, so the cells have to come back as
    // the same text.
    for (int row = 4; row < report.RowCount(); ++row)
        EXPECT_EQ(staff.cell(row, 4), QVariant(report.GetCellText(row, 4)));
}

// Phones store a photo as the sensor lies.
TEST_F(FillTest, APhotoIsUprightAndSmallInAWorkbook) {
    const QTemporaryDir folder;
    ASSERT_TRUE(fill(101, person("李梅")));
    QImage lying(3000, 2000, QImage::Format_RGB32);
    lying.fill(Qt::blue);
    QByteArray file;
    QBuffer buffer(&file);
    buffer.open(QIODevice::WriteOnly);
    lying.save(&buffer, "jpg");
    // The mark of a camera that was held upright: turn by a quarter.
    const QByteArray held = QByteArray::fromHex(
        "ffe10022457869660000"
        "4d4d002a00000008000101120003000000010006000000000000");
    // A JPEG file begins with a marker of two bytes, and the mark has to come right after it.
    file.insert(2, held);
    Sheet& sheet = report.changeSheet();
    for (QByteArray& photo : sheet.photos) photo = file;
    ASSERT_TRUE(report.exportTo(folder.filePath("form.xlsx")));
    workbook::Package package;
    package.read(folder.filePath("form.xlsx"));
    const QImage written = QImage::fromData(package.part("xl/media/image1.png"));
    // The picture itself must have been turned. If the part were missing, the image would have no
    // size and this would fail too.
    EXPECT_GT(written.height(), written.width());
    EXPECT_LT(written.height(), 1000);
}

TEST_F(FillTest, CellsAreEditedByHandAndKeptInAFile) {
    const QTemporaryDir folder;
    ASSERT_TRUE(report.OpenReport(101));
    ASSERT_TRUE(report.SaveToFile(folder.filePath("form.vts")));
    ASSERT_TRUE(fill(101, person("李梅")));
    report.resize(900, 700);
    report.show();
    report.SetInteractive(true);
    testing::activate(report);
    const QPoint name = report.rectOf({2, 2}).center().toPoint();
    QTest::mouseClick(report.viewport(), Qt::LeftButton, {}, name);
    // The first key goes to the report, which opens an editor; later keys go to focusWidget, which
    // is that editor. Return takes the text over and leaves the same cell chosen.
    QTest::keyClicks(&report, "x");
    QTest::keyClick(report.focusWidget(), Qt::Key_Return);
    EXPECT_EQ(report.GetCellText(2, 2), "x");
    // An input method composes in the chosen cell, and may give up.
    for (const char* composed : {"n", "nan", "nan hu", ""}) {
        QInputMethodEvent typed(composed, {});
        // Only the last event commits a text. Those before it are previews and must not reach the
        // cell.
        if (!*composed) typed.setCommitString("南湖");
        QApplication::sendEvent(QApplication::focusWidget(), &typed);
    }
    QTest::keyClick(report.focusWidget(), Qt::Key_Return);
    EXPECT_EQ(report.GetCellText(2, 2), "南湖");
    // Composing ends here with neither text nor commit. The editor has to go, the focus returns to
    // the report, and the cell keeps 南湖.
    for (const char* composed : {"n", ""}) {
        QInputMethodEvent typed(composed, {});
        QApplication::sendEvent(QApplication::focusWidget(), &typed);
    }
    EXPECT_EQ(report.focusWidget(), &report);
    EXPECT_EQ(report.GetCellText(2, 2), "南湖");
    ASSERT_TRUE(report.LoadFromFile(folder.filePath("form.vts")));
    EXPECT_EQ(report.GetCellText(2, 2), "");
    EXPECT_FALSE(report.LoadFromFile(folder.filePath("missing.vts")));
    EXPECT_FALSE(report.OpenReport(999));
    EXPECT_EQ(messages.shown().size(), 2u);
}

// The typed text makes its row higher, and the rows below go down.
TEST_F(FillTest, AClickEndsAnEditAndMeansWhatStoodThere) {
    ASSERT_TRUE(printer.FillRoster(302, "A001", report, "0101"));
    report.resize(900, 700);
    report.show();
    testing::activate(report);
    report.SetInteractive(true);
    const int row = rowOf("李梅");
    // Both points are taken before the edit. When it ends, the long text makes its row higher, and
    // the second point lies on another row than before; the click must still mean the row that
    // stood there when it was made.
    const QPoint name = report.rectOf({row, 1}).center().toPoint(),
                 below = report.rectOf({row + 1, 1}).center().toPoint();
    QTest::mouseClick(report.viewport(), Qt::LeftButton, {}, name);
    QTest::keyClicks(&report, "x");
    QTest::keyClicks(report.focusWidget(), QString(200, 'x'));
    QTest::mouseClick(report.viewport(), Qt::LeftButton, {}, below);
    EXPECT_EQ(report.GetCellText(row, 1).size(), 201);
    QTest::keyClicks(&report, "y");
    QTest::keyClick(report.focusWidget(), Qt::Key_Return);
    EXPECT_EQ(report.GetCellText(row + 1, 1), "y");
    EXPECT_EQ(report.GetCellText(row, 1).size(), 201);
    // This edit is still open when the roster is replaced. Its row is gone, so the click must not
    // write it into the new one.
    QTest::keyClicks(&report, "z");
    ASSERT_TRUE(printer.FillRoster(302, "A001", report, "0102"));  // other persons
    QTest::mouseClick(report.viewport(), Qt::LeftButton, {}, name);
    EXPECT_NE(report.GetCellText(row + 1, 1), "z");
}

// An editor has its own ends of lines.
TEST_F(FillTest, ATextThatIsOnlyLookedAtStaysAsItIs) {
    ASSERT_TRUE(printer.FillRoster(302, "A001", report, "0101"));
    report.resize(900, 700);
    report.show();
    testing::activate(report);
    report.SetInteractive(true);
    const int row = rowOf("李梅");
    report.SetCellText(row, 2, "one\r\ntwo");
    QTest::mouseClick(report.viewport(), Qt::LeftButton, {}, report.rectOf({row, 2}).center().toPoint());
    QTest::keyClick(&report, Qt::Key_F2);
    QTest::keyClick(report.focusWidget(), Qt::Key_Shift);  // the editor has no use for it
    QTest::keyClick(report.focusWidget(), Qt::Key_Return);
    EXPECT_EQ(report.GetCellText(row, 2), "one\r\ntwo");
    // Nothing was typed, and what the program itself set doesn't count as an edit, so there is no
    // question to ask.
    EXPECT_TRUE(report.mayDiscard("roster"));
    EXPECT_TRUE(messages.shown().empty());
}

// Of all categories: what a business lists can be filled for its persons.
TEST_F(FillTest, EveryBusinessHasItsPapers) {
    for (const ado::Row item :
         cn.Execute("select i.BIName,i.Typeid,i.DJb_List,i.HMCList,i.TJBList,i.CardpadList from "
                    "GZ_BusinessItem i inner join Gz_businessType t on t.BusinessID=i.BusinessID where "
                    "t.Type='UB'")) {
        const QString category = item.text(1).trimmed(), persons = "select B0110+A0100 from A001" + category;
        const auto first = [&](int list) { return item.text(list).section(',', 0, 0).toInt(); };
        const ado::Recordset somebody = cn.Execute("select top 1 B0110,A0100 from A058" + category +
                                                   " where left(Status,1)='1' order by ID desc");
        ASSERT_EQ(somebody.RecordCount(), 1) << category.toStdString();
        // The fill is an argument of this call, so it is done before the picture of the report is
        // taken.
        const auto filled = [&](bool isFilled, const char* name) {
            EXPECT_TRUE(isFilled) << item.text(0).toStdString() << " " << name;
            report.resize(1200, 800);
            testing::picture(report, QString("papers-%1-%2").arg(category, name));
        };
        filled(printer.FillRegistrationForm(first(2), category, report, somebody.text("B0110"),
                                            somebody.text("A0100")),
               "form");
        filled(printer.FillRoster(first(3), category, report, "", persons), "roster");
        filled(printer.FillSummaryTable(report, first(4), category, "2026-07-15", "", persons), "statistics");
        EXPECT_TRUE(
            cn.value("select mb_id from mb_basicinfo where mb_id=? and mb_applyflag=?", {first(5), category})
                .isValid());
    }
}

TEST_F(FillTest, TheSummaryOfABusinessAddsUp) {
    for (const char* category : {"A001", "A002", "A003", "A021", "A022", "A023", "A024"}) {
        reports::SummaryTable table;
        table.setViewer({&cn, {}, common::Rights::everything(), category});
        table.setPersonSql("select B0110+A0100 from A001" + QString(category));
        const Sheet sheet = table.sheet();
        EXPECT_EQ(sheet.text(sheet.rowCount(), 2),
                  cn.value("select count(*) from A001" + QString(category)).toString() + "人");
        // Departments of several units are told apart by the unit.
        if (category == QString("A002")) {
            EXPECT_EQ(sheet.text(8, 3), "市第一中学校长办公室");
        }
    }
    // Whatever a wage consists of, it's counted once: of staff on posts, of athletes and of the retired.
    const auto total = [&](const QString& category, const QString& field) {
        reports::SummaryTable table;
        table.setViewer({&cn, {}, common::Rights::everything(), category});
        table.setBusinessData(true);
        const Sheet sheet = table.sheet();
        // The total is the third column from the right. Its heading is checked as well, so that a
        // shifted column is noticed instead of a wrong sum being compared.
        const int column = sheet.columnCount() - 3;
        reports::VqxReport shown;
        shown.resize(1200, 700);
        shown.setSheet(sheet);
        testing::picture(shown, "summary-" + category);
        EXPECT_EQ(sheet.text(4, column), "合计");
        EXPECT_EQ(sheet.text(sheet.rowCount(), column).remove(',').toDouble(),
                  cn.value("select sum(" + field + ") from A058" + category + " where left(Status,1)='1'")
                      .toDouble())
            << category.toStdString();
    };
    total("A002", "C5877");
    total("A023", "C5877");
    total("A001", "C5804");
    // Everybody who is counted gets a value here, so a total that leaves C5866 out would be
    // noticed.
    cn.Execute("update A058A003 set C5866=100 where left(Status,1)='1'");
    // Here the parts are added up in the query. Each has its own isnull, since a single null would
    // make a person's whole sum null and drop it from the total.
    total(
        "A003",
        "isnull(E5803,0)+isnull(E5805,0)+isnull(I5807,0)+isnull(I5809,0)+isnull(E5811,0)+isnull(C5866,0)+isnull(E5831,0)");
}

}  // namespace
