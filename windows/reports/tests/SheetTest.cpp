/*
 * Checks how sheets are merged, stored, divided into pages and painted, without a database. A
 * helper builds small rosters whose measures make pages easy to reckon: rows of 10 mm in a room of
 * 100 mm. The tests change such a sheet, build its pages and compare counts, heights, first rows
 * or painted pixels. Rows and columns count from 1, pages from 0.
 */
#include <gtest/gtest.h>

#include "reports/PageView.h"
#include "reports/Text.h"

namespace {

using forms::Cell;
using reports::Pages;
using reports::Sheet;

// A roster of one heading, rows of 10 mm and two columns of 40 mm on a paper with room for 100 mm.
Sheet roster(int rows) {
    Sheet sheet;
    sheet.paper = {100, 120, 10, 10, 10, 10};
    sheet.widths = {40, 40};
    sheet.styles = {{}};
    // Makes one row more than asked for, as the first is the heading: number i stands in row i +
    // 1.
    for (int i = 0; i <= rows; ++i) {
        sheet.rows.push_back({10, i == 0, false, false, std::vector<Sheet::Cell>(2)});
        sheet.cell({i + 1, 1}).text = i ? QString::number(i) : "序号";
    }
    return sheet;
}

TEST(Sheet, AMergedAreaIsOneCell) {
    Sheet sheet = roster(0);
    sheet.rows.push_back({10, false, false, false, std::vector<Sheet::Cell>(2)});
    // join works on the last row, so that has to be added first. Column 1 joins the heading above
    // it and column 2 joins column 1.
    sheet.join(1, Cell::WithAbove);
    sheet.join(2, Cell::WithLeft);
    EXPECT_EQ(sheet.text(2, 2), "序号");
    sheet.setText(2, 1, "补发");
    EXPECT_EQ(sheet.text(1, 1), "补发");
    EXPECT_EQ(sheet.text(9, 9), "");

    Sheet read;
    ASSERT_TRUE(read.load(sheet.saved()));
    EXPECT_EQ(read.text(2, 2), "补发");
    EXPECT_EQ(read.saved(), sheet.saved());
    QByteArray damaged = sheet.saved();
    // A damaged file must leave the sheet as it was, not half replaced.
    damaged.chop(3);
    EXPECT_FALSE(read.load(damaged));
    EXPECT_EQ(read.text(2, 2), "补发");
}

TEST(Pages, HeadingsAreRepeatedAndMergedRowsStayTogether) {
    const Sheet plain = roster(20);
    const Pages pages(plain);
    // Of 21 rows, page 0 takes 1 to 10, page 1 the heading again with 11 to 19, and page 2 the
    // heading with 20 and 21.
    EXPECT_EQ(pages.count(), 3);
    EXPECT_EQ(pages.firstRow(1), 11);
    EXPECT_FALSE(pages.cellRect(2, {1, 1}).isEmpty());

    Sheet merged = roster(9);
    merged.rows.push_back({10, false, false, false, std::vector<Sheet::Cell>(2)});
    merged.join(1, Cell::WithAbove);
    // Row 10 would still fit on page 0, but it is merged with row 11 and has to move along with
    // it.
    const Pages moved(merged);
    EXPECT_EQ(moved.count(), 2);
    EXPECT_EQ(moved.firstRow(1), 10);
}

TEST(Pages, APreprintedFormGetsOnlyTheData) {
    Sheet sheet = roster(1);
    sheet.cell({1, 1}).text = "姓名：李梅";
    sheet.cell({1, 1}).content = Sheet::Mixed;
    // Two characters from position 3 on, 李梅, are data; 姓名： is on the paper already.
    sheet.data[{1, 1}] = {{3, 2}};
    const Pages pages(sheet);
    QImage image(pages.paper().toSize() / 10, QImage::Format_RGB32);
    const auto inked = [&](Pages::Show show, double from, double to) {
        image.fill(Qt::white);
        QPainter painter(&image);
        painter.scale(0.1, 0.1);
        pages.paint(painter, 0, show);
        const QRectF cell = pages.cellRect(0, {1, 1});
        // Three pixels at the top and bottom are left out, so that the cell's borders aren't taken
        // for text.
        for (int y = int(cell.top() / 10) + 3; y < int(cell.bottom() / 10) - 3; ++y)
            for (int x = int((cell.left() + from * cell.width()) / 10);
                 x < int((cell.left() + to * cell.width()) / 10); ++x)
                if (qGray(image.pixel(x, y)) < 128) return true;
        return false;
    };
    EXPECT_TRUE(inked(Pages::All, 0.25, 0.5));
    EXPECT_FALSE(inked(Pages::DataOnly, 0.05, 0.5));
    EXPECT_TRUE(inked(Pages::DataOnly, 0.55, 0.8));
}

TEST(Pages, WhatIsTypedGetsItsRoom) {
    Sheet sheet = roster(20);
    sheet.join(1, Cell::WithAbove);  // has to be higher than its two rows
    sheet.cell({20, 1}).text = QString("补发工资").repeated(30);
    reports::PageView view;
    view.setSheet(sheet);
    for (const int changed : {5, 20})
        for (const auto& text : {QString("补发"), QString("补发工资").repeated(40), QString()}) {
            view.SetCellText(changed, 2, text);
            // Pages built from scratch are the measure for what the view reckons after an edit.
            // The texts make a row grow and shrink again, and row 20 is part of the merged area.
            const Pages fresh(view.sheet());
            for (int row = 1; row <= view.sheet().rowCount(); ++row)
                EXPECT_EQ(view.pages().heightOf(row), fresh.heightOf(row)) << row << text.size();
            EXPECT_EQ(view.pages().firstRow(1), fresh.firstRow(1));
            EXPECT_EQ(view.pages().count(), fresh.count());
        }
}

TEST(Pages, NoTextIsCut) {
    Sheet sheet = roster(2);
    const QString text = "市人事局工资福利科主任科员，兼任市事业单位工资改革领导小组办公室副主任。";
    const auto room = [&] { return Pages(sheet).roomOf({2, 1}); };
    const double before = room().height();
    sheet.cell({2, 1}).text = text;
    EXPECT_GT(room().height(), before);
    const reports::Lines lines = reports::linesOf(text, {}, room().width(), room().height());
    EXPECT_LE(lines.height(), room().height() + 1);
    int characters = 0;
    for (const Sheet::Range& line : lines.lines) {
        EXPECT_LE(reports::widthOf(QStringView(text).mid(line.from, line.length), {}, lines.size),
                  room().width() + 1);
        EXPECT_FALSE(QString("，。").contains(text[line.from]));
        characters += line.length;
    }
    // No character is lost or set twice where lines break.
    EXPECT_EQ(characters, text.size());

    // What would need more than a page is set as small as needed.
    const QString endless = text.repeated(40);
    sheet.cell({2, 1}).text = endless;
    EXPECT_LE(room().height(), 100 * reports::millimetre);
    EXPECT_LE(reports::linesOf(endless, {}, room().width(), room().height()).height(), room().height() + 1);

    // An end row that nobody wrote into takes no room.
    sheet.rows.back().end = true;
    sheet.cell({3, 1}).text = "END";
    EXPECT_EQ(Pages(sheet).heightOf(3), 0);
    sheet.setText(3, 2, "700");
    EXPECT_GT(Pages(sheet).heightOf(3), 0);
}

}  // namespace
