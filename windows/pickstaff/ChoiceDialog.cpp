/*
 * Carries a list of chosen persons from reading to writing and leaves to its subclasses what is
 * read. Steps run through attempt, which shows a failure and otherwise renews the number in the
 * caption; once one has succeeded by way of onChange, OK writes the list.
 */
#include "pickstaff/ChoiceDialog.h"

#include "desktop/Messages.h"
#include "start/dlgProgress.h"
#include "ui_ChoiceDialog.h"

namespace pickstaff {

QString countedCaption(const QString& text, int count) {
    return (count ? text + "(" + QString::number(count) + ")" : text) + "：";
}

ChoiceDialog::ChoiceDialog(Selection& selection, const QString& name, const QString& title, QWidget* parent)
    : QDialog(parent), selection_(selection), ui_(std::make_unique<Ui::ChoiceDialog>()) {
    ui_->setupUi(this);
    setObjectName(name);
    setWindowTitle(title);
    ui_->lvwChoose->setSelection(selection);
    connect(ui_->SupOK, &QPushButton::clicked, this, &ChoiceDialog::accept);
    connect(ui_->SupCancel, &QPushButton::clicked, this, &QDialog::reject);
}

ChoiceDialog::~ChoiceDialog() = default;

PersonList* ChoiceDialog::chosen() const {
    return ui_->lvwChoose;
}

bool ChoiceDialog::load(const common::PersonKey& current) {
    const bool loaded = attempt([this] { readLists(); });
    chosen()->setCurrent(current);
    return loaded;
}

void ChoiceDialog::listsChanged() {
    ui_->fraSelect->setTitle(countedCaption("已选择人员", chosen()->persons()->rowCount()));
}

bool ChoiceDialog::attempt(const std::function<void()>& step) {
    const desktop::BusyPointer busy;
    return desktop::attempt(this, "信息提示", [&] {
        step();
        listsChanged();
    });
}

Listed ChoiceDialog::read(const std::function<Persons()>& query) {
    return start::withProgress("正在读取人员...", this, [&] { return Listed(query()); });
}

void ChoiceDialog::accept() {
    // Without a change there is nothing to write; when writing fails, the dialog stays open with
    // its lists.
    if (!touched_ || write()) QDialog::accept();
}

bool ChoiceDialog::write() {
    const PersonListModel& list = *chosen()->persons();
    ChangeFlag_ = attempt([&] {
        // The persons and the two settings are taken here, before the work begins, so that the
        // step itself asks no widget.
        const auto store = [&, persons = list.persons(), isCheckable = list.isCheckable(), how = how()] {
            selection_.ClearCheckedState(keysOf(persons, isCheckable), how);
        };
        start::withProgress("正在保存选择的人员...", this, store);
    });
    return ChangeFlag_;
}

}  // namespace pickstaff
