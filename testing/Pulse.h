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
        std::printf("%-28s %7.2f s, deaf %5lld ms, silent %5lld ms at %s\n", name, double(taken) / 1000, deaf,
                    silent, qPrintable(silentAt_));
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
        const QProgressBar* bar = nullptr;
        for (const QWidget* window : windows)
            for (const auto* each : window->findChildren<QProgressBar*>("pgMain"))
                if (each->isVisible()) bar = each;
        const double share = !bar ? -1 : bar->maximum() == 0 ? 0 : double(bar->value()) / bar->maximum();
        if (!bar || share != std::exchange(share_, share)) return told_.invalidate();
        if (!told_.isValid()) told_.start();
        if (told_.elapsed() <= silent_) return;
        silent_ = told_.elapsed();
        if (const auto* message = bar->window()->findChild<QLabel*>("lblMsg"))
            silentAt_ = message->text() + ' ' + QString::number(int(100 * share)) + '%';
    }

    QTimer timer_;
    QElapsedTimer since_, told_;
    qint64 longest_ = 0, silent_ = 0;
    double share_ = -1;  // of the bar
    QString silentAt_;  // what the window said
};

}  // namespace testing
