#pragma once

#include <QString>

namespace standards {

// A kind of staff, as orders name it (A5510). Statements and formulas read these rows as the view StaffKinds,
// and what the standards pay on probation as the view Probations.
struct StaffKind {
    const char *code, *category;
    const char* regular;         // the kind after the confirmation; a regular one has itself
    const char* probation = "";  // the type whose rows tell months and the position after it
    const char* paid = "";       // the kind that stands in the wages on probation
    const char* later = "";      // workers: the kind after the first months
    bool isOnProbation() const { return *probation; }
    bool isAthlete() const { return *code == '5'; }
    // Paid by posts, grades and scales.
    bool isEstablished() const { return !isOnProbation() && !isAthlete(); }
};

inline constexpr StaffKind staffKinds[]{
    {"11", "A001", "11"},
    {"15", "A001", "11", "JG_GWY_SYQ", "15"},
    {"1B", "A001", "11", "JG_GWY_SYQ", "15"},
    {"13", "A021", "13"},
    {"16", "A021", "13", "JG_JSGR_SYQ", "16", "17"},
    {"17", "A021", "13", "JG_JSGR_SYQ", "17"},
    {"14", "A021", "14"},
    {"19", "A021", "14", "JG_PTGR_SYQ", "19", "18"},
    {"18", "A021", "14", "JG_PTGR_SYQ", "18"},
    {"21", "A002", "21"},
    {"25", "A002", "21", "SY_XZGL_SYQ", "25"},
    {"2E", "A002", "21", "SY_XZGL_SYQ", "25"},
    {"22", "A002", "22"},
    {"26", "A002", "22", "SY_ZYJS_SYQ", "26"},
    {"2F", "A002", "22", "SY_ZYJS_SYQ", "26"},
    {"23", "A002", "23"},
    {"29", "A002", "23", "SY_JSGR_SYQ", "29", "27"},
    {"27", "A002", "23", "SY_JSGR_SYQ", "27"},
    {"24", "A002", "24"},
    {"2A", "A002", "24", "SY_PTGR_SYQ", "2A", "28"},
    {"28", "A002", "24", "SY_PTGR_SYQ", "28"},
    {"51", "A002", "51"},
    {"52", "A002", "52"},
    {"53", "A002", "53"},
    {"54", "A002", "54"},
    {"55", "A002", "55"},
};
inline constexpr int firstMonths = 6;  // of a worker on probation, before he earns more

// Null: there is no such kind.
const StaffKind* staffKind(const QString& code);
bool isEstablished(const QString& kind);

// The field that tells since when somebody has a post or a technical grade; empty for other sets.
QString postDate(const QString& set);
QString postGrade(const QString& set);  // and which one it is
// The field of the wage set that tells for which of them it pays.
QString paidPost(const QString& set);

// Reasons of orders (A5515) that confirm somebody. New ones have 14.
inline constexpr auto confirmationReasons = "'14','12','17'";
// Those of yearly rises, which pay no new post.
inline constexpr auto yearlyRises = "'02','05','07','26'";
// That of new standards, which pay the same post, too.
inline constexpr auto newStandards = "'1F'";
inline QString paysNoPost() {
    return QString(yearlyRises) + "," + newStandards;
}
// Which row of a set of posts or technical grades a wage pays: the ID, as SQL. New ones are often entered
// long before a wage follows them. Person: alias of rows that name him. Conditions tell which of his
// wages, "f", with their orders, "y", count, and which rows of the set, "t".
QString paidRow(const QString& set, const QString& category, const QString& person, const QString& wages,
                const QString& orders, const QString& rows = "1=1");

// Results of yearly assessments (A2520) that bring a rise, of civil servants and of all others. Who was both
// has both.
inline constexpr auto passingResults = "'11','12','21','22'";
bool hasPassed(const QString& result);

}  // namespace standards
