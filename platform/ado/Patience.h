#pragma once

#include <functional>
#include <limits>
#include <optional>

#include "ado/Error.h"
#include "ado/Turn.h"

namespace ado {

// How long this thread waits while another program has the databases. What holds a file already never waits
// longer than usual.
class Patience {
  public:
    static constexpr int aMoment = 100, usual = 40'000;              // milliseconds
    static constexpr int endless = std::numeric_limits<int>::max();  // for those whom the user can stop

    explicit Patience(int milliseconds);
    ~Patience();
    Patience(const Patience&) = delete;
    Patience& operator=(const Patience&) = delete;
    static int now();

    // A wait tells again and again since when it lasts, so that a window can say why nothing happens.
    // "Holder" finds the process for which it waits; 0: nobody knows.
    static void tell(qint64 since, const std::function<int()>& holder = {});
    static bool isTried();  // somebody waits, for half a second or more
    static int holder();
    static qint64 clock();  // milliseconds

  private:
    const int before_;
};

// The thread of the windows can't just wait. What it would wait for is done by "wait", in another thread,
// while the user sees why and can stop it. Called by that thread. Without a function, or with a patience of
// its own, it waits itself.
void onWait(std::function<void(const std::function<void()>& work)> wait);
bool isWaitShown();
void showWait(const std::function<void()>& work);

// Does something that fails as a whole when another program has the databases for too long.
template <class Work>
auto patiently(bool holdsNothing, Work work) {
    if (!holdsNothing || !isWaitShown()) return work();
    try {
        const Patience little(Patience::aMoment);
        return work();
    } catch (const Error& error) {
        if (error.number() != tsql::TimedOut) throw;
    }
    std::optional<decltype(work())> result;
    showWait([&] { result.emplace(work()); });
    return std::move(*result);
}

}  // namespace ado
