/*
 * Describes each kind of roster as plain data: template, file name, headings, reasons for changes,
 * and the sheet columns with the fields or SQL that feed them. rosterOf picks the builder for a
 * roster type, and the builder returns a new Roster by value. The year shapes some rosters
 * directly, but most texts carry marks such as {Y} that withYears replaces later. SQL pieces carry
 * {grade} and {A055} as well, which nothing here fills in, so whoever runs the SQL has to replace
 * them first.
 */
#include "sheetroll/Rosters.h"

namespace sheetroll {

namespace {

// Workers' grades (class BZ) are told from the technical-grade wage. Ordinary workers have none.
constexpr auto technicalGrade =
    "case E5811 when 125 then '1' when 155 then '2' when 195 then '3' when 270 then '4' when 410 then '5' "
    "else cast(cast(E5811 as int) as varchar(10)) end";
// The order in A055 is tested before the wage, so a person who has one gets '6' whatever E5811
// holds. Others fall through to {grade}, the place for the roster's own grade expression: with
// technicalGrade a wage of 195 gives '3', while a wage outside its list, say 300, comes out as the
// text '300'.
constexpr auto gradeOrOrdinary =
    "case when B0110+A0100 in (select B0110+A0100 from {A055} where Status like '1%' and A5510='14') then '6' "
    "else {grade} end";

// Class BY. Rises of five years (02) stand in the roster of promotions alone.
const QStringList wageChanges{"03", "05", "07", "11", "12", "14", "16", "17", "18", "19", "26"};

const std::vector<Caption> wageChangeCaptions{
    {5, 7, "{Y-2}.1.1\n级别(岗位)工资"},
    {5, 11, "{Y-2}.1.1至{Y-1}.12.31\n级别(岗位）工资变动情况"},
    {5, 17, "{Y}.1.1\n晋职(技等)或滚动晋级情况"},
    {5, 23, "从{Y}.1.1起晋升级别(岗位)工资档次"},
};

// The same field may stand in several columns and differ by group alone: E5806 is read for Start,
// Change, YearStart and Now, and A2520 for YearBefore and LastYear. A wrong group therefore yields
// a plausible value from another time.
Roster civilServantRoster() {
    return {.type = CivilServantRoster,
            .category = "A001",
            .form = "jggwy",
            .name = "机关公务员工资变动名册",
            .firstRow = 9,
            .captions = wageChangeCaptions,
            .reasons = wageChanges,
            .firstYear = 2006,
            .grade = "E5806",
            .step = "E5804",
            .columns = {
                {2, Person, "A001.A0101"},     {3, Person, "A001.A0107"},      {4, Person, "A001.A0111"},
                {5, Person, "A001.A0141"},     {6, Person, "A001.G0144"},      {7, Start, "A001.C0117"},
                {8, Start, "A058.E5806"},      {9, Start, "A058.E5804"},       {10, Start, "A058.E5805"},
                {11, Change, "A055.A5515"},    {12, Change, "A058.E5845"},     {13, Change, "A058.E5803"},
                {14, Change, "A058.E5806"},    {15, Change, "A058.E5804"},     {16, Change, "A058.E5805"},
                {17, YearStart, "A058.E5803"}, {18, YearStart, "A058.E5806"},  {19, YearStart, "A058.E5804"},
                {20, YearStart, "A058.E5805"}, {21, YearBefore, "A025.A2520"}, {22, LastYear, "A025.A2520"},
                {23, Now, "A058.E5806"},       {24, Now, "A058.E5804"},        {25, Now, "A058.E5805"},
                {26, Now, "A058.E5881"},
            }};
}

// Column numbers are places in the sheet, not positions in the list, so 8, 14, 18 and 23 can be
// left out here. The grade is computed from the wage in E5811, which is why those columns name the
// class BZ themselves. In the Change group the bare {grade} is used, without the test for ordinary
// workers.
Roster workerRoster() {
    return {.type = WorkerRoster,
            .category = "A021",
            .form = "jggr",
            .name = "机关工人工资变动名册",
            .firstRow = 9,
            .captions = wageChangeCaptions,
            .reasons = wageChanges,
            .firstYear = 2006,
            .grade = technicalGrade,
            .step = "E5808",
            .columns = {
                {2, Person, "A001.A0101"},
                {3, Person, "A001.A0107"},
                {4, Person, "A001.A0111"},
                {5, Person, "A001.A0141"},
                {6, Person, "A001.G0144"},
                {7, Start, "A058.E5811", gradeOrOrdinary, "BZ"},
                {9, Start, "A058.E5808"},
                {10, Start, "A058.I5807"},
                {11, Change, "A055.A5515"},
                {12, Change, "A058.E5845"},
                {13, Change, "A058.E5811", "{grade}", "BZ"},
                {15, Change, "A058.E5808"},
                {16, Change, "A058.I5807"},
                {17, YearStart, "A058.E5811", gradeOrOrdinary, "BZ"},
                {19, YearStart, "A058.E5808"},
                {20, YearStart, "A058.I5807"},
                {21, YearBefore, "A025.A2520"},
                {22, LastYear, "A025.A2520"},
                {24, Now, "A058.E5808"},
                {25, Now, "A058.I5807"},
                {26, Now, "A058.E5881"},
            }};
}

// The year chooses template and title together: 2010 still takes the rises in turn, 2011 the
// five-yearly ones. Columns 27 and 28 add the years since 2006 to a stored number, so a C0108 of
// 10 shows as 15 in the roster for 2011.
Roster promotionRoster(int year) {
    const bool inTurn = year < 2011;  // grades rose in turn, since then every five years
    return {.type = PromotionRoster,
            .category = "A001",
            .form = inTurn ? "jggwygdjj" : "jggwywnjj",
            .name = inTurn ? "{Y}滚动晋升表" : "{Y}级别考核晋升表",
            .firstRow = 8,
            .captions = {{3, 21, "2006.7.1-{Y-1}.12.31级别工资变动情况"}, {3, 27, "{Y}.1.1起晋升级别"}},
            .reasons = wageChanges + QStringList{"02", "21"},
            .firstYear = 2006,
            .grade = "E5806",
            .step = "E5804",
            .columns = {
                {2, Person, "A001.A0101"},
                {3, Person, "A001.A0107"},
                {4, Person, "A001.A0111"},
                {5, Person, "A001.G0144"},
                {6, Person, "A001.C0108"},
                {7, Person, "A001.A0141"},
                {8, Person, "A001.A8113"},
                {9, Person, "A001.G0102"},
                {10, Person, "A001.G0103"},
                {11, Person, "A001.G0104"},
                {12, Person, "A001.C0117"},
                {13, Person, "A001.G0132"},
                {14, Person, "A001.C0101"},
                {15, Person, "A001.C0118"},
                {16, Person, "A001.G0119"},
                {17, Person, "A001.C0191"},
                {18, Person, "A001.E0106"},
                {19, Person, "A001.E0104"},
                {20, Person, "A001.E0105"},
                {21, Change, "A055.A5515"},
                {22, Change, "A058.E5845"},
                {23, Change, "A058.E5806"},
                {24, Change, "A058.E5804"},
                {25, Change, "A058.E5805"},
                {26, LastYear, "A025.A2520"},
                {27, Now, "A001.C0108", "C0108+({Y}-2006)"},
                {28, Now, "A001.C0101", "C0101+({Y}-2006)"},
                {29, Now, "A058.E5806"},
                {30, Now, "A058.E5804"},
                {31, Now, "A058.E5805"},
                {32, Now, "A058.E5881"},
            }};
}

// Unlike the other rosters, whose first year is fixed at 2006, this one moves with the year: for
// 2012 it starts at 2010. The headings sit on the first columns of the groups Start, Change,
// LastYear and Now, so moving a group means moving its heading.
Roster institutionRoster(int year) {
    return {.type = InstitutionRoster,
            .category = "A002",
            .form = "sydw",
            .name = "{Y}年事业单位工作人员考核晋升审批名册",
            .firstRow = 9,
            .captions = {{4, 6, "{Y-1}年1月1日薪级工资情况"},
                         {4, 9, "{Y-1}年1月1日至12月31日\n薪级工资变动情况"},
                         {4, 13, "{Y-1}年度考核结果"},
                         {4, 14, "{Y}年1月1日薪级工资\n考核晋升情况"}},
            .reasons = {},
            .firstYear = year - 2,
            .grade = "C5806",
            .step = "I5808",
            .columns = {
                {2, Person, "A001.A0101"},
                {3, Person, "A001.A0107"},
                {4, Person, "A001.A0111"},
                {5, Person, "A001.G0144"},
                {6, Start, "A058.C5806"},
                {7, Start, "A058.I5808"},
                {8, Start, "A058.I5809"},
                {9, Change, "A055.A5515"},
                {10, Change, "A058.C5806"},
                {11, Change, "A058.I5808"},
                {12, Change, "A058.I5809"},
                {13, LastYear, "A025.A2520"},
                {14, Now, "A058.C5806"},
                {15, Now, "A058.I5808"},
                {16, Now, "A058.I5809"},
                {17, Now, "A058.E5881"},
            }};
}

}  // namespace

Roster rosterOf(RosterType type, int year) {
    switch (type) {
        case CivilServantRoster: return civilServantRoster();
        case PromotionRoster: return promotionRoster(year);
        case WorkerRoster: return workerRoster();
        // Leaves the switch for the return below it, so that a value outside the enumeration also
        // gets a roster and every path returns one.
        case InstitutionRoster: break;
    }
    return institutionRoster(year);
}

// Works on its own copy of the text, so the constants stay as they are. The order of the
// replacements doesn't matter, because "{Y}" with its closing brace can't match inside "{Y-1}".
// With 2010, "{Y-2}.1.1至{Y-1}.12.31" becomes "2008.1.1至2009.12.31"; other marks such as {grade}
// pass through unchanged.
QString withYears(QString text, int year) {
    return text.replace("{Y}", QString::number(year))
        .replace("{Y-1}", QString::number(year - 1))
        .replace("{Y-2}", QString::number(year - 2));
}

}  // namespace sheetroll
