#pragma once

#include <QWidget>

#include "ado/Connection.h"
#include "queries/KeyQuery.h"

namespace queries {

// How the number of those found is told.
struct Counting {
    QString unit = "条记录";
    bool asksForNone = false;  // an empty result can be shown too
};

// Whom a window shows: everybody, or those of the last query whose number the user was told and whom he
// agreed to see. A plain value, so each window can keep its own.
//
//   if (shown_.offer(cn, scope, center.Condition(), this)) list.showQuery(shown_.cxstring());
class QueryResult {
  public:
    // Key query of those shown; empty: everybody.
    QString cxstring() const { return cxhistory_.value(cxstep()); }
    // The query, then what each second query left of it; the last is shown.
    const QStringList& cxhistory() const { return cxhistory_; }
    int cxstep() const { return int(cxhistory_.size()) - 1; }
    bool isEverybody() const { return cxhistory_.isEmpty(); }
    bool mayNarrow() const { return mayNarrow_; }  // is a second query offered?

    enum Kind {
        First,
        Second,  // asks only those shown
        Photo    // as the first, but offers no second query where there was none
    };
    // Counts whom the query finds in the scope, tells the number and asks. Only a yes changes anything.
    // False: nobody was found, or the user declined. A query that can't be counted throws.
    bool offer(ado::Connection& cn, const Scope& scope, const QString& query, QWidget* window,
               Kind kind = First, const Counting& counting = {});
    void showEverybody() { *this = {}; }
    // Another query for those shown, such as one that names them.
    void replace(const QString& query) { cxhistory_.last() = query; }

  private:
    QStringList cxhistory_;
    bool mayNarrow_ = false;
};

}  // namespace queries
