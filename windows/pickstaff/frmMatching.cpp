#include "pickstaff/frmMatching.h"

#include "desktop/Messages.h"
#include "ui_frmMatching.h"

namespace pickstaff {

frmMatching::frmMatching(const Selection& selection, std::function<bool(QWidget*)> find, QWidget* parent)
    : QDialog(parent),
      selection_(selection),
      find_(std::move(find)),
      ui_(std::make_unique<Ui::frmMatching>()) {
    ui_->setupUi(this);
    ui_->chkInitials->setEnabled(selection.hasInitials());
    connect(ui_->SupOK, &QPushButton::clicked, this, &frmMatching::accept);
    connect(ui_->SupCancel, &QPushButton::clicked, this, &QDialog::reject);
}

frmMatching::~frmMatching() = default;

QString frmMatching::Condition() const {
    return selection_.BuildMatchCondition(ui_->txtKey->text().trimmed(), ui_->chkName->isChecked(),
                                          ui_->chkInitials->isChecked(), ui_->chkUnit->isChecked());
}

void frmMatching::accept() {
    if (!ui_->txtKey->text().trimmed().isEmpty() && !Condition().isEmpty()) {
        if (find_(this)) QDialog::accept();
        return;
    }
    desktop::MsgBox(this,
                    ui_->txtKey->text().trimmed().isEmpty() ? "请输入查询码?" : "请选择模糊查询的方法！",
                    "信息提示");
}

}  // namespace pickstaff
