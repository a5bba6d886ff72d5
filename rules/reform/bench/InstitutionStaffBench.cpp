// The reform of 10,000 staff of institutions, a tenth of them placed high or low, against its statements
// alone.
#include <QCoreApplication>

#include "reform/Procedures.h"
#include "reform/Reform.h"
#include "reform/bench/Office.h"
#include "testing/Bench.h"
#include "testing/Installation.h"

namespace {

void reformAll(ado::Connection& cn) {
    reform::Request request;
    request.category = "A002";
    request.persons = "select B0110+A0100 from A001A002";
    request.rights = common::Rights::everything();
    if (const int reformed = reform::run(cn, request).reformed; reformed < 10'000) {
        std::printf("only %d reformed\n", reformed);
        std::exit(1);
    }
}

// Runs the stored statements of all types from first to last, both included, and by ID within a
// type. Both names must stand in the list, since their positions bound the loop.
void runRules(ado::Connection& cn, const char* first, const char* last) {
    // The position decides when a type runs: "MY" to "GRXJGZH" covers the first 22, which leaves
    // FIN and CALC to be run after the corrections between them.
    static const QStringList order{"MY",      "GLDJQ",   "GLGWGZQ", "GLXJQ",   "GLXJGZQ", "GLDJH",
                                   "GLXJH",   "GLXJGZH", "ZJDJQ",   "ZJGWGZQ", "ZJXJQ",   "ZJXJGZQ",
                                   "ZJDJH",   "ZJXJH",   "ZJXJGZH", "GRDJQ",   "GRGWGZQ", "GRXJQ",
                                   "GRXJGZQ", "GRDJH",   "GRXJH",   "GRXJGZH", "FIN",     "CALC"};
    for (qsizetype i = order.indexOf(first); i <= order.indexOf(last); ++i)
        for (const ado::Row rule :
             cn.Execute("select ExecSQL from ZZ_TABLE_SY where Type=? order by ID", {order[i]}))
            cn.Execute(rule.text(0));
}

// Stored rules and written statements take turns here: each change corrects what stands by then,
// and the rules that follow work on the corrected records. Moving one past a call of runRules can
// change the result.
void reformByStatements(ado::Connection& cn) {
    ado::Transaction all(cn);
    const auto change = [&](const QString& values, const QString& where = "1=1") {
        cn.Execute("update A001A002 set " + values + " where " + where);
    };
    // Of the three dates the first that is filled counts. If none is, the default is itself too
    // late and stops the run.
    reform::requireReady(
        cn, "A002",
        {"isnull(C0170,'')=''", "isnull(C0150,isnull(C0151,isnull(C0152,'2006-07-01')))>='2006-07-01'",
         "B0110+A0100 not in (select B0110+A0100 from A004A002)",
         "B0110+A0100 not in (select B0110+A0100 from A030A002)"});
    // Typed years stay; the others must be there before the rules run.
    reform::countYears(cn, "A002");
    runRules(cn, "MY", "GRXJGZH");
    // The first two digits of C0170 choose the one field that keeps the post, and the other two
    // are emptied: '0310' goes to C0146, '0105' to C0147, '0207' to C0149. Old remarks go at the
    // same time, before new ones are appended.
    change("G0127=null,C0146=C0170,C0147=null,C0149=null", "C0170 like '03__' and isnull(C0158,'1')<>'0'");
    change("G0127=null,C0147=C0170,C0146=null,C0149=null", "C0170 like '01__'");
    change("G0127=null,C0149=C0170,C0147=null,C0146=null", "C0170 like '02__'");

    // The outer comma continues the list of values to set; the inner one parts this remark from an
    // earlier one.
    const auto remark = [](const char* text) {
        return QString(",G0127=isnull(G0127+',','')+'%1'").arg(text);
    };
    // Probation wages by post and education.
    change("C0114=null,C0115=null,C0120=null,E0131=null", "E0131 is not null");
    // Each text holds two digits of education and the wage after them: "00 845" with C0146='0310'
    // sets C0114 and E0131 to 845.
    for (const auto& [wage, post] :
         {std::tuple{"C0114", "C0146='0310'"}, {"C0115", "C0147='0105'"}, {"C0120", "C0149='0207'"}})
        for (const char* education :
             {"00 845", "01 770", "02 710", "03 710", "04 685", "05 655", "06 590", "07 590", "11 570"})
            change(QString("%1=%2,E0131=%2").arg(wage, QString(education).mid(3)) + remark("按照学历套改"),
                   QString(post) + " and left(G0144,2)='" + QString(education).left(2) + "'");
    change("C0120=550,E0131=550", "C0149='0206'");
    // This must follow the wages above, which it replaces. Months are counted by their boundaries:
    // a start on 2006-01-31 gives 5 and so 450, one on 2005-12-31 gives 6 and keeps its wage.
    change("C0120=450,E0131=450", "C0149 in('0206','0207') and datediff(m,A0141,'2006-06-30')<6");
    for (const char* lower :
         {"C0186 C0190 C0187 C0198 13", "C0178 C0189 C0179 C0196 11", "C0182 C0188 C0183 C0197 12"}) {
        // In order: scale and wage of the present post are f[0] and f[2], those of the lower one
        // f[1] and f[3], and f[4] is the C0128 it holds for. A missing wage counts as 0, so it
        // never wins.
        const QStringList f = QString(lower).split(' ');
        change(f[0] + "=" + f[1] + "," + f[2] + "=" + f[3] + remark("按照低一职务套改"),
               "isnull(" + f[3] + ",0)>isnull(" + f[2] + ",0) and C0128='" + f[4] + "'");
    }
    // Only lifts: scales compare as two-digit text, so '05' becomes '07' but '09' stays. A missing
    // scale counts as '99' and gets nothing.
    const auto raise = [&](const char* scale, const char* wage, const char* to, int amount,
                           const QString& education) {
        change(QString("%1='%2',%3=%4").arg(scale, to, wage).arg(amount) + remark("按照学历套改"),
               QString("isnull(%1,'99')<'%2' and ").arg(scale, to) + education);
    };
    // An empty education would sort before '04' and be raised too, hence the test for it.
    raise("C0186", "C0187", "07", 136, "isnull(G0144,'')<>'' and left(G0144,2)<='04' and C0184='315'");
    raise("C0186", "C0187", "05", 112, "left(G0144,2)='05' and C0184='315'");
    raise("C0186", "C0187", "03", 90, "left(G0144,2) in('06','07') and C0184='315'");
    raise("C0186", "C0187", "04", 101, "G0144='04' and C0184='316'");
    raise("C0186", "C0187", "03", 90, "G0144='05' and C0184='316'");
    // An education stands in one row only, so the order of rows does not matter. With '05', scale
    // '02' becomes '05' at 125, while '07' is left alone.
    for (const auto& [scale, wage, post] : {std::tuple{"C0178", "C0179", "left(C0146,2) in('01','03')"},
                                            {"C0182", "C0183", "left(C0147,2)='01'"}})
        for (const auto& [education, to, amount] : {std::tuple{"'11'", "01", 80},
                                                    {"'06','07'", "02", 91},
                                                    {"'05'", "05", 125},
                                                    {"'04'", "07", 151},
                                                    {"'02','03'", "09", 181},
                                                    {"'01'", "11", 215},
                                                    {"'00'", "14", 273}})
            raise(scale, wage, to, amount, QString("G0144 in(%1) and ").arg(education) + post);
    runRules(cn, "FIN", "FIN");

    for (const bool high : {true, false}) {
        // The scale stays within 1 and 65: 62 gives 64, 63 and 64 give 65; downwards 4 gives 2,
        // and 3 gives 1.
        const QString scale = high ? "case when C0172>=63 then 65 else C0172+2 end"
                                   : "case when C0172<=3 then 1 else C0172-2 end",
                      code = "right('0'+cast(" + scale + " as varchar(2)),2)";
        // The wage is looked up by the computed scale, not by C0172, which still reads as before
        // within the same update.
        change(
            "C0172=" + code +
                ",I0109=(select s.C from tjSy_xjgz s where s.Type=case left(C0169,2) when '02' then '02' else "
                "'01' end and s.XJ=" +
                code + ")" + remark(high ? "高定" : "低定"),
            QString("C0124='%1'").arg(high ? 11 : 12));
    }
    // Adding 0.49 rounds a sum in cents up to the next whole amount: 100.01 becomes 100.50 and so
    // 101, while 100.00 stays 100. A total that is already positive is kept.
    change("C0168=round(isnull(C0116,0)+isnull(G0135,0)+isnull(G0136,0)+isnull(C0130,0)+0.49,0)",
           "isnull(C0168,0)<=0");
    runRules(cn, "CALC", "CALC");
    change("A0160='2'");
    all.commit();
}

}  // namespace

int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    reform::registerProcedures();
    const testing::Installation installation(0, 10'000);
    ado::Connection cn;
    installation.open(cn);
    // Leaves those who wait and began before the reform; at least 10,000 must remain for
    // reformAll.
    cn.Execute("delete from A001A002 where A0160<>'1' or A0141>='2006-07-01' or isnull(A8100,'')<>''");
    cn.Execute(
        "update A001A002 set C0133='12',C0124=case when ID/1000%2=0 then '11' else '12' end where ID/100%10=0");
    // Besides the main records, this covers the sets whose members requireReady refuses and those
    // of orders and wages, so a stray change in one of them shows as a difference.
    const reform::WaitingOffice office(cn, {"A001A002", "A004A002", "A030A002", "A055A002", "A058A002"});

    const auto before = [&] { office.restore(); };
    reformAll(cn);
    office.keep("Reformed");
    // Without this the statements would start from persons already reformed, and the comparison
    // would mean nothing.
    before();
    reformByStatements(cn);
    if (const int different = office.differences("Reformed"); different > 0) {
        std::printf("%d results differ\n", different);
        return 1;
    }
    testing::compare("10,000 staff of institutions reformed", {[&] { reformAll(cn); }, before},
                     {[&] { reformByStatements(cn); }, before}, 3);
}
