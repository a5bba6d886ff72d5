#include "pickstaff/frmScheme.h"

#include <QAbstractButton>
#include <QRegularExpression>
#include <QRegularExpressionValidator>
#include <QSignalBlocker>

#include "common/Names.h"
#include "desktop/Messages.h"
#include "ui_frmScheme.h"

namespace pickstaff {

frmScheme::frmScheme(ado::Connection& cn, const QString& category, const common::Rights& rights,
                     QWidget* parent)
    : QDialog(parent), schemes_(cn, category, rights), ui_(std::make_unique<Ui::frmScheme>()) {
    ui_->setupUi(this);
    setAttribute(Qt::WA_DeleteOnClose);
    ui_->txtName->setValidator(new QRegularExpressionValidator(QRegularExpression(R"(\D.*)"), this));

    const auto onClick = [this](QAbstractButton* button, auto step) {
        connect(button, &QAbstractButton::clicked, this, [this, step] { attempt(step); });
    };
    onClick(ui_->cmdNew, [this] { add(); });
    onClick(ui_->cmdDelete, [this] { remove(); });
    onClick(ui_->cmdAdd, [this] { move(ui_->lvwMainSet, ui_->lvwSelect); });
    onClick(ui_->cmdRemove, [this] { move(ui_->lvwSelect, ui_->lvwMainSet); });
    onClick(ui_->cmdAddALL, [this] { moveAll(true); });
    onClick(ui_->cmdClear, [this] { moveAll(false); });
    onClick(ui_->OptField, [this] { showFields(); });
    onClick(ui_->OptOrder, [this] { showFields(); });
    connect(ui_->lvwMainSet, &QListWidget::doubleClicked, ui_->cmdAdd, &QPushButton::click);
    connect(ui_->lvwSelect, &QListWidget::doubleClicked, ui_->cmdRemove, &QPushButton::click);
    connect(ui_->txtName, &QLineEdit::textChanged, this, &frmScheme::nameChanged);
    connect(ui_->lvwScheme, &QTreeWidget::currentItemChanged, this,
            [this] { attempt([this] { showScheme(); }); });
    attempt([this] {
        LoadSchemes();
        if (!all_.isEmpty()) select(all_.first().ModuleName);
    });
}

frmScheme::~frmScheme() = default;

void frmScheme::attempt(const std::function<void()>& step) {
    desktop::attempt(this, "信息提示", step);
}

DisplaySchemes::Kind frmScheme::kind() const {
    return ui_->OptOrder->isChecked() ? DisplaySchemes::Sorting : DisplaySchemes::Shown;
}

const DisplayScheme* frmScheme::current() const {
    const int row = ui_->lvwScheme->indexOfTopLevelItem(ui_->lvwScheme->currentItem());
    return row < 0 ? nullptr : &all_[row];
}

void frmScheme::LoadSchemes() {
    all_ = schemes_.all();
    const QSignalBlocker quiet(ui_->lvwScheme);
    ui_->OptField->setChecked(true);
    ui_->lvwScheme->clear();
    for (const DisplayScheme& scheme : all_)
        new QTreeWidgetItem(ui_->lvwScheme, {scheme.ModultText, scheme.FieldsScheme, scheme.Order});
    ui_->lvwScheme->setCurrentItem(nullptr);
}

void frmScheme::select(const QString& name) {
    for (int row = 0; row < all_.size(); ++row)
        if (all_[row].ModuleName.compare(name, Qt::CaseInsensitive) == 0)
            ui_->lvwScheme->setCurrentItem(ui_->lvwScheme->topLevelItem(row));
}

void frmScheme::showScheme() {
    ui_->OptField->setChecked(true);
    if (const DisplayScheme* scheme = current()) {
        ui_->txtDescription->setText(scheme->ModultText);
        ui_->txtName->setText(scheme->ModuleName);
    }
    showFields();
}

void frmScheme::showFields() {
    const DisplayScheme* scheme = current();
    QString fields = !scheme ? "" : kind() == DisplaySchemes::Shown ? scheme->FieldsScheme : scheme->Order;
    fields.remove(" desc", Qt::CaseInsensitive).remove(" asc", Qt::CaseInsensitive);
    LoadSchemeFields([&](const QString& field) { return common::listHas(fields, field); }, kind());
}

void frmScheme::LoadSchemeFields(const std::function<bool(const QString&)>& isChosen,
                                 DisplaySchemes::Kind kind) {
    const auto put = [](QListWidget* list, const FieldDefinition& field) {
        auto* item = new QListWidgetItem(field.FieldName + "(" + field.Description + ")", list);
        item->setData(Qt::UserRole, field.FieldName);
    };
    const QVector<FieldDefinition> fields = schemes_.fields();
    ui_->lvwMainSet->clear();
    ui_->lvwSelect->clear();
    const bool fixedFirst = kind == DisplaySchemes::Shown;
    if (fixedFirst)
        for (const FieldDefinition& field : DisplaySchemes::fixedFields()) put(ui_->lvwSelect, field);
    for (const FieldDefinition& field : fields)
        if (!fixedFirst || !DisplaySchemes::isFixed(field.FieldName))
            put(isChosen(field.FieldName) ? ui_->lvwSelect : ui_->lvwMainSet, field);
}

void frmScheme::SaveScheme() {
    const DisplayScheme* scheme = current();
    if (!scheme) return;
    QStringList fields;
    for (int row = 0; row < ui_->lvwSelect->count(); ++row)
        fields << ui_->lvwSelect->item(row)->data(Qt::UserRole).toString();
    const QString text = fields.join(',');
    schemes_.SaveScheme(scheme->ModuleName, kind(), text);
    DisplayScheme& changed = all_[scheme - all_.constData()];
    (kind() == DisplaySchemes::Shown ? changed.FieldsScheme : changed.Order) = text;
    ui_->lvwScheme->currentItem()->setText(kind() == DisplaySchemes::Shown ? 1 : 2, text);
}

void frmScheme::add() {
    const QString name = ui_->txtName->text().trimmed();
    if (name.isEmpty()) return;
    attempt([&] { schemes_.AddScheme(name, ui_->txtDescription->text()); });
    LoadSchemes();
    select(name);
}

// No other scheme is selected then, so a second press deletes nothing more.
void frmScheme::remove() {
    const QString name = ui_->txtName->text().trimmed();
    if (name.isEmpty()) return;
    schemes_.DeleteScheme(name);
    LoadSchemes();
}

void frmScheme::move(QListWidget* from, QListWidget* to) {
    const int row = from->currentRow();
    if (row < 0) return;
    const bool removes = from == ui_->lvwSelect;
    if (removes && DisplaySchemes::isFixed(from->item(row)->data(Qt::UserRole).toString())) return;
    to->addItem(from->takeItem(row));
    SaveScheme();
}

// Whichever fields are edited, these two begin with the fixed ones.
void frmScheme::moveAll(bool chosen) {
    LoadSchemeFields([&](const QString&) { return chosen; }, DisplaySchemes::Shown);
    SaveScheme();
}

// The description follows the name as long as it says the same.
void frmScheme::nameChanged(const QString& name) {
    const QString description = ui_->txtDescription->text();
    if (name.startsWith(description, Qt::CaseInsensitive)) ui_->txtDescription->setText(name);
}

}  // namespace pickstaff
