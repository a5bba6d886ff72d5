/*
 * Lets the user change the settings of a card's view, one group at a time. Most functions fill a
 * window from the view and hand it to run, which on saving reads the boxes into a copy, has the
 * copy write its part to the database and only then puts it in place of the caller's view. A
 * refused value or a failed write leaves the window open and the view as it was. Alignment needs
 * no window, and the choice of fields uses the grid's dialog; both go straight to save.
 */
#include "cards/ViewDialogs.h"

#include <QColorDialog>
#include <QDialog>
#include <QRegularExpressionValidator>
#include <functional>

#include "common/FieldModel.h"
#include "desktop/Messages.h"
#include "files/Log.h"
#include "grid/RowpadDialogs.h"
#include "start/SuiteConfig.h"
#include "ui_frmSetColor.h"
#include "ui_frmSetDisp.h"
#include "ui_frmSetOper.h"
#include "ui_frmSetRowCol.h"
#include "ui_frmValidate.h"

namespace cards {

using desktop::Icon;
using desktop::MsgBox;

namespace {

constexpr auto title = "提示信息";

// The view changes only when it's written.
bool save(QWidget* parent, clsViewParameters& view, const clsViewParameters& changed,
          clsViewParameters::Part part) {
    try {
        // Throws, among other cases, when the view belongs to somebody else or its row is gone.
        // The false below then keeps the caller from treating the change as made.
        changed.SaveParameters(part);
    } catch (const std::exception& error) {
        files::log("View: " + QString::fromUtf8(error.what()));
        MsgBox(parent, "保存失败！\n" + desktop::wordsOf(error), title);
        return false;
    }
    view = changed;
    return true;
}

// Runs a settings window. "read" puts its values into the view, or answers why they can't be saved.
template <class Window>
bool run(QDialog& dialog, const Window& ui, clsViewParameters& view, clsViewParameters::Part part,
         const std::function<QString(clsViewParameters&)>& read) {
    QObject::connect(ui.cmdExit, &QPushButton::clicked, &dialog, &QDialog::reject);
    // The handler refers to this function's arguments and to locals of its caller. They outlive it
    // because exec below returns only when the window is closed.
    QObject::connect(ui.cmdSave, &QPushButton::clicked, &dialog, [&] {
        // Each click starts from a new copy, so values read in a refused attempt don't linger in
        // the view.
        clsViewParameters changed = view;
        if (const QString refusal = read(changed); !refusal.isEmpty())
            return void(MsgBox(&dialog, refusal, title));
        if (!save(&dialog, view, changed, part)) return;
        MsgBox(&dialog, "保存成功！", title);
        dialog.accept();
    });
    return dialog.exec() == QDialog::Accepted;
}

// Numbers from 0 to a greatest one; 0 is shown as nothing.
void takeNumber(QLineEdit* box, int value, int greatest) {
    // An empty box reads back as 0 through toInt, so blank and 0 mean the same both ways. A
    // negative value is shown blank too, and is saved as 0.
    box->setText(value > 0 ? QString::number(value) : QString());
    box->setValidator(new QIntValidator(0, greatest, box));
}

}  // namespace

// --- font and colours ---

static void showColour(QLabel* swatch, uint colour) {
    // The palette also holds the present colour for the dialog: the colour picker starts from what
    // the swatch shows.
    QPalette palette = swatch->palette();
    palette.setColor(QPalette::Window, grid::colourOf(int(colour)));
    swatch->setPalette(palette);
}

// One window with two pages serves both callers; the page only decides which is in front. Saving
// writes font and colours together, whichever page is open.
static bool editLook(QWidget* parent, clsViewParameters& view, int page) {
    QDialog dialog(parent);
    Ui::frmSetColor ui;
    ui.setupUi(&dialog);
    const auto showTitle = [&](int shown) { dialog.setWindowTitle(shown == 0 ? "字体设置" : "颜色设置"); };
    QObject::connect(ui.pages, &QTabWidget::currentChanged, &dialog, showTitle);
    ui.pages->setCurrentIndex(page);
    // Called directly as well, because currentChanged isn't emitted when the wanted page is
    // already the current one.
    showTitle(page);

    for (int size = 5; size <= 14; ++size) ui.cboSize->addItem(QString::number(size));
    // The font is stored as name, size, bold, italic and underline: "宋体,9,1,0,0" is 9 point and
    // bold. Text that doesn't split into five parts is replaced as a whole by the default, so the
    // indexes below are valid.
    QStringList font = view.Font.split(',');
    if (font.size() != 5) font = QStringList{"宋体", "9", "0", "0", "0"};
    ui.cboName->setEditText(font[0]);
    ui.cboSize->setEditText(font[1]);
    QCheckBox* const marks[]{ui.chkBold, ui.chkItalic, ui.chkUnderline};
    for (int i = 0; i < 3; ++i) marks[i]->setChecked(font[i + 2] == "1");
    const auto showSample = [&] {
        QFont sample(ui.cboName->currentText());
        if (ui.cboSize->currentText().toDouble() > 0)
            sample.setPointSizeF(ui.cboSize->currentText().toDouble());
        sample.setBold(ui.chkBold->isChecked());
        sample.setItalic(ui.chkItalic->isChecked());
        sample.setUnderline(ui.chkUnderline->isChecked());
        ui.txtSample->setFont(sample);
    };
    QObject::connect(ui.cboName, &QComboBox::currentTextChanged, &dialog, showSample);
    QObject::connect(ui.cboSize, &QComboBox::currentTextChanged, &dialog, showSample);
    for (const QCheckBox* mark : marks) QObject::connect(mark, &QCheckBox::clicked, &dialog, showSample);
    showSample();

    // Colours are stored as hexadecimal text. An empty background gets a start value of its own,
    // while an empty foreground parses to 0.
    uint back = view.BakColor.isEmpty() ? 0x80000000 : view.BakColor.toUInt(nullptr, 16),
         fore = view.ForColor.toUInt(nullptr, 16);
    const auto choose = [&](QLabel* swatch, uint& colour) {
        // Cancelling the picker gives an invalid colour, and the old one stays.
        const QColor chosen = QColorDialog::getColor(swatch->palette().color(QPalette::Window), &dialog);
        if (!chosen.isValid()) return;
        // Red goes into the lowest byte and blue into the third, the reverse of the usual RRGGBB
        // order: pure red is saved as "FF", pure blue as "FF0000".
        colour = uint(chosen.blue()) << 16 | uint(chosen.green()) << 8 | uint(chosen.red());
        showColour(swatch, colour);
    };
    showColour(ui.swatchBack, back);
    showColour(ui.swatchFore, fore);
    QObject::connect(ui.cmdBack, &QPushButton::clicked, &dialog, [&] { choose(ui.swatchBack, back); });
    QObject::connect(ui.cmdFore, &QPushButton::clicked, &dialog, [&] { choose(ui.swatchFore, fore); });

    return run(dialog, ui, view, clsViewParameters::Colours, [&](clsViewParameters& changed) {
        // Commas are taken out of the name because they separate the parts; one more would make
        // six, and the next opening would fall back to the default font.
        QStringList parts{ui.cboName->currentText().remove(','), ui.cboSize->currentText()};
        for (const QCheckBox* mark : marks) parts << (mark->isChecked() ? "1" : "0");
        changed.Font = parts.join(',');
        changed.BakColor = QString::number(back, 16).toUpper();
        changed.ForColor = QString::number(fore, 16).toUpper();
        return QString();
    });
}

bool editFont(QWidget* parent, clsViewParameters& view) {
    return editLook(parent, view, 0);
}
bool editColours(QWidget* parent, clsViewParameters& view) {
    return editLook(parent, view, 1);
}

// --- the small ones ---

// Entries: as it comes, 0, 1.
bool editDisplay(QWidget* parent, clsViewParameters& view) {
    QDialog dialog(parent);
    Ui::frmSetDisp ui;
    ui.setupUi(&dialog);
    // Shifts a stored value to its entry: 0 gives entry 1, 1 gives entry 2, and anything else,
    // such as -1, gives entry 0.
    const auto entryOf = [](int value) { return value == 0 || value == 1 ? value + 1 : 0; };
    ui.cboBorder->setCurrentIndex(entryOf(view.Border));
    ui.cboShape->setCurrentIndex(entryOf(view.Shape));
    return run(dialog, ui, view, clsViewParameters::Display, [&](clsViewParameters& changed) {
        changed.Border = ui.cboBorder->currentIndex() == 2;
        changed.Shape = ui.cboShape->currentIndex() == 2;
        return QString();
    });
}

bool editRowsAndColumns(QWidget* parent, clsViewParameters& view) {
    QDialog dialog(parent);
    Ui::frmSetRowCol ui;
    ui.setupUi(&dialog);
    // Ties a box to the member that it edits, the name used in the refusal and the limit, so
    // filling and reading go through the same list.
    struct Box {
        QLineEdit* box;
        int clsViewParameters::*value;
        const char* name;
        int greatest;
    };
    const Box boxes[]{{ui.txtRows, &clsViewParameters::Rows, "行数", 100},
                      {ui.txtGridX, &clsViewParameters::GridX, "行间距", 100},
                      {ui.txtGrid, &clsViewParameters::Grid, "网格", 100},
                      {ui.txtCols, &clsViewParameters::Cols, "列数", 6},
                      {ui.txtGridY, &clsViewParameters::GridY, "列间距", 100}};
    // The boxes take up to 999, more than the limits, so that a value too large can be typed and
    // is then refused with its range named.
    for (const Box& each : boxes) takeNumber(each.box, view.*each.value, 999);
    return run(dialog, ui, view, clsViewParameters::RowsAndColumns, [&](clsViewParameters& changed) {
        for (const Box& each : boxes) {
            changed.*each.value = each.box->text().toInt();
            // Stops at the first value over its limit: 7 columns exceed 6, so that box gets the
            // focus and the message names 0-6. The values already read are dropped with the copy.
            if (changed.*each.value <= each.greatest) continue;
            each.box->setFocus();
            return QString("%1非法，必须在0-%2之间").arg(each.name).arg(each.greatest);
        }
        return QString();
    });
}

bool editOperation(QWidget* parent, clsViewParameters& view) {
    QDialog dialog(parent);
    Ui::frmSetOper ui;
    ui.setupUi(&dialog);
    // A stored value above 0 counts as allowed; what is saved is just 0 or 1.
    ui.chkEnter->setChecked(view.MayEnter > 0);
    ui.chkLeftRight->setChecked(view.MayLeftRight > 0);
    ui.chkUpDown->setChecked(view.MayUpDown > 0);
    ui.chkPopup->setChecked(view.MayPopup > 0);
    return run(dialog, ui, view, clsViewParameters::Operation, [&](clsViewParameters& changed) {
        changed.MayEnter = ui.chkEnter->isChecked();
        changed.MayLeftRight = ui.chkLeftRight->isChecked();
        changed.MayUpDown = ui.chkUpDown->isChecked();
        changed.MayPopup = ui.chkPopup->isChecked();
        return QString();
    });
}

bool editValidity(QWidget* parent, clsViewParameters& view) {
    // Each entry must also be accepted by clsViewParameters::isDateFormat, or choosing it would be
    // refused on saving.
    static const QStringList formats{"yyyy-mm-dd", "yyyy-mm",    "yyyy.mm.dd", "yyyy.mm",
                                     "yyyy-m-d",   "yyyy-mmm-d", "yy-m-d",     "yy-mmm-d",
                                     "mm-d-yy",    "mmm-d-yy",   "mm-d-yyyy",  "mmm-d-yyyy",
                                     "mmm-yyyy",   "m-yyyy",     "yyyy年mm月", "yyyy年mm月dd日"};
    QDialog dialog(parent);
    Ui::frmValidate ui;
    ui.setupUi(&dialog);
    ui.txtLimitChar->setText(view.LimitChar);
    ui.cboDateFormat->addItems(formats);
    ui.cboDateFormat->setEditText(view.DateFormat);
    const std::pair<QLineEdit*, int clsViewParameters::*> numbers[]{
        {ui.txtLimitLength, &clsViewParameters::LimitLength},
        {ui.txtDecimalDigits, &clsViewParameters::DecimalDigits},
        {ui.txtMaxValue, &clsViewParameters::MaxValue},
        {ui.txtMinValue, &clsViewParameters::MinValue}};
    for (const auto& [box, value] : numbers) {
        takeNumber(box, view.*value, 99999);
        // The validator lets five digits through, so 40000 can be typed; it is above 32767, and
        // the box is emptied with a message. Clearing by code doesn't emit textEdited, so the
        // handler doesn't call itself.
        QObject::connect(box, &QLineEdit::textEdited, &dialog, [&dialog, box](const QString& text) {
            if (text.toInt() <= 32767) return;
            box->clear();
            MsgBox(&dialog, "超过整型数值的范围！", "信息提示");
        });
    }
    return run(dialog, ui, view, clsViewParameters::Validity, [&](clsViewParameters& changed) {
        changed.DateFormat = ui.cboDateFormat->currentText().trimmed();
        // An empty format passes this check, so the user can leave the box blank.
        if (!clsViewParameters::isDateFormat(changed.DateFormat)) return QString("日期格式不正确！");
        changed.LimitChar = ui.txtLimitChar->text();
        for (const auto& [box, value] : numbers) changed.*value = box->text().toInt();
        return QString();
    });
}

bool editAlignment(QWidget* parent, clsViewParameters& view, bool toRight) {
    clsViewParameters changed = view;
    changed.AlignLeORRi = toRight;
    // True only if the side differs and was written. Choosing the present side touches no database
    // and needs no new display.
    return changed.AlignLeORRi != view.AlignLeORRi &&
           save(parent, view, changed, clsViewParameters::Alignment);
}

QString defaultView(const QString& functionCode) {
    return functionCode.isEmpty() ? QString() : start::SuiteConfig().ReadIni("InputData", functionCode);
}

bool editFields(QWidget* parent, clsViewParameters& view, const CardSettings& settings) {
    QVector<common::Field> fields;
    // Hidden fields are not offered for choice.
    for (const common::Field& field : common::readFields(*settings.Cn, settings.table(), settings.rights))
        if (!field.isHidden) fields << field;
    QStringList shown = view.shownFields();
    // A view that lists no fields counts as one that shows all, so every offered field starts as
    // chosen.
    if (shown.isEmpty())
        for (const common::Field& field : fields) shown << field.name;
    const std::optional<QStringList> chosen = grid::chooseFields(parent, fields, shown);
    if (!chosen) return false;
    clsViewParameters changed = view;
    // This also sets the view's CollectName to the card's table, and the save below uses that name
    // to find the row of the fields.
    changed.setShownFields(settings.table().name(), *chosen);
    return save(parent, view, changed, clsViewParameters::Fields);
}

}  // namespace cards
