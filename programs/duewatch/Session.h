#pragma once

#include "start/Session.h"

namespace duewatch {

// What the windows of the program share.
class Session : public start::Session {
  public:
    ado::Connection& MainCn = StandardCn;
    QString SetId;     // category of the persons
    QString unit;      // with its sub-units; empty: all
    int thisYear = 0;  // the server's

    QString personQuery();

  private:
    int enter(const start::Work& work) override;
};

}  // namespace duewatch
