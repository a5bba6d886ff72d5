/*
 * Gives persons a fresh current row in each set of a business and hands the computing to
 * standards::run. PrepareBusinessData lists the persons first, then for each set removes what an
 * earlier preparation left and adds marked copies. It reads the public fields, which have to be
 * set before.
 */
#include "business/StandardRunner.h"

#include "common/CurrentRows.h"
#include "common/Names.h"
#include "common/Tables.h"
#include "standards/Entry.h"

namespace business {

namespace {

using common::bracketed;

// "A055A001|A058A001|" gives A055 with A001 and A058 with A001; the empty part after the last bar
// is skipped.
QVector<common::SetTable> listedTables(const QString& list) {
    QVector<common::SetTable> out;
    for (const QString& name : list.split('|', Qt::SkipEmptyParts))
        out.append({name.trimmed().left(4), name.trimmed().mid(4)});
    return out;
}

}  // namespace

void StandardRunner::PrepareBusinessData(const QString& keyQuery, const QString& tables) {
    const QVector<common::SetTable> sets = listedTables(tables);
    ado::Transaction all(cn_);
    const common::PersonKeys persons(cn_, keyQuery);
    addPersons(persons);
    for (const common::SetTable& set : sets) {
        // Goes first, or the new row would be copied from the one of the earlier preparation.
        takeBack(set, persons);
        addRows(set, persons);
    }
    all.commit();
    // Set after the commit, so a failed preparation leaves the former serial.
    serial_ = PersonTable;
}

void StandardRunner::addPersons(const common::PersonKeys& persons) {
    const QString table = bracketed(PersonTable);
    if (!common::hasTable(cn_, PersonTable))
        cn_.Execute("create table " + table +
                    "(B0110 varchar(20),A0100 varchar(30),primary key(B0110,A0100))");
    // Lets the same persons be added again in spite of the primary key. Who has no row in the main
    // table isn't put back.
    cn_.Execute("delete from " + table + " where " + persons.condition());
    cn_.Execute("insert into " + table + "(B0110,A0100) select B0110,A0100 from " +
                common::SetTable("A001", TypeId).name() + " where " + persons.condition());
}

// Rows of an earlier preparation have another serial in their mark.
void StandardRunner::takeBack(const common::SetTable& set, const common::PersonKeys& persons) {
    const QString mark = common::BusinessMark{BusinessId, BusinessItemName, "##"}.text(),
                  own = " from " + set.name() + " where left(Status2,len(?))=? and " + persons.condition();
    if (!cn_.value("select top 1 B0110" + own, {mark, mark}).isValid()) return;
    cn_.Execute("delete" + own, {mark, mark});
    // The former rows lost their current status when the deleted ones were added, so one has to
    // become current again.
    common::repairCurrentRows(cn_, set.name(), persons.query());
}

// Copies the persons' current rows and puts the copies in their place.
void StandardRunner::addRows(const common::SetTable& set, const common::PersonKeys& persons) {
    // The copy gets the highest ID plus 100: after 300 comes 400, and somebody without rows starts
    // at 100.
    const QString mark = common::BusinessMark{BusinessId, BusinessItemName, PersonTable}.text();
    QStringList columns, values;
    for (const QString& column : common::columnsOf(cn_, set.name())) {
        if (QStringList{"B0110", "A0100", "ID", "Status", "Status2"}.contains(column, Qt::CaseInsensitive))
            continue;
        columns << bracketed(column);
        // Result fields start as null, so no value of the former row passes for a computed one.
        values << (Results[set.set()].contains(column, Qt::CaseInsensitive) ? "null" : "t." + columns.last());
    }
    const QString fields = columns.join(','), table = set.name();
    // A person without any row gets an empty one.
    cn_.Execute(
        "insert into " + table + "(B0110,A0100,ID,Status,Status2," + fields +
            ") select p.B0110,p.A0100,isnull((select max(m.ID) from " + table +
            " m where m.B0110+m.A0100=p.B0110+p.A0100),0)+100,'1000000000',?," + values.join(',') + " from " +
            set.main().name() + " p left join " + table +
            " t on t.B0110+t.A0100=p.B0110+p.A0100 and left(t.Status,1)='1' where p.B0110+p.A0100 in (" +
            persons.query() + ")",
        {mark});
    // Has to follow the insert, which finds the row to copy by its current status. Until here both
    // are current; the mark tells the new one apart.
    cn_.Execute("update " + table +
                    " set Status='0000000000' where left(Status,1)='1' and isnull(Status2,'')<>? and " +
                    persons.condition(),
                {mark});
}

// Reads none of the fields set for a preparation. PersonTable doesn't fit as personTable: it is
// created without the joined column B0110A0100.
void StandardRunner::RunStandardsAndFormulas(const QString& list, const QString& category,
                                             const QString& personTable, const QString& kept) {
    standards::run(cn_, list, category, personTable, kept);
}

}  // namespace business
