#pragma once

#include <vector>

#include "common/Viewer.h"

namespace common {

// A category of persons, units or posts, as the office has built it: one with a main set.
struct Category {
    QString id, name;
    QString unitClass;  // code class of B0110
    bool isOfPosts = false;
};
// By their ids; with rights only those that the user may use.
std::vector<Category> personCategories(ado::Connection& cn, const Rights& rights = Rights::everything());
std::vector<Category> unitCategories(ado::Connection& cn, const Rights& rights = Rights::everything());
QString categoryName(ado::Connection& cn, const QString& category);

// A set of a category, as lists of sets name it.
struct NamedSet {
    QString id, name;
    bool isMain() const { return id.mid(1) == "001"; }
};
// An office may leave a set out of the windows that show records, and of the query of wages.
enum class SetUse { Records, WageQuery };
// Those that the viewer may see, the main set first.
std::vector<NamedSet> shownSets(const Viewer& viewer, SetUse use = SetUse::Records);

// For work that concerns everybody, whatever windows show:
QStringList categoriesWith(ado::Connection& cn, const QString& set);
QStringList allSets(ado::Connection& cn, const QString& category);
QString setName(ado::Connection& cn, const QString& set);

}  // namespace common
