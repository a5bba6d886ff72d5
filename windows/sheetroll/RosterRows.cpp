/*
 * Turns the database rows of the chosen persons into the lines of a roster. The constructor first
 * decides which fields the columns need, then reads persons, wages, orders and assessments, and
 * hands each person's records to a Career that arranges them into lines. Lines keep only row
 * numbers into the recordsets, so persons_ and wages_ must live as long as the object. values()
 * later resolves each cell of a line and puts descriptions in place of codes.
 */
#include "sheetroll/RosterRows.h"

#include "ado/Steps.h"
#include "common/Names.h"
#include "common/PersonKeys.h"
#include "common/PersonRows.h"

namespace sheetroll {

namespace {

// All sets are read with the joined key in front.
constexpr int firstField = 1;  // of persons the name, of wages the day from which they're paid

// Much quicker than a moment in a time zone.
QDate dayOf(const ado::Row& row, int column) {
    // Only the first ten characters, the date part, are parsed; text without a date gives an
    // invalid QDate, which addPerson tests for wages.
    return QDate::fromString(row.text(column).left(10), Qt::ISODate);
}

// Keys have the form "A058.E5805", the same as the field names in the rosters, so chooseFields can
// look them up directly.
QHash<QString, QString> codeClasses(ado::Connection& cn) {
    QHash<QString, QString> out;
    for (const ado::Row row : cn.Execute("select SetId,FieldName,CodeId from sr_sourceitem where CodeId<>''"))
        out[row.text(0).trimmed() + "." + row.text(1).trimmed()] = row.text(2).trimmed();
    return out;
}

}  // namespace

struct RosterRows::Sets {
    common::PersonRows wages, orders, assessments;
};

// Says for each column of the sheet where its value is found, and notes what has to be read for it.
void RosterRows::chooseFields(const Settings& settings, const Roster& roster, const SqlOf& sqlOf,
                              const QHash<QString, QString>& classes, QStringList& ofPerson,
                              QStringList& ofWage) {
    for (const Columns& columns : roster.columns) {
        // The number rises before a field is checked, so a skipped one still takes up its column.
        // In "A058.Grade - A058.E5808" from column 7 on, column 8 stays empty and E5808 stands in
        // 9.
        int number = columns.first - 1;
        for (const QString& field : QString(columns.fields).split(' ')) {
            ++number;
            if (field == "-" || !settings.seesColumn(field, sqlOf(field))) continue;
            const QString codes = fieldOf(field).codes;
            // A class given by fieldOf goes before that of the dictionary, and it also makes the
            // cell hide codes without a description.
            Cell cell{number, columns.group, codes.isEmpty() ? classes.value(field) : codes,
                      !codes.isEmpty()};
            // Fields of other sets, such as A055.A5515 and A025.A2520, keep rows at null; value()
            // takes them from the line's reason or from the assessments.
            const bool isOfPerson = field.startsWith("A001") || field.startsWith("A007");
            if (isOfPerson || field.startsWith("A058")) {
                QStringList& fields = isOfPerson ? ofPerson : ofWage;
                const QString sql = sqlOf(field);
                // Several groups ask for the same wage field, but each expression is selected once
                // and its cells share the place.
                if (!fields.contains(sql)) fields << sql;
                cell.rows = isOfPerson ? &persons_ : &wages_;
                cell.place = firstField + int(fields.indexOf(sql));
            }
            cells_.push_back(cell);
        }
    }
}

RosterRows::RosterRows(const Settings& settings, const Roster& roster, int year)
    : codes_(*settings.Cn), year_(year), isOfBusiness_(settings.isBusiness) {
    ado::Connection& cn = *settings.Cn;
    const QString orders = settings.GetTableName("A055", roster.category);
    // The table name is looked up only for sets that the SQL mentions, as GetTableName may query
    // the database.
    const SqlOf sqlOf = [&](const QString& field) {
        QString sql = fieldOf(field).sql;
        for (const QString set : {"A007", "A013", "A058"})
            if (sql.contains("{" + set + "}"))
                sql.replace("{" + set + "}", settings.GetTableName(set, roster.category));
        return withYears(sql, year);
    };
    // addPerson reads the pay day, grade and step by position, so these three must stay first in
    // ofWage. Likewise the name must stay first in ofPerson.
    QStringList ofPerson{"A0101"}, ofWage{"E5845", sqlOf(roster.grade), sqlOf(roster.step)};
    chooseFields(settings, roster, sqlOf, codeClasses(cn), ofPerson, ofWage);

    const ado::Turn::Part whole(0, 1);
    const common::PersonKeys chosen(cn, settings.keyQuery(roster.category));
    double begun = 0;
    // Four reads advance the progress to 0.6, and placing takes it on from 0.7. The sort order
    // keeps a person's rows together, and by ID within them.
    const auto read = [&](const QStringList& fields, const QString& table, const QString& condition) {
        whole.advance(begun += 0.15);
        return cn.Execute("select B0110+A0100," + fields.join(',') + " from " + table + " r where " +
                          condition + " and " + chosen.condition() + " order by B0110,A0100,ID");
    };
    const auto firstOf = [](int year) { return common::quoted(QString::number(year) + "-01-01"); };
    const QString since = firstOf(2006);  // in that year the present wages began
    const auto nameOf = [&](const char* set) { return common::SetTable(set, roster.category).name(); };
    persons_ = read(ofPerson, nameOf("A001"), "1=1");
    wages_ = read(ofWage, settings.GetTableName("A058", roster.category),
                  "(E5845>=" + since + " or E5845 is null)");
    // For 2010 this takes assessments from 2008-01-01 up to but not including 2010-01-01.
    // addPerson relies on these bounds when it turns the year into an index.
    const ado::Recordset orderRows = read({"A5545", "A5515"}, orders, "A5545>=" + since);
    const ado::Recordset assessmentRows = read({"A2510", "A2520"}, nameOf("A025"),
                                               "A2510>=" + firstOf(year - 2) + " and A2510<" + firstOf(year));

    const Sets sets{common::PersonRows(wages_), common::PersonRows(orderRows),
                    common::PersonRows(assessmentRows)};
    const std::unique_ptr<Career> career = Career::of(roster.type, year, roster.reasons);
    lines_.reserve(size_t(wages_.RecordCount()));
    const ado::Turn::Part placing(0.7, 1);
    ado::Steps persons(persons_.RecordCount());
    for (int person = 0; person < persons_.RecordCount(); ++person, persons.next())
        addPerson(person, *career, sets);
}

// Collects the wages, orders and assessments of one person, lets the career arrange them and notes
// what couldn't be placed. Has to be called once for each person in the order of persons_, because
// the entry added to assessments_ is found again by the person's number.
void RosterRows::addPerson(int person, Career& career, const Sets& sets) {
    const QString key = persons_.at(person).text(0);
    QStringList problems;
    std::vector<Record> records;
    for (auto [i, end] = sets.wages.of(key); i < end; ++i) {
        const ado::Row row = wages_.at(i);
        const QDate paid = dayOf(row, firstField);
        if (paid.isValid())
            records.push_back(
                {i, paid, row.text(firstField + 1).trimmed(), row.text(firstField + 2).trimmed(), {}, {}});
        else if (!records.empty())  // before, it's the wage of the reform
            problems << "没有起薪时间";
    }
    std::vector<Order> orders;
    for (auto [i, end] = sets.orders.of(key); i < end; ++i) {
        const ado::Row row = sets.orders.rows.at(i);
        orders.push_back({Month(dayOf(row, firstField)), row.text(firstField + 1).trimmed()});
    }
    auto& results = assessments_.emplace_back();
    for (auto [i, end] = sets.assessments.of(key); i < end; ++i) {
        const ado::Row row = sets.assessments.rows.at(i);
        // For the roster of 2010, an assessment of 2008 goes to 0 and one of 2009 to 1. If a year
        // has several, the one with the highest ID stays.
        results[size_t(dayOf(row, firstField).year() - (year_ - 2))] = row.text(firstField + 1);
    }

    // Has to be taken before the records are moved into the career.
    const QDate latest = records.empty() ? QDate() : records.back().paid;
    bool isFirst = true;
    // The exchange marks only the first line. If isFirst is still true after the loop, the person
    // got no line at all.
    for (const Line& line : career.lines(std::move(records), std::move(orders)))
        lines_.push_back({line, person, std::exchange(isFirst, false)});
    for (const QDate& day : career.unplaced()) problems << day.toString("yyyy-MM-dd");
    // In a business, somebody without a line and without another problem is still named, with the
    // day of the last wage or the remark that there is none.
    if (isOfBusiness_ && isFirst && problems.isEmpty())
        problems << (latest.isValid() ? latest.toString("yyyy-MM-dd") : "在这几年没有工资记录");
    if (!problems.isEmpty()) unplaced_ << persons_.at(person).text(firstField) + "：" + problems.join("、");
}

// Finds the raw value of a cell. Assessments come first because their groups are answered on all
// lines and must not be used as an index into line.rows. A negative row means that the line has no
// wage record for that group. The day of a wage comes from the line itself, not from the record.
QVariant RosterRows::value(const PersonLine& line, const Cell& cell) const {
    const Group group = cell.group;
    if (group == LastYear || group == YearBefore) return assessments_[size_t(line.person)][group == LastYear];
    if (group == Person ? !line.isFirst : line.rows[group] < 0) return {};
    if (!cell.rows) return line.reason;
    if (cell.rows == &persons_) return persons_.at(line.person).value(cell.place);
    if (cell.place == firstField) return line.changed[group];
    return wages_.at(line.rows[group]).value(cell.place);
}

// Makes a value fit for the sheet: 1900-01-01 stands for no date and becomes empty, numbers
// without a class of codes stay numbers, and the rest becomes trimmed text or its description. An
// unknown code is shown as it is unless the cell is knownOnly.
QVariant RosterRows::shown(const Cell& cell, const QVariant& value) const {
    if (value.typeId() == QMetaType::QDate || value.typeId() == QMetaType::QDateTime) {
        const QDate day = value.toDate();
        return day == QDate(1900, 1, 1) ? QVariant() : day.toString(Qt::ISODate);
    }
    if (cell.codes.isEmpty() && value.typeId() != QMetaType::QString) return value;
    const QString text = value.toString().trimmed(),
                  description = cell.codes.isEmpty() ? text : codes_.description(cell.codes, text);
    const QString out = description.isEmpty() && !cell.knownOnly ? text : description;
    return out.isEmpty() ? QVariant() : out;
}

// Starts with the serial number and fills gaps up to the cell's column: with 7 values so far and a
// cell for column 9, one empty value goes in between. This needs cells_ in ascending order of
// columns, which is how the rosters list their groups.
QVariantList RosterRows::values(int index) const {
    const PersonLine& line = lines_[size_t(index)];
    QVariantList out{index + 1};
    for (const Cell& cell : cells_) {
        while (out.size() < cell.number - 1) out << QVariant();
        out << shown(cell, value(line, cell));
    }
    return out;
}

}  // namespace sheetroll
