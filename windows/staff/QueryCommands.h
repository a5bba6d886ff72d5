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
    void ask(queries::QueryResult::Kind kind, const std::function<bool(queries::QueryCenter&)>& window);
    void offer(const std::optional<queries::Found>& found);
    void showEverybody();
    void filterRows();
    void showDateQuery();
    void update();
    queries::QueryCenter center() const;

    MainForm& main_;
};

}  // namespace staff
