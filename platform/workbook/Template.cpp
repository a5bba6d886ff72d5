/*
 * Reads a description of a sheet line by line into lists and maps, then prints them as a new
 * workbook. read() passes each line to take(), which sets a property of the sheet or hands a cell
 * line to setCells(). A like line calls read() again on the same object, so that lines behind it
 * overwrite what the other text set. write() runs when all is read. A look is stored as its place
 * in looks, which must match the order of the formats in templateStyles.
 */
#include "workbook/Template.h"

#include <QFile>
#include <QFileInfo>
#include <QMap>
#include <QRegularExpression>

#include "workbook/NewWorkbook.h"
#include "workbook/Package.h"
#include "workbook/References.h"

namespace workbook {

namespace {

// The looks by their names, in the order of <cellXfs>.
const QStringList looks{"", "title", "left", "center", "right", "cell", "data"};
constexpr auto templateStyles =
    R"(<fonts count="3"><font><sz val="10"/><name val="宋体"/><charset val="134"/></font><font><b/><sz val="18"/><name val="宋体"/><charset val="134"/></font><font><sz val="9"/><name val="宋体"/><charset val="134"/></font></fonts>
<fills count="2"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill></fills>
<borders count="2"><border/><border><left style="thin"/><right style="thin"/><top style="thin"/><bottom style="thin"/></border></borders>
<cellStyleXfs count="1"><xf/></cellStyleXfs>
<cellXfs count="7"><xf/><xf fontId="1" applyFont="1" applyAlignment="1"><alignment horizontal="center" vertical="center"/></xf><xf applyAlignment="1"><alignment horizontal="left" vertical="center"/></xf><xf applyAlignment="1"><alignment horizontal="center" vertical="center"/></xf><xf applyAlignment="1"><alignment horizontal="right" vertical="center" wrapText="1"/></xf><xf fontId="2" borderId="1" applyFont="1" applyBorder="1" applyAlignment="1"><alignment horizontal="center" vertical="center" wrapText="1"/></xf><xf fontId="2" borderId="1" applyFont="1" applyBorder="1" applyAlignment="1"><alignment horizontal="center" vertical="center" shrinkToFit="1"/></xf></cellXfs>)";

struct Cell {
    int look = 0;
    QString text;
};

class Template {
  public:
    void read(const QString& path);
    void write(const QString& path) const;

  private:
    void take(const QString& command, const QString& rest);
    void setCells(const QString& range, const QString& look, const QString& text);
    QString rows() const;

    // folder_ is that of the text read last; like looks for its file there.
    QString folder_, sheet_ = "Sheet1", repeated_;
    QStringList widths_, merged_;
    QMap<int, QString> heights_;
    // Sorted maps, since a sheet needs its rows and cells in rising order, whatever the order of
    // the lines.
    QMap<int, QMap<int, Cell>> cells_;  // by row and column
};

void Template::read(const QString& path) {
    QFile file(path);
    if (!file.open(QFile::ReadOnly)) throw Error(Error::Unreadable, path + ": " + file.errorString());
    folder_ = QFileInfo(path).path();
    // The command ends at the first blank, and more blanks may follow it. Trimming the rest also
    // takes off the \r of Windows line ends.
    for (const QString& line : QString::fromUtf8(file.readAll()).split('\n'))
        if (!line.trimmed().isEmpty() && !line.startsWith('#'))
            take(line.section(' ', 0, 0), line.section(' ', 1, -1, QString::SectionSkipEmpty).trimmed());
}

void Template::take(const QString& command, const QString& rest) {
    if (command == "like") return read(folder_ + "/" + rest);
    // The comma with void() lets one line assign and leave a function that returns nothing.
    if (command == "sheet") return sheet_ = rest, void();
    if (command == "widths") return widths_ = rest.split(' ', Qt::SkipEmptyParts), void();
    // 5:8 becomes $5:$8, the form that whole rows have in a defined name.
    if (command == "repeat") return repeated_ = "$" + QString(rest).replace(":", ":$"), void();
    if (command == "heights") {
        const QString range = rest.section(' ', 0, 0);
        // Section -1 is the last one, so a single row such as 3 is both start and end.
        for (int row = range.section(':', 0, 0).toInt(); row <= range.section(':', -1).toInt(); ++row)
            heights_[row] = rest.section(' ', 1);
        return;
    }
    // Whatever is no command is taken for the range of a cell line, so a misspelt command ends as
    // an error in setCells().
    setCells(command, rest.section(' ', 0, 0), rest.section(' ', 1).replace("\\n", "\n"));
}

void Template::setCells(const QString& range, const QString& look, const QString& text) {
    static const QRegularExpression form(R"(^([A-Z]+\d+)(?:(:|\.\.)([A-Z]+\d+))?$)");
    const QRegularExpressionMatch found = form.match(range);
    const bool numbered = look == "numbers";
    const int format = int(looks.indexOf(numbered ? "cell" : look));
    // indexOf gives -1 for an unknown look and 0 for an empty one; a cell line may have neither.
    if (!found.hasMatch() || format < 1) throw Error(Error::Unreadable, "can't read: " + range + " " + look);
    const Place first = placeOf(found.captured(1));
    const Place last = found.hasCaptured(3) ? placeOf(found.captured(3)) : first;
    // Each cell of the range is replaced, along with a text from an earlier line. Numbers start
    // anew in each row: C5..E5 gives 1, 2, 3.
    for (int row = first.row; row <= last.row; ++row)
        for (int column = first.column; column <= last.column; ++column)
            cells_[row][column] = {format, numbered ? QString::number(column - first.column + 1) : QString()};
    // Only the first cell gets the text, as it is the one that merged cells show.
    if (!numbered) cells_[first.row][first.column].text = text;
    // Cells that were merged with some of these are free again.
    merged_.removeIf([&](const QString& other) {
        // merged_ holds only ranges with a colon, so both sections exist.
        const Place begin = placeOf(other.section(':', 0, 0)), end = placeOf(other.section(':', 1));
        // Rectangles overlap if each begins no later than the other ends, in rows and in columns:
        // A1:C1 and C1:D2 share C1.
        return begin.row <= last.row && first.row <= end.row && begin.column <= last.column &&
               first.column <= end.column;
    });
    if (found.captured(2) == ":") merged_ << range;
}

QString Template::rows() const {
    QString out;
    for (auto row = cells_.begin(); row != cells_.end(); ++row) {
        const QString height = heights_.value(row.key());
        out += QString(R"(<row r="%1")").arg(row.key()) +
               (height.isEmpty() ? QString() : QString(R"( ht="%1" customHeight="1")").arg(height)) + ">";
        for (auto cell = row->begin(); cell != row->end(); ++cell) {
            const QString at = cellName(row.key(), cell.key());
            const QString formula =
                cell->text.startsWith('=') ? "<f>" + escaped(cell->text.mid(1)) + "</f>" : QString();
            // An empty cell is written too, since its look may be a frame. The formula is filled
            // in last, so that a %1 inside it isn't taken for a place to fill.
            out += formula.isEmpty() && !cell->text.isEmpty()
                       ? NewWorkbook::textCell(at, cell->look, cell->text)
                       : QString(R"(<c r="%1" s="%2">%3</c>)").arg(at).arg(cell->look).arg(formula);
        }
        out += "</row>";
    }
    return out;
}

void Template::write(const QString& path) const {
    QString widths, merged;
    for (qsizetype i = 0; i < widths_.size(); ++i)
        widths += QString(R"(<col min="%1" max="%1" width="%2" customWidth="1"%3/>)")
                      .arg(i + 1)
                      .arg(widths_[i], widths_[i] == "0" ? " hidden=\"1\"" : "");
    for (const QString& range : merged_) merged += QString(R"(<mergeCell ref="%1"/>)").arg(range);
    NewWorkbook out(sheet_);
    out.printTitles = repeated_;
    // The format prescribes this order of elements. fitToHeight 0 leaves the number of pages open,
    // so that only the width is fitted.
    out.write(
        NewWorkbook::beginning() + R"(<sheetPr><pageSetUpPr fitToPage="1"/></sheetPr><cols>)" + widths +
        "</cols><sheetData>" + rows() + "</sheetData><mergeCells>" + merged +
        R"(</mergeCells><printOptions horizontalCentered="1"/><pageMargins left="0.4" right="0.4" top="0.5" bottom="0.5" header="0.3" footer="0.25"/><pageSetup paperSize="9" orientation="landscape" fitToHeight="0"/><headerFooter><oddFooter>&amp;C第 &amp;P 页，共 &amp;N 页</oddFooter></headerFooter></worksheet>)");
    out.save(path, templateStyles);
}

}  // namespace

// An error in the text is thrown by read(), before anything is written.
void makeTemplate(const QString& textFile, const QString& workbookFile) {
    Template form;
    form.read(textFile);
    form.write(workbookFile);
}

}  // namespace workbook
