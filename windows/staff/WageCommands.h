#pragma once

#include <QMenu>
#include <QObject>
#include <memory>

#include "business/BusinessQuery.h"
#include "start/WageBusinesses.h"

namespace staff {

class MainForm;

// Wage businesses seen from the persons: chosen here they open in the wage program, and the rows of open ones
// can be looked at among the settled.
class WageCommands : public QObject {
  public:
    explicit WageCommands(MainForm& main);

  private:
    void loadBusinesses();
    void loadWaiting();
    void startBusiness(const start::BusinessItem& item);
    void openWages();
    void show(const std::optional<business::WaitingBusiness>& waiting);
    void leave();
    void showMode();

    MainForm& main_;
    std::unique_ptr<business::BusinessQuery> query_;  // what the list shows
};

}  // namespace staff
