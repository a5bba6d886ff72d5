/*
 * Shows the persons of the open business as rosters or as a summary. Each entry point first brings
 * the business up to date through persons(), then hands the resulting key query and the viewer to
 * the window that draws the list. CurrentBusiness must exist by then.
 */
#include "signoff/Rosters.h"

#include "reports/SummaryTable.h"
#include "sheetroll/ApprovalRoster.h"
#include "sheetroll/clsSheetroll.h"

namespace signoff {

namespace {

using sheetroll::ApprovalRoster;

const QHash<QString, int> rosterKinds{{"A001", ApprovalRoster::CivilServants},
                                      {"A002", ApprovalRoster::Institution},
                                      {"A021", ApprovalRoster::Workers}};

// Their unit may have got another code since the list was read.
QString persons(Session& session) {
    // The query is built after follow(), never before, or it could name persons by a unit they
    // have left.
    session.CurrentBusiness->follow();
    return session.PersonKeySql();
}

template <class Roster>
Roster rosterOf(Session& session) {
    Roster roster;
    roster.AppPath = session.AppDir;
    roster.setViewer(session.viewer());
    roster.Condition = persons(session);
    roster.isBusiness = true;
    return roster;
}

}  // namespace

bool hasRoster(const QString& category) {
    return rosterKinds.contains(category);
}

void showRoster(Session& session, QWidget* window) {
    // A category without an entry would silently give kind 0 here, so hasRoster() has to be asked
    // first.
    rosterOf<ApprovalRoster>(session).ShowRoster(rosterKinds[session.PersonType], window);
}

void showSummary(Session& session, QWidget* window) {
    reports::SummaryTable table;
    table.setViewer(session.viewer());
    table.setPersonSql(persons(session));
    table.setBusinessData(true);
    table.SetBusiness(session.BusinessItemName());
    table.ShowSummary(window);
}

void showBusinessRosters(Session& session, QWidget* window) {
    rosterOf<sheetroll::clsSheetroll>(session).doShowSheetrol(window);
}

}  // namespace signoff
