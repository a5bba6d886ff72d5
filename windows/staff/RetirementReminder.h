#pragma once

#include <QObject>
#include <QTimer>
#include <QToolButton>
#include <memory>

#include "retirewatch/Retirewatch.h"

namespace staff {

class MainForm;

// A note in the status bar tells how many retire soon, and opens their list.
class RetirementReminder : public QObject {
  public:
    explicit RetirementReminder(MainForm& main);

  private:
    void remind();

    MainForm& main_;
    QToolButton* note_;
    QTimer soon_;  // after the list, which the user waits for
    std::unique_ptr<retirewatch::Retirewatch> reminder_;
};

}  // namespace staff
