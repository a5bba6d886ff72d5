#pragma once

#include <QtGlobal>
#include <iterator>
#include <thread>
#include <vector>

namespace ado {

// All connections of a process share a transaction, so one thread at a time uses them. Whoever holds a turn
// keeps the databases until its end, and the statements of other threads wait. Each statement takes one.
//
// So long work runs in a thread of its own, within one turn, while the windows live.
class Turn {
  public:
    Turn();
    ~Turn();
    Turn(const Turn&) = delete;
    Turn& operator=(const Turn&) = delete;

    // Asks the thread that has the turn to give up: the statement that it runs, or its next one, fails with
    // tsql::Stopped. What has been committed stays, so from then on nothing is stopped.
    static void stop();
    static void stop(std::thread::id whose);  // if that one has it
    static bool canStop();                    // somebody works, and his work isn't committed yet
    static bool isElsewhere();                // a statement of this thread would wait for the work of another
    // This thread only reads: one that needs the databases stops it in place of waiting, unless it gives way
    // itself.
    static void giveWay();
    // While this lives, others can take the turns that this thread has.
    class Lent {
      public:
        Lent();
        ~Lent();
        Lent(const Lent&) = delete;
        Lent& operator=(const Lent&) = delete;

      private:
        const int turns_;
    };
    // While this lives, all who give way are stopped, also those who just begin.
    class Claim {
      public:
        Claim();
        ~Claim();
        Claim(const Claim&) = delete;
        Claim& operator=(const Claim&) = delete;
    };

    // For the holder: whether to give up now. True once, so that what he leaves behind can be put in order.
    static bool takeStop();
    static void missStop();       // the statement was quicker, so the next one fails in its place
    static bool wasStopped();     // in this thread's last turn
    static bool isStopIgnored();  // it was taken, and the work goes on
    static void settle();         // whatever comes now isn't stopped
    static bool mayCommit();      // the same, unless somebody has asked before: then it's stopped here

    // How far the holder's work is, as a share of the whole; negative while nobody can say.
    static double done();
    // Tells it: a part of the work, from one share of the whole to another. Parts may lie within parts.
    class Part {
      public:
        // OneStatement takes nearly all of its time, and tells by itself how far it is. A database server
        // can't say.
        enum Kind { Steps, OneStatement };
        Part(double from, double to, Kind kind = Steps);
        static Part step(qsizetype done, qsizetype count, Kind kind = Steps);  // one of several alike
        template <class List>
        static Part of(const List& all, const typename List::value_type& each, Kind kind = Steps) {
            return step(&each - all.data(), std::ssize(all), kind);
        }
        // One of several of which some take longer.
        static Part weighed(const std::vector<double>& weights, size_t which);
        ~Part();
        Part(const Part&) = delete;
        Part& operator=(const Part&) = delete;
        // Both of the innermost part of this thread; without one nothing happens.
        static void advance(double done);
        static bool isOneStatement();

      private:
        Part* const around_;
        const Kind kind_;
        double from_ = 0, to_ = 1;
    };

    // While this lives, commits aren't the last word: the work can be stopped, and takes them back itself. So
    // it needn't hold all pages that it changes in memory.
    class Undoable {
      public:
        Undoable();
        ~Undoable();
        Undoable(const Undoable&) = delete;
        Undoable& operator=(const Undoable&) = delete;
    };

  private:
    static void take();
    static void leave();
};

// Does a part of the work, mostly one statement, and answers what that answers.
//
//   const common::PersonKeys persons = ado::asPart(0, 0.2, [&] { return common::PersonKeys(cn, query); });
template <class Work>
auto asPart(double from, double to, Work work) {
    const Turn::Part part(from, to, Turn::Part::OneStatement);
    return work();
}

}  // namespace ado
