/*
 * Translates army codes into posts of institutions and civil servants by two fixed tables, one for
 * the reform and one for intake. Both public lookups go through find(), which picks the row, and
 * then read their own column. An unknown code and an empty column both give an empty text, so
 * callers can't tell them apart.
 */
#include "standards/ArmyPosts.h"

#include <QStringList>
#include <array>

namespace standards {

namespace {

constexpr std::array<ArmyPosts::Row, 23> reform{{
    {"04", "", "103"},
    {"05", "0301", "104"},
    {"06 1C", "0302", "105/205"},
    {"07 1D", "0303", "106/206"},
    {"08 1E", "0304", "107/207"},
    {"09 1F", "0305", "108/208"},
    {"10 1G 1U", "0306", "209"},
    {"11 1H 1V", "0307", "210"},
    {"12 1I 1W", "0308", "211"},
    {"13 14 15 1J 1K 1X 1Y", "0309", "212"},
    {"1A", "", "103"},
    {"1B", "0301", "104"},
    {"1O 1P 1Q", "0302", "205"},
    {"1Q+", "0303", "206"},
    {"1R1 1R2", "0303", "206"},
    {"1R2+", "0304", "207"},
    {"1S", "0304", "207"},
    {"1T", "0305", "208"},
    {"60", "0100", ""},
    {"61", "0101", ""},
    {"62", "0102", ""},
    {"63", "0103", ""},
    {"65", "0104", ""},
}};

// 13 stands with 12 at 0308 here, but with 14 and 15 at 0309 in the reform. As no code here ends
// with "+", since2006 doesn't change which row is found.
constexpr std::array<ArmyPosts::Row, 21> intake{{
    {"04", "", "103"},
    {"05", "0301", "104"},
    {"06 1C", "0302", "105/205"},
    {"07 1D", "0303", "106/206"},
    {"08 1E", "0304", "107/207"},
    {"09 1F", "0305", "108/208"},
    {"10 1G 1U", "0306", "209"},
    {"11 1H 1V", "0307", "210"},
    {"12 13 1I 1J 1W 1X", "0308", "211"},
    {"14 15 1K 1Y", "0309", "212"},
    {"1A", "", "103"},
    {"1B", "0301", "104"},
    {"1O 1P 1Q", "0302", "205"},
    {"1R1 1R2", "0303", "206"},
    {"1S", "0304", "207"},
    {"1T", "0305", "208"},
    {"60", "0100", ""},
    {"61", "0101", ""},
    {"62", "0102", ""},
    {"63", "0103", ""},
    {"65", "0104", ""},
}};

}  // namespace

constexpr ArmyPosts armyPostsOfReform(reform), armyPostsOfIntake(intake);

// The "+" row goes first: 1Q since 2006 finds "1Q+" with 206 in the reform, otherwise "1O 1P 1Q"
// with 205. The second call ends there, as its code already has the "+".
const ArmyPosts::Row* ArmyPosts::find(const QString& army, bool since2006) const {
    if (since2006 && !army.endsWith('+'))
        if (const Row* later = find(army + "+", true)) return later;
    for (const Row& row : rows_)
        if (QString(row.army).split(' ').contains(army)) return &row;
    return nullptr;
}

QString ArmyPosts::institution(const QString& army, bool since2006) const {
    const Row* row = find(army, since2006);
    return row ? row->institution : "";
}

// "105/205" gives 105 to a leading post since 2006 and 205 to others; "209" has one part, which is
// first and last.
QString ArmyPosts::civil(const QString& army, bool since2006, bool leading) const {
    const Row* row = find(army, since2006);
    if (!row) return {};
    return QString(row->civil).section('/', since2006 && leading ? 0 : -1, since2006 && leading ? 0 : -1);
}

}  // namespace standards
