/*
 * Keeps how long the current thread is willing to wait and lets other threads see that somebody is
 * waiting. The patience belongs to each thread and the destructor restores the one before, so
 * settings nest; toldAt and heldBy are shared by all threads.
 */
#include "ado/Patience.h"

#include <atomic>
#include <chrono>
#include <thread>
#include <utility>

namespace ado {

namespace {

constexpr qint64 noticed = 500, betweenTellings = 200;  // milliseconds

thread_local int patience = Patience::usual;
// With the clock at 0, isTried() would compare 0 + 200 < 200, which is false: nobody has waited
// yet.
std::atomic<qint64> toldAt = -betweenTellings;
std::atomic<int> heldBy = 0;

struct {
    std::function<void(const std::function<void()>&)> wait;
    std::thread::id thread;
} shown;

}  // namespace

Patience::Patience(int milliseconds) : before_(std::exchange(patience, milliseconds)) {}
Patience::~Patience() {
    patience = before_;
}
int Patience::now() {
    return patience;
}

qint64 Patience::clock() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

void Patience::tell(qint64 since, const std::function<int()>& holder) {
    const qint64 time = clock();
    if (time - since < noticed) return;
    // Stored before toldAt, so that whoever sees isTried() turn true finds the holder already set.
    heldBy = holder ? holder() : 0;
    toldAt = time;
}

bool Patience::isTried() {
    return clock() - toldAt < betweenTellings;
}
int Patience::holder() {
    return heldBy;
}

void onWait(std::function<void(const std::function<void()>&)> wait) {
    shown = {std::move(wait), std::this_thread::get_id()};
}

bool isWaitShown() {
    // Under the short patience of patiently() this is false, so calls nested in its first try wait
    // themselves.
    return shown.wait && patience == Patience::usual && shown.thread == std::this_thread::get_id();
}

void showWait(const std::function<void()>& work) {
    const Turn::Lent others;
    shown.wait(work);
}

}  // namespace ado
