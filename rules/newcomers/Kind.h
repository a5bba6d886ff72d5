#pragma once

#include <QString>
#include <array>
#include <string_view>

namespace newcomers {

// As what somebody enters a new office.
struct Kind {
    const char* name;  // by which settings know it, behind "Opt"
    const char* caption;
    const char* category;
    const char* posts;       // the set of his posts; of an athlete that of his results
    std::string_view group;  // whose rules of the reform hold for him in an institution
    std::string_view staff;  // kinds of regular staff that he may be

    QString suffix() const { return QString(name).mid(3); }
    bool isAthlete() const { return std::string_view(posts) == "A021"; }
    bool isArmyCadre() const { return std::string_view(name).ends_with("jzgb"); }
};

inline constexpr std::array<Kind, 10> kinds{{
    {"OptJggwy", "机关公务员", "A001", "A007", "", "11"},
    {"OptJGjzgb", "机关军转干部", "A001", "A007", "", "11"},
    {"OptJgjsgr", "机关技术工人", "A021", "A013", "", "13"},
    {"OptJgptgr", "机关普通工人", "A021", "A013", "", "14"},
    {"OptSyxzgl", "事业行政管理人员", "A002", "A030", "11", "21"},
    {"OptSyZyjs", "事业专业技术人员", "A002", "A030", "12", "22"},
    {"OptSyjsgr", "事业技术工人", "A002", "A030", "13", "23"},
    {"OptSyptgr", "事业普通工人", "A002", "A030", "13", "24"},
    {"OptSYjzgb", "事业军转干部", "A002", "A030", "", "21 22"},
    {"Optydy", "运动员", "A002", "A021", "", "51 52 53 54 55"},
}};

}  // namespace newcomers
