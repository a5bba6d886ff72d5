/*
 * Deletes the rows of one set, or of all sets of the category when the main set is given, for the
 * persons or units whose keys come in. The keys are first narrowed to those that the main set
 * holds and the user's rights cover. The deletes then go over this list in portions, and
 * everything is committed together. The answer counts the narrowed keys, not the rows that went.
 */
#include "persons/Deletion.h"

#include <optional>

#include "ado/Turn.h"
#include "common/ApprovalMark.h"
#include "common/Changes.h"
#include "common/CurrentRows.h"
#include "common/KeptRows.h"
#include "common/Records.h"
#include "common/Refuse.h"
#include "common/Tables.h"

namespace persons {

int remove(ado::Connection& cn, const common::SetTable& table, const common::PersonKeys& keys,
           const common::Rights& rights, const QString& rows) {
    if (!rights.T_Priv4.has(table.set())) common::refuse("您没有删除这个子集记录的权限。");
    ado::Transaction transaction(cn, table.category());
    const bool wholePersons = table.name().startsWith("A001");
    const QString key = table.key(), main = table.main().name(), allowed = rights.clause(table.main());
    const ado::Turn::Part all(0, 1);
    // Taken before the main set is emptied, which says who may be seen.
    const common::PersonKeys chosen = ado::asPart(0, 0.1, [&] {
        return common::PersonKeys(
            cn, "select " + key + " from " + main + " where " + key + " in (" + keys.query() + ")" +
                    (allowed.isEmpty() ? "" : " and " + allowed) +
                    (wholePersons
                         ? " and " + key + " not in (" + common::beingApproved(cn, table.category()) + ")"
                         : ""));
    });
    // Read while the main rows still stand: the loop below deletes them, and the A0100 couldn't be
    // looked up there afterwards.
    std::optional<common::PersonKeys> codes;  // A0100 of whole persons
    if (wholePersons) codes.emplace(cn, "select A0100 from " + main + " where " + chosen.condition());
    const QStringList tables =
        table.isMain() ? common::tablesOfCategory(cn, table.category()) : QStringList{table.name()};
    const bool isPart = !rows.isEmpty() && !table.isMain();
    // Whole persons being approved were already left out of chosen; in a sub-set the test is made
    // row by row instead.
    const QString decided = table.isMain() ? QString() : " and not " + common::awaitsApproval();
    {
        const ado::Turn::Part removal(0.1, 0.9);
        chosen.inPortions([&](const common::PersonKeys& some) {
            for (const QString& each : tables) {
                const auto part = ado::Turn::Part::of(tables, each);
                cn.Execute("delete from " + each + " where " + key + " in (" + some.query() + ")" + decided +
                           (isPart ? " and (" + rows + ")" : ""));
            }
            if (isPart) common::repairCurrentRows(cn, table.name(), some.query());
        });
    }
    if (codes) common::KeptRows::remove(cn, codes->query());
    const int count = chosen.count();
    ado::asPart(0.9, 1, [&] { transaction.commit(); });
    return count;
}

}  // namespace persons
