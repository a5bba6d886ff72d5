/*
 * Edits a working copy of one scheme and stores it on Save. Each change goes to scheme_.parts
 * first, and show() then rebuilds the list, the direction and the name from it, so row numbers in
 * the list equal indexes in the parts. Signals are blocked while widgets are filled, since their
 * handlers would otherwise write back into the scheme. accept() closes the dialog only after the
 * store has taken the scheme.
 */
#include "lists/dlgScheme.h"

#include <QSignalBlocker>

#include "desktop/Messages.h"
#include "ui_dlgScheme.h"

namespace lists {

using desktop::Icon;
using desktop::MsgBox;

dlgScheme::dlgScheme(ado::Connection& cn, Schemes& schemes, const common::Rights& rights,
                     const QString& shownSet, const Scheme& scheme, QWidget* parent)
    : QDialog(parent), schemes_(schemes), scheme_(scheme), ui_(std::make_unique<Ui::dlgScheme>()) {
    ui_->setupUi(this);
    const bool isSorting = schemes.kind() == Schemes::Sorting;
    setObjectName(isSorting ? "DAfrmEditSort" : "DAfrmEditGroup");
    setWindowTitle(isSorting ? "编辑排序方式" : "编辑分组方式");
    ui_->lblFields->setText(isSorting ? "选择排序字段:" : "选择分组字段:");
    ui_->lblChosen->setText(isSorting ? "已选的排序字段:" : "已选的分组字段:");
    ui_->lblName->setText(isSorting ? "排序名称：" : "分组名称：");
    ui_->direction->setVisible(isSorting);

    connect(ui_->CmdAdd, &QPushButton::clicked, this, &dlgScheme::add);
    connect(ui_->tvwFld, &queries::FieldTree::chosen, this, &dlgScheme::add);
    connect(ui_->cmdDelete, &QPushButton::clicked, this, &dlgScheme::remove);
    connect(ui_->lstChosen, &QListWidget::itemDoubleClicked, this, &dlgScheme::remove);
    connect(ui_->lstChosen, &QListWidget::currentRowChanged, this, &dlgScheme::follow);
    // One connection serves both directions: when the other button is chosen, this one reports
    // false.
    connect(ui_->OptSort2, &QRadioButton::toggled, this, &dlgScheme::setDescending);
    connect(ui_->cmdSave, &QPushButton::clicked, this, &dlgScheme::accept);
    connect(ui_->cmdExit, &QPushButton::clicked, this, &QDialog::reject);
    listFields(cn, rights, shownSet);
    show(int(scheme_.parts.size()) - 1);
    // show() enables saving, so this has to follow it: an untouched scheme offers nothing to save.
    ui_->cmdSave->setEnabled(false);
}

dlgScheme::~dlgScheme() = default;

void dlgScheme::listFields(ado::Connection& cn, const common::Rights& rights, const QString& first) {
    QVector<queries::QueriedSet> sets = queries::queriedSets({&cn, {}, rights, schemes_.category()}, "UN");
    if (sets.isEmpty()) MsgBox(this, "请先构库", windowTitle(), Icon::Critical);
    for (queries::QueriedSet& set : sets)
        set.fields.removeIf([this](const common::Field& field) { return !schemes_.takes(field); });
    // Sets left without a usable field would be empty branches. This runs after the fields are
    // filtered, and the partition then moves the shown set to the front while the others keep
    // their order.
    sets.removeIf([](const queries::QueriedSet& set) { return set.fields.isEmpty(); });
    std::ranges::stable_partition(sets, [&](const queries::QueriedSet& set) { return set.id == first; });
    ui_->tvwFld->setSets(sets);
}

void dlgScheme::add() {
    const std::optional<common::Field> field = ui_->tvwFld->current();
    if (!field) return;
    // Fields count as the same when their captions agree, whatever their set. The search comes
    // before the check of the limit, so choosing a known field in a full scheme just selects it.
    const auto known = std::ranges::find(scheme_.parts, field->caption, &Scheme::Part::caption);
    if (known != scheme_.parts.end())
        return ui_->lstChosen->setCurrentRow(int(known - scheme_.parts.begin()));
    if (scheme_.parts.size() == schemes_.mostParts()) {
        MsgBox(this,
               schemes_.kind() == Schemes::Sorting ? "最多只能有10个排序字段" : "最多只能选三个分组字段",
               windowTitle(), Icon::Warning);
        return;
    }
    // For grouping the direction buttons are hidden, and neither the texts nor the store use the
    // flag.
    scheme_.parts.append(
        {field->set, field->name, field->caption, field->codeClass, ui_->OptSort2->isChecked()});
    show(int(scheme_.parts.size()) - 1);
}

void dlgScheme::remove() {
    const int row = ui_->lstChosen->currentRow();
    if (row < 0) return;
    scheme_.parts.removeAt(row);
    // The selection stays at the same place, or moves up when the last was removed: of rows 0 to
    // 2, removing 2 selects 1. Removing the only one gives -1, no selection.
    show(std::min(row, int(scheme_.parts.size()) - 1));
}

void dlgScheme::setDescending(bool isDescending) {
    const int row = ui_->lstChosen->currentRow();
    if (row < 0) return;
    scheme_.parts[row].descending = isDescending;
    show(row);
}

void dlgScheme::show(int row) {
    {
        // Clearing and selecting would call follow() in between, with rows that don't match the
        // parts yet. It's called once by hand when the list is complete.
        const QSignalBlocker quiet(ui_->lstChosen);
        ui_->lstChosen->clear();
        for (const Scheme::Part& part : scheme_.parts) ui_->lstChosen->addItem(schemes_.textOf(part));
        ui_->lstChosen->setCurrentRow(row);
    }
    follow(row);
    // Every change of fields or direction composes the name anew and replaces what stood in the
    // box.
    ui_->txtName->setText(schemes_.nameOf(scheme_.parts));
    ui_->cmdSave->setEnabled(true);
}

// The direction shown is that of the chosen field.
void dlgScheme::follow(int row) {
    ui_->cmdDelete->setEnabled(row >= 0);
    if (row < 0) return;
    // Both are blocked because checking one unchecks the other. A toggled signal from here would
    // reach setDescending(), which calls show(), which calls this again.
    const QSignalBlocker one(ui_->OptSort1), other(ui_->OptSort2);
    (scheme_.parts[row].descending ? ui_->OptSort2 : ui_->OptSort1)->setChecked(true);
}

void dlgScheme::accept() {
    if (scheme_.parts.isEmpty()) {
        MsgBox(this, schemes_.kind() == Schemes::Sorting ? "排序名为空排序项为空" : "分组名为空分组项为空",
               windowTitle(), Icon::Warning);
        return;
    }
    // The store recognises the row by the name it has there, so the old one is kept for the call.
    // After a failure it's put back; otherwise the next attempt would look for a name that was
    // never stored, and take a new number.
    const QString former = std::exchange(scheme_.name, ui_->txtName->text());
    if (desktop::attempt(this, windowTitle(), [&] { scheme_.id = schemes_.save(scheme_, former); }))
        QDialog::accept();
    else
        scheme_.name = former;
}

}  // namespace lists
