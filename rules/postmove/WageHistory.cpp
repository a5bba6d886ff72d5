/*
 * Computes a person's wage states year by year, starting from the reform result, and writes them
 * to the tables. Reading fills the first state, the start of work, the months to the confirmation
 * and the events. build() then walks the years, where each step here appends a changed copy of an
 * earlier state, so the order of steps decides the result. save() turns the states after the first
 * into stored rows. What a rise, a post or a placement is worth is left to the category's
 * overrides.
 */
#include "postmove/WageHistory.h"

#include <algorithm>
#include <stdexcept>

#include "common/FieldModel.h"
#include "standards/Codes.h"
#include "standards/StaffKinds.h"

namespace postmove {

using namespace standards;

WageHistory::WageHistory(ado::Connection& cn, Standards& standards, int workingYear,
                         const StaffCategory& category)
    : cn_(cn),
      standards_(standards),
      workingYear_(workingYear),
      category_(category),
      assessments_(workingYear) {}

bool WageHistory::transfer(const common::PersonKey& key) {
    // reader() is made from key_, so the key has to be set before load(). The computing is done
    // before the transaction opens, so a fail() in build() changes no stored row.
    key_ = key;
    if (!load()) return false;
    assessments_ = reader().assessments(workingYear_);
    build();
    ado::Transaction all(cn_);
    save();
    saveMore();
    all.commit();
    return true;
}

void WageHistory::run(const State& reformed, const QDate& start, int months,
                      const std::vector<Event>& events) {
    // Neither load() nor setMonths() runs here, so months must be final: a -1 for "not given"
    // would not be resolved. Assessments aren't read either.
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
    // The loop below starts in 2006 at the earliest, so an earlier confirmation would never come
    // up and the person would stay on probation for good.
    if (last().phase != State::Regular && confirmation().year() < 2006)
        fail("参加工作早于套改，但没有套改职务（岗位）");
    sortEvents();
    for (int year = std::max(2006, start_.year()); year <= workingYear_; ++year) {
        if (last().phase == State::Regular) {
            addYear(year);
        } else {
            startProbation(year);
            // Start and confirmation may share a year: for a start on 2010-01-10, 6 months let
            // both calls run in 2010, while 12 months leave endProbation() to 2011.
            if (confirmation().year() != year) continue;
            endProbation(year);
        }
        takeEvents(year);
    }
}

// What is typed in later with an earlier date takes its place.
void WageHistory::sortEvents() {
    std::ranges::stable_sort(events_, {}, &Event::date);
    for (auto event = events_.begin(); event != events_.end(); ++event) {
        // The reverse iterator begins just before the event, so this finds the nearest earlier one
        // of the same kind. If there is none, from stays as it was loaded.
        const auto before = std::find_if(std::reverse_iterator(event), events_.rend(),
                                         [&](const Event& each) { return each.kind == event->kind; });
        if (before != events_.rend()) event->from = before->to;
    }
}

// The state comes by value: push_back may move the storage of states_, and callers start from its
// elements.
void WageHistory::add(State state, const QString& reason, const QDate& date) {
    state.ChangeReason = reason;
    state.ChangeDate = date;
    states_.push_back(std::move(state));
}

QString WageHistory::lacking(const QString& wage, const QString& education) const {
    return education.isEmpty()
               ? "没有当时学历的记录，无法确定" + wage
               : "工资标准中没有学历" + common::quotedName(cn_, "G0144", education) + "的" + wage;
}

void WageHistory::startProbation(int year) {
    if (months_ < 1) return;
    const auto begin = [&](State::Phase phase, const QDate& date, const QString& money) {
        // Copied from the reform result, not from the last state, so an apprenticeship doesn't
        // inherit the wage of the probation before it.
        State state = base();
        state.phase = phase;
        state.SYQMONEY = money;
        if (money.isEmpty()) gaps_ << lacking("见习期工资", state.XL) + "，按 0 保存";
        add(state, "43", date);
    };
    const QDate learning = start_.addMonths(firstMonths);
    // With six first months, a worker who starts on 2008-09-01 gets the probation state in 2008
    // and the apprenticeship in 2009. After a start on 2005-10-01 both are added in 2006, the
    // first year of the loop.
    const bool learns = category_.apprenticeship && year == learning.year();
    const Probation standard = probation(base().XL);
    if (states_.size() == 1 && (year == start_.year() || learns))
        begin(State::Probation, start_, category_.apprenticeship ? standard.FIRSTMONEY : standard.SYQMONEY);
    if (learns && last().phase == State::Probation) begin(State::Apprenticeship, learning, standard.SYQMONEY);
}

void WageHistory::endProbation(int year) {
    // Whoever the reform found on probation is confirmed after it.
    confirmed_ = std::max(confirmation(), QDate(2006, 6, 1));
    isPostGiven_ = true;
    State state = last();
    // takeEvents() skips educations up to this day, so they have to be taken in here.
    state.XL = educationOn(confirmed_);
    confirm(state, year);
    if (number(state.now.step) == 0) fail(lacking("定级工资", state.XL));
    state.phase = State::Regular;
    state.SYQMONEY.clear();
    add(state, months_ < 1 ? "1A" : "14", confirmed_);
}

// What happened on probation counts from the confirmation on; educations are in it already.
void WageHistory::takeEvents(int year) {
    const QDate begin = std::max(QDate(year, 1, 1), reform.addDays(1)), end(year + 1, 1, 1);
    for (const Event& each : events_) {
        // An invalid QDate compares as earlier than any valid one, so without a confirmation in
        // this history nothing counts as on probation.
        const bool onProbation = each.date <= confirmed_;
        if (each.date < begin || each.date >= end || (onProbation && each.kind == Event::Education)) continue;
        Event event = each;
        if (onProbation) event.date = confirmed_;
        take(event, year);
    }
}

void WageHistory::take(const Event& event, int year) {
    const bool changed = event.to != event.from;
    switch (event.kind) {
        case Event::Post:
            if (changed && confirmation().year() <= year &&
                !(category_.startBoundsPosts && event.date <= start_) && !isGivenPost(event)) {
                appoint(event);
                isPostGiven_ = false;
            }
            break;
        case Event::Education:
            if (!changed) break;
            // This must come before educate(): givesPost() compares with last(), which educate()
            // replaces.
            isPostGiven_ = isPostGiven_ || givesPost(event);
            educate(event);
            break;
        case Event::PlacedHigher:
        case Event::PlacedLower:
            if (event.grades > 0 || event.steps > 0) place(event);
            break;
    }
}

// The post that came with a confirmation or an education has a record, too, whatever its date says. That is
// no change.
bool WageHistory::isGivenPost(const Event& event) {
    const auto& [post, grade, leading, education] = event.to;
    const auto isHeld = [&](const State& state) {
        // The post only decides where the record has no grade. Leading is compared as yes or no,
        // so an empty code equals "3".
        return (grade.isEmpty() ? post == state.now.post : grade == state.now.grade) &&
               (leading == "1") == (state.Ldzw == "1");
    };
    // A post may be sorted before an education of the same day. That education isn't in last()
    // yet, so its outcome is tried out here.
    return (isPostGiven_ && isHeld(last())) || std::ranges::any_of(events_, [&](const Event& each) {
               return each.kind == Event::Education && each.date == event.date && givesPost(each) &&
                      isHeld(educated(each));
           });
}

State WageHistory::educated(const Event& event) {
    // This is also used for mere trials, several times for one event, so confirm() should change
    // nothing but the state it is given.
    State state = last();
    state.XL = event.to.education;
    confirm(state, 0);
    return state;
}

bool WageHistory::givesPost(const Event& education) {
    return category_.educationGivesPosts && educated(education).now.grade != last().now.grade;
}

void WageHistory::educate(const Event& event) {
    add(educated(event), "18", event.date);
}

QString WageHistory::educationOn(const QDate& day) const {
    QString held = states_.front().XL;
    // A smaller code is a higher education: with "3" held, "2" replaces it and "4" doesn't. The
    // comparison is one of texts, so it relies on codes of equal length.
    for (const Event& event : events_)
        if (event.kind == Event::Education && event.date <= day &&
            (held.isEmpty() || event.to.education < held))
            held = event.to.education;
    return held;
}

WageHistory::Probation WageHistory::probation(const QString& education, const StaffCategory& category) const {
    // QStringList::value() returns an empty text beyond the end, which is how a missing row
    // becomes a Probation of empty texts.
    const QStringList row = standards_[SyqInfo].row({category.probation, education});
    return {row.value(0), row.value(1), row.value(2), row.value(3),
            row.value(4), row.value(5), row.value(6), row.value(7)};
}

double WageHistory::due(double wage, const QString& what) {
    if (wage <= 0) fail("工资标准中没有" + what);
    return wage;
}

double WageHistory::dueToPost(double wage, const State& state) const {
    // The name of the post is looked up only when the wage is missing and due() is going to throw.
    return wage > 0 ? wage : due(wage, common::quotedName(cn_, category_.posts.code, postCode(state)));
}

void WageHistory::fail(const QString& why) {
    throw std::runtime_error(why.toStdString());
}

// --- reading ---

QString WageHistory::code(const ado::Row& row, const char* column, const char* field) const {
    return standards_.getBusinessCode(field, row.text(column).trimmed());
}

void WageHistory::loadBase(const ado::Row& reformed, bool onProbation) {
    State& state = base();
    state.ChangeReason = "21";
    state.SYQMONEY = reformed.text("SYQGZ").trimmed();
    // Without a start date the person counts as long employed: 1900 lies before the reform, and
    // the years still begin with 2006.
    start_ = reformed.isNull("CJGZSJ") ? QDate(1900, 1, 1) : reformed.date("CJGZSJ").date();
    const bool newcomer = start_ > reform;
    if (!newcomer) state.ChangeDate = reform;
    if (onProbation || (newcomer && category_.newcomersOnProbation)) state.phase = State::Probation;
    if (state.phase == State::Regular && number(state.now.step) == 0) fail("没有套改结果");
    const QString months = reformed.text("SYQZZDJSJ").trimmed();
    // -1 stands for "not given" and differs from 0, which means no probation for all but workers.
    // setMonths() has to replace it before confirmation() is used.
    months_ = months.isEmpty() ? -1 : number(months);
}

// The history begins with the education held then; later degrees come as events. Today's was held then unless
// a later degree is on record that isn't higher: it came with that one or after it. A diploma may be dated
// some months after the hiring.
void WageHistory::loadEducation(const QString& today) {
    // The whole month of the beginning counts: for a start on 2008-07-15, a degree of 2008-07-20
    // was held then, one of 2008-08-01 becomes an event.
    const QDate begin = std::max(start_, reform), then(begin.year(), begin.month(), begin.daysInMonth());
    QString& held = base().XL;
    bool later = today.isEmpty();
    for (const ado::Row row : reader().dated("XL", "A004", "BYSJ", HistoryReader::Ever)) {
        Event event{Event::Education, row.date("BYSJ").date()};
        const QString education = event.to.education = code(row, "XL");
        if (education.isEmpty()) {
            if (category_.educationsHaveCodes && event.date > reform) fail("有一条学历记录没有填写学历");
        } else if (event.date > then) {
            later = later || education >= today;
            events_.push_back(event);
        } else if (held.isEmpty() || education < held) {
            held = education;
        }
    }
    if (!later && (held.isEmpty() || today < held)) held = today;
    // Still nothing: the first degree of the following year has to do, for a start on 2008-07-15
    // one up to 2009-07-15.
    if (held.isEmpty()) held = educationOn(begin.addYears(1));
}

void WageHistory::loadPlacements(const char* steps, const char* grades) {
    const QString columns = QString("GDD,") + steps + (grades ? "," + QString(grades) : QString());
    for (const ado::Row row : reader().dated(columns, "A028", "GDDSJ")) {
        const QString direction = row.text("GDD");
        if (direction != "11" && direction != "12") continue;
        Event event{direction == "11" ? Event::PlacedHigher : Event::PlacedLower, row.date("GDDSJ").date()};
        event.steps = number(code(row, steps));
        if (grades) event.grades = number(code(row, grades));
        events_.push_back(event);
    }
}

void WageHistory::setMonths(const StaffCategory& standard) {
    const bool isWorker = category_.apprenticeship;
    // Months given for a worker leave out the first ones, so 12 become 18, and 0 counts as not
    // given. For others 0 stands. The education of the base state must be loaded before this.
    if (isWorker ? months_ > 0 : months_ >= 0) {
        if (isWorker) months_ += firstMonths;
        return;
    }
    const QString months = probation(base().XL, standard).MONTHS;
    months_ = !months.isEmpty() ? number(months) : isWorker ? 18 : 12;  // an education is missing or unknown
}

// --- writing ---

void WageHistory::save() {
    // Numbers the months without a gap, so that dates compare regardless of the day: December 2008
    // is 24108, January 2009 is 24109.
    const auto month = [](const QDate& date) { return date.year() * 12 + date.month(); };
    const int now = month(ado::serverTime().date());
    std::vector<StoredState> orders;
    orders.reserve(states_.size());
    PostRecords posts(cn_, category_.posts, key_);
    for (size_t i = 1; i < states_.size(); ++i) {
        const State& state = states_[i];
        if (month(state.ChangeDate) < month(reform) || month(state.ChangeDate) > now) continue;

        StoredState order = stored(i);
        order.reason = standards_.getDBCode("GZBDYY", state.ChangeReason);
        // Yearly rises hold from the day itself, other changes from the next month on.
        const bool yearly = order.reason == "02" || order.reason == "05" || order.reason == "07";
        // addMonths() keeps the day where it can: 2009-05-15 gives 2009-06-15, but 2009-01-31
        // gives 2009-02-28.
        order.from = yearly ? state.ChangeDate : state.ChangeDate.addMonths(1);
        if (order.kind.isEmpty()) order.kind = kind(state);
        order.current = i + 1 == states_.size();
        orders.push_back(std::move(order));

        const bool better = category_.educationGivesPosts && state.ChangeReason == "18" &&
                            state.now.grade < states_[i - 1].now.grade;
        // Only "14" counts here. A confirmation without probation, "1A", writes no post record.
        const bool confirmed = state.ChangeReason == "14";
        const QString post = confirmed || better ? postCode(state) : QString();
        if (post.isEmpty()) continue;
        if (const int id = posts.add(state.ChangeDate, post, confirmed ? start_ : QDate())) completePost(id);
    }
    writeHistory(cn_, category_.id, key_, category_.stored, orders);
    posts.close(failedYears());
}

QString WageHistory::kind(const State& state) const {
    switch (state.phase) {
        case State::Probation:
            // The test for an empty text keeps an unknown education from passing as a number below
            // 2.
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
    // Confirmed on 2009-12-10, a person counts from 2010. A newcomer's base state has no date, and
    // then the year of the start stands.
    if (first != states_.end() && first->ChangeDate.isValid())
        from = std::max(from, first->ChangeDate.addMonths(1).year());
    // The working year itself isn't counted: from 2010 to a working year of 2015 there are five
    // years, and three passed ones leave two.
    return std::max(0, workingYear_ - from) - assessments_.passedFrom(from, workingYear_ - 1);
}

}  // namespace postmove
