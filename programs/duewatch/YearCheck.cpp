/*
 * Decides for one year which persons rise in grade, step or salary scale, and stores the outcome
 * as reminder rows and counts of years. The free functions build the queries that choose persons
 * and list those whose check would mislead; run() then takes the chosen persons in portions within
 * one transaction. For each portion, check() first clears old reminders and loads the members that
 * the check functions share, then calls the one for the category and year, and writes the
 * reminders last. The check functions write their counts themselves, into the current rows of the
 * sets concerned.
 */
#include "duewatch/YearCheck.h"

#include <QSet>
#include <algorithm>

#include "ado/Turn.h"
#include "business/OrderMarks.h"
#include "business/StartDates.h"
#include "common/CurrentRows.h"
#include "duewatch/Transition.h"
#include "postmove/clsAthlete.h"
#include "standards/Codes.h"
#include "standards/Limits.h"
#include "standards/Rise.h"
#include "standards/StaffKinds.h"

namespace duewatch {

namespace {

using standards::isEstablished;

constexpr int firstByAssessments = 2011;  // before, the reform still decided
// These texts go into the reminder row as they stand. The first two explain a refusal, the third a
// rise that couldn't be worked out, and the last one accompanies a rise that is granted.
constexpr auto badAssessment = "年度考核结果基本合格及以下影响晋档";
constexpr auto postChange = "岗位变动影响正常晋升";
constexpr auto badWageRecord = "工资子集级别工资标准数据有问题";
constexpr auto forgotten = "以前年度漏办";

// Athletes with steps; who waits for a post keeps his.
bool isAthlete(const QString& kind) {
    return kind == "51" || kind == "52" || kind == "53";
}

// Refused with an empty remark is a valid outcome: the person then gets a reminder without kind or
// remark, and checkInstitutionStaff leaves his count alone.
struct Refusal {
    bool refused = false;
    QString remark;
};

// What stands against the salary scale's yearly rise. Of several reasons the last one is told.
Refusal refusalOf(const Person& person, int year) {
    Refusal out;
    // Orders dated before the year don't matter here. Reason 02 refuses in whatever state the
    // order is, and this loop leaves no remark in either case.
    for (const Person::Order& order : person.orders) {
        if (!isEstablished(order.kind) || order.date.year() < year) continue;
        // The year's wage has been settled already.
        const bool settled =
            order.reason != "19" && order.reason != "18" && (order.state == "13" || order.state == "15");
        if (settled || order.reason == "02") out.refused = true;
    }
    // From here on each assignment replaces the remark before it, so the order of these tests
    // decides which reason is told.
    if (!person.hasEarned(year)) out = {true, badAssessment};
    // The month taken off moves the window: for 2015 it holds orders dated from 1 February 2014 to
    // 31 January 2015.
    for (const Person::Order& order : person.orders)
        if (isEstablished(order.kind) && order.reason == "19" && order.state == "16" &&
            order.date.addMonths(-1).year() == year - 1)
            out = {true, postChange};
    // A confirmation in a higher post lifts the scale, too: its order tells from which year on years count.
    if (!out.refused && person.stepChange >= year) out = {true, postChange};
    return out;
}

}  // namespace

// The text ends inside its where clause, so that personQuery can append a further condition with
// "and". The unit is matched as a prefix, which brings in the sub-units; its wildcards are escaped
// first.
QString unitQuery(const QString& category, const QString& unit, const common::Rights& rights) {
    const common::SetTable main("A001", category);
    const QString allowed = rights.clause(main);
    return "select B0110+A0100 from " + main.name() + " where B0110 like " +
           common::quoted(common::escapedLike(unit) + "%") + (allowed.isEmpty() ? "" : " and " + allowed);
}

QString personQuery(const QString& category, const QString& unit, int year, const common::Rights& rights) {
    // Null keys are left out of the inner query because a single null would make "not in" true for
    // nobody. Orders that still await approval don't exclude a person.
    return unitQuery(category, unit, rights) + " and B0110+A0100 not in (select B0110+A0100 from " +
           common::SetTable("A055", category).viewAll() + " where B0110+A0100 is not null and year(A5545)>" +
           QString::number(year) + " and not " + business::awaitsApproval() + ")";
}

QStringList unassessed(ado::Connection& cn, const QString& category, const QString& personQuery, int year) {
    QStringList out;
    for (const ado::Row row :
         cn.Execute("select A0101 from " + common::SetTable("A001", category).name() +
                    " where B0110+A0100 in (" + personQuery + ") and " +
                    business::isUnassessed(category, year - 1) + " order by B0110,E0122,ID"))
        out << row.text(0).trimmed();
    return out;
}

// The two searches run independently, so a person with both slips is listed twice, once with each.
QStringList unchecked(ado::Connection& cn, const QString& category, const QString& unitQuery) {
    const auto of = [&](const char* set) { return common::SetTable(set, category); };
    QStringList out;
    const auto add = [&](const QString& persons, const QString& slip) {
        for (const ado::Row row : cn.Execute("select A0101 from " + of("A001").name() +
                                             " where B0110+A0100 in (" + persons + ") order by B0110,ID"))
            out << row.text(0).trimmed() + "（" + slip + "）";
    };
    // Orders of January are made in the months before.
    const QDate now = ado::serverTime().date();
    // The limit is the end of this year or six months from today, whichever is later. On 10 March
    // 2015 it is 31 December 2015, on 1 August 2015 it is 1 February 2016. Only orders that start
    // after it are listed.
    const QString late =
        common::quoted(std::max(now.addMonths(6), QDate(now.year(), 12, 31)).toString(Qt::ISODate));
    add("select B0110+A0100 from " + of("A055").viewAll() + " where A5545>" + late + " and B0110+A0100 in (" +
            unitQuery + ") and not " + business::awaitsApproval(),
        "以后年度的工资变动");
    // From 2011 on checkCivilServants finds its persons by their current post, so somebody without
    // one would drop out of the check unnoticed.
    if (category == "A001")
        add(unitQuery +
                " and B0110+A0100 in (select B0110+A0100 from A055A001 where left(Status,1)='1' and A5510='11')"
                " and B0110+A0100 not in (select B0110+A0100 from VIEW_A007A001 where left(Status,1)='1' and "
                "isnull(A0724,'')<>'')",
            "没有职务");
    return out;
}

// The year must be set before the first portion, since the check functions and the count of
// athletes read it from the member. An exception on the way skips the commit.
void YearCheck::run(const QString& personQuery, int year) {
    year_ = year;
    ado::Transaction transaction(cn_, category_);
    const common::PersonKeys all = ado::asPart(0, 0.05, [&] { return common::PersonKeys(cn_, personQuery); });
    const ado::Turn::Part checks(0.05, 1);
    all.inPortions([this](const common::PersonKeys& some) { check(some); });
    // Runs once, after the portions: it covers all units by itself and would only repeat the same
    // work for each portion.
    if (category_ == "A002") countAthletes();
    transaction.commit();
}

void YearCheck::check(const common::PersonKeys& persons) {
    // Makes a check repeatable: rows of the year and of later ones go before new ones are written.
    // A check of 2012 deletes those of 2012 and 2013; for A001 also those without a year or from
    // before 2006, while 2006 to 2011 stay.
    cn_.Execute("delete from " + common::SetTable("A011", category_).name() + " where " +
                    persons.condition() +
                    (category_ == "A001"   ? " and (C1104>=? or isnull(C1104,0)<2006)"
                     : category_ == "A002" ? " and (C1104>=? or isnull(C1104,0)<=0)"
                                           : " and C1104>=?"),
                {year_});
    // These three members hold the present portion only. They must be filled anew before a check
    // function runs, or reminders of the portion before would be written again.
    reminders_.clear();
    persons_ = readPersons(cn_, category_, persons.query(), year_);
    paidSince_ = current("A055", "A5545", persons.query(),
                         QString(" and isnull(A5515,'')<>") + standards::newStandards);
    // Only A001 has a function of its own for the reform years; checkOrganWorkers tells them apart
    // itself.
    if (category_ == "A001" && year_ < firstByAssessments)
        checkCivilServantsByReform(persons.query());
    else if (category_ == "A001")
        checkCivilServants(persons.query());
    else if (category_ == "A002")
        checkInstitutionStaff(persons.query());
    else
        checkOrganWorkers(persons.query());
    writeReminders(persons.query());
}

// Grade, step and wage start as null. checkCivilServants fills them in afterwards through the last
// element of the list.
void YearCheck::remind(const Person& person, const QString& kind, const QString& remark) {
    reminders_.push_back({person.key, kind, remark, {}, {}, {}});
}

// Returns trimmed values by person, in the order of the fields. The fields are counted by their
// commas, so an expression with a comma inside would break the count: "E5806,E5804" gives two
// values, read from columns 3 and 4 behind the three fixed ones.
QHash<QString, QStringList> YearCheck::current(const char* set, const char* fields, const QString& keys,
                                               const QString& which) const {
    QHash<QString, QStringList> out;
    for (const ado::Row row :
         cn_.Execute(QString("select B0110+A0100,left(Status,1) isCurrent,ID,") + fields + " from " +
                     common::SetTable(set, category_).viewAll() + " where B0110+A0100 in (" + keys +
                     ") and not " + business::awaitsApproval() + which + " order by isCurrent,ID")) {
        // Later rows replace earlier ones. As the current row sorts last, it wins; if there is
        // none, or the extra condition drops it, the row with the highest ID among the others
        // does.
        QStringList& values = out[row.text(0)] = {};
        for (int i = 0; i <= QString(fields).count(','); ++i) values << row.text(i + 3).trimmed();
    }
    return out;
}

// For 2015 a rise counts as forgotten if it was due in 2014 and the present wage has been paid
// since 1 January 2014 or longer. With a wage that began in July 2014, or without a valid date,
// there is no remark.
QString YearCheck::remarkOn(bool wasDue, const common::PersonKey& person) const {
    const QDate since = QDate::fromString(paidSince_.value(person.joined()).value(0).left(10), Qt::ISODate);
    return wasDue && since.isValid() && since <= QDate(year_ - 1, 1, 1) ? forgotten : "";
}

// Five competent assessments since the last grade give a new one, up to the highest of the post, two since
// the last step the next step.
void YearCheck::checkCivilServants(const QString& keys) {
    const auto places = current("A058", "E5806,E5804", keys);
    // Of several current posts the one with the lowest number decides. Who has none from 01 to 13
    // doesn't appear here and gets no reminder.
    for (const ado::Row row :
         cn_.Execute("select B0110+A0100,min(A0724) from VIEW_A007A001 where B0110+A0100 in (" + keys +
                     ") and left(Status,1)='1' and rtrim(A0724)>='01' and rtrim(A0724)<='13' group by "
                     "B0110+A0100")) {
        const auto person = persons_.constFind(row.text(0));
        if (person == persons_.constEnd()) continue;
        const QStringList place = places.value(row.text(0));
        // Takes the year as a parameter because it is asked twice, for this year and the one
        // before. Only what is due differs between the two; wage place and post are those of
        // today.
        const auto riseOf = [&](int year) {
            return standards::riseFrom(standards_.grades(), place.value(0).toInt(), place.value(1).toInt(),
                                       person->gradeDue(year), person->stepDue(year),
                                       standards::highestGrade(row.text(1).toInt()));
        };
        const standards::Rise rise = riseOf(year_);
        // Added even without a rise, so that the person still gets a row of the year, then with an
        // empty kind.
        remind(*person, rise.kind());
        if (rise.kind().isEmpty()) continue;
        // Refers into the vector, so nothing may be added to it until the reminder is complete.
        Reminder& reminder = reminders_.back();
        // A rise is due, but no grade came out of it. The kind stays in the row, grade and step
        // stay null.
        if (rise.grade == 0) {
            reminder.remark = badWageRecord;
        } else {
            reminder.grade = standards::two(rise.grade);
            reminder.step = standards::two(rise.step);
            reminder.remark = remarkOn(!riseOf(year_ - 1).kind().isEmpty(), person->key);
        }
        reminder.wage = rise.wage;
    }
}

// Who has neither a rise nor a reason against it gets no reminder.
void YearCheck::checkCivilServantsByReform(const QString& keys) {
    std::vector<Count> counts;
    for (const TransitionResult& each : checkTransition(cn_, standards_, persons_, keys, year_)) {
        // Comes before the test that skips people without a reminder, because their years are
        // counted as well. Unknown years in the post leave the stored counts untouched.
        if (each.postYears > 0) counts.push_back({each.key, {each.postYears, each.yearsWithoutPass}});
        if (each.kind.isEmpty() && !each.isWithheld && each.remarks.isEmpty()) continue;
        Reminder reminder{each.key, each.kind, each.remarks.join(','), {}, {}, {}, each.isWithheld};
        // Without a kind, grade, step and wage stay null, also for a rise that is only withheld.
        if (!each.kind.isEmpty()) {
            reminder.grade = standards::two(each.grade);
            reminder.step = standards::two(each.step);
            reminder.wage = each.wage;
        }
        reminders_.push_back(reminder);
    }
    writeCounts({"A007", category_}, {"C0703", "C0717"}, keys, counts);
}

// Without a wage record nobody knows.
bool YearCheck::isLastScale(const QString& kind, const QString& scale) {
    const standards::Standard& scales =
        kind == "21" || kind == "22" ? standards::SyXzglAndZyjsXjGzbz : standards::SyJsgrXJGzbz;
    // The last scale is the one whose successor has no amount: for scale 12 the table is asked for
    // 13. An unknown scale reads as 0 and isn't the last one, so it doesn't stop a rise.
    return scale.toInt() > 0 &&
           standards::amount(standards_[scales].getStandard({standards::two(scale.toInt() + 1)})) <= 0;
}

// Staff rise by one salary scale each year, athletes of a team by one step, as long as there is a next one.
void YearCheck::checkInstitutionStaff(const QString& keys) {
    const auto wages = current("A058", "I5808,I5817", keys);
    // Athletes without steps. They match isAthlete by kind, but must get neither a reminder nor a
    // count.
    QSet<QString> fixed;
    for (const ado::Row row :
         cn_.Execute("select B0110+A0100 from " + common::SetTable("A001", category_).name() + " where " +
                     postmove::clsAthlete::withoutSteps + " and B0110+A0100 in (" + keys + ")"))
        fixed << row.text(0);
    std::vector<Count> counts;
    for (const Person& person : std::as_const(persons_)) {
        const QStringList wage = wages.value(person.key.joined());
        const QString late = remarkOn(person.passesSince(person.stepChange, year_ - 1) > 0, person.key);
        if (isEstablished(person.kind)) {
            const Refusal refusal = refusalOf(person, year_);
            const bool isDue = !refusal.refused && !isLastScale(person.kind, wage.value(0));
            // Who is only stopped by the last scale has no refusal, hence no remark either.
            remind(person, isDue ? "1" : "", isDue ? late : refusal.remark);
        } else if (isAthlete(person.kind) && !fixed.contains(person.key.joined())) {
            // Steps are numbered from 1, so the number of steps is also the last step. A step
            // changed in the year itself blocks a second one; of these obstacles only a missing
            // assessment is told.
            const bool isLast = wage.value(1).toInt() == int(standards::athleteSteps.size()),
                       isDue = person.hasEarned(year_) && person.stepChange < year_ && !isLast;
            remind(person, isDue ? "2" : "", isDue ? late : person.hasEarned(year_) ? "" : badAssessment);
        } else {
            // Has to leave the loop here: no reminder was added, so the last one below would be
            // somebody else's, or the list would be empty.
            continue;
        }
        if (!reminders_.back().kind.isEmpty() || !reminders_.back().remark.isEmpty())
            counts.push_back({person.key, {person.yearsWithoutPass(year_, person.placed)}});
    }
    writeCounts({"A030", category_}, {"C3009"}, keys, counts);
}

// Of all units, from the date of the last competition.
void YearCheck::countAthletes() {
    const QString competitions = " from A021A002 where C2107>'2006-06-30'",
                  everybody = "select B0110+A0100" + competitions;
    // Reads persons of its own, since the member holds just the last portion checked.
    const Persons persons = readPersons(cn_, category_, everybody, year_);
    std::vector<Count> counts;
    for (const ado::Row row :
         cn_.Execute("select B0110+A0100,max(C2107)" + competitions + " group by B0110+A0100"))
        if (const auto person = persons.constFind(row.text(0));
            person != persons.constEnd() && isAthlete(person->kind))
            counts.push_back({person->key, {person->yearsWithoutPass(year_, row.date(1).date())}});
    writeCounts({"A021", category_}, {"C2109"}, everybody, counts);
}

void YearCheck::checkOrganWorkers(const QString& keys) {
    const bool byReform = year_ < firstByAssessments;
    // Later years don't go through decideStep, so the step changes needn't be read for them.
    const auto changes = byReform ? readStepChanges(cn_, category_, keys) : QHash<QString, StepChange>();
    const auto wages = current("A058", "E5808", keys), grades = current("A013", "A1305", keys);
    for (const Person& person : std::as_const(persons_)) {
        if (!isEstablished(person.kind)) continue;
        const StepDecision decision = byReform ? decideStep(person, changes.value(person.key.joined()), year_)
                                               : StepDecision{person.stepDue(year_), {}};
        // 5 is the highest technical grade, 6 an ordinary worker.
        const QStringList wage = wages.value(person.key.joined());
        // The remainder turns 6 into 0, the same as a missing grade, so both look up the last step
        // of an ordinary worker. Grades 1 to 5 stay as they are.
        const int grade = grades.value(person.key.joined()).value(0).toInt() % 6,
                  step = wage.value(0).toInt();
        // Step 0 means that no wage is known, and must not pass for the last step.
        const bool isLast =
            step > 0 && step == standards_.technicalGrades().lastStep(standards::ordinaryWorker - grade);
        const bool isDue = decision.isDue && !isLast;
        // From 2011 on a person who isn't due gets an empty remark, as the decision made from the
        // assessments carries none.
        remind(person, isDue ? "2" : "",
               isDue && !byReform ? remarkOn(person.stepDue(year_ - 1), person.key) : decision.remark);
    }
    countTechnicalGrades(keys);
}

// Years in the technical grade. Rows that repeat a grade held at the reform go on counting from the first. A
// new grade begins without them, and stays so.
void YearCheck::countTechnicalGrades(const QString& keys) {
    struct Held {
        QString grade;
        QDate since;
        bool isCounted = true;
    };
    QHash<QString, Held> held;
    // The order by start date matters: each row builds on what the earlier ones left in the
    // person's entry.
    for (const ado::Row row :
         cn_.Execute("select B0110+A0100,A1305,C1301,ID,G1301 from VIEW_A013A021_ALL where B0110+A0100 in (" +
                     keys + ") and isnull(A1305,'')<>'' order by C1301,ID")) {
        Held& now = held[row.text(0)];
        // The latest row decides whether the person is counted. An uncounted row leaves grade and
        // start as they were.
        now.isCounted = !row.text(4).isEmpty();
        if (!now.isCounted) continue;
        const QString grade = row.text(1).trimmed();
        // A grade recorded in 2001, 2004 and 2008 keeps its start in 2001, because that lies
        // before the reform. One recorded in 2007 and again in 2009 starts anew in 2009.
        if (now.grade != grade || now.since > reformDate) now = {grade, row.date(2).date()};
    }
    std::vector<Count> counts;
    for (const auto& [joined, now] : held.asKeyValueRange()) {
        const auto person = persons_.constFind(joined);
        // Both the first and the present year count: from 2001 to 2012 makes 12. A start after the
        // checked year gives 0 or less and isn't written.
        const int years = now.since.isValid() ? year_ - now.since.year() + 1 : 0;
        if (person != persons_.constEnd() && now.isCounted && years > 0)
            counts.push_back({person->key, {years, person->yearsWithoutPass(year_, person->placed)}});
    }
    writeCounts({"A013", category_}, {"G1301", "C1302"}, keys, counts);
}

// The new rows become the current ones.
void YearCheck::writeReminders(const QString& keys) {
    const QString table = common::SetTable("A011", category_).name(),
                  whose = " where B0110+A0100 in (" + keys + ")";
    // Read after check() has deleted the rows to be replaced. A new row gets the highest remaining
    // ID plus 100, 400 after 300, or 100 if there is none. Two reminders for one person would get
    // the same ID, so a check function may add only one.
    QHash<QString, int> ids;
    for (const ado::Row row :
         cn_.Execute("select B0110+A0100,max(ID) from " + table + whose + " group by B0110+A0100"))
        ids[row.text(0)] = int(row.integer(1));

    std::vector<QVariantList> rows;
    const auto orNull = [](const QString& text) { return text.isEmpty() ? QVariant() : QVariant(text); };
    for (const Reminder& each : reminders_)
        rows.push_back({each.key.unit, each.key.person, ids.value(each.key.joined()) + 100, year_,
                        orNull(each.kind), orNull(each.remark), each.isWithheld ? QVariant("1") : QVariant(),
                        each.grade, each.step, each.wage});
    // Must come before the insert, or it would take the current mark from the new rows, too.
    cn_.Execute("update " + table + " set Status='0000000000'" + whose + " and left(Status,1)='1'");
    // The values are bound by position: the rows built above must keep the order of these columns,
    // with the fixed status left out.
    cn_.WriteRows("insert into " + table +
                      "(B0110,A0100,ID,Status,C1104,C1109,C1106,C1105,C1101,C1102,C1103)"
                      " values(?,?,?,'1000000000',?,?,?,?,?,?,?)",
                  rows);
    common::repairCurrentRows(cn_, table, keys);  // of those who weren't checked
}

// Into the current rows. An open business works on copies and carries them back, so it gets the values
// instead.
void YearCheck::writeCounts(const common::SetTable& table, const QStringList& fields, const QString& keys,
                            const std::vector<Count>& counts) {
    // Persons who have a current row in the buffer table, which means that a business is open for
    // them.
    QSet<QString> copied;
    for (const ado::Row row : cn_.Execute("select B0110+A0100 from " + table.buffer() +
                                          " where left(Status,1)='1' and B0110+A0100 in (" + keys + ")"))
        copied << row.text(0);
    std::vector<QVariantList> own, copies;
    for (const Count& each : counts) {
        // The key goes behind the values because its placeholder stands last in the update.
        const QString joined = each.key.joined();
        (copied.contains(joined) ? copies : own).push_back(each.values + QVariantList{joined});
    }
    // For the fields C0703 and C0717 the text becomes "set C0703=?,C0717=? where". Each count must
    // therefore hold its values in the order of the fields. Who has no current row in the table is
    // passed over.
    const auto write = [&](const QString& name, const std::vector<QVariantList>& rows) {
        cn_.WriteRows(
            "update " + name + " set " + fields.join("=?,") + "=? where B0110+A0100=? and left(Status,1)='1'",
            rows);
    };
    write(table.name(), own);
    write(table.buffer(), copies);
    write(table.calculation(), copies);
}

}  // namespace duewatch
