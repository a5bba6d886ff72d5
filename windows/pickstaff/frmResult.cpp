#include "pickstaff/frmResult.h"

#include "desktop/Messages.h"
#include "ui_frmResult.h"

namespace pickstaff {

frmResult::frmResult(const Selection& selection, const Persons& found, QWidget* parent)
    : QDialog(parent), ui_(std::make_unique<Ui::frmResult>()) {
    ui_->setupUi(this);
    ui_->lvwPerson->setSelection(selection);
    ui_->lvwPerson->persons()->setCheckable(true);
    ui_->lvwPerson->persons()->setPersons(found);
    connect(ui_->SupOK, &QPushButton::clicked, this, &frmResult::accept);
    connect(ui_->SupCancel, &QPushButton::clicked, this, &QDialog::reject);
}

frmResult::~frmResult() = default;

Persons frmResult::picked() const {
    Persons out;
    for (const Person& person : ui_->lvwPerson->persons()->persons())
        if (person.checked) out << person;
    return out;
}

void frmResult::accept() {
    if (picked().isEmpty()) {
        desktop::MsgBox(this, "请选择查找的人员！", "信息提示");
        return;
    }
    const auto answer = desktop::MsgBox(this, "查找的人员追加到选择人员吗?", "信息提示",
                                        desktop::Icon::Information, desktop::Buttons::OkCancel);
    done(answer == desktop::Answer::Ok ? Accepted : Rejected);
}

}  // namespace pickstaff
