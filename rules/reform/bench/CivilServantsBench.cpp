// The reform of 10,000 civil servants, a tenth of them placed high or low, against statements written for
// these persons alone.
#include <QCoreApplication>

#include "reform/Procedures.h"
#include "reform/Reform.h"
#include "reform/bench/Office.h"
#include "testing/Bench.h"
#include "testing/Installation.h"

namespace {

// A run that leaves somebody out would be timed for less work than the statements do, so fewer
// than 10,000 reformed end the program.
void reformAll(ado::Connection& cn) {
    reform::Request request;
    request.category = "A001";
    request.persons = "select B0110+A0100 from A001A001";
    request.rights = common::Rights::everything();
    if (const int reformed = reform::run(cn, request).reformed; reformed < 10'000) {
        std::printf("only %d reformed\n", reformed);
        std::exit(1);
    }
}

// Of a value, the wages of the reform for grade and step.
QString wageOf(const QString& place) {
    // The place is the key of ##Steps, so this yields one wage at most, and null where the grade
    // has no such step.
    return "(select s.wage from ##Steps s where s.place=" + place + ")";
}

// The order carries the result: grade and step from the tables, then education, then placing high
// or low, and only then the final wage, the sums and the records that copy them.
void reformByHand(ado::Connection& cn) {
    ado::Transaction all(cn);
    // A place is grade and step in two digits each: "2105" is step 5 of grade 21. The columns dc01
    // to dc14 become rows, and an amount of 0 gets none, so a missing row means that the grade
    // lacks the step.
    cn.Execute("create table ##Steps(place varchar(4),jb int,dc int,wage int,primary key(place))");
    for (int step = 1; step <= 14; ++step) {
        const QString dc = QString("%1").arg(step, 2, 10, QChar('0'));
        cn.Execute("insert into ##Steps select jb+'" + dc + "',cast(jb as int)," + dc + ",dc" + dc +
                   " from tjGwy_zwgz_new where dc" + dc + ">0");
    }
    cn.Execute("create table ##Education(code varchar(4),jb int,dc int,wage int,post int,primary key(code))");
    for (const char* row :
         {"'00',22,1,461,480", "'01',24,3,446,410", "'02',25,3,408,380", "'03',25,3,408,380",
          "'04',25,2,380,380", "'05',26,2,347,380", "'06',27,2,316,340", "'07',27,2,316,340"})
        cn.Execute("insert into ##Education values(" + QString(row) + ")");

    // Years above the limit count as the limit, in two digits like the keys of the table: with 48,
    // 52 gives '48' and 9 gives '09'.
    const auto years = [](const char* field, int most) {
        return QString("right('0'+cast(case when %1>%2 then %2 else %1 end as varchar(2)),2)")
            .arg(field)
            .arg(most);
    };
    const auto result = [&](const char* post, const char* inPost) {
        return "(select t.JBDC from ZZ_JG_GWY_TGB t where t.ZW=right(" + QString(post) +
               ",2) and t.TGNX=" + years("C0108", 48) + " and t.RZNX=" + years(inPost, 16) + ")";
    };
    // Null plus ',' stays null, so the first remark stands without a comma and a later one is
    // joined by one.
    const QString two = "right('0'+cast(%1 as varchar(2)),2)", remark = "G0127=isnull(G0127+',','')+";
    reform::requireReady(cn, "A001",
                         {"G0132 is null or G0132>='2006-07-01'", "isnull(C0117,'')=''",
                          "B0110+A0100 not in (select B0110+A0100 from A004A001)",
                          "B0110+A0100 not in (select B0110+A0100 from A007A001)"});
    // Remarks are appended below, and the final wage is read again only for those who have one, so
    // old remarks must go first.
    cn.Execute("update A001A001 set G0127=null");
    reform::countYears(cn, "A001");
    // Post '210' gives 10-3=7 and so '0307', '211' gives '0308': the two ranks that have limits in
    // the placing below.
    cn.Execute("update A001A001 set C0105='03'+" + two.arg("cast(right(C0117,2) as int)-3") +
               ",C0103=" + years("C0101", 16) + ",C0107=" + years("C0108", 48));
    cn.Execute("update A001A001 set E0106=left(" + result("C0117", "C0101") + ",2),E0104=right(" +
               result("C0117", "C0101") + ",2),C0193=left(" + result("C0118", "C0191") + ",2),C0192=right(" +
               result("C0118", "C0191") + ",2)");
    // An update reads the values from before it, so the wage needs a statement of its own after
    // grade and step are written.
    cn.Execute("update A001A001 set E0105=" + wageOf("E0106+E0104") + ",C0194=" + wageOf("C0193+C0192") +
               ",E0103=(select z.ldbz from ZZ_JG_GWY_ZWGZ_FLDZW_STANDARDTABLE z where z.zw=right(C0117,2))");
    // Education
    cn.Execute(
        "update a set E0103=e.post from A001A001 a,##Education e where e.code=a.G0144 and a.E0103<e.post");
    // Who earns less than his education gives takes its grade, step and wage together. His grade
    // then equals e.jb, so the next statement passes him over.
    cn.Execute("update a set E0106=" + two.arg("e.jb") + ",E0104=" + two.arg("e.dc") + ",E0105=e.wage," +
               remark +
               "'按照学历套改' from A001A001 a,##Education e where e.code=a.G0144 and e.wage>a.E0105");
    // Who earns more but stands in a lower grade is lifted to that of his education and loses a
    // step for each grade gained, down to step 1. Grade 26 step 6 with education '01' becomes
    // grade 24 step 6-2=4.
    cn.Execute(
        "update a set E0106=" + two.arg("e.jb") + ",E0104=s.dc,E0105=s.wage," + remark +
        "'按照学历套改' from A001A001 a,##Education e,##Steps s where e.code=a.G0144 and a.E0106>e.jb and "
        "e.wage<a.E0105 and s.jb=e.jb and s.dc=case when a.E0104-(a.E0106-e.jb)<1 then 1 else "
        "a.E0104-(a.E0106-e.jb) end");
    // A grade and two steps up or down
    for (const bool high : {true, false}) {
        // A smaller number is a higher grade. Outside the limits of the rank the grade stays, and
        // only the two steps below are given.
        const QString code = high ? "'11'" : "'12'", grade = high ? "a.E0106-1" : "a.E0106+1",
                      range = high ? ">=case a.C0105 when '0307' then 17 when '0308' then 18 end"
                                   : "<=case a.C0105 when '0307' then 24 when '0308' then 26 end";
        // E0105 still holds the wage before the placing: up goes to the first step that pays more,
        // down to the last that pays less.
        cn.Execute("update a set E0106=" + two.arg(grade) + ",E0104=(select " +
                   (high ? "min(s.dc) from ##Steps s where s.wage>a.E0105"
                         : "max(s.dc) from ##Steps s where s.wage<a.E0105") +
                   " and s.jb=" + grade + ") from A001A001 a where a.C0124=" + code + " and " + grade +
                   range);
        // The highest existing step up to the wanted one is taken, so nobody passes the end of his
        // grade. Downwards, steps 2 and 3 both end at 1.
        cn.Execute("update a set E0104=(select max(s.dc) from ##Steps s where s.jb=a.E0106 and s.dc<=" +
                   QString(high ? "a.E0104+2" : "case when a.E0104<3 then 1 else a.E0104-2 end") + ")," +
                   remark + (high ? "'高定'" : "'低定'") + " from A001A001 a where a.C0124=" + code);
    }
    // Education and placing left steps such as 5 without the zero that a place needs. The padding
    // is repeated for the wage because E0104 still reads as before within this update.
    cn.Execute("update A001A001 set E0104=" + two.arg("cast(E0104 as int)") +
               ",E0105=" + wageOf("E0106+" + two.arg("cast(E0104 as int)")) + " where isnull(G0127,'')<>''");
    cn.Execute("update A001A001 set E0175=E0103+E0105");
    cn.Execute("update A001A001 set C0106=E0175-isnull(G0141,0),A0160='2'");

    cn.Execute("delete from A055A001");
    cn.Execute(
        "insert into A055A001(A0100,B0110,ID,Status,A5510,A5515,M5510) select "
        "A0100,B0110,100,'1000000000','11','21','' from A001A001");
    // The record copies the main one, so it must follow the last change of wages there.
    cn.Execute(
        "insert into A058A001(B0110,A0100,ID,Status,Status2,E5845,E5881,E5803,E5804,E5805,E5806,C5804) select "
        "B0110,A0100,100,'1000000000','','2006-07-01',0,E0103,E0104,E0105,E0106,E0175 from A001A001");
    cn.Execute("drop table ##Steps");
    cn.Execute("drop table ##Education");
    all.commit();
}

}  // namespace

int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    reform::registerProcedures();
    const testing::Installation installation(10'000);
    ado::Connection cn;
    installation.open(cn);
    // Enough persons must remain after this, since reformAll demands 10,000.
    cn.Execute("delete from A001A001 where isnull(C0117,'') not in('210','211')");

    cn.Execute("update A001A001 set A0160='1'");
    // ID 2000 is placed high, 3000 low, and 2100 not at all, since 2100/100%10 is 1.
    cn.Execute(
        "update A001A001 set C0124=case when ID/1000%2=0 then '11' else '12' end,C0137='11',C0145='12' "
        "where ID/100%10=0");
    for (const char* set : {"A055A001", "A058A001"}) cn.Execute("delete from " + QString(set));
    // The constructor copies the sets at once, so everything that prepares them has to come
    // before.
    const reform::WaitingOffice office(cn, {"A001A001", "A004A001", "A007A001", "A055A001", "A058A001"});

    const auto before = [&] { office.restore(); };
    reformAll(cn);
    office.keep("Reformed");
    before();
    reformByHand(cn);
    // Rows are sought both ways, so one that was written otherwise counts twice. Times are taken
    // only when both ways agree.
    if (const int different = office.differences("Reformed"); different > 0) {
        std::printf("%d results differ\n", different);
        return 1;
    }
    testing::compare("10,000 civil servants reformed", {[&] { reformAll(cn); }, before},
                     {[&] { reformByHand(cn); }, before}, 3);
}
