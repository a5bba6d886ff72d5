/*
 * Opens the caller's Session with the entered login and the database named by
 * SuiteConfig::CALDatabase; it's held by reference, so it must outlive the dialog.
 */
#pragma once

#include "paydesk/Session.h"
#include "start/SuiteConfig.h"
#include "start/frmLogin.h"

namespace paydesk {

class frmLogin : public start::frmLogin {
  public:
    explicit frmLogin(Session& session, QWidget* parent = nullptr)
        : start::frmLogin(
              session.SysCommon,
              [&session](const ado::Login& login) {
                  return session.open(login, start::SuiteConfig().CALDatabase());
              },
              parent) {}
};

}  // namespace paydesk
