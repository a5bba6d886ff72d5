/*
 * Shows the kept queries by name and lets the user run or delete the current one. list() fills
 * queries_ and the widget together and in the same order, so the widget's current row serves as
 * the index into queries_ for query(), name() and remove(). Accepting hands the chosen query to
 * the center, and the dialog closes only when that reports a hit.
 */
#include "queries/dlgStoredQueries.h"

#include "desktop/Messages.h"
#include "queries/QueryCenter.h"
#include "ui_dlgStoredQueries.h"

namespace queries {

dlgStoredQueries::dlgStoredQueries(const QueryCenter& center, QWidget* parent)
    : QDialog(parent), center_(center), stored_(center.stored()), ui_(new Ui::dlgStoredQueries) {
    ui_->setupUi(this);
    connect(ui_->queries, &QListWidget::itemDoubleClicked, this, &dlgStoredQueries::accept);
    connect(ui_->cmdDelete, &QPushButton::clicked, this, &dlgStoredQueries::remove);
    connect(ui_->cmdOK, &QPushButton::clicked, this, &dlgStoredQueries::accept);
    connect(ui_->cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
    list();
}

dlgStoredQueries::~dlgStoredQueries() = default;

void dlgStoredQueries::list() {
    queries_ = stored_.list();
    ui_->queries->clear();
    for (const NamedQuery& query : queries_) ui_->queries->addItem(query.name);
    // Preselects the first query so that OK and delete have a target; with an empty list the row
    // stays -1.
    ui_->queries->setCurrentRow(0);
    ui_->none->setVisible(queries_.isEmpty());
    for (QPushButton* button : {ui_->cmdOK, ui_->cmdDelete}) button->setEnabled(!queries_.isEmpty());
}

QString dlgStoredQueries::query() const {
    // value() yields a default-constructed NamedQuery for row -1, where operator[] would read out
    // of range.
    return queries_.value(ui_->queries->currentRow()).query;
}

QString dlgStoredQueries::name() const {
    return queries_.value(ui_->queries->currentRow()).name;
}

void dlgStoredQueries::accept() {
    desktop::attempt(this, {}, [this] {
        if (center_.finds({query(), name()}, this)) QDialog::accept();
    });
}

void dlgStoredQueries::remove() {
    const int row = ui_->queries->currentRow();
    if (row < 0) return;
    desktop::attempt(this, windowTitle(), [&] {
        // Refilling after a deletion keeps the rows and queries_ parallel; a refusal leaves both
        // as they are.
        if (askToRemove(stored_, queries_[row], this)) list();
    });
}

bool askToRemove(StoredQueries& stored, const NamedQuery& query, QWidget* parent) {
    if (desktop::MsgBox(parent, {.text = "要删除保存的查询“" + query.name + "”吗？",
                                 .title = parent->windowTitle(),
                                 .icon = desktop::Icon::Question,
                                 .buttons = desktop::Buttons::YesNo,
                                 .loses = true}) != desktop::Answer::Yes)
        return false;
    stored.remove(query.id);
    return true;
}

}  // namespace queries
