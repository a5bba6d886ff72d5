#pragma once

#include <QString>
#include <QStringList>

#include "ado/Connection.h"
#include "common/Rights.h"

namespace business {

// The type of the items that bring wages onto new standards.
inline constexpr int standardsBusiness = 5;

// Settings of a wage business item: its row of GZ_BusinessItem.
struct BusinessSettings {
    int BusinessId = 0;
    QString BusinessItemName, UnitType, PersonType;
    int AccountId = 0;
    QString UserNameList;
    QString LimitExpr;  // SELECT of B0110+A0100 of the persons that it is for; empty = the whole category
    QString SF_List;    // standard tables and formulas: "S12,F7,"
    QStringList sets;   // SetidList
    QStringList HMCList, DJb_List, TJBList,
        CardpadList;        // numbers of rosters, approval forms, statistics tables and cards
    QString InitLoad;       // "ROWPAD": the persons of a list, "CARDPAD": one person at a time
    bool datamode = true;   // False: rows are prepared at each calculation, and only computed rows are saved
    bool overstate = true;  // True: rows are saved for approval. False: they are approved and filed here
    bool Editstatus = true;

    // Throws when there is no such item.
    static BusinessSettings read(ado::Connection& cn, int businessId, const QString& item,
                                 const QString& unitType, const QString& category);
    bool allows(const QString& user) const { return common::listHas(UserNameList, user); }
    bool isSingle() const { return InitLoad == "CARDPAD"; }
    // The mode in which the item opens the next time.
    QString GetBusinessInitLoad(ado::Connection& cn) const;
    void storeInitLoad(ado::Connection& cn, const QString& mode) const;
    QString GetBusinessAccount() const;  // "GZ010100": business 1, account 100
    common::SetTable table(const QString& set) const { return {set, PersonType}; }
    common::SetTable mainTable() const { return table("A001"); }
};

// May this user carry out some wage business of a category? Then he may also report and take back wages
// there.
bool doesWages(ado::Connection& cn, const QString& user, const QString& category);

// Who may enter a business: condition on the main set, qualified with its name. Empty: everybody.
QString entryCondition(const BusinessSettings& settings, const common::Rights& rights);

// Sets of all business items of a category.
QStringList SelectSet(ado::Connection& cn, const QString& category);

// Years that the yearly check counts into current records. No wage is computed with them.
inline bool isCounted(const QString& field) {
    return QStringList{"C0703", "C0717", "C1302", "C2109", "C3009", "G1301"}.contains(field,
                                                                                      Qt::CaseInsensitive);
}

// For whom the item is, in words: what its first formula says about itself. May be empty.
QString rule(ado::Connection& cn, const BusinessSettings& settings);

// What the item is set to: categories, users, standard tables and formulas.
QString LoadBusinessSettings(ado::Connection& cn, const BusinessSettings& settings);

}  // namespace business
