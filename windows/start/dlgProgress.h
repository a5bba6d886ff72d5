#pragma once

#include <QDialog>
#include <QElapsedTimer>
#include <memory>
#include <stdexcept>

namespace Ui {
class dlgProgress;
}

namespace start {

// The user stopped some work, so all of it is taken back.
struct Stopped : std::runtime_error {
    Stopped() : std::runtime_error("已停止，数据没有改变。") {}
};

// Tells how far some work has got, and lets the user stop it. Goes with this object.
class dlgProgress : public QDialog {
    Q_OBJECT
  public:
    explicit dlgProgress(const QString& message, QWidget* parent = nullptr);
    ~dlgProgress() override;
    void setPatience(int milliseconds) { patience_ = milliseconds; }  // shorter work isn't worth a window

    void tell(const QString& message);  // what is done now
    void advance(int done, int steps);  // throws Stopped after the user asked for it
    void reject() override { stopped_ = true; }

  private:
    std::unique_ptr<Ui::dlgProgress> ui_;
    QElapsedTimer begun_;
    int patience_ = 0;
    bool stopped_ = false;
};

}  // namespace start
