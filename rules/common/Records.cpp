/*
 * Reads and changes the rows of one set, where a person's (unit's) rows are ordered by ID, usually
 * 100 apart, and a Status that begins with 1 marks the current one. Methods that take several
 * statements hold them in a transaction of the category, and clear the old mark before they set a
 * new one. Rows in between get half of the gap, and where there is none, later rows move up. The
 * rest deals with persons as a whole: their numbers, the places they belong to, and their removal
 * from the tables of the category.
 */
#include "common/Records.h"

#include "ado/Turn.h"
#include "common/ApprovalMark.h"
#include "common/KeptRows.h"
#include "common/Tables.h"
#include "common/WageAmounts.h"
#include "common/WorkTable.h"

namespace common {

// The totals replace given values of the same name. What they need is made at the first use and
// then kept; without values there is nothing to add up, and nothing is made.
Values Records::complete(Values values) {
    if (values.isEmpty()) return values;
    if (!wage_) wage_ = std::make_shared<WageAmounts>(cn_, table_);
    values.insert(wage_->totals(values.keys(), values));
    return values;
}

// Without rows the maximum is null and becomes 0, so that the first row gets 100.
int Records::greatestId(const PersonKey& key) const {
    return cn_
        .value("select max(ID) from " + table_.name() + " where " + table_.keyIs(), table_.valuesOf(key))
        .toInt();
}

// Names, marks and bound values grow together, since the database matches them by position. Other
// rows aren't touched here: who writes a current row has to take the mark off the old one before.
void Records::write(const PersonKey& key, int id, const QString& status, const Values& values) {
    QStringList names{"B0110", "ID"}, marks{"?", "?"};
    QVariantList bound{key.unit, id};
    const auto put = [&](const QString& name, const QVariant& value) {
        names << bracketed(name);
        marks << "?";
        bound << value;
    };
    if (!table_.isOfUnits()) put("A0100", key.person);
    put("Status", status);
    const Values all = complete(values);
    for (auto value = all.begin(); value != all.end(); ++value) put(value.key(), value.value());
    cn_.Execute("insert into " + table_.name() + "(" + names.join(',') + ") values(" + marks.join(',') + ")",
                bound);
}

// 0 if no row is current; of several the greatest.
int Records::currentId(const PersonKey& key) const {
    return cn_
        .value("select max(ID) from " + table_.name() + " where left(Status,1)='1' and " + table_.keyIs(),
               table_.valuesOf(key))
        .toInt();
}

// The whole Status is reset, not just its first digit.
void Records::supersede(const PersonKey& key) {
    cn_.Execute(
        "update " + table_.name() + " set Status='0000000000' where left(Status,1)='1' and " + table_.keyIs(),
        table_.valuesOf(key));
}

// The row has to exist, or the person is left without a current one. The other order of the two
// steps would take the mark from the new row as well.
void Records::makeCurrent(const PersonKey& key, int id) {
    ado::Transaction transaction(cn_, table_.category());
    supersede(key);
    cn_.Execute("update " + table_.name() + " set Status='1000000000' where " + table_.keyIs() + " and ID=?",
                table_.valuesOf(key) << id);
    transaction.commit();
}

int Records::add(const PersonKey& key, const Values& values) {
    ado::Transaction transaction(cn_, table_.category());
    const int id = greatestId(key) + 100;
    // A blank row doesn't displace a current one: it waits behind it with the state 0. This is
    // asked before supersede, after which there would be no current row to find. In a main set
    // nothing is superseded.
    const bool waits = !table_.isMain() && values.isEmpty() && currentId(key) > 0;
    if (!table_.isMain() && !waits) supersede(key);
    write(key, id, waits ? "0000000000" : "1000000000", values);
    transaction.commit();
    return id;
}

// Answers a query, not keys. Persons drop out if the main table doesn't have them, or if their
// current row in this set still awaits approval.
QString Records::withoutOpen(const QString& keyQuery) const {
    const QString person = table_.key();
    return "select " + person + " from " + table_.main().name() + " where " + person + " in (" + keyQuery +
           ") and " + person + " not in (select " + person + " from " + table_.name() +
           " where left(Status,1)='1' and " + awaitsApproval() + ")";
}

// The keys are read first: the query may ask for the marks that change here.
int Records::addForAll(const QString& keyQuery, const Values& values) {
    ado::Transaction transaction(cn_, table_.category());
    const QString set = table_.name(), main = table_.main().name(),
                  key = table_.isOfUnits() ? "B0110" : "B0110,A0100",
                  added = "M." + QString(key).replace(",", ",M.");
    // Worked out once, as everybody gets the same values. Names and bound values both follow the
    // order of the keys.
    const Values all = complete(values);
    QString names, marks;
    for (const QString& name : all.keys()) {
        names += "," + bracketed(name);
        marks += ",?";
    }
    const PersonKeys keys(cn_, withoutOpen(keyQuery));
    const auto write = [&](const PersonKeys& some) {
        const QString chosen = table_.key("M") + " in (" + some.query() + ")";
        // Before the insert, which would otherwise lose its own marks here.
        cn_.Execute("update M set Status='0000000000' from " + set + " M where left(M.Status,1)='1' and " +
                    chosen);
        // The left join keeps persons who have no row in the set yet: they get 0 + 100, one with
        // 700 as the greatest gets 800.
        cn_.Execute("insert into " + set + "(" + key + ",ID,Status" + names + ") select " + added +
                        ",isnull(max(T.ID),0)+100,'1000000000'" + marks + " from " + main + " M left join " +
                        set + " T on " + table_.same("T", "M") + " where " + chosen + " group by " + added,
                    all.values());
    };
    {
        const ado::Turn::Part rows(0, 0.9);
        keys.inPortions(write);
    }
    // Counts the persons who got a row, which may be fewer than the query names.
    const int count = keys.count();
    ado::asPart(0.9, 1, [&] { transaction.commit(); });
    return count;
}

// A copy stands 500 behind its row, or behind all rows of its person when that number is taken. It belongs to
// no wage business, as every row that somebody makes by hand.
int Records::copyForAll(const QString& keyQuery, const QString& rows) {
    ado::Transaction transaction(cn_, table_.category());
    int count = 0;
    {
        const ado::Turn::Part copies(0, 0.9);
        PersonKeys(cn_, keyQuery).inPortions([&](const PersonKeys& some) {
            count += copyForSome(some, rows);
        });
    }
    ado::asPart(0.9, 1, [&] { transaction.commit(); });
    return count;
}

// The order matters: the copies are taken while their rows are still current and so keep the
// leading 1, then the rows lose theirs, and then the copies come in. "chosen" is used twice and
// finds the same rows, because the set doesn't change in between.
int Records::copyForSome(const PersonKeys& keys, const QString& rows) {
    const WorkTable copies(cn_, "Copies");
    const QString set = table_.name(), same = table_.same("T", "C"),
                  chosen = " where left(Status,1)='1' and " + table_.key() + " in (" + keys.query() +
                           ") and not " + awaitsApproval() + (rows.isEmpty() ? "" : " and (" + rows + ")");
    cn_.Execute("select * into " + copies + " from " + set + chosen);
    cn_.Execute("update " + copies + " set ID=ID+500,Status2=null");
    // The copy of 300 would be 800. If that is taken and 1200 is the greatest, it becomes 2000,
    // which lies behind all of them.
    cn_.Execute("update C set ID=C.ID+(select max(T.ID) from " + set + " T where " + same + ") from " +
                copies + " C where exists (select 1 from " + set + " T where " + same + " and T.ID=C.ID)");
    // The other digits of Status stay: 1010000000 becomes 0010000000.
    cn_.Execute("update " + set + " set Status='0'+substring(Status,2,9)" + chosen);
    copyRows(cn_, copies, set);
    return cn_.value("select count(*) from " + copies).toInt();
}

// Without room before "id" the rows from it on move up, and "id" with them.
int Records::freeIdBefore(const PersonKey& key, int& id) {
    // In the main set of persons the IDs run through the whole table, as addPerson gives them, so
    // neighbours are sought among everybody.
    const bool persons = table_.isMain() && !table_.isOfUnits();
    const QString rows = persons ? "1=1" : table_.keyIs();
    const QVariantList values = persons ? QVariantList{} : table_.valuesOf(key);
    const int before = cn_.value("select max(ID) from " + table_.name() + " where " + rows + " and ID<?",
                                 values + QVariantList{id})
                           .toInt();
    if (id - before < 2) {
        // The greatest first, so that no two rows of a person ever share an ID.
        if (persons) {
            const ado::Turn::Part renumbering(0, 1, ado::Turn::Part::OneStatement);
            cn_.Execute("update " + table_.name() + " set ID=ID+100 where ID>=?", {id});
        } else {
            // With 300 and 400, first 400 becomes 500, and 300 then finds 400 free.
            for (const ado::Row row : cn_.Execute(
                     "select ID from " + table_.name() + " where " + rows + " and ID>=? order by ID desc",
                     values + QVariantList{id}))
                cn_.Execute("update " + table_.name() + " set ID=ID+100 where " + rows + " and ID=?",
                            values + QVariantList{row.integer(0)});
        }
        id += 100;
    }
    return before + (id - before) / 2;
}

// The new row isn't current, since another one follows it.
int Records::insertBefore(const PersonKey& key, int id, const Values& values) {
    ado::Transaction transaction(cn_, table_.category());
    const int fresh = freeIdBefore(key, id);
    write(key, fresh, "0000000000", values);
    transaction.commit();
    return fresh;
}

int Records::moveBefore(const PersonKey& key, int id, int before) {
    ado::Transaction transaction(cn_, table_.category());
    int place = before;
    const int fresh = freeIdBefore(key, place);
    // To move 500 before 300 when 299 is taken, the rows from 300 on go up first: "place" is then
    // 400, the row itself stands at 600, and it gets 349. A row in front of "before" keeps its ID
    // until then. Its state doesn't change.
    const int now = id >= before ? id + place - before : id;  // it may have moved up itself
    cn_.Execute("update " + table_.name() + " set ID=? where " + table_.keyIs() + " and ID=?",
                QVariantList{fresh} + table_.valuesOf(key) + QVariantList{now});
    transaction.commit();
    return fresh;
}

// Without values there would be no valid statement. The values are written as given: unlike write,
// this adds no totals.
void Records::update(const PersonKey& key, int id, const Values& values) {
    if (values.isEmpty()) return;
    QStringList sets;
    QVariantList bound;
    for (auto value = values.begin(); value != values.end(); ++value) {
        sets << bracketed(value.key()) + "=?";
        bound << value.value();
    }
    // The new values are bound first, as their marks stand before those of the condition.
    cn_.Execute("update " + table_.name() + " set " + sets.join(',') + " where " + rowCondition(),
                bound + rowValues(key, id));
}

ado::Recordset Records::read(const PersonKey& key, int id) const {
    return cn_.Execute("select * from " + table_.name() + " where " + rowCondition(), rowValues(key, id));
}

ado::Recordset Records::readAll(const PersonKey& key) const {
    return cn_.Execute("select * from " + table_.name() + " where " + table_.keyIs() + " order by ID",
                       table_.valuesOf(key));
}

// If the current row goes, the greatest that is left takes its place: of 100, 200 and 300,
// deleting 300 makes 200 current, while deleting 100 changes no mark. Main sets are left as they
// are.
void Records::remove(const PersonKey& key, int id) {
    ado::Transaction transaction(cn_, table_.category());
    cn_.Execute("delete from " + table_.name() + " where " + rowCondition(), rowValues(key, id));
    if (!table_.isMain()) {
        if (const int last = greatestId(key); last > 0 && currentId(key) == 0) makeCurrent(key, last);
    }
    transaction.commit();
}

// As people call it, if it still is somewhere.
static QString nameOf(ado::Connection& cn, const QString& code) {
    // A code without a present holder finds no description, and then stands for itself in the
    // message.
    const QString name =
        cn.value("select description from sr_department where code=?", {Records::presentPlace(cn, code)})
            .toString();
    return name.isEmpty() ? code : name;
}

// Empty codes pass. The first one that is gone throws, in the order unit, department, post.
void Records::requirePlace(ado::Connection& cn, const Place& place) {
    for (const auto& [kind, code] :
         {std::pair("单位", place.unit), std::pair("部门", place.department), std::pair("岗位", place.post)})
        if (!code.isEmpty() && !hasPlace(cn, code))
            throw PlaceGone(QString("%1“%2”已被其他用户撤消或更改编码，没有保存。请重新选择%1。")
                                .arg(kind, nameOf(cn, code))
                                .toStdString());
}

// Packages and copies know none.
bool Records::hasPlace(ado::Connection& cn, const QString& code) {
    // Without the table of places each code counts as present.
    return !hasTable(cn, "sr_department") ||
           cn.value("select code from sr_department where code=?", {code}).isValid();
}

// Follows one step from a former code to its holder, who has to be present himself; otherwise the
// answer is empty.
QString Records::presentPlace(ado::Connection& cn, const QString& code) {
    if (hasPlace(cn, code)) return code;
    const QString now = cn.value("select Holder from GZ_FormerCode where Code=?", {code}).toString();
    return !now.isEmpty() && hasPlace(cn, now) ? now : QString();
}

// A unit follows its code. A person whose unit is gone is sought by his own code, and found only
// if exactly one row has it; with none or several the key comes back as it was.
PersonKey Records::present(const PersonKey& key) const {
    if (key.isEmpty()) return key;
    if (key.person.isEmpty()) {
        const QString now = presentPlace(cn_, key.unit);
        return now.isEmpty() ? key : PersonKey{now, {}};
    }
    if (hasPlace(cn_, key.unit)) return key;
    const ado::Recordset found =
        cn_.Execute("select B0110 from " + table_.main().name() + " where A0100=?", {key.person});
    return found.RecordCount() == 1 ? PersonKey{found.text("B0110"), key.person} : key;
}

PersonKey Records::nextPerson(const QString& unit, ado::Connection* numbers) {
    ado::Connection& given = numbers ? *numbers : cn_;
    // The transaction belongs to the connection that gives the numbers, which may be another than
    // that of the set.
    ado::Transaction transaction(given, table_.category());
    // Counted on before it is read: no other program gets the same, whatever its category.
    given.Execute("update Sr_PNO set PNumber=case when PNumber>0 then PNumber else 1 end+1");
    // PNumber is the next free number: 5 becomes 6, and this person gets 5. An empty table gives 0
    // here; then a row with 2 is made and the person gets 1.
    qint64 next = given.value("select PNumber from Sr_PNO").toLongLong();
    if (next == 0) {
        next = 2;
        given.Execute("insert into Sr_PNO(PNumber) values(?)", {next});
    }
    transaction.commit();
    // Zeros fill the unit up to 20 places and the number up to 10, so unit 1001 and number 5 give
    // a code of 30 that ends in 0000000005.
    return {unit, unit.rightJustified(20, '0') + QString::number(next - 1).rightJustified(10, '0')};
}

void Records::addPerson(const PersonKey& key, const Values& values, ado::Connection* numbers) {
    ado::Transaction transaction(cn_, table_.category());  // no other program revokes the place
    // Checked before the first write, so that a place that is gone leaves nothing behind.
    requirePlace(numbers ? *numbers : cn_,
                 {key.unit, values["E0122"].toString(), values["M9021"].toString()});
    // The greatest ID of the whole table counts, not the person's own, which greatestId would ask
    // for.
    const int id = cn_.value("select max(ID) from " + table_.name()).toInt() + 100;
    write(key, id, "1000000000", values);
    transaction.commit();
}

void Records::removePerson(const PersonKey& key) {
    ado::Transaction transaction(cn_, table_.category());
    // The sets go together with the main row in one transaction, so that no rows stay without
    // their person.
    for (const QString& table : tablesOfCategory(cn_, table_.category()))
        cn_.Execute("delete from " + table + " where B0110=? and A0100=?", {key.unit, key.person});
    KeptRows::remove(cn_, quoted(key.person));
    transaction.commit();
}

// Stops at the first table that has a row. The main table doesn't count, however its name is
// capitalised.
bool Records::hasOtherRows(const PersonKey& key) const {
    return std::ranges::any_of(tablesOfCategory(cn_, table_.category()), [&](const QString& table) {
        return table.compare(table_.main().name(), Qt::CaseInsensitive) != 0 &&
               cn_.Execute("select top 1 1 from " + table + " where B0110=? and A0100=?",
                           {key.unit, key.person})
                       .RecordCount() > 0;
    });
}

}  // namespace common
