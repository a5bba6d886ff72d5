/*
 * Fills the tables of wage standards from constants and resource files, and creates the standards
 * that are views of constants. fillStandards lets its helpers queue rows through Into in one
 * shared Batch, which reaches the database only with the write at its end, so the tables must
 * exist by then. The reform tables are computed in advance for each combination of post, years and
 * years in post, so that a lookup by key replaces the calculation. createFixedStandards needs no
 * tables, as its views select literals, and createStandardsFile makes a separate file from its own
 * SQL resource.
 */
#include <QFile>

#include "ado/Connection.h"
#include "database/Amounts.h"
#include "database/Batch.h"
#include "database/Create.h"
#include "database/Dictionary.h"
#include "postmove/InstitutionStaff.h"
#include "standards/StaffKinds.h"
#include "standards/StandardsFile.h"

namespace database {

namespace {

// Inserts whole rows into one table.
class Into {
  public:
    // Holds only a reference to the batch, so copies passed by value still add to the same one,
    // and the batch must outlive them.
    Into(Batch& batch, const QString& table) : batch_(batch), table_(table) {}
    void operator()(const QVariantList& row) {
        // The statement is built from the first row and kept, so later rows of the same object
        // need as many values. Three values give "?,?,?," and, without the last comma, "?,?,?". As
        // no columns are named, the values must follow the order of the table's columns.
        if (insert_.isEmpty())
            insert_ =
                "insert into " + table_ + " values(" + QString("?,").repeated(row.size()).chopped(1) + ")";
        batch_.add(insert_, row);
    }

  private:
    Batch& batch_;
    QString table_, insert_;
};

QVariantList stepRow(const QVariantList& first, const Steps& steps, int columns) {
    QVariantList row = first;
    // Steps count from 1. Those past steps.count become NULL, so every row has the same width:
    // with 14 columns and 10 steps, the last four are NULL.
    for (int i = 1; i <= columns; ++i) row << (i <= steps.count ? QVariant(steps.wage(i)) : QVariant());
    return row;
}

// --- reform tables ---

void civilServants(Into into) {
    for (int post = 1; post <= 12; ++post)
        for (int years = 0; years <= 48; ++years)
            for (int inPost = 0; inPost <= 16; ++inPost) {
                const GradeStep result = reformed(post, years, inPost);
                // Grade and step are joined into one value, after the three that form the key. The
                // loops give 12 * 49 * 17 = 9996 rows.
                into({two(post), two(years), two(inPost), two(result.grade) + two(result.step)});
            }
}

void organTechnicalWorkers(Into into) {
    for (int grade = 0; grade <= 4; ++grade)
        for (int years = 0; years <= 48; ++years)
            for (int inPost = 0; inPost <= 16; ++inPost)
                into({two(grade + 11), two(years), two(inPost),
                      two(reformedWorkerStep(grade, years, inPost))});
}

void organOrdinaryWorkers(Into into) {
    for (int years = 0; years <= 48; ++years) into({two(years), two(reformedWorkerStep(5, years, 0))});
}

// Grade 1 is the highest post, while reformedScale counts from the lowest. Of 10 posts, the first
// is stored as 11 and computed as 9, the last is stored as 20 and computed as 0. The bounds of
// both loops are inclusive, so 47 years make 48 rows for each time in post.
void institutionPosts(Into into, int posts, int mostYears, int mostInPost, int highestScale) {
    for (int grade = 1; grade <= posts; ++grade)
        for (int years = 0; years <= mostYears; ++years)
            for (int inPost = 0; inPost <= mostInPost; ++inPost)
                into({two(grade + 10), two(years), two(inPost),
                      two(reformedScale(posts - grade, years, inPost, highestScale))});
}

void institutionOrdinaryWorkers(Into into) {
    // Ordinary workers have a single post, so they are computed as rank 0, the same as the lowest
    // post in institutionPosts.
    for (int years = 0; years <= 60; ++years)
        for (int inPost = 0; inPost <= 60; ++inPost)
            into({two(years), two(inPost), two(reformedScale(0, years, inPost, 40))});
}

void scales(Into into, const auto& wages) {
    for (size_t i = 0; i < wages.size(); ++i) into({two(int(i) + 1), wages[i]});
}

void formerWages(Batch& all) {
    Into grade(all, "tjGwy_jbgz"), post(all, "tjGwy_zwgz"), worker(all, "tjJggr_gwgz");
    for (int i = 1; i <= 15; ++i) grade({two(i), formerGradeWage(i)});
    // Kind 1 asks postWage with true and kind 2 with false. A post without a wage of that kind
    // gets no row, while both kinds of one post share the same steps.
    for (int i = 1; i <= 12; ++i)
        for (const int kind : {1, 2})
            if (postWage(i, kind == 1) > 0)
                post(stepRow({QString::number(kind) + two(i)}, formerPost(i), 14));
    for (int i = 0; i <= 5; ++i)
        worker(stepRow({"02" + two(i), formerWorker(i).post}, formerWorker(i).steps, 14));
}

void reformRules(Batch& all) {
    Into into(all, "ZZ_TABLE_SY");
    // A line is a number, a word and the rest, which may contain spaces: "3 AB c d" gives 3, "AB"
    // and "c d". Lines that start with # are comments.
    for (const QString& line : resource("reform.txt").split('\n', Qt::SkipEmptyParts))
        if (!line.startsWith('#'))
            into({line.section(' ', 0, 0).toInt(), line.section(' ', 1, 1), line.section(' ', 2)});
}

void probation(Batch& all) {
    Into into(all, "zz_syq");
    for (const Education& education : educations) {
        // The first value is one text that lists several quoted codes, not a code of its own, so
        // each education needs just one row for staff and one for workers.
        into({"'15','25','26'", education.codes, education.staff});
        into({"'17','27'", education.codes, education.worker});
    }
    // Workers in their first six months, and ordinary workers after them
    into({"'16','19','29','2A'", "", 450});
    into({"'18','28'", "", 550});
}

// The position that follows a probation, by education and kind of staff.
void positionsOnConfirmation(Into into) {  // TYPEID, XLCODE, ZW, JB, DC, GWDJ, XJ, MONTHS
    const QVariant none;
    for (size_t i = 0; i < educations.size(); ++i) {
        const Education& e = educations[i];
        // These depend on the order of educations: places 0 to 3 are university, 4 is college and
        // the rest are below. Inserting an entry there shifts the limits here and in the rows
        // below.
        const int toUniversity = i <= 3, toCollege = i == 4, staffMonths = 12, ordinaryMonths = 18;
        for (const QString& code : QString(e.codes).split(',')) {
            // One education can stand for several codes, and each gets its own rows. Pieces that
            // aren't two characters long are dropped, such as the empty one that an empty list
            // splits into.
            if (code.size() != 2) continue;
            into({"JG_GWY_SYQ", code, two(e.post), two(e.grade), two(e.step), none, none, staffMonths});
            into({"JG_JSGR_SYQ", code, "15", none,
                  toUniversity ? "03"
                  : toCollege  ? "02"
                               : "01",
                  none, none, e.workerMonths});
            into({"JG_PTGR_SYQ", code, "16", none, "01", none, none, ordinaryMonths});
            // The limit is 4 here, so college counts with university, unlike in the technical row
            // below, which separates place 0, places 1 to 3 and the rest.
            into({"SY_XZGL_SYQ", code, i <= 4 ? "17" : "18", none, none, i <= 4 ? "19" : "20", two(e.scale),
                  staffMonths});
            into({"SY_ZYJS_SYQ", code,
                  i == 0   ? "13"
                  : i <= 3 ? "14"
                           : "15",
                  none, none,
                  i == 0   ? "20"
                  : i <= 3 ? "22"
                           : "23",
                  two(e.scale), staffMonths});
            into({"SY_JSGR_SYQ", code, "15", none, none, "15", two(e.workerScale), e.workerMonths});
            into({"SY_PTGR_SYQ", code, "16", none, none, "16",
                  toUniversity ? "04"
                  : toCollege  ? "03"
                               : "01",
                  ordinaryMonths});
        }
    }
}

// What the rules fix for everybody. A formula finds it like a standard, and nobody changes it.
void createFixedStandard(ado::Connection& cn, const QString& name, const QString& key, const QString& value,
                         const QList<std::pair<QString, int>>& rows) {
    // Each row becomes a select of literals: code 01 with amount 50, key dc and value jt gives
    // "select '01' as dc,50 as jt". The list mustn't be empty, as the view would then have no
    // select at all.
    QStringList selects;
    for (const auto& [code, amount] : rows)
        selects << "select '" + code + "' as " + key + "," + QString::number(amount) + " as " + value;
    cn.Execute("create view " + name + " as " + selects.join(" union all "));
}

}  // namespace

void fillStandards(ado::Connection& cn) {
    Batch all;
    formerWages(all);
    probation(all);
    positionsOnConfirmation({all, "ZZ_SYQ_POSITION"});
    reformRules(all);
    Into retired(all, "ZZ_LTX_ZJBZ");
    for (const Increase& each : retiredIncreases) retired({each.post, each.amount});

    Into grade(all, "tjGwy_zwgz_new");
    for (size_t i = 0; i < grades.size(); ++i) grade(stepRow({two(int(i) + 1)}, grades[i], 14));
    Into leading(all, "ZZ_JG_GWY_ZWGZ_LDZW_STANDARDTABLE"), other(all, "ZZ_JG_GWY_ZWGZ_FLDZW_STANDARDTABLE"),
        limits(all, "tjGwy_zwjb");
    // Posts count from 1 and postGrades from 0. The limits are stored for all twelve posts, but a
    // wage only where that kind of post has one.
    for (int i = 1; i <= 12; ++i) {
        limits({two(i), two(standards::postGrades[i - 1].highest), two(standards::postGrades[i - 1].lowest)});
        if (postWage(i, true) > 0) leading({two(i), postWage(i, true)});
        if (postWage(i, false) > 0) other({two(i), postWage(i, false)});
    }

    Into organWorker(all, "tjJggr_gwgz_new");
    // After the key come 19 steps and then the grade's wage, so the row has 21 values whatever the
    // number of steps in use.
    for (int i = 0; i <= 5; ++i)
        organWorker(stepRow({"02" + two(i)}, workers[i].post, 19) << workers[i].gradeWage);

    Into management(all, "ZZ_01_SYDW_GLRY_JBGZ_STANDARDTABLE"),
        professional(all, "ZZ_02_SYDW_ZYJSRY_JBGZ_STANDARDTABLE"),
        worker(all, "ZZ_03_SYDW_GRJBGZ_STANDARDTABLE");
    // The place in each list becomes the code, so the lists must keep their order. Management
    // counts from 0 behind "03", professional posts from 11 without a prefix, and workers from 0
    // again behind "02".
    int place = 0;
    for (const PostGrade& post : managementPosts) management({"03" + two(place++), post.wage, post.geologic});
    place = 11;
    for (const PostGrade& post : professionalPosts) professional({two(place++), post.wage, post.geologic});
    place = 0;
    for (const PostGrade& post : workerPosts) worker({"02" + two(place++), post.wage, post.geologic});

    scales({all, "ZZ_01_SYDW_GLRY_XJGZ"}, staffScales);
    scales({all, "ZZ_03_SYDW_GR_XJGZ"}, workerScales);
    civilServants({all, "ZZ_JG_GWY_TGB"});
    organTechnicalWorkers({all, "ZZ_JG_JSGR_TGB"});
    organOrdinaryWorkers({all, "ZZ_JG_PTGR_TGB"});
    // The numbers are the posts, the most years, the most years in post and the highest scale, and
    // each kind of staff has its own limits.
    institutionPosts({all, "ZZ_01_SYDW_GLRY_XJGZ_TGB"}, 10, 47, 16, 65);
    institutionPosts({all, "ZZ_02_SYDW_ZYJSRY_XJGZ_TGB"}, 13, 48, 16, 65);
    institutionPosts({all, "ZZ_03_SYDW_GR_JSGRXJGZ_TGB"}, 5, 41, 13, 40);
    institutionOrdinaryWorkers({all, "ZZ_03_SYDW_GR_PTGR_TGB"});
    all.write(cn);
}

// Of the posts 9 to 18, as the transfer counts them.
int lowestScale(int group, int grade) {
    // The lists begin with post 9, so a post below 9 or above 18 would read outside them.
    // Management grade 1 is post 9 and index 0, and workers' grade 1 is post 11 and index 2.
    const auto of = [](const postmove::InstitutionStaffKind& kind, int post) {
        return kind.lowestScales[size_t(post) - 9];
    };
    if (group == 1) return of(postmove::managementStaff, grade + 8);
    if (group == 3) return of(postmove::institutionTechnicalWorkers, grade + 10);
    // Thirteen professional grades share five posts: grade 5 falls to post 12 and index 3, and so
    // do 6 and 7.
    return of(postmove::professionalStaff, grade <= 4    ? 11
                                           : grade <= 7  ? 12
                                           : grade <= 10 ? 13
                                           : grade <= 12 ? 14
                                                         : 15);
}

void createFixedStandards(ado::Connection& cn) {
    QStringList kinds;
    // The six texts go in with one call of arg, so a percent sign in one of them can't be taken
    // for a later place. A kind with an empty later kind gets 0 as FirstMonths.
    for (const standards::StaffKind& each : standards::staffKinds)
        kinds << QString(
                     "select '%1' as Kind,'%2' as Category,'%3' as Regular,'%4' as Probation,'%5' as Paid,"
                     "'%6' as Later,%7 as FirstMonths,%8 as Established")
                     .arg(each.code, each.category, each.regular, each.probation, each.paid, each.later)
                     .arg(*each.later ? standards::firstMonths : 0)
                     .arg(int(each.isEstablished()));
    cn.Execute("create view StaffKinds as " + kinds.join(" union all "));

    QList<std::pair<QString, int>> steps, scales;
    for (size_t i = 0; i < standards::athleteSteps.size(); ++i)
        steps << std::pair(two(int(i) + 1), standards::athleteSteps[i]);
    createFixedStandard(cn, "ZZ_SYDW_TYJT", "dc", "jt", steps);

    // The order must match the groups of lowestScale: 1 management, 2 professional, 3 workers. The
    // group's number leads the key, as grades repeat between groups, and grades with a lowest
    // scale of 0 get no row.
    const size_t posts[]{managementPosts.size(), professionalPosts.size(), workerPosts.size()};
    for (int group = 1; group <= 3; ++group)
        for (int grade = 1; grade <= int(posts[group - 1]); ++grade)
            if (const int scale = lowestScale(group, grade); scale > 0)
                scales << std::pair(QString::number(group) + two(grade), scale);
    createFixedStandard(cn, "ZZ_SYDW_ZDXJ", "gw", "xj", scales);
}

void createStandardsFile(ado::Connection& cn) {
    ado::Connection file;
    file.OpenFile(cn.file(standardsFile), ado::Connection::Create);
    ado::Transaction transaction(file);
    file.Execute(resource("standards.sql"));
    transaction.commit();
    // Closed before refreshFile, which gets only cn, so that this connection no longer holds the
    // file.
    file.Close();
    standards::refreshFile(cn);
}

}  // namespace database
