#include "pickstaff/frmManure.h"

#include "ui_ChoiceDialog.h"

namespace pickstaff {

frmManure::frmManure(Selection& selection, QWidget* parent)
    : ChoiceDialog(selection, "frmManure", "手工选择", parent), lvwNotChoose_(new PersonList) {
    lvwNotChoose_->setObjectName("lvwNotChoose");
    lvwNotChoose_->setSelection(selection);
    ui_->notSelect->addWidget(lvwNotChoose_);

    const auto add = [this] { lvwNotChoose_->moveSelectedTo(*chosen()); };
    const auto remove = [this] { chosen()->moveSelectedTo(*lvwNotChoose_); };
    const auto moveAll = [this](PersonList* from, PersonList* to) {
        if (from->persons()->rowCount() == 0) return;
        to->persons()->setPersons(read([this] { return selection_.inRange(); }));
        from->persons()->setPersons({});
    };
    onChange(ui_->cmdAdd, &QPushButton::clicked, add);
    onChange(lvwNotChoose_, &QTreeView::doubleClicked, add);
    onChange(lvwNotChoose_, &PersonList::entered, add);
    onChange(chosen(), &PersonList::entered, remove);
    lvwNotChoose_->setFocus();
    onChange(ui_->cmdRemove, &QPushButton::clicked, remove);
    onChange(chosen(), &QTreeView::doubleClicked, remove);
    onChange(ui_->cmdAddALL, &QPushButton::clicked, [=, this] { moveAll(lvwNotChoose_, chosen()); });
    onChange(ui_->cmdClear, &QPushButton::clicked, [=, this] { moveAll(chosen(), lvwNotChoose_); });
}

void frmManure::readLists() {
    chosen()->persons()->setPersons(read([this] { return selection_.chosen(); }));
    lvwNotChoose_->persons()->setPersons(read([this] { return selection_.candidates(); }));
}

void frmManure::listsChanged() {
    ChoiceDialog::listsChanged();
    ui_->fraNotSelect->setTitle(countedCaption("待选择人员", lvwNotChoose_->persons()->rowCount()));
}

}  // namespace pickstaff
