#pragma once

#include <QObject>

namespace staff {

class MainForm;

// The wage reform for one kind of staff, by the reform tables alone: nobody is marked as reformed.
class ReformMenu : public QObject {
  public:
    explicit ReformMenu(MainForm& main);

  private:
    void update();

    MainForm& main_;
};

}  // namespace staff
