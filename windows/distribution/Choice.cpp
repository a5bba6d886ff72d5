/*
 * Reads and writes, per category, the chosen items and the sets to fill as texts in one section of
 * the suite's settings.
 */
#include "distribution/Choice.h"

#include "start/SuiteConfig.h"

namespace distribution {

namespace {

constexpr auto section = "FILL_SUB_SETID";

// Every year but 2006 shares one key: a choice stored for 2008 replaces that of 2007.
QString itemsKey(const QString& category, int calYear) {
    return (calYear == 2006 ? "ST_2006_" : "ST_2007_") + category;
}
// Holds no year, since only the reform uses these sets.
QString setsKey(const QString& category) {
    return "fillSubSetIds_" + category;
}

}  // namespace

QString chosenItems(const QString& category, int calYear) {
    return start::SuiteConfig().ReadIni(section, itemsKey(category, calYear)).trimmed();
}

void chooseItems(const QString& category, const QString& items, int calYear) {
    start::SuiteConfig().store(section, itemsKey(category, calYear), items);
}

QString chosenSets(const QString& category) {
    return start::SuiteConfig().ReadIni(section, setsKey(category)).trimmed();
}

void chooseSets(const QString& category, const QString& sets) {
    start::SuiteConfig().store(section, setsKey(category), sets);
}

}  // namespace distribution
