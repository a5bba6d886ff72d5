/*
 * Shows how far a check has come and lets the user stop it: reject only sets a flag, and advance
 * throws once it finds it set.
 */
#include "duewatch/dlgProgress.h"

#include <QApplication>

#include "duewatch/YearCheck.h"
#include "ui_dlgProgress.h"

namespace duewatch {

dlgProgress::dlgProgress(const QString& message, QWidget* parent)
    : QDialog(parent, Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint),
      ui_(std::make_unique<Ui::dlgProgress>()) {
    ui_->setupUi(this);
    ui_->lblMsg->setText(message);
    setWindowModality(Qt::ApplicationModal);
    connect(ui_->cmdStop, &QPushButton::clicked, this, &dlgProgress::reject);
}

dlgProgress::~dlgProgress() = default;

void dlgProgress::advance(int done, int steps) {
    ui_->pgMain->setMaximum(steps);
    ui_->pgMain->setValue(done);
    show();
    // Delivers a waiting click on the stop button, so the flag is read after it.
    QApplication::processEvents();
    if (stopped_) throw Stopped();
}

}  // namespace duewatch
