#pragma once

#include "dept/Organisation.h"
#include "start/Session.h"

namespace dept {

// What the windows of the program share.
class Session : public start::Session {
  public:
    ado::Connection& MainCn = StandardCn;

    // The user's rights on nodes, read anew before each fill of the tree.
    void refresh() override;
    bool isRestricted() const { return !visible_.isEverything(); }
    bool sees(const QString& code) const { return visible_.has(code); }

    // Works on the standard and the calculation database together.
    Organisation organisation() { return {MainCn, databases_, CurrentUser}; }

  private:
    int enter(const start::Work& work) override;
    QStringList databases_;
    common::Granted visible_;
};

}  // namespace dept
