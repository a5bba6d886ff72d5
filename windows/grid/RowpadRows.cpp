/*
 * Keeps the list of a grid by row number: keys first, values only when a row is asked for. load
 * fetches the first keys and the count; readRest or setKeys brings the others, and key() calls
 * readRest by itself when it meets a gap. Values pass from the database through ahead_ into
 * cache_, both keyed by row number, so whatever shifts the rows has to call forgetValues. Numbers
 * from count_ on belong to rows added since, which stand behind the read ones.
 */
#include "grid/RowpadRows.h"

#include <QApplication>
#include <algorithm>

#include "start/dlgProgress.h"

namespace grid {

void readWithProgress(int rows, const std::function<void(const TellRead& tell)>& work) {
    start::dlgProgress progress("正在读取列表...", QApplication::activeWindow());
    try {
        // The number of rows was counted earlier and may have grown since, so the progress is kept
        // from running past its end.
        progress.run([&] { work([&](int read) { progress.advance(std::min(read, rows), rows); }); });
    } catch (const start::Stopped&) {
        throw std::runtime_error("已停止读取，列表没有显示完整。");
    }
}

void RowpadRows::clear() {
    count_ = 0;
    keys_ = RowKeys();
    added_.clear();
    headings_.clear();
    forgetValues();
}

void RowpadRows::load(ado::Connection& cn, const RowpadQuery& query) {
    constexpr int firstRows = 200;
    clear();
    cn_ = &cn;
    query_ = query;
    // Groups need every key at once, since a heading's count is known only after its last row.
    if (!query.groups().isEmpty()) return readGroups();
    // Persons take longer to find than to read, so a query is asked once.
    if (query.isOfQuery()) {
        keys_ = allKeys(cn, query);
        count_ = keys_.count();
        return;
    }
    // Starts from nothing each time, so that the second attempt replaces the keys of the first
    // instead of doubling them.
    const auto readFirst = [&](const QString& text) {
        keys_ = RowKeys();
        for (const ado::Row key : cn.Execute(text)) keys_.add(key, query.hasPlaces());
    };
    if (const QString quick = query.keysOfFirst(firstRows); !quick.isEmpty()) readFirst(quick);
    // The quick query may find too few although more exist, so only this one decides that the list
    // is short.
    if (keys_.count() < firstRows) readFirst(query.firstKeys(firstRows));
    // Fewer keys than asked for are the whole list: 150 give a count of 150 without another query,
    // while 200 may have others behind them.
    count_ = keys_.count() < firstRows ? keys_.count() : cn.value(query.count()).toInt();
}

RowKeys RowpadRows::allKeys(ado::Connection& cn, const RowpadQuery& query, int expected,
                            const TellRead& tell) {
    RowKeys out(expected);
    cn.ReadRows(query.keys(), {}, [&](const ado::Recordset& some) {
        for (const ado::Row key : some) out.add(key, query.hasPlaces());
        if (tell) tell(out.count());
    });
    // Where the query has a number order, the keys are put in order here and not by the database
    // alone.
    if (!query.numberOrder().empty()) out.sort();
    return out;
}

void RowpadRows::readRest() const {
    if (isRead()) return;
    RowKeys all;
    readWithProgress(count_, [&](const TellRead& tell) { all = allKeys(*cn_, query_, count_, tell); });
    setKeys(std::move(all));  // here, since the window was painted meanwhile
}

void RowpadRows::setKeys(RowKeys keys) const {
    keys.startWith(keys_, count_);
    keys_ = std::move(keys);
}

bool RowpadRows::readPerson(const common::PersonKey& person) {
    // Without a number order the place of his rows among the others can't be told from the keys.
    if (query_.numberOrder().empty()) return false;
    const ado::Recordset his = cn_->Execute(query_.keysOfPerson(), {person.unit, person.person});
    if (query_.isMain() && his.RecordCount() > 0) return false;  // others may have new places, too
    const bool isComplete = isRead();
    const int before = keys_.count();
    const bool isInside = keys_.replace(person, his);
    // While keys are missing, his rows may lie in the part not read, and then the change in count
    // is unknown.
    if (!isComplete && !isInside) return false;
    // The count moves by the difference: if 200 keys of 5000 are read and one row went, 199 and
    // 4999 remain.
    count_ += keys_.count() - before;
    // His added rows have just been read among the others and would otherwise be shown twice.
    std::erase_if(added_, [&](const RowKey& added) { return added.person == person; });
    forgetValues();
    return true;
}

void RowpadRows::readGroups() {
    const int levels = int(query_.groups().size());
    std::vector<size_t> open(size_t(levels), 0);
    cn_->ReadRows(query_.keys(), {}, [&](const ado::Recordset& some) {
        for (const ado::Row here : some) {
            const int row = keys_.count();
            int level = 0;
            // Finds the outermost level whose value changed. From there on inwards new headings
            // begin, even where an inner value stays: after (A, y), the row (B, y) opens both
            // levels.
            while (row > 0 && level < levels && headings_[open[size_t(level)]].value == here.value(3 + level))
                ++level;
            for (; level < levels; ++level) {
                open[size_t(level)] = headings_.size();
                headings_.push_back({row, level, 0, here.value(3 + level)});
            }
            // A row counts in its heading on each level, so outer counts include the inner ones.
            for (const size_t heading : open) ++headings_[heading].count;
            keys_.add(here, false);
        }
    });
    count_ = keys_.count();
}

RowKey RowpadRows::key(int row) const {
    if (row >= count_) return added_[size_t(row - count_)];
    if (!isRead(row)) readRest();
    return keys_.at(row);
}

// The mark tells later what the user saw, so that a change by somebody else can be noticed.
RowKey RowpadRows::shown(int row) const {
    RowKey out = key(row);
    const Read& here = read(row);
    if (here.values.isEmpty()) throw common::Replaced(out);
    out.mark = here.mark;
    return out;
}

int RowpadRows::find(const RowKey& key) const {
    const auto found = [&] {
        // Goes only as far as the keys are read. The ID is compared first, which spares building
        // most keys.
        for (int row = 0; row < count() && isRead(row); ++row)
            if ((query_.isMain() || row >= count_ || keys_.id(row) == key.id) && isSame(this->key(row), key))
                return row;
        return -1;
    };
    if (const int row = found(); row >= 0 || isRead()) return row;
    // His rows stand together: where others follow them, this one is gone.
    if (query_.hasPlaces() && keys_.has(key.person) && keys_.at(keys_.count() - 1).person != key.person)
        return -1;
    readRest();
    return found();
}

int RowpadRows::nearest(const RowKey& key, int place) const {
    if (key.person.isEmpty() || isSame(this->key(place), key)) return place;
    if (const int same = find(key); same >= 0) return same;
    // Searches outwards from the place, the later row first: from 10 it tries 11, 9, 12, 8.
    for (int away = 0; away < count(); ++away)
        for (const int row : {place + away, place - away})
            if (row >= 0 && row < count() && this->key(row).person == key.person) return row;
    return place;
}

const RowpadRows::Read& RowpadRows::read(int row) const {
    if (const Read* known = cache_.object(row)) return *known;
    constexpr int moment = 1000;  // milliseconds; later somebody may have changed what came along
    if (!ahead_.contains(row) || readAhead_.hasExpired(moment)) readFrom(row);
    // The cache owns the values from here on, so the reference holds only until a later insertion
    // or forgetValues drops them.
    cache_.insert(row, new Read(ahead_.take(row)));
    return *cache_.object(row);
}

// A view asks for a screenful, so the rows behind it come along.
void RowpadRows::readFrom(int row) const {
    constexpr int screen = 50;
    // The block ends at the first key not read or row already cached, so looking ahead never
    // starts readRest.
    int end = row + 1;
    while (end < std::min(row + screen, count()) && isRead(end) && !cache_.contains(end)) ++end;
    std::vector<QVariantList> keys;
    for (int next = row; next < end; ++next) {
        keys.push_back(query_.parameters(key(next)));
    }
    ahead_.clear();
    readAhead_.start();
    for (const ado::Recordset& found : cn_->ExecuteEach(query_.row(), keys)) {
        // The entry is made before the look at the result: a row that has gone keeps empty values,
        // by which shown() knows it.
        Read& here = ahead_[row++];
        if (found.RecordCount() == 0) continue;
        for (int column = 0; column < query_.valueCount(); ++column) here.values << found.row().value(column);
        here.mark = query_.markOf(found);
    }
}

}  // namespace grid
