#include "common/Placement.h"

#include <algorithm>

#include "common/CurrentRows.h"
#include "common/PersonKeys.h"
#include "common/Tables.h"

namespace common {

namespace {

constexpr auto former = "0000000000";

// A row of one person (unit).
struct Line {
    int id = 0;
    QDateTime date = {};
    int order = -1;  // among those that come; -1: it doesn't
    int before = 0;  // ID on its arrival, or here
    bool isNew = false;
};
using Lines = QVector<Line>;

// The others keep their places.
void sortDays(Lines& lines) {
    QMap<QDateTime, QVector<int>> days;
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
    if (line.id <= before || (!isLast && line.id >= next->id))
        line.id = isLast ? (before / 100 + 1) * 100 : before + (next->id - before) / 2;
    lines.insert(next, line);
}

}  // namespace

int addInPlace(ado::Connection& cn, const QString& own, const QString& rows, const QString& date,
               SameDay sameDay) {
    const bool isOfPersons = hasColumn(cn, own, "A0100");
    const QString key = isOfPersons ? "B0110+A0100" : "B0110", person = isOfPersons ? "A0100" : "''",
                  columns = "select B0110," + person + " A0100,ID," + (date.isEmpty() ? "null" : date);
    // Who gets new rows, or has some of one day in another order.
    const PersonKeys touched(cn, "select " + key + " from " + rows + " where OwnID is null union select " +
                                     key + " from " + rows + " where OwnID is not null group by " + key +
                                     (date.isEmpty() ? QString() : "," + date) +
                                     " having count(*)>1 and min(abs(OwnID)-ID)<>max(abs(OwnID)-ID)");
    const QString theirs = " where " + key + " in (" + touched.query() + ") order by ID";

    QMap<QPair<QString, QString>, Lines> here, fresh;
    for (const ado::Row row : cn.Execute(columns + " from " + own + theirs))
        here[{row.text(0), row.text(1)}]
            << Line{int(row.integer(2)), row.date(3), -1, int(row.integer(2)), false};
    for (const ado::Row row : cn.Execute(columns + ",abs(OwnID) from " + rows + theirs)) {
        const auto lines = here.find({row.text(0), row.text(1)});
        if (lines == here.end()) continue;
        const int id = int(row.integer(2));
        if (row.isNull(4)) {
            fresh[lines.key()] << Line{id, row.date(3), id, id, true};
            continue;
        }
        const auto known = std::ranges::find(*lines, int(row.integer(4)), &Line::before);
        if (known != lines->end()) known->order = id;
    }

    std::vector<QVariantList> moved, placed;
    QVector<PersonKey> changed;
    for (auto&& [who, lines] : here.asKeyValueRange()) {
        sortDays(lines);
        for (const Line& line : fresh.value(who)) insert(line, lines, sameDay);
        const bool isFull = std::ranges::adjacent_find(lines, [](const Line& one, const Line& next) {
                                return one.id >= next.id;
                            }) != lines.end();
        bool isChanged = false;
        for (int i = 0; i < lines.size(); ++i) {
            Line& line = lines[i];
            if (isFull) line.id = (i + 1) * 100;
            if (!line.isNew && line.id == line.before) continue;
            (line.isNew ? placed : moved).push_back({line.id, who.first, who.second, line.before});
            isChanged = true;
        }
        if (isChanged) changed << PersonKey{who.first, who.second};
    }

    // Two rows of a person never share an ID.
    cn.WriteRows("update " + own + " set ID=-? where B0110=? and " + person + "=? and ID=?", moved);
    if (!moved.empty()) cn.Execute("update " + own + " set ID=-ID where ID<0");
    cn.Execute("delete from " + rows + " where OwnID is not null");
    // A work table has no index to find its rows one by one.
    const WorkTable numbers(cn, "Numbers");
    cn.Execute("create table " + numbers +
               "(ID int,B0110 varchar(20),A0100 varchar(30),Former int,primary key(B0110,A0100,Former))");
    cn.WriteRows("insert into " + numbers + " values(?,?,?,?)", placed);
    cn.Execute("update s set OwnID=n.ID from " + rows + " s inner join " + numbers + " n on n.B0110=s.B0110" +
               (isOfPersons ? " and n.A0100=s.A0100" : "") + " and n.Former=s.ID");
    cn.Execute("update " + rows + " set ID=OwnID,Status=? where OwnID is not null", {former});
    const int added = cn.value("select count(*) from " + rows).toInt();
    copyRows(cn, rows, own);
    cn.Execute("update " + own + " set Status=? where left(Status,1)='1' and " + key + " in (" +
                   PersonKeys(cn, changed).query() + ")",
               {former});
    repairCurrentRows(cn, own, touched.query());
    return added;
}

}  // namespace common
