/*
 * Computes a person's wage history year by year and stores it. The loaders or run fill the base
 * state, the start, the months of probation and events_; build then walks through the years and
 * appends a state to states_ for each change, going on from last(). save turns these states into
 * orders and posts. A missing standard ends the work with an exception from fail.
 */
#include "postmove/WageHistory.h"

#include <algorithm>
#include <stdexcept>

#include "postmove/Codes.h"

namespace postmove {

namespace {

const QDate reform(2006, 6, 30);

}  // namespace

WageHistory::WageHistory(ado::Connection& cn, Standards& standards, int workingYear,
                         const StaffCategory& category)
    : cn_(cn),
      standards_(standards),
      workingYear_(workingYear),
      category_(category),
      assessments_(workingYear) {}

void WageHistory::transfer(const common::PersonKey& key) {
    key_ = key;
    if (!load()) return;
    build();
    // Opened only after build, so that a failure there is thrown before anything is deleted. save
    // begins with deletions, which must not stand without the new rows.
    ado::Transaction all(cn_);
    save();
    saveMore();
    all.commit();
}

void WageHistory::run(const State& reformed, const QDate& start, int months,
                      const std::vector<Event>& events) {
    base() = reformed;
    start_ = start;
    months_ = months;
    events_ = events;
    build();
}

QString WageHistory::trace() const {
    QString lines;
    if (states_.size() > 1)
        for (const State& state : states_) lines += toString(state) + "\r\n";
    return lines;
}

// --- the years ---

void WageHistory::build() {
    for (int year = std::max(2006, start_.year()); year <= workingYear_; ++year) {
        if (last().phase == State::Regular) {
            addYear(year);
        } else {
            startProbation(year);
            // Until the year of confirmation only startProbation adds states, and events of those
            // years are passed over. With a start on 2008-08-01 and 12 months, 2008 adds the
            // probation state, and 2009 confirms and then takes its events.
            if (confirmation().year() != year) continue;
            State confirmed = last();
            confirm(confirmed, year);
            if (number(confirmed.now.step) == 0) fail("学历“" + confirmed.XL + "”没有定级工资标准");
            confirmed.phase = State::Regular;
            confirmed.SYQMONEY.clear();
            add(confirmed, months_ < 1 ? "1A" : "14", confirmation());
        }
        takeEvents(year);
    }
}

void WageHistory::add(State state, const QString& reason, const QDate& date) {
    state.ChangeReason = reason;
    state.ChangeDate = date;
    states_.push_back(std::move(state));
}

void WageHistory::startProbation(int year) {
    if (months_ < 1) return;
    const QDate learning = start_.addMonths(6);
    const bool learns = category_.apprenticeship && year == learning.year();
    State state = base();
    state.SYQMONEY = probation(state.XL).SYQMONEY;
    // In apprenticeship categories the first state can also be due after the start year: a start
    // on 2005-09-01 is first met in 2006, through learns. A start on 2008-03-15 gets both states
    // in one pass, one on 2008-09-01 gets the second in 2009.
    if (states_.size() == 1 && (year == start_.year() || learns)) {
        State first = state;
        if (category_.apprenticeship) first.SYQMONEY = "450";
        add(first, "43", start_);
    }
    if (learns && last().phase == State::Probation) {
        state.phase = State::Apprenticeship;
        add(state, "43", learning);
    }
}

void WageHistory::takeEvents(int year) {
    while (last().phase == State::Regular) {
        Event* event = nextEvent(year);
        // A refusal by take ends the year. The refused event isn't marked, but nextEvent looks
        // only at events of the year asked for, so later years don't meet it.
        if (!event || !take(*event, year)) return;
        event->done = true;
    }
}

// The earliest one of the year. Of several on one day the first counts, on 1 January the last.
Event* WageHistory::nextEvent(int year) {
    Event* next = nullptr;
    for (Event& event : events_) {
        if (event.done || event.date <= reform || event.date.year() != year) continue;
        if (!next || event.date < next->date || (event.date == next->date && event.date.dayOfYear() == 1))
            next = &event;
    }
    return next;
}

// True means that the event is settled, with or without an effect; only appoint can refuse one.
bool WageHistory::take(const Event& event, int year) {
    const bool atWork = event.date > start_, changed = event.to != event.from;
    switch (event.kind) {
        case Event::Post:
            return !changed || confirmation().year() > year || (category_.startBoundsPosts && !atWork) ||
                   appoint(event);
        case Event::Education:
            if (changed && !event.to.education.isEmpty() && (category_.startBoundsPosts || atWork))
                educate(event);
            return true;
        case Event::PlacedHigher:
        case Event::PlacedLower:
            if (event.grades > 0 || event.steps > 0) place(event);
            return true;
        case Event::Other: return true;
    }
    return true;
}

void WageHistory::educate(const Event& event) {
    State state = last();
    state.XL = event.to.education;
    confirm(state, 0);
    add(state, "18", event.date);
}

// Confirmed in 2009, a person can get the first rise in 2011. After a rise in 2008 and a failed
// 2008, the passed years 2009 and 2010 give the next one in 2011.
bool WageHistory::stepRiseDue(int year) const {
    return year >= 2008 && confirmation().year() + 1 < year &&
           assessments_.passedFrom(assessments_.lastStepMark(), year - 1) >= 2;
}

WageHistory::Probation WageHistory::probation(const QString& education, const StaffCategory& category) const {
    const QStringList row = standards_[SyqInfo].row({category.probation, education});
    return {row.value(0), row.value(1), row.value(2), row.value(3), row.value(4), row.value(5)};
}

double WageHistory::due(double wage, const QString& what) const {
    if (wage <= 0) fail("工资标准中没有" + what);
    return wage;
}

// Never returns, which the checks in build, due and loadBase rely on: they go on without a branch
// of their own.
void WageHistory::fail(const QString& why) const {
    const QString name =
        cn_.value(QString("select A0101 from A001%1 where B0110=? and A0100=?").arg(category_.id),
                  {key_.unit, key_.person})
            .toString();
    throw std::runtime_error((name + "：" + why).toStdString());
}

// --- reading ---

ado::Recordset WageHistory::rows(const QString& columns, const char* table, const QString& more) const {
    return cn_.Execute("select " + columns + " from " + table + " where B0110+A0100=?" + more,
                       {key_.joined()});
}

QString WageHistory::code(const ado::Row& row, const char* column, const char* field) const {
    return standards_.getBusinessCode(field, row.text(column).trimmed());
}

void WageHistory::loadBase(const ado::Row& reformed, bool onProbation) {
    State& state = base();
    state.ChangeReason = "21";
    state.SYQMONEY = reformed.text("SYQGZ").trimmed();
    // A missing start counts as long before the reform, so the person is no newcomer and build
    // begins in 2006.
    start_ = reformed.isNull("CJGZSJ") ? QDate(1900, 1, 1) : reformed.date("CJGZSJ").date();
    const bool newcomer = start_ > reform;
    if (!newcomer) state.ChangeDate = reform;
    if (onProbation || (newcomer && category_.newcomersOnProbation)) state.phase = State::Probation;
    // The step isn't read in this method, so it has to be filled before the call.
    if (state.phase == State::Regular && number(state.now.step) == 0) fail("没有套改结果");
    const QString months = reformed.text("SYQZZDJSJ").trimmed();
    // A stored 0 counts too: only an empty field falls back to 12 months, or to 0 in
    // apprenticeship categories.
    months_ = !months.isEmpty() ? number(months) : category_.apprenticeship ? 0 : 12;
}

void WageHistory::loadAssessments() {
    const QByteArray table = QByteArray("GT_A025") + category_.id;
    for (const ado::Row row : rows("year(KHSJ),KHJG", table))
        assessments_.setResult(int(row.integer(0)), row.text(1));
}

void WageHistory::loadEducation() {
    const QByteArray table = QByteArray("GT_A004") + category_.id;
    // The order by ID matters, since addEvent takes what an event changes from out of the one
    // added before it.
    for (const ado::Row row : rows("XL,BYSJ", table, " and BYSJ>'2006-06-30' order by ID")) {
        Event event{Event::Education, row.date("BYSJ").date()};
        event.to.education = code(row, "XL");
        if (base().XL.isEmpty()) base().XL = event.to.education;
        addEvent(event);
    }
}

void WageHistory::loadPlacements(const char* steps, const char* grades) {
    const QByteArray table = QByteArray("GT_A028") + category_.id;
    for (const ado::Row row : rows("*", table, " and GDDSJ>'2006-06-30' order by ID")) {
        const QString direction = row.text("GDD");
        Event event{direction == "11"   ? Event::PlacedHigher
                    : direction == "12" ? Event::PlacedLower
                                        : Event::Other,
                    row.date("GDDSJ").date()};
        event.steps = number(code(row, steps));
        if (grades) event.grades = number(code(row, grades));
        addEvent(event);
    }
}

void WageHistory::addEvent(Event event) {
    // Searched from the end within the same kind, so posts and educations form chains of their
    // own. The first of a kind keeps the from it came with.
    const auto before = std::find_if(events_.rbegin(), events_.rend(),
                                     [&](const Event& each) { return each.kind == event.kind; });
    if (before != events_.rend()) event.from = before->to;
    events_.push_back(event);
}

// Stored months get 6 more: 12 become 18. Without any, and with byEducation, codes from 11 up give
// 30 and 00 to 05 give 12; 06 to 10 and an empty education fall to 18. Codes compare as text,
// which fits as long as they have two digits.
void WageHistory::setWorkerMonths(bool byEducation) {
    const QString& education = base().XL;
    if (months_ > 0)
        months_ += 6;
    else if (byEducation && education >= QString("11"))
        months_ = 30;
    else if (byEducation && education >= QString("00") && education <= QString("05"))
        months_ = 12;
    else
        months_ = 18;
}

// --- writing ---

void WageHistory::save() {
    // Whole months compare as numbers, whatever the day: May 2009 is 24113.
    const auto month = [](const QDate& date) { return date.year() * 12 + date.month(); };
    const int now = month(ado::serverTime().date());
    std::vector<StoredState> orders;
    orders.reserve(states_.size());
    // The constructor deletes the posts of an earlier run, so this belongs inside the transaction
    // of transfer.
    PostRecords posts(cn_, category_.posts, key_);
    // The first entry is the state that the history starts from, and no order is written for it.
    for (size_t i = 1; i < states_.size(); ++i) {
        const State& state = states_[i];
        if (month(state.ChangeDate) < month(reform) || month(state.ChangeDate) > now) continue;

        StoredState order = stored(i);
        order.reason = standards_.getDBCode("GZBDYY", state.ChangeReason);
        // Yearly rises hold from the day itself, other changes from the next month on.
        const bool yearly = order.reason == "02" || order.reason == "05" || order.reason == "07";
        order.from = yearly ? state.ChangeDate : state.ChangeDate.addMonths(1);
        if (order.kind.isEmpty()) order.kind = kind(state);
        order.current = i + 1 == states_.size();
        orders.push_back(std::move(order));

        // A lower grade number is the better one: from 25 to 24 is a rise.
        const bool better = category_.educationGivesPosts && state.ChangeReason == "18" &&
                            state.now.grade < states_[i - 1].now.grade;
        const QString post = state.ChangeReason == "14" || better ? postCode(state) : QString();
        if (post.isEmpty()) continue;
        if (const int id = posts.add(state.ChangeDate, post)) completePost(id);
    }
    writeHistory(cn_, category_.id, key_, category_.stored, orders);
    posts.close(failedYears());
}

QString WageHistory::kind(const State& state) const {
    switch (state.phase) {
        case State::Probation:
            return !state.XL.isEmpty() && number(state.XL) < 2 ? category_.kinds.graduate
                                                               : category_.kinds.probation;
        case State::Apprenticeship: return category_.kinds.apprentice;
        case State::Regular: break;
    }
    return category_.kinds.regular;
}

// Years without a competent assessment since the person is confirmed.
int WageHistory::failedYears() const {
    const auto first = std::find_if(states_.begin(), states_.end(), [&](const State& state) {
        return state.phase == State::Regular ||
               (category_.apprenticesAreAssessed && state.phase == State::Apprenticeship);
    });
    int from = std::max(2006, start_.year());
    if (first != states_.end() && first->ChangeDate.isValid())
        from = std::max(from, first->ChangeDate.addMonths(1).year());
    // Years without any assessment count as failed too. From 2006 with a working year of 2015
    // there are nine years, 2006 to 2014; with eight passed, one is left. A change in December
    // counts from the next year on.
    return std::max(0, workingYear_ - from) - assessments_.passedFrom(from, workingYear_ - 1);
}

}  // namespace postmove
