#pragma once

#include "signoff/Session.h"

class QWidget;

namespace signoff {

// Settings of the approval: for now there is nothing to choose, so it tells by what the open business is
// checked.
class ApprovalSetup {
  public:
    explicit ApprovalSetup(Session& session) : session_(session) {}
    void ShowSetup(QWidget* parent) const;

  private:
    Session& session_;
};

}  // namespace signoff
