/*
 * Builds the register of yearly assessments with the wages behind each bonus, and saves it through
 * a workbook template. The constructor goes through the parts in turn: add() reads a part's
 * persons with their wages, posts and assessments, and each person passes through the pay rule of
 * his part and the assessment rules into one finished line. The money totals grow along with the
 * lines, so save() only has to put both into the sheet.
 */
#include "reportkit/Register.h"

#include "ado/Steps.h"

namespace reportkit {

namespace {

// Sheet columns, counted from 1. They must fit the list in addLine(), where the post wage has
// index 9 and the bonus index 13.
enum Column { Post = 10, Grade, Allowance, Bonus = 14 };
constexpr int firstRow = 5, fewestRows = 14;

// What a part of the register reads. The fields of the wage set come in the order in which Pay looks at them.
struct Source {
    const char *person, *postSet, *post, *postCodes, *wage;
};
// Indexed by Part. In the first two rows the wage fields follow WageField; the third has its own
// order, which retiredPay() addresses by plain numbers. The workers' row reads only four person
// fields, so KindOrRetirement must not be asked for them.
constexpr Source sources[] = {
    {"A0101,A0111,A0107,E0122,C0125", "A007", "C0716", "OI", "E5831,E5803,E5805,C5801"},
    {"A0101,A0111,A0107,E0122", "A013", "A1305", "BZ", "E5831,E5811,I5807,C5801"},
    {"A0101,A0111,A0107,E0122,G0124", nullptr, nullptr, nullptr, "E5803,E5805,C5801,E5811,I5807"},
};
enum PersonField { Name = 1, Birth, Sex, Department, KindOrRetirement };
enum WageField { Probation = 1, PostWage, GradeWage, WorkAllowance };

// Indexed by Part too, but with no entry for Retired, so history() must not be called for that
// part; addPerson() gives those an empty History instead.
const QStringList adverseResults[] = {
    {"不称职", "基本称职", "不定等次", "不参加考核", "其他"},
    {"不合格", "基本合格", "见习期不定等次", "不参加考核", "其他", "暂缓", "处分期考核不定等次"},
};

double sum(const QVariantList& amounts) {
    double out = 0;
    for (const QVariant& amount : amounts) out += amount.toDouble();
    return out;
}

// No amount counts as 0, and is shown so.
QVariant amountOf(const QVariant& value) {
    return value.isValid() ? value : QVariant(0);
}

}  // namespace

Register::Register(const Order& order) : order_(order), sets_(order), codes_(*order.viewer.Cn) {
    const ado::Turn::Part reading(0, Order::read);
    for (const Part part : {CivilServants, Workers, Retired}) add(part);
}

void Register::add(Part part) {
    const QString& category = categories[part];
    // A category the user may not see adds no lines, yet the part is still reported, with no
    // persons.
    if (!sets_.sees(category)) return order_.progress(part, 0, 0);
    // Each part takes a third of the reading: Workers runs from 1/3 to 2/3.
    const ado::Turn::Part all(int(part) / 3.0, (int(part) + 1) / 3.0);
    const bool isStaff = part != Retired;
    std::vector<People> people;
    {
        const ado::Turn::Part reading(0, 0.6);
        people.push_back(read(
            part, category, " and " + (isStaff ? sets_.staff(category) : sets_.retiredSince(1, categories))));
    }
    // Former staff of this category whose records now stand in A003. They follow the present staff
    // in the same part and are treated by that part's pay and assessment rules.
    if (isStaff && sets_.sees("A003")) {
        const ado::Turn::Part reading(0.6, 0.7);
        people.push_back(read(part, "A003", " and " + sets_.formerStaff(category)));
    }
    int count = 0, done = 0;
    for (const People& some : people) count += some.persons.RecordCount();
    order_.progress(part, 0, count);
    lines_.reserve(lines_.size() + size_t(count));
    const ado::Turn::Part lines(0.7, 1);
    ado::Steps steps(count);
    for (const People& some : people)
        for (const ado::Row person : some.persons) {
            addPerson(part, person, some);
            order_.progress(part, ++done, count);
            steps.next();
        }
}

// Those of a part whose records stand in a category.
Register::People Register::read(Part part, const QString& category, const QString& condition) const {
    const Source& source = sources[part];
    // False only for former staff, read from A003 on behalf of another part. For them no post is
    // read, and their assessments come from formerAssessments().
    const bool isHere = category == categories[part];
    const auto table = [&](const char* set) { return common::SetTable(set, category); };
    const auto records = [&](double from, double to, const char* set, const char* fields,
                             const QString& which = isCurrent) {
        if (!set) return common::PersonRows({});
        return ado::asPart(from, to, [&] { return sets_.records(table(set), fields, which); });
    };
    // For 2023 this is '2021-01-01'. history() relies on this lower bound when it turns a year
    // into an index.
    const QString since = QString("A2510>='%1-01-01'").arg(order_.year - 2);
    ado::Recordset persons = ado::asPart(0, 0.2, [&] {
        return sets_.read(table("A001"), source.person, isCurrent + condition, "ID,B0110,A0100");
    });
    const UnitSets::Paid paid = sets_.paid(category);
    // The order is that of the members of People. A braced list is evaluated from left to right,
    // so the progress ranges also run forwards.
    return {persons, records(0.2, 0.4, "A058", source.wage, paid.condition),
            records(0.4, 0.6, isHere ? source.postSet : nullptr, source.post),
            isHere ? records(0.6, 1, part == Retired ? nullptr : "A025", "A2510,A2520", since)
                   : sets_.formerAssessments(categories[part], since)};
}

void Register::addPerson(Part part, const ado::Row& person, const People& people) {
    const QString key = person.text(0);
    const std::optional<ado::Row> wage = people.wages.last(key), post = people.posts.last(key);
    // Null when there is no wage record; each of the three pay methods copes with that.
    const ado::Row* paid = wage ? &*wage : nullptr;
    addLine(part, person,
            post ? codes_.description(sources[part].postCodes, post->text(1)).trimmed() : QString(),
            part == CivilServants ? servantPay(paid, person.text(KindOrRetirement).trimmed())
            : part == Workers     ? workerPay(paid)
                                  : retiredPay(paid, person.date(KindOrRetirement).date()),
            part == Retired ? History() : history(people.assessments, key, part));
}

Register::Pay Register::servantPay(const ado::Row* wage, const QString& kind) {
    const QString half = "试用期考核奖50% ";
    const auto value = [&](int field) { return wage ? wage->value(field) : QVariant(); };
    const QVariant probation = value(Probation), allowance = value(WorkAllowance);
    // The probation wage takes the place of the post wage, and the bonus is half of what is paid:
    // 2000 and an allowance of 400 give 1200.
    if (probation.toDouble() > 0) return {probation, {}, allowance, sum({probation, allowance}) / 2, half};
    const QVariant post = value(PostWage), grade = value(GradeWage);
    const double all = sum({post, grade, allowance});
    // This kind also gets half, but from the regular wages, and missing amounts are shown as 0. In
    // the ordinary case below they stay blank.
    if (kind == "1A") return {amountOf(post), amountOf(grade), amountOf(allowance), all / 2, half};
    return {post, grade, allowance, all, {}};
}

Register::Pay Register::workerPay(const ado::Row* wage) {
    // An empty Pay has a bonus of 0, by which addLine() recognises that there is no wage.
    if (!wage) return {};
    const QVariant probation = wage->value(Probation), allowance = wage->value(WorkAllowance);
    if (probation.toDouble() > 0)
        return {probation, {}, amountOf(allowance), sum({probation, allowance}) / 2, "试用期考核奖50%"};
    const QVariant post = wage->value(PostWage), grade = wage->value(GradeWage);
    return {post, grade, allowance, sum({post, grade, allowance}), {}};
}

Register::Pay Register::retiredPay(const ado::Row* wage, const QDate& retired) const {
    // Takes the first field that isn't null, so a stored 0 ends the search. With no wage, or only
    // nulls, the amount is 0.
    const auto firstOf = [&](std::initializer_list<int> fields) {
        for (const int field : fields)
            if (wage && !wage->isNull(field)) return wage->value(field);
        return QVariant(0);
    };
    Pay pay{firstOf({1, 4}), firstOf({2, 5}), firstOf({3}), 0, {}};
    pay.bonus = sum({pay.post, pay.grade, pay.allowance});
    // The 30th of June itself still counts as the first half of the year.
    if (retired <= QDate(order_.year, 6, 30)) {
        pay.bonus /= 2;
        pay.remark = "6月30日之前到龄退休考核奖50%";
    }
    return pay;
}

Register::History Register::history(const common::PersonRows& assessments, const QString& person,
                                    Part part) const {
    History out;
    const auto [begin, end] = assessments.of(person);
    for (int i = begin; i < end; ++i) {
        const ado::Row row = assessments.rows.at(i);
        const int year = row.text(1).left(4).toInt();
        const QString result = codes_.description("CC", row.text(2)).trimmed();
        // The year becomes an index from 0 to 2: for 2023, 2021 goes to 0 and 2023 to 2. Later
        // years are kept out here, earlier ones by the condition with which the rows were read. Of
        // two results in one year the later row is shown.
        if (year <= order_.year) out.results[year - (order_.year - 2)] = shown(result);
        if (!adverseResults[part].contains(result)) continue;
        out.adverse += QString::number(year) + "年" + result;
        // Only an adverse result of the report's own year costs the bonus; one of the earlier
        // years is merely told in the remark.
        out.losesBonus = out.losesBonus || year == order_.year;
    }
    // Without a result for the report's year the bonus is lost as well, and this text replaces
    // whatever was gathered from earlier years.
    if (!out.results.last().isValid()) {
        out.adverse = QString("%1年无考核结果").arg(order_.year);
        out.losesBonus = true;
    }
    return out;
}

void Register::addLine(Part part, const ado::Row& person, const QString& post, Pay pay,
                       const History& history) {
    const bool hasWage = pay.bonus > 0;
    // Who has half a bonus keeps it, whatever the assessments say.
    if (part != Retired && pay.remark.isEmpty()) {
        pay.remark = history.adverse;
        if (history.losesBonus) {
            // Only positive amounts become 0, so blank cells stay blank.
            for (QVariant* wage : {&pay.post, &pay.grade, &pay.allowance})
                if (wage->toDouble() > 0) *wage = 0;
            pay.bonus = 0;
        }
    }
    // If the assessments already cost the bonus, their remark stands alone and the missing wage
    // isn't told.
    if (!hasWage && !history.losesBonus)
        pay.remark += QString(pay.remark.isEmpty() ? "" : "，") + "没有工资记录";
    const QVariantList money{pay.post, pay.grade, pay.allowance, pay.bonus};
    // Summed after the amounts were cleared, so the totals agree with the lines as shown.
    for (size_t i = 0; i < totals_.size(); ++i) totals_[i] += money[qsizetype(i)].toDouble();
    const QString department = codes_.description("UM", person.text(Department)).trimmed();
    // One value for each sheet column from 1 to 15, the thirteenth left empty. A value put in
    // between moves the columns on which save() relies.
    lines_.push_back({count() + 1,
                      person.text(Name).trimmed(),
                      shownDay(person, Birth),
                      codes_.description("AX", person.text(Sex)).trimmed(),
                      (department + " " + post).trimmed(),
                      QString::number(part + 1),
                      history.results[0],
                      history.results[1],
                      history.results[2],
                      pay.post,
                      pay.grade,
                      pay.allowance,
                      {},
                      pay.bonus,
                      pay.remark.isEmpty() ? QVariant() : pay.remark});
}

void Register::save(const QString& title, const QString& path) const {
    const ado::Turn::Part writing(Order::read, 1);
    workbook::Workbook sheet = openTemplate(order_, "年度考核结果");
    sheet.setCell(1, 1, title);
    sheet.setCell(2, 4, order_.UnitName);
    for (int i = 0; i < 3; ++i) sheet.setCell(4, 7 + i, QString::number(order_.year - 2 + i));
    // The totals are put into row 6 before saveAs() is given the lines that start in row 5.
    const int below = firstRow + 1;
    sheet.setCell(below, Post, totals_[0]);
    sheet.setCell(below, Grade, totals_[1]);
    sheet.setCell(below, Allowance, totals_[2]);
    sheet.setCell(below, Bonus, totals_[3]);
    sheet.saveAs(path, {firstRow, std::max(count(), fewestRows),
                        [&](int line) { return line < count() ? values(line) : QVariantList(); }});
}

}  // namespace reportkit
