#include "grid/RowKeys.h"

#include <algorithm>
#include <functional>

namespace grid {

common::RowKey RowKeys::at(int row) const {
    const Row& here = rows_[size_t(row)];
    return {persons_[size_t(here.person)].key, here.id};
}

void RowKeys::add(const ado::Row& key, bool hasPlace) {
    const common::PersonKey person{key.text(0), key.text(1)};
    // Mostly the rows of a person come together.
    int place = int(persons_.size()) - 1;
    if (place < 0 || persons_[size_t(place)].key != person) {
        place = known_.value(person.joined(), int(persons_.size()));
        if (place == int(persons_.size())) {
            known_.insert(person.joined(), place);
            persons_.push_back({person, hasPlace ? int(key.integer(3)) : 0});
        }
    }
    rows_.push_back({place, int(key.integer(2))});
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
    const auto his = rows_.begin() + others;
    std::ranges::sort(his, rows_.end(), {}, order);
    if (his == rows_.end()) return false;
    const auto place = std::ranges::upper_bound(rows_.begin(), his, order(*his), {}, order);
    std::rotate(place, his, rows_.end());
    return place != his;
}

}  // namespace grid
