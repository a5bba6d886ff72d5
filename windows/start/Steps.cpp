#include "start/Steps.h"

#include <QCoreApplication>
#include <QThread>

#include "start/dlgProgress.h"

namespace start {

// What the window does itself is short, and a stop isn't meant for it.
void Steps::tell() const {
    if (QThread::currentThread() == qApp->thread()) return;
    ado::Turn::Part::advance(double(done_) / count_);
    if (ado::Turn::takeStop()) throw Stopped();
}

}  // namespace start
