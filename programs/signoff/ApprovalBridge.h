#pragma once

#include <functional>

#include "signoff/Session.h"

class QWidget;

namespace signoff {

// The packages that come in and go out, with the questions that they bring up.
class ApprovalBridge {
  public:
    ApprovalBridge(Session& session, QWidget* window) : session_(session), window_(window) {}

    // Lets the approver choose a unit's package and takes it in. Of one that was settled earlier the answer
    // can be sent again. False: nothing was received.
    bool Receive();
    // Asks where the answer to a unit goes. Empty: the user cancelled.
    QString answerFile(const QString& unit) const;
    // The answer to what is settled.
    void sendAgain(const QString& unit, const std::function<QByteArray()>& answer) const;

  private:
    Session& session_;
    QWidget* window_;
};

}  // namespace signoff
