#pragma once

#include <QObject>

#include "queries/QueryCenter.h"
#include "queries/QueryResult.h"

namespace staff {

class MainForm;

// Queries and statistics. Each query ends in the number of those found and a question; only a yes shows them.
class QueryCommands : public QObject {
  public:
    explicit QueryCommands(MainForm& main);

  private:
    void addQueries();
    void addStatistics();
    void placeCommands();
    void offer(const queries::Asked& query, queries::QueryResult::Kind kind = queries::QueryResult::First);
    void showEverybody();
    void showSimpleQuery();
    void filterRows();
    void showDateQuery();
    void update();
    queries::QueryCenter center() const;

    MainForm& main_;
};

}  // namespace staff
