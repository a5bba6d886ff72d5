#pragma once

#include <QStringList>

#include "dept/Organisation.h"
#include "platform/ado/Connection.h"
#include "start/SysCommon.h"

namespace dept {

// What the windows of the program share.
class Session {
  public:
    // Opens the connection and reads what belongs to the user. 0, or the number of the message that says why
    // not.
    int open(const ado::Login& login);

    ado::Connection MainCn;
    start::SysCommon SysCommon;
    QString CurrentUser;  // in capitals
    QString DepTree;      // table of the user's tree

    // The user's rights on nodes, read anew before each fill of the tree.
    void readRights();
    bool isRestricted() const { return restricted_; }
    bool sees(const QString& code) const { return !restricted_ || visible_.contains(code); }

    // Works on the standard and the calculation database together.
    Organisation organisation() { return {MainCn, databases_, CurrentUser}; }

  private:
    QStringList databases_;
    bool restricted_ = false;
    QSet<QString> visible_;
};

}  // namespace dept
