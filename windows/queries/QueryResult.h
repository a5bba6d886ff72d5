#pragma once

#include <QWidget>
#include <optional>

#include "ado/Connection.h"
#include "queries/KeyQuery.h"

namespace queries {

// How the number of those found is told.
struct Counting {
    QString unit = "条记录";
    bool asksForNone = false;  // an empty result can be shown too
};

// A key query or a condition, and how the user reads it.
struct Asked {
    Asked(const QString& query, const QString& text = {}) : query(query), text(text) {}
    QString query, text;
};

// Whom a query has found, before the user has seen them.
struct Found {
    QString wanted;  // key query
    QString text;    // as the user reads it
    int kind = 0;
    int count = 0;
    QString unit, hint;
};

// Whom a window shows: everybody, or those of the last query whose number the user was told and whom he
// agreed to see. A plain value, so each window can keep its own.
//
//   if (shown_.offer(scope, center.asked(), this)) list.showQuery(shown_.cxstring());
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
    // As the user reads it: "性别 等于 女，其中年龄 大于 35".
    QString text() const { return texts_.join("，其中"); }

    // Counts whom the query finds in the scope, and says in the window when there is nobody. A query that
    // can't be counted throws.
    std::optional<Found> find(const Scope& scope, const Asked& asked, QWidget* window, Kind kind = First,
                              const Counting& counting = {}) const;
    // Tells the number and asks. Only a yes changes anything.
    bool offer(const Found& found, QWidget* window);
    // Both. False: nobody was found, or the user declined.
    bool offer(const Scope& scope, const Asked& asked, QWidget* window, Kind kind = First) {
        const std::optional<Found> found = find(scope, asked, window, kind);
        return found && offer(*found, window);
    }
    void showEverybody() { *this = {}; }
    // What else a window shows no others of, such as a filter of its rows.
    void add(const Asked& asked) { cxhistory_ << asked.query, texts_ << asked.text; }
    // Another query for those shown, such as one that names them.
    void replace(const QString& query) { cxhistory_.last() = query; }

  private:
    QStringList cxhistory_, texts_;  // step by step
    bool mayNarrow_ = false;
};

}  // namespace queries
