/*
 * Rebuilds an athlete's allowances since the reform as a chain of states and stores them as orders
 * in A002. load reads the base state, the assessments and the awards; build then goes through the
 * years and appends a state for each change. Each new state is a copy of the last one, so what a
 * change doesn't touch carries on. best_ and raised_ live on from year to year, which is why the
 * years have to be taken in order.
 */
#include "postmove/Athlete.h"

#include <algorithm>
#include <stdexcept>

#include "standards/Codes.h"

namespace postmove {

using namespace standards;

bool Athlete::transfer(const common::PersonKey& key) {
    load(key);
    build();
    std::vector<StoredState> orders;
    const QString kind = isOnFirstScale() ? "51" : "52";
    const auto value = [](const QString& text) { return text.isEmpty() ? QVariant() : text; };
    // Starts at 1 because the first state is only the base of the calculation and not an order.
    // The last state is flagged as such.
    for (size_t i = 1; i < states_.size(); ++i) {
        const State& state = states_[i];
        orders.push_back({state.ChangeDate,
                          standards_.getDBCode("GZBDYY", state.ChangeReason),
                          kind,
                          {},
                          {value(state.DC), value(state.JCJT), value(state.CJJT)},
                          i + 1 == states_.size()});
    }
    ado::Transaction all(cn_);
    writeHistory(cn_, "A002", key, {"", ",JCJTDC,JCJT,CJJT"}, orders);
    all.commit();
    return true;
}

void Athlete::load(const common::PersonKey& key) {
    const HistoryReader reader(cn_, "A002", key);
    State base{reform.addDays(1), {}, {}, {}, {}};
    for (const ado::Row row : reader.reformed()) {
        base.DC = row.text("TGHDC").trimmed();
        base.JCJT = row.text("JCJT").trimmed();
        base.CJJT = row.text("CJJT").trimmed();
        HYRY_ = row.text("HYRY").trimmed();
        start_ = row.date("CJGZSJ").date();
    }
    bool known = false;
    best_ = base.CJJT.toInt(&known);
    // Results are compared with this allowance, so without a number there is nothing to start
    // from, unless the allowance is fixed.
    if (!known && !hasFixedAllowance()) throw std::runtime_error("运动员套改结果中没有成绩津贴。");
    states_ = {base};

    assessments_ = reader.assessments(workingYear_);
    for (const ado::Row row : reader.dated("BSCC,BSMC,HJXMXZ,DYXZ,SFSCHDGJ,GDDQK,SFCJL", "A021", "HJSJ"))
        awards_.push_back({row.date("HJSJ").date(), row.text("BSCC"), row.text("BSMC"), row.text("HJXMXZ"),
                           row.text("DYXZ"), row.text("SFSCHDGJ"), row.text("SFCJL"),
                           number(row.text("GDDQK"))});
    // Awards of the same day keep the order in which they were read; the evaluation depends on the
    // order.
    std::ranges::stable_sort(awards_, {}, &Award::HJSJ);
}

void Athlete::build() {
    if (start_ > reform) {
        add("1A", start_.addMonths(1), 0);
        if (hasFixedAllowance()) {
            // add has just worked out DC and JCJT from the scale; for a fixed allowance both are
            // replaced.
            states_.back().DC.clear();
            states_.back().JCJT = QString::number(clsAthlete::fixedAllowance);
        }
    }
    for (int year = std::max(2006, start_.year()); year <= workingYear_; ++year) {
        // Assessments begin with 2006, so the first step of this kind can come on 1 January 2007.
        if (assessments_.passed(year - 1) && !hasFixedAllowance()) add("26", QDate(year, 1, 1), 1);
        std::vector<Award> results;
        for (const Award& award : awards_)
            if (award.isResult() && award.HJSJ.year() == year) results.push_back(award);
        // The first result stands for all of the year; other awards follow in their order.
        bool evaluated = false;
        for (const Award& award : awards_) {
            if (award.HJSJ.year() != year) continue;
            if (award.isResult()) {
                // exchange returns the old value, so only the first result of a year starts the
                // evaluation, which gets all results of that year at once.
                if (!std::exchange(evaluated, true)) evaluate(results);
            } else if (award.steps > 0) {
                const bool up = award.steps <= 2;
                add(up ? "03" : "04", award.HJSJ.addMonths(1), up ? award.steps : -award.steps);
            }
        }
    }
}

void Athlete::add(const QString& reason, const QDate& date, int step) {
    State state = states_.back();
    state.ChangeReason = reason;
    state.ChangeDate = date;
    // DC stays between 1 and 20: one step more at 20 leaves it at 20, but the state is added all
    // the same.
    state.DC = two(std::clamp(number(state.DC) + step, 1, 20));
    state.JCJT = QString::number(scales_.getYDY_JCJTmoney(state.DC));
    states_.push_back(state);
}

void Athlete::addResults(const QDate& date) {
    State state = states_.back();
    state.ChangeReason = "25";
    state.ChangeDate = date;
    state.CJJT = QString::number(best_);
    states_.push_back(state);
}

void Athlete::evaluate(const std::vector<Award>& results) {
    if (isOnFirstScale()) firstScale(results);
    if (HYRY_ == "19") secondScale(results);
}

void Athlete::firstScale(const std::vector<Award>& results) {
    for (const Award& award : results) {
        const int level = number(award.BSCC),
                  championship = number(award.BSMC) == 101 ? number(award.SFSCHDGJ) : 0;
        int money = 0;
        if (level <= 107 && award.SFCJL == "1") {
            money = scales_.getYDY_CJJT("101", "101");  // a record
        } else if (championship == 1 && level <= 106) {
            money = scales_.getYDY_CJJT(award.BSCC, award.BSMC);
            // A higher allowance from this branch counts from a month after the award, not from
            // nextYear(). best_ is raised here already, so the comparison at the end of the loop
            // doesn't take it a second time.
            if (money > best_) {
                best_ = money;
                raised_ = false;
                addResults(award.HJSJ.addMonths(1));
            }
        } else if (championship == 2 && (level == 101 || level == 107 || level == 112)) {
            money = repeatedChampionship(award);
        } else {
            const bool lower = !award.HJXMXZ.isEmpty() && award.HJXMXZ != "01" && award.countsLower();
            money = scales_.getYDY_CJJT(award.BSCC, lower ? nextRank(award.BSMC) : award.BSMC);
        }
        if (money > best_) {
            best_ = money;
            raised_ = true;
        }
    }
    if (raised_) addResults(results.front().nextYear());
    // Keeps the flag for later years, where repeatedChampionship then starts from best_ and not
    // from the base state's allowance.
    if (number(states_.front().CJJT) < best_) raised_ = true;
}

// The difference to the second place comes on top of the best allowance so far.
int Athlete::repeatedChampionship(const Award& award) const {
    const int first = scales_.getYDY_CJJT(award.BSCC, award.BSMC),
              second = scales_.getYDY_CJJT(award.BSCC, nextRank(award.BSMC));
    if (award.HJXMXZ == "02" && award.countsLower()) return second;
    const int before = raised_ ? best_ : number(states_.front().CJJT);
    // With 500 for the first place and 400 for the second, 600 before becomes 700, while 300
    // before gives 600.
    return (before > first ? best_ : first) + first - second;
}

void Athlete::secondScale(const std::vector<Award>& results) {
    for (const Award& award : results) {
        const int money = scales_.getDSYDY_CJJT(award.BSCC, award.BSMC, award.countsLower());
        // An equal amount changes nothing; only a higher one raises the allowance.
        if (money <= best_) continue;
        best_ = money;
        raised_ = true;
    }
    if (raised_) addResults(results.front().nextYear());
}

}  // namespace postmove
