#pragma once

#include <QObject>
#include <memory>

#include "retirewatch/Retirewatch.h"

namespace staff {

class MainForm;

// What leads out of the window: details of a person, rosters of wages, other programs.
class OfficeCommands : public QObject {
  public:
    explicit OfficeCommands(MainForm& main);

  private:
    void showDetails();
    void showWageRosters();
    void remindOfRetirements();
    void update();

    MainForm& main_;
    std::unique_ptr<retirewatch::Retirewatch> reminder_;
};

}  // namespace staff
