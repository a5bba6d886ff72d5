#include "linkage/frmbdTableChoice.h"

#include "desktop/Messages.h"
#include "linkage/frmLdDisp.h"
#include "ui_frmbdTableChoice.h"

namespace linkage {

frmbdTableChoice::frmbdTableChoice(const grid::RowpadSettings& list, QWidget* parent)
    : QDialog(parent), list_(list), ui_(std::make_unique<Ui::frmbdTableChoice>()) {
    ui_->setupUi(this);
    chooseSet(-1);
    connect(ui_->Combo3, &QComboBox::currentIndexChanged, this, &frmbdTableChoice::chooseSet);
    connect(ui_->cmdBrowse, &QPushButton::clicked, this, &frmbdTableChoice::browse);
    connect(ui_->cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
}

frmbdTableChoice::~frmbdTableChoice() = default;

void frmbdTableChoice::load() {
    sets_ = periodSets(*list_.Cn, list_.TypeID);
    sets_.removeIf([this](const PeriodSet& set) { return !list_.rights.T_Priv.has(set.table.set()); });
    for (const PeriodSet& set : sets_) ui_->Combo3->addItem(set.description);
    ui_->Combo3->setCurrentIndex(sets_.size() == 1 ? 0 : -1);
}

void frmbdTableChoice::chooseSet(int index) {
    const bool isChosen = index >= 0, hasMonths = isChosen && !sets_[index].isYearly;
    for (QWidget* each : {static_cast<QWidget*>(ui_->Combo1), static_cast<QWidget*>(ui_->yearCaption)})
        each->setVisible(isChosen);
    for (QWidget* each : {static_cast<QWidget*>(ui_->Combo2), static_cast<QWidget*>(ui_->monthCaption)})
        each->setVisible(hasMonths);
    ui_->cmdBrowse->setEnabled(false);
    if (!isChosen) return;
    desktop::attempt(this, windowTitle(), [&] {
        showPeriods(list_.dataCn(), sets_[index], *ui_->Combo1, *ui_->Combo2);
        ui_->cmdBrowse->setEnabled(true);
    });
}

void frmbdTableChoice::browse() {
    frmLdDisp browser(list_, sets_[ui_->Combo3->currentIndex()], parentWidget());
    accept();
    if (desktop::attempt(parentWidget(), windowTitle(),
                         [&] { browser.load(ui_->Combo1->currentText(), ui_->Combo2->currentText()); }))
        browser.exec();
}

}  // namespace linkage
