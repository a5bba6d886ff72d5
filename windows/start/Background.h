#pragma once

#include <QObject>
#include <QThreadPool>
#include <functional>
#include <memory>
#include <thread>

namespace start {

// Reads something while the user goes on working. Whatever he does with the databases comes first and ends
// the reading.
class Background : public QObject {
  public:
    using QObject::QObject;
    ~Background() override { stop(); }

    // The work runs in a thread of its own and writes nothing; "then" hears in this one whether it was done
    // or had to give way. A failure is written to the log. What was begun before is given up.
    void run(std::function<void()> work, std::function<void(bool isDone)> then);
    void stop();  // nothing of it runs any more, and nobody hears of it
    bool isRunning() const { return round_ != nullptr; }

  private:
    std::thread thread_;
    std::shared_ptr<bool> round_;  // False once it was given up
};

// Takes apart what filled a long list. It costs nearly as much as filling it, and nobody waits for it.
template <class Large>
void discard(Large large) {
    QThreadPool::globalInstance()->start([gone = std::move(large)] {});
}

}  // namespace start
