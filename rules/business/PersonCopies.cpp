/*
 * Keeps a working copy of some persons' sets in the calculation database and writes results back.
 * A business starts with open and begin, which copies the persons, repairs their current rows and
 * notes the orders as they stand in the standard database. Later, changed compares the standard
 * database with these copies and notes; it only builds the query, and the caller has to ask it
 * before saveBuffers or file. Both of these write for whatever persons they get, without a check
 * of their own.
 */
#include "business/PersonCopies.h"

#include <QRegularExpression>
#include <QSet>

#include "common/CurrentRows.h"
#include "common/Tables.h"
#include "files/Log.h"
#include "standards/Entry.h"

namespace business {

using common::PersonKeys;
using common::SetTable;

namespace {

// Both databases get the buffers while the members are initialised, before orders_ takes its
// columns from one of them.
QStringList setsWithBuffers(ado::Connection& calculation, ado::Connection& standard,
                            const QString& category) {
    const QStringList sets = SelectSet(standard, category);
    for (const QString& set : sets)
        for (ado::Connection* cn : {&calculation, &standard}) common::ensureSetBuffers(*cn, {set, category});
    return sets;
}

}  // namespace

PersonCopies::PersonCopies(ado::Connection& calculation, ado::Connection& standard,
                           const BusinessSettings& settings)
    : cn_(calculation),
      standard_(standard),
      settings_(settings),
      sets_(setsWithBuffers(calculation, standard, settings.PersonType)),
      copies_(calculation, standard.DefaultDatabase(), settings.PersonType),
      orders_(calculation, "Orders"),
      repaired_(calculation, "Repaired") {
    // The condition 1=0 takes over the columns and their types but no rows.
    cn_.Execute("select B0110,A0100,ID,Status2,M5504 into " + orders_ + " from " +
                there(settings_.table("A055").buffer()) + " where 1=0");
    cn_.Execute("alter table " + orders_ + " add primary key(B0110,A0100,ID,Status2,M5504)");
    cn_.Execute("create table " + repaired_ + "(B0110A0100 varchar(50))");
}

void PersonCopies::open() {
    copies_.empty();
    // A rule that names b012c003 twice gives one table, B012C003, and only if the standard
    // database has it.
    static const QRegularExpression name("\\bB\\d{3}C\\d{3}\\b", QRegularExpression::CaseInsensitiveOption);
    QSet<QString> units;
    for (auto each = name.globalMatch(settings_.LimitExpr); each.hasNext();)
        if (const QString table = each.next().captured().toUpper(); common::hasTable(standard_, table))
            units << table;
    copies_.readInPlace(units.values(), setsOfFormulas());
}

// A formula that can't be read is told when it has to compute.
QStringList PersonCopies::setsOfFormulas() const {
    // A result such as "A058.E5804" gives its set, A058; the QSet keeps each set once. After a
    // failure, what was gathered so far is still answered.
    QSet<QString> out;
    if (!settings_.SF_List.isEmpty())
        files::tolerate("formulas of a business", [&] {
            for (const QString& result : standards::results(cn_, settings_.SF_List, settings_.PersonType))
                out << result.section('.', 0, 0);
        });
    return out.values();
}

void PersonCopies::empty() {
    copies_.empty();
    cn_.Execute("delete from " + orders_);
    cn_.Execute("delete from " + repaired_);
}

void PersonCopies::fetch(const PersonKeys& persons) {
    ado::Transaction transaction(cn_, settings_.PersonType);
    // Only tables that this call filled are looked through for wrong current rows; the others have
    // nothing new.
    const QStringList filled = copies_.fetch(persons);
    QStringList tables;
    for (const QString& set : sets_)
        for (const SetTable table = settings_.table(set);
             const QString& name : {table.name(), table.buffer(), table.calculation()})
            if (filled.contains(name)) tables << name;
    repair(tables, persons);
    transaction.commit();
}

// Hardly anybody needs it, and to look person by person costs less.
void PersonCopies::repair(const QStringList& tables, const PersonKeys& persons) {
    QStringList wrong;
    // Two current rows give a sum of 2 and rows without a current one give 0, so both are wrong.
    // Somebody without any row gives null, which counts as 1 and is right. Rows without an ID
    // don't count.
    for (const QString& table : tables)
        wrong << "select B0110A0100 from " + persons.table() +
                     " k where isnull((select sum(case when left(Status,1)='1' then 1 else 0 end) from " +
                     table + " r where r.B0110+r.A0100=k.B0110A0100 and r.ID is not null),1)<>1";
    const QVector<bool> isWrong = common::findRows(cn_, wrong);
    for (int i = 0; i < tables.size(); ++i) {
        if (!isWrong[i]) continue;
        // Noted before the repair, because the same query would find nobody afterwards. A person
        // can stand here once for each wrong table, which does no harm to a list of keys.
        cn_.Execute("insert into " + repaired_ + " " + wrong[i]);
        common::repairCurrentRows(cn_, tables[i], persons.query());
    }
}

QVector<common::PersonKey> PersonCopies::found(const QString& keyQuery, const PersonKeys& persons) {
    // Never committed: when it goes out of scope, the copies made for the question are rolled
    // back. The answer is gathered in memory before that. Rows are fetched without a repair, so
    // nothing is noted in repaired_.
    const ado::Transaction trial(cn_, settings_.PersonType);
    copies_.fetch(persons);
    QVector<common::PersonKey> out;
    for (const ado::Row row :
         cn_.Execute("select B0110,A0100 from " + settings_.mainTable().name() + " where " +
                     persons.condition() + " and B0110+A0100 in (" + keyQuery + ")"))
        out << common::PersonKey{row.text(0), row.text(1)};
    return out;
}

void PersonCopies::begin(const PersonKeys& persons) {
    ado::Transaction transaction(cn_, settings_.PersonType);
    fetch(persons);
    // Taken in the same transaction as the copies, so that a failure leaves neither without the
    // other.
    noteOrders(persons);
    transaction.commit();
}

void PersonCopies::noteOrders(const PersonKeys& persons) {
    // Somebody who begins again has notes already; copying over them would run into the primary
    // key or leave orders that are gone.
    cn_.Execute("delete from " + orders_ + " where " + persons.condition());
    common::copyRows(cn_, there(settings_.table("A055").buffer()), orders_, persons.condition());
}

// --- the way back ---

QString PersonCopies::changed(const PersonKeys& persons) const {
    // Somebody may have moved or deleted the person.
    QStringList queries{"select B0110A0100 from " + persons.table() + " k where not exists(select * from " +
                        there(settings_.mainTable().name()) + " m where m.B0110+m.A0100=k.B0110A0100)"};
    // Looks one way only: rows of the first table that the second lacks or has with other values.
    // What is missing from the first takes a second call with the tables exchanged.
    const auto compare = [&](const QString& one, const QString& other, const QStringList& columns) {
        queries << "select a.B0110+a.A0100 from " + one + " a left join " + other +
                       " b on b.B0110=a.B0110 and b.A0100=a.A0100 and b.ID=a.ID where a.B0110+a.A0100 in (" +
                       persons.query() + ") and (b.ID is null or " + common::differ("a", "b", columns) + ")";
    };
    const QString orders = there(settings_.table("A055").buffer());
    // The first call finds orders that are new or have moved on, the second those that have
    // disappeared since the business began.
    compare(orders, orders_, {"Status2", "M5504"});
    compare(orders_, orders, {});
    for (const QString& set : settings_.sets) {
        if (settings_.table(set).isMain()) continue;
        const QString copy = settings_.table(set).name();
        // A business puts its rows before the settled ones, which changes nothing but their status.
        const QStringList stored = common::columnsOf(cn_, there(copy));
        // Columns that the standard database lacks have to go, or the comparison wouldn't run.
        QStringList columns = common::columnsOf(cn_, copy);
        columns.removeIf([&](const QString& column) {
            return column.startsWith("Status", Qt::CaseInsensitive) || isCounted(column) ||
                   !stored.contains(column, Qt::CaseInsensitive);
        });
        compare(there(copy), copy, columns);
        // Rows with a mark were added by a business and aren't in the standard database yet;
        // without this condition, everybody with a new row would count as changed.
        compare("(select * from " + copy + " where isnull(Status2,'')='')", there(copy), {});
    }
    return queries.join(" union all ");
}

void PersonCopies::saveBuffers(const PersonKeys& persons) {
    ado::Transaction transaction(cn_, settings_.PersonType);
    copies_.returnBuffers(persons);
    // The orders just saved become the new state to compare with; otherwise changed would report
    // these persons because of their own saving.
    noteOrders(persons);
    transaction.commit();
}

void PersonCopies::file(const PersonKeys& persons, const QString& mark, Filing filing) {
    ado::Transaction transaction(cn_, settings_.PersonType);
    for (const QString& set : settings_.sets) {
        const SetTable table = settings_.table(set);
        if (table.isMain()) continue;
        const QString target = there(table.name());
        // Of the rows with this mark, only the current one is filed. With Overwrite, A055 and A058
        // lose their former row, while other sets keep it as history.
        fileRows(cn_, table.name(), target, filingOf(set, filing),
                 "Status2=? and left(Status,1)='1' and " + persons.condition(), {mark});
        // Without its mark the row counts as settled, as giveWay and later comparisons expect.
        cn_.Execute("update " + target + " set Status2='' where Status2=?", {mark});
        settleBeside(standard_, table, persons);
    }
    transaction.commit();
}

}  // namespace business
