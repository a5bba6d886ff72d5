#pragma once

#include <QDialog>
#include <QElapsedTimer>
#include <atomic>
#include <exception>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <thread>
#include <type_traits>

#include "ado/Turn.h"

class QThread;
namespace Ui {
class dlgProgress;
}

namespace start {

// The user stopped some work, so all of it is taken back.
struct Stopped : std::runtime_error {
    Stopped() : std::runtime_error("已停止，数据没有改变。") {}
};

// Some work in a thread of its own, with the databases for itself.
class Job {
  public:
    enum End { MayStop, MustFinish };
    explicit Job(const std::function<void()>& work, End end = MayStop);
    ~Job();
    bool isDone(int within) const;  // waits as many milliseconds
    bool canStop() const;           // nothing is committed yet
    void stop();
    void end();  // throws what the work threw, or Stopped
    QThread& thread() { return *thread_; }

  private:
    std::unique_ptr<QThread> thread_;
    std::exception_ptr failure_;
    std::atomic<std::thread::id> id_;
    enum State { Waits, Works, Finishes, IsStopped };  // Waits: for its turn
    std::atomic<State> state_;
};

// Tells how far some work has got, and lets the user stop it. Goes with this object.
//
//   dlgProgress progress("正在计算...", this);
//   progress.run([&] { business.Calculate(persons); });
class dlgProgress : public QDialog {
    Q_OBJECT
  public:
    explicit dlgProgress(const QString& message, QWidget* parent = nullptr);
    ~dlgProgress() override;
    void setPatience(int milliseconds) { patience_ = milliseconds; }  // shorter work isn't worth a window

    // Does the work in a thread of its own, while windows are painted and this one can stop it; what it
    // throws comes out here. It uses databases and files, never a widget. Its changes belong into one
    // transaction: once that is committed, the work can't be stopped any more. Short work shows no window,
    // and what is typed meanwhile waits.
    void run(const std::function<void()>& work);
    void watch(Job& job);  // until it is done

    // Both from the work, in whatever thread it runs.
    void tell(const QString& message);  // what is done now
    void advance(int done, int steps);  // throws Stopped after the user asked for it
    void reject() override;

  signals:
    void advanced(int percent);

  private:
    bool isAtWork() const;
    void showState();

    std::unique_ptr<Ui::dlgProgress> ui_;
    QElapsedTimer begun_;
    int patience_ = 0;
    bool stopped_ = false;
    Job* job_ = nullptr;
    std::mutex told_;  // guards what the working thread tells
    QString message_;
    std::atomic<int> done_ = 0, steps_ = 0;
};

// The same for work whose name says enough. Answers what the work answers.
//
//   const QStringList names = withProgress("正在查找...", this, [&] { return business.corrected(persons); });
void perform(const QString& message, QWidget* parent, const std::function<void()>& work,
             Job::End end = Job::MayStop);
template <class Work>
auto withProgress(const QString& message, QWidget* parent, Work work, Job::End end = Job::MayStop) {
    using Result = std::invoke_result_t<Work>;
    if constexpr (std::is_void_v<Result>) {
        perform(message, parent, work, end);
    } else {
        std::optional<Result> result;
        perform(
            message, parent, [&] { result.emplace(work()); }, end);
        return std::move(*result);
    }
}

// From now on statements of this thread that have to wait for another program say so, and the user can stop
// them.
void showWaits();

// What is left to do after a change, such as showing it: nothing could be as before, so nobody can stop it.
template <class Work>
auto finishWithProgress(const QString& message, QWidget* parent, Work work) {
    return withProgress(message, parent, std::move(work), Job::MustFinish);
}

}  // namespace start
