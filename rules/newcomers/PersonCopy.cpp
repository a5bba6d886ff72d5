/*
 * Brings the sets of one person into the calculation database and writes chosen rows back. fetch()
 * and isNew() settle whose rows these are and set two snapshots, one per database, that
 * requireUnchanged() and hasChanges() compare with. requireUnchanged() has to come before store(),
 * whose own writes look like somebody else's until noteStored() renews the snapshots.
 */
#include "newcomers/PersonCopy.h"

#include "common/CurrentRows.h"
#include "common/PersonSets.h"
#include "common/Tables.h"

namespace newcomers {

using common::PersonKeys;
using common::SetTable;

PersonCopy::PersonCopy(ado::Connection& calculation, ado::Connection& standard, const QString& category)
    : cn_(calculation), standard_(standard), category_(category) {
    fetch({});
}

void PersonCopy::fetch(const common::PersonKey& person) {
    ado::Transaction transaction(cn_);
    const PersonKeys keys(cn_, person.person.isEmpty() ? QVector<common::PersonKey>() : QVector{person});
    const common::PersonSets sets(cn_, standard_.DefaultDatabase(), category_);
    sets.empty();
    sets.fetch(keys);
    // Set before noteStored(), because rows() selects by person_ and answers nothing while it is
    // empty.
    person_ = person;
    noteStored();
    if (!isEmpty() && stored_.isEmpty()) {
        person_ = {};
        throw std::runtime_error("这个人员已被删除或调走。");
    }
    transaction.commit();
}

// With empty snapshots requireUnchanged() throws as soon as the standard database holds a row
// under his key, and hasChanges() is true once one stands here.
void PersonCopy::isNew(const common::PersonKey& person) {
    person_ = person;
    stored_.clear();
    copied_.clear();
}

void PersonCopy::noteStored() {
    stored_ = rows(standard_);
    copied_ = rows(cn_);
}

QString PersonCopy::there(const QString& table) const {
    return common::bracketed(standard_.DefaultDatabase()) + ".." + table;
}

// Each row becomes one string, the table name and then its values, so snapshots compare as plain
// lists; the order by ID keeps equal contents equal.
QStringList PersonCopy::rows(ado::Connection& cn) const {
    QStringList out;
    if (isEmpty()) return out;
    for (const QString& table : common::tablesOfCategory(cn, category_)) {
        if (table.startsWith("Amedia", Qt::CaseInsensitive)) continue;
        const ado::Recordset rows =
            cn.Execute("select * from " + table + " where B0110=? and A0100=? order by ID",
                       {person_.unit, person_.person});
        for (const ado::Row row : rows) {
            QStringList values{table};
            for (int i = 0; i < int(rows.columns().size()); ++i) values << row.text(i);
            out << values.join('\n');
        }
    }
    return out;
}

void PersonCopy::requireUnchanged() const {
    if (rows(standard_) != stored_)
        throw std::runtime_error("这个人员的信息刚被其他用户修改，没有保存。请返回第一步，重新选择该人员。");
}

// The condition works on both sides: rows there that meet it go even when no row here does. For
// the main set it is ignored.
void PersonCopy::store(const QString& set, const QString& condition) {
    const SetTable table(set, category_);
    if (table.isMain()) return storeMain();
    const PersonKeys keys(cn_, {person_});
    const QString those = keys.condition() + " and " + condition;
    cn_.Execute("delete from " + there(table.name()) + " where " + those);
    common::copyRows(cn_, table.name(), there(table.name()), those);
    common::repairCurrentRows(standard_, table.name(), keys.query());
}

// A new person comes behind all others, the rest keep their places.
void PersonCopy::storeMain() {
    const QString main = SetTable("A001", category_).name();
    const PersonKeys keys(cn_, {person_});
    // Asked before the delete, which would take the old ID with it. A highest ID of 2500 gives a
    // new person 2600, an empty table 100.
    QVariant place = standard_.value("select ID from " + main + " where " + keys.condition());
    if (!place.isValid()) place = standard_.value("select isnull(max(ID),0)+100 from " + main);
    cn_.Execute("delete from " + there(main) + " where " + keys.condition());
    common::copyRows(cn_, main, there(main), keys.condition());
    // The copied row brought its ID from the calculation database, so the place found above is put
    // back.
    standard_.Execute("update " + main + " set ID=? where " + keys.condition(), {place});
}

void PersonCopy::storeBuffers() {
    common::PersonSets(cn_, standard_.DefaultDatabase(), category_).returnBuffers(PersonKeys(cn_, {person_}));
}

}  // namespace newcomers
