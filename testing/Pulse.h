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
        const qint64 deaf = std::exchange(longest_, before);
        const Silence standing = std::exchange(standing_, {}), endless = std::exchange(endless_, {});
        if (!qEnvironmentVariableIsSet("SUITE_SAMPLE")) return;
        std::printf("%-28s %7.2f s, deaf %5lld ms", name, double(taken) / 1000, deaf);
        for (const Silence& each : {standing, endless})
            if (each.time > 0) std::printf(", silent %5lld ms: %s", each.time, qPrintable(each.where));
        std::printf("\n");
        std::fflush(stdout);
        EXPECT_LE(deaf, 200) << name;
        EXPECT_LE(standing.time, std::max<qint64>(3000, taken / 25)) << name << ": " << qPrintable(standing.where);
        EXPECT_LE(endless.time, 1000) << name << ": " << qPrintable(endless.where);
    }
    // Milliseconds since the last question, or since it began.
    qint64 longest() {
        note();
        return std::exchange(longest_, 0);
    }

  private:
    struct Silence {
        qint64 time = 0;
        QString where;  // what the window said
    };

    void note() {
        longest_ = std::max(longest_, since_.restart());
        const QWidgetList windows = QApplication::topLevelWidgets();
        const QProgressBar* bar = nullptr;
        for (const QWidget* window : windows)
            for (const auto* each : window->findChildren<QProgressBar*>("pgMain"))
                if (each->isVisible()) bar = each;
        const bool isEndless = bar && bar->maximum() == 0;
        const double share = !bar ? -1 : isEndless ? 2 : double(bar->value()) / bar->maximum();
        if (!bar || share != std::exchange(share_, share)) return told_.invalidate();
        if (!told_.isValid()) told_.start();
        Silence& longest = isEndless ? endless_ : standing_;
        if (told_.elapsed() <= longest.time) return;
        longest.time = told_.elapsed();
        if (const auto* message = bar->window()->findChild<QLabel*>("lblMsg"))
            longest.where = message->text() + (isEndless ? QString() : QString(" %1%").arg(int(100 * share)));
    }

    QTimer timer_;
    QElapsedTimer since_, told_;
    qint64 longest_ = 0;
    Silence standing_, endless_;  // of a bar with a share, and of one that can't say how far it is
    double share_ = -1;           // of the bar
};

}  // namespace testing
