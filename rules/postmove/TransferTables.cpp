/*
 * Moves data between the sets of the database and the GT_ tables on which wage histories are
 * computed. An import empties the GT_ rows of the chosen persons and fills them anew from lists
 * that pair each column with an SQL expression. The back fill goes the other way: it removes the
 * computed orders and wages of the last time, puts the new ones behind those of users and settles
 * which rows are current. Each direction runs in one transaction. Callers reach both as named
 * procedures, whose last argument is a piece of SQL that picks the persons.
 */
#include "postmove/TransferTables.h"

#include "common/CurrentRows.h"
#include "common/Names.h"
#include "common/Tables.h"
#include "common/TransferMark.h"
#include "postmove/Histories.h"

namespace postmove {

namespace {

using ado::Connection;
using ado::Recordset;
using common::repairCurrentRows;
using common::SetTable;
using common::transferMark;

// Column of a GT_ table and the expression that fills it.
using Fields = QList<std::pair<QString, QString>>;

// Target and set are names without the category, which import adds to both. The columns B0110 and
// A0100 are copied for each source and are not listed in fields.
struct Source {
    QString target, set;
    Fields fields;
    QString rows = {};  // further condition on the set
};

// --- expressions; a missing value stays missing ---

// A count with two digits: 7 gives "07".
QString count(const QString& column) {
    // The zero is put in front first and two digits are cut off the right, so 12 becomes "012" and
    // then "12".
    return "right('0'+cast(" + column + " as varchar(4)),2)";
}

// The number in the last two digits, moved: "0304" and 9 give "13".
QString moved(const QString& column, int by) {
    // An empty text is caught first because SQL casts it to 0, and a move by 9 would turn a
    // missing code into "09".
    return "case when isnull(" + column + ",'')='' then null else right('0'+cast(cast(right(" + column +
           ",2) as int)+" + QString::number(by) + " as varchar(3)),2) end";
}

// Placements are coded "11" for one, "12" for two …
QString placed(const QString& column) {
    // Keeps the last digit alone: "12" gives "02", two steps.
    return "case when isnull(" + column + ",'')='' then null else '0'+right(" + column + ",1) end";
}

// --- what each category has ---

// clang-format off
QList<Source> common(const Fields& placement) {
    // Education, assessments and placements are read alike for each category; what differs is the
    // columns that tell how far a placement went.
    return {
        {"A004", "A004", {{"ID", "ID"}, {"XL", "left(A0405,2)"}, {"BYSJ", "A0430"}}},
        {"A025", "A025", {{"ID", "ID"}, {"KHSJ", "A2510"}, {"KHJG", "A2520"}}},
        {"A028", "A028", Fields{{"ID", "ID"}, {"GDD", "A2805"}, {"GDDSJ", "A2815"}} + placement},
    };
}

// E0106 and E0104 fill both the NOW and the FINAL columns, so the held level and step are those
// that the reform gave.
QList<Source> setsOfCivilServants() {
    return common({{"GDDJB", placed("A2820")}, {"GDDDC", placed("A2825")}}) + QList<Source>{
        {"A006", "A001", {
            {"ID", "ID"}, {"CJGZSJ", "A0141"}, {"SYQGZ", "E0131"}, {"TGNX", count("C0108")},
            {"NOWZW", "right(C0117,2)"}, {"NOWZWSX", "case left(C0117,1) when '1' then '1' else '3' end"},
            {"NOWRZNX", count("C0101")}, {"NOWLEVEL", "E0106"}, {"NOWDC", "E0104"},
            {"LOWZW", "right(C0118,2)"}, {"LOWRZNX", count("C0191")}, {"LOWLEVEL", "C0193"}, {"LOWDC", "C0192"},
            {"FINALLEVEL", "E0106"}, {"FINALDC", "E0104"}}},
        {"A007", "A007", {{"ID", "ID"}, {"ZW", "A0724"}, {"ZWSX", "E0705"}, {"RZSJ", "A0707"}}},
    };
}

// Code 6 has a case of its own because 16-A1305 would make it 10, while ordinary workers are 16.
// Codes 1 to 5 become 15 to 11. Records without a code are left out.
QList<Source> setsOfOrganWorkers() {
    return common({{"GDDDC", placed("A2825")}}) + QList<Source>{
        {"A006", "A001", {
            {"CJGZSJ", "A0141"}, {"SYQGZ", "E0131"}, {"TGNX", count("C0108")},
            {"NowJSDJ", moved("G0114", 11)}, {"NowRznx", count("C0101")}, {"NowGWGZDc", "E0108"},
            {"LOWJSDJ", moved("C0122", 11)}, {"LOWRznx", count("I0139")}, {"LOWGWGZDc", "right(C0142,2)"},
            {"FinalDc", "E0108"}}},
        {"A013", "A013", {{"ID", "ID"}, {"GRJSDJ", "case A1305 when '6' then '16' else cast(16-A1305 as varchar(2)) end"},
                          {"RZSJ", "C1301"}}, "isnull(A1305,'')<>''"},
    };
}

// One row of the reform carries the columns of each kind side by side, and the reader picks its
// own by name. The posts come from a single set, split by the first digit of the code: "109" gives
// management post 17 and grade 19, "306" gives 16 for both columns of workers. The text
// comparisons for professional posts hold because the condition admits codes that begin with 2.
QList<Source> setsOfInstitutionStaff() {
    return common({{"GDDXJ", placed("A2830")}}) + QList<Source>{
        {"A006", "A001", {
            {"CJGZSJ", "A0141"}, {"SYQGZ", "E0131"}, {"TGNX", count("C0108")}, {"FinalXJ", "C0172"},
            // Workers
            {"NowGRGW", moved("C0149", 11)}, {"NowGRGWDJ", "right(C0184,2)"}, {"NowGRGWRZNX", count("C0156")}, {"NOWGRGWXJ", "C0186"},
            {"LOWGRGW", moved("C0164", 11)}, {"LOWGRGWRZNX", count("C0109")}, {"LOWGRGWXJ", "C0190"},
            // Management; its lowest grade is coded "11A" or "120"
            {"NOWGLGW", moved("C0146", 9)}, {"NowGLGWDJ", "case C0176 when '11A' then '20' else right(C0176,2) end"},
            {"NowGLGWRZNX", count("C0153")}, {"NOWGLGWXJ", "C0178"},
            {"LOWGLGW", moved("C0160", 9)}, {"LOWGLGWRZNX", count("C0199")}, {"LOWGLGWXJ", "C0189"},
            // Professional staff
            {"NowZJGW", moved("C0147", 11)}, {"NowZJGWDJ", "right(C0180,2)"}, {"NowZJGWRZNX", count("C0155")}, {"NOWZJGWXJ", "C0182"},
            {"LOWZJGW", moved("C0161", 11)}, {"LOWZJGWRZNX", count("C0102")}, {"LOWZJGWXJ", "C0188"},
            // Athletes
            {"HYRY", "A8100"}, {"JCJT", "A3102"}, {"CJJT", "A3103"}, {"BSMC", "A3104"}, {"BSCC", "A3105"}, {"TGHDC", "E0104"}}},
        {"A007", "A030", {{"ID", "ID"}, {"GLRYGW", moved("C3008", 8)}, {"GLRYGWDJ", moved("C3008", 10)}, {"RZSJ", "C3002"}}, "C3008 like '1%'"},
        // Professional posts have grades 1 to 4, 5 to 7, 8 to 10, 11 and 12, 13.
        {"A010", "A030", {{"ID", "ID"}, {"ZYJSGW", "case when C3008<='204' then '11' when C3008<='207' then '12' when C3008<='210' then '13' "
                                     "when C3008<='212' then '14' else '15' end"},
                          {"ZYJSGWDJ", moved("C3008", 10)}, {"RZSJ", "C3002"}}, "C3008 like '2%'"},
        {"A013", "A030", {{"ID", "ID"}, {"GRGW", moved("C3008", 10)}, {"GRGWDJ", moved("C3008", 10)}, {"RZSJ", "C3002"}}, "C3008 like '3%'"},
        {"A021", "A021", {{"ID", "ID"}, {"HJSJ", "C2107"}, {"BSCC", "C2111"}, {"BSMC", "C2112"}, {"HJXMXZ", "C2113"}, {"DYXZ", "C2114"},
                          {"SFSCHDGJ", "C2115"}, {"GDDQK", placed("C2116")}, {"SFCJL", "C2117"}}},
    };
}
// clang-format on

// condition: " and b0110+a0100 in(…)", on the persons. Posts that an earlier transfer found are no events of
// the next.
Recordset import(Connection& cn, const QString& category, const QList<Source>& sources,
                 const QString& condition) {
    // One transaction spans the sources, so a person's tables change together.
    ado::Transaction all(cn);
    for (const Source& source : sources) {
        const QString target = "GT_" + SetTable(source.target, category).name();
        QStringList names, values;
        for (const auto& [name, value] : source.fields) {
            names << name;
            values << value;
        }
        // Deleting and inserting use the same condition, so rows of other persons stay. An empty
        // condition means the whole category.
        cn.Execute("delete from " + target + " where 1=1 " + condition);
        // The isnull around Status2 matters: comparing null with the mark is not true in SQL, and
        // unmarked records would be lost.
        cn.Execute("insert into " + target + "(B0110,A0100," + names.join(',') + ") select B0110,A0100," +
                       values.join(',') + " from " + SetTable(source.set, category).name() +
                       " where isnull(Status2,'')<>?" + (source.rows.isEmpty() ? "" : " and " + source.rows) +
                       " " + condition,
                   {transferMark});
    }
    all.commit();
    return {};
}

// Wage columns of GT_A058… and where they belong.
Fields wages(const QString& category) {
    // Each pair names the target column first and the GT_ column second. Any category other than
    // A001 and A021 gets the columns of institution staff.
    if (category == "A001")
        return {{"E5803", "ZWGZ"}, {"E5804", "GZDC"}, {"E5805", "JBGZ"}, {"E5806", "GZJB"}};
    if (category == "A021") return {{"E5808", "GRGZDC"}, {"E5811", "JSDJGZ"}, {"I5807", "GWGZ"}};
    return {{"I5807", "GWGZ"},     {"I5808", "XJ"},         {"I5809", "XJGZ"},
            {"I5815", "GLRYGWDJ"}, {"I5806", "ZYJSRYGWDJ"}, {"I5816", "GRGWDJ"},
            {"I5817", "JCJTDC"},   {"I5818", "JCJT"},       {"I5819", "CJJT"}};
}

// The post grade of institution staff as other sets have it: grade 16 of workers is "306".
QString postGrade() {
    QString out = "case";
    // The first filled column wins, in the order of this list. Grade 19 of management gives "109";
    // with none filled, the case has no branch left and yields null.
    for (const auto& [column, group] : {std::pair("GLRYGWDJ", "1"), {"ZYJSRYGWDJ", "2"}, {"GRGWDJ", "3"}})
        out +=
            QString(
                " when isnull(w.%1,'')<>'' then '%2'+right('0'+cast(cast(w.%1 as int)-10 as varchar(2)),2)")
                .arg(column, group);
    return out + " end";
}

// All that somebody is paid, also on probation. The next rise starts from it.
QString totalWage(const QString& category) {
    const QStringList parts = category == "A001"   ? QStringList{"SYQGZ", "ZWGZ", "JBGZ"}
                              : category == "A021" ? QStringList{"SYQGZ", "GWGZ", "JSDJGZ"}
                                                   : QStringList{"SYQGZ", "GWGZ", "XJGZ", "JCJT", "CJJT"};
    QStringList amounts;
    // An empty or missing part counts as 0, since a single null would make the whole sum null. A
    // sum of 0 is turned back into null, so nobody is shown as paid nothing.
    for (const QString& part : parts)
        amounts << "cast(isnull(nullif(cast(w." + part + " as varchar(20)),''),'0') as numeric(10,2))";
    return "nullif(" + amounts.join('+') + ",0)";
}

// M5510 tells the rows of the transfer library from those of users.
constexpr auto computed = computedOrder;

void removeComputed(Connection& cn, const QString& orders, const QString& records, const QString& persons) {
    // The wages go first: they carry no mark and are recognised by the marked order with the same
    // ID, which the second statement deletes.
    cn.Execute("delete from " + records + " where exists(select * from " + orders +
                   " o where o.M5510=? and o.B0110=" + records + ".B0110 and o.A0100=" + records +
                   ".A0100 and o.ID=" + records + ".ID) and B0110+A0100 in(" + persons + ")",
               {computed});
    cn.Execute("delete from " + orders + " where M5510=? and B0110+A0100 in(" + persons + ")", {computed});
}

// The year from which the next rise counts, for the order "a". The transfer tells it only where it changes;
// it also counts from the confirmation, which is paid a month later, and from each yearly rise, by its
// reasons.
QString countsSince(const QString& orders, const QString& year, const QString& rises) {
    // A told year goes before the reasons, and "0" does not count as told. A confirmation paid
    // from January 2010 counts from 2009, because one month is taken off.
    const QString told =
        "case when isnull(b." + year + ",'')>'0' then b." + year +
        " when b.GZBDYY in ('14','1A') then cast(year(dateadd(month,-1,b.QXSJ)) as varchar(4))" +
        " when b.GZBDYY in (" + rises + ") then cast(year(b.QXSJ) as varchar(4)) end";
    // Takes the latest year among the orders up to this one. Four-digit years compare correctly as
    // text, and before any such order the year is 2006.
    return "isnull((select max(" + told + ") from GT_" + orders +
           " b where b.B0110=a.B0110 and b.A0100=a.A0100 and b.ID<=a.ID),'2006')";
}

// Category and a condition on the alias a. The computed rows replace those of the last time. Rows of users
// stay; the computed ones follow after them.
Recordset backFill(Connection& cn, const QVariantList& arguments) {
    // The condition is applied both to the A001 set and to the GT_ orders, each under the alias a,
    // so it may use just the columns that both have.
    const QString category = arguments.value(0).toString().trimmed().toUpper(),
                  condition = arguments.value(1).toString();
    const QString orders = SetTable("A055", category).name(), records = SetTable("A058", category).name();
    const bool isInstitution = category == "A002";
    // The reasons are those of yearly rises: institution staff count them towards the scale, the
    // others towards the step.
    const QString stepYear = isInstitution ? countsSince(orders, "XJJSSJ", "'02','26'")
                                           : countsSince(orders, "DCJSSJ", "'05'"),
                  gradeYear = category == "A001" ? countsSince(orders, "JBJSSJ", "'02','07'") : "null",
                  state = isInstitution  // 16: a post lifted the scale
                              ? "case when a.GZBDYY='19' and isnull(a.XJJSSJ,'')>'0' then '16' end"
                              : "null";
    QStringList names, values;
    for (const auto& [name, value] : wages(category)) {
        names << name;
        values << "w." + value;
    }
    if (isInstitution) {
        names << "C5806";
        values << postGrade();
    }
    // Not each table of wages has these totals, so a column is written only where it exists.
    for (const char* total : {"C5804", "C5877"})
        if (common::hasColumn(cn, records, total)) {
            names << total;
            values << totalWage(category);
        }
    const QString selected = " a where 1=1 " + condition,
                  persons = "select a.B0110+a.A0100 from " + SetTable("A001", category).name() + selected;

    ado::Transaction all(cn);
    removeComputed(cn, orders, records, persons);
    // The computed rows bring their own current one, so the rows that remain lose theirs. Persons
    // without a computed history are not touched.
    for (const QString& table : {orders, records})
        cn.Execute("update " + table +
                   " set Status='0000000000' where B0110+A0100 in(select a.B0110+a.A0100 from GT_" + orders +
                   selected + ")");

    // Computed IDs begin at 200, behind the order of the reform.
    const QString from = " from GT_" + orders +
                         " a left join (select B0110+A0100 person,max(ID)-100 ID from " +
                         "(select B0110,A0100,ID from " + orders + " where isnull(M5510,'')<>? union all " +
                         "select B0110,A0100,ID from " + records + ") rows where ID>100 and B0110+A0100 in(" +
                         persons + ") group by B0110+A0100) own on own.person=a.B0110+a.A0100",
                  id = "a.ID+isnull(own.ID,0)";
    // Computed IDs move behind the highest one of users: with 300 as the highest, the offset is
    // 200 and the first computed row gets 400. IDs up to 100 cause no offset, and the row stays at
    // 200. The first parameter marks the new orders, the second keeps marked ones out of the
    // offset.
    cn.Execute(
        "insert into " + orders +
            "(B0110,A0100,ID,Status,M5510,A5510,A5515,A5545,E5504,E5507,E5511) select a.B0110,a.A0100," + id +
            ",a.STATUS,?,a.RYLB,a.GZBDYY,a.QXSJ," + gradeYear + "," + stepYear + "," + state + from +
            " where 1=1 " + condition,
        {computed, computed});
    // Has to follow the insert of the orders. The offset is worked out again here, and it comes
    // out the same because the new orders are marked and skipped, and the table of wages has no
    // computed rows yet. Wages inserted first would have no mark to skip and would push the orders
    // further back.
    cn.Execute("insert into " + records + "(B0110,A0100,ID,Status,E5831,E5845," + names.join(',') +
                   ") select a.B0110,a.A0100," + id + ",a.STATUS,w.SYQGZ,a.QXSJ," + values.join(',') + from +
                   " inner join GT_" + records +
                   " w on w.B0110=a.B0110 and w.A0100=a.A0100 and w.ID=a.ID where 1=1 " + condition,
               {computed});
    // Runs once both inserts are in, within the same transaction, so that it works on the final
    // set of rows.
    for (const QString& table : {orders, records}) repairCurrentRows(cn, table, persons);
    all.commit();
    return {};
}

}  // namespace

void registerProcedures() {
    // The list of sources is built anew at each call. A missing argument becomes an empty
    // condition, which makes the import replace the rows of the whole category.
    const auto importer = [](const char* category, QList<Source> (*sources)()) {
        return [=](Connection& cn, const QVariantList& arguments) {
            return import(cn, category, sources(), arguments.value(0).toString());
        };
    };
    ado::registerProcedure("GT_JG_DataImport", importer("A001", setsOfCivilServants));
    ado::registerProcedure("GT_JGGR_DataImport", importer("A021", setsOfOrganWorkers));
    ado::registerProcedure("GT_SY_DataImport", importer("A002", setsOfInstitutionStaff));
    // Takes the category as its first argument, where the imports have it fixed by their name.
    ado::registerProcedure("GT_WageAndWageChange_BackFill", backFill);
}

}  // namespace postmove
