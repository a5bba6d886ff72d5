/*
 * Moves a list's look into controls, previews the font on a sample, and hands the look back on OK
 * or Apply. show() fills the controls from any look, be it the list's own or the defaults, and
 * look() gathers them into one again for both showSample() and apply(). The list and its file stay
 * as they are until apply() has accepted the font size. The list is held by reference, so it must
 * outlive the dialog.
 */
#include "lists/DAfrmEditOption.h"

#include "desktop/Messages.h"
#include "ui_DAfrmEditOption.h"

namespace lists {

namespace {

constexpr double smallest = 5, greatest = 72;

// The number travels as the item's data, so the order on screen is free: 上一个 with 6 stands before
// 下一个 with 5. Looks keep the number, not the caption or the position.
constexpr std::pair<const char*, int> directions[] = {{"无动作", 0}, {"向上", 1},        {"向下", 2},
                                                      {"向左", 3},   {"向右", 4},        {"上一个", 6},
                                                      {"下一个", 5}, {"下一行第一列", 8}};

}  // namespace

DAfrmEditOption::DAfrmEditOption(grid::Rowpad& list, const Differences& differences, QWidget* parent)
    : QDialog(parent), list_(list), differences_(differences), ui_(std::make_unique<Ui::DAfrmEditOption>()) {
    ui_->setupUi(this);
    // Steps by 1 up to 12 and by 2 after it: 5, 6 ... 11, 12, 14 ... 70, 72.
    for (double size = smallest; size <= greatest; size += size < 12 ? 1 : 2)
        ui_->cbossFontsize->addItem(QString::number(size));
    for (const auto& [caption, code] : directions) ui_->Combo1->addItem(caption, code);
    ui_->bands->setVisible(differences.hasBands);
    ui_->cmdDefault->setVisible(differences.defaults.has_value());
    ui_->tabs->tabBar()->hide();

    connect(ui_->cbossFont, &QFontComboBox::currentFontChanged, this, &DAfrmEditOption::showSample);
    connect(ui_->cbossFontsize, &QComboBox::currentTextChanged, this, &DAfrmEditOption::showSample);
    for (QCheckBox* style : {ui_->bold, ui_->italic})
        connect(style, &QCheckBox::toggled, this, &DAfrmEditOption::showSample);
    connect(ui_->cmdDefault, &QPushButton::clicked, this, [this] {
        show(*differences_.defaults);
        emit defaultsShown();
    });
    connect(ui_->cmdOK, &QPushButton::clicked, this, [this] {
        if (apply()) accept();
    });
    connect(ui_->cmdApply, &QPushButton::clicked, this, &DAfrmEditOption::apply);
    connect(ui_->cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
    show(list);
}

DAfrmEditOption::~DAfrmEditOption() = default;

void DAfrmEditOption::addPage(QWidget* page, const QString& title) {
    ui_->tabs->addTab(page, title);
    ui_->tabs->tabBar()->show();
}

void DAfrmEditOption::show(const grid::RowpadLook& look) {
    ui_->cbossFont->setCurrentFont(look.FontName.isEmpty() ? QFont("Noto Sans CJK SC")
                                                           : QFont(look.FontName));
    ui_->cbossFontsize->setCurrentText(
        QString::number(look.FontSize > 0 ? look.FontSize : font().pointSizeF()));
    ui_->bold->setChecked(look.FontBold);
    ui_->italic->setChecked(look.FontItalic);
    LockedColor_ = look.LockedColor;
    ui_->lblDaima->setColour(look.CodeColor);
    ui_->lblGeneral->setColour(look.GeneralColor);
    // A direction that the table lacks, such as 7, isn't found: the index is -1 and the box shows
    // nothing. look() then leaves the list's own direction alone.
    ui_->Combo1->setCurrentIndex(ui_->Combo1->findData(look.EnterDirection));
    ui_->bandRows->setValue(look.IntervalRows);
    ui_->bandColour->setColour(look.IntervalColor);
    showSample();
}

grid::RowpadLook DAfrmEditOption::look() const {
    // Starting from the list's look keeps whatever has no control here.
    grid::RowpadLook out = list_;
    out.FontName = ui_->cbossFont->currentText();
    out.FontSize = ui_->cbossFontsize->currentText().toDouble();
    out.FontBold = ui_->bold->isChecked();
    out.FontItalic = ui_->italic->isChecked();
    out.LockedColor = LockedColor_;
    out.CodeColor = ui_->lblDaima->colour();
    out.GeneralColor = ui_->lblGeneral->colour();
    if (ui_->Combo1->currentIndex() >= 0) out.EnterDirection = ui_->Combo1->currentData().toInt();
    out.IntervalRows = ui_->bandRows->value();
    out.IntervalColor = ui_->bandColour->colour();
    return out;
}

void DAfrmEditOption::showSample() {
    const grid::RowpadLook look = this->look();
    QFont font(look.FontName);
    // A text that is no number reads as 0 and is sampled at 5 points. The sample thus always has a
    // usable size, while apply() refuses the same text.
    font.setPointSizeF(std::clamp(look.FontSize, smallest, greatest));
    font.setBold(look.FontBold);
    font.setItalic(look.FontItalic);
    ui_->txtFonttest->setFont(font);
}

bool DAfrmEditOption::apply() {
    const grid::RowpadLook look = this->look();
    if (look.FontSize < smallest || look.FontSize > greatest) {
        desktop::MsgBox(this, "请输入一个合法的数字", "系统提示");
        ui_->tabs->setCurrentIndex(0);
        ui_->cbossFontsize->setFocus();
        return false;
    }
    return desktop::attempt(this, windowTitle(), [&] {
        // The cast limits the assignment to the look, the base part of the list; the rest of the
        // list isn't touched. applied() comes last, so pages that answer it find the new look in
        // place.
        static_cast<grid::RowpadLook&>(list_) = look;
        list_.RefreshGrid();
        look.write(list_.AppPath, list_.objectName(),
                   differences_.hasBands ? grid::RowpadLook::TenFields : grid::RowpadLook::EightFields);
        emit applied();
    });
}

}  // namespace lists
