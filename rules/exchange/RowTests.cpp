/*
 * Judges rows from another office while they lie in a work table, and refuses the whole package at
 * the first that can't be kept. require() tests the keys, then the lengths of texts, and for a
 * main set ends with the places, which are corrected rather than refused. refuseMisfit() is for a
 * table that couldn't be read at all, and looks for the value at fault in the package itself.
 * Messages take the names of persons from the package and those of units from the own dictionary.
 */
#include "exchange/RowTests.h"

#include "common/Categories.h"
#include "common/Refuse.h"
#include "common/Tables.h"
#include "common/WorkTable.h"
#include "files/Files.h"

namespace exchange {

using common::Field;
using common::refuse;

void RowTests::requirePlainKeys(ado::Connection& cn, const QString& rows) const {
    const QString key = main_.key(), plain = isForUnits() ? "rtrim(B0110)" : "rtrim(B0110)+rtrim(A0100)";
    // The dot makes blanks at the end count: "01 " equals "01" in a comparison, but "01 ." differs
    // from "01.".
    if (cn.value("select top 1 B0110 from " + rows + " where " + key + "+'.'<>" + plain + "+'.'").isValid())
        refuse("数据包中有不合规则的人员编码，没有接收。");
}

void RowTests::requireLengths(const common::SetTable& set, const QVector<Field>& fields,
                              const QString& rows) const {
    QVector<Field> texts;
    QStringList names, tooLong;
    for (const Field& field : fields)
        if (field.type == Field::Text && field.length > 0) {
            texts << field;
            names << field.name;
            // A coarse sieve that takes every character for two bytes. Six characters in a field
            // of 10 give 12 and are fetched; oldLength() below then decides whether they are
            // really too long.
            tooLong << QString("len(%1)*2>%2").arg(field.name).arg(field.length);
        }
    if (texts.isEmpty()) return;
    const QString person = isForUnits() ? "''" : "A0100";
    // Unit and person come first, so text i stands in column i + 2. Units have no person, and an
    // empty one keeps the positions the same.
    for (const ado::Row row : cn_.Execute("select B0110," + person + " A0100," + names.join(',') + " from " +
                                          rows + " where " + tooLong.join(" or ")))
        for (int i = 0; i < texts.size(); ++i)
            if (files::oldLength(row.text(i + 2)) > texts[i].length)
                refuse("“" + common::setName(cn_, set.set()) + "”中“" + nameOf(row.text(0), row.text(1)) +
                       "”的“" + texts[i].caption + "”太长，没有接收。");
}

void RowTests::require(const common::SetTable& set, const QString& rows) const {
    requirePlainKeys(rows);
    requireLengths(set, common::readFields(cn_, set, common::Rights::everything()), rows);
    if (set.isMain()) keepPlaces(rows);
}

// Tries the values one by one, since the failure of a whole table doesn't tell which value caused
// it.
void RowTests::refuseMisfit(const common::SetTable& set, const QVector<Field>& fields) const {
    const QString person = isForUnits() ? "''" : "A0100", table = set.name(),
                  name = common::setName(cn_, set.set());
    for (const Field& field : fields) {
        if (!common::hasColumn(package_, table, field.name)) continue;
        const common::WorkTable probe(cn_, "Probe");
        // Copies the type of the column without any row, so the server itself judges each value by
        // the type that the field has here.
        cn_.Execute("select " + field.name + " into " + probe + " from " + table + " where 1=0");
        for (const ado::Row row :
             package_.Execute("select B0110," + person + " A0100," + field.name + " from " + table +
                              " where " + field.name + " is not null"))
            try {
                cn_.Execute("insert into " + probe + " values(?)", {row.value(2)});
            } catch (const ado::Error& error) {
                // Only a failed conversion speaks against the value; other errors go on to the
                // caller.
                if (error.number() != tsql::CannotConvert) throw;
                refuse("“" + name + "”中“" + nameOf(row.text(0), row.text(1)) + "”的“" + field.caption +
                       "”不能是“" + row.text(2).left(longestName) + "”，没有接收。");
            }
    }
    // Reached when each value fits by itself. The package is refused all the same, as this method
    // must not return.
    refuse("数据包中“" + name + "”的记录不合规则，没有接收。");
}

void RowTests::keepPlaces(const QString& rows) const {
    const common::CodeBook codes(cn_);
    const QStringList columns = common::columnsOf(cn_, rows);
    for (const QString column : {"E0122", "M9021"}) {
        if (!columns.contains(column)) continue;
        std::vector<QVariantList> foreign;
        for (const ado::Row row : cn_.Execute("select distinct B0110," + column + " from " + rows +
                                              " where isnull(" + column + ",'')<>''")) {
            // A place counts only if it is known here, is of the kind UM and belongs to the very
            // unit of the row.
            const common::CodeItem* place = codes.find("UM", row.text(1));
            if (!place || place->kind != "UM" || codes.unitOf(row.text(1)) != row.text(0))
                foreign.push_back({row.text(0), row.text(1)});
        }
        // The inner query finds the place that the person has here now. For a new person it finds
        // no row and gives null, which leaves him in the unit itself.
        cn_.WriteRows("update s set " + column + "=(select t." + column + " from " + main_.name() +
                          " t where t.B0110=s.B0110 and t.A0100=s.A0100) from " + rows +
                          " s where s.B0110=? and s." + column + "=?",
                      foreign);
    }
}

QString RowTests::nameOf(const QString& unit, const QString& person) const {
    const QString name =
        isForUnits()
            ? cn_.value("select description from sr_department where code=?", {unit}).toString()
            : package_
                  .value("select A0101 from " + main_.name() + " where B0110=? and A0100=?", {unit, person})
                  .toString();
    // Without a name the message falls back on the code: that of the unit, or the last 10
    // characters of the person's.
    return !name.isEmpty() ? name.left(longestName) : isForUnits() ? unit : "人员编码" + person.right(10);
}

}  // namespace exchange
