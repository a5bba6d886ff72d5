/*
 * Describes the four rosters as data: template, captions, reasons, and for each group of columns
 * the fields that fill it. Most fields are plain column names, while the computed ones are SQL
 * subqueries that refer to the outer row as r. Both may hold placeholders: the sets in braces are
 * replaced by whoever reads the fields, the years by withYears. rosterOf hands out a copy of a
 * roster, and fieldOf translates a field name into its SQL and class of codes.
 */
#include "sheetroll/Rosters.h"

#include <QMap>

namespace sheetroll {

namespace {

// Class BY.
const QStringList wageChanges{"03", "05", "07", "11", "12", "14", "16", "17", "18", "19", "1F", "26"};

// Shared by the two rosters of organs, so their groups have to begin in the same columns: 7, 11,
// 17 and 23.
const std::vector<Caption> wageChangeCaptions{
    {5, 7, "{Y-2}.1.1\n级别(岗位)工资"},
    {5, 11, "{Y-2}.1.1至{Y-1}.12.31\n级别(岗位）工资变动情况"},
    {5, 17, "{Y}.1.1\n晋职(技等)或滚动晋级情况"},
    {5, 23, "从{Y}.1.1起晋升级别(岗位)工资档次"},
};

// clang-format off
const Roster civilServants{
    .type = CivilServantRoster, .category = "A001",
    .form = "jggwy", .name = "机关公务员工资变动名册", .unitRow = 3, .firstRow = 9,
    .captions = wageChangeCaptions,
    .reasons = wageChanges + QStringList{"02"},
    .grade = "A058.E5806", .step = "A058.E5804",
    .columns = {{2, Person, "A001.A0101 A001.A0107 A001.A0111 A001.A0141 A001.G0144"},
                {7, Start, "A007.PostAtStart A058.E5806 A058.E5804 A058.E5805"},
                {11, Change, "A055.A5515 A058.E5845 A058.E5803 A058.E5806 A058.E5804 A058.E5805"},
                {17, YearStart, "A058.E5803 A058.E5806 A058.E5804 A058.E5805"},
                {21, YearBefore, "A025.A2520"},
                {22, LastYear, "A025.A2520"},
                {23, Now, "A058.E5806 A058.E5804 A058.E5805 A058.E5881"}},
};

// Has the same layout as the civil servants' roster. The "-" entries hold the place of a column
// that workers don't use: the start fills 7, 9 and 10 and leaves 8 empty, so the change still
// begins at 11.
const Roster organWorkers{
    .type = WorkerRoster, .category = "A021",
    .form = "jggr", .name = "机关工人工资变动名册", .unitRow = 3, .firstRow = 9,
    .captions = wageChangeCaptions,
    .reasons = wageChanges,
    .grade = "A058.Grade", .step = "A058.E5808",
    .columns = {{2, Person, "A001.A0101 A001.A0107 A001.A0111 A001.A0141 A001.G0144"},
                {7, Start, "A058.Grade - A058.E5808 A058.I5807"},
                {11, Change, "A055.A5515 A058.E5845 A058.Grade - A058.E5808 A058.I5807"},
                {17, YearStart, "A058.Grade - A058.E5808 A058.I5807"},
                {21, YearBefore, "A025.A2520"},
                {22, LastYear, "A025.A2520"},
                {23, Now, "- A058.E5808 A058.I5807 A058.E5881"}},
};

// The 19 fields of the person fill columns 2 to 20, so a field added there would run into the
// change at 21. The first two fields under Now are also read from the person, but they appear only
// on a line that has a wage record for that group.
const Roster promotions{
    .type = PromotionRoster, .category = "A001",
    .form = "jggwywnjj", .name = "{Y}级别考核晋升表", .unitRow = 2, .firstRow = 8,
    .captions = {{3, 21, "2006.7.1-{Y-1}.12.31级别工资变动情况"}, {3, 27, "{Y}.1.1起晋升级别"}},
    .reasons = wageChanges + QStringList{"02", "21"},
    .grade = "A058.E5806", .step = "A058.E5804",
    .columns = {{2, Person, "A001.A0101 A001.A0107 A001.A0111 A001.G0144 A001.C0108 A001.A0141 A001.A8113 "
                            "A001.G0102 A001.G0103 A001.G0104 A007.Post A007.PostSince A007.PostYears "
                            "A007.LowerPost A007.LowerPostSince A007.LowerPostYears "
                            "A001.E0106 A001.E0104 A001.E0105"},
                {21, Change, "A055.A5515 A058.E5845 A058.E5806 A058.E5804 A058.E5805"},
                {26, LastYear, "A025.A2520"},
                {27, Now, "A001.C0108Now A007.PostYears A058.E5806 A058.E5804 A058.E5805 A058.E5881"}},
};

// Here a change is told by C5806 and I5808, and the change group has no column for the day of the
// wage.
const Roster institutionStaff{
    .type = InstitutionRoster, .category = "A002",
    .form = "sydw", .name = "{Y}年事业单位工作人员考核晋升审批名册", .unitRow = 3, .firstRow = 9,
    .captions = {{4, 6, "{Y-1}年1月1日薪级工资情况"},
                 {4, 9, "{Y-1}年1月1日至12月31日\n薪级工资变动情况"},
                 {4, 13, "{Y-1}年度考核结果"},
                 {4, 14, "{Y}年1月1日薪级工资\n考核晋升情况"}},
    .reasons = {},
    .grade = "A058.C5806", .step = "A058.I5808",
    .columns = {{2, Person, "A001.A0101 A001.A0107 A001.A0111 A001.G0144"},
                {6, Start, "A058.C5806 A058.I5808 A058.I5809"},
                {9, Change, "A055.A5515 A058.C5806 A058.I5808 A058.I5809"},
                {13, LastYear, "A025.A2520"},
                {14, Now, "A058.C5806 A058.I5808 A058.I5809 A058.E5881"}},
};
// clang-format on

// The technical grade that a worker had on the day from which a wage is paid. Where a later record of that
// day has another one, it is that of the month before.
const QString grade =
    "(select top 1 t.A1305 from {A013} t where t.B0110=r.B0110 and t.A0100=r.A0100 and "
    "isnull(t.C1301,'1900-01-01')<=dateadd(m,case when exists(select 1 from {A058} l where "
    "l.B0110=r.B0110 and l.A0100=r.A0100 and l.E5845=r.E5845 and l.ID>r.ID and l.E5811<>r.E5811) then -1 "
    "else 0 end,r.E5845) order by t.ID desc)";

// Of the last post that somebody took up until a day. Businesses write posts there, not into the main set.
QString ofPost(const char* field, const char* day = "{Y}-12-31", const QString& condition = {}) {
    // A post without a date counts as taken up in 1900, so it qualifies for any day. Among those
    // that qualify the highest ID decides, not the latest date. The year placeholder in the day is
    // left for withYears.
    return QString(
               "(select top 1 p.%1 from {A007} p where p.B0110=r.B0110 and p.A0100=r.A0100 and "
               "isnull(p.A0707,'1900-01-01')<='%2'%3 order by p.ID desc)")
        .arg(field, day, condition);
}
// The same of the post below it.
QString ofLowerPost(const char* field) {
    // Greater codes in A0724 stand for lower posts. The nested query uses the alias p again;
    // inside it, p means its own row and hides the outer one.
    return ofPost(field, "{Y}-12-31", " and p.A0724>" + ofPost("A0724"));
}
// The year in which somebody took up a post is one of his years in it.
QString yearsSince(const QString& day) {
    // Somebody who took up a post in 2006 is in his fifth year in 2010: 2010-2006+1=5. Without a
    // date the result is null.
    return "{Y}-year(" + day + ")+1";
}

// Names that exist in no table, mapped to SQL and a class of codes. The part before the dot still
// matters: it decides whether RosterRows reads the expression with the persons or with the wages,
// and which set's rights apply. For 2010, C0108Now adds 4 to C0108.
const QMap<QString, Field> computed{
    {"A007.PostAtStart", {ofPost("A0724", "{Y-2}-01-01"), "ZW"}},
    {"A007.Post", {ofPost("A0724"), "ZW"}},
    {"A007.PostSince", {ofPost("A0707"), ""}},
    {"A007.PostYears", {yearsSince(ofPost("A0707")), ""}},
    {"A007.LowerPost", {ofLowerPost("A0724"), "ZW"}},
    {"A007.LowerPostSince", {ofLowerPost("A0707"), ""}},
    {"A007.LowerPostYears", {yearsSince(ofLowerPost("A0707")), ""}},
    {"A058.Grade", {grade, "BZ"}},
    {"A001.C0108Now", {"C0108+({Y}-2006)", ""}},
};

}  // namespace

// Works on a copy, so the other form and name for years before 2011 don't alter the shared
// description.
Roster rosterOf(RosterType type, int year) {
    Roster roster = type == CivilServantRoster ? civilServants
                    : type == WorkerRoster     ? organWorkers
                    : type == PromotionRoster  ? promotions
                                               : institutionStaff;
    // Up to 2010 grades rose in turn.
    if (type == PromotionRoster && year < 2011) roster.form = "jggwygdjj", roster.name = "{Y}滚动晋升表";
    return roster;
}

// A name that isn't computed is read as the column after its dot: "A058.E5805" becomes "E5805",
// without a class of its own.
Field fieldOf(const QString& name) {
    return computed.value(name, {name.section('.', 1), ""});
}

// The braces belong to the placeholders, so "{Y}" can't match within "{Y-1}" and the order of
// replacing doesn't matter. For 2010, "{Y-2}.1.1" becomes "2008.1.1".
QString withYears(QString text, int year) {
    return text.replace("{Y}", QString::number(year))
        .replace("{Y-1}", QString::number(year - 1))
        .replace("{Y-2}", QString::number(year - 2));
}

}  // namespace sheetroll
