#include "grid/RowKeys.h"

#include <algorithm>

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
    const auto order = [this](const Row& row) {
        return std::pair(persons_[size_t(row.person)].place, row.id);
    };
    if (!std::ranges::is_sorted(rows_, {}, order)) std::ranges::stable_sort(rows_, {}, order);
}

}  // namespace grid
