#pragma once

#include "newcomers/Intake.h"
#include "start/Session.h"

namespace intake {

// The business that another program asked for, or the one that follows from the kind of staff; and the person
// who is taken in.
class Session : public start::Session {
  public:
    using start::Session::open;
    int open(const ado::Login& login) { return open(start::suiteProgram("Intake"), {login}); }

    ado::Connection MainCn;  // the calculation database: the person's copies
    QString PersonType;      // what the caller asked for; empty: any

    // Takes the category of this kind, unless it's taken already, and begins with nobody.
    void begin(const newcomers::Kind& kind);
    bool hasBegun() const { return intake_ != nullptr; }
    newcomers::Intake& person() const { return *intake_; }

    // The user sees and changes everything of this one person, and puts him where he may put persons.
    common::Viewer personViewer();
    QString unit();  // that the user works on; a new person begins there
    // Of the settings: "DISPLAY_ITEMS_" or "ENTER_ITEMS_" of this kind and perhaps a set.
    QString items(const QString& what, const QString& set = {}) const;

  private:
    int enter(const start::Work& work) override;
    void lock(const QString& table);
    business::BusinessSettings businessOf(const QString& category);

    QString business_, lock_;  // "9,12、工作调动人员工资确定"; the work table that tells others of it
    std::unique_ptr<newcomers::Intake> intake_;
};

}  // namespace intake
