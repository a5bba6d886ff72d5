#include "standards/Worksheet.h"

#include <QRegularExpression>
#include <algorithm>
#include <span>

#include "ado/Turn.h"
#include "common/Categories.h"
#include "common/Tables.h"
#include "standards/Entry.h"
#include "standards/Grades.h"
#include "standards/StaffKinds.h"

namespace standards {

namespace {

// Tables of this connection alone: no other program waits for them.
constexpr const char* sheet = "#Worksheet";
constexpr int longestValue = 1000;  // it is repeated wherever it is used
QString tableFor(const NamedStandard& standard) {
    return "#Standard" + QString::number(standard.id);
}

const char* declared(Type type) {
    return type == Type::Number ? "numeric(18,4)" : type == Type::Date ? "datetime" : "varchar(250)";
}

void addOnce(std::vector<NamedStandard>& list, const NamedStandard& standard) {
    if (std::ranges::none_of(list, [&](const NamedStandard& each) { return each.id == standard.id; }))
        list.push_back(standard);
}

}  // namespace

Worksheet::Worksheet(ado::Connection& cn, const QString& category, const QString& kept, bool finds)
    : cn_(cn), category_(category), kept_(kept), finds_(finds) {
    if (kept.isEmpty() || finds) return;
    for (const ado::Row row : cn.Execute("select distinct Field from " + kept)) keptFields_ << row.text(0);
}

QString Worksheet::newColumn(const char* type) {
    const QString name = "v" + QString::number(columns_.size());
    columns_ << name + " " + type;
    return name;
}

Worksheet::Record& Worksheet::record(const QString& set, bool former) {
    const auto found = std::ranges::find_if(
        records_, [&](const Record& each) { return each.set == set && each.former == former; });
    if (found != records_.end()) return *found;
    if (former) record(set, false);  // it is found from the current row
    if (former && !postDate(set).isEmpty())
        for (const char* paid : {"A055", "A058"}) record(paid, false);
    records_.push_back({set, former, newColumn("int")});
    return records_.back();
}

QString Worksheet::read(const QString& set, bool former, const QString& field, Type type) {
    Record& from = record(set, former);
    if (!former && from.writes.contains(field)) return from.writes[field];
    for (const Read& known : from.reads)
        if (known.field == field) return known.column;
    from.reads.push_back({field, newColumn(declared(type)), type});
    return from.reads.back().column;
}

QString Worksheet::wageEnd() {
    record("A058", false);
    if (wageEnd_.isEmpty()) wageEnd_ = newColumn("int");
    return wageEnd_;
}

QString Worksheet::compute(const Line& line) {
    static const QRegularExpression anyColumn("\\bv\\d+\\b");
    const QString& sql = line.value.sql;
    bool isSameForAll = sql.size() < longestValue && !sql.contains("select ");
    int below = 0;
    for (const auto& used : anyColumn.globalMatch(sql)) {
        isSameForAll = false;
        const auto level = levels_.find(used.captured());
        if (level != levels_.end()) below = std::max(below, level->second);
        // What is a column already isn't computed again.
        if (used.capturedLength() == sql.size()) {
            lines_.push_back({sql, line, 0});
            return sql;
        }
    }
    if (isSameForAll) {
        lines_.push_back({"cast(" + sql + " as " + declared(line.value.type) + ")", line, 0});
        return lines_.back().name;
    }
    lines_.push_back({newColumn(declared(line.value.type)), line, below + 1});
    levels_[lines_.back().name] = below + 1;
    return lines_.back().name;
}

// The line that was just computed. Where a value may stay it needs a column of its own: it stays in this
// field alone.
void Worksheet::write(const QString& set, const QString& field) {
    Column& line = lines_.back();
    if (line.level == 0 && mayStay(set + "." + field)) {
        const auto level = levels_.find(line.name);
        line.level = level == levels_.end() ? 1 : level->second + 1;
        line.name = newColumn(declared(line.line.value.type));
        levels_[line.name] = line.level;
    }
    line.set = set;
    line.field = field;
    record(set, false).writes[field] = line.name;
}

QStringList Worksheet::results() const {
    QStringList out;
    for (const Record& each : records_)
        for (const QString& field : each.writes.keys()) out << each.set + "." + field;
    return out;
}

QString Worksheet::standard(const NamedStandard& standard) {
    addOnce(standards_, standard);
    return tableFor(standard);
}

QString Worksheet::moves(const NamedStandard& standard) {
    addOnce(standards_, standard);
    addOnce(graded_, standard);
    return movesFor(standard);
}

QString Worksheet::movesFor(const NamedStandard& standard) const {
    return "#Moves" + category_ + "_" + QString::number(standard.id);
}

void Worksheet::run(const QString& persons) {
    auto steps = computation(persons);
    steps.emplace_back([this] { requireValues(); });
    for (const Record& each : records_)
        if (!each.writes.isEmpty()) steps.emplace_back([this, &each] { store(each); });
    ado::Transaction all(cn_, category_);
    work(steps);
    all.commit();
}

void Worksheet::foresee(const QString& persons, const QString& field, const QString& wage,
                        const QString& into) {
    areRowsNew_ = false;
    auto steps = computation(persons);
    steps.emplace_back([&] {
        const auto column = [&](const QString& name) {
            return record(name.section('.', 0, 0), false).writes.value(name.section('.', 1));
        };
        cn_.Execute("insert into " + into + "(B0110A0100,Value) select person," + column(field) + " from " +
                    QString(sheet) + " where " + column(field) + " is not null and " + column(wage) +
                    " is not null");
    });
    work(steps);
}

void Worksheet::work(const std::vector<std::function<void()>>& steps) {
    ado::Transaction all(cn_, ado::Connection::WorkTables);
    for (size_t i = 0; i < steps.size(); ++i) {
        steps[i]();
        ado::Turn::Part::advance(double(i + 1) / double(steps.size()));
    }
    cn_.Execute("drop table " + QString(sheet));
    for (const NamedStandard& each : standards_) cn_.Execute("drop table " + tableFor(each));
    all.commit();
}

std::vector<std::function<void()>> Worksheet::computation(const QString& persons) {
    std::vector<std::function<void()>> out;
    for (const NamedStandard& each : standards_) out.emplace_back([this, &each] { makeStandard(each); });
    for (const NamedStandard& each : graded_) out.emplace_back([this, &each] { makeMoves(each); });
    out.emplace_back([this, persons] { makeRows(persons); });
    int levels = 0;
    for (const Column& each : lines_) levels = std::max(levels, each.level);
    for (int level = 1; level <= levels; ++level) out.emplace_back([this, level] { compute(level); });
    return out;
}

// One row for each amount, also where the table has a column for each step. 0 stands for a step that isn't
// there.
void Worksheet::makeStandard(const NamedStandard& standard) {
    const QString name = tableFor(standard);
    QStringList names, keys;
    for (const QString& key : standard.keys) {
        names << "k" + QString::number(names.size() + 1);
        keys << common::bracketed(key);
    }
    cn_.Execute("create table " + name + "(" + names.join(" varchar(20),") +
                " varchar(20),amount numeric(18,4),primary key(" + names.join(',') + "))");
    QStringList rows;
    const auto add = [&](const QString& amount) {
        rows << "select " + keys.join(',') + "," + amount + " from " + common::bracketed(standard.table) +
                    " where isnull(" + amount + ",0)<>0";
    };
    if (standard.steps.isEmpty()) add(common::bracketed(standard.amount));
    for (const QString& step : standard.steps) {
        keys.last() = common::quoted(step.right(2));
        add(common::bracketed(step));
    }
    cn_.Execute("insert into " + name + " " + rows.join(" union all "));
}

// There are some thousand moves and seldom new wages: so they stay for the next run, as long as they still
// are those of the standard. Who moves to his own grade has the wage that they were worked out from.
void Worksheet::makeMoves(const NamedStandard& standard) {
    const auto wagesOf = [&](const QString& query) {
        Grades::Wages out;
        for (const ado::Row row : cn_.Execute(query)) out[row.text(0).toInt()].push_back(row.number(1));
        return out;
    };
    const Grades::Wages wages = wagesOf("select k1,amount from " + tableFor(standard) + " order by k1,k2");
    const QString name = movesFor(standard);
    if (cn_.Columns(name)) {
        if (wagesOf("select grade,wage from " + name + " where fresh=grade order by grade,step") == wages)
            return;
        cn_.Execute("drop table " + name);
    }
    const Grades grades(wages, category_ == "A021" ? Grades::Held : Grades::First);
    // Of the type that formulas ask with: a server finds no whole number by another one.
    const QString number = " numeric(18,4) not null,";
    cn_.Execute("create table " + name + "(grade" + number + "step" + number + "fresh" + number +
                "reached int,recounts int,wage numeric(18,4))");
    std::vector<QVariantList> rows;
    for (const auto& [grade, steps] : wages)
        for (int step = 1; step <= int(steps.size()); ++step)
            for (const auto& [fresh, _] : wages)
                if (const Grades::Move move = grades.move(grade, step, fresh); move.step)
                    rows.push_back(
                        {grade, step, fresh, move.step, int(move.recounts), steps[size_t(step) - 1]});
    cn_.WriteRows("insert into " + name + " values(?,?,?,?,?,?)", rows);
    cn_.Execute("alter table " + name + " add primary key(grade,step,fresh)");
}

// Everybody's row, read at once: the IDs of his current rows, from them those of the rows before, and then
// the fields of these. An empty text counts as no value.
void Worksheet::makeRows(const QString& persons) {
    cn_.Execute("create table " + QString(sheet) +
                "(person varchar(50),B0110 varchar(20),A0100 varchar(30)," + columns_.join(',') + ")");
    QStringList columns{"person", "B0110", "A0100"}, currents{"w.B0110+w.A0100 person", "w.B0110", "w.A0100"},
        formers{"w.*"}, fields{"w.*"}, currentColumns, formerColumns, fieldColumns;
    QString rows;
    for (const Record& record : records_) {
        // The index by unit and person ends with the greatest ID.
        const QString newest = "(select max(t.ID) from " + table(record.set) +
                               " t where t.B0110=w.B0110 and t.A0100=w.A0100 and ";
        if (record.former) {
            formerColumns << record.id;
            formers << formerRow(record.set) + " " + record.id;
        } else {
            currentColumns << record.id;
            currents << (record.set == "A001" ? "isnull(w.ID,0) " : newest + "left(t.Status,1)='1') ") +
                            record.id;
        }
        if (record.reads.empty()) continue;
        const QString row = "r" + record.id;
        rows += " left join " + table(record.set) + " " + row + " on " + isRowOf(record, row);
        for (const Read& each : record.reads) {
            fieldColumns << each.column;
            fields << (each.type == Type::Text ? "nullif(" + row + "." + each.field + ",'')"
                                               : row + "." + each.field);
        }
    }
    if (!wageEnd_.isEmpty()) {
        formerColumns << wageEnd_;
        formers << "w." + record("A058", false).id + (areRowsNew_ ? " " : "+1 ") + wageEnd_;
    }
    // With a limit each select is computed once, and not again wherever its IDs are used. In order the rows
    // of the sets lie side by side.
    const QString once = "select top 2147483647 ";
    QString from = "(" + once + currents.join(',') + " from " + table("A001") +
                   " w where w.B0110+w.A0100 in (select B0110A0100 from " + common::bracketed(persons) +
                   ") order by w.B0110+w.A0100) w";
    if (!formerColumns.isEmpty()) from = "(" + once + formers.join(',') + " from " + from + ") w";
    cn_.Execute("insert into " + QString(sheet) + "(" +
                (columns + currentColumns + formerColumns + fieldColumns).join(',') + ") select " +
                fields.join(',') + " from " + from + rows);
}

// The ID of the row before the current one; of posts and technical grades the one that the former wage pays.
// A business that brings no post may find the current row itself.
QString Worksheet::formerRow(const QString& set) {
    const QString current = "w." + record(set, false).id, isOwn = "%1.B0110=w.B0110 and %1.A0100=w.A0100";
    if (!areRowsNew_) return current;
    if (postDate(set).isEmpty())
        return "(select max(t.ID) from " + table(set) + " t where " + isOwn.arg("t") + " and t.ID<" +
               current + ")";
    return paidRow(
        set, category_, "w", "f.ID<w." + record("A058", false).id, "y.ID<w." + record("A055", false).id,
        "(t.ID<" + current + " or isnull(t.Status2,'')<>isnull((select o.Status2 from " + table("A055") +
            " o where " + isOwn.arg("o") + " and o.ID=w." + record("A055", false).id + "),''))");
}

// Which row of a set is that of a person in the worksheet "w". The main set has one for each, whatever its
// status, and with or without an ID.
QString Worksheet::isRowOf(const Record& record, const QString& row) {
    const QString isOwn = row + ".B0110=w.B0110 and " + row + ".A0100=w.A0100";
    return record.set == "A001" ? isOwn : isOwn + " and " + row + ".ID=w." + record.id;
}

void Worksheet::compute(int level) {
    std::vector<const Column*> lines;
    for (const Column& each : lines_)
        if (each.level == level) lines.push_back(&each);
    const auto fill = [&](std::span<const Column* const> some) {
        QStringList values;
        for (const Column* each : some) values << each->name + "=" + each->line.value.sql;
        cn_.Execute("update " + QString(sheet) + " set " + values.join(','));
    };
    try {
        fill(lines);
    } catch (const ado::Error&) {
        // One by one: the message says which line it was.
        for (const Column*& each : lines) try {
                fill({&each, 1});
            } catch (const ado::Error& error) {
                throw ado::Error(error.number(), each->line.title + "：" + error.text());
            }
        throw;
    }
    for (const Column* each : lines) {
        if (each->field.isEmpty() || !mayStay(each->target())) continue;
        if (finds_) addChanged(*each);
        keep(*each);
    }
}

// The worksheet "w" with the rows "t" that the results go into.
QString Worksheet::currentRow(const QString& set) {
    return QString(sheet) + " w inner join " + table(set) + " t on " + isRowOf(record(set, false), "t");
}

// A kept field takes the place of the computed value, so the lines below go on from it.
void Worksheet::keep(const Column& column) {
    cn_.Execute("update w set " + column.name + "=t." + column.field + " from " + currentRow(column.set) +
                    " inner join " + kept_ + " k on k.B0110A0100=w.person where k.Field=?",
                {column.target()});
}

void Worksheet::addChanged(const Column& column) {
    const QString now = "t." + column.field, computed = "w." + column.name;
    // Computed amounts have more decimals than stored ones.
    const QString differs = column.line.value.type == Type::Number
                                ? "abs(" + now + "-" + computed + ")>=0.005"
                                : now + "<>" + computed;
    cn_.Execute("insert into " + kept_ + "(B0110A0100,Field) select w.person,? from " +
                    currentRow(column.set) + " where (" + differs + " or " + now + " is null and " +
                    computed + " is not null or " + now + " is not null and " + computed +
                    " is null) and not exists(select * from " + kept_ +
                    " k where k.B0110A0100=w.person and k.Field=?)",
                {column.target(), column.target()});
}

// A wage that can't be computed must never be written as an empty one.
void Worksheet::requireValues() {
    for (const Record& each : records_)
        if (!each.writes.isEmpty())
            if (const Lack some = lacking(each.id + " is null"); some.count > 0)
                throw Incomplete(
                    {"", "没有当前的“" + common::setName(cn_, each.set) + "”记录，请先在“人员管理”中录入。",
                     some.names, some.count},
                    those(each.id + " is null"));
    QStringList needed;
    for (const Column& each : lines_)
        if (each.line.needed) needed << each.name + " is null";
    if (cn_.value("select count(*) from " + QString(sheet) + " where " + needed.join(" or ")).toInt() == 0)
        return;
    for (const Column& each : lines_)
        if (each.line.needed)
            if (const Lack some = lacking(each.name + " is null"); some.count > 0)
                throw Incomplete(
                    {each.line.title + "：", "算不出结果，" + reason(each), some.names, some.count},
                    those(each.name + " is null"));
}

// Which fields, read for this line or one below it, are empty for all who get no result.
QString Worksheet::reason(const Column& line) {
    static const QRegularExpression anyColumn("\\bv\\d+\\b");
    const QString without = " from " + QString(sheet) + " where " + line.name + " is null";
    const auto isEmptyForAll = [&](const QString& column) {
        return !cn_.value("select top 1 1" + without + " and " + column + " is not null").isValid();
    };
    QStringList used{line.name}, missing, read;
    for (qsizetype i = 0; i < used.size(); ++i)
        for (const Column& each : lines_) {
            if (each.name != used[i]) continue;
            if (!each.line.asked.isEmpty()) {
                read << each.line.asked;
                continue;
            }
            if (!isEmptyForAll(each.name)) continue;  // so nothing below it is the reason
            for (const auto& column : anyColumn.globalMatch(each.line.value.sql))
                if (!used.contains(column.captured())) used << column.captured();
        }
    // What was emptied by hand stays empty.
    for (const Column& each : lines_)
        if (used.contains(each.name) && keptFields_.contains(each.target()) &&
            !cn_.value("select top 1 1" + without + " and (" + each.name +
                           " is not null or person not in (select B0110A0100 from " + kept_ +
                           " where Field=?))",
                       {each.target()})
                 .isValid())
            missing << nameOf(each.set, each.field);
    for (const Record& record : records_)
        for (const Read& each : record.reads)
            if (used.contains(each.column) && !record.former) read << nameOf(record.set, each.field);
    for (const Record& record : records_)
        for (const Read& each : record.reads)
            if (used.contains(each.column) && isEmptyForAll(each.column))
                missing << nameOf(record.set, each.field) + (record.former ? "（原来的记录）" : "");
    if (!missing.isEmpty()) return "请先填写人员信息：" + missing.join("、") + "。";
    const bool looksUp = std::ranges::any_of(lines_, [&](const Column& each) {
        return used.contains(each.name) && each.line.value.sql.contains("select ");
    });
    return looksUp ? QString("标准表中没有相应的标准。") : "请先填写新的内容：" + read.join("、") + "。";
}

QString Worksheet::nameOf(const QString& set, const QString& field) {
    return "“" +
           cn_.value("select description from sr_builtcollect where typeid=? and setid=?", {category_, set})
               .toString() +
           " – " +
           cn_.value("select description from sr_sourceitem where SetId=? and FieldName=?", {set, field})
               .toString() +
           "”";
}

QVector<common::PersonKey> Worksheet::those(const QString& condition) {
    QVector<common::PersonKey> out;
    for (const ado::Row row :
         cn_.Execute("select a.B0110,a.A0100 from " + QString(sheet) + " w inner join " + table("A001") +
                     " a on a.B0110+a.A0100=w.person where " + condition))
        out << common::PersonKey{row.text(0), row.text(1)};
    return out;
}

// Who meets the condition, without a reason yet.
Lack Worksheet::lacking(const QString& condition) {
    Lack out;
    out.count = cn_.value("select count(*) from " + QString(sheet) + " where " + condition).toInt();
    if (out.count == 0) return out;
    for (const ado::Row row : cn_.Execute(
             "select top 3 isnull(a.A0101,w.person) from " + QString(sheet) + " w left join " +
             table("A001") + " a on a.B0110+a.A0100=w.person where " + condition + " order by w.person"))
        out.names << row.text(0);
    return out;
}

void Worksheet::store(const Record& record) {
    QStringList values;
    for (auto each = record.writes.begin(); each != record.writes.end(); ++each)
        values << each.key() + "=" + each.value();
    cn_.Execute("update t set " + values.join(',') + " from " + currentRow(record.set));
}

}  // namespace standards
