/*
 * Runs the query dialog and keeps its condition text, empty after a cancel, for later reading.
 */
#include "queries/QueryCenter.h"

#include <QApplication>

#include "queries/dlgCompoundQuery.h"

namespace queries {

void QueryCenter::ask(QWidget* parent) {
    dlgCompoundQuery dialog(*this, parent);
    condition_ = dialog.exec() == QDialog::Accepted ? dialog.Condition() : QString();
    // Cleared after exec, because the open dialog reads HistorySet through its reference to this
    // object.
    HistorySet.clear();  // asked once
}

bool QueryCenter::ShowCompoundQuery(QWidget* parent) {
    HistorySet.clear();
    ask(parent);
    return !condition_.isEmpty();
}

QString QueryCenter::Condition() {
    if (!HistorySet.isEmpty()) ask(QApplication::activeWindow());
    return condition_;
}

}  // namespace queries
