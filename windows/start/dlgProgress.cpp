/*
 * Runs work in a thread of its own while the calling thread keeps windows painted and offers a
 * stop button. A Job owns the thread and its state; dlgProgress watches it by a timer and reads
 * what the work tells through atomics and a guarded text. The order is to start the Job, watch it
 * if it isn't done at once, then call end(), which brings errors over to the caller.
 */
#include "start/dlgProgress.h"

#include <QApplication>
#include <QEventLoop>
#include <QScopedValueRollback>
#include <QThread>
#include <QTimer>

#include "ado/Patience.h"
#include "ado/Turn.h"
#include "start/SuitePrograms.h"
#include "ui_dlgProgress.h"

namespace start {

namespace {

constexpr int unnoticed = 50, shortWork = 150, betweenLooks = 100;  // milliseconds

// With a known holder it reads like "“人员管理”（LI）正在写数据库，正在等待...".
QString waitingText() {
    const QString program = programOf(ado::Patience::holder());
    return (program.isEmpty() ? "其他用户" : program) + "正在写数据库，正在等待...";
}

}  // namespace

Job::Job(const std::function<void()>& work, End end)
    : thread_(QThread::create([this, &work, end] {
          const ado::Turn turn;
          const ado::Patience patience(end == MustFinish ? ado::Patience::usual : ado::Patience::endless);
          // Set before the state turns to Works, because stop() uses the id as soon as it reads
          // Works.
          id_ = std::this_thread::get_id();
          State waits = Waits;
          if (state_ == Finishes)
              ado::Turn::settle();
          else if (!state_.compare_exchange_strong(waits, Works))
              return;
          try {
              work();
          } catch (...) {
              failure_ = std::current_exception();
              // Tells an error caused by stopping from one of the work itself: end() throws
              // Stopped for the first and the caught error for the second.
              if (ado::Turn::wasStopped()) state_ = IsStopped;
          }
      })),
      state_(end == MustFinish ? Finishes : Waits) {
    // Started only here, when state_ is initialised too; the thread reads it. The work is held by
    // reference and must live until the thread ends, for which the destructor waits.
    thread_->start();
}

Job::~Job() {
    thread_->wait();
}

bool Job::isDone(int within) const {
    return thread_->wait(QDeadlineTimer(within));
}

bool Job::canStop() const {
    return state_ == Waits || (state_ == Works && ado::Turn::canStop());
}

void Job::stop() {
    // A waiting job is stopped by the state alone, a working one through its turn. One that must
    // finish is left alone.
    State waits = Waits;
    if (!state_.compare_exchange_strong(waits, IsStopped) && state_ == Works) ado::Turn::stop(id_);
}

void Job::end() {
    thread_->wait();
    if (state_ == IsStopped) throw Stopped();
    if (failure_) std::rethrow_exception(failure_);
}

dlgProgress::dlgProgress(const QString& message, QWidget* parent)
    : QDialog(parent, Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint),
      ui_(std::make_unique<Ui::dlgProgress>()),
      message_(message) {
    ui_->setupUi(this);
    ui_->lblMsg->setText(message);
    if (parent) setWindowTitle(parent->window()->windowTitle());
    setWindowModality(Qt::ApplicationModal);
    connect(ui_->cmdStop, &QPushButton::clicked, this, &dlgProgress::reject);
    begun_.start();
}

dlgProgress::~dlgProgress() = default;

bool dlgProgress::isAtWork() const {
    return QThread::currentThread() != thread();
}

void dlgProgress::tell(const QString& message) {
    {
        const std::lock_guard guard(told_);
        message_ = message;
    }
    if (!isAtWork()) ui_->lblMsg->setText(message);
}

// In the working thread this only stores numbers, which showState() paints later, since widgets
// belong to the dialog's thread. In that thread itself it paints at once and handles events, so
// that a click on stop can set stopped_ before it is tested.
void dlgProgress::advance(int done, int steps) {
    done_ = done;
    steps_ = steps;
    if (isAtWork()) {
        if (ado::Turn::takeStop()) throw Stopped();
        return;
    }
    ui_->pgMain->setMaximum(steps);
    ui_->pgMain->setValue(done);
    if (begun_.elapsed() < patience_) return;
    show();
    QApplication::processEvents();
    if (stopped_) throw Stopped();
}

// Never closes the dialog: Escape and the button only ask for a stop. Without a job, advance()
// finds stopped_ and throws.
void dlgProgress::reject() {
    if (job_ && !job_->canStop()) return;
    stopped_ = true;
    if (!job_) return;
    job_->stop();
    showState();
}

void dlgProgress::showState() {
    {
        const std::lock_guard guard(told_);
        ui_->lblMsg->setText(stopped_ ? "正在停止..." : ado::Patience::isTried() ? waitingText() : message_);
    }
    const double done = ado::Turn::done();
    // Steps told by the work go first. With none, a share of 0.25 shows as 25 of 100; a negative
    // share means that none is known.
    const bool isShare = steps_ == 0 && done >= 0;
    ui_->pgMain->setMaximum(isShare ? 100 : int(steps_));  // 0 of 0: it isn't known how far
    ui_->pgMain->setValue(isShare ? int(100 * done) : int(done_));
    ui_->cmdStop->setEnabled(!stopped_ && job_->canStop());
    if (const int all = ui_->pgMain->maximum()) emit advanced(100 * ui_->pgMain->value() / all);
}

void dlgProgress::run(const std::function<void()>& work) {
    stopped_ = false;
    Job job(work);
    // Work done within 50 ms runs no event loop at all.
    if (!job.isDone(unnoticed)) watch(job);
    job.end();
}

void dlgProgress::watch(Job& job) {
    const QScopedValueRollback<Job*> watched(job_, &job);
    bool isDone = false;
    QElapsedTimer time;
    time.start();
    QTimer look;  // also wakes the loop
    connect(&look, &QTimer::timeout, this, &dlgProgress::showState);
    // For "look", which ends with this function: what the thread still says then finds nobody.
    connect(&job.thread(), &QThread::finished, &look, [&] { isDone = true; });
    // With patience_ at 0 the window comes after 150 ms here, on top of the 50 ms already waited.
    const int patience = std::max(patience_, shortWork);
    look.start(std::min(patience, betweenLooks));
    // The flag is set by an event in this thread; isDone(0) also catches a thread that ended
    // before the connection was made. User input is held back until the window is shown, because
    // the stop button needs it then.
    while (!isDone && !job.isDone(0) && time.elapsed() < patience)
        QApplication::processEvents(QEventLoop::ExcludeUserInputEvents | QEventLoop::WaitForMoreEvents);
    if (isDone || job.isDone(0)) return;
    showState();
    show();
    while (!isDone && !job.isDone(0)) QApplication::processEvents(QEventLoop::WaitForMoreEvents);
    hide();
}

void perform(const QString& message, QWidget* parent, const std::function<void()>& work, Job::End end) {
    Job job(work, end);
    if (!job.isDone(unnoticed)) dlgProgress(message, parent).watch(job);
    job.end();
}

void showWaits() {
    ado::onWait([](const std::function<void()>& work) {
        perform("正在读写数据库...", QApplication::activeWindow(), work);
    });
}

}  // namespace start
