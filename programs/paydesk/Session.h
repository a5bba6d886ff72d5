#pragma once

#include <QString>
#include <vector>

#include "common/Categories.h"
#include "start/Session.h"
#include "start/WageBusinesses.h"

namespace paydesk {

using start::BusinessItem;

// What the main window does for the windows inside it.
class MainWindow {
  public:
    virtual ~MainWindow() = default;
    // Panels of the status bar. A state other than "就绪" comes with an hourglass.
    enum Panel { State, Notice, Operator, Unit, Persons };
    virtual void SetStatusText(Panel panel, const QString& text) = 0;
    // "行：3/40" in place of the unit, while this window is in front; empty = the unit again
    virtual void setUnitPanel(QWidget* window, const QString& text) = 0;
    virtual void ShowProgress(int percent) = 0;   // below 0: hidden
    virtual void showChild(QWidget* window) = 0;  // fills the main window until it closes; then it is deleted
    virtual QWidget* widget() = 0;                // parent of dialogs
};

// Everything that Paydesk's windows share: connections, user, working environment, rights, the open business.
class Session : public start::Session {
  public:
    using start::Session::open;
    int open(const ado::Login& login, const QString& calculationDatabase);

    ado::Connection MainCn;    // the calculation database: running businesses
    ado::Connection SecondCn;  // the same

    QString StandardDatabaseName, CalcDatabaseName;
    void changePassword(const QString& old, const QString& fresh);

    // Working environment, kept for each user.
    QString PersonType = "A001", PersonTypeName;
    QString UnitType = "C001", UnitTypeName;
    QString UserUnitCode, UserUnitName;  // empty: all units
    bool IncludeSubUnits = false;
    // Of persons: those that the user may use.
    std::vector<common::Category> categories() { return common::personCategories(StandardCn, rights()); }
    void loadEnvironment();
    // Units and rights may have changed since, even by a program that was started here.
    void refresh() override;
    void saveEnvironment();
    void chooseUnit(const QString& code, bool withSubUnits);  // empty: all units
    // Businesses run in their own database, where trees show all units.
    common::Viewer businessViewer(const QString& category);
    QString unitCondition() const;  // on the main set: persons of the unit; empty: of all
    int personCount();              // of the category in the unit, as far as the user may see them
    QString countQuery();           // the same as a statement

    // The open business. Set before its window opens.
    BusinessItem business;
    QVector<common::PersonKey> businessPersons;  // whom another program handed over with it
    QString BusinessTypeCode;                    // its Type in Gz_businessType: "UB"
    bool BusinessWindowOpen = false;

  private:
    int enter(const start::Work& work) override;
    void leave() override;
    bool chooseCategory();
};

}  // namespace paydesk
