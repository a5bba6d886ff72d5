#include "linkage/dlgPeriod.h"

#include "ado/Connection.h"
#include "ui_dlgPeriod.h"

namespace linkage {

dlgPeriod::dlgPeriod(const QDate& day, bool hasMonths, QWidget* parent)
    : QDialog(parent), ui_(std::make_unique<Ui::dlgPeriod>()) {
    ui_->setupUi(this);
    ui_->month->setVisible(hasMonths);
    ui_->year->setMaximum(ado::serverTime().date().year());
    connect(ui_->year, &QSpinBox::valueChanged, this, &dlgPeriod::takeLastMonth);
    connect(ui_->cmdOK, &QPushButton::clicked, this, &QDialog::accept);
    connect(ui_->cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
    ui_->year->setValue(day.year());
    takeLastMonth();
    ui_->month->setValue(day.month());
}

dlgPeriod::~dlgPeriod() = default;

QDate dlgPeriod::day() const {
    return {ui_->year->value(), ui_->month->value(), 1};
}

void dlgPeriod::takeLastMonth() {
    const QDate today = ado::serverTime().date();
    ui_->month->setMaximum(ui_->year->value() == today.year() ? today.month() : 12);
    ui_->month->setValue(ui_->month->maximum());
}

}  // namespace linkage
