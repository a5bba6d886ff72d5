#pragma once

#include <QElapsedTimer>
#include <QTimer>
#include <algorithm>

namespace testing {

// Feels how long the windows are deaf: the longest time in which no event was handled.
class Pulse {
  public:
    Pulse() {
        QObject::connect(&timer_, &QTimer::timeout, [this] { note(); });
        timer_.setTimerType(Qt::PreciseTimer);
        timer_.start(5);
        since_.start();
    }
    // Milliseconds since the last question, or since it began.
    qint64 longest() {
        note();
        return std::exchange(longest_, 0);
    }

  private:
    void note() { longest_ = std::max(longest_, since_.restart()); }

    QTimer timer_;
    QElapsedTimer since_;
    qint64 longest_ = 0;
};

}  // namespace testing
