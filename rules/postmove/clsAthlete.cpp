/*
 * Looks up the allowances of athletes in fixed tables and rewrites them in A001A002. The lookups
 * use no connection, so an object without one can answer them; doDealSyAthlete needs one. It reads
 * the rows, has allowances turn each into a list of values and writes the lists back in one batch.
 * The order of such a list has to match the placeholders in paid.
 */
#include "postmove/clsAthlete.h"

#include <algorithm>
#include <array>

#include "files/Log.h"
#include "standards/Codes.h"
#include "standards/Limits.h"

namespace postmove {

using namespace standards;

namespace {

constexpr std::array stepAfter{1, 1, 2,  3,  4,  4,  5,  6,  7, 7,
                               8, 9, 10, 10, 11, 12, 13, 13, 14};  // 1 to 19 years

// Amounts of one or several levels of competition, by rank.
template <int Ranks>
struct Level {
    int first, last;
    std::array<int, Ranks> amounts;
};

constexpr std::array<Level<8>, 9> results{{
    {101, 101, {2000, 1700, 1440, 1260, 1140, 1040, 950, 880}},
    {102, 103, {1350, 1170, 1050, 960, 890, 830, 780, 740}},
    {104, 107, {1120, 1000, 900, 820, 760, 700, 660, 620}},
    {108, 109, {990, 870, 770, 700, 640, 590, 540, 510}},
    {110, 112, {860, 750, 670, 600, 540, 490, 450, 420}},
    {113, 114, {730, 630, 550, 490, 440, 400, 370, 340}},
    {115, 116, {400, 350, 350, 330, 330, 310, 260, 260}},
    {117, 117, {360, 340, 340, 320, 320, 280, 260, 260}},
    {118, 118, {320, 290, 290, 260, 260, 260, 260, 260}},
}};
// From 202 on each level starts with a run of equal amounts: two, three and four of them.
// getDSYDY_CJJT has the ends of these runs in its code, so both must change together.
constexpr std::array<Level<5>, 4> secondScale{{
    {201, 201, {1120, 900, 820, 760, 700}},
    {202, 202, {990, 990, 700, 640, 590}},
    {203, 203, {860, 860, 860, 540, 490}},
    {204, 204, {730, 730, 730, 730, 400}},
}};
// Levels 114 and 117 have no row, so they bring no bonus.
constexpr std::array<Level<8>, 8> bonuses{{
    {101, 101, {200000, 120000, 80000, 30000, 25000, 21000, 16000, 12000}},
    {102, 103, {80000, 45000, 30000, 22000, 18000, 15000, 12000, 9000}},
    {104, 107, {30000, 16000, 13000, 10000, 8000, 6000, 5000, 4000}},
    {108, 109, {15000, 8000, 6000, 4200, 3500, 2900, 2600, 2300}},
    {110, 112, {12000, 6500, 4800, 3300, 2800, 2400, 2100, 1800}},
    {113, 113, {16000, 10000, 6400, 4400, 3400, 3400, 2800, 2800}},
    {115, 116, {8000, 4800, 4800, 2600, 2000, 2000, 1600, 1600}},
    {118, 118, {2400, 2000, 1600, 1200, 800, 800, 600, 600}},
}};

// Codes have three digits; any other text is on no scale.
int code(const QString& text) {
    return text.size() == 3 ? text.toInt() : 0;
}

// Ranks count from the hundred of the scale: 108 at level 114 gives 108 - 100 - 1 = 7, the eighth
// amount, 340. A rank of the other scale falls outside the amounts and ends in missing, as an
// unknown level does.
template <typename Scale>
int amountOn(const Scale& scale, const QString& level, const QString& rank, int missing) {
    for (const auto& each : scale) {
        const int place = code(rank) - each.first / 100 * 100 - 1;
        if (code(level) >= each.first && code(level) <= each.last && place >= 0 &&
            place < int(each.amounts.size()))
            return each.amounts[place];
    }
    return missing;
}

}  // namespace

QString nextRank(const QString& rank) {
    return QString::number(number(rank) + 1);
}

QString clsAthlete::getYDY_DC(int vYear) const {
    return two(stepAfter[std::clamp(vYear, 1, 19) - 1]);
}

int clsAthlete::getYDY_JCJT(const QString& vDc) const {
    const int step = std::min(number(vDc), 20);
    return step < 1 ? 0 : standards::athleteSteps[step - 1];
}

// Comparing with the two-digit form rejects "7", which toInt alone would accept.
int clsAthlete::getYDY_JCJTmoney(const QString& vDc) const {
    const int step = vDc.toInt();
    return step >= 1 && step <= 20 && two(step) == vDc ? standards::athleteSteps[step - 1] : 260;
}

int clsAthlete::getYDY_CJJT(const QString& vBSCC, const QString& vMC) const {
    return amountOn(results, vBSCC, vMC, 260);
}

int clsAthlete::getDSYDY_CJJT(const QString& vBSCC, const QString& vMC, bool downOneMc) const {
    QString rank = vMC;
    if (downOneMc) {
        // The best ranks of a level pay alike, so they all move to the first rank that pays less.
        const QString alike = vBSCC == "202" ? "202" : vBSCC == "203" ? "203" : "";
        // At level 204 any rank becomes 205 and pays 400. At 202, rank 201 skips the equally paid
        // 202 and becomes 203: 700 instead of 990. Rank 205 is the last one and stays.
        if (vBSCC == "204")
            rank = "205";
        else if (!alike.isEmpty() && rank <= alike)
            rank = nextRank(alike);
        else if (vBSCC >= "201" && vBSCC <= "203" && rank < QString("205"))
            rank = nextRank(rank);
    }
    return amountOn(secondScale, vBSCC, rank, 0);
}

int clsAthlete::getYDY_YCXJJ(const QString& vBSCC, const QString& vMC) const {
    return amountOn(bonuses, vBSCC, vMC, 0);
}

void clsAthlete::doDealSyAthlete(const QString& strWhere) {
    files::tolerate("doDealSyAthlete", [&] {
        ado::Transaction all(*cn_);
        // Has to run before the rows are read, because allowances takes the years from C0108.
        // Values that are there already stay; a missing G0102 or G0104 counts as 0.
        cn_->Execute(
            "Update A001A002 Set C0108=isnull(G0102,0)-isnull(G0104,0) Where (A8100='18' OR A8100='19') And "
            "A0141<'2006-7-1' and C0108 is null " +
            strWhere);
        const QString those = QString(" where ") + athletes + " " + strWhere;
        std::vector<QVariantList> rows;
        for (const ado::Row row :
             cn_->Execute(QString("select B0110,A0100,") + told + " from A001A002" + those))
            try {
                rows.push_back(allowances(row) << row.text(0) << row.text(1));
            } catch (const std::runtime_error& error) {
                files::log("doDealSyAthlete: " + row.text(1) + ": " + error.what());
            }
        cn_->WriteRows(QString("update A001A002 set ") + paid + " where B0110=? and A0100=?", rows);
        // The condition is that of the select, so rows left out of the batch after an error get
        // this mark too.
        cn_->Execute("update A001A002 set A0160='2'" + those);
        all.commit();
    });
}

QVariantList clsAthlete::allowances(const ado::Row& row) const {
    const QString kind = row.text("A8100").trimmed();
    const QVariant none;
    // The nulls clear the basic amount, the results and the step that the row may still have. For
    // the other kinds it is A8114 that gets the null.
    if (kind == "1B") return {none, none, none, fixedAllowance, fixedAllowance};

    const int reached = number(getYDY_DC(int(row.integer("C0108")))),
              placed = number(row.text("C0145").trimmed().right(1));
    const QString placement = row.text("C0124").trimmed();
    // Placement 11 adds the last digit of C0145 and 12 takes it off. 9 years reach step 7: 13 with
    // placement 11 makes it 10; 19 with placement 12 makes it -2, which is raised to 1.
    const QString step = two(std::clamp(placement == "11"   ? reached + placed
                                        : placement == "12" ? reached - placed
                                                            : reached,
                                        1, 20));
    QString level = row.text("A3105").trimmed(), rank = row.text("A3104").trimmed();
    const bool lower = row.text("A3107").trimmed() == "02";
    const int basic = getYDY_JCJT(step);
    int results = 0;
    if (kind == "19") {
        results = getDSYDY_CJJT(level, rank, lower);
    } else {
        // Rank 108 is the last of this scale and stays: 109 would drop to the 260 of ranks off the
        // scale.
        if (lower && !rank.isEmpty() && rank != "108" && rank != "205") rank = nextRank(rank);
        // Comes after the lowering, so the best result counts in full, 2000, whatever A3107 says.
        if (row.text("A8115").trimmed() == "1" && level <= "107") level = rank = "101";
        results = getYDY_CJJT(level, rank);
    }
    return {basic, results, step, basic + results, none};
}

}  // namespace postmove
