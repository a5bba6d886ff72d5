#pragma once

#include <array>
#include <functional>
#include <vector>

#include "ado/Connection.h"

// What zz_vqxp_exec_standard computes.
namespace reform {

struct Value {
    const char *name, *categories;  // "C0105", "A001 A022"
    // The condition chooses persons by their main records and follows others: " and (B0110='01')".
    std::function<void(ado::Connection&, const QString& category, const QString& condition)> compute;
};

// A name may stand several times: all that it means is done in this order.
const std::vector<Value>& valuesOfAll();  // years, post, probation
const std::vector<Value>& valuesOfGovernmentStaff();
const std::vector<Value>& valuesOfInstitutionStaff();
const std::vector<Value>& resultSets();  // records of other sets
// The post (technical grade) that the reform placed somebody by, as the set of his posts names it.
QString reformedPost(const QString& category);

// One statement on the main records: "C0105=G0114".
Value statement(const char* name, const char* categories, const QString& values,
                const QString& where = "1=1");

// Years that the reform counts from a date, where nobody typed them.
struct CountedYears {
    const char *name, *categories, *field, *since, *count;
};
inline constexpr std::array<CountedYears, 7> countedYears{{
    {"C0101", "A001 A002 A022", "C0101", "G0132", "2006-year(G0132)+1"},
    {"C0101", "A021", "C0101", "G0115", "2006-year(G0115)+1"},
    {"C0101", "A002", "C0153", "C0150", "2006-year(C0150)+1"},
    {"C0101", "A002", "C0155", "C0151", "2006-year(C0151)+1"},
    {"C0101", "A002", "C0156", "C0152", "2006-year(C0152)+1"},
    {"C0108", "A001 A002 A021 A022", "G0102", "A0141", "2006-year(dateadd(m,isnull(C0163,0),A0141))+1"},
    {"C0108", "A001 A002 A021 A022", "C0108", "A0141",
     "isnull(G0102,2006-year(dateadd(m,isnull(C0163,0),A0141))+1)+isnull(G0103,0)-isnull(G0104,0)"},
}};

// The post (technical grade) before the present one. Its years go on to 2006, since it counts as long.
struct FormerPost {
    const char *category, *code, *years;
    const char* since;  // when the present one took its place
};
inline constexpr std::array<FormerPost, 5> formerPosts{{
    {"A001", "C0118", "C0191", "G0132"},
    {"A021", "C0122", "I0139", "G0115"},
    {"A002", "C0160", "C0199", "C0150"},
    {"A002", "C0161", "C0102", "C0151"},
    {"A002", "C0164", "C0109", "C0152"},
}};

// What a civil servant earned before. Nobody knows it without his former grade and step, nor what he gained.
inline constexpr auto formerWage = "G0141=isnull(G0109,0)+isnull(G0110,0)+nullif(G0143,0)+nullif(G0108,0)";

// The place of a reform post "0306" in a civil servant's record follows from his post "109".
inline constexpr auto rankOfCivilPost =
    "case when right(C0117,2) between '03' and '13' then "
    "'03'+right('0'+cast(cast(right(C0117,2) as int)-3 as varchar(2)),2) end";

}  // namespace reform
