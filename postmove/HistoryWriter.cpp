#include "postmove/HistoryWriter.h"

#include <algorithm>
#include <cmath>

namespace postmove {

namespace {

// Marks records that a transfer has made.
constexpr auto computed = "INTAKE_ADD_RECORD";

// Inserts rows into one table; the statement changes only with the columns.
class Inserter {
  public:
    Inserter(ado::Connection& cn, const QString& table, const QString& columns)
        : cn_(cn), table_(table), columns_(columns) {}
    void add(const QVariantList& values, const Columns& more) {
        const QVariantList all = values + more.values;
        if (sql_.isEmpty() || more.names != names_) {
            names_ = more.names;
            sql_ = "insert into " + table_ + "(" + columns_ + names_ + ") values(" +
                   QString("?,").repeated(all.size()).chopped(1) + ")";
        }
        cn_.Execute(sql_, all);
    }

  private:
    ado::Connection& cn_;
    const QString table_, columns_;
    QString names_, sql_;
};

}  // namespace

void writeHistory(ado::Connection& cn, const QString& category, const common::PersonKey& key,
                  const std::vector<StoredState>& states) {
    const QString wages = "GT_" + common::SetTable("A058", category).name(),
                  orders = "GT_" + common::SetTable("A055", category).name();
    for (const QString& table : {wages, orders})
        cn.Execute("delete from " + table + " where B0110=? and A0100=?", {key.unit, key.person});
    Inserter wage(cn, wages, "B0110,A0100,ID,STATUS"),
        order(cn, orders, "B0110,A0100,ID,STATUS,GZBDYY,QXSJ,RYLB");
    int id = 200;
    for (const StoredState& state : states) {
        const QString status = state.current ? "1000000000" : "0000000000";
        wage.add({key.unit, key.person, id, status}, state.wage);
        order.add({key.unit, key.person, id, status, state.reason, state.from, state.kind}, state.order);
        id += 100;
    }
}

PostRecords::PostRecords(ado::Connection& cn, const PostSet& set, const common::PersonKey& key)
    : cn_(cn), set_(set), key_(key) {
    execute(QString("delete from %1 where Status2=?").arg(set_.table), {computed});
}

void PostRecords::execute(const QString& sql, const QVariantList& parameters) {
    cn_.Execute(sql + " and B0110=? and A0100=?", parameters + QVariantList{key_.unit, key_.person});
}

void PostRecords::read() {
    if (std::exchange(read_, true)) return;
    // Records without a post and a date hold nothing.
    execute(QString("delete from %1 where isnull(%2,'')='' and %3 is null")
                .arg(set_.table, set_.code, set_.date));
    const ado::Recordset rows =
        cn_.Execute(QString("select ID,%1,%2 from %3 where B0110=? and A0100=? order by %1,ID")
                        .arg(set_.date, set_.code, set_.table),
                    {key_.unit, key_.person});
    for (const ado::Row row : rows)
        posts_.push_back({int(row.integer(0)), row.date(1).date(), row.text(2).trimmed()});
}

int PostRecords::add(const QDate& date, const QString& code) {
    read();
    const auto period = [&](const QDate& day) {
        return set_.byDay ? day : QDate(day.year(), day.month(), 1);
    };
    int before = 0, after = 0;
    auto place = posts_.begin();
    for (; place != posts_.end() && after == 0; ++place) {
        if (!place->date.isValid()) {
            if (place->code != code) continue;
            place->date = period(date);
            execute(QString("update %1 set %2=? where ID=?").arg(set_.table, set_.date),
                    {place->date, place->id});
            std::stable_sort(posts_.begin(), posts_.end(),
                             [](const Post& a, const Post& b) { return a.date < b.date; });
            return 0;
        }
        if (period(place->date) == period(date) && place->code == code) return 0;
        if (period(place->date) < period(date)) before = place->id;
        if (period(place->date) > period(date)) after = place->id;
    }
    if (after > 0) --place;
    const int id = freeId(before, after);
    posts_.insert(place, {id, date, code});
    cn_.Execute(QString("insert into %1(B0110,A0100,ID,%2,%3,Status2) values(?,?,?,?,?,?)")
                    .arg(set_.table, set_.date, set_.code),
                {key_.unit, key_.person, id, date, code, computed});
    return id;
}

// Between its neighbours, or the next ID that nobody has.
int PostRecords::freeId(int before, int after) const {
    const auto taken = [&](int id) {
        return std::any_of(posts_.begin(), posts_.end(), [&](const Post& post) { return post.id == id; });
    };
    int id = set_.usualId > 0 && !taken(set_.usualId) ? set_.usualId
             : after > 0 ? std::max(1, int(std::nearbyint((before + after) / 2.0)))
                         : before + 100;
    while (taken(id)) ++id;
    return id;
}

void PostRecords::close(int failedYears) {
    if (!posts_.empty()) {
        const auto last = std::max_element(posts_.begin(), posts_.end(),
                                           [](const Post& a, const Post& b) { return a.id < b.id; });
        execute(
            QString("update %1 set Status=case when ID=? then '1000000000' else '0000000000' end where 1=1")
                .arg(set_.table),
            {last->id});
    }
    execute(QString("update %1 set %2=? where left(Status,1)='1'").arg(set_.table, set_.failedYears),
            {failedYears > 0 ? QVariant(failedYears) : QVariant()});
}

}  // namespace postmove
