/*
 * Streams one table into a new workbook. The constructor writes the start of the sheet with a
 * frozen first row, the widths and the heading, addRow appends a row, and save closes the XML and
 * adds the styles. The text is written strictly in order, so no row may follow save. A Kind is
 * also the number of its format in tableStyles, so both must change together.
 */
#include "workbook/TableWriter.h"

namespace workbook {

namespace {

// Cell formats in the order of TableWriter::Kind, the heading last.
constexpr auto tableStyles =
    R"(<numFmts count="2"><numFmt numFmtId="164" formatCode="yyyy\-mm\-dd"/><numFmt numFmtId="165" formatCode="yyyy\-mm"/></numFmts>
<fonts count="2"><font><sz val="10"/><name val="宋体"/><charset val="134"/></font><font><b/><sz val="10"/><name val="宋体"/><charset val="134"/></font></fonts>
<fills count="3"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill><fill><patternFill patternType="solid"><fgColor rgb="FFE9EEF4"/></patternFill></fill></fills>
<borders count="1"><border/></borders>
<cellStyleXfs count="1"><xf/></cellStyleXfs>
<cellXfs count="6"><xf numFmtId="49" applyNumberFormat="1"/><xf numFmtId="1" applyNumberFormat="1"/><xf numFmtId="2" applyNumberFormat="1"/><xf numFmtId="164" applyNumberFormat="1"/><xf numFmtId="165" applyNumberFormat="1"/><xf fontId="1" fillId="2" applyFont="1" applyFill="1" applyAlignment="1"><alignment horizontal="center" vertical="center"/></xf></cellXfs>)";

QByteArray formatOf(int kind) {
    return QByteArray::number(kind);
}

}  // namespace

TableWriter::TableWriter(const QString& sheet, const QVector<Column>& columns)
    : workbook_(sheet), columns_(columns) {
    QString widths;
    for (qsizetype i = 0; i < columns.size(); ++i)
        widths += QString(R"(<col min="%1" max="%1" width="%2" customWidth="1"/>)")
                      .arg(i + 1)
                      .arg(columns[i].width);
    workbook_.write(
        NewWorkbook::beginning() +
        R"(<sheetViews><sheetView workbookViewId="0"><pane ySplit="1" topLeftCell="A2" activePane="bottomLeft" state="frozen"/></sheetView></sheetViews>)" +
        (widths.isEmpty() ? QString() : "<cols>" + widths + "</cols>") + "<sheetData>");
    workbook_.rows.beginRow(1);
    // The heading's format comes right after the last Kind: Month + 1 is 5, the sixth entry of
    // cellXfs.
    for (qsizetype i = 0; i < columns.size(); ++i)
        workbook_.rows.addCell(int(i) + 1, formatOf(Month + 1), columns[i].heading);
    workbook_.rows.endRow();
}

void TableWriter::addRow(const QVariantList& values) {
    // count_ starts at 1 for the heading, so the first row of values is 2.
    workbook_.rows.beginRow(++count_);
    // Values beyond the last column are dropped; a short list leaves the rest of the row without
    // cells.
    for (qsizetype i = 0; i < std::min(values.size(), columns_.size()); ++i) {
        // In a Text column the number 499 is turned into a string, since addCell would store it as
        // a number.
        const Kind kind = columns_[i].kind;
        if (values[i].isValid())
            workbook_.rows.addCell(int(i) + 1, formatOf(kind),
                                   kind == Text ? QVariant(values[i].toString()) : values[i]);
    }
    workbook_.rows.endRow();
}

void TableWriter::save(const QString& path) {
    workbook_.write("</sheetData></worksheet>");
    workbook_.save(path, tableStyles);
}

}  // namespace workbook
