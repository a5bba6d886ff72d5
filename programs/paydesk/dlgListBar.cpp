/*
 * Lets the user tick the modules that the list bar shows. The constructor fills the list from the
 * modules and the hidden programs, and hidden turns the check marks back into such a list.
 */
#include "paydesk/dlgListBar.h"

#include "start/Icons.h"
#include "ui_dlgListBar.h"

namespace paydesk {

dlgListBar::dlgListBar(const std::vector<Entry>& modules, const QStringList& hidden, QWidget* parent)
    : QDialog(parent), ui_(std::make_unique<Ui::dlgListBar>()) {
    ui_->setupUi(this);
    for (const Entry& entry : modules) {
        auto* item = new QListWidgetItem(start::icon(entry.icon), entry.caption, ui_->lstModules);
        // The program is kept beside the caption because hidden answers with programs, not with
        // what is displayed.
        item->setData(Qt::UserRole, entry.program);
        item->setCheckState(hidden.contains(entry.program) ? Qt::Unchecked : Qt::Checked);
    }
    connect(ui_->buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(ui_->buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

dlgListBar::~dlgListBar() = default;

// Reads the marks as they stand, also after a cancelled dialog, so the caller has to look at the
// result of exec first.
QStringList dlgListBar::hidden() const {
    QStringList out;
    for (int i = 0; i < ui_->lstModules->count(); ++i)
        if (const QListWidgetItem* item = ui_->lstModules->item(i); item->checkState() == Qt::Unchecked)
            out << item->data(Qt::UserRole).toString();
    return out;
}

}  // namespace paydesk
