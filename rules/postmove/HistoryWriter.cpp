/*
 * Stores what has been worked out for a person. The computed wage history is replaced whole in two
 * GT_ tables, while posts are added to a set where the records of users stay. For the posts,
 * constructing the object clears the marked records of an earlier transfer, each call of add finds
 * the place of one post by its date, and close settles which record is current. The flag changed_
 * links these steps: while it is false, close leaves the Status column alone.
 */
#include "postmove/HistoryWriter.h"

#include "common/Records.h"
#include "common/TransferMark.h"

namespace postmove {

// Without states the person ends up with no rows in either table. Otherwise IDs run 200, 300, 400
// in the order of the states and are the same in both tables, which is what joins an order to its
// wage.
void writeHistory(ado::Connection& cn, const QString& category, const common::PersonKey& key,
                  const StoredColumns& columns, const std::vector<StoredState>& states) {
    const auto replace = [&](const char* set, const QString& names, auto valuesOf) {
        const QString table = "GT_" + common::SetTable(set, category).name();
        cn.Execute("delete from " + table + " where B0110=? and A0100=?", {key.unit, key.person});
        if (states.empty()) return;
        QVariantList values;
        int id = 200;
        for (const StoredState& state : states) {
            values << key.unit << key.person << id << (state.current ? "1000000000" : "0000000000");
            values << valuesOf(state);
            id += 100;
        }
        const qsizetype rows = qsizetype(states.size());
        // The values themselves give the number of placeholders: with one further order column, a
        // row of GT_A055 takes 4 + 3 + 1 = 8. Each state must therefore bring as many values as
        // there are column names.
        const QString row = "(" + QString("?,").repeated(values.size() / rows).chopped(1) + "),";
        cn.Execute("insert into " + table + "(B0110,A0100,ID,STATUS" + names + ") values" +
                       row.repeated(rows).chopped(1),
                   values);
    };
    replace("A058", columns.wage, [](const StoredState& state) { return state.wage; });
    replace("A055", QString(",GZBDYY,QXSJ,RYLB") + columns.order, [](const StoredState& state) {
        const QDate month(state.from.year(), state.from.month(), 1);  // wages are paid for whole months
        return QVariantList{state.reason, month, state.kind} + state.order;
    });
}

PostRecords::PostRecords(ado::Connection& cn, const PostSet& set, const common::PersonKey& key)
    : cn_(cn), set_(set), table_(set.set, set.category), key_(key) {
    changed_ = execute("select ID from %1 where Status2=?", {common::transferMark}).RecordCount() > 0;
    if (changed_) execute("delete from %1 where Status2=?", {common::transferMark});
}

// The key goes behind the caller's condition and parameters, so sql needs a where clause, if only
// 1=1, and more has no parameters of its own.
ado::Recordset PostRecords::execute(const QString& sql, const QVariantList& parameters, const QString& more) {
    return cn_.Execute(sql.arg(table_.name()) + " and B0110=? and A0100=?" + more,
                       parameters + QVariantList{key_.unit, key_.person});
}

// Rows that somebody added and never filled
void PostRecords::removeEmptyRecords() {
    static const QStringList keys{"B0110", "A0100", "ID", "Status"};
    const ado::Recordset all = execute("select * from %1 where 1=1");
    for (const ado::Row row : all) {
        bool empty = true;
        for (int i = 0; i < int(all.columns().size()); ++i)
            empty = empty && (row.text(i).trimmed().isEmpty() ||
                              keys.contains(all.columnName(i), Qt::CaseInsensitive));
        if (empty) execute("delete from %1 where ID=?", {row.integer("ID")});
    }
}

int PostRecords::add(const QDate& date, const QString& code, const QDate& since) {
    // Set even if no post is added in the end, because removing empty records can take away the
    // current one.
    changed_ = true;
    removeEmptyRecords();
    const QString dateColumn = set_.date;
    const auto period = [&](const QDate& day) {
        return set_.byDay ? day : QDate(day.year(), day.month(), 1);
    };
    int next = 0, last = 0;
    bool lastIsUndated = false;
    for (const ado::Row row : execute("select ID," + dateColumn + "," + set_.code + " from %1 where 1=1", {},
                                      " order by " + dateColumn + ",ID")) {
        const int id = int(row.integer(0));
        const QDate held = row.date(1).date();
        const QString post = row.text(2).trimmed();
        const bool isPost = !post.isEmpty() && post != set_.probation;
        if (id > last) {
            last = id;
            lastIsUndated = isPost && !held.isValid();
        }
        if (!held.isValid()) {
            if (post != code) continue;
            execute("update %1 set " + dateColumn + "=? where ID=?", {period(date), id});
            return 0;
        }
        if (period(held) == period(date) && post == code) return 0;
        // With since 2008-05-20 and date 2009-03-01, a post held from 2008-05-01 already covers
        // the date, whatever its code, so nothing is added.
        if (isPost && since.isValid() && held >= QDate(since.year(), since.month(), 1) &&
            (period(held) < period(date) || held <= date))
            return 0;
        if (next != 0 || period(held) < period(date)) continue;
        if (since.isValid() && post == code) return 0;
        next = id;
    }
    // An undated post with the highest ID counts as the current one, so the new record goes before
    // it.
    if (next == 0 && lastIsUndated) next = last;
    common::Records records(cn_, table_);
    const common::Values values{{dateColumn, date}, {set_.code, code}, {"Status2", common::transferMark}};
    return next > 0 ? records.insertBefore(key_, next, values) : records.add(key_, values);
}

void PostRecords::close(int failedYears) {
    if (changed_)
        execute(
            "update %1 set Status=case when ID=(select max(ID) from %1 where B0110=? and A0100=?) then "
            "'1000000000' else '0000000000' end where 1=1",
            {key_.unit, key_.person});
    // Zero failed years are stored as null, which also clears an older number.
    execute("update %1 set " + QString(set_.failedYears) + "=? where left(Status,1)='1'",
            {failedYears > 0 ? QVariant(failedYears) : QVariant()});
}

}  // namespace postmove
