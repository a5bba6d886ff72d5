/*
 * Puts the parts of a one-sheet workbook around sheet XML that the caller has already written into
 * the rows. save builds the list of contents, the workbook, the styles and, when there are
 * pictures, a drawing with its images, and then hands everything to a Package to be written. The
 * parts find each other through relationship ids, which have to agree between a part and the .rels
 * part beside it. Pictures and print titles must therefore be set before save, and the sheet's XML
 * must be complete by then.
 */
#include "workbook/NewWorkbook.h"

#include <QRegularExpression>

#include "workbook/Package.h"
#include "workbook/References.h"

namespace workbook {

namespace {

constexpr auto main = "http://schemas.openxmlformats.org/spreadsheetml/2006/main";
// Serves both as the namespace of the "r:" attributes and as the beginning of each relationship's
// type. The similar one below is the namespace of the .rels parts themselves.
constexpr auto relations = "http://schemas.openxmlformats.org/officeDocument/2006/relationships";
constexpr auto links = "http://schemas.openxmlformats.org/package/2006/relationships";
constexpr auto kinds = "application/vnd.openxmlformats-officedocument";
constexpr auto drawings = "http://schemas.openxmlformats.org/drawingml/2006";

// An id need only be unique within its own .rels part, so several of them start again at 1.
QString link(int number, const char* kind, const QString& target) {
    return QString(R"(<Relationship Id="rId%1" Type="%2/%3" Target="%4"/>)")
        .arg(number)
        .arg(relations, kind, target);
}
QString linked(const QString& list) {
    return QString(R"(<Relationships xmlns="%1">%2</Relationships>)").arg(links, list);
}

// English Metric Units, 12700 to a point
QString drawn(const NewWorkbook::Picture& picture, int number) {
    const auto units = [](double points) { return QString::number(qint64(points * 12700)); };
    // Anchors count rows and columns from 0, a Picture from 1. The number is the shape's id and
    // name and also the "rId" of its image, so it must be the one that save gives to link.
    return QString(
               R"(<xdr:oneCellAnchor><xdr:from><xdr:col>%1</xdr:col><xdr:colOff>%2</xdr:colOff><xdr:row>%3</xdr:row><xdr:rowOff>%4</xdr:rowOff></xdr:from><xdr:ext cx="%5" cy="%6"/>)")
               .arg(picture.column - 1)
               .arg(units(picture.x))
               .arg(picture.row - 1)
               .arg(units(picture.y), units(picture.width), units(picture.height)) +
           QString(
               R"(<xdr:pic><xdr:nvPicPr><xdr:cNvPr id="%1" name="%1"/><xdr:cNvPicPr/></xdr:nvPicPr><xdr:blipFill><a:blip r:embed="rId%1"/><a:stretch><a:fillRect/></a:stretch></xdr:blipFill><xdr:spPr><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></xdr:spPr></xdr:pic><xdr:clientData/></xdr:oneCellAnchor>)")
               .arg(number);
}

}  // namespace

NewWorkbook::NewWorkbook(const QString& sheet) : sheet_(sheet) {
    // The apostrophe is among them, so save can put the name between apostrophes in the print
    // titles without doubling any. Cutting to 31 characters comes after the removal: "[2024/25]"
    // becomes "202425".
    static const QRegularExpression refused(R"([\[\]:*?/\\'])");  // in the name of a sheet
    sheet_ = sheet_.remove(refused).left(31);
    if (sheet_.trimmed().isEmpty()) sheet_ = "Sheet1";
}

// Includes the XML declaration, since save adds none to the sheet's file; so it has to be the
// first thing written. The "r" prefix is what a reference to the drawing needs.
QString NewWorkbook::beginning() {
    return QString(
               R"(<?xml version="1.0" encoding="UTF-8" standalone="yes"?><worksheet xmlns="%1" xmlns:r="%2">)")
        .arg(main, relations);
}

// The text stands in the cell itself, so the workbook needs no table of shared strings. The format
// is an index, from 0, into the cell formats of the styles given to save. The text is filled in
// last, so that a "%1" in it isn't taken for a placeholder.
QString NewWorkbook::textCell(const QString& at, int format, const QString& text) {
    return QString(R"(<c r="%1" s="%2" t="inlineStr"><is>%3</is></c>)")
        .arg(at)
        .arg(format)
        .arg(QString::fromUtf8(textElement(text)));
}

void NewWorkbook::save(const QString& path, const QString& styles) {
    Package package;
    const auto part = [&](const char* name, const QString& xml) {
        package.setPart(name, (R"(<?xml version="1.0" encoding="UTF-8" standalone="yes"?>)" + xml).toUtf8());
    };
    // Images get their content type from the extension, which is Picture::type; "jpg" would have
    // none here.
    QString types = QString(
        R"(<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/><Default Extension="png" ContentType="image/png"/><Default Extension="jpeg" ContentType="image/jpeg"/>)");
    // Adds to the list above, so each call must come before the list of contents is stored.
    const auto type = [&](const char* name, const char* kind) {
        types += QString(R"(<Override PartName="/xl/%1" ContentType="%2.%3+xml"/>)").arg(name, kinds, kind);
    };
    type("workbook.xml", "spreadsheetml.sheet.main");
    type("worksheets/sheet1.xml", "spreadsheetml.worksheet");
    type("styles.xml", "spreadsheetml.styles");
    if (!pictures.isEmpty()) type("drawings/drawing1.xml", "drawing");

    part("[Content_Types].xml",
         R"(<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">)" + types +
             "</Types>");
    part("_rels/.rels", linked(link(1, "officeDocument", "xl/workbook.xml")));
    // The sheet is number 0 in localSheetId. For a sheet "Stock" and "$1:$3" the content is
    // 'Stock'!$1:$3.
    const QString titles =
        printTitles.isEmpty()
            ? QString()
            : QString(
                  R"(<definedNames><definedName name="_xlnm.Print_Titles" localSheetId="0">'%1'!%2</definedName></definedNames>)")
                  .arg(escaped(sheet_), printTitles);
    part(
        "xl/workbook.xml",
        QString(
            R"(<workbook xmlns="%1" xmlns:r="%2"><sheets><sheet name="%3" sheetId="1" r:id="rId1"/></sheets>%4</workbook>)")
            .arg(main, relations, escaped(sheet_), titles));
    // The first id is the one that the sheet element in workbook.xml names.
    part("xl/_rels/workbook.xml.rels",
         linked(link(1, "worksheet", "worksheets/sheet1.xml") + link(2, "styles", "styles.xml")));
    part("xl/styles.xml", QString(R"(<styleSheet xmlns="%1">%2</styleSheet>)").arg(main, styles));
    if (!pictures.isEmpty()) {
        QString shapes, targets;
        // One number ties a picture together: the first is image1.png, shape 1 and "rId1" of the
        // drawing.
        for (int i = 1; i <= pictures.size(); ++i) {
            const Picture& picture = pictures[i - 1];
            const QString file = QString("image%1.%2").arg(i).arg(picture.type);
            package.setPart("xl/media/" + file, picture.image);
            shapes += drawn(picture, i);
            targets += link(i, "image", "../media/" + file);
        }
        // This part exists only when there are pictures, so a sheet without them mustn't name a
        // drawing.
        part("xl/worksheets/_rels/sheet1.xml.rels", linked(link(1, "drawing", "../drawings/drawing1.xml")));
        part(
            "xl/drawings/drawing1.xml",
            QString(
                R"(<xdr:wsDr xmlns:xdr="%1/spreadsheetDrawing" xmlns:a="%1/main" xmlns:r="%2">%3</xdr:wsDr>)")
                .arg(drawings, relations, shapes));
        part("xl/drawings/_rels/drawing1.xml.rels", linked(targets));
    }
    package.setFile("xl/worksheets/sheet1.xml", rows.file());
    package.write(path);
}

}  // namespace workbook
