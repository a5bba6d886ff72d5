#pragma once

#include "common/PersonKeys.h"
#include "grid/RowpadRows.h"

namespace grid {

// For a question about somebody, "“何俊”", and about what a row holds but names and places: "性别：女".
QString quotedPerson(const QString& name);
QStringList valuesOf(const common::Viewer& viewer, const common::SetTable& table, const RowKey& row);

// Adds, moves and deletes rows of a grid's set by the rules of the suite. Each act is one transaction.
class RowpadRecords {
  public:
    RowpadRecords(const RowpadSource& shown, const RowpadSettings& settings)
        : shown_(shown), settings_(settings) {}

    // Why the user may not; empty = he may.
    QString addRefusal() const;
    QString removeRefusal() const;

    // In a main set a new person, else a row of the given one. Without a row to stand
    // before the new one becomes the last and current one.
    RowKey add(const common::PersonKey& person, const std::optional<RowKey>& before = std::nullopt);
    // Rows that were added here and hold nothing, also after everything was taken back: an empty wage would
    // stay the current one, and nobody would find an empty person. Answers whose they were.
    QVector<common::PersonKey> removeEmpty();
    void yieldEmpty();                     // until then the former ones are current again
    void forgetRows() { added_.clear(); }  // others are shown now
    // The person who was added last. Where he holds something but no name, this answers what: "性别：女".
    common::PersonKey newcomer() const { return newcomer_.person; }
    std::optional<QStringList> heldWithoutName() const;
    int moveBefore(const RowKey& row, const RowKey& before);   // answers the new ID
    void remove(const RowKey& row);                            // of a main set: the whole person
    QString ordersOf(const common::PersonKey& removed) const;  // see common::ordersOfDeleted
    void removeAll(const RowpadRows& rows, const TellDone& progress);
    // Of the rows shown of each person that the condition selects, counted from the first or last one.
    struct History {
        bool fromLast = false;
        bool onlyOne = false;  // the n-th row alone
        int count = 0;
    };
    void removeHistory(const QString& persons, const History& history);
    // How many persons and rows that would be.
    std::pair<int, int> countHistory(const QString& persons, const History& history) const;

  private:
    common::SetTable table() const { return shown_.table(); }
    // Some persons after the other, with their rows as "person:ID".
    using HistoryWork =
        std::function<void(const common::PersonKeys& some, const std::vector<QVariantList>& rows)>;
    void eachHistory(const QString& persons, const History& history, const HistoryWork& work) const;
    common::Place placeOf(const std::optional<RowKey>& before) const;
    RowKey addPerson(const common::Place& place, const std::optional<RowKey>& before);
    bool isThere(const common::PersonKey& person) const;
    void removeOne(const RowKey& row);
    const RowpadSource& shown_;
    const RowpadSettings& settings_;
    struct Added {
        RowKey row, former;  // with the current row before it
    };
    void follow();
    int emptyId(const Added& added) const;  // 0: it holds something, or has gone
    QVector<Added> added_;
    RowKey newcomer_;
};

}  // namespace grid
