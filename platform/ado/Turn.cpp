#include "ado/Turn.h"

#include <atomic>
#include <mutex>
#include <thread>

namespace ado {

namespace {

enum class Stop { Possible, Asked, Taken, TooLate };

std::recursive_mutex databases;
std::atomic<std::thread::id> holder;
std::atomic<Stop> state = Stop::TooLate;  // of the holder's turn
int depth = 0;                            // his turns within turns

}  // namespace

Turn::Turn() {
    databases.lock();
    if (depth++ > 0) return;
    state = Stop::Possible;
    holder = std::this_thread::get_id();
}

Turn::~Turn() {
    if (--depth == 0) {
        state = Stop::TooLate;
        holder = std::thread::id();
    }
    databases.unlock();
}

void Turn::stop() {
    Stop possible = Stop::Possible;
    if (isElsewhere()) state.compare_exchange_strong(possible, Stop::Asked);
}

bool Turn::canStop() {
    return state == Stop::Possible;
}

bool Turn::isElsewhere() {
    const std::thread::id now = holder;
    return now != std::thread::id() && now != std::this_thread::get_id();
}

bool Turn::takeStop() {
    Stop asked = Stop::Asked;
    return state.compare_exchange_strong(asked, Stop::Taken);
}

bool Turn::wasStopped() {
    return state == Stop::Taken;
}

void Turn::settle() {
    state = Stop::TooLate;
}

}  // namespace ado
