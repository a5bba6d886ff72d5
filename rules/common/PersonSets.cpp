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

// Sets that a business changes.
QStringList PersonSets::written() const {
    return setsOf("GZ_BusinessItem", "SetidList");
}

// Those of their tables that both databases have.
QStringList PersonSets::tablesOf(const QStringList& sets) const {
    QStringList out;
    for (const QString& set : sets) {
        const SetTable table(set, category_);
        for (const QString& name : {table.name(), table.buffer(), table.calculation()})
            if (hasTable(cn_, name) && hasTable(cn_, there(name))) out << name;
    }
    return out;
}

// The businesses change only some sets, but their rules read the others.
QStringList PersonSets::copies() const {
    return tablesOf(setIds((written() + setsOf("sr_builtcollect", "setid")).join(',')));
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

// Whose rows in a table aren't the same in both databases: another number, or one without its like.
QString PersonSets::differing(const QString& table, const PersonKeys& persons) const {
    const QStringList stored = columnsOf(cn_, there(table));
    QStringList columns = columnsOf(cn_, table);
    columns.removeIf([&](const QString& column) {
        return !stored.contains(column, Qt::CaseInsensitive) ||
               QStringList{"B0110", "A0100", "ID"}.contains(column, Qt::CaseInsensitive);
    });
    const auto number = [](const QString& rows) {
        return "(select count(*) from " + rows + " r where r.B0110+r.A0100=k.B0110A0100)";
    };
    return "select k.B0110A0100 from " + persons.table() + " k where " + number(there(table)) + "<>" +
           number(table) + " union select a.B0110+a.A0100 from " + there(table) + " a left join " + table +
           " b on b.B0110=a.B0110 and b.A0100=a.A0100 and b.ID=a.ID where a.B0110+a.A0100 in (" +
           persons.query() + ") and (b.ID is null or " + differ("a", "b", columns) + ")";
}

// Sets that are only read, such as the long one of assessments, seldom change between two steps of a
// business, and comparing them costs less than writing.
void PersonSets::fetch(const PersonKeys& persons) const {
    ado::Transaction transaction(cn_);
    const auto copy = [&](const QString& table, const PersonKeys& some) {
        cn_.Execute("delete from " + table + " where " + some.condition());
        copyRows(cn_, there(table), table, some.condition());
    };
    const QStringList changing = tablesOf(written());
    for (const QString& table : copies()) {
        const QString former = "select top 1 A0100 from " + table + " where " + persons.condition();
        if (changing.contains(table) || !cn_.value(former).isValid())
            copy(table, persons);
        else if (const PersonKeys changed(cn_, differing(table, persons)); !changed.isEmpty())
            copy(table, changed);
    }
    transaction.commit();
}

void PersonSets::returnBuffers(const PersonKeys& persons) const {
    ado::Transaction transaction(cn_);
    for (const QString& set : written()) {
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
