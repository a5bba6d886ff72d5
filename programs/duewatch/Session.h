#pragma once

#include "duewatch/YearCheck.h"
#include "start/Session.h"

namespace duewatch {

// What the windows of the program share.
class Session : public start::Session {
  public:
    ado::Connection& MainCn = StandardCn;
    QString SetId;  // category of the persons
    QString unit;   // with its sub-units; empty: all
    QString unitName;
    int thisYear = 0;  // the server's

    QString unitQuery() { return duewatch::unitQuery(SetId, unit, rights()); }
    QString personQuery() { return duewatch::personQuery(SetId, unit, thisYear, rights()); }
    // The unit may have got another code, and the window may be open since last year.
    void refresh() override;

  private:
    int enter(const start::Work& work) override;
    void lookUp();
};

}  // namespace duewatch
