/*
 * Computes the columns in which a person's main record describes the reform of 2006.
 * reformRecord() finds the post held in 2006 and the one before it, then hands them to one of
 * three builders, for civil servants, workers of organs or staff of institutions. Each builder
 * works out the former pay from post and years and, if there is a result, copies figures from that
 * wage change. The finished list is searched once more for counted years, which are noted in a
 * column of their own.
 */
#include "database/Amounts.h"
#include "database/Careers.h"
#include "database/Dictionary.h"
#include "reform/Values.h"

// What the main record of a person keeps about the reform of 2006: the state before it, and its result.
namespace database {

namespace {

int allowance(int wage) {
    // Fractions of sevenths are at least 1/7, so adding 0.99 before cutting off lifts each of them
    // to the next whole number and leaves exact ones alone: 700 gives 300, 701 gives 301.
    return int(wage * 3.0 / 7 + 0.99);
}  // a part of three sevenths, rounded up

// A column that the change doesn't have gives an empty value, not an error.
QVariant column(const WageChange& change, const char* name) {
    for (const auto& [each, value] : change.wage)
        if (each == name) return value;
    return {};
}

// The post held in 2006 and the one held in the year before it began. The members depend on each
// other in the order of their declaration: lower needs now, and the years need both. Either
// pointer may be null, and its years are then 0.
struct Posts {
    const Person::Appointment *now, *lower;
    int years, lowerYears;
    explicit Posts(const Person& person)
        : now(person.postIn(2006)),
          lower(now ? person.postIn(now->year - 1) : nullptr),
          years(now ? yearsTo2006(now->year) : 0),
          lowerYears(lower ? yearsTo2006(lower->year) : 0) {}
    // Needs a post in 2006; reformRecord() calls the builders only if there is one.
    QDate since() const { return {now->year, 5, 1}; }
    QDate lowerSince() const { return lower ? QDate(lower->year, 5, 1) : QDate(); }
};

Columns civilServant(const Person& person, const Posts& posts, const WageChange* result) {
    // Post 109 gives level 9 and grade 11, while level 14 would give 16 and is held at 15. Five
    // years in the post give step 1 + 5 / 2 = 3; from 26 years on it stays at 14.
    const int level = posts.now->post.mid(1).toInt(), years = yearsTo2006(person.start.year());
    const int step = std::min(14, 1 + posts.years / 2), grade = std::clamp(level + 2, 1, 15);
    const int postWage = formerPost(level).wage(step), gradeWage = formerGradeWage(grade);
    Columns out{{"C0117", posts.now->post},
                {"G0132", posts.since()},
                {posts.now->post.startsWith('1') ? "G0105" : "G0106", two(level)},
                {"G0107", two(grade)},
                {"G0108", gradeWage},
                {"G0109", 230},
                {"G0110", years},
                {"G0142", QString::number(step)},
                {"G0143", postWage},
                {"G0141", 230 + years + postWage + gradeWage}};
    // The rise of a pension follows the post, as long as nobody enters another one for it.
    if (person.category != "A003") out << std::pair{QString("C0105"), QVariant("03" + two(level - 3))};
    if (posts.lower) {
        out << Columns{{"C0118", posts.lower->post},
                       {"G0119", posts.lowerSince()},
                       {"C0191", posts.lowerYears},
                       {"C0104", posts.lowerYears - posts.years}};
        if (result) {
            // The grade and step that the reform would have given in the lower post, with the same
            // years of service. The local gradeWage hides the function of that name, hence the
            // qualified call below.
            const GradeStep lower = reformed(posts.lower->post.mid(1).toInt(), years, posts.lowerYears);
            out << Columns{{"C0193", two(lower.grade)},
                           {"C0192", two(lower.step)},
                           {"C0194", database::gradeWage(lower.grade, lower.step)}};
        }
    }
    // Without a result these columns are left out altogether instead of being written empty.
    if (result)
        out << Columns{{"E0106", column(*result, "E5806")},
                       {"E0104", column(*result, "E5804")},
                       {"E0103", column(*result, "E5803")},
                       {"E0105", column(*result, "E5805")}};
    return out;
}

Columns organWorker(const Posts& posts, const WageChange* result) {
    // The last digit of the post selects the former wages, 5 for 0205.
    const FormerWorker former = formerWorker(posts.now->post.right(1).toInt());
    // The part is reckoned on post and step wage together and then added to them: 700 gives 300
    // and a sum of 1000.
    const int step = std::min(14, 1 + posts.years / 2),
              part = allowance(former.post + former.steps.wage(step));
    Columns out{{"G0114", posts.now->post},
                {"G0115", posts.since()},
                {"C0105", posts.now->post},
                {"G0117", QString::number(step)},
                {"G0120", former.steps.wage(step)},
                {"G0121", former.post},
                {"G0122", part},
                {"G0141", former.post + former.steps.wage(step) + part}};
    if (posts.lower) out << Columns{{"C0122", posts.lower->post}, {"I0139", posts.lowerYears}};
    if (result)
        out << Columns{{"E0108", column(*result, "E5808")},
                       {"E0111", column(*result, "E5811")},
                       {"C0110", column(*result, "I5807")}};
    return out;
}

// A post grade as the reform names posts: 107 is 0306, 207 is 0101, 303 is 0202.
QString reformPost(const QString& grade) {
    // Management and workers count from one less than their grade, whereas professional grades
    // fall into bands: 210 is still 0102, 211 already 0103.
    const int number = grade.mid(1).toInt();
    if (grade.startsWith('1')) return "03" + two(number - 1);
    if (grade.startsWith('3')) return "02" + two(number - 1);
    return number <= 4    ? "0100"
           : number <= 7  ? "0101"
           : number <= 10 ? "0102"
           : number <= 12 ? "0103"
                          : "0104";
}

// The same facts stand in other columns for management, professional staff and workers.
struct Track {
    const char *kind, *post, *since, *years, *lower, *lowerYears, *grade, *wage, *scale, *scaleWage;
};
// In the order of the first digit of a post, 1 to 3, which institutionStaff() uses as index.
constexpr std::array<Track, 3> tracks{{
    {"11", "C0146", "C0150", "C0153", "C0160", "C0199", "C0176", "C0177", "C0178", "C0179"},
    {"12", "C0147", "C0151", "C0155", "C0161", "C0102", "C0180", "C0181", "C0182", "C0183"},
    {"13", "C0149", "C0152", "C0156", "C0164", "C0109", "C0184", "C0185", "C0186", "C0187"},
}};

Columns institutionStaff(const Posts& posts, const WageChange* result) {
    const int group = posts.now->post.left(1).toInt();
    // A post that begins with another digit than 1, 2 or 3 would reach beyond the array.
    const Track& track = tracks[size_t(group - 1)];
    const QString post = reformPost(posts.now->post);
    // Post 210 held for 6 years gives 180 + 25 * 3 + 8 * 6 = 303, of which the part is 130 and the
    // sum 433.
    const int former = 180 + 25 * (13 - posts.now->post.mid(1).toInt()) + 8 * posts.years,
              part = allowance(former);
    Columns out{{"C0170", post},
                {"C0105", post},
                {"C0128", track.kind},
                {track.post, post},
                {track.since, posts.since()},
                {track.years, posts.years},
                {"G0132", posts.since()},
                {"G0135", former},
                {"C0134", "11"},
                {"G0136", part},
                {"C0168", former + part},
                {"G0141", former + part}};
    if (posts.lower)
        out << Columns{{track.lower, reformPost(posts.lower->post)}, {track.lowerYears, posts.lowerYears}};
    if (result) {
        const QVariant wage = column(*result, "I5807"), scale = column(*result, "I5808"),
                       scaleWage = column(*result, "I5809");
        const int grade = posts.now->post.mid(1).toInt();
        // Codes by group: 107 becomes 117, 207 becomes 217 and 303 becomes 313. Management grade
        // 10 is written 11A, because the digits would make it 1110.
        const QString code =
            group == 1 && grade == 10
                ? "11A"
                : QString::number(group) + (group == 2 ? two(grade + 10) : "1" + QString::number(grade));
        // Post and wages are stored twice, in the columns of the track and in those that all three
        // tracks share, so both have to change together.
        out << Columns{{track.grade, code},     {track.wage, wage},
                       {track.scale, scale},    {track.scaleWage, scaleWage},
                       {"C0169", post},         {"I0106", column(*result, "C5806")},
                       {"C0172", scale},        {"I0107", wage},
                       {"I0108", scale},        {"I0109", scaleWage},
                       {"I0114", result->total}};
    }
    return out;
}

// Years that were counted follow the dates when somebody corrects them.
QVariant yearsCounted(const Columns& record) {
    // Gives a text such as ",G0102=20,C0101=6," with those columns that reform::countedYears
    // lists. Commas on both sides of an entry let it be found as a whole; without any entry a
    // single comma remains.
    QString out = ",";
    for (const auto& [name, value] : record)
        if (std::ranges::find(reform::countedYears, name, &reform::CountedYears::field) !=
            reform::countedYears.end())
            out += name + "=" + value.toString() + ",";
    return out;
}

}  // namespace

Columns reformRecord(const Person& person, const WageChange* result) {
    const int years = yearsTo2006(person.start.year());
    const Posts posts(person);
    // A0160 tells whether the record holds a result, 2 with one and 1 without.
    Columns out{{"G0102", years}, {"C0108", years}, {"C0101", posts.years}, {"A0160", result ? "2" : "1"}};
    if (result) out << std::pair{QString("E0175"), QVariant(result->total)};
    // Somebody without a post in 2006 keeps just the general columns above. A021 is asked first,
    // so its workers never reach the other two builders.
    if (posts.now)
        out << (person.category == "A021" ? organWorker(posts, result)
                : person.isCivilServant() ? civilServant(person, posts, result)
                                          : institutionStaff(posts, result));
    // Has to come last: it reads the columns collected so far, and years added later would be
    // missing from it.
    if (person.category != "A003") out << std::pair{QString("Filled"), yearsCounted(out)};
    return out;
}

}  // namespace database
