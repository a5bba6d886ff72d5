#pragma once

#include "papers/FormDesk.h"
#include "staff/ChildWindow.h"

namespace staff {

// Registration forms of persons and units, or advanced rosters. After a query a registration form is chosen
// from a list of those found.
class frmRegistry : public ChildWindow {
    Q_OBJECT
  public:
    enum ReportType { Registration = 1, Roster = 2 };
    // Begins with those whom the window before it shows.
    frmRegistry(MainForm& main, ReportType type, const queries::QueryResult& shown = {});

    // Forms of the category that are meant for the user or one of the user's groups.
    static std::vector<papers::Paper> papers(Session& session, ReportType type);

    QString treelocal() const override { return desk_->treelocal(); }
    QString cxstring() const override { return persons_; }
    bool mayLeave() override { return desk_->mayLeave(); }
    void ShowQuery() override;
    void RefreshView(Refresh what = All) override;
    void showCategory() override;
    bool mayFollow(const ViewOptions& options) override { return isAsBefore(options) || mayLeave(); }
    void follow(const ViewOptions& options) override;
    common::PersonKey current() const override { return desk_->current(); }

  private:
    void showPersons();
    bool isAsBefore(const ViewOptions& options) const;

    ReportType type_;
    papers::FormDesk* desk_;
    queries::QueryResult shown_;  // for whom the desk works
    QString persons_;
    ViewOptions options_;
};

}  // namespace staff
