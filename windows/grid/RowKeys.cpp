/*
 * Keeps rows as pairs of a person's index and an ID, and finds the index of a person by his joined
 * key. Persons are only added, at the end, so an index stays valid while rows are sorted, put in
 * front or replaced; a person whose rows have gone is still known.
 */
#include "grid/RowKeys.h"

#include <algorithm>
#include <functional>
#include <limits>

namespace grid {

common::RowKey RowKeys::at(int row) const {
    const Row& here = rows_[size_t(row)];
    return {persons_[size_t(here.person)].key, here.id};
}

int RowKeys::indexOf(const Person& person) {
    // Mostly the rows of a person come together.
    if (!persons_.empty() && persons_.back().key == person.key) return int(persons_.size()) - 1;
    // For a new person the default is the size, which is the index that push_back gives him.
    const int index = known_.value(person.key.joined(), int(persons_.size()));
    if (index == int(persons_.size())) {
        known_.insert(person.key.joined(), index);
        persons_.push_back(person);
    }
    return index;
}

void RowKeys::add(const ado::Row& key, bool hasPlace) {
    const int person = indexOf({{key.text(0), key.text(1)}, hasPlace ? int(key.integer(3)) : 0});
    rows_.push_back({person, int(key.integer(2))});
}

void RowKeys::startWith(const RowKeys& known, int count) {
    int same = 0;
    while (same < known.count() && same < this->count() && at(same) == known.at(same)) ++same;
    // With A, B known and B, A, C read, the result is A, B, C. If count is 5, two rows with an
    // empty key follow, whose place is the highest, so that sort leaves them at the end.
    if (same < known.count()) {
        std::vector<Row> first;
        QSet<std::pair<int, int>> places;
        for (const Row& row : known.rows_) {
            first.push_back({indexOf(known.persons_[size_t(row.person)]), row.id});
            places.insert({first.back().person, row.id});
        }
        std::erase_if(rows_, [&](const Row& row) { return places.contains({row.person, row.id}); });
        rows_.insert(rows_.begin(), first.begin(), first.end());
    }
    if (this->count() < count)
        rows_.resize(size_t(count), {indexOf({{}, std::numeric_limits<int>::max()}), 0});
}

void RowKeys::sort() {
    const auto order = std::bind_front(&RowKeys::order, this);
    if (!std::ranges::is_sorted(rows_, {}, order)) std::ranges::stable_sort(rows_, {}, order);
}

bool RowKeys::replace(const common::PersonKey& person, const ado::Recordset& rows) {
    const int known = known_.value(person.joined(), -1);
    std::erase_if(rows_, [=](const Row& row) { return row.person == known; });
    const auto others = std::ptrdiff_t(rows_.size());
    for (const ado::Row row : rows) add(row, true);
    const auto order = std::bind_front(&RowKeys::order, this);
    // Taken after the last add, which may move the rows in memory. His rows now stand at the end;
    // they're sorted there, the place among the others is found by halving, and rotate brings them
    // to it.
    const auto his = rows_.begin() + others;
    std::ranges::sort(his, rows_.end(), {}, order);
    if (his == rows_.end()) return false;
    const auto place = std::ranges::upper_bound(rows_.begin(), his, order(*his), {}, order);
    std::rotate(place, his, rows_.end());
    return place != his;
}

}  // namespace grid
