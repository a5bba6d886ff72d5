#pragma once

#include <QSet>
#include <QString>
#include <QStringList>
#include <QWidget>
#include <map>
#include <memory>

#include "common/CodeBook.h"
#include "common/FieldModel.h"
#include "common/Names.h"
#include "platform/ado/Connection.h"

namespace start {

// Common services of a program: the user's rights, numbered messages, descriptions of codes, the operation
// log. Each program keeps one. Set Cn, AppPath, TypeId and UserName in any order; rights are read at the
// first question.
class SysCommon {
  public:
    void setCn(ado::Connection& cn);
    void setAppPath(const QString& folder) { appPath_ = folder; }
    void setUserName(const QString& user);
    // The rights texts are the same for every category; sets and fields carry their own ids.
    void setTypeId(const QString& category) { typeId_ = category.toUpper(); }
    QString AppPath() const { return appPath_; }
    QString UserName() const { return user_; }  // in capitals
    QString TypeId() const { return typeId_; }
    void LoadPrivileges();

    // Kind "operpriv" with a function code answers "TRUE" or "FALSE". The others, with an empty key, answer
    // the rights text: D_Priv, D_PRIVS, DEP_TREE, TYPE_PRIV, CONDITION_PRIV, T_Priv, T_Priv2 … T_Priv4,
    // F_Priv, F_Priv2, safelevel. An empty text is no restriction; a text that can't be read allows nothing.
    QString GetPriv(const QString& kind, const QString& key = {});

    bool allows(const QString& function) { return GetPriv("operpriv", function) == "TRUE"; }
    bool allowsAny(const QString& prefix);  // some function whose code begins so
    bool isAdministrator() const { return user_ == "SA"; }
    bool maySee(const QString& set) { return has("T_PRIV", set); }
    bool mayChange(const QString& set) { return has("T_PRIV2", set); }
    bool mayDelete(const QString& set) { return has("T_PRIV4", set); }
    bool mayUse(const QString& category) { return has("TYPE_PRIV", category); }
    common::FieldRights fieldRights();
    common::RangeRights range() { return {GetPriv("D_PRIVS"), GetPriv("CONDITION_PRIV")}; }

    // Empty when the class doesn't know the code.
    QString GetCodeDescription(const QString& codeClass, const QString& code);
    common::CodeBook& codes();

    void ShowMessage(int number, QWidget* parent = nullptr) const;
    // The message for an error at login: 1 name or password, 2 server or database, 3 permission; 0 for any
    // other.
    static int messageOf(const ado::Error& error);

    // Opens and closes a row of the operation log. A log that can't be written stops nobody.
    int LogEnter(const QString& module, int flag = 0);
    void LogLeave(int id);

  private:
    struct Privileges {
        QSet<QString> functions;
        std::map<QString, QString> texts;  // by kind in capitals, as they are answered
    };
    bool has(const QString& kind, const QString& id);
    const Privileges& privileges();
    Privileges read() const;
    static const Privileges& closed();

    ado::Connection* cn_ = nullptr;
    QString appPath_, user_, typeId_;
    std::unique_ptr<Privileges> privileges_;
    std::unique_ptr<common::CodeBook> codes_;
};

}  // namespace start
