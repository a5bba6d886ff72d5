#pragma once

#include <QDialog>
#include <memory>

namespace Ui {
class dlgProgress;
}

namespace duewatch {

// Stands above the window while a check runs, and goes with this object.
class dlgProgress : public QDialog {
    Q_OBJECT
  public:
    dlgProgress(const QString& message, QWidget* parent);
    ~dlgProgress() override;

    // Throws Stopped after the user asked for it.
    void advance(int done, int steps);
    void reject() override { stopped_ = true; }

  private:
    std::unique_ptr<Ui::dlgProgress> ui_;
    bool stopped_ = false;
};

}  // namespace duewatch
