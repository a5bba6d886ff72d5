#pragma once

#include <QObject>

#include "staff/MainForm.h"

namespace payreform {

// The wage reform of the category at hand, and what it fills.
class ReformCommands : public QObject {
  public:
    explicit ReformCommands(staff::MainForm& main);

  private:
    void reform();
    void setUp();
    void update();

    staff::MainForm& main_;
};

}  // namespace payreform
