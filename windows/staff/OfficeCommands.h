#pragma once

#include <QObject>

namespace staff {

class MainForm;

// What leads out of the window: details of a person, rosters of wages, other programs.
class OfficeCommands : public QObject {
  public:
    explicit OfficeCommands(MainForm& main);

  private:
    void placeCommands();
    void showDetails();
    void showWageRosters();
    void update();

    MainForm& main_;
    QString category_;  // whose forms are offered
};

}  // namespace staff
