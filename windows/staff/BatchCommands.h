#pragma once

#include <QObject>
#include <optional>

#include "common/PersonKeys.h"
#include "grid/NotedRows.h"

namespace staff {

class MainForm;

// What is done at once for everybody whom the list shows: the former row copied, a field changed, rows
// deleted. Each names their number first, and does all or nothing.
class BatchCommands : public QObject {
  public:
    explicit BatchCommands(MainForm& main);

  private:
    void enable();
    void copyRows();
    void modify();
    void remove();
    void removeHistory();

    common::SetTable table() const;  // of the list that had the focus last
    QString rows() const;            // condition on those that it shows
    // Key query of those shown who have such records there.
    QString persons(const QString& rows) const;
    QString setName() const;
    QString countText(int count) const;  // "25 人"
    template <class Work>
    auto look(Work work) const;
    bool hasRecords() const;
    common::PersonKeys keysOf(const QString& query) const;
    QString countQuery(const common::PersonKeys& persons) const;  // of their rows
    QString rowText(const common::PersonKeys& persons) const;     // "子集[工资]的 39 条记录"
    void refuse(const QString& why) const;
    MainForm& main_;
    std::optional<grid::NotedRows> noted_;  // what the command may reach
};

}  // namespace staff
