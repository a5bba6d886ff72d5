#pragma once

#include <QString>
#include <vector>

#include "common/FieldModel.h"
#include "platform/ado/Connection.h"
#include "start/SysCommon.h"

namespace paydesk {

// A wage business item, as lists and menus offer it.
struct BusinessItem {
    int BusinessId = 0;
    QString BusinessName;
    int AccountId = 0;
    QString BusinessItemName;
    QString PersonType;  // the category that it is for
    bool isOpen() const { return BusinessId != 0; }
};

// What the main window does for the windows inside it.
class MainWindow {
  public:
    virtual ~MainWindow() = default;
    // Panels of the status bar: 1 state (an hourglass unless "就绪"), 2 free, 3 operator, 4 unit, 5 persons.
    virtual void SetStatusText(int panel, const QString& text) = 0;
    // panel 4 as it stands: "行：3/40"; empty = the unit again
    virtual void setUnitPanel(const QString& text) = 0;
    virtual void ShowProgress(int percent) = 0;   // below 0: hidden
    virtual void showChild(QWidget* window) = 0;  // fills the main window until it closes; then it is deleted
    virtual QWidget* widget() = 0;                // parent of dialogs
};

// Everything that Paydesk's windows share: connections, user, working environment, rights, the open business.
class Session {
  public:
    // Opens the connections and reads what belongs to the user. 0, or the number of the message that says why
    // not. Any other failure throws.
    int open(const ado::Login& login, const QString& calculationDatabase);
    bool isOpen() const { return MainCn.State() == 1; }

    ado::Connection MainCn;      // the calculation database: running businesses
    ado::Connection SecondCn;    // the same
    ado::Connection StandardCn;  // the standard database: all persons, users and rights
    start::SysCommon SysCommon;

    QString CurrentUser;  // as typed
    QString RealName;
    QString AppDir;  // folder of the programs, ends with "/"
    QString StandardDatabaseName, CalcDatabaseName;
    // For programs that are started from here.
    const ado::Login& login() const { return login_; }
    void changePassword(const QString& old, const QString& fresh);

    // Working environment, kept for each user.
    QString PersonType = "A001", PersonTypeName;
    QString UnitType = "C001", UnitTypeName;
    QString UserUnitCode, UserUnitName;  // empty: all units
    bool IncludeSubUnits = false;
    struct Category {
        QString id, name;
    };
    std::vector<Category> categories();  // of persons: those that are built and that the user may use
    void loadEnvironment();
    // Units and rights may have changed since, even by a program that was started here.
    void refresh();
    void saveEnvironment();
    void chooseUnit(const QString& code, bool withSubUnits);  // empty: all units
    int personCount();  // of the category in the unit, as far as the user may see them

    // Rights texts as the common services answer them.
    QString DPriv, DPrivs, DepTree, TypePriv;
    common::FieldRights persons;  // of PersonType
    common::FieldRights units;    // of UnitType
    void loadRights();
    // "TRUE" or "FALSE"; for T_Priv and F_Priv with an empty key the whole text.
    QString GetOperRight(const QString& kind, const QString& key = {});
    bool HasSetRight(const QString& setId) { return SysCommon.maySee(setId); }

    // The open business. Set before its window opens.
    BusinessItem business;
    QString BusinessTypeCode;  // its Type in Gz_businessType: "UB"
    bool BusinessWindowOpen = false;

  private:
    bool chooseCategory();
    ado::Login login_;
};

}  // namespace paydesk
