/*
 * Puts the workbook classes to work on real files: a table or template is written into a temporary
 * folder, in many tests changed and saved by a Workbook, and read back. Values and formulas come
 * back through Workbook itself; heights, styles, merged cells and defined names are looked up in
 * the raw XML of the saved package. Other tests lock or damage a file and expect an Error. Two
 * need no file and compare strings: plain text and shifted references.
 */
#include "workbook/Workbook.h"

#include <gtest/gtest.h>

#include <QDateTime>
#include <QFile>
#include <QTemporaryDir>

#include "workbook/PlainText.h"
#include "workbook/TableWriter.h"
#include "workbook/Template.h"

using workbook::copiedFormula;
using workbook::shiftedFormula;
using workbook::TableWriter;
using workbook::Workbook;

namespace {

class WorkbookTest : public testing::Test {
  protected:
    // The folder belongs to the fixture, and QTemporaryDir removes it with everything in it when
    // the test ends.
    QString path(const char* name) const { return folder.filePath(name); }

    // A roster with headings, one formatted data row 3 and a total below it.
    QString madeTemplate() const {
        // The writer supplies a whole package with the styles that the cells below point to by
        // number; then the sheet and the workbook part are replaced by hand. The new sheet holds
        // what must follow a shift of rows: a plain and a shared formula, a merged range below row
        // 3 and a print area.
        TableWriter("名册", {{"标题"}, {"姓名"}, {"工资", TableWriter::Amount}}).save(path("template.xlsx"));
        workbook::Package package;
        package.read(path("template.xlsx"));
        package.setPart(
            "xl/worksheets/sheet1.xml",
            R"(<worksheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"><dimension ref="A1:C6"/><sheetData>
<row r="1"><c r="A1" t="inlineStr"><is><t>名册</t></is></c></row>
<row r="3" ht="24" customHeight="1"><c r="A3" s="3"/><c r="B3" s="1"/><c r="C3" s="2"/></row>
<row r="5"><c r="A5" t="str"><f>"A3"&amp;LOG10(100)</f><v>A32</v></c><c r="C5"><f>SUM(C3:C3)+C$4+其他!C3</f><v>0</v></c></row>
<row r="6"><c r="A6"><f t="shared" ref="A6:B6" si="0">C5+$C$1</f></c><c r="B6"><f t="shared" si="0"/></c></row>
</sheetData><mergeCells count="2"><mergeCell ref="A1:C1"/><mergeCell ref="A5:B5"/></mergeCells></worksheet>)");
        package.setPart(
            "xl/workbook.xml",
            R"(<workbook xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"><sheets><sheet name="名册" sheetId="1" r:id="rId1"/></sheets><definedNames><definedName name="_xlnm.Print_Area" localSheetId="0">名册!$A$1:$C$6</definedName></definedNames></workbook>)");
        package.write(path("template.xlsx"));
        return path("template.xlsx");
    }

    // Raw XML of one part, for what Workbook has no getter for: heights, styles, merged cells,
    // names.
    QString partOf(const QString& file, const char* name) const {
        workbook::Package package;
        package.read(file);
        return QString::fromUtf8(package.part(name));
    }
    QTemporaryDir folder;
};

// An apostrophe goes before texts that a spreadsheet would take for a formula. A negative number
// or a lone minus begins with a suspicious sign too but must come through unchanged.
TEST(PlainText, NothingRunsInASpreadsheet) {
    for (const auto& [text, written] : {std::pair("=HYPERLINK(\"x\")", "'=HYPERLINK(\"x\")"),
                                        {"@SUM(A1)", "'@SUM(A1)"},
                                        {"+1+cmd", "'+1+cmd"},
                                        {"-120.50", "-120.50"},
                                        {"-", "-"},
                                        {"张三", "张三"}})
        EXPECT_EQ(workbook::plainText(text), written);
}

TEST_F(WorkbookTest, ValuesOfANewTableKeepTheirKind) {
    // A slash isn't allowed in the name of a sheet, and angle brackets need escaping in XML; the
    // file must be readable all the same.
    TableWriter table("工资/<2026>", {{"姓名", TableWriter::Text, 12},
                                      {"档次", TableWriter::Whole},
                                      {"工资", TableWriter::Amount},
                                      {"起薪", TableWriter::Date}});
    // XML 1.0 has no way to hold the character 1, so it's dropped, while the ampersand has to
    // survive.
    table.addRow({"张&三\x01", 3, 499.5, QDate(2026, 7, 1).startOfDay()});
    // Digits given as text keep their leading zeros, and invalid values make empty cells.
    table.addRow({"0012", {}, {}, {}});
    table.save(path("table.xlsx"));

    const Workbook written(path("table.xlsx"));
    EXPECT_EQ(written.cell(1, 3), "工资");
    EXPECT_EQ(written.cell(2, 1), "张&三");
    EXPECT_EQ(written.cell(2, 2), 3);
    EXPECT_EQ(written.cell(2, 3), 499.5);
    // Dates are stored as days: 1 January 2026 is 46023, and 1 July comes 181 days later.
    EXPECT_EQ(written.cell(2, 4), 46204);
    EXPECT_EQ(written.cell(3, 1), "0012");
    EXPECT_FALSE(written.cell(3, 2).isValid());
}

TEST_F(WorkbookTest, AListTakesThePlaceOfARow) {
    Workbook roster(madeTemplate());
    roster.setCell(1, 1, "工资名册");
    // The second line has a gap in the middle and the third is one value short; both must leave
    // the cell empty but formatted.
    const QList<QVariantList> lines{{1, "张三", 499.5}, {2, {}, 620}, {3, " <王五>"}};
    roster.saveAs(path("roster.xlsx"), {3, int(lines.size()), [&](int line) { return lines[line]; }});

    const Workbook written(path("roster.xlsx"));
    EXPECT_EQ(written.cell(1, 1), "工资名册");
    EXPECT_EQ(written.cell(3, 3), 499.5);
    EXPECT_FALSE(written.cell(4, 2).isValid());
    EXPECT_EQ(written.cell(5, 2), " <王五>");
    // Row 3 becomes rows 3 to 5, so the formula moves from row 5 to row 7 and C$4 becomes C$6.
    // C3:C3 moves as a whole instead of growing, which is why a total has to name the row above
    // the list too. The reference to another sheet stays.
    EXPECT_EQ(written.formula(7, 3), "SUM(C5:C5)+C$6+其他!C3");
    const QString sheet = partOf(path("roster.xlsx"), "xl/worksheets/sheet1.xml");
    // Height and format of the template's row are repeated for the three lines, even where a value
    // is missing.
    EXPECT_EQ(sheet.count("ht=\"24\""), 3);
    EXPECT_EQ(sheet.count("s=\"2\""), 3);
    EXPECT_TRUE(partOf(path("roster.xlsx"), "xl/workbook.xml").contains("名册!$A$1:$C$8"));
}

TEST_F(WorkbookTest, ATextDescribesATemplate) {
    const auto write = [&](const char* name, const QByteArray& text) {
        QFile file(path(name));
        return file.open(QFile::WriteOnly) && file.write(text) == text.size();
    };
    // The doubled backslash reaches the file as a backslash and an n, which makeTemplate() turns
    // into a line break. The width 0 hides column B, and A3..B3 is filled with the numbers 1 and
    // 2.
    ASSERT_TRUE(write(
        "a.txt", "sheet 名册\nwidths 5 0\nheights 1 30\nrepeat 2:3\nA1:B1 title 一\\n二\nA3..B3 numbers\n"));
    // The second text takes over everything from the first, then adds a formula and replaces the
    // title.
    ASSERT_TRUE(write("b.txt", "# as the other one\nlike a.txt\nA2 cell =A3+1\nA1:B1 title 三\n"));
    workbook::makeTemplate(path("a.txt"), path("a.xlsx"));
    workbook::makeTemplate(path("b.txt"), path("b.xlsx"));
    EXPECT_EQ(Workbook(path("a.xlsx")).cell(1, 1), "一\n二");
    const Workbook form(path("b.xlsx"));
    EXPECT_EQ(form.cell(1, 1), "三");
    EXPECT_EQ(form.formula(2, 1), "A3+1");
    EXPECT_EQ(form.cell(3, 2), "2");
    const QString sheet = partOf(path("b.xlsx"), "xl/worksheets/sheet1.xml");
    EXPECT_EQ(sheet.count("<mergeCell "), 1);
    EXPECT_EQ(sheet.count("hidden=\"1\""), 1);
    EXPECT_TRUE(partOf(path("b.xlsx"), "xl/workbook.xml").contains("'名册'!$2:$3"));
    ASSERT_TRUE(write("d.txt", "like a.txt\nB1:C1 title 四\n"));  // takes B1 out of the merged cells
    workbook::makeTemplate(path("d.txt"), path("d.xlsx"));
    // Merged ranges must not overlap, so the inherited A1:B1 has to go when B1:C1 is merged.
    EXPECT_TRUE(partOf(path("d.xlsx"), "xl/worksheets/sheet1.xml")
                    .contains("<mergeCells><mergeCell ref=\"B1:C1\"/></mergeCells>"));
    ASSERT_TRUE(write("c.txt", "A1:B2 nonsense\n"));
    EXPECT_THROW(workbook::makeTemplate(path("c.txt"), path("c.xlsx")), workbook::Error);
}

// Columns A to C have 28 digits together: forty Chinese characters need four lines.
TEST_F(WorkbookTest, ARowGrowsWithALongText) {
    Workbook roster(madeTemplate());
    roster.setCell(1, 1, "短");
    // Row 1 is merged over A to C, row 3 has a fixed height of 24; a short text must not lower the
    // latter.
    roster.fitRow(1, 1);
    roster.setCell(3, 2, "短");
    roster.fitRow(3, 2);
    roster.saveAs(path("short.xlsx"));
    EXPECT_TRUE(partOf(path("short.xlsx"), "xl/worksheets/sheet1.xml").contains("<row r=\"3\" ht=\"24\""));
    // The same workbook goes on after saveAs(): without a list, saving can be repeated.
    roster.setCell(1, 1, QString(40, QChar(0x5B57)));
    roster.fitRow(1, 1);
    roster.saveAs(path("long.xlsx"));
    EXPECT_TRUE(partOf(path("long.xlsx"), "xl/worksheets/sheet1.xml").contains("<row r=\"1\" ht=\"56\""));
}

// Cells that shrink long texts leave the row as it is.
TEST_F(WorkbookTest, ARowOfAListGrowsWithALongName) {
    QFile file(path("names.txt"));
    ASSERT_TRUE(file.open(QFile::WriteOnly));
    file.write("widths 10 10\nheights 1 20\nA1 cell\nB1 data\n");
    file.close();
    workbook::makeTemplate(path("names.txt"), path("names.xlsx"));
    // Column B gets the long name in both rows, column A in the second alone. So the first row
    // shows that B leaves the height at 20, and the second that A raises it.
    const QString names[] = {"欧阳建国", "阿不都热合曼·吐尔逊"};
    Workbook(path("names.xlsx")).saveAs(path("list.xlsx"), {1, 2, [&](int i) {
                                                                return QVariantList{names[i], names[1]};
                                                            }});
    const QString sheet = partOf(path("list.xlsx"), "xl/worksheets/sheet1.xml");
    EXPECT_TRUE(sheet.contains("<row r=\"1\" ht=\"20\" customHeight=\"1\">"));
    EXPECT_TRUE(sheet.contains("<row r=\"2\" ht=\"43\" customHeight=\"1\">"));
}

TEST_F(WorkbookTest, AnEmptyListTakesItsRowAway) {
    Workbook roster(madeTemplate());
    // With a count of 0 the function for the values is never called and may be empty.
    roster.saveAs(path("roster.xlsx"), {5, 0, {}});
    // The former A6 moves up to row 5. It pointed to C5, which went with the row, while $C$1 lies
    // above and stays.
    EXPECT_EQ(Workbook(path("roster.xlsx")).formula(5, 1), "#REF!+$C$1");
    EXPECT_FALSE(partOf(path("roster.xlsx"), "xl/worksheets/sheet1.xml").contains("A5:B5"));
    EXPECT_TRUE(partOf(path("roster.xlsx"), "xl/workbook.xml").contains("名册!$A$1:$C$5"));
}

TEST_F(WorkbookTest, AnOpenFileIsRefused) {
    Workbook roster(madeTemplate());
    // LibreOffice puts a file with such a name beside a document that it has open.
    QFile lock(path(".~lock.roster.xlsx#"));
    ASSERT_TRUE(lock.open(QFile::WriteOnly));
    try {
        roster.saveAs(path("roster.xlsx"));
        // Reached when nothing was thrown, which must not pass as success.
        FAIL();
    } catch (const workbook::Error& error) {
        EXPECT_EQ(error.kind(), workbook::Error::InUse);
    }
    EXPECT_THROW(Workbook("/nowhere.xlsx"), workbook::Error);
    try {
        roster.saveAs(path("nowhere/roster.xlsx"));
        FAIL();
    } catch (const workbook::Error& error) {
        EXPECT_TRUE(QString(error.what()).endsWith("没有这个文件夹。")) << error.what();
    }
}

// A few bytes can unpack to more than the machine has.
TEST_F(WorkbookTest, AFileThatWouldFillTheMemoryIsRefused) {
    QFile file(madeTemplate());
    ASSERT_TRUE(file.open(QFile::ReadWrite));
    // These four bytes begin an entry in the directory at the end of a ZIP file; the last entry is
    // taken.
    const qsizetype entry = file.readAll().lastIndexOf(QByteArray("PK\x01\x02", 4));
    file.seek(entry + 24);  // the size after unpacking
    // Little-endian for 2147483647, almost 2 GiB. The packed data stay as they were; just the
    // declared size grows.
    file.write(QByteArray("\xff\xff\xff\x7f", 4));
    file.close();
    EXPECT_THROW(Workbook(file.fileName()), workbook::Error);
}

TEST(References, FollowTheRows) {
    struct Case {
        const char *formula, *inserted, *deleted;
    };
    // A row inserted before row 5; rows 5 and 6 deleted.
    for (const Case& c : std::initializer_list<Case>{{"A4+A5", "A4+A6", "A4+#REF!"},
                                                     {"SUM(B4:B6)", "SUM(B4:B7)", "SUM(B4:B4)"},
                                                     {"SUM($B$5:B$9)", "SUM($B$6:B$10)", "SUM($B$5:B$7)"},
                                                     {"'本 表'!C7", "'本 表'!C8", "'本 表'!C5"},
                                                     {"Other!C7", "Other!C7", "Other!C7"}}) {
        // The pair names the first row concerned and the number of rows, negative for deleted
        // ones. A single reference to a deleted row becomes #REF!, but a range shrinks: B4:B6
        // loses rows 5 and 6 and ends at B4. Dollar signs don't stop a shift.
        EXPECT_EQ(shiftedFormula(c.formula, "本 表", {5, 1}), c.inserted);
        EXPECT_EQ(shiftedFormula(c.formula, "本 表", {5, -2}), c.deleted);
    }
    // Copying differs from shifting: parts with a dollar sign stay, the others move by one row and
    // one column, with Z followed by AA.
    EXPECT_EQ(copiedFormula("A1+$B$2+Z9:AA$9", 1, 1), "B2+$B$2+AA10:AB$9");
}

}  // namespace
