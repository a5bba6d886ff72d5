#include "pickstaff/frmFind.h"

#include <QIntValidator>

#include "ui_frmFind.h"

namespace pickstaff {

frmFind::frmFind(QWidget* parent) : QDialog(parent), ui_(std::make_unique<Ui::frmFind>()) {
    ui_->setupUi(this);
    ui_->txtPosition->setValidator(new QIntValidator(0, 99'999'999, this));
    connect(ui_->cmdFind, &QPushButton::clicked, this, &frmFind::find);
    connect(ui_->cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
}

frmFind::~frmFind() = default;

void frmFind::setPositions(bool enabled) {
    ui_->lblPosition->setEnabled(enabled);
    ui_->txtPosition->setEnabled(enabled);
}

void frmFind::find() {
    const QString name = ui_->txtName->text();
    if (name.trimmed().isEmpty()) return ui_->txtName->setFocus();
    const int position = ui_->txtPosition->text().toInt();
    ui_->txtPosition->clear();  // the next press goes on behind the person found
    if (search_(name, position) == Close) accept();
}

}  // namespace pickstaff
