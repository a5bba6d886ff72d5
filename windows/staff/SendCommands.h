#pragma once

#include <QObject>

#include "exchange/PackageBuilder.h"

namespace staff {

class MainForm;

// Records of persons and units go to another office and come from there.
class SendCommands : public QObject {
  public:
    explicit SendCommands(MainForm& main);

  private:
    void send();
    void receive();

    MainForm& main_;
    exchange::SetFields last_;  // fields that were sent
};

}  // namespace staff
