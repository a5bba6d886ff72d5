#pragma once

#include <QObject>
#include <memory>

#include "retirewatch/Retirewatch.h"

namespace staff {

class MainForm;

// Tells who retires soon, shortly after the start.
class RetirementReminder : public QObject {
  public:
    explicit RetirementReminder(MainForm& main);

  private:
    void remind();
    bool mayAppear() const;

    MainForm& main_;
    std::unique_ptr<retirewatch::Retirewatch> reminder_;
};

}  // namespace staff
