#pragma once

#include <QString>
#include <QWidget>
#include <functional>

#include "common/Viewer.h"
#include "queries/QueryResult.h"
#include "queries/StoredQueries.h"

namespace grid {
class Rowpad;
}

namespace queries {

// Lets the user build a condition on the persons or units of a category, and shows statistics and a roster.
//
//   queries::QueryCenter center;
//   center.Cn = &cn; center.TypeID = "A001"; …
//   if (center.ShowCompoundQuery(this)) … center.Condition()
//
// Rights on persons and the place in the tree are the caller's to add to a condition; QueryResult does. The
// statistics and the roster apply them. The rows of one set are filtered without a call that shows the
// dialog: set HistorySet, read Condition and take what follows its WHERE.
class QueryCenter : public common::Viewer {
  public:
    QString CodeId = "UN";         // code class of the unit
    QString TreeLocation = "1=1";  // condition on the main set, qualified with its name
    QString RecordFilter;          // key query of those who are counted and listed; empty: everybody
    QString FilterText;            // who they are, as the user reads it
    bool withBuffers = false;      // the roster shows wage businesses that aren't filed yet
    QString HistorySet;            // set whose rows the next reading of Condition asks for
    // Looks for those whom a window asks for before it closes. False: there is nobody, which it has said, and
    // the window stays with what was typed. Without one they are counted in the scope.
    std::function<bool(const Asked& asked, QWidget* window)> Find;
    bool finds(const Asked& asked, QWidget* window) const;

    bool ShowCompoundQuery(QWidget* parent = nullptr);  // False: cancelled, as with the next three
    bool ShowSecondQuery(QWidget* parent = nullptr);    // the same for those who were found
    bool ShowSimpleQuery(const grid::Rowpad& grid, QWidget* parent = nullptr);  // on the set that it shows
    bool ShowQueryResults(QWidget* parent = nullptr);                           // stored queries
    QString Condition();  // key query of the last dialog, empty when cancelled
    Asked asked() const { return {condition_, text_}; }

    void SingleStatistics(QWidget* parent = nullptr) const;        // 简单统计
    void OneDimensionalAnalysis(QWidget* parent = nullptr) const;  // 一维分析
    void ShowTwoDimensional(QWidget* parent = nullptr) const;      // 二维分析
    void ShowComplexStats(QWidget* parent = nullptr) const;        // 综合统计
    void ShowRoster(QWidget* parent = nullptr) const;              // 简单花名册

    Scope scope() const { return {*this, TreeLocation, RecordFilter, FilterText}; }
    StoredQueries stored() const { return {*Cn, TypeID, UserName}; }

  private:
    void ask(QWidget* parent, const QString& title = {});
    QString condition_, text_;
};

}  // namespace queries
