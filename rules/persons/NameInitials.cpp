/*
 * Computes the initials from the name (A0101) and stores them in A0191, for those in the main set
 * whom the rights cover. Field and rights are checked before the transaction starts; the persons
 * are then read in portions, and rows whose value differs are written back in one batch per
 * portion.
 */
#include "persons/NameInitials.h"

#include <stdexcept>

#include "common/Initials.h"
#include "common/PersonKeys.h"

namespace persons {

int createInitials(ado::Connection& cn, const QString& category, const common::Rights& rights) {
    constexpr int longest = 30;
    const common::SetTable main("A001", category);
    if (!cn.value("select fieldname from sr_builtitem where setid='A001' and typeid=? and fieldname='A0191'",
                  {category})
             .isValid())
        throw std::runtime_error("简拼字段没有构库");
    if (!rights.T_Priv2.has("A001")) throw std::runtime_error("没有主集的改权限");
    if (!rights.changesField("A001", "A0191")) throw std::runtime_error("没有简拼字段的改权限");

    ado::Transaction transaction(cn, category);
    const QString seen = rights.clause(main);
    const common::PersonKeys persons(
        cn, "select B0110+A0100 from " + main.name() + (seen.isEmpty() ? QString() : " where " + seen));
    persons.inPortions([&](const common::PersonKeys& some) {
        std::vector<QVariantList> changed;
        for (const ado::Row row : cn.Execute("select B0110,A0100,A0101,A0191 from " + main.name() +
                                             " where " + some.condition())) {
            // Cut before the comparison, so that a stored value of 30 characters isn't taken for a
            // change on the next run.
            const QString initials = common::initials(row.text("A0101").trimmed()).left(longest);
            if (row.isNull("A0191") || row.text("A0191") != initials)
                changed.push_back({initials, row.text("B0110"), row.text("A0100")});
        }
        if (!changed.empty())
            cn.WriteRows("update " + main.name() + " set A0191=? where B0110=? and A0100=?", changed);
    });
    // Counts everybody gone through, including those whose initials were already right.
    const int count = persons.count();
    transaction.commit();
    return count;
}

}  // namespace persons
