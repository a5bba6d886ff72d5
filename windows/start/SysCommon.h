#pragma once

#include <QString>
#include <QWidget>
#include <memory>
#include <optional>

#include "ado/Connection.h"
#include "common/CodeBook.h"
#include "common/Rights.h"

namespace start {

// Common services of a program: the user's rights, numbered messages, descriptions of codes, the operation
// log. Each program keeps one. Set Cn, AppPath and UserName in any order; rights are read at the
// first question.
class SysCommon {
  public:
    void setCn(ado::Connection& cn);
    void setAppPath(const QString& folder) { appPath_ = folder; }
    void setUserName(const QString& user);
    QString AppPath() const { return appPath_; }
    QString UserName() const { return user_; }  // in capitals
    void LoadPrivileges();                      // they may have changed

    // Rights that can't be read allow nothing.
    const common::Rights& rights();
    bool allows(const QString& function) { return rights().OperPriv.has(function); }
    bool isAdministrator() const { return user_ == "SA"; }

    // Empty when the class doesn't know the code.
    QString GetCodeDescription(const QString& codeClass, const QString& code);
    common::CodeBook& codes();

    static QString MessageText(int number);
    // Some texts name what they are about, such as the program that is missing.
    void ShowMessage(int number, QWidget* parent = nullptr, const QString& about = {}) const;
    // The message for an error at login: name or password, or 3 for permission. 0 for any other: why a server
    // can't be reached stands in the error itself.
    static constexpr int loginFailed = 1;
    static int messageOf(const ado::Error& error);

    // Opens and closes a row of the operation log. A log that can't be written stops nobody.
    int LogEnter(const QString& module, int flag = 0);
    void LogLeave(int id);

  private:
    ado::Connection* cn_ = nullptr;
    QString appPath_, user_;
    std::optional<common::Rights> rights_;
    std::unique_ptr<common::CodeBook> codes_;
};

}  // namespace start
