#include "start/dlgProgress.h"

#include <QApplication>

#include "ui_dlgProgress.h"

namespace start {

dlgProgress::dlgProgress(const QString& message, QWidget* parent)
    : QDialog(parent, Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint),
      ui_(std::make_unique<Ui::dlgProgress>()) {
    ui_->setupUi(this);
    ui_->lblMsg->setText(message);
    if (parent) setWindowTitle(parent->windowTitle());
    setWindowModality(Qt::ApplicationModal);
    connect(ui_->cmdStop, &QPushButton::clicked, this, &dlgProgress::reject);
    begun_.start();
}

dlgProgress::~dlgProgress() = default;

void dlgProgress::tell(const QString& message) {
    ui_->lblMsg->setText(message);
}

void dlgProgress::advance(int done, int steps) {
    ui_->pgMain->setMaximum(steps);
    ui_->pgMain->setValue(done);
    if (begun_.elapsed() < patience_) return;
    show();
    QApplication::processEvents();
    if (stopped_) throw Stopped();
}

}  // namespace start
