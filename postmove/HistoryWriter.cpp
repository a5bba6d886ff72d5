/*
 * Stores what was computed for one person. writeHistory replaces the rows of two wage sets whole,
 * while PostRecords works among posts that users may have entered too. Its constructor deletes the
 * posts that an earlier run marked, add puts in those that are lacking, and close comes last,
 * since it picks the current record from what then stands in the table. changed_ tells close
 * whether records came or went before it.
 */
#include "postmove/HistoryWriter.h"

#include "common/Records.h"

namespace postmove {

namespace {

// Marks records that a transfer has made.
constexpr auto computed = "INTAKE_ADD_RECORD";

}  // namespace

void writeHistory(ado::Connection& cn, const QString& category, const common::PersonKey& key,
                  const StoredColumns& columns, const std::vector<StoredState>& states) {
    const auto replace = [&](const char* set, const QString& names, auto valuesOf) {
        const QString table = "GT_" + common::SetTable(set, category).name();
        cn.Execute("delete from " + table + " where B0110=? and A0100=?", {key.unit, key.person});
        // The old rows are gone by now, so an empty history clears both sets.
        if (states.empty()) return;
        QVariantList values;
        // Both sets count alike, so a state has the same ID in each: three states get 200, 300 and
        // 400.
        int id = 200;
        for (const StoredState& state : states) {
            values << key.unit << key.person << id << (state.current ? "1000000000" : "0000000000");
            values << valuesOf(state);
            id += 100;
        }
        const qsizetype rows = qsizetype(states.size());
        // The marks of a row follow from the values: two states with four fixed and three further
        // columns make 14 values, so 7 marks a row. Each state must give as many values as names
        // has columns.
        const QString row = "(" + QString("?,").repeated(values.size() / rows).chopped(1) + "),";
        cn.Execute("insert into " + table + "(B0110,A0100,ID,STATUS" + names + ") values" +
                       row.repeated(rows).chopped(1),
                   values);
    };
    replace("A058", columns.wage, [](const StoredState& state) { return state.wage; });
    replace("A055", QString(",GZBDYY,QXSJ,RYLB") + columns.order, [](const StoredState& state) {
        return QVariantList{state.reason, state.from, state.kind} + state.order;
    });
}

PostRecords::PostRecords(ado::Connection& cn, const PostSet& set, const common::PersonKey& key)
    : cn_(cn), set_(set), table_(set.set, set.category), key_(key) {
    // Counted before the deletion, so that close sets Status anew even if no post is added
    // afterwards.
    changed_ = execute("select ID from %1 where Status2=?", {computed}).RecordCount() > 0;
    if (changed_) execute("delete from %1 where Status2=?", {computed});
}

// The key is appended with "and", so sql needs a where clause of its own, and its parameters come
// before the key's.
ado::Recordset PostRecords::execute(const QString& sql, const QVariantList& parameters, const QString& more) {
    return cn_.Execute(sql.arg(table_.name()) + " and B0110=? and A0100=?" + more,
                       parameters + QVariantList{key_.unit, key_.person});
}

int PostRecords::add(const QDate& date, const QString& code) {
    changed_ = true;
    const QString dateColumn = set_.date, codeColumn = set_.code;
    // Records without a post and a date hold nothing.
    execute("delete from %1 where isnull(" + codeColumn + ",'')='' and " + dateColumn + " is null");

    const auto period = [&](const QDate& day) {
        return set_.byDay ? day : QDate(day.year(), day.month(), 1);
    };
    int next = 0;
    for (const ado::Row row : execute("select ID," + dateColumn + "," + codeColumn + " from %1 where 1=1", {},
                                      " order by " + dateColumn + ",ID")) {
        const int id = int(row.integer(0));
        const QDate held = row.date(1).date();
        const bool same = row.text(2).trimmed() == code;
        if (!held.isValid()) {
            if (!same) continue;
            execute("update %1 set " + dateColumn + "=? where ID=?", {period(date), id});
            return 0;
        }
        if (same && period(held) == period(date)) return 0;
        // The search goes on after the place is found, since the same post may still follow in the
        // same period. Without byDay 2009-05-17 counts as 2009-05-01.
        if (next == 0 && period(held) >= period(date)) next = id;
    }
    common::Records records(cn_, table_);
    const common::Values values{{dateColumn, date}, {codeColumn, code}, {"Status2", computed}};
    return next > 0 ? records.insertBefore(key_, next, values) : records.add(key_, values);
}

void PostRecords::close(int failedYears) {
    if (changed_)
        execute(
            "update %1 set Status=case when ID=(select max(ID) from %1 where B0110=? and A0100=?) then "
            "'1000000000' else '0000000000' end where 1=1",
            {key_.unit, key_.person});
    // No failed years are stored as null, not as 0.
    execute("update %1 set " + QString(set_.failedYears) + "=? where left(Status,1)='1'",
            {failedYears > 0 ? QVariant(failedYears) : QVariant()});
}

}  // namespace postmove
