/*
 * Lets one thread at a time work, guarded by a recursive mutex, while others ask it to stop
 * through one atomic state. The outermost take() publishes the holder and opens the state, and the
 * last leave() closes it before the mutex is free. A request turns the state to Asked, and the
 * holder turns it to Taken when it looks. Giving way, having been stopped and undoable work are
 * noted for each thread, as is the chain of parts that scales progress into the share.
 */
#include "ado/Turn.h"

#include <algorithm>
#include <atomic>
#include <exception>
#include <mutex>
#include <numeric>
#include <optional>

namespace ado {

namespace {

enum class Stop { Possible, Welcome, Asked, Taken, TooLate };  // Welcome: he gives way

std::recursive_mutex taken;
std::atomic<std::thread::id> holder;
std::atomic<bool> holderGivesWay = false;
std::atomic<int> claims = 0;
std::atomic<Stop> state = Stop::TooLate;  // of the holder's turn
std::atomic<double> share = -1;           // of his work that is done
// Not atomic: only the thread that holds the mutex touches it.
int depth = 0;                            // his turns within turns

thread_local bool givesWay = false, isStopped = false;
thread_local int undoable = 0;
thread_local Turn::Part* part = nullptr;

// Of the holder who gives way. Nobody else is ever hit, though he may be gone by now.
void endReading() {
    Stop welcome = Stop::Welcome;
    state.compare_exchange_strong(welcome, Stop::Asked);
}

}  // namespace

Turn::Turn() {
    take();
}
Turn::~Turn() {
    leave();
}

// A thread with two turns leaves twice, which brings depth to 0 and frees the mutex; one without a
// turn leaves none.
Turn::Lent::Lent() : turns_(holder.load() == std::this_thread::get_id() ? depth : 0) {
    for (int i = 0; i < turns_; ++i) leave();
}
Turn::Lent::~Lent() {
    for (int i = 0; i < turns_; ++i) take();
}

void Turn::take() {
    if (!taken.try_lock()) {
        std::optional<Claim> claim;
        if (!givesWay) claim.emplace();
        taken.lock();
    }
    if (depth++ > 0) return;
    if (!givesWay) isStopped = false;
    share = -1;
    holderGivesWay = givesWay && !isStopped;  // who gave way still puts in order what he leaves behind
    holder = std::this_thread::get_id();
    state = holderGivesWay ? Stop::Welcome : Stop::Possible;
    // A claim made before the state was Welcome had nothing to hit, so it is looked for again
    // here.
    if (claims > 0) endReading();
}

void Turn::leave() {
    if (--depth == 0) {
        holder = std::thread::id();
        holderGivesWay = false;
        state = Stop::TooLate;
    }
    taken.unlock();
}

Turn::Claim::Claim() {
    ++claims;
    endReading();
}
Turn::Claim::~Claim() {
    --claims;
}

void Turn::stop() {
    Stop possible = Stop::Possible;
    if (!state.compare_exchange_strong(possible, Stop::Asked)) endReading();
}

void Turn::stop(std::thread::id whose) {
    if (holder == whose) stop();
}

bool Turn::canStop() {
    const Stop now = state;
    return now == Stop::Possible || now == Stop::Welcome;
}

bool Turn::isElsewhere() {
    const std::thread::id whose = holder;
    return whose != std::thread::id() && whose != std::this_thread::get_id() && !holderGivesWay;
}

void Turn::giveWay() {
    givesWay = true;
}

bool Turn::takeStop() {
    if (holder.load() != std::this_thread::get_id()) return false;
    Stop asked = Stop::Asked;
    // Only the change from Asked to Taken answers true, so a second call for the same request
    // answers false unless missStop() put it back.
    if (!state.compare_exchange_strong(asked, Stop::Taken)) return false;
    return isStopped = true;
}

void Turn::missStop() {
    Stop taken = Stop::Taken;
    if (state.compare_exchange_strong(taken, Stop::Asked)) isStopped = false;
}

bool Turn::wasStopped() {
    return isStopped;
}

bool Turn::isStopIgnored() {
    return state == Stop::Taken && std::uncaught_exceptions() == 0;
}

void Turn::settle() {
    if (undoable == 0 && holder.load() == std::this_thread::get_id()) state = Stop::TooLate;
}

bool Turn::mayCommit() {
    if (undoable > 0) return true;
    // A request that comes first makes both exchanges fail, and takeStop() then refuses the
    // commit; one that comes later finds TooLate.
    for (Stop now : {Stop::Possible, Stop::Welcome})
        if (state.compare_exchange_strong(now, Stop::TooLate)) return true;
    return !takeStop();
}

double Turn::done() {
    return share;
}

// Shares are scaled into the part around: 0.5 to 1 within 0.2 to 0.6 becomes 0.4 to 0.6.
Turn::Part::Part(double from, double to, Kind kind) : around_(part), kind_(kind) {
    if (around_) {
        const double size = around_->to_ - around_->from_;
        from_ = around_->from_ + size * from;
        to_ = around_->from_ + size * to;
    } else {
        from_ = from;
        to_ = to;
    }
    part = this;
    if (kind != OneStatement) advance(0);
}

Turn::Part Turn::Part::step(qsizetype done, qsizetype count, Kind kind) {
    return {double(done) / double(count), double(done + 1) / double(count), kind};
}

Turn::Part Turn::Part::weighed(const std::vector<double>& weights, size_t which) {
    const auto each = weights.begin() + std::ptrdiff_t(which);
    // Weights 1, 3 and 4 with which = 1 give 1/8 to 4/8. The floor of 1 keeps weights of zero from
    // dividing by zero.
    const double before = std::accumulate(weights.begin(), each, 0.0),
                 all = std::max(1.0, std::accumulate(each, weights.end(), before));
    return {before / all, (before + *each) / all};
}

Turn::Part::~Part() {
    // Before the part around is restored, since advance() works on the innermost.
    advance(1);
    part = around_;
}

void Turn::Part::advance(double done) {
    // A window that paints meanwhile has parts of its own, for which nobody waits.
    if (part && holder.load() == std::this_thread::get_id())
        share = std::max(share.load(), part->from_ + (part->to_ - part->from_) * done);
}

bool Turn::Part::isOneStatement() {
    return part && part->kind_ == OneStatement;
}

Turn::Undoable::Undoable() {
    ++undoable;
}
Turn::Undoable::~Undoable() {
    --undoable;
}

}  // namespace ado
