#pragma once

#include <optional>
#include <vector>

#include "common/Names.h"
#include "start/SysCommon.h"

namespace start {

// A wage business item, as lists and menus offer it.
struct BusinessItem {
    int BusinessId = 0;
    QString BusinessName;
    int AccountId = 0;
    QString BusinessItemName;
    QString PersonType;     // the category that it is for
    bool isInMenus = true;  // lists of persons offer it too
    bool isOpen() const { return BusinessId != 0; }
    bool operator==(const BusinessItem&) const = default;
};

// Those of a category that the user may carry out, by their numbers. An empty unit category: of any.
std::vector<BusinessItem> wageBusinesses(ado::Connection& cn, SysCommon& services, const QString& personType,
                                         const QString& unitType = {});

// A business with its persons on the way from one program to another:
// "id$name$account$item$unit$person$category". Several persons travel in a work table, whose name stands in
// place of the unit, and "expA0100" in place of the person.
struct BusinessRequest {
    BusinessItem item;
    QString unit, person;

    // The work table lives as long as the connection.
    static BusinessRequest of(ado::Connection& cn, const BusinessItem& item,
                              const QVector<common::PersonKey>& persons);
    QString text() const;
    static std::optional<BusinessRequest> read(const QString& text);
    // Takes the work table away. Empty: the program that made it has ended.
    QVector<common::PersonKey> takePersons(ado::Connection& cn) const;
};

}  // namespace start
