#pragma once

#include <QObject>

#include "transfer/frmTransfer.h"

namespace staff {

class MainForm;

// Persons go to other places and categories.
class MoveCommands : public QObject {
  public:
    explicit MoveCommands(MainForm& main);

  private:
    void move(transfer::Use use);
    void update();

    MainForm& main_;
};

}  // namespace staff
