/*
 * Keeps the chosen persons as rows of a work table, where their new places are changed without
 * touching the main set. add copies persons from the main set, place and remove change or drop the
 * rows, and read turns rows back into moves. A0100 holds "unit.person" and Joined the unit and
 * person run together, both from before the move, so a row is found again wherever it is to go.
 */
#include "transfer/Chosen.h"

#include "ado/Steps.h"
#include "ado/Turn.h"
#include "common/PersonKeys.h"
#include "common/Tables.h"

namespace transfer {

Chosen::Chosen(ado::Connection& cn) : cn_(cn), table_(cn, "Chosen") {
    // The primary key on A0100 keeps a person from standing here twice; add leaves out beforehand
    // who is already there.
    cn.Execute("create table " + table_ +
               "(B0110 varchar(20),E0122 varchar(20),M9021 varchar(20),A0100 varchar(60),A0101 varchar(50),"
               "A0107 varchar(2),ID int,Former varchar(20),Joined varchar(50),primary key(A0100))");
}

int Chosen::add(const QString& category, const QString& condition, const Place& place) {
    const QString main = common::SetTable("A001", category).name();
    // A main set may lack these columns; an empty text then takes the place of the column, and
    // null is read as empty too.
    const auto column = [&](const char* name) {
        return common::hasColumn(cn_, main, name) ? "isnull(" + QString(name) + ",'')" : QString("''");
    };
    // The innermost code that is filled: the post, else the department, else the unit.
    const QString department = column("E0122"), post = column("M9021"),
                  former = "case when " + post + "<>'' then " + post + " when " + department + "<>'' then " +
                           department + " else B0110 end";
    const bool isPlaced = !place.unit.isEmpty();
    QVariantList values;
    if (isPlaced) values << place.unit << place.department << place.post;
    // Added to each person's own ID, so later choices come after earlier ones: with 7 as the
    // highest, ID 3 becomes 10. An empty table gives null, thus 0. It must come last, as its
    // placeholder follows those of the place.
    values << cn_.value("select max(ID) from " + table_).toInt();
    const common::PersonKeys persons = ado::asPart(0, 0.2, [&] {
        return common::PersonKeys(cn_, "select B0110+A0100 from " + main + " where " + others() + " and " +
                                           former + "<>" + common::quoted(place.innermost()) + " and (" +
                                           condition + ")");
    });
    const ado::Turn::Part rows(0.2, 1);
    // One transaction around the portions: if one fails or is stopped, none of the persons stay.
    ado::Transaction all(cn_, ado::Connection::WorkTables);
    persons.inPortions([&](const common::PersonKeys& some) {
        cn_.Execute("insert into " + table_ +
                        "(B0110,E0122,M9021,A0100,A0101,A0107,ID,Former,Joined) select " +
                        (isPlaced ? "?,?,?" : "B0110," + department + "," + post) +
                        ",B0110+'.'+A0100,A0101,A0107,isnull(ID,0)+?," + former + ",B0110+A0100 from " +
                        main + " where " + some.condition(),
                    values);
    });
    all.commit();
    return persons.count();
}

common::PersonKey Chosen::Person::key() const {
    return {move.DesB0110, move.person.unit + "." + move.person.person};
}

void Chosen::place(const QVector<common::PersonKey>& persons, const Place& place) {
    const common::PersonKeys keys(cn_, persons);
    // Joined still names the old place, so the same keys fit after repeated moves.
    cn_.Execute("update " + table_ + " set B0110=?,E0122=?,M9021=? where Joined in (" + keys.query() + ")",
                {place.unit, place.department, place.post});
}

void Chosen::remove(const QVector<common::PersonKey>& persons) {
    const common::PersonKeys keys(cn_, persons);
    const ado::Turn::Part removal(0.5, 1, ado::Turn::Part::OneStatement);
    cn_.Execute("delete from " + table_ + " where Joined in (" + keys.query() + ")");
}

void Chosen::clear() {
    cn_.Execute("delete from " + table_);
}

int Chosen::count() const {
    return cn_.value("select count(*) from " + table_).toInt();
}

QVector<Chosen::Person> Chosen::persons() const {
    return read("select * from " + table_ + " order by ID,A0100");
}

Chosen::Person Chosen::last() const {
    // An empty table gives a default Person, not a failure.
    return read("select top 1 * from " + table_ + " order by ID desc,A0100 desc").value(0);
}

QVector<Chosen::Person> Chosen::read(const QString& query) const {
    QVector<Person> out;
    const ado::Recordset rows = cn_.Execute(query);
    ado::Steps steps(rows.RecordCount());
    for (const ado::Row row : rows) {
        steps.next();
        const QString key = row.text("A0100");
        // Divided at the first point: "01.0007" gives unit 01 and person 0007. The unit comes from
        // here because B0110 may already be the new one.
        out << Person{{{key.section('.', 0, 0), key.section('.', 1)},
                       row.text("B0110"),
                       row.text("E0122"),
                       row.text("M9021")},
                      row.text("A0101"),
                      row.text("Former")};
    }
    return out;
}

}  // namespace transfer
