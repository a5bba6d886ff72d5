#pragma once

#include <QCache>
#include <QElapsedTimer>
#include <QHash>
#include <functional>
#include <vector>

#include "ado/Connection.h"
#include "ado/Turn.h"
#include "common/Changes.h"
#include "grid/RowKeys.h"
#include "grid/RowpadQuery.h"

namespace grid {

using common::Change;
using common::RowKey;

// Reads rows while the windows live. It may follow a change, so whoever stops it hears only of the list.
using TellRead = std::function<void(int rows)>;
void readWithProgress(int rows, const std::function<void(const TellRead& tell)>& work);
// What goes through all rows calls it for each one.
using TellDone = std::function<void(int done, int all)>;

// The rows of a grid, counted from 0: the keys of all, and the values of the few hundred that were asked for
// last.
class RowpadRows {
  public:
    // Reads the first rows and counts the others, so that a screen is there at once. The rest comes from
    // allKeys, in whatever thread, or is read when it's asked for.
    void load(ado::Connection& cn, const RowpadQuery& query);
    static RowKeys allKeys(ado::Connection& cn, const RowpadQuery& query, int expected = 0,
                           const TellRead& tell = {});
    void setKeys(RowKeys keys) const;
    bool isRead(int row) const { return row >= count_ || row < keys_.count(); }
    bool isRead() const { return keys_.count() >= count_; }
    void clear();
    int count() const { return count_ + int(added_.size()); }
    int firstAdded() const { return count_; }

    void readRest() const;  // the keys that are still missing
    // After a change of one person's rows in a sub-set, or when he is gone. False: the list must be loaded
    // anew.
    bool readPerson(const common::PersonKey& person);
    RowKey key(int row) const;
    RowKey shown(int row) const;        // with what stands there; throws when it's gone
    int find(const RowKey& key) const;  // -1: not shown
    // The row itself, else the one of the same person that is nearest to a place, else that place.
    int nearest(const RowKey& key, int place) const;
    // Values that nobody has asked for yet would keep a window that paints waiting while others work.
    bool isWaiting(int row) const { return !cache_.contains(row) && ado::Turn::isElsewhere(); }
    // ID, then the columns of the query; empty when the row is gone meanwhile.
    const QVariantList& values(int row) const { return read(row).values; }
    void forgetValues() { cache_.clear(), ahead_.clear(); }  // they are read anew at the next question
    void add(const RowKey& key) { added_.push_back(key); }

    // A group begins before a row. Outer levels come first.
    struct Heading {
        int row = 0, level = 0, count = 0;
        QVariant value;
    };
    const std::vector<Heading>& headings() const { return headings_; }

  private:
    struct Read {
        QVariantList values;
        common::RowMark mark = 0;
    };
    const Read& read(int row) const;
    void readFrom(int row) const;
    bool isSame(const RowKey& a, const RowKey& b) const {
        return query_.isMain() ? a.person == b.person : a == b;
    }
    void readGroups();

    ado::Connection* cn_ = nullptr;
    RowpadQuery query_;
    int count_ = 0;
    mutable RowKeys keys_;
    std::vector<RowKey> added_;  // behind the others
    std::vector<Heading> headings_;
    mutable QCache<int, Read> cache_{600};
    mutable QHash<int, Read> ahead_;  // read along with one, and not asked yet
    mutable QElapsedTimer readAhead_;
};

}  // namespace grid
