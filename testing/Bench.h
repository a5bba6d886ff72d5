#pragma once

#include <malloc.h>
#include <sqlite3.h>

#include <QByteArray>
#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdio>
#include <functional>
#include <map>
#include <string>
#include <thread>
#include <vector>

namespace testing {

// Seconds that the work takes: the best of several runs, since other programs can only slow it down.
inline double seconds(const std::function<void()>& work, int runs = 5,
                      const std::function<void()>& before = {}) {
    double best = 1e9;
    for (int i = 0; i < runs; ++i) {
        if (before) before();
        const auto start = std::chrono::steady_clock::now();
        work();
        best =
            std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    return best;
}

// One line a case: name, ours, the reference, the ratio last.
inline void report(const char* name, double ours, double reference) {
    std::printf("%s\t%.4f s\t%.4f s\t%.2f\n", name, ours, reference, ours / reference);
    std::fflush(stdout);
}

// Sizes of the offices that are measured: SUITE_PERSONS=20,2000 chooses others.
inline std::vector<int> sizes() {
    std::vector<int> out;
    for (const QByteArray& size : qgetenv("SUITE_PERSONS").split(','))
        if (size.toInt() > 0) out.push_back(size.toInt());
    return out.empty() ? std::vector{2'000, 20'000, 200'000} : out;
}

// How much memory the process uses at most while this lives, beside the pages of databases: those that a
// transaction has changed wait there for its end.
class Memory {
  public:
    Memory()
        : looks_([this] {
              using namespace std::chrono_literals;
              while (!ended_) {
                  const auto begun = std::chrono::steady_clock::now();
                  const struct mallinfo2 all = mallinfo2();
                  sqlite3_int64 pages = 0, most = 0;
                  sqlite3_status64(SQLITE_STATUS_PAGECACHE_OVERFLOW, &pages, &most, 0);
                  most_ = std::max(most_.load(), qint64(all.uordblks + all.hblkhd) - pages);
                  // Nobody gets memory while it counts, which takes long where much was given back.
                  const auto taken = std::chrono::steady_clock::now() - begun;
                  std::this_thread::sleep_for(std::max<std::chrono::nanoseconds>(20ms, 100 * taken));
              }
          }) {}
    ~Memory() {
        ended_ = true;
        looks_.join();
    }
    long most() const { return long(most_ >> 20); }

  private:
    std::atomic<bool> ended_ = false;
    std::atomic<qint64> most_ = 0;
    std::thread looks_;
};

// The steps of an office, in offices of all sizes. The reference is what the office before would take for as
// many persons: one costs the same everywhere. The last line is the memory that was needed at most.
template <typename Office>
void compareSizes(const std::vector<std::pair<const char*, void (Office::*)()>>& steps) {
    const Memory memory;
    std::map<std::string, double> before;  // seconds for a person
    for (const int size : sizes()) {
        Office office(size);
        for (const auto& [name, step] : steps) {
            const double taken = seconds([&] { (office.*step)(); }, 1);
            const int persons = office.persons();
            double& former = before.try_emplace(name, taken / persons).first->second;
            report((std::string(name) + " for " + std::to_string(persons)).c_str(), taken, former * persons);
            former = taken / persons;
        }
    }
    std::printf("# at most %ld MB beside the pages of databases\n", memory.most());
}

struct Work {
    std::function<void()> run;
    std::function<void()> before = {};  // not measured
};

// Both in turn, so that the state of disk and caches favours neither.
inline void compare(const char* name, const Work& ours, const Work& reference, int runs = 7) {
    double best = 1e9, bestReference = 1e9;
    for (int i = 0; i < runs; ++i) {
        best = std::min(best, seconds(ours.run, 1, ours.before));
        bestReference = std::min(bestReference, seconds(reference.run, 1, reference.before));
    }
    report(name, best, bestReference);
}

}  // namespace testing
