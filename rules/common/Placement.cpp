/*
 * Works out where coming rows go among the own rows of the same person, first in memory and then
 * in the database. place reads both sides as Lines, puts known rows into their new order, inserts
 * the new ones and numbers them. New rows get their ID and state in their work table at once;
 * changes of own rows wait in moved_. add applies these to the set before it copies the new rows,
 * so a person who is placed a second time has to go through forget first.
 */
#include "common/Placement.h"

#include <algorithm>
#include <limits>

#include "ado/Turn.h"
#include "common/CurrentRows.h"
#include "common/PersonKeys.h"
#include "common/Tables.h"

namespace common {

namespace {

constexpr auto current = "1000000000", former = "0000000000";

constexpr qint64 noDate = std::numeric_limits<qint64>::min();  // before all others
qint64 dateOf(const ado::Row& row, int column) {
    const QDateTime date = row.date(column);
    return date.isValid() ? date.toMSecsSinceEpoch() : noDate;
}

// A row of one person (unit).
struct Line {
    int id = 0;
    qint64 date = noDate;
    int order = -1;  // among those that come; -1: it doesn't
    int before = 0;  // ID on its arrival, or here
    bool isNew = false, isCurrent = false;
};
using Lines = QVector<Line>;

// The others keep their places.
void sortDays(Lines& lines) {
    // Rows of one day that also came exchange their contents among the places they hold, while the
    // IDs stay with the places. If 100, 200 and 300 share a day and have the orders 7, -1 and 5,
    // the row of 300 gets ID 100, that of 100 gets 300, and 200 stays. "before" travels with the
    // row, which later shows that it moved.
    QMap<qint64, QVector<int>> days;
    for (int i = 0; i < lines.size(); ++i)
        if (lines[i].order >= 0) days[lines[i].date] << i;
    for (const QVector<int>& places : std::as_const(days)) {
        Lines sorted;
        for (const int i : places) sorted << lines[i];
        std::ranges::sort(sorted, {}, &Line::order);
        for (int i = 0; i < places.size(); ++i) {
            sorted[i].id = lines[places[i]].id;
            lines[places[i]] = sorted[i];
        }
    }
}

// The search starts behind the last row of the day that came earlier, and ends at the first later
// date. Within that it stops at a row that came later or, with SameDay::Before, at one that didn't
// come along. Without such a stop the new row goes behind the whole day.
Lines::iterator placeOf(const Line& line, Lines& lines, SameDay sameDay) {
    const auto later = std::ranges::find_if(lines, [&](const Line& each) { return each.date > line.date; });
    auto begin = lines.begin();
    for (auto each = begin; each != later; ++each)
        if (each->date == line.date && each->order >= 0 && each->order < line.order) begin = each + 1;
    return std::find_if(begin, later, [&](const Line& each) {
        return each.date == line.date &&
               (each.order > line.order || (each.order < 0 && sameDay == SameDay::Before));
    });
}

// Keeps its ID where that fits.
void insert(Line line, Lines& lines, SameDay sameDay) {
    const auto next = placeOf(line, lines, sameDay);
    const int before = next == lines.begin() ? 0 : (next - 1)->id;
    const bool isLast = next == lines.end();
    // An ID that fits between its neighbours stays. At the end the next full hundred is taken, so
    // 250 is followed by 300; between 100 and 200 it is 150. Between 100 and 101 the half is 100
    // again, a double that place notices afterwards.
    if (line.id <= before || (!isLast && line.id >= next->id))
        line.id = isLast ? (before / 100 + 1) * 100 : before + (next->id - before) / 2;
    lines.insert(next, line);
}

}  // namespace

Placement::Placement(ado::Connection& cn, const SetTable& own, const QString& date, SameDay sameDay)
    : cn_(cn),
      table_(own),
      own_(own.name()),
      key_(own.key()),
      date_(date),
      person_(own.isOfUnits() ? "''" : "A0100"),
      sameDay_(sameDay),
      moved_(cn, "Moved") {
    // Former is the ID that a row has in the set now, ID the one it gets. A Status of null means
    // that the state stays.
    cn.Execute("create table " + moved_ +
               "(B0110 varchar(20),A0100 varchar(30),Former int,ID int,Status varchar(10))");
}

void Placement::forget(const QString& persons) {
    cn_.Execute("delete from " + moved_ + " where B0110+A0100 in (" + persons + ")");
}

void Placement::place(const QString& rows) {
    const QString columns = "select B0110," + person_ + " A0100,ID," + (date_.isEmpty() ? "null" : date_);
    // Who has rows here and gets new ones, or has some of one day in another order.
    const PersonKeys touched(
        cn_, "select " + key_ + " from " + rows + " s where OwnID is null and exists(select * from " + own_ +
                 " t where " + table_.same("t", "s") + ") union select " + key_ + " from " + rows +
                 " where OwnID is not null group by " + key_ + (date_.isEmpty() ? QString() : "," + date_) +
                 " having count(*)>1 and min(abs(OwnID)-ID)<>max(abs(OwnID)-ID)");
    const QString theirs = " where " + key_ + " in (" + touched.query() + ") order by ID";

    // Studies that go on have no date yet, a corrected wage an earlier one: both stay behind the row before.
    const auto dateBehind = [](const ado::Row& row, const Lines& lines) {
        // The dates 2020, none, 2019, 2021 become 2020, 2020, 2020, 2021, so dates don't fall in
        // the order of the IDs.
        return std::max(dateOf(row, 3), lines.isEmpty() ? noDate : lines.last().date);
    };
    QMap<QPair<QString, QString>, Lines> here, coming;
    for (const ado::Row row : cn_.Execute(columns + ",left(Status,1) from " + own_ + theirs)) {
        const int id = int(row.integer(2));
        Lines& lines = here[{row.text(0), row.text(1)}];
        lines << Line{id, dateBehind(row, lines), -1, id, false, row.text(4) == "1"};
    }
    for (const ado::Row row : cn_.Execute(columns + ",abs(OwnID) from " + rows + theirs)) {
        const int id = int(row.integer(2));
        Lines &lines = coming[{row.text(0), row.text(1)}], &own = here[{row.text(0), row.text(1)}];
        lines << Line{id, dateBehind(row, lines), id, id, row.isNull(4)};
        // The partner is found by the ID it has in the set. It takes over the order and date of
        // the coming row, so that sortDays and placeOf can compare known and new rows.
        const auto known = std::ranges::find(own, int(row.integer(4)), &Line::before);
        if (row.isNull(4) || known == own.end()) continue;
        known->order = id;
        known->date = lines.last().date;
    }

    std::vector<QVariantList> moved, placed;
    for (auto&& [who, lines] : here.asKeyValueRange()) {
        Lines& fresh = coming[who];
        // Nothing tells their place but that they are the latest there.
        if (!lines.isEmpty() &&
            std::ranges::all_of(fresh, [](const Line& line) { return line.isNew && line.date == noDate; }))
            for (Line& line : fresh) line.date = lines.last().date;
        // Known rows go only now, because the test above has to see them: a single one is enough
        // to tell a place. What they had to say is already in "lines".
        fresh.removeIf([](const Line& line) { return !line.isNew; });
        sortDays(lines);
        for (const Line& line : std::as_const(fresh)) insert(line, lines, sameDay_);
        // IDs that don't rise mean that a gap was too small. Then the person's rows are numbered
        // anew: 100, 200, 300.
        const bool isFull = std::ranges::adjacent_find(lines, [](const Line& one, const Line& next) {
                                return one.id >= next.id;
                            }) != lines.end();
        if (isFull)
            for (int i = 0; i < lines.size(); ++i) lines[i].id = (i + 1) * 100;
        // Without a new row or another ID nothing is written for this person.
        if (std::ranges::none_of(lines,
                                 [](const Line& each) { return each.isNew || each.id != each.before; }))
            continue;
        // The last row is the current one. An own row gets a state only if its mark has to change,
        // and is left out if its ID stays as well.
        for (const Line& line : std::as_const(lines)) {
            const bool isLast = &line == &lines.constLast();
            const QVariant state =
                line.isNew || line.isCurrent != isLast ? QVariant(isLast ? current : former) : QVariant();
            if (line.isNew || line.id != line.before || state.isValid())
                (line.isNew ? placed : moved).push_back({who.first, who.second, line.before, line.id, state});
        }
    }
    cn_.WriteRows("insert into " + moved_ + " values(?,?,?,?,?)", moved);

    // A work table has no index to find its rows one by one.
    const WorkTable places(cn_, "Places");
    cn_.Execute("create table " + places +
                "(B0110 varchar(20),A0100 varchar(30),Former int,ID int,Status varchar(10),"
                "primary key(B0110,A0100,Former))");
    cn_.WriteRows("insert into " + places + " values(?,?,?,?,?)", placed);
    // Former is the ID on arrival here, which still identifies the row until this statement
    // replaces it.
    cn_.Execute("update s set ID=p.ID,Status=p.Status from " + rows + " s inner join " + places + " p on " +
                table_.same("p", "s") + " and p.Former=s.ID where s.OwnID is null");
    // The others have no rows here.
    repairCurrentRows(cn_, rows,
                      "select " + key_ + " from " + rows + " where OwnID is null and " + key_ + " not in (" +
                          touched.query() + ")");
}

// The own current rows are noted with their ID twice, so that add takes their mark and leaves
// their number. The coming rows keep the IDs they have, which therefore must lie behind the own
// ones already.
void Placement::append(const QString& rows) {
    repairCurrentRows(cn_, rows);
    cn_.Execute("insert into " + moved_ + " select B0110," + person_ + ",ID,ID," + quoted(former) + " from " +
                own_ + " where left(Status,1)='1' and " + key_ + " in (select " + key_ + " from " + rows +
                ")");
}

int Placement::add(const QString& rows) {
    const QString own = " from " + own_ + " t inner join " + moved_ + " m on " + table_.same("m", "t");
    if (cn_.value("select top 1 ID from " + moved_).isValid()) {
        const ado::Turn::Part making(0, 0.5, ado::Turn::Part::OneStatement);
        // States come first: they find their row by its former ID, which the next statements
        // change.
        cn_.Execute("update t set Status=m.Status" + own + " and m.Former=t.ID where m.Status is not null");
        // Two rows of a person never share an ID.
        cn_.Execute("update t set ID=-m.ID" + own + " and m.Former=t.ID where m.ID<>m.Former");
        // If 100 and 200 change places, they first become -200 and -100, and here 200 and 100.
        cn_.Execute("update t set ID=m.ID" + own + " and t.ID=-m.ID where m.ID<>m.Former");
    }
    // Known rows stay out, since the set has them already.
    ado::asPart(0.5, 1, [&] { copyRows(cn_, rows, own_, "OwnID is null"); });
    return cn_.value("select count(*) from " + rows + " where OwnID is null").toInt();
}

}  // namespace common
