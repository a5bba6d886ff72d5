#include "common/PersonSets.h"

#include "common/Names.h"
#include "common/Tables.h"

namespace common {

PersonSets::PersonSets(ado::Connection& cn, const QString& standard, const QString& category)
    : cn_(cn), standard_(bracketed(standard)), category_(category) {}

QStringList PersonSets::setsOf(const QString& table, const QString& column) const {
    QString list = "A001,";
    for (const ado::Row row :
         cn_.Execute("select " + column + " from " + there(table) + " where typeid=?", {category_}))
        list += row.text(0) + ",";
    return setIds(list);
}

// Tables that both databases have. The businesses change only some sets, but their rules read the others.
QStringList PersonSets::copies() const {
    QStringList out;
    const QStringList written = setsOf("GZ_BusinessItem", "SetidList");
    for (const QString& set : setIds((written + setsOf("sr_builtcollect", "setid")).join(','))) {
        const SetTable table(set, category_);
        for (const QString& name : {table.name(), table.buffer(), table.calculation()})
            if (hasTable(cn_, name) && hasTable(cn_, there(name))) out << name;
    }
    return out;
}

void PersonSets::empty() const {
    ado::Transaction transaction(cn_);
    for (const QString& table : copies()) cn_.Execute("delete from " + table);
    transaction.commit();
}

void PersonSets::remove(const PersonKeys& persons) const {
    ado::Transaction transaction(cn_);
    for (const QString& table : copies())
        cn_.Execute("delete from " + table + " where " + persons.condition());
    transaction.commit();
}

void PersonSets::fetch(const PersonKeys& persons) const {
    ado::Transaction transaction(cn_);
    remove(persons);
    for (const QString& table : copies()) copyRows(cn_, there(table), table, persons.condition());
    transaction.commit();
}

void PersonSets::returnBuffers(const PersonKeys& persons) const {
    ado::Transaction transaction(cn_);
    for (const QString& set : setsOf("GZ_BusinessItem", "SetidList")) {
        const SetTable table(set, category_);
        for (const QString& buffer : {table.buffer(), table.calculation()}) {
            if (!hasTable(cn_, buffer) || !hasTable(cn_, there(buffer))) continue;
            cn_.Execute("delete from " + there(buffer) + " where " + persons.condition());
            copyRows(cn_, buffer, there(buffer), persons.condition());
        }
    }
    transaction.commit();
}

}  // namespace common
