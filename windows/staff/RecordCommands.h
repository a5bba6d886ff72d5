#pragma once

#include <QObject>
#include <functional>

namespace staff {

class MainForm;

// Upkeep of the records of many: photos, initials, formulas, numbers of new persons, totals of the units.
class RecordCommands : public QObject {
  public:
    explicit RecordCommands(MainForm& main);

  private:
    void addLinkage();
    void importPhotos();
    void createInitials();
    void calculateFields();
    void setStartNumber();
    void chooseUnit();
    void update();
    // A step that needs units and a main set: without them it says so.
    std::function<void()> whenBuilt(const std::function<void()>& step);

    MainForm& main_;
};

}  // namespace staff
