#pragma once

#include <vector>

#include "common/Names.h"
#include "staff/Edition.h"
#include "start/Session.h"

namespace staff {

// An officer at work on the persons of a category, or on the units of one.
class Session : public start::Session {
  public:
    explicit Session(Edition edition = Edition::staffbook()) : edition_(std::move(edition)) {}
    const Edition& edition() const { return edition_; }

    struct Category {
        QString id, name;
        QString unitClass;  // code class of B0110
    };
    struct Set {
        QString id, name;
        bool isMain() const { return id.mid(1) == "001"; }
    };

    bool isForUnits() const { return isForUnits_; }  // the program manages units and posts, not persons
    const std::vector<Category>& categories() const { return categories_; }
    QString CurrentTypeId;
    const Category& category() const;
    common::SetTable mainSet() const { return {isForUnits_ ? "B001" : "A001", CurrentTypeId}; }
    void choose(const QString& category);  // remembered for the next start

    // Sets of the category that the user may see, in their order. The main set comes first.
    std::vector<Set> sets();
    // Fields that an office leaves out of its lists: "A0101,A0107".
    QString hiddenFields();

    // "FUNC_WORK_EDIT" or "FUNC_UNITCARD_EDIT" for "_EDIT".
    QString function(const QString& suffix) const {
        return (isForUnits_ ? "FUNC_UNITCARD" : edition_.rights) + suffix;
    }
    bool allows(const QString& suffix) { return SysCommon.allows(function(suffix)); }
    // Section of the settings file for this kind of records.
    QString section() const { return isForUnits_ ? "Unitcard" : edition_.section; }

    QString StartCommand;  // "1" to "6": a query or statistics that the starting program asks for
    QString UserUnitCode;  // the unit that the user works for; empty: all
    int ManagerLevel = 0;

    // Has anybody set up units, and is there a main set for the category?
    bool HasOrganisationUnits();
    bool IsMainSetBuilt();

  protected:
    int enter(const start::Work& work) override;

  private:
    void readEnvironment();
    void readCategories();

    Edition edition_;
    bool isForUnits_ = false;
    std::vector<Category> categories_;
};

}  // namespace staff
