/*
 * Loads the first sheet of an .xlsx package as an XML tree, changes it and writes the package
 * again. The constructor finds the sheet, loads the shared texts and gathers the cells with
 * formulas, which shift() adjusts together with merged ranges and names. Changes reach a file only
 * through saveAs. The one with a List repeats a model row: it shifts the rows below, then streams
 * the new rows between the two halves of the printed sheet, so that the list is never held as a
 * tree. It takes the model row out of the tree, so it comes last.
 */
#include "workbook/Workbook.h"

#include <QDateTime>
#include <cmath>
#include <map>

#include "ado/Steps.h"
#include "workbook/RowWriter.h"

namespace workbook {

namespace {

void parse(pugi::xml_document& document, const QByteArray& xml) {
    // Package gives an empty array for a part it doesn't have, so a missing part ends in the same
    // error. The extra flag keeps a text made only of blanks, which pugixml drops by default.
    // load_buffer copies the bytes, so the tree doesn't depend on xml.
    if (xml.isEmpty() || !document.load_buffer(xml.constData(), size_t(xml.size()),
                                               pugi::parse_default | pugi::parse_ws_pcdata_single))
        throw Error(Error::Unreadable, "这不是可以使用的工作簿（.xlsx）。");
}

QByteArray printed(const pugi::xml_document& document) {
    // pugixml hands over its output in pieces, which are joined here.
    struct Text : pugi::xml_writer {
        QByteArray bytes;
        void write(const void* data, size_t size) override {
            bytes.append(static_cast<const char*>(data), qsizetype(size));
        }
    } text;
    document.save(text, "", pugi::format_raw);
    return text.bytes;
}

QString textOf(const pugi::xml_node& node) {
    return QString::fromUtf8(node.text().get());
}

void setText(pugi::xml_node node, const char* attribute, const QString& text) {
    pugi::xml_attribute found = node.attribute(attribute);
    if (!found) found = node.append_attribute(attribute);
    found.set_value(text.toUtf8().constData());
}

// A text may stand in several pieces with formats of their own.
QString joinedText(const pugi::xml_node& node) {
    QString out = textOf(node.child("t"));
    for (const pugi::xml_node run : node.children("r")) out += textOf(run.child("t"));
    return out;
}

// What a text needs that is broken into lines, in a column of so many digits.
double heightOf(const QString& text, double width) {
    constexpr double lineHeight = 13, margin = 4, highest = 409;
    double digits = 0;
    for (const QChar letter : text) digits += letter.unicode() < 0x2E80 ? 1 : 2;
    // 20 digits in a column of width 12 need 20 / 10 = 2 lines, so 2 * 13 + 4 = 30. Letters from
    // 0x2E80 on, Chinese ones among them, count as two digits.
    return std::min(std::ceil(digits / (width - 2)) * lineHeight + margin, highest);
}

// Height and formats of a row.
struct RowLook {
    explicit RowLook(const pugi::xml_node& row) : height(row.attribute("ht").as_double()) {
        static const QByteArrayList own{"r", "spans", "ht", "customHeight"};
        // beginRow and withHeight write r, ht and customHeight themselves, and an attribute given
        // twice would break the XML. spans is optional and might not fit the new cells.
        for (const pugi::xml_attribute each : row.attributes())
            if (!own.contains(each.name()))
                attributes += QByteArray(" ") + each.name() + "=\"" + each.value() + '"';
        for (const pugi::xml_node cell : row.children("c")) {
            const int column = placeOf(QString::fromUtf8(cell.attribute("r").value())).column;
            // Place 0 and columns without a cell stay empty, and addCell writes no format for an
            // empty one.
            if (formats.size() <= column) formats.resize(column + 1);
            formats[column] = cell.attribute("s").value();
        }
    }
    // Without a height of its own the spreadsheet program finds one.
    QByteArray withHeight(double needed) const {
        // The model row's height is the least a row gets: with 20, a need of 30 gives 30 and a
        // need of 17 gives 20.
        return height <= 0 ? attributes
                           : attributes + " ht=\"" + QByteArray::number(std::max(height, needed)) +
                                 "\" customHeight=\"1\"";
    }
    double height;
    QByteArray attributes;
    QByteArrayList formats;  // by column
};

}  // namespace

Workbook::Workbook(const QString& path) {
    package_.read(path);
    parse(workbook_, package_.part("xl/workbook.xml"));
    const pugi::xml_node sheet = workbook_.document_element().child("sheets").first_child();
    sheetName_ = QString::fromUtf8(sheet.attribute("name").value());
    // The name of the sheet's part isn't fixed. The r:id of the sheet leads to a relation, and its
    // target is the part.
    pugi::xml_document links;
    parse(links, package_.part("xl/_rels/workbook.xml.rels"));
    const QString target =
        QString::fromUtf8(links.document_element()
                              .find_child_by_attribute("Id", sheet.attribute("r:id").value())
                              .attribute("Target")
                              .value());
    // A target with a slash in front counts from the root of the package, others from xl:
    // worksheets/sheet1.xml becomes xl/worksheets/sheet1.xml.
    sheetPart_ = target.startsWith('/') ? target.mid(1) : "xl/" + target;
    parse(sheet_, package_.part(sheetPart_));
    readTexts();
    collectFormulas();
}

void Workbook::readTexts() {
    // Texts may all stand in the cells themselves, and then there need not be such a part.
    if (!package_.has("xl/sharedStrings.xml")) return;
    pugi::xml_document shared;
    parse(shared, package_.part("xl/sharedStrings.xml"));
    // The order must be kept, as cells name a shared text by its place in this list.
    for (const pugi::xml_node text : shared.document_element().children("si"))
        texts_.push_back(joinedText(text));
}

// Formulas that several cells share are written out, since rows may come between them.
void Workbook::collectFormulas() {
    // By group number: the cell that holds the text of the formula, and that text.
    std::map<int, std::pair<Place, QString>> shared;
    for (const pugi::xml_node row : data().children("row")) {
        for (const pugi::xml_node cell : row.children("c")) {
            pugi::xml_node formula = cell.child("f");
            if (!formula) continue;
            // These are handles into the tree, so what is done to them later changes sheet_
            // itself.
            formulas_.push_back(cell);
            if (qstrcmp(formula.attribute("t").value(), "shared") != 0) continue;
            const Place here = placeOf(QString::fromUtf8(cell.attribute("r").value()));
            const int group = formula.attribute("si").as_int();
            // Only one cell of a group carries the text, the others just the number. It is
            // expected before them in the order of rows and cells.
            if (!formula.text().empty()) shared[group] = {here, textOf(formula)};
            const auto& [first, text] = shared[group];
            // If C2 holds A2*2 for its group, C5 lies 3 rows below and gets A5*2. For C2 itself
            // both distances are 0 and the text stays.
            const QString own = copiedFormula(text, here.row - first.row, here.column - first.column);
            // Without its attributes the formula no longer belongs to a group and stands for this
            // cell alone.
            formula.remove_attributes();
            formula.text().set(own.toUtf8().constData());
        }
    }
}

// Rows are looked for from the end: that's where a growing list is written.
pugi::xml_node Workbook::row(int number) const {
    for (pugi::xml_node row = data().last_child(); row; row = row.previous_sibling()) {
        const int here = row.attribute("r").as_int();
        if (here == number) return row;
        // Rows stand in rising order, so behind a smaller number the row can't follow.
        if (here < number) break;
    }
    return {};
}

pugi::xml_node Workbook::cellNode(int number, int column) const {
    // A missing row gives an empty handle. pugixml accepts calls on it and returns empty results,
    // so callers need no check.
    return row(number).find_child_by_attribute("r", cellName(number, column).toUtf8().constData());
}

pugi::xml_node Workbook::madeRow(int number) {
    // Finds the last row that isn't below the wanted one, to keep the order that row() relies on.
    // With rows 1 and 5, row 3 is put behind 1; without a lower row it becomes the first.
    pugi::xml_node before = data().last_child();
    while (before && before.attribute("r").as_int() > number) before = before.previous_sibling();
    if (before && before.attribute("r").as_int() == number) return before;
    pugi::xml_node made = before ? data().insert_child_after("row", before) : data().prepend_child("row");
    made.append_attribute("r").set_value(number);
    return made;
}

// Cells must rise by column as rows do by number, so a new one goes behind the last cell to its
// left.
pugi::xml_node Workbook::madeCell(int number, int column) {
    pugi::xml_node row = madeRow(number), before;
    for (const pugi::xml_node cell : row.children("c")) {
        const int here = placeOf(QString::fromUtf8(cell.attribute("r").value())).column;
        if (here == column) return cell;
        if (here > column) break;
        before = cell;
    }
    pugi::xml_node made = before ? row.insert_child_after("c", before) : row.prepend_child("c");
    setText(made, "r", cellName(number, column));
    return made;
}

QVariant Workbook::cell(int row, int column) const {
    const pugi::xml_node cell = cellNode(row, column);
    const QString type = QString::fromUtf8(cell.attribute("t").value()), value = textOf(cell.child("v"));
    // Texts inside a cell have no v element, so they are dealt with before an empty value counts
    // as an empty cell.
    if (type == "inlineStr") return joinedText(cell.child("is"));
    if (value.isEmpty()) return {};
    // The value is a place in texts_; one beyond its end gives an empty text.
    if (type == "s")
        return size_t(value.toULongLong()) < texts_.size() ? texts_[size_t(value.toULongLong())] : QString();
    if (type == "b") return value == "1";
    if (type == "str" || type == "e") return value;
    const double number = value.toDouble();
    // 3.0 comes back as the integer 3, 3.5 as a double. The cell's format isn't looked at, so a
    // date is the number of its day.
    return number == double(qlonglong(number)) ? QVariant(qlonglong(number)) : QVariant(number);
}

QString Workbook::formula(int row, int column) const {
    return textOf(cellNode(row, column).child("f"));
}

void Workbook::setCell(int row, int column, const QVariant& value) {
    // An invalid value leaves the cell as it was and doesn't clear it.
    if (!value.isValid()) return;
    pugi::xml_node cell = madeCell(row, column);
    // The formula goes with the other children, so shift() mustn't find this cell in the list any
    // more.
    std::erase(formulas_, cell);
    cell.remove_children();
    // A type left behind would make cell() read a new number as the place of a shared text. The
    // format in s stays.
    cell.remove_attribute("t");
    if (value.typeId() != QMetaType::QString) {
        cell.append_child("v").text().set(numberText(value).constData());
        return;
    }
    setText(cell, "t", "inlineStr");
    pugi::xml_node text = cell.append_child("is").append_child("t");
    text.append_attribute("xml:space").set_value("preserve");
    text.text().set(value.toString().toUtf8().constData());
}

void Workbook::shift(const RowShift& shift) {
    // Rows are only renumbered here, neither made nor taken out. From the end upwards, the loop
    // can stop at the first row above the shift.
    for (pugi::xml_node row = data().last_child(); row && row.attribute("r").as_int() >= shift.at;
         row = row.previous_sibling()) {
        const int number = shift.moved(row.attribute("r").as_int());
        row.attribute("r").set_value(number);
        for (pugi::xml_node cell : row.children("c"))
            setText(cell, "r",
                    cellName(number, placeOf(QString::fromUtf8(cell.attribute("r").value())).column));
    }
    // Formulas in rows that didn't move are rewritten too, as they may refer to rows that did.
    for (const pugi::xml_node& cell : formulas_) {
        pugi::xml_node formula = cell.child("f");
        formula.text().set(shiftedFormula(textOf(formula), sheetName_, shift).toUtf8().constData());
        if (formula.attribute("ref"))
            setText(formula, "ref", shiftedRange(QString::fromUtf8(formula.attribute("ref").value()), shift));
    }
    shiftRanges(shift);
    shiftNames(shift);
}

// Merged cells, conditional formats, checks of entries and links name their cells beside the data.
void Workbook::shiftRanges(const RowShift& shift) {
    const auto move = [&](pugi::xml_node node, const char* attribute) {
        const QString moved = shiftedRange(QString::fromUtf8(node.attribute(attribute).value()), shift);
        // An element whose rows are all gone is removed, which is why the loops below fetch the
        // next one before they call this.
        if (moved.isEmpty()) return node.parent().remove_child(node), void();
        setText(node, attribute, moved);
    };
    const auto moveAll = [&](const pugi::xml_node& parent, const char* attribute) {
        for (pugi::xml_node node = parent.first_child(), next; node; node = next)
            next = node.next_sibling(), move(node, attribute);
    };
    pugi::xml_node sheet = sheet_.document_element();
    for (const char* list : {"mergeCells", "hyperlinks", "dataValidations"}) {
        pugi::xml_node node = sheet.child(list);
        // Merged cells and links have ref, checks of entries have sqref, which may hold several
        // ranges. The first entry decides for its list. A missing list is an empty handle, and
        // nothing happens.
        moveAll(node, node.first_child().attribute("ref") ? "ref" : "sqref");
        // The count is optional, so it is dropped instead of being kept in step.
        node.remove_attribute("count");
        // The format doesn't allow these lists to be empty.
        if (node && !node.first_child()) sheet.remove_child(node);
    }
    // Conditional formats stand directly in the sheet, between other elements, so they are looked
    // for by name.
    for (pugi::xml_node node = sheet.child("conditionalFormatting"), next; node; node = next)
        next = node.next_sibling("conditionalFormatting"), move(node, "sqref");
    if (const pugi::xml_node filter = sheet.child("autoFilter")) move(filter, "ref");
    // The used range is optional and would now be out of date.
    sheet.remove_child("dimension");
}

// The print area and the rows repeated on each page are names of the workbook.
void Workbook::shiftNames(const RowShift& shift) {
    // A name belongs to the workbook, so a bare reference in it has no sheet to go by; only those
    // that name this sheet are shifted.
    for (const pugi::xml_node name : workbook_.document_element().child("definedNames").children())
        name.text().set(shiftedFormula(textOf(name), sheetName_, shift, true).toUtf8().constData());
}

// In digits, with the cells that are merged with it.
double Workbook::widthAt(int row, int column) const {
    int last = column;
    const pugi::xml_node sheet = sheet_.document_element();
    for (const pugi::xml_node merged : sheet.child("mergeCells").children()) {
        const QString range = QString::fromUtf8(merged.attribute("ref").value());
        const Place first = placeOf(range.section(':', 0, 0)), end = placeOf(range.section(':', -1));
        // Only the first cell of a merged range gets the width of all its columns; for another
        // cell its own column counts.
        if (first.row == row && first.column == column) last = end.column;
    }
    double width = 0;
    // B merged up to D, with widths 10, 8 and none, gives 10 + 8 + 8.43 = 26.43.
    for (; column <= last; ++column) {
        double own = 8.43;  // of a column without a width of its own
        // One entry may cover several columns, from min to max.
        for (const pugi::xml_node each : sheet.child("cols").children())
            if (each.attribute("min").as_int() <= column && column <= each.attribute("max").as_int())
                own = each.attribute("width").as_double();
        width += own;
    }
    return width;
}

void Workbook::fitRow(int number, int column) {
    const double needed = heightOf(cell(number, column).toString(), widthAt(number, column));
    pugi::xml_node row = madeRow(number);
    // A row is only made higher, never lower; one without a height counts as 0.
    if (needed <= row.attribute("ht").as_double()) return;
    setText(row, "ht", QString::number(needed));
    setText(row, "customHeight", "1");
}

// The order of calculation names cells that may have moved; the spreadsheet program makes it anew.
void Workbook::forgetCalculationOrder() {
    if (!package_.has("xl/calcChain.xml")) return;
    package_.remove("xl/calcChain.xml");
    // Both lists name the part, and an entry left behind would point to nothing.
    for (const char* part : {"[Content_Types].xml", "xl/_rels/workbook.xml.rels"}) {
        pugi::xml_document list;
        parse(list, package_.part(part));
        pugi::xml_node root = list.document_element();
        for (pugi::xml_node node = root.first_child(), next; node; node = next) {
            next = node.next_sibling();
            // One list has the full name in PartName, the other a Target that may be relative, so
            // only the end is compared.
            if (QByteArray(node.attribute("PartName").value()).endsWith("calcChain.xml") ||
                QByteArray(node.attribute("Target").value()).endsWith("calcChain.xml"))
                root.remove_child(node);
        }
        package_.setPart(part, printed(list));
    }
}

void Workbook::prepareParts() {
    forgetCalculationOrder();
    pugi::xml_node root = workbook_.document_element(), calculation = root.child("calcPr");
    if (!calculation && !formulas_.empty()) {
        const pugi::xml_node names = root.child("definedNames");
        // The format wants calcPr behind the names or, without names, behind the sheets.
        calculation = root.insert_child_after("calcPr", names ? names : root.child("sheets"));
    }
    // Results stored beside the formulas aren't worked out again here, so the spreadsheet program
    // is told to do it when it opens the file.
    if (calculation) setText(calculation, "fullCalcOnLoad", "1");
    package_.setPart("xl/workbook.xml", printed(workbook_));
}

void Workbook::saveAs(const QString& path) {
    prepareParts();
    package_.setPart(sheetPart_, printed(sheet_));
    package_.write(path);
}

// By column of a row; 0 where a long text isn't broken into lines.
std::vector<double> Workbook::widthsOfLines(int number) const {
    if (!package_.has("xl/styles.xml")) return {};
    pugi::xml_document styles;
    parse(styles, package_.part("xl/styles.xml"));
    std::vector<bool> breaks;  // by format
    // The place in this list is the number that a cell has in s.
    for (const pugi::xml_node format : styles.document_element().child("cellXfs").children("xf"))
        breaks.push_back(format.child("alignment").attribute("wrapText").as_bool());
    std::vector<double> out;
    for (const pugi::xml_node cell : row(number).children("c")) {
        const int column = placeOf(QString::fromUtf8(cell.attribute("r").value())).column;
        const size_t format = cell.attribute("s").as_uint();
        out.resize(std::max(out.size(), size_t(column) + 1));
        // Place 0, columns without a cell and formats that don't break lines stay 0, so they add
        // nothing to the height of a row.
        if (format < breaks.size() && breaks[format]) out[size_t(column)] = widthAt(number, column);
    }
    return out;
}

void Workbook::saveAs(const QString& path, const List& list) {
    // If the template lacks this row, an empty one is made and the list goes without a look.
    pugi::xml_node like = madeRow(list.row);
    // This comes before the shift, while the row and its merged cells still have the number
    // list.row.
    const std::vector<double> widths = widthsOfLines(list.row);
    // The model row is one of the list's rows: 5 entries from row 8 on shift by 4, so row 9
    // becomes 13, behind 8 to 12. Without entries the shift is -1 and row 9 becomes 8.
    shift({list.row, list.count - 1});
    // This prints the workbook with its names, so it must follow shift().
    prepareParts();

    // The list's text goes between what stands above it and what stands below.
    const RowLook look(like);
    // This must be exactly what printed() makes of an empty element, without a blank before the
    // slash, or indexOf wouldn't find it.
    const QByteArray mark = "<list/>";
    like.parent().insert_child_after("list", like);
    like.parent().remove_child(like);
    const QByteArray sheet = printed(sheet_);
    const qsizetype place = sheet.indexOf(mark);
    RowWriter rows;
    rows.write(sheet.left(place));
    const ado::Turn::Part all(0, 1);
    {
        const ado::Turn::Part cells(0, 0.5);
        ado::Steps lines(list.count);
        for (int i = 0; i < list.count; ++i, lines.next()) {
            const QVariantList values = list.values(i);
            double height = 0;
            // widths counts columns from 1 and values from 0, hence the + 1 here and the - 1
            // below: 3 values give columns 1 to 3.
            for (size_t column = 1; column < std::min(widths.size(), size_t(values.size()) + 1); ++column)
                if (widths[column] > 0)
                    height =
                        std::max(height, heightOf(values[qsizetype(column) - 1].toString(), widths[column]));
            rows.beginRow(list.row + i, look.withHeight(height));
            // Goes on to the last column of the model row, so that its frames don't end with the
            // values. With 3 values and formats up to column 5, the cells in 4 and 5 are empty but
            // have their format.
            for (int column = 1; column <= std::max(int(values.size()), int(look.formats.size()) - 1);
                 ++column)
                rows.addCell(column, look.formats.value(column), values.value(column - 1));
            rows.endRow();
        }
    }
    rows.write(sheet.mid(place + mark.size()));
    // The package reads this file only in write(), and the file is deleted with rows, so both must
    // happen before this function ends.
    package_.setFile(sheetPart_, rows.file());
    const ado::Turn::Part packing(0.5, 1);
    package_.write(path);
}

}  // namespace workbook
