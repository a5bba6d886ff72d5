/*
 * Lets a piece of work fill sets anew without losing what the person already has there. His rows
 * wait in a work table while the set is empty, then they return and take over only those new
 * values whose old ones nobody changed. What was filled stays in filled_ by table, as the measure
 * for the next call.
 */
#include "newcomers/FirstRecords.h"

#include <algorithm>
#include <optional>

#include "common/Tables.h"
#include "common/WorkTable.h"

namespace newcomers {

using common::SetTable;

// With this ID, or the first one; an ID of 0: there is none.
FirstRecords::Record FirstRecords::first(const QString& table, const common::PersonKey& person,
                                         int id) const {
    const ado::Recordset found = cn_.Execute(
        "select top 1 * from " + table + " where B0110=? and A0100=? and (ID=? or ?=0) order by ID",
        {person.unit, person.person, id, id});
    Record out;
    if (found.RecordCount() == 0) return out;
    out.id = int(found.row().integer("ID"));
    // Keys and status are no content: they neither count as a change nor keep an otherwise empty
    // record alive.
    static const QStringList keys{"B0110", "A0100", "ID", "Status", "Status2"};
    for (int i = 0; i < int(found.columns().size()); ++i)
        if (const QString name = found.columnName(i); !keys.contains(name, Qt::CaseInsensitive))
            out.values.insert(name.toUpper(), found.row().value(i));
    return out;
}

void FirstRecords::fill(const QVector<SetTable>& sets, const common::PersonKey& person,
                        const std::function<void()>& work) {
    struct Present {
        SetTable set;
        Record filled, now;
        std::optional<common::WorkTable> rows;  // all that he has, while the work is done
    };
    const QString own =
        "B0110=" + common::quoted(person.unit) + " and A0100=" + common::quoted(person.person);
    std::vector<Present> all;
    for (const SetTable& set : sets) {
        const QString table = set.name();
        Present present{set, filled_.value(table), {}, {}};
        if (first(table, person).id > 0) {
            // The record is found by the ID it had when it was filled. If that is gone, the set
            // stays untouched and is forgotten.
            if (present.filled.id > 0) present.now = first(table, person, present.filled.id);
            if (present.now.id == 0) continue;  // others than those that were filled
            present.rows.emplace(cn_, "Present");
            cn_.Execute("select * into " + *present.rows + " from " + table + " where " + own);
            cn_.Execute("delete from " + table + " where " + own);
        }
        all.push_back(std::move(present));
    }
    work();
    QMap<QString, Record> filled;
    for (Present& present : all) {
        const QString table = present.set.name();
        Record fresh = first(table, person);
        if (present.rows) {
            cn_.Execute("delete from " + table + " where " + own);
            common::copyRows(cn_, *present.rows, table);
            common::Values changed;
            // Filled as "a", still "a", now worked out as "b": "b" is written. If somebody typed
            // "c" meanwhile, "c" stays.
            for (const auto& [field, value] : present.filled.values.asKeyValueRange())
                if (present.now.values.value(field) == value && fresh.values.value(field) != value)
                    changed[field] = fresh.values.value(field);
            common::Records records(cn_, present.set);
            records.update(person, present.now.id, changed);
            const common::Values left = first(table, person, present.now.id).values;
            // Nothing is left once the filled values were withdrawn and nobody added others, so
            // the record goes too.
            if (std::ranges::all_of(left, [](const QVariant& value) { return value.toString().isEmpty(); })) {
                records.remove(person, present.now.id);
                continue;
            }
            fresh.id = present.now.id;
            // The brackets insert a missing field without a value, so it is still followed next
            // time.
            for (const auto& field : present.filled.values.keys()) fresh.values[field];  // none: empty again
        }
        if (fresh.id > 0) filled[table] = fresh;
    }
    filled_ = filled;
}

}  // namespace newcomers
