/*
 * Adds, inserts, moves, changes and deletes rows of one table, found by the key of a unit or
 * person and an ID that also gives their order. Rows added at the end get an ID 100 above the
 * greatest, which leaves gaps; freeIdBefore() finds a place in one or makes room. The first digit
 * of Status marks the current row, and outside the main table add() and remove() keep that mark up
 * to date. Methods that need several statements run them in one transaction.
 */
#include "common/Records.h"

namespace common {

QString Records::keyCondition() const {
    return isUnitSet() ? "B0110=?" : "B0110=? and A0100=?";
}

// Same order as the marks in keyCondition(); the two must change together.
QVariantList Records::keyValues(const PersonKey& key) const {
    return isUnitSet() ? QVariantList{key.unit} : QVariantList{key.unit, key.person};
}

int Records::greatestId(const PersonKey& key) const {
    // Without rows the maximum is NULL and becomes 0, so a first row gets ID 100.
    return cn_.value("select max(ID) from " + table_.name() + " where " + keyCondition(), keyValues(key))
        .toInt();
}

void Records::write(const PersonKey& key, int id, const QString& status, const Values& values) {
    QStringList names{"B0110", "ID"}, marks{"?", "?"};
    QVariantList bound{key.unit, id};
    // Name, mark and value are added together, so that each mark keeps its own value.
    const auto put = [&](const QString& name, const QVariant& value) {
        names << bracketed(name);
        marks << "?";
        bound << value;
    };
    if (!isUnitSet()) put("A0100", key.person);
    put("Status", status);
    for (auto value = values.begin(); value != values.end(); ++value) put(value.key(), value.value());
    cn_.Execute("insert into " + table_.name() + "(" + names.join(',') + ") values(" + marks.join(',') + ")",
                bound);
}

int Records::add(const PersonKey& key, const Values& values) {
    ado::Transaction transaction(cn_);
    const int id = greatestId(key) + 100;
    // The old mark is cleared before the new row is written, or the new row would lose its own.
    if (!table_.isMain())
        cn_.Execute("update " + table_.name() + " set Status='0000000000' where left(Status,1)='1' and " +
                        keyCondition(),
                    keyValues(key));
    write(key, id, "1000000000", values);
    transaction.commit();
    return id;
}

// Without room before "id" the rows from it on move up, and "id" with them.
int Records::freeIdBefore(const PersonKey& key, int& id) {
    // In the main table of persons the order runs across all persons, so the key doesn't narrow
    // the rows there.
    const bool persons = table_.isMain() && !isUnitSet();
    const QString rows = persons ? "1=1" : keyCondition();
    const QVariantList values = persons ? QVariantList{} : keyValues(key);
    const int before = cn_.value("select max(ID) from " + table_.name() + " where " + rows + " and ID<?",
                                 values + QVariantList{id})
                           .toInt();
    if (id - before < 2) {
        // The greatest first, so that no two rows of a person ever share an ID.
        if (persons)
            cn_.Execute("update " + table_.name() + " set ID=ID+100 where ID>=?", {id});
        else
            for (const ado::Row row : cn_.Execute(
                     "select ID from " + table_.name() + " where " + rows + " and ID>=? order by ID desc",
                     values + QVariantList{id}))
                cn_.Execute("update " + table_.name() + " set ID=ID+100 where " + rows + " and ID=?",
                            values + QVariantList{row.integer(0)});
        id += 100;
    }
    // The middle of the gap. Between 200 and 300 this is 250. For 200 and 201 the rows from 201 on
    // first move up by 100, "id" becomes 301, and the result is 250 again.
    return before + (id - before) / 2;
}

int Records::insertBefore(const PersonKey& key, int id, const Values& values) {
    ado::Transaction transaction(cn_);
    const int fresh = freeIdBefore(key, id);
    // The leading 0 leaves the mark of the current row where it is.
    write(key, fresh, "0000000000", values);
    transaction.commit();
    return fresh;
}

int Records::moveBefore(const PersonKey& key, int id, int before) {
    ado::Transaction transaction(cn_);
    int place = before;
    const int fresh = freeIdBefore(key, place);
    // To move 202 before 201 when 200 exists, the rows from 201 on go up: "place" is 301, the
    // moved row is now 302 and gets 250. With enough room "place" equals "before" and nothing is
    // added.
    const int now = id >= before ? id + place - before : id;  // it may have moved up itself
    cn_.Execute("update " + table_.name() + " set ID=? where " + keyCondition() + " and ID=?",
                QVariantList{fresh} + keyValues(key) + QVariantList{now});
    transaction.commit();
    return fresh;
}

void Records::update(const PersonKey& key, int id, const Values& values) {
    // Without values the statement would have an empty set clause.
    if (values.isEmpty()) return;
    QStringList sets;
    QVariantList bound;
    for (auto value = values.begin(); value != values.end(); ++value) {
        sets << bracketed(value.key()) + "=?";
        bound << value.value();
    }
    cn_.Execute(
        "update " + table_.name() + " set " + sets.join(',') + " where " + keyCondition() + " and ID=?",
        bound + keyValues(key) + QVariantList{id});
}

void Records::remove(const PersonKey& key, int id) {
    ado::Transaction transaction(cn_);
    cn_.Execute("delete from " + table_.name() + " where " + keyCondition() + " and ID=?", keyValues(key)
                                                                                               << id);
    if (!table_.isMain()) {
        const int last = greatestId(key);
        const bool current = cn_.value("select count(*) from " + table_.name() +
                                           " where left(Status,1)='1' and " + keyCondition(),
                                       keyValues(key))
                                 .toInt() > 0;
        // If the current row was deleted, the one with the greatest remaining ID takes its place:
        // of 100, 200 and 300, deleting a current 300 marks 200. A "last" of 0 means that no row
        // is left.
        if (!current && last > 0)
            cn_.Execute(
                "update " + table_.name() + " set Status='1000000000' where " + keyCondition() + " and ID=?",
                keyValues(key) << last);
    }
    transaction.commit();
}

PersonKey Records::addPerson(const QString& unit, const Values& values) {
    ado::Transaction transaction(cn_);
    // The transaction holds the write lock, so no other program reads the same number.
    const qint64 number = cn_.value("select PNumber from Sr_PNO With(TABLOCK,HOLDLOCK)").toLongLong();
    // An empty counter table reads as 0; numbering then starts at 1 and the counter row is
    // inserted below.
    const qint64 fresh = number > 0 ? number : 1;
    // Unit "0101" and number 7 give sixteen zeros, "0101" and "0000000007", 30 characters in all.
    const PersonKey key{unit, unit.rightJustified(20, '0') + QString::number(fresh).rightJustified(10, '0')};
    const QString next = QString::number(fresh + 1).rightJustified(10, '0');
    if (number > 0)
        cn_.Execute("update Sr_PNO set PNumber=?", {next});
    else
        cn_.Execute("insert into Sr_PNO(PNumber) values(?)", {next});
    // The greatest ID of the whole table, not of one key, as freeIdBefore() also orders persons
    // across the table.
    const int id = cn_.value("select max(ID) from " + table_.name()).toInt() + 100;
    write(key, id, "1000000000", values);
    transaction.commit();
    return key;
}

void Records::removePerson(const PersonKey& key) {
    ado::Transaction transaction(cn_);
    // Finds the person's tables by name: category "A001" matches A001A001 and A004A001, and
    // AmediaA001 as well.
    const ado::Recordset tables = cn_.Execute(
        "select name from sysobjects where xtype='U' and (name like 'A[0-9][0-9][0-9]'+? or name='Amedia'+?)",
        {table_.category(), table_.category()});
    for (const ado::Row row : tables)
        cn_.Execute("delete from " + row.text(0) + " where B0110=? and A0100=?", {key.unit, key.person});
    transaction.commit();
}

}  // namespace common
