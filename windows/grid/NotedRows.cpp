/*
 * Puts the keys of the shown rows into a work table and adds an exists clause on it to the
 * condition of the list, so a row that comes later doesn't fit. A list without a condition on
 * rows, or of a main set, keeps its condition as it is.
 */
#include "grid/NotedRows.h"

#include <set>

#include "ado/Turn.h"
#include "grid/Rowpad.h"
#include "start/dlgProgress.h"

namespace grid {

NotedRows::NotedRows(ado::Connection& cn, const Rowpad& list) : condition_(list.ShownRows()) {
    const common::SetTable table = list.ShownTable();
    if (condition_.isEmpty() || table.isMain()) return;
    // A set, since a key that came twice would break the primary key of the table.
    std::set<std::pair<QString, int>> shown;
    for (const common::RowKey& row : list.ShownKeys())
        if (!row.person.isEmpty()) shown.insert({row.person.joined(), row.id});  // else it has gone
    std::vector<QVariantList> keys;
    for (const auto& [person, id] : shown) keys.push_back({person, id});
    start::withProgress("正在查找记录...", list.window(), [&] {
        const ado::Turn::Part whole(0, 1);
        keys_.emplace(cn, "Noted");
        cn.Execute("create table " + *keys_ +
                   "(B0110A0100 varchar(50),ID integer,primary key(B0110A0100,ID))");
        cn.WriteRows("insert into " + *keys_ + " values(?,?)", keys);
    });
    const QString set = table.name();
    condition_ += " and exists(select 1 from " + *keys_ + " noted where noted.B0110A0100=" + table.key(set) +
                  " and noted.ID=" + set + ".ID)";
}

}  // namespace grid
