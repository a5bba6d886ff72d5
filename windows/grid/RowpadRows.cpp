#include "grid/RowpadRows.h"

#include <algorithm>
#include <tuple>

namespace grid {

void RowpadRows::clear() {
    count_ = 0;
    keys_ = {};
    order_.clear();
    added_.clear();
    headings_.clear();
    cache_.clear();
}

void RowpadRows::load(ado::Connection& cn, const RowpadQuery& query) {
    constexpr int firstRows = 200;
    clear();
    cn_ = &cn;
    query_ = query;
    if (!query.groups().isEmpty()) {
        keys_ = cn.Execute(query.keys());
        count_ = keys_.RecordCount();
        return findGroups(int(query.groups().size()));
    }
    // Persons take longer to find than to read, so a query is asked once.
    if (query.isOfQuery()) {
        keys_ = cn.Execute(query.keys());
        count_ = keys_.RecordCount();
        if (!query.numberOrder().empty()) sort(query.numberOrder());
        return;
    }
    if (const QString quick = query.keysOfFirst(firstRows); !quick.isEmpty()) keys_ = cn.Execute(quick);
    if (keys_.RecordCount() < firstRows) keys_ = cn.Execute(query.firstKeys(firstRows));
    count_ = keys_.RecordCount() < firstRows ? keys_.RecordCount() : cn.value(query.count()).toInt();
}

void RowpadRows::readRest() const {
    if (keys_.RecordCount() >= count_) return;
    keys_ = cn_->Execute(query_.keys());
    if (!query_.numberOrder().empty()) sort(query_.numberOrder());
}

void RowpadRows::sort(const std::vector<int>& columns) const {
    std::vector<std::tuple<qint64, qint64, int>> places;
    places.reserve(size_t(keys_.RecordCount()));
    for (int row = 0; row < keys_.RecordCount(); ++row)
        places.emplace_back(keys_.at(row).integer(columns.front()), keys_.at(row).integer(columns.back()),
                            row);
    if (std::ranges::is_sorted(places)) return;
    std::ranges::sort(places);
    order_.reserve(places.size());
    for (const auto& place : places) order_.push_back(std::get<2>(place));
}

void RowpadRows::findGroups(int levels) {
    std::vector<size_t> open(size_t(levels), 0);
    for (int row = 0; row < keys_.RecordCount() && levels > 0; ++row) {
        const ado::Row here = keys_.at(row);
        int level = 0;
        while (row > 0 && level < levels && headings_[open[size_t(level)]].value == here.value(3 + level))
            ++level;
        for (; level < levels; ++level) {
            open[size_t(level)] = headings_.size();
            headings_.push_back({row, level, 0, here.value(3 + level)});
        }
        for (const size_t heading : open) ++headings_[heading].count;
    }
}

RowKey RowpadRows::key(int row) const {
    if (row >= count_) return added_[size_t(row - count_)];
    if (row >= keys_.RecordCount()) readRest();
    if (row >= keys_.RecordCount()) return {};  // deleted by somebody since the rows were counted
    const ado::Row key = keys_.at(place(row));
    return {{key.text(0), key.text(1)}, int(key.integer(2))};
}

int RowpadRows::find(const RowKey& key) const {
    readRest();
    const int read = std::min(count_, keys_.RecordCount());
    for (int row = 0; row < count(); ++row)
        if ((row >= read || keys_.at(place(row)).integer(2) == key.id) && this->key(row) == key) return row;
    return -1;
}

int RowpadRows::nearest(const RowKey& key, int place) const {
    if (key.person.isEmpty() || this->key(place) == key) return place;
    if (const int same = find(key); same >= 0) return same;
    for (int away = 0; away < count(); ++away)
        for (const int row : {place + away, place - away})
            if (row >= 0 && row < count() && this->key(row).person == key.person) return row;
    return place;
}

const QVariantList& RowpadRows::values(int row) const {
    if (const QVariantList* known = cache_.object(row)) return *known;
    const RowKey here = key(row);
    const ado::Recordset read = cn_->Execute(query_.row(), {here.person.unit, here.person.person, here.id});
    auto* values = new QVariantList;
    if (read.RecordCount() > 0)
        for (int column = 0; column < int(read.columns().size()); ++column)
            *values << read.at(0).value(column);
    cache_.insert(row, values);
    return *values;
}

}  // namespace grid
