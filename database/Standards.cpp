#include <QFile>

#include "database/Amounts.h"
#include "database/Create.h"
#include "database/Dictionary.h"
#include "platform/ado/Connection.h"

namespace database {

namespace {

// Inserts whole rows into one table.
class Into {
  public:
    Into(ado::Connection& cn, const QString& table) : cn_(cn), table_(table) {}
    void operator()(const QVariantList& row) {
        if (sql_.isEmpty())
            sql_ = "insert into " + table_ + " values(" + QString("?,").repeated(row.size()).chopped(1) + ")";
        cn_.Execute(sql_, row);
    }

  private:
    ado::Connection& cn_;
    QString table_, sql_;
};

QVariantList stepRow(const QVariantList& first, const Steps& steps, int columns) {
    QVariantList row = first;
    for (int i = 1; i <= columns; ++i) row << (i <= steps.count ? QVariant(steps.wage(i)) : QVariant());
    return row;
}

// --- reform tables, the same in the database and in the standards file ---

void civilServants(Into into) {
    for (int post = 1; post <= 12; ++post)
        for (int years = 0; years <= 48; ++years)
            for (int inPost = 0; inPost <= 16; ++inPost) {
                const GradeStep result = reformed(post, years, inPost);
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

void institutionPosts(Into into, int posts, int mostYears, int mostInPost, int highestScale) {
    for (int grade = 1; grade <= posts; ++grade)
        for (int years = 0; years <= mostYears; ++years)
            for (int inPost = 0; inPost <= mostInPost; ++inPost)
                into({two(grade + 10), two(years), two(inPost),
                      two(reformedScale(posts - grade, years, inPost, highestScale))});
}

void institutionOrdinaryWorkers(Into into) {
    for (int years = 0; years <= 60; ++years)
        for (int inPost = 0; inPost <= 60; ++inPost)
            into({two(years), two(inPost), two(reformedScale(0, years, inPost, 40))});
}

void scales(Into into, const auto& wages) {
    for (size_t i = 0; i < wages.size(); ++i) into({two(int(i) + 1), wages[i]});
}

void formerWages(ado::Connection& cn) {
    Into grade(cn, "tjGwy_jbgz"), post(cn, "tjGwy_zwgz"), worker(cn, "tjJggr_gwgz");
    for (int i = 1; i <= 15; ++i) grade({two(i), formerGradeWage(i)});
    for (int i = 1; i <= 12; ++i)
        for (const int kind : {1, 2})
            if (postWage(i, kind == 1) > 0)
                post(stepRow({QString::number(kind) + two(i)}, formerPost(i), 14));
    for (int i = 0; i <= 5; ++i)
        worker(stepRow({"02" + two(i), formerWorker(i).post}, formerWorker(i).steps, 14));
}

// The rule that the programs know by its number opens the last batch.
void reformRules(ado::Connection& cn) {
    constexpr int known = 372866;
    Into into(cn, "ZZ_TABLE_SY");
    int id = 0, last = known;
    for (const QString& line : resource("reform.txt").split('\n', Qt::SkipEmptyParts)) {
        if (line.startsWith('#')) continue;
        const QString batch = line.section(' ', 0, 0);
        into({batch == "CALC" ? last++ : ++id, batch, line.section(' ', 1)});
    }
}

void probation(ado::Connection& cn) {
    Into into(cn, "zz_syq");
    for (const Education& education : educations) {
        into({"'15','25','26'", education.codes, education.staff});
        into({"'17','27'", education.codes, education.worker});
    }
}

}  // namespace

void fillStandards(ado::Connection& cn) {
    formerWages(cn);
    probation(cn);
    reformRules(cn);

    Into gradesNew(cn, "tjGwy_zwgz_new"), gradesOld(cn, "ZZ_JG_GWY_JBGZ_STANDARDTABLE");
    for (size_t i = 0; i < grades.size(); ++i) {
        gradesNew(stepRow({two(int(i) + 1)}, grades[i], 14));
        gradesOld(stepRow({two(int(i) + 1)}, grades[i], 14));
    }
    Into leading(cn, "ZZ_JG_GWY_ZWGZ_LDZW_STANDARDTABLE"), other(cn, "ZZ_JG_GWY_ZWGZ_FLDZW_STANDARDTABLE"),
        limits(cn, "tjGwy_zwjb");
    for (int i = 1; i <= 12; ++i) {
        limits({two(i), two(posts[i - 1].highestGrade), two(posts[i - 1].lowestGrade)});
        if (postWage(i, true) > 0) leading({two(i), postWage(i, true)});
        if (postWage(i, false) > 0) other({two(i), postWage(i, false)});
    }

    Into workerPosts6(cn, "tjJggr_gwgz_new"), technical(cn, "ZZ_JG_JSGR_GWJSDJGZ_STANDARDTABLE");
    for (int i = 0; i <= 5; ++i) {
        workerPosts6(stepRow({"02" + two(i)}, workers[i].post, 19));
        if (i < 5) technical(stepRow({"02" + two(i)}, workers[i].post, 18) << workers[i].gradeWage);
    }
    Into(cn, "ZZ_JG_PTGR_GW_STANDARDTABLE")(stepRow({}, workers[5].post, 19));

    Into management(cn, "ZZ_01_SYDW_GLRY_JBGZ_STANDARDTABLE"),
        professional(cn, "ZZ_02_SYDW_ZYJSRY_JBGZ_STANDARDTABLE"),
        worker(cn, "ZZ_03_SYDW_GRJBGZ_STANDARDTABLE");
    int grade = 0;
    for (const PostGrade& post : managementPosts) management({"03" + two(grade++), post.wage, post.geologic});
    grade = 11;
    for (const PostGrade& post : professionalPosts) professional({two(grade++), post.wage, post.geologic});
    grade = 0;
    for (const PostGrade& post : workerPosts) worker({"02" + two(grade++), post.wage, post.geologic});

    scales({cn, "ZZ_01_SYDW_GLRY_XJGZ"}, staffScales);
    scales({cn, "ZZ_02_SYDW_ZYJSRY_XJGZ"}, staffScales);
    scales({cn, "ZZ_03_SYDW_GR_XJGZ"}, workerScales);
    cn.Execute("insert into tjSy_xjgz(Type,XJ,C) select '01',xj,gzbz from ZZ_01_SYDW_GLRY_XJGZ");
    cn.Execute("insert into tjSy_xjgz(Type,XJ,C) select '02',xj,gzbz from ZZ_03_SYDW_GR_XJGZ");

    civilServants({cn, "ZZ_JG_GWY_TGB"});
    organTechnicalWorkers({cn, "ZZ_JG_JSGR_TGB"});
    organOrdinaryWorkers({cn, "ZZ_JG_PTGR_TGB"});
    institutionPosts({cn, "ZZ_01_SYDW_GLRY_XJGZ_TGB"}, 10, 47, 16, 65);
    institutionPosts({cn, "ZZ_02_SYDW_ZYJSRY_XJGZ_TGB"}, 13, 48, 16, 65);
    institutionPosts({cn, "ZZ_03_SYDW_GR_JSGRXJGZ_TGB"}, 5, 41, 13, 40);
    institutionOrdinaryWorkers({cn, "ZZ_03_SYDW_GR_PTGR_TGB"});
}

namespace {

void fileWages(ado::Connection& cn) {
    Into grade(cn, "SM_WAGE_JG_GWY_JB_GZBZ"), post(cn, "SM_WAGE_JG_GWY_ZW_GZBZ");
    for (size_t i = 0; i < grades.size(); ++i)
        for (int step = 1; step <= grades[i].count; ++step)
            grade({two(int(i) + 1), two(step), grades[i].wage(step)});
    for (int i = 1; i <= 12; ++i)
        for (const int kind : {1, 3})
            if (postWage(i, kind == 1) > 0) post({two(i), QString::number(kind), postWage(i, kind == 1)});

    Into technicalPost(cn, "SM_WAGE_JG_JSGR_GW_GZBZ"), technicalGrade(cn, "SM_WAGE_JG_JSGR_JSDJ_GZBZ"),
        ordinary(cn, "SM_WAGE_JG_PTGR_GW_GZBZ");
    for (int i = 0; i <= 5; ++i) {
        technicalGrade({two(i + 11), workers[i].gradeWage});
        for (int step = 1; step <= workers[i].post.count; ++step) {
            technicalPost({two(i + 11), two(step), workers[i].post.wage(step)});
            if (i == 5) ordinary({two(step), workers[i].post.wage(step)});
        }
    }

    const auto postGrades = [&](const char* table, const auto& wages) {
        Into into(cn, table);
        int grade = 11;
        for (const PostGrade& each : wages) into({two(grade++), each.wage, each.geologic});
    };
    postGrades("SM_WAGE_SY_XZGL_GW_GZBZ", managementPosts);
    postGrades("SM_WAGE_SY_ZYJS_GW_GZBZ", professionalPosts);
    postGrades("SM_WAGE_SY_JSGR_GW_GZBZ", workerPosts);
    scales({cn, "SM_WAGE_SY_XZGLANDZYJS_XJ_GZBZ"}, staffScales);
    scales({cn, "SM_WAGE_SY_JSGR_XJ_GZBZ"}, workerScales);
    scales({cn, "SM_WAGE_SY_PTGR_XJ_GZBZ"}, workerScales);
}

// Wage on probation and the position that follows, by education and kind of staff.
void fileProbation(ado::Connection& cn) {
    Into into(cn, "SM_WAGE_SYQ_INFO");  // XLCODE, TYPEID, SYQMONEY, ZW, JB, DC, GWDJ, XJ
    const QVariant none;
    for (size_t i = 0; i < educations.size(); ++i) {
        const Education& e = educations[i];
        const int toUniversity = i <= 3, toCollege = i == 4, toSecondary = i == 5;
        for (const QString& code : QString(e.codes).split(',')) {
            if (code.size() != 2) continue;
            into({code, "JG_GWY_SYQ", e.staff, two(e.post), two(e.grade), two(e.step), none, none});
            into({code, "JG_JSGR_SYQ", e.worker, "15", none,
                  toUniversity ? "03"
                  : toCollege  ? "02"
                               : "01",
                  none, none});
            into({code, "JG_PTGR_SYQ", 550, "16", none, "01", none, none});
            into({code, "SY_XZGL_SYQ", e.staff, i <= 4 ? "17" : "18", none, none, i <= 4 ? "19" : "20",
                  two(e.scale)});
            into({code, "SY_ZYJS_SYQ", e.staff,
                  i == 0   ? "13"
                  : i <= 3 ? "14"
                           : "15",
                  none, none,
                  i == 0   ? "20"
                  : i <= 3 ? "22"
                           : "23",
                  two(e.scale)});
            into({code, "SY_JSGR_SYQ", e.worker, "15", none, none, "15",
                  toUniversity  ? "07"
                  : toCollege   ? "05"
                  : toSecondary ? "03"
                                : "01"});
            into({code, "SY_PTGR_SYQ", 550, "16", none, none, "16",
                  toUniversity ? "04"
                  : toCollege  ? "03"
                               : "01"});
        }
    }
}

}  // namespace

void createStandardsFile(const QString& path) {
    ado::Connection cn;
    cn.OpenFile(path, ado::Connection::Create);
    ado::Transaction all(cn);
    cn.Execute(resource("standards.sql"));
    fileWages(cn);
    fileProbation(cn);
    civilServants({cn, "SM_WAGE_JG_GWY_TGB"});
    organTechnicalWorkers({cn, "SM_WAGE_JG_JSGR_TGB"});
    organOrdinaryWorkers({cn, "SM_WAGE_JG_PTGR_TGB"});
    institutionPosts({cn, "SM_WAGE_SY_XZGL_TGB"}, 10, 47, 16, 65);
    institutionPosts({cn, "SM_WAGE_SY_ZYJS_TGB"}, 13, 48, 16, 65);
    institutionPosts({cn, "SM_WAGE_SY_JSGR_TGB"}, 5, 41, 13, 40);
    institutionOrdinaryWorkers({cn, "SM_WAGE_SY_PTGR_TGB"});
    all.commit();
}

}  // namespace database
