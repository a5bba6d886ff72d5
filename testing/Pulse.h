#pragma once

#include <gtest/gtest.h>

#include <QApplication>
#include <QElapsedTimer>
#include <QLabel>
#include <QProgressBar>
#include <QTimer>
#include <algorithm>
#include <cstdio>
#include <functional>

namespace testing {

// Feels how long the windows are deaf, the longest time in which no event was handled, and how long work is
// silent about how far it is. Tests go the ways of a large office on the sample; with SUITE_SAMPLE, the
// folder of a large installation with the sample's password, they measure there:
//
//   SUITE_PASSWORD=sample build/bin/suitedb create /tmp/city --sample --year 2026 --persons 200000
//   SUITE_SAMPLE=/tmp/city build/test_programs_journeys --gtest_filter='LargeOffice*'
class Pulse {
  public:
    Pulse() {
        QObject::connect(&timer_, &QTimer::timeout, [this] { note(); });
        timer_.setTimerType(Qt::PreciseTimer);
        timer_.start(5);
        since_.start();
    }
    // Does something as the user would, and says how long it took.
    void measure(const char* name, const std::function<void()>& act) {
        QElapsedTimer time;
        time.start();
        const qint64 before = longest();  // of what is measured around this
        act();
        const qint64 taken = time.elapsed();
        QApplication::processEvents();
        note();
        const qint64 deaf = std::exchange(longest_, before), silent = std::exchange(silent_, 0);
        if (!qEnvironmentVariableIsSet("SUITE_SAMPLE")) return;
        std::printf("%-28s %7.2f s, deaf %5lld ms, silent %5lld ms\n", name, double(taken) / 1000, deaf,
                    silent);
        std::fflush(stdout);
        EXPECT_LE(deaf, 200) << name;
        EXPECT_LE(silent, 1000) << name << ": " << qPrintable(silentAt_);
    }
    // Milliseconds since the last question, or since it began.
    qint64 longest() {
        note();
        return std::exchange(longest_, 0);
    }

  private:
    void note() {
        longest_ = std::max(longest_, since_.restart());
        const QWidgetList windows = QApplication::topLevelWidgets();
        const auto silent = std::ranges::find_if(windows, [](const QWidget* window) {
            const auto* bar = window->findChild<QProgressBar*>("pgMain");
            return bar && bar->isVisible() && bar->maximum() == 0;
        });
        if (silent == windows.end()) return told_.invalidate();
        if (!told_.isValid()) told_.start();
        if (told_.elapsed() <= silent_) return;
        silent_ = told_.elapsed();
        if (const auto* message = (*silent)->findChild<QLabel*>("lblMsg")) silentAt_ = message->text();
    }

    QTimer timer_;
    QElapsedTimer since_, told_;
    qint64 longest_ = 0, silent_ = 0;
    QString silentAt_;  // what the window said
};

}  // namespace testing
