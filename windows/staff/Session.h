#pragma once

#include <vector>

#include "common/Categories.h"
#include "staff/Edition.h"
#include "start/Session.h"

namespace staff {

// An officer at work on the persons of a category, or on the units of one.
class Session : public start::Session {
  public:
    explicit Session(Edition edition = Edition::staffbook()) : edition_(std::move(edition)) {}
    const Edition& edition() const { return edition_; }

    bool isForUnits() const { return isForUnits_; }  // the program manages units and posts, not persons
    const std::vector<common::Category>& categories() const { return categories_; }
    QString CurrentTypeId;
    const common::Category& category() const;
    using start::Session::viewer;
    common::Viewer viewer();
    common::SetTable mainSet() const { return common::SetTable::mainOf(CurrentTypeId); }
    void choose(const QString& category);  // remembered for the next start

    // Posts are shown where they are managed, and among persons if the user wants them.
    bool showsPosts(bool isWanted) const { return isForUnits_ ? category().isOfPosts : isWanted; }

    std::vector<common::NamedSet> sets() { return common::shownSets(viewer()); }
    // Fields that an office leaves out of its lists: "A0101,A0107".
    QString hiddenFields();

    // "FUNC_WORK_EDIT" or "FUNC_UNITCARD_EDIT" for "_EDIT".
    QString function(const QString& suffix) const {
        return (isForUnits_ ? "FUNC_UNITCARD" : edition_.rights) + suffix;
    }
    bool allows(const QString& suffix) { return SysCommon.allows(function(suffix)); }
    // Section of the settings file for this kind of records.
    QString section() const { return isForUnits_ ? "Unitcard" : edition_.section; }
    // What each user has for himself at a shared desk.
    QString ownSection() const { return section() + " " + CurrentUser; }

    QString StartCommand;  // "1" to "6": a query or statistics that the starting program asks for
    QString UserUnitCode;  // the unit that the user works for; empty: all
    int ManagerLevel = 0;

    bool HasOrganisationUnits();
    void refresh() override;

  protected:
    int enter(const start::Work& work) override;

  private:
    void readEnvironment();
    std::vector<common::Category> offered();

    Edition edition_;
    bool isForUnits_ = false;
    std::vector<common::Category> categories_;
};

}  // namespace staff
