// Several engines know what somebody earns: Paydesk's businesses, the audit of what they report, the reminder
// before each January, and the library that works out whole careers. Random careers go through all of them;
// SUITE_CAREERS=200 looks at more than the usual ten of each category.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <map>
#include <random>

#include "common/Records.h"
#include "common/Tables.h"
#include "duewatch/YearCheck.h"
#include "exchange/tests/ReportingUnit.h"
#include "postmove/Histories.h"
#include "signoff/CBusiness.h"
#include "standards/Limits.h"

using common::Values;

namespace {

constexpr int firstYear = 2022, lastYear = 2026;  // before, the library alone works out the wages

// Pads to two digits, 8 to "08". Codes are compared as text below, which works only if they are
// equally long.
QString digits(int number) {
    return QString("%1").arg(number, 2, 10, QChar('0'));
}

// One invented person. The functions below fill it by chance, Engines::store() writes it into the
// unit's database, and text() tells it when engines disagree. The posts stand in order of time.
struct Career {
    QString name, kind, education;  // kind: of his first order
    QDate start;
    Values main, wage;  // more of his record, and what the reform of 2006 gave
    struct Post {
        QDate since;
        QString code;
        bool isFirst = false;  // entered before he is confirmed
    };
    std::vector<Post> posts;
    // By year; the first character tells the sort of staff, the last one the result itself.
    std::map<int, QString> results;  // of the yearly assessments
    int late = 0;                    // the officer forgets him in this January

    // Those who began before 2006 start from a wage of the reform, the others as newcomers whose
    // first wage is worked out.
    bool isReformed() const { return start.year() < 2006; }
    QString text() const;
};

QString Career::text() const {
    QStringList out{name, kind, "学历" + education, start.toString("参加工作yyyy-MM-dd")};
    for (const auto& [column, value] : main.asKeyValueRange()) out << column + "=" + value.toString();
    for (const auto& [column, value] : wage.asKeyValueRange()) out << column + "=" + value.toString();
    for (const Post& post : posts) out << post.since.toString("yyyy-MM-dd职务") + post.code;
    // Lists what can hold up a rise: years whose result ends in something above 2, so "13" in 2010
    // gives " 2010", and years without an assessment, marked as such.
    QString failed;
    for (const auto& [year, result] : results)
        if (result.right(1) > "2") failed += " " + QString::number(year);
    for (int year = std::max(2006, start.year()); year <= lastYear; ++year)
        if (!results.contains(year)) failed += " " + QString::number(year) + "(无)";
    out << "不合格：" + failed;
    if (late) out << "漏办：" + QString::number(late);
    return out.join("，");
}

// The same ones on every machine.
class Chance {
  public:
    // One Chance makes all careers of a run in sequence. One more or one fewer draw anywhere
    // changes all that follows.
    explicit Chance(unsigned seed) : numbers_(seed) {}
    // Both ends are included: from(3, 5) adds a remainder of 0 to 2 to 3. first mustn't be greater
    // than last. A plain remainder is used because the standard fixes the output of mt19937 but
    // not that of its distributions.
    int from(int first, int last) { return first + int(numbers_() % unsigned(last - first + 1)); }
    bool once(int in) { return from(1, in) == 1; }
    template <typename List>
    auto one(const List& list) {
        // Returns a copy. The list mustn't be empty.
        return *(std::begin(list) + from(0, int(std::size(list)) - 1));
    }

  private:
    std::mt19937 numbers_;
};

// What all kinds of staff have in common.
Career begin(Chance& chance, char passed) {
    Career out;
    out.education = chance.one(std::array{"00", "01", "02", "04", "05", "07", "11"});
    // Half of them begin from 1978 to 2004, half from 2008 to 2021. Nobody begins in the years
    // right around the reform, nor in those that the businesses are played through for.
    const int year = chance.once(2) ? chance.from(1978, 2004) : chance.from(2008, firstYear - 1);
    // Up to the 15th, which exists in each month.
    out.start = QDate{year, chance.from(1, 12), chance.from(1, 15)};
    // About one year in twelve has no assessment. The year of entry gets 5; of the others one in
    // seven gets 3 or 4 and the rest 1 or 2. With '1' for passed a good year reads "11" or "12".
    for (int each = std::max(2006, year); each <= lastYear; ++each)
        if (!chance.once(12))
            out.results[each] = QString(passed) + (each == year     ? "5"
                                                   : chance.once(7) ? chance.one(std::array{"3", "4"})
                                                                    : chance.one(std::array{"1", "2"}));
    return out;
}

// Better posts every few years, now and then a worse one; the best stands first. In some January the officer
// forgets somebody, when nothing else happens to him in that year.
void appoint(Chance& chance, Career& career, const QStringList& posts, int held) {
    // For a list of one post this is 0, for the empty one of the athletes -1. Both conditions on
    // last > 0 then skip the posts, so nothing is taken from an empty list.
    const int last = int(posts.size()) - 1;
    // Whose probation takes a year may be confirmed in another post than the usual one.
    if (!career.isReformed() && last > 0 && career.education <= "05" && career.kind != "19" && chance.once(2))
        career.posts.push_back(
            {career.start.addMonths(12), posts[std::clamp(held + chance.from(-3, 1), 0, last)], true});
    // No change before the fourth year after the start or after 2006, and at least two years
    // between changes. Hence a year holds no more than one of them, which appointments() relies
    // on.
    int year = std::max(2006, career.start.year() + 2);
    while (last > 0 && (year += chance.from(2, 9)) <= lastYear) {
        // A smaller index is a better post. Six of the seven numbers move up by one or two, the -1
        // moves down: from 5 to 4 or 3, or to 6. The clamp keeps the ends of the list.
        held = std::clamp(held - chance.one(std::array{1, 1, 1, 1, 2, 2, -1}), 0, last);
        career.posts.push_back({QDate{year, chance.from(1, 12), chance.from(1, 28)}, posts[held]});
    }
    // The last year is left out, so that a January remains in which the rise can be made good.
    const int late = chance.from(firstYear, lastYear - 1);
    if (chance.once(4) && std::ranges::none_of(career.posts, [&](const Career::Post& post) {
            return post.since.year() == late;
        }))
        career.late = late;
}

Career civilServant(Chance& chance) {
    Career out = begin(chance, '1');
    QStringList posts;  // "1" leading, "2" others
    // posts[0] is post 5 and posts[7] post 12. Above 10 there are no leading ones; up to there one
    // in three is, so the codes look like "105" or "212".
    for (int post = 5; post <= 12; ++post) posts << (post <= 10 && chance.once(3) ? "1" : "2") + digits(post);
    int held = 5;
    if (out.isReformed()) {
        held = chance.from(2, 7);
        // posts[held] is post held + 5, and its grades stand at index held + 4, counting from 0.
        // Smaller numbers are higher grades: for a range from 14 to 20 the draw goes from max(14,
        // 16) to 20, at most four above the lowest.
        const standards::GradeRange& range = standards::postGrades[size_t(held) + 4];
        const QString grade = digits(chance.from(std::max(range.highest, range.lowest - 4), range.lowest)),
                      step = digits(chance.from(1, 4));
        out.kind = "11";
        out.posts.push_back({QDate(2000, 5, 1), posts[held]});
        out.main = {{"C0117", posts[held]},
                    {"C0108", 2007 - out.start.year()},
                    {"C0101", 7},
                    {"E0106", grade},
                    {"E0104", step}};
        out.wage = {{"E5806", grade}, {"E5804", step}};
    } else {
        // Education codes have two digits, so comparing them as text keeps their order.
        out.kind = out.education < "02" ? "1B" : "15";
    }
    appoint(chance, out, posts, held);
    return out;
}

// A sort of staff in institutions: kind for those who were there at the reform, probation and
// graduate for newcomers by education. best and lowest bound the numbers of its posts; the last
// three name the card columns and the code that the reform reads.
struct Group {
    const char *kind, *probation, *graduate;
    char posts;  // 1 of "108"
    int best, lowest;
    const char *post, *postClass, *grade;  // in 2006
};
constexpr Group groups[]{
    {"21", "25", "2E", '1', 4, 10, "C0146", "03", "C0176"},
    {"22", "26", "2F", '2', 4, 13, "C0147", "01", "C0180"},
    {"23", "29", "29", '3', 1, 5, "C0149", "02", "C0184"},
    {"24", "2A", "2A", '3', 6, 6, "C0149", "02", "C0184"},
};

Career staff(Chance& chance) {
    Career out = begin(chance, '2');
    const Group group = chance.one(groups);
    QStringList posts;
    // Best first, as appoint() expects: '1' with 4 to 10 gives "104" to "110".
    for (int grade = group.best; grade <= group.lowest; ++grade) posts << group.posts + digits(grade);
    if (chance.once(3)) out.main["C9539"] = chance.one(std::array{"100", "30"});
    if (chance.once(5)) out.main["A8100"] = "15";
    int held = int(posts.size()) - 1;
    if (out.isReformed()) {
        // From the lower half, to leave room for promotions: with seven posts held is 3 to 6.
        held = chance.from(held / 2, held);
        const int grade = group.best + held;
        const QString scale = digits(chance.from(12, 22));
        // Professional posts have grades 1 to 4, 5 to 7, 8 to 10, 11 and 12, 13.
        const int post =
            group.posts == '2' ? (grade > 4) + (grade > 7) + (grade > 10) + (grade > 12) : grade - 1;
        out.kind = group.kind;
        out.posts.push_back({QDate(2000, 5, 1), posts[held]});
        out.main.insert({{group.post, group.postClass + digits(post)},
                         {group.grade, group.posts + digits(10 + grade)},
                         {"C0172", scale},
                         {"C0108", 2007 - out.start.year()}});
        out.wage = {{"C5806", posts[held]}, {"I5808", scale}};
    } else {
        out.kind = out.education < "02" ? group.graduate : group.probation;
    }
    appoint(chance, out, posts, held);
    return out;
}

Career organWorker(Chance& chance) {
    Career out = begin(chance, '2');
    // Best first again, so "1" at index 4 is where technical workers start and "6" at index 5
    // stands for those without a grade.
    const QStringList grades{"5", "4", "3", "2", "1", "6"};  // the last one is no technical grade
    int held = chance.once(3) ? 5 : 4;
    out.kind = held == 5 ? "19" : "16";
    if (out.isReformed()) {
        // A technical worker of the reform may hold more than the lowest grade. The index also
        // makes the card's code: 3 gives grade "2" and "0203".
        if (held == 4) held = chance.from(2, 4);
        const QString step = digits(chance.from(1, 8));
        out.kind = held == 5 ? "14" : "13";
        out.posts.push_back({QDate(2000, 5, 1), grades[held]});
        out.main = {{"G0114", "02" + digits(held)}, {"E0108", step}, {"C0108", 2007 - out.start.year()}};
        out.wage = {{"E5808", step}};
    }
    appoint(chance, out, grades, held);
    return out;
}

// Winners of a provincial championship.
Career athlete(Chance& chance) {
    Career out = begin(chance, '2');
    // Steps count from 1, the table from 0.
    const int step = chance.from(1, 12), basic = standards::athleteSteps[size_t(step) - 1];
    out.kind = "51";
    out.main = {{"A8100", "18"}, {"A3104", "101"}, {"A3105", "113"}, {"A3103", 730}};
    if (out.isReformed()) {
        // C0174 is the sum of the basic amount and the 730 that also stands in A3103 and I5819.
        out.main.insert({{"E0104", digits(step)}, {"A3102", basic}, {"C0174", basic + 730}});
        out.wage = {{"I5817", digits(step)}, {"I5818", basic}, {"I5819", 730}};
    }
    // With no posts this draws nothing but the forgotten January.
    appoint(chance, out, {}, 0);
    return out;
}

// What the test has to know about a category: how to invent a career, where its posts are kept,
// and which businesses move it. position and wage are pieces of a select list in which w is the
// table of wages, as in wages() and positions().
struct Category {
    const char *name, *id;
    Career (*career)(Chance&);
    const char *posts, *since, *code;  // the set of the posts
    QStringList yearly;
    const char *appointment, *position, *wage;  // what pays him: grade or scale, and the amounts
};
const Category categories[]{
    {"civilServants",
     "A001",
     civilServant,
     "A007",
     "A0707",
     "A0724",
     {"1、正常晋升工资", "8、级别晋升工资"},
     "01、职务变动",
     "w.E5806,w.E5804",
     "w.E5803,w.E5805,w.C5804,w.E5831"},
    {"staff",
     "A002",
     staff,
     "A030",
     "C3002",
     "C3008",
     {"2、正常晋升工资"},
     "02、岗位变动",
     "w.I5808",
     "w.C5806,w.I5807,w.I5809,w.C5804,w.E5831"},
    {"athletes",
     "A002",
     athlete,
     "A030",
     "C3002",
     "C3008",
     {"9、运动员年度升档"},
     "02、岗位变动",
     "w.I5817",
     "w.I5818,w.I5819,w.C5804"},
    {"organWorkers",
     "A021",
     organWorker,
     "A013",
     "C1301",
     "A1305",
     {"3、正常晋升工资"},
     "03、技术等级变动",
     "w.E5808",
     "w.E5811,w.I5807,w.C5804,w.E5831"},
};

// GoogleTest finds this function and prints the name; without it it would show the bytes of the
// struct.
void PrintTo(const Category& category, std::ostream* out) {
    *out << category.name;
}

// Plays a reporting unit and its superior office. unit.cn holds everybody from the start, cn gets
// a person at his first business. Both follow the server time that goTo() sets, so the order of
// the steps in the test is the order of the years.
class Engines : public testing::TestWithParam<Category> {
  protected:
    Engines() {
        office.open(cn);
        unit.category = category().id;
        // The seed is the same for each category and run, so a larger SUITE_CAREERS only adds
        // people: the first ten stay who they were.
        Chance chance(41);
        // Without the variable its value is 0, and ten are made; a smaller number doesn't go below
        // ten.
        for (int i = 1; i <= qMax(10, qEnvironmentVariableIntValue("SUITE_CAREERS")); ++i) {
            careers.push_back(category().career(chance));
            // The name is also his key A0100, as add() shows. That is why names can be used in
            // queries for either column.
            careers.back().name = "人员" + digits(i);
            store(careers.back());
        }
        for (const ado::Row row : unit.cn.Execute(
                 "select BIName from GZ_BusinessItem where BusinessID=4 and Typeid=? order by BIName desc",
                 {category().id}))
            beginning << row.text(0);
    }

    static const Category& category() { return GetParam(); }
    static QString table(const QString& set) { return common::SetTable(set, category().id).name(); }

    void add(const Career& career, const QString& set, const Values& values) {
        common::Records(unit.cn, {set, category().id}).add({"0101", career.name}, values);
    }
    void store(const Career& career) {
        add(career, "A001", {{"A0101", career.name}, {"A0141", career.start}, {"G0144", career.education}});
        common::Records(unit.cn, {"A001", category().id}).update({"0101", career.name}, 100, career.main);
        add(career, "A004", {{"A0405", career.education}, {"A0430", career.start.addMonths(-1)}});
        for (const auto& [year, result] : career.results)
            add(career, "A025", {{"A2510", QDate(year, 12, 1)}, {"A2520", result}});
        // Later posts aren't known yet. They are entered in their own year by the test or by
        // appointments().
        for (const Career::Post& post : career.posts)
            if (post.since.year() < firstYear) add(career, category().posts, postValues(post));
        begin(career);
    }
    // With his first order alone. That of a newcomer gives way to what the library works out.
    void begin(const Career& career) {
        // Orders and wages are joined by ID in wages(), so both sets are emptied together. Called
        // a second time before the library's final run, this brings back the same point of
        // departure as at first.
        for (const char* set : {"A055", "A058"})
            unit.cn.Execute("delete from " + table(set) + " where A0100=?", {career.name});
        const bool isReformed = career.isReformed();
        add(career, "A055",
            {{"A5510", career.kind},
             {"A5515", isReformed ? "21" : "43"},
             {"A5545", isReformed ? QDate(2006, 7, 1) : career.start},
             {"E5504", "2006"},
             {"E5507", "2006"},
             {"M5510", isReformed ? QVariant() : postmove::computedOrder}});
        add(career, "A058", career.wage);
    }
    static Values postValues(const Career::Post& post) {
        // The other categories keep the code whole. For civil servants it is split: "205" becomes
        // A0724 "05" and E0705 "3", and a code that begins with 1 gives E0705 "1".
        if (QString(category().id) != "A001")
            return {{category().since, post.since}, {category().code, post.code}};
        return {
            {"A0707", post.since}, {"A0724", post.code.mid(1)}, {"E0705", post.code[0] == '1' ? "1" : "3"}};
    }

    static int year() { return ado::serverTime().date().year(); }
    static void goTo(int year, int month, int day) {
        ado::setServerTime(QDateTime(QDate(year, month, day), QTime(8, 0)));
    }
    QString everybody() const {
        return "select B0110+A0100 from " + table("A001") + " where A0101 like '人员%'";
    }
    // The name has to be one of careers, as the result of the search is used directly.
    const Career& of(const QString& name) const { return *std::ranges::find(careers, name, &Career::name); }

    // The first disagreement about a person is told; the others follow from it.
    void disagree(const QString& name, const QString& what) {
        // told[name] starts as false, and exchange() returns that once while setting it, so
        // further disagreements about him are dropped.
        if (std::exchange(told[name], true)) return;
        ADD_FAILURE() << what.toStdString() << "\n" << of(name).text().toStdString();
    }

    void computeCareers() {
        const postmove::Histories found =
            postmove::computeHistories(unit.cn, category().id, common::PersonKeys(unit.cn, everybody()));
        // A random career must be complete enough for the library: a missing entry or a remark
        // fails the test by its text.
        EXPECT_EQ((found.missing + found.remarks).join('\n').toStdString(), "");
    }

    // What each was paid from when on: the last record of a day counts.
    using Wages = std::map<QDate, QString>;
    std::map<QString, Wages> wages() {
        std::map<QString, Wages> out;
        // Orders with something in Status2 are left out. Sorted by ID, a later record of the same
        // day overwrites the earlier one in the map. The left join keeps an order that has no wage
        // record.
        const ado::Recordset found =
            unit.cn.Execute("select o.A0100,o.A5545,o.A5510," + QString(category().position) + "," +
                            category().wage + " from " + table("A055") + " o left join " + table("A058") +
                            " w on w.B0110=o.B0110 and w.A0100=o.A0100 and w.ID=o.ID "
                            "where o.A0100 like '人员%' and isnull(o.Status2,'')='' order by o.A0100,o.ID");
        for (const ado::Row row : found) {
            QStringList values;
            // Starts at 2, so the kind of the order is compared along with position and amounts.
            // Null, empty and zero all become "-", since engines may differ in which of them they
            // write.
            for (int i = 2; i < int(found.columns().size()); ++i)
                values << (row.value(i).toDouble() == 0 ? "-" : row.text(i).trimmed());
            out[row.text(0)][row.date(1).date()] = values.join(' ');
        }
        return out;
    }
    static QString on(const Wages& wages, const QDate& day) {
        // The first order after the day, then one back: with orders of 1 January and 1 June, a day
        // in May gives January's, and 1 June gives its own. Before the first order the text is
        // empty.
        const auto next = wages.upper_bound(day);
        return next == wages.begin() ? "" : std::prev(next)->second;
    }
    // Grade and step, or scale, as they are now.
    std::map<QString, QStringList> positions() {
        std::map<QString, QStringList> out;
        const ado::Recordset found =
            unit.cn.Execute("select w.A0100," + QString(category().position) + " from " + table("A058") +
                            " w where left(w.Status,1)='1' and w.A0100 like '人员%'");
        for (const ado::Row row : found)
            for (int i = 1; i < int(found.columns().size()); ++i) out[row.text(0)] << row.text(i).trimmed();
        return out;
    }
    // What the reminder says that they will be in a year.
    std::map<QString, QStringList> remind(int year) {
        const auto standards = standards::Standards::open(unit.cn);
        // The check leaves its findings in A011, and the query below reads them. Who isn't found
        // there keeps his present position.
        duewatch::YearCheck(unit.cn, category().id, *standards).run(everybody(), year);
        auto out = positions();
        for (const ado::Row row :
             unit.cn.Execute("select A0100,C1101,C1102 from " + table("A011") +
                             " where left(Status,1)='1' and isnull(C1109,'')<>'' and A0100 like '人员%'")) {
            QStringList& position = out[row.text(0)];
            // A position of one value is a scale, which rises by one, "12" to "13". Grade and step
            // are taken from the reminder as a pair, for either may change.
            if (position.size() == 1)
                position = {digits(position[0].toInt() + 1)};
            else
                position = {row.text(1).trimmed(), row.text(2).trimmed()};
        }
        return out;
    }

    // The superior office has them too, as they were before their first change.
    void introduce(const QStringList& names) {
        for (const QString& name : names) {
            // Whoever is there already has his record from earlier businesses and must not be
            // copied over. The GZ_ tables are left out, because what belongs to a business travels
            // in the report.
            if (cn.value("select A0100 from " + table("A001") + " where A0100=?", {name}).isValid()) continue;
            for (const QString& each : common::tablesOfCategory(cn, category().id))
                if (!each.startsWith("GZ_")) common::copyRows(unit.cn, each, cn, each, "A0100=?", {name});
        }
    }
    // A business from the unit to the superior office and back.
    void settle(const QString& item, const QStringList& names, const QString& entered = {}) {
        // The steps depend on each other: the office needs the people as they were before
        // compute() changes them in the unit, report() writes the file that is received, and the
        // filed answer has to go back so that the next business starts from decided wages.
        if (names.isEmpty()) return;
        unit.id = unit.cn.value("select BusinessID from GZ_BusinessItem where BIName=?", {item}).toInt();
        unit.item = item;
        unit.entered = entered;
        SCOPED_TRACE((QString::number(year()) + " " + item).toStdString());
        introduce(names);
        EXPECT_EQ(unit.compute(names), names.size());
        unit.report();
        signoff::CBusiness business(cn, "SA");
        exchange::Package report(unit.file);
        business.receive(report, common::Rights::everything());
        EXPECT_EQ(business.calculate().names.join('\n').toStdString(), "");
        signoff::Wording wording(cn);
        // The office works out the wages by itself; what it finds wrong in the unit's figures
        // counts as a disagreement between two engines.
        for (const signoff::Finding& finding : business.audit())
            if (!finding.passes()) disagree(finding.name, wording.reason(finding));
        const QString answer = unit.folder.filePath("answer");
        business.file(business::Filing::Append, [&](const QByteArray& packed) {
            exchange::Package::store(packed, answer);
            return true;
        });
        exchange::Package decided(answer);
        unit.sent.takeAnswer(decided);
    }
    QStringList due(const QString& item) {
        // The rule is a subquery that yields keys of unit and person. Asked anew for each
        // business, it sees what the one before has changed.
        const QString rule =
            unit.cn.value("select LimitExpr from GZ_BusinessItem where BIName=?", {item}).toString();
        QStringList out;
        for (const ado::Row row :
             unit.cn.Execute("select A0101 from " + table("A001") +
                             " where A0101 like '人员%' and B0110+A0100 in (" + rule + ") order by A0100"))
            if (of(row.text(0)).late != year()) out << row.text(0);
        // The forgotten person is passed over during his whole year, in january() and in
        // expectStandards() alike.
        return out;
    }
    void january() {
        QStringList items = category().yearly;
        // Civil servants have two yearly businesses. In odd years they come in reverse order, so
        // both orders are tried.
        if (year() % 2) std::ranges::reverse(items);
        for (const QString& item : items) settle(item, due(item));
    }
    // Whatever gave somebody his wage, it's that of the standards. A post that was entered isn't paid at
    // once.
    void expectStandards() {
        // This business is for those whose wage doesn't match the standards, so nobody may be due
        // for it.
        const QString item =
            unit.cn
                .value("select BIName from GZ_BusinessItem where BusinessID=5 and Typeid=?", {category().id})
                .toString();
        for (const QString& name : due(item)) disagree(name, QString("%1年：现工资不是现行标准").arg(year()));
    }
    void appointments() {
        QStringList names;
        QMap<QString, QString> entered;
        for (const Career& career : careers)
            for (const Career::Post& post : career.posts)
                if (post.since.year() == year() && !post.isFirst) {
                    // On odd days the post is in the set before the business begins, on even days
                    // it comes with the business alone.
                    names << career.name;
                    // Personnel has entered some of them before.
                    if (post.since.day() % 2) add(career, category().posts, postValues(post));
                    // Collects a branch for each person, so that one update enters all posts: set
                    // C3002=case A0100 when '人员01' then his date, and so on, end.
                    for (const auto& [column, value] : postValues(post).asKeyValueRange())
                        entered[column] += " when '" + career.name + "' then '" + value.toString() + "'";
                }
        QStringList changes;
        for (const auto& [column, values] : entered.asKeyValueRange())
            changes << column + "=case A0100" + values + " end";
        // A case without else gives null for a person that isn't listed, so the where clause has
        // to confine the update to records of this business. If nobody has a post this year,
        // settle() returns before the text is used.
        settle(category().appointment, names,
               "update " + table(category().posts) + " set " + changes.join(',') +
                   " where left(Status,1)='1' and Status2<>''");
    }

    testing::ReportingUnit unit;
    testing::Installation office;
    ado::Connection cn;
    std::vector<Career> careers;
    QStringList beginning;  // businesses of those on probation
    std::map<QString, bool> told;
};

// First the library works out the careers up to 2021. Then the years are played through with
// reminder, January businesses, confirmations and appointments. Finally the library computes the
// same careers in one go from the first order, and the two histories are compared month by month.
TEST_P(Engines, Agree) {
    goTo(firstYear - 1, 12, 31);
    computeCareers();
    for (int year = firstYear; year <= lastYear; ++year) {
        goTo(year - 1, 12, 31);
        // Taken on the last day of the old year, before the businesses change the positions that
        // it speaks about.
        const auto reminded = remind(year);
        goTo(year, 1, 10);
        january();
        // Who is forgotten this year hasn't had the rise that he was reminded of, and a year later
        // he may catch up on two, so both years are left out for him.
        for (auto& [name, position] : positions())
            if (const int late = of(name).late;
                late != year && late != year - 1 && position != reminded.at(name))
                disagree(name, QString("%1年1月：办理后%2，提醒%3")
                                   .arg(year)
                                   .arg(position.join('/'), reminded.at(name).join('/')));
        january();  // who was forgotten last year may have another rise now
        // By this day the twelve months of those who began in the year before are over. Their
        // posts are entered first, because the confirmation that follows reads them.
        goTo(year, 12, 20);
        for (const Career& career : careers)
            for (const Career::Post& post : career.posts)
                if (post.since.year() == year && post.isFirst)
                    add(career, category().posts, postValues(post));
        for (const QString& item : beginning) settle(item, due(item));
        expectStandards();
        appointments();
        expectStandards();
    }
    goTo(lastYear, 12, 31);
    // Has to be read before begin() deletes the orders and wages of the businesses.
    const auto paid = wages();
    for (const Career& career : careers) begin(career);
    computeCareers();
    const auto computed = wages();
    for (const Career& career : careers)
        for (QDate month(firstYear, 1, 1); month.year() <= lastYear; month = month.addMonths(1)) {
            const QString here = on(paid.at(career.name), month), there = on(computed.at(career.name), month);
            if (here != there)
                disagree(career.name, month.toString("yyyy年M月：") + "办理" + here + "，调动计算" + there);
        }
}

// One run for each category, with its name in the name of the test, so that a single category can
// be chosen by a filter.
INSTANTIATE_TEST_SUITE_P(Categories, Engines, testing::ValuesIn(categories),
                         [](const auto& info) { return info.param.name; });

}  // namespace
