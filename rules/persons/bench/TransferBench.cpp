#include "common/Procedures.h"
#include "common/Tables.h"
#include "persons/TraPerson.h"
#include "testing/Bench.h"
#include "testing/Installation.h"

// Moves 1,000 civil servants into another category, against the bare statements, with a transaction for each
// person on both sides.

using common::PersonKey;
using persons::TraPerson;

int main() {
    common::registerProcedures();
    const testing::Installation installation(3000);
    ado::Connection cn;
    installation.open(cn);
    QVector<PersonKey> all;
    for (const ado::Row row : cn.Execute("select top 1000 B0110,A0100 from A001A001 order by ID"))
        all << PersonKey{row.text(0), row.text(1)};

    // What there is to write.
    std::vector<std::pair<QString, QString>> statements;
    for (const QString& table : common::tablesOfCategory(cn, "A001")) {
        const QString other = table.chopped(4) + "A002", person = "B0110=? and A0100=?";
        if (common::hasTable(cn, other) && cn.value("select top 1 B0110 from " + table).isValid())
            statements.emplace_back(common::copyStatement(cn, table, other, person),
                                    "delete from " + table + " where " + person);
    }
    const auto bare = [&] {
        for (const PersonKey& person : all) {
            ado::Transaction transaction(cn);
            for (const auto& [copy, deletion] : statements)
                for (const QString& sql : {copy, deletion}) cn.Execute(sql, {person.unit, person.person});
            transaction.commit();
        }
    };
    const auto ours = [&] { TraPerson(cn, "A001").TransferTo("A002", all, TraPerson::Delete); };
    // One that is taken back around everything: the disk is no part of the comparison.
    const auto trial = [&](const std::function<void()>& work) {
        return [&cn, work] {
            const ado::Transaction all(cn);
            work();
        };
    };
    testing::compare("1,000 persons into another category / their bare statements", {trial(ours)},
                     {trial(bare)}, 3);
}
