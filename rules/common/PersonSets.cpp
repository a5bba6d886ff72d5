/*
 * Moves the rows of chosen persons between the standard database and tables of the same names on
 * the connection. The constructor settles which tables take part; fetch replaces the persons'
 * copies, and returnBuffers carries their buffer rows back. readInPlace changes what later calls
 * of fetch and empty touch, because copies() leaves read_ out once borrowed_ is set.
 */
#include "common/PersonSets.h"

#include "ado/Turn.h"
#include "common/Names.h"
#include "common/Tables.h"

namespace common {

// The businesses change only some sets, but their rules read the others.
PersonSets::PersonSets(ado::Connection& cn, const QString& standard, const QString& category)
    : cn_(cn),
      standard_(standard),
      category_(category),
      written_(tablesOf(setsOf("GZ_BusinessItem", "SetidList"))),
      read_(tablesOf(setsOf("sr_builtcollect", "setid"))) {
    // A table in both lists counts as written. Otherwise tables() would name it twice, as it would
    // those of A001, which setsOf puts into both lists.
    read_.removeIf([this](const QString& table) { return written_.contains(table); });
}

QStringList PersonSets::setsOf(const QString& table, const QString& column) const {
    QString list = "A001,";
    for (const ado::Row row :
         cn_.Execute("select " + column + " from " + there(table) + " where typeid=?", {category_}))
        list += row.text(0) + ",";
    return setIds(list);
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

void PersonSets::readInPlace(const QStringList& others, const QStringList& changedSets) {
    // A table moves to changed_ only if it was in read_: one in written_ is copied anyway and
    // would be listed twice.
    for (const QString& table : tablesOf(changedSets))
        if (read_.removeAll(table)) changed_ << table;
    read_ += others;
    // A view here would look into the empty tables beside it.
    QStringList views;
    // GZ_A055A001 gives VIEW_A055A001 and VIEW_A055A001_ALL.
    for (const QString& table : std::as_const(read_))
        if (table.startsWith("GZ_A")) views << "VIEW_" + table.mid(3) << "VIEW_" + table.mid(3) + "_ALL";
    borrowed_.emplace(cn_, read_ + views, standard_);
}

void PersonSets::empty() const {
    const ado::Turn::Part whole(0, 0.9);  // what the transaction leaves to the commit takes the rest
    const QStringList all = copies();
    ado::Transaction transaction(cn_, category_);
    for (const QString& table : all) {
        const auto part = ado::Turn::Part::of(all, table);
        cn_.Execute("delete from " + table);
    }
    transaction.commit();
}

QStringList PersonSets::fetch(const PersonKeys& persons) const {
    ado::Transaction transaction(cn_, category_);
    const QStringList all = copies();
    QStringList queries, filled;
    // Two queries for each table, the copy first: for i = 3 the answers stand at 6 and 7.
    for (const QString& table : all) queries << "select * from " + table << "select * from " + there(table);
    const QVector<bool> isFilled = findRows(cn_, queries);
    for (int i = 0; i < all.size(); ++i) {
        const auto part = ado::Turn::Part::step(i, all.size());
        // This comes before the next test, so that old copies of the persons go even when the
        // standard table is empty.
        if (isFilled[2 * i]) cn_.Execute("delete from " + all[i] + " where " + persons.condition());
        if (!isFilled[2 * i + 1]) continue;
        copyRows(cn_, there(all[i]), all[i], persons.condition());
        filled << all[i];
    }
    transaction.commit();
    return filled;
}

void PersonSets::returnBuffers(const PersonKeys& persons) const {
    ado::Transaction transaction(cn_, category_);
    for (const QString& table : written_) {
        if (!table.startsWith("GZ_")) continue;
        // A person without rows in the copied buffer ends with none in the standard one too.
        cn_.Execute("delete from " + there(table) + " where " + persons.condition());
        copyRows(cn_, table, there(table), persons.condition());
    }
    transaction.commit();
}

}  // namespace common
