/*
 * Edits the look of one card and the choice of its template as the first. The constructor copies
 * the card's settings into the form, and apply() copies them back, stores the choice and redraws
 * the card. Until then the card stays as it was, so Cancel has nothing to undo except what was
 * already applied.
 */
#include "staff/frmEditOption.h"

#include "staff/Session.h"
#include "start/SuiteConfig.h"
#include "ui_frmEditOption.h"

namespace staff {

frmEditOption::frmEditOption(cards::Cardpad& card, Session& session, QWidget* parent)
    : QDialog(parent), card_(card), session_(session), ui_(std::make_unique<Ui::frmEditOption>()) {
    ui_->setupUi(this);
    ui_->columnHeads->setChecked(card.ShowColumnHeads);
    ui_->rowHeads->setChecked(card.ShowRowHeads);
    ui_->centreCodes->setChecked(card.CenterCodeBox);
    ui_->subSets->setChecked(card.ShowSubSets);
    ui_->pageTabs->setChecked(card.ShowPageTabs);
    ui_->directory->setChecked(card.ShowTree);
    // Here and for the date the index itself is the stored value, so the entries in the form must
    // keep their order.
    ui_->background->setCurrentIndex(card.BackgroundStyle);
    ui_->date->setCurrentIndex(card.DateFormat);
    ui_->codes->setColour(card.CodeColor);
    ui_->general->setColour(card.GeneralColor);
    // The configuration holds one template number for the section, so this card is first only if
    // that number is its own.
    wasFirst_ =
        start::SuiteConfig().ReadIni(session.section(), "TemplateId") == QString::number(card.TemplateID);
    ui_->isFirst->setChecked(wasFirst_);
    connect(ui_->cmdDefault, &QPushButton::clicked, this, &frmEditOption::showDefaults);
    connect(ui_->cmdOK, &QPushButton::clicked, this, [this] {
        apply();
        accept();
    });
    connect(ui_->cmdApply, &QPushButton::clicked, this, &frmEditOption::apply);
    connect(ui_->cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
}

frmEditOption::~frmEditOption() = default;

// Changes the form alone; the card follows with Apply or OK.
void frmEditOption::showDefaults() {
    for (QCheckBox* box : {ui_->columnHeads, ui_->rowHeads, ui_->centreCodes, ui_->subSets})
        box->setChecked(false);
    ui_->pageTabs->setChecked(true);
    ui_->directory->setChecked(true);
    ui_->isFirst->setChecked(false);
    ui_->background->setCurrentIndex(4);
    ui_->date->setCurrentIndex(1);
    ui_->codes->setColour(0xFFFF80);
    // Taken from a fresh RowpadLook, so it follows the default of the grid if that changes.
    ui_->general->setColour(grid::RowpadLook().GeneralColor);
}

void frmEditOption::apply() {
    card_.ShowColumnHeads = ui_->columnHeads->isChecked();
    card_.ShowRowHeads = ui_->rowHeads->isChecked();
    card_.CenterCodeBox = ui_->centreCodes->isChecked();
    card_.ShowSubSets = ui_->subSets->isChecked();
    card_.ShowPageTabs = ui_->pageTabs->isChecked();
    card_.ShowTree = ui_->directory->isChecked();
    card_.BackgroundStyle = ui_->background->currentIndex();
    card_.DateFormat = ui_->date->currentIndex();
    card_.CodeColor = ui_->codes->colour();
    card_.GeneralColor = ui_->general->colour();
    // Written only if the tick was changed; otherwise applying a colour would wipe out the choice
    // of another template. For template 12, setting the tick stores 12 and removing it stores 0.
    if (ui_->isFirst->isChecked() != wasFirst_)
        start::SuiteConfig().WriteIni(session_.section(), "TemplateId",
                                      QString::number(ui_->isFirst->isChecked() ? card_.TemplateID : 0));
    // Kept in step, so that a second Apply compares with what is stored now.
    wasFirst_ = ui_->isFirst->isChecked();
    // Last, when the card has all its new settings.
    card_.RefreshView();
}

}  // namespace staff
