#pragma once

#include "common/Categories.h"
#include "signoff/CBusiness.h"
#include "start/Session.h"

namespace signoff {

// What the windows of the program share. Everything lies in the standard database: wage businesses empty the
// other one.
class Session : public start::Session {
  public:
    ado::Connection& MainCn = StandardCn;
    QString PersonType = "A001";  // of the received business, before that the user's own
    std::unique_ptr<CBusiness> CurrentBusiness;

    // Of the business, such as "1、正常晋升工资".
    QString BusinessItemName() const;
    // Orders and wages, as far as the user may see them.
    std::vector<common::NamedSet> reportedSets();
    common::Viewer viewer() { return start::Session::viewer(PersonType); }
    QString PersonKeySql() const { return CurrentBusiness->PersonKeySql(); }

  private:
    bool seesUnit();
    int enter(const start::Work& work) override;
};

}  // namespace signoff
