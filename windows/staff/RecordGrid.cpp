/*
 * Shows the rows of a card as a table that can't be edited, and remembers how wide the user drags
 * its columns. fill runs the card's own query, turns the values into text and takes the widths
 * from a profile file; keepWidth writes them back when a header section is resized. Both use
 * section_ and fields_ as the key of a width, and isFilling_ keeps the resizing that fill does
 * itself out of the file.
 */
#include "staff/RecordGrid.h"

#include <QHeaderView>
#include <QScopedValueRollback>

#include "common/FieldModel.h"
#include "files/Files.h"
#include "files/Profile.h"
#include "start/SuiteConfig.h"

namespace staff {

namespace {

constexpr int usualWidth = 1500;  // twips

files::Profile widths() {
    return files::Profile(files::writableFile("列宽.txt"));
}

}  // namespace

RecordGrid::RecordGrid(QWidget* parent) : QTableWidget(parent) {
    setEditTriggers(NoEditTriggers);
    setSelectionBehavior(SelectRows);
    verticalHeader()->hide();
    connect(horizontalHeader(), &QHeaderView::sectionResized, this,
            [this](int column, int, int width) { keepWidth(column, width); });
}

// Pixels are stored as twips, the unit that fill reads. A column without a known field name has no
// key and is skipped.
void RecordGrid::keepWidth(int column, int width) {
    if (!isFilling_ && column < fields_.size())
        widths().setValue(section_, fields_[column], QString::number(width * start::twipsPerPixel));
}

void RecordGrid::fill(const cards::Keyform& card) {
    const QScopedValueRollback filling(isFilling_, true);
    clear();
    setRowCount(0);
    setColumnCount(0);
    const QString query = card.SelectField();
    if (query.isEmpty()) return;
    // The first field gives way to a constant, so that the other columns keep their index in the
    // lists of captions, classes, decimals and types: "A,B,C" is asked as '1',B,C. The cells of
    // column 0 get the row number below.
    const ado::Recordset rows = card.Cn->Execute("select '1' 序号," + query.section(',', 1));
    const common::CodeBook codes(*card.Cn, card.rights.DEP_TREE);
    const common::FieldValues texts(codes);
    const QStringList captions = card.SelectFieldDes().split("&&%%"),
                      classes = card.SelectFieldCode().split("&&%%"),
                      decimals = card.SelectFieldDec().split("&&%%"),
                      types = card.SelectFieldType().split("&&%%");

    const files::Profile known = widths();
    section_ = card.SetID + card.TypeID;
    fields_.clear();
    const int columns = int(rows.columns().size());
    setColumnCount(columns);
    setRowCount(rows.RecordCount());
    for (int column = 0; column < columns; ++column) {
        common::Field field;
        field.type = common::fieldTypeOf(types.value(column));
        field.codeClass = classes.value(column);
        field.decimals = decimals.value(column).toInt();
        fields_ << rows.columnName(column);
        setHorizontalHeaderItem(column, new QTableWidgetItem(column == 0 ? "序号" : captions.value(column)));
        const QString width = known.value(section_, fields_[column]);
        // Without a kept width, the number column gets 750 twips and the others 1500.
        const int usual = column == 0 ? usualWidth / 2 : usualWidth;
        setColumnWidth(column, (width.isEmpty() ? usual : width.toInt()) / start::twipsPerPixel);
        for (int row = 0; row < rows.RecordCount(); ++row) {
            auto* item = new QTableWidgetItem(column == 0 ? QString::number(row + 1)
                                                          : texts.text(field, rows.at(row).value(column)));
            if (column == 0 || field.isNumber()) item->setTextAlignment(Qt::AlignRight | Qt::AlignVCenter);
            setItem(row, column, item);
        }
    }
    // The name stands on the card above.
    setColumnHidden(1, columns > 2 && fields_[1] == "A0101");
}

// An invalid colour leaves that role of the palette as it is.
void RecordGrid::setColours(const QColor& back, const QColor& text) {
    QPalette colours = palette();
    if (back.isValid()) colours.setColor(QPalette::Base, back);
    if (text.isValid()) colours.setColor(QPalette::Text, text);
    setPalette(colours);
}

}  // namespace staff
