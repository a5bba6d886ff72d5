#pragma once

#include <QHash>
#include <QSet>
#include <vector>

#include "ado/Recordset.h"
#include "common/Changes.h"

namespace grid {

// The keys of many rows. A set may have millions, so a person is kept once, whatever the number of his rows.
class RowKeys {
  public:
    explicit RowKeys(int expected = 0) { rows_.reserve(size_t(expected)); }
    int count() const { return int(rows_.size()); }
    common::RowKey at(int row) const;
    int id(int row) const { return rows_[size_t(row)].id; }
    bool has(const common::PersonKey& person) const { return known_.contains(person.joined()); }

    // Unit, person and ID, and in a sub-set the person's place among the others.
    void add(const ado::Row& key, bool hasPlace);
    void sort();  // by these places, then by ID
    // The rows that were known before stay in front, in their order: somebody may be typing into one. Rows
    // that are missing then, since they were counted, have empty keys.
    void startWith(const RowKeys& known, int count);
    // In a sorted list: a person's rows as they are now take the place of his former ones. Answers whether
    // rows of others stand behind them.
    bool replace(const common::PersonKey& person, const ado::Recordset& rows);

  private:
    struct Person {
        common::PersonKey key;
        int place;
    };
    struct Row {
        int person, id;
    };
    std::pair<int, int> order(const Row& row) const { return {persons_[size_t(row.person)].place, row.id}; }
    int indexOf(const Person& person);  // adds him when he is new

    std::vector<Person> persons_;
    std::vector<Row> rows_;
    QHash<QString, int> known_;
};

}  // namespace grid
