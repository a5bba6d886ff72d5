#include "platform/workbook/TableWriter.h"

#include <QDateTime>
#include <QRegularExpression>

#include "platform/workbook/Package.h"
#include "platform/workbook/References.h"

namespace workbook {

namespace {

constexpr auto main = "http://schemas.openxmlformats.org/spreadsheetml/2006/main";
constexpr auto relations = "http://schemas.openxmlformats.org/officeDocument/2006/relationships";
constexpr auto declaration = R"(<?xml version="1.0" encoding="UTF-8" standalone="yes"?>)";

// Cell formats in the order of TableWriter::Kind, the heading last.
constexpr auto styles = R"(%1<styleSheet xmlns="%2">
<numFmts count="2"><numFmt numFmtId="164" formatCode="yyyy\-mm\-dd"/><numFmt numFmtId="165" formatCode="yyyy\-mm"/></numFmts>
<fonts count="2"><font><sz val="10"/><name val="宋体"/><charset val="134"/></font><font><b/><sz val="10"/><name val="宋体"/><charset val="134"/></font></fonts>
<fills count="3"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill><fill><patternFill patternType="solid"><fgColor rgb="FFE9EEF4"/></patternFill></fill></fills>
<borders count="1"><border/></borders>
<cellStyleXfs count="1"><xf/></cellStyleXfs>
<cellXfs count="6"><xf numFmtId="49" applyNumberFormat="1"/><xf numFmtId="1" applyNumberFormat="1"/><xf numFmtId="2" applyNumberFormat="1"/><xf numFmtId="164" applyNumberFormat="1"/><xf numFmtId="165" applyNumberFormat="1"/><xf fontId="1" fillId="2" applyFont="1" applyFill="1" applyAlignment="1"><alignment horizontal="center" vertical="center"/></xf></cellXfs>
</styleSheet>)";

QString textCell(const QString& at, int style, const QString& text) {
    return QString(R"(<c r="%1" s="%2" t="inlineStr"><is><t xml:space="preserve">%3</t></is></c>)")
        .arg(at)
        .arg(style)
        .arg(escaped(text));
}

}  // namespace

TableWriter::TableWriter(const QString& sheet, const QVector<Column>& columns)
    : sheet_(sheet), columns_(columns) {
    static const QRegularExpression refused(R"([\[\]:*?/\\'])");  // in the name of a sheet
    sheet_ = sheet_.remove(refused).left(31);
    if (!rows_.open()) throw Error(Error::NotWritten, "不能建立临时文件。");
    QString widths, headings;
    for (qsizetype i = 0; i < columns.size(); ++i) {
        widths += QString(R"(<col min="%1" max="%1" width="%2" customWidth="1"/>)")
                      .arg(i + 1)
                      .arg(columns[i].width);
        headings += textCell(cellName(1, int(i) + 1), Month + 1, columns[i].heading);
    }
    write(
        QString(
            R"(%1<worksheet xmlns="%2"><sheetViews><sheetView workbookViewId="0"><pane ySplit="1" topLeftCell="A2" activePane="bottomLeft" state="frozen"/></sheetView></sheetViews>)")
            .arg(declaration, main) +
        (widths.isEmpty() ? QString() : "<cols>" + widths + "</cols>") + "<sheetData><row r=\"1\">" +
        headings + "</row>");
}

void TableWriter::write(const QString& xml) {
    const QByteArray bytes = xml.toUtf8();
    if (rows_.write(bytes) != bytes.size())
        throw Error(Error::NotWritten, "不能写入临时文件：" + rows_.errorString());
}

void TableWriter::addRow(const QVariantList& values) {
    QString cells;
    ++count_;
    for (qsizetype i = 0; i < std::min(values.size(), columns_.size()); ++i) {
        const QVariant& value = values[i];
        if (!value.isValid()) continue;
        const QString at = cellName(count_, int(i) + 1);
        const Kind kind = columns_[i].kind;
        if (kind == Text)
            cells += textCell(at, kind, value.toString());
        else
            cells += QString(R"(<c r="%1" s="%2"><v>%3</v></c>)").arg(at).arg(kind).arg(numberText(value));
    }
    write(QString(R"(<row r="%1">)").arg(count_) + cells + "</row>");
}

void TableWriter::save(const QString& path) {
    write("</sheetData></worksheet>");
    rows_.flush();
    Package package;
    const auto part = [&](const char* name, const QString& xml) {
        package.setPart(name, (declaration + xml).toUtf8());
    };
    part(
        "[Content_Types].xml",
        R"(<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/><Override PartName="/xl/workbook.xml" ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.sheet.main+xml"/><Override PartName="/xl/worksheets/sheet1.xml" ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.worksheet+xml"/><Override PartName="/xl/styles.xml" ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.styles+xml"/></Types>)");
    part(
        "_rels/.rels",
        QString(
            R"(<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="rId1" Type="%1/officeDocument" Target="xl/workbook.xml"/></Relationships>)")
            .arg(relations));
    part(
        "xl/workbook.xml",
        QString(
            R"(<workbook xmlns="%1" xmlns:r="%2"><sheets><sheet name="%3" sheetId="1" r:id="rId1"/></sheets></workbook>)")
            .arg(main, relations, escaped(sheet_)));
    part(
        "xl/_rels/workbook.xml.rels",
        QString(
            R"(<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="rId1" Type="%1/worksheet" Target="worksheets/sheet1.xml"/><Relationship Id="rId2" Type="%1/styles" Target="styles.xml"/></Relationships>)")
            .arg(relations));
    package.setPart("xl/styles.xml", QString(styles).arg(declaration, main).toUtf8());
    package.setFile("xl/worksheets/sheet1.xml", rows_.fileName());
    package.write(path);
}

}  // namespace workbook
