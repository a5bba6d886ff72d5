/*
 * Writes a sheet as a workbook, as text with tabs or as an HTML table. The workbook takes the
 * longest way: Writer lays the sheet out with Pages, then writes the XML in the order the format
 * demands. While the rows are written, formats, merged areas and pictures gather in members and go
 * out behind the cells that need them, so the steps of save can't be swapped. Rows of height 0
 * stay in the workbook as hidden ones but are left out of text and HTML.
 */
#include "reports/SheetExport.h"

#include <QRegularExpression>
#include <map>
#include <numeric>
#include <optional>

#include "ado/Steps.h"
#include "files/NewFile.h"
#include "reports/Pages.h"
#include "reports/Picture.h"
#include "reports/Text.h"
#include "workbook/NewWorkbook.h"
#include "workbook/PlainText.h"
#include "workbook/References.h"

namespace reports {

namespace {

using workbook::NewWorkbook;

constexpr double dots = 300;  // an inch of a photo; more are lost on paper

// The formats that the cells take, each written once.
class Formats {
  public:
    struct Edges {
        int left = 0, right = 0, top = 0, bottom = 0;  // 0 none, 1 thin, 2 thick
    };

    // Returns the index of the format in the list, by which a cell names it. Font and border are
    // placed first because the format refers to them by their own indexes.
    int number(const forms::Style& style, double size, const Edges& edges) {
        const QString font = QString(R"(<font>%1<sz val="%2"/><name val="%3"/><charset val="134"/></font>)")
                                 .arg(style.bold ? "<b/>" : "")
                                 .arg(size)
                                 .arg(style.font);
        static const char* across[] = {"left", "center", "right"};
        static const char* down[] = {"top", "center", "bottom"};
        const QString format =
            QString(
                R"(<xf fontId="%1" borderId="%2" applyFont="1" applyBorder="1" applyAlignment="1"><alignment horizontal="%3" vertical="%4" wrapText="1"/></xf>)")
                .arg(place(fonts_, font))
                .arg(place(borders_, border(edges)))
                .arg(across[style.across], down[style.down]);
        return place(formats_, format);
    }

    QString styles() const {
        return list("fonts", fonts_) +
               R"(<fills count="2"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill></fills>)" +
               list("borders", borders_) + R"(<cellStyleXfs count="1"><xf/></cellStyleXfs>)" +
               list("cellXfs", formats_);
    }

  private:
    // An index is the position in the list and may already stand in written cells, so entries can
    // be appended but not moved or removed.
    static int place(QStringList& list, const QString& text) {
        const qsizetype known = list.indexOf(text);
        if (known >= 0) return int(known);
        list << text;
        return int(list.size()) - 1;
    }
    static QString border(const Edges& edges) {
        static const char* lines[] = {"", "thin", "medium"};
        const auto edge = [&](const char* side, int line) {
            return line ? QString(R"(<%1 style="%2"><color auto="1"/></%1>)").arg(side, lines[line])
                        : QString("<%1/>").arg(side);
        };
        return "<border>" + edge("left", edges.left) + edge("right", edges.right) + edge("top", edges.top) +
               edge("bottom", edges.bottom) + "</border>";
    }
    static QString list(const char* name, const QStringList& entries) {
        return QString(R"(<%1 count="%2">%3</%1>)").arg(name).arg(entries.size()).arg(entries.join(""));
    }

    // Widths of columns count digits of the first font. Those of this one have 8 pixels everywhere.
    QStringList fonts_{R"(<font><sz val="10"/><name val="Courier New"/></font>)"};
    // Entry 0 of each list is the default; those made by number start at 1, as their text is never
    // the same.
    QStringList borders_{"<border/>"}, formats_{"<xf/>"};
};

// What somebody typed into the cell of an amount needn't be one.
bool isAmount(const QString& text) {
    // Up to 12 digits before the point: 1200.50 and -0.5 pass, 1,200 and 007 don't and stay text,
    // so leading zeros aren't lost.
    static const QRegularExpression amount(R"(^-?(0|[1-9]\d{0,11})(\.\d+)?$)");
    return amount.match(text).hasMatch();
}

class Writer {
  public:
    explicit Writer(const Sheet& sheet) : sheet_(sheet), pages_(sheet), out_("Sheet1") {}

    void save(const QString& path) {
        out_.write(NewWorkbook::beginning() + R"(<sheetPr><pageSetUpPr fitToPage="1"/></sheetPr><cols>)");
        // Millimetres become pixels at 96 an inch, then digits of 8 pixels: 25.4 mm are 96 pixels
        // or 12.00 digits.
        for (int column = 1; column <= sheet_.columnCount(); ++column)
            out_.write(QString(R"(<col min="%1" max="%1" width="%2" customWidth="1"/>)")
                           .arg(column)
                           .arg(sheet_.widths[column - 1] * 96 / 25.4 / 8, 0, 'f', 2));
        out_.write("</cols><sheetData>");
        const ado::Turn::Part all(0, 1);
        {
            const ado::Turn::Part cells(0, 0.5);
            ado::Steps rows(sheet_.rowCount());
            for (int row = 1; row <= sheet_.rowCount(); ++row, rows.next()) writeRow(row);
        }
        const ado::Turn::Part packing(0.5, 1);
        out_.write("</sheetData>");
        // Gathered by start while the rows were written; the format wants merges behind the cells.
        if (!merged_.isEmpty()) out_.write("<mergeCells>" + merged_ + "</mergeCells>");
        writePage();
        out_.write("</worksheet>");
        // The styles are asked for last, when every cell has placed its format.
        out_.save(path, formats_.styles());
    }

  private:
    bool framed(int row, int column) const {
        return sheet_.has({row, column}) &&
               sheet_.styles[sheet_.cell(sheet_.firstOf({row, column})).style].border;
    }
    // Inside a merged area there are no lines; at the rim of the table they are thick.
    Formats::Edges edgesOf(int row, int column) const {
        if (!framed(row, column)) return {};
        const Sheet::Place area = sheet_.firstOf({row, column});
        const auto line = [&](int otherRow, int otherColumn) {
            // 2: the neighbour is outside the sheet or has no border. Addresses of one area share
            // their first cell and get 0, others 1. Two framed neighbours both say 1, so their
            // common line is thin from either side.
            if (!framed(otherRow, otherColumn)) return 2;
            return sheet_.firstOf({otherRow, otherColumn}) == area ? 0 : 1;
        };
        return {line(row, column - 1), line(row, column + 1), line(row - 1, column), line(row + 1, column)};
    }

    void writeRow(int row) {
        // Pages gives twips, the file takes points. A hidden row is still written, so row numbers
        // agree with the sheet's, as merges and breaks need.
        const double height = pages_.heightOf(row) / point;
        QString cells;
        for (int column = 1; column <= sheet_.columnCount(); ++column)
            cells += written({row, column}, sheet_.firstOf({row, column}));
        out_.write(QString(R"(<row r="%1" ht="%2" customHeight="1"%3>)")
                       .arg(row)
                       .arg(height, 0, 'f', 2)
                       .arg(height == 0 ? " hidden=\"1\"" : "") +
                   cells + "</row>");
    }

    QString written(Sheet::Place place, Sheet::Place first) {
        const Sheet::Cell& cell = sheet_.cell(first);
        const forms::Style& style = sheet_.styles[cell.style];
        const QString at = workbook::cellName(place.row, place.column);
        const QString& text = sheet_.shownText(first);
        if (place != first || text.isEmpty()) {
            // An empty cell is written for its border: spreadsheets draw the rim of a merged area
            // from each of its cells.
            const int format = formats_.number(style, style.size, edgesOf(place.row, place.column));
            // Needed without a text too, as the cell may hold a photo or begin a merged area.
            if (place == first) start(place, cell);
            return QString(R"(<c r="%1" s="%2"/>)").arg(at).arg(format);
        }
        start(place, cell);
        // The size that linesOf finds for this room goes into the format, so one style can lead to
        // several formats.
        const QSizeF room = pages_.roomOf(place);
        const double size = linesOf(text, style, room.width(), room.height()).size;
        const int format = formats_.number(style, size, edgesOf(place.row, place.column));
        if (cell.content == Sheet::Amount && isAmount(text))
            return QString(R"(<c r="%1" s="%2"><v>%3</v></c>)").arg(at).arg(format).arg(text);
        return NewWorkbook::textCell(at, format, text);
    }

    void start(Sheet::Place place, const Sheet::Cell& cell) {
        // An area of 2 rows and 3 columns from row 4, column 2 becomes B4:D5.
        if (cell.rows > 1 || cell.columns > 1)
            merged_ +=
                QString(R"(<mergeCell ref="%1:%2"/>)")
                    .arg(workbook::cellName(place.row, place.column),
                         workbook::cellName(place.row + cell.rows - 1, place.column + cell.columns - 1));
        const QByteArray file = sheet_.photos.value(place);
        const QSize whole = pictureSize(file);
        if (!whole.isValid()) return;
        // Scaled in points to fit, then centred by half of what is left over. At 300 dots a width
        // of 72 points, one inch, takes 300 pixels; pngOf doesn't enlarge a smaller photo.
        const QSizeF room = pages_.roomOf(place) / point,
                     size = QSizeF(whole).scaled(room, Qt::KeepAspectRatio);
        out_.pictures << NewWorkbook::Picture{place.row,
                                              place.column,
                                              (room.width() - size.width()) / 2 + 2,
                                              (room.height() - size.height()) / 2 + 2,
                                              size.width(),
                                              size.height(),
                                              pngOf(file, (size * dots / 72).toSize()),
                                              "png"};
    }

    void writePage() {
        const forms::Paper& paper = sheet_.paper;
        const auto inches = [](double millimetres) { return QString::number(millimetres / 25.4, 'f', 3); };
        const bool across = paper.width > paper.height;
        const double width = std::min(paper.width, paper.height);
        // Looked up by the shorter side, so 210 x 297 and 297 x 210 both find number 9. A width
        // not listed leaves the paper size out.
        static const std::map<double, int> sizes{{297, 8}, {210, 9}, {148, 11}, {257, 12}, {182, 13}};
        const auto size = sizes.find(width);
        // Height 0 together with fitToPage: the table is fitted to the page's width and takes as
        // many pages down as it needs.
        out_.write(
            QString(
                R"(<printOptions horizontalCentered="1"/><pageMargins left="%1" right="%2" top="%3" bottom="%4" header="0.3" footer="%5"/>)")
                .arg(inches(paper.left), inches(paper.right), inches(paper.top), inches(paper.bottom),
                     inches(paper.bottom / 2)) +
            QString(R"(<pageSetup%1 orientation="%2" fitToHeight="0"/>)")
                .arg(size == sizes.end() ? QString() : QString(" paperSize=\"%1\"").arg(size->second),
                     across ? "landscape" : "portrait"));
        // Each & of the text is doubled first; done later, it would double those of the codes &P
        // and &N too. "{页}/{页数}" becomes "&C&P/&N", and the XML escaping comes last.
        if (!sheet_.footer.isEmpty())
            out_.write(
                "<headerFooter><oddFooter>" +
                workbook::escaped(
                    "&C" +
                    QString(sheet_.footer).replace("&", "&&").replace("{页}", "&P").replace("{页数}", "&N")) +
                "</oddFooter></headerFooter>");
        QString breaks;
        // A break is named by the row above it: if page 1 starts at row 31, the id is 30. Page 0
        // needs none. firstRow passes over repeated headings, which printTitles brings.
        for (int page = 1; page < pages_.count(); ++page)
            breaks += QString(R"(<brk id="%1" max="16383" man="1"/>)").arg(pages_.firstRow(page) - 1);
        if (!breaks.isEmpty())
            out_.write(QString(R"(<rowBreaks count="%1" manualBreakCount="%1">%2</rowBreaks>)")
                           .arg(pages_.count() - 1)
                           .arg(breaks));
        if (!out_.pictures.isEmpty()) out_.write(R"(<drawing r:id="rId1"/>)");

        // One range from the first to the last heading, so rows between them are repeated too: 3
        // and 4 give $3:$4.
        int first = 0, last = 0;
        for (int row = 1; row <= sheet_.rowCount(); ++row)
            if (sheet_.rows[size_t(row - 1)].heading) first = first ? first : row, last = row;
        if (first) out_.printTitles = QString("$%1:$%2").arg(first).arg(last);
    }

    const Sheet& sheet_;
    Pages pages_;
    NewWorkbook out_;
    Formats formats_;
    QString merged_;
};

QString htmlCell(const Sheet& sheet, Sheet::Place place) {
    static const char* const sides[]{"left", "center", "right"};
    const Sheet::Cell& cell = sheet.cell(place);
    const forms::Style& style = sheet.styles[cell.style];
    const auto width = sheet.widths.begin() + place.column - 1;
    const double millimetres = std::accumulate(width, width + cell.columns, 0.0);
    // As wide as the columns it spans and at most twice as high: 25.4 mm allow 300 x 600 pixels.
    const QByteArray photo = pngOf(sheet.photos.value(place), QSize(1, 2) * (millimetres * dots / 25.4));
    // The text comes with the last arg call, whose values go in together, so a %1 in it isn't
    // taken for a place to fill.
    return QString("<td colspan=%1 rowspan=%2 style=\"text-align:%3;font:%4 %5pt %6%7\">%8</td>")
        .arg(cell.columns)
        .arg(cell.rows)
        .arg(sides[style.across], style.bold ? "bold" : "normal")
        .arg(style.size)
        .arg(style.font, style.border ? ";border:1px solid" : "",
             photo.isEmpty() ? sheet.shownText(place).toHtmlEscaped()
                             : "<img style=\"width:100%\" src=\"data:;base64," + photo.toBase64() + "\">");
}

}  // namespace

void writeWorkbook(const Sheet& sheet, const QString& path) {
    Writer writer = ado::asPart(0, 0.2, [&] { return Writer(sheet); });
    const ado::Turn::Part writing(0.2, 1);
    writer.save(path);
}

void writeText(const Sheet& sheet, const QString& path) {
    QString out(QChar::ByteOrderMark);  // tells spreadsheets the coding
    ado::Steps rows(sheet.rowCount());
    for (int row = 1; row <= sheet.rowCount(); ++row, rows.next()) {
        if (sheet.rows[size_t(row - 1)].height <= 0) continue;
        QStringList texts;
        for (int column = 1; column <= sheet.columnCount(); ++column) {
            const Sheet::Place place{row, column};
            // A line break would split the row, so it becomes a space. Cells inside an area give
            // an empty text, which keeps the columns aligned; empty ones at the row's end are
            // dropped.
            texts << (sheet.cell(place).isFirst()
                          ? workbook::plainText(QString(sheet.shownText(place)).replace('\n', ' '))
                          : QString());
        }
        while (!texts.isEmpty() && texts.last().isEmpty()) texts.removeLast();
        out += texts.join('\t') + "\r\n";
    }
    files::writeFile(path, out.toUtf8());
}

void writeHtml(const Sheet& sheet, const QString& path) {
    QString out =
        "<!DOCTYPE html>\n<html lang=\"zh\"><meta charset=\"utf-8\">\n<style>table{border-collapse:"
        "collapse;table-layout:fixed}td{padding:0 1mm;white-space:pre-wrap}</style>\n<table>\n";
    for (const double width : sheet.widths) out += QString("<col style=\"width:%1mm\">").arg(width);
    for (int row = 1; row <= sheet.rowCount(); ++row) {
        if (sheet.rows[size_t(row - 1)].height <= 0) continue;
        out += QString("\n<tr style=\"height:%1mm\">").arg(sheet.rows[size_t(row - 1)].height);
        for (int column = 1; column <= sheet.columnCount(); ++column)
            if (sheet.cell({row, column}).isFirst()) out += htmlCell(sheet, {row, column});
    }
    files::writeFile(path, (out + "\n</table></html>\n").toUtf8());
}

}  // namespace reports
