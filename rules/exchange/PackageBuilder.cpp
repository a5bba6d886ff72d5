/*
 * Copies the rows of chosen persons, set by set, from an office's database into a package, and
 * from a package into an office's database. Building writes the names of fields and units first,
 * then the tables, cut down to FieldList and to settled rows if fields were chosen. Receiving puts
 * each table into a work table, where it is tested and its current rows are put right before it
 * joins the real one. Each way has one transaction on the database it writes to, committed after
 * the last table.
 */
#include "exchange/PackageBuilder.h"

#include <numeric>

#include "ado/Turn.h"
#include "common/Categories.h"
#include "common/CurrentRows.h"
#include "common/PersonKeys.h"
#include "common/Tables.h"
#include "common/TransferMark.h"
#include "common/WorkTable.h"
#include "exchange/RowTests.h"

namespace exchange {

using common::SetTable;

// A null Status2 counts as settled; compared without isnull it would match nothing and the row
// would be lost. The table's name is needed where a statement has the same table twice.
QString isSettled(const QString& table) {
    return "isnull(" + (table.isEmpty() ? QString() : table + ".") + "Status2,'') in ('','" +
           common::transferMark + "')";
}

QString PackageBuilder::Sender() const {
    QStringList names;
    // Asks for four to learn whether there are more than three: units A, B, C and D give "A、B、C等",
    // three units "A、B、C".
    for (const ado::Row row : SourceConnection->Execute(
             "select top 4 description from sr_department where codeid='UN' and code in (select B0110 from " +
             main().name() + " where " + persons() + ") order by code"))
        names << row.text(0);
    constexpr int named = 3;
    return names.mid(0, named).join("、") + (names.size() > named ? "等" : "");
}

QStringList PackageBuilder::sets() const {
    QStringList out;
    for (const QString& set : common::allSets(*SourceConnection, TypeId))
        if (common::hasTable(*SourceConnection, SetTable(set, TypeId).name())) out << set;
    return out;
}

// For fewer than 2000 the counting is spared and each table passes for one row. The number only
// steers the progress, and it takes in the whole table, not just the chosen persons.
int PackageBuilder::rowsOf(const QString& table) const {
    constexpr int many = 2000;
    return Count < many ? 1 : SourceConnection->value("select count(*) from " + table).toInt();
}

// Without columns all of them.
void PackageBuilder::pack(const QString& table, const QStringList& columns, const QString& where,
                          int rows) const {
    QStringList declared;
    // Brings no rows, only the columns with their types, from which the package's table is
    // declared. A wanted column that the table lacks is passed over.
    const ado::Recordset model = SourceConnection->Execute("select * from " + table + " where 1=0");
    for (const tsql::Column& column : model.columns())
        if (const QString name = QString::fromStdString(column.name);
            columns.isEmpty() || columns.contains(name, Qt::CaseInsensitive))
            declared << common::bracketed(name) + " " + QString::fromStdString(column.type.declared());
    PackageConnection->Execute("create table " + table + "(" + declared.join(',') + ")");
    const ado::Turn::Part part(0, 1);
    int copied = 0;
    common::copyRows(*SourceConnection, table, *PackageConnection, table, persons() + " and " + where, {},
                     [&](int some) {
                         copied += some;
                         // Held at 1, since "rows" may be a mere 1 while thousands are copied.
                         part.advance(std::min(1.0, double(copied) / rows));
                     });
}

// Of somebody whose current row is reported or being approved, the settled one before it is current.
void PackageBuilder::packSet(const QString& set, int rows) const {
    const SetTable table(set, TypeId);
    const QString name = table.name();
    // An empty FieldList means everything: all columns, and rows that aren't settled too.
    if (FieldList.isEmpty()) return pack(name, {}, "1=1", rows);
    // What doesn't travel is never written: deleted rows could still be found in the file.
    const QString latest = "(left(Status,1)='1' or ID=(select max(s.ID) from " + name + " s where " +
                           table.same("s", name) + " and " + isSettled("s") +
                           ") and not exists(select * from " + name + " c where " + table.same("c", name) +
                           " and left(c.Status,1)='1' and " + isSettled("c") + "))";
    const QStringList columns = QStringList{"B0110", "A0100", "ID", "Status", "Status2"} + FieldList[set];
    // With the name, though nobody chose it: numbers alone don't tell who somebody is.
    if (table.isMain()) return pack(name, columns + QStringList{"A0101"}, "1=1", rows);
    {
        const ado::Turn::Part copying(0, 0.9);
        // With CurrentOnly, a settled current row travels, or else the settled one with the
        // highest ID. If rows 1 and 2 are settled and the current row 3 isn't, row 2 travels: row
        // 3 fails the first condition.
        pack(name, columns, isSettled() + (CurrentOnly ? " and " + latest : QString()), rows);
    }
    const ado::Turn::Part rest(0.9, 1, ado::Turn::Part::OneStatement);
    // Persons whose current row was held back above, so that the package has none for them yet.
    const common::PersonKeys waiting(*SourceConnection, "select " + table.key() + " from " + name +
                                                            " where left(Status,1)='1' and not " +
                                                            isSettled() + " and " + persons());
    if (waiting.isEmpty()) return;
    const QString theirs = "Waiting";
    // The repair runs in the package's database, which can't see the work table of the other, so
    // the keys are copied over and dropped afterwards.
    PackageConnection->Execute("create table " + theirs + "(B0110A0100 varchar(50))");
    common::copyRows(*SourceConnection, waiting.table(), *PackageConnection, theirs);
    common::repairCurrentRows(*PackageConnection, name, "select B0110A0100 from " + theirs);
    PackageConnection->Execute("drop table " + theirs);
}

void PackageBuilder::unpack(const QString& table, const QString& into) const {
    // A set that wasn't sent is no error; "into" just stays empty.
    if (!common::hasTable(*PackageConnection, table)) return;
    const ado::Turn::Part all(0, 1);
    // In a category of units a row belongs to the unit alone, so A0100 is no part of the key.
    const QString key = main().isOfUnits() ? "B0110" : "B0110,A0100",
                  those = (CurrentOnly ? "left(Status,1)='1' and " : "") + this->persons(),
                  own = " from " + table + " where " + those;
    const auto finds = [&](const QString& wrong) {
        return PackageConnection->Execute("select B0110" + own + wrong).RecordCount() > 0;
    };
    // Each row needs an ID from 0 to 1000000000 and an owner in the package's Persons.
    const QString isNobodys =
        " and (ID is null or ID<0 or ID>1000000000 or not exists(select * from Persons p "
        "where " +
        main().same("p", table) + "))";
    // Both tests run inside the package, before any row is copied. The second finds two rows of
    // one owner with the same ID.
    if (ado::asPart(0, 0.2, [&] { return finds(isNobodys); }) ||
        ado::asPart(0.2, 0.4, [&] { return finds(" group by " + key + ",ID having count(*)>1"); }))
        throw std::runtime_error("数据包中有重复的记录，或者不属于任何人员的记录，没有接收。");
    ado::asPart(0.4, 1, [&] { common::copyRows(*PackageConnection, table, *SourceConnection, into, those); });
}

// A table weighs its rows times its columns, and media as much as all tables together: 1 row each
// with 10 and 30 columns gives 10 and 30, and 40 for media.
std::vector<double> weightsOf(ado::Connection& cn, const QStringList& tables, const QVector<int>& rows,
                              bool withMedia) {
    std::vector<double> out;
    for (qsizetype i = 0; i < tables.size(); ++i)
        out.push_back(double(rows[i]) * double(common::columnsOf(cn, tables[i]).size()));
    if (withMedia) out.push_back(std::accumulate(out.begin(), out.end(), 0.0));
    return out;
}

void PackageBuilder::BuildPackage() const {
    ado::Transaction transaction(*PackageConnection);
    PackageConnection->Execute(
        "create table sr_viewitem(typeid char(4),setid char(4),fieldname varchar(10),description varchar(50),"
        "primary key(typeid,setid,fieldname))");
    std::vector<QVariantList> fields;
    // Takes along what the fields are called here, limited to the chosen ones. Padding would keep
    // a name from matching FieldList, hence trimmed().
    for (
        const ado::Row row : SourceConnection->Execute(
            "select b.typeid,b.setid,b.fieldname,s.description from sr_builtitem b inner join sr_sourceitem s on "
            "s.setid=b.setid and s.fieldname=b.fieldname where b.typeid=?",
            {TypeId}))
        if (FieldList.isEmpty() || FieldList[row.text(1).trimmed()].contains(row.text(2).trimmed()))
            fields.push_back({row.value(0), row.value(1), row.value(2), row.value(3)});
    PackageConnection->WriteRows("insert into sr_viewitem values(?,?,?,?)", fields);
    // Their codes may be those of others there.
    PackageConnection->Execute(
        "create table Units(code varchar(20),description varchar(100),primary key(code))");
    common::copyRows(*SourceConnection, "sr_department", *PackageConnection, "Units",
                     "code in(select B0110 from " + main().name() + " where " + persons() + ")");
    QStringList all = FieldList.isEmpty() ? sets() : FieldList.keys();
    // The main set goes along even if no field of it was chosen; packSet then gives it the key
    // columns and the name.
    if (const QString first = main().set(); !all.contains(first)) all.prepend(first);  // whose rows they are
    QStringList tables;
    QVector<int> rows;
    for (const QString& set : std::as_const(all)) {
        // Counting takes the first 5% of the progress: of 10 sets, the third count ends at 0.05 *
        // 3 / 10 = 0.015.
        const ado::Turn::Part counting(0, 0.05 * double(rows.size() + 1) / double(all.size()));
        tables << SetTable(set, TypeId).name();
        rows << rowsOf(tables.last());
    }
    const std::vector<double> weights = weightsOf(*SourceConnection, tables, rows, WithMedia);
    const ado::Turn::Part packing(0.05, 0.95);
    for (qsizetype i = 0; i < all.size(); ++i) {
        const auto part = ado::Turn::Part::weighed(weights, size_t(i));
        packSet(all[i], rows[i]);
    }
    if (WithMedia) {
        // The index after the last set is the entry that weightsOf adds only for media.
        const auto part = ado::Turn::Part::weighed(weights, size_t(all.size()));
        pack(main().media());
    }
    transaction.commit();
}

void PackageBuilder::ReceivePackage() const {
    ado::Transaction transaction(*SourceConnection);
    const QStringList all = sets();
    const RowTests tests(*SourceConnection, *PackageConnection, main());
    for (const QString& set : all) {
        const auto part = ado::Turn::Part::of(all, set);
        const QString table = SetTable(set, TypeId).name();
        const common::WorkTable arrived(*SourceConnection, "In");
        // Copies the real table's columns without rows, so what arrives has to fit the types used
        // here.
        SourceConnection->Execute("select * into " + arrived + " from " + table + " where 1=0");
        try {
            unpack(table, arrived);
        } catch (const ado::Error& error) {
            // Only a value that can't be converted is looked into further, with the set's fields
            // read under full rights; other errors go on as they are.
            if (error.number() != tsql::CannotConvert) throw;
            tests.refuseMisfit({set, TypeId}, common::readFields(*SourceConnection, {set, TypeId},
                                                                 common::Rights::everything()));
        }
        tests.require({set, TypeId}, arrived);
        // Must come before the repair below, which would otherwise reckon with rows that don't
        // stay.
        SourceConnection->Execute("delete from " + arrived + " where not " + isSettled());
        if (SetTable(set, TypeId).isMain()) {
            // The leading 1 is what left(Status,1)='1' looks for elsewhere: in the main set each
            // row is made current, so nothing needs repair.
            SourceConnection->Execute("update " + arrived + " set Status='1000000000'");
        } else {
            common::repairCurrentRows(*SourceConnection, arrived);
        }
        common::copyRows(*SourceConnection, arrived, table);
    }
    // Reached only when no set was refused, so a fault in the last one keeps the earlier ones out
    // as well.
    transaction.commit();
}

}  // namespace exchange
