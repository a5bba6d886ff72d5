#include "start/dlgProgress.h"

#include <QApplication>
#include <QEventLoop>
#include <QThread>
#include <QTimer>

#include "ado/Turn.h"
#include "ui_dlgProgress.h"

namespace start {

namespace {

constexpr int unnoticed = 50, shortWork = 150, betweenLooks = 100;  // milliseconds

}  // namespace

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

void dlgProgress::reject() {
    stopped_ = true;
    ado::Turn::stop();
    showState();
}

void dlgProgress::showState() {
    {
        const std::lock_guard guard(told_);
        ui_->lblMsg->setText(stopped_ ? "正在停止..." : message_);
    }
    ui_->pgMain->setMaximum(steps_);  // 0 of 0: it isn't known how far
    ui_->pgMain->setValue(done_);
    ui_->cmdStop->setEnabled(!stopped_ && ado::Turn::canStop());
    if (steps_ > 0) emit advanced(100 * done_ / steps_);
}

void dlgProgress::run(const std::function<void()>& work) {
    std::exception_ptr failure;
    bool isStopped = false, isDone = false;
    const std::unique_ptr<QThread> thread(QThread::create([&] {
        const ado::Turn turn;
        try {
            work();
        } catch (...) {
            failure = std::current_exception();
            isStopped = ado::Turn::wasStopped();
        }
    }));
    connect(thread.get(), &QThread::finished, this, [&] { isDone = true; });
    stopped_ = false;
    thread->start();
    if (!thread->wait(unnoticed)) wait(isDone);
    thread->wait();
    hide();
    if (isStopped) throw Stopped();
    if (failure) std::rethrow_exception(failure);
}

void dlgProgress::wait(const bool& isDone) {
    QElapsedTimer time;
    time.start();
    QTimer look;  // also wakes the loop
    connect(&look, &QTimer::timeout, this, &dlgProgress::showState);
    const int patience = std::max(patience_, shortWork);
    look.start(std::min(patience, betweenLooks));
    while (!isDone && time.elapsed() < patience)
        QApplication::processEvents(QEventLoop::ExcludeUserInputEvents | QEventLoop::WaitForMoreEvents);
    if (isDone) return;
    showState();
    show();
    while (!isDone) QApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

}  // namespace start
