#pragma once

#include <QString>
#include <array>
#include <functional>

#include "ado/Connection.h"

// What the reform of institution staff computes by statements. Conditions choose its persons and follow
// others: " and B0110='01'".
namespace reform {

// Runs the rules of a type in ZZ_TABLE_SY. Told after each: its number.
void runRules(ado::Connection& cn, const QString& type, const QString& condition,
              const std::function<void(int id)>& done = {});

// The same facts stand in other columns for management (11), professional staff (12) and workers (13).
struct StaffGroup {
    const char *kind, *posts, *scales;  // what codes of their posts begin with; their type in tjSy_xjgz
    const char *post, *since, *grade, *scale, *wage, *lowerScale, *lowerWage, *probationWage;
};
inline constexpr std::array<StaffGroup, 3> staffGroups{{
    {"11", "03", "01", "C0146", "C0150", "C0176", "C0178", "C0179", "C0189", "C0196", "C0114"},
    {"12", "01", "01", "C0147", "C0151", "C0180", "C0182", "C0183", "C0188", "C0197", "C0115"},
    {"13", "02", "02", "C0149", "C0152", "C0184", "C0186", "C0187", "C0190", "C0198", "C0120"},
}};

// Who would have a higher scale wage in the post below his own takes it.
void takeLowerPost(ado::Connection& cn, const StaffGroup& group, const QString& condition);

}  // namespace reform
