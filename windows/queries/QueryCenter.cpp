/*
 * Runs the query dialogs and keeps the answer of the last one in condition_ and text_, which
 * Condition() and asked() hand out. The Show… queries return whether there is a condition; the
 * statistics and the roster work on this object without changing it. HistorySet turns the next
 * reading of Condition() into a dialog of its own.
 */
#include "queries/QueryCenter.h"

#include <QApplication>

#include "queries/dlgComplexStats.h"
#include "queries/dlgCompoundQuery.h"
#include "queries/dlgRoster.h"
#include "queries/dlgStatistics.h"
#include "queries/dlgStoredQueries.h"
#include "queries/frmJDCX.h"

namespace queries {

bool QueryCenter::finds(const Asked& asked, QWidget* window) const {
    return Find ? Find(asked, window) : QueryResult().find(scope(), asked, window).has_value();
}

void QueryCenter::ask(QWidget* parent, const QString& title) {
    dlgCompoundQuery dialog(*this, parent);
    if (!title.isEmpty()) dialog.setWindowTitle(title);
    // An empty condition is the sign of cancelling. The text is read in both cases, so it means
    // something only together with a condition.
    condition_ = dialog.exec() == QDialog::Accepted ? dialog.Condition() : QString();
    text_ = dialog.text();
    // Otherwise each further reading of Condition() would open the dialog again.
    HistorySet.clear();  // asked once
}

bool QueryCenter::ShowCompoundQuery(QWidget* parent) {
    // Emptied before the dialog is built: it gets this object, and a set left over from an earlier
    // request mustn't be there.
    HistorySet.clear();
    ask(parent);
    return !condition_.isEmpty();
}

bool QueryCenter::ShowSecondQuery(QWidget* parent) {
    HistorySet.clear();
    ask(parent, "二次查询");
    return !condition_.isEmpty();
}

bool QueryCenter::ShowSimpleQuery(const grid::Rowpad& grid, QWidget* parent) {
    frmJDCX dialog(*this, grid, parent);
    condition_ = dialog.exec() == QDialog::Accepted ? dialog.QuerySql() : QString();
    text_ = dialog.text();
    return !condition_.isEmpty();
}

bool QueryCenter::ShowQueryResults(QWidget* parent) {
    dlgStoredQueries dialog(*this, parent);
    condition_ = dialog.exec() == QDialog::Accepted ? dialog.query() : QString();
    text_ = dialog.name();
    return !condition_.isEmpty();
}

QString QueryCenter::Condition() {
    // This getter can block on a modal dialog. Read it once per request and keep the result; later
    // readings return the stored condition.
    if (!HistorySet.isEmpty()) ask(QApplication::activeWindow());
    return condition_;
}

void QueryCenter::SingleStatistics(QWidget* parent) const {
    dlgStatistics(*this, dlgStatistics::Sums, parent).exec();
}
void QueryCenter::OneDimensionalAnalysis(QWidget* parent) const {
    dlgStatistics(*this, dlgStatistics::OneField, parent).exec();
}
void QueryCenter::ShowTwoDimensional(QWidget* parent) const {
    dlgStatistics(*this, dlgStatistics::TwoFields, parent).exec();
}
void QueryCenter::ShowComplexStats(QWidget* parent) const {
    dlgComplexStats(*this, parent).exec();
}
void QueryCenter::ShowRoster(QWidget* parent) const {
    dlgRoster(*this, dlgRoster::Present, parent).exec();
}

}  // namespace queries
