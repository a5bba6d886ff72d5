/*
 * Adds the commands that open details, registration forms and rosters, and that start the
 * statistics program. They take their persons from the active window and settings from the
 * session, so a handler reads both anew when it runs. The constructor declares and places the
 * commands; afterwards stateChanged leads to update, which keeps those that need an active window
 * disabled without one.
 */
#include "staff/OfficeCommands.h"

#include "cards/PersonInfoViewer.h"
#include "sheetroll/clsSheetroll.h"
#include "staff/MainForm.h"
#include "staff/frmListInput.h"
#include "staff/frmRegistry.h"

namespace staff {

OfficeCommands::OfficeCommands(MainForm& main) : QObject(&main), main_(main) {
    start::Commands& commands = main.commands();
    commands.add({"mnuPandUInfor", "详细信息(&M)", [this] { showDetails(); }, "person", "F9"});
    if (!main.session().isForUnits())
        commands.add({"mnuBusinessRoster", "业务花名册", [this] { showWageRosters(); }});
    // Makes the handler for one type of form. The inner lambda copies type, because the outer call
    // is long over when the user chooses the command. Without an active window the form starts
    // from an empty result.
    const auto registry = [this](frmRegistry::ReportType type) {
        return [this, type] {
            const ChildWindow* child = main_.active();
            auto* window = new frmRegistry(main_, type, child ? child->found() : queries::QueryResult());
            main_.showChild(*window);
            window->showCategory();  // the active window stays so when a progress closes
        };
    };
    commands.add({"mnuRegister", "登记表(&T)", registry(frmRegistry::Registration), "", "", "",
                  main.session().function("_REPO_DJb")});
    commands.add({"mnuInformationList", "高级花名册(&I)", registry(frmRegistry::Roster), "", "", "",
                  main.session().function("_REPO_xxb")});
    commands.add(
        {"rpt", "统计报表", [this] { main_.launcher().start("VqxStatis", main_.work(), &main_); }, "count"});
    // Asked once, when the main window is built; a program added later shows up at the next start.
    commands["rpt"]->setVisible(main.launcher().isThere("VqxStatis"));
    placeCommands();
    connect(&main, &MainForm::stateChanged, this, &OfficeCommands::update);
}

void OfficeCommands::placeCommands() {
    Menus& menus = main_.menus();
    const QString right = main_.session().function("_REPO");
    menus.add({"mnuWindows", "表格(&B)", {}, "", "", "", right});
    menus.add({"hmc", "表  格", {}, "roster", "", "", right});
    // The menu bar and the tool bar get the same entries, with a line between 1.2 and 2.1.
    // mnuRoster comes from QueryCommands.
    for (const char* menu : {"mnuWindows", "hmc"})
        menus.place(menu, {{1.1, "mnuRoster"},
                           {1.2, "mnuInformationList"},
                           {2.1, "mnuRegister"},
                           {2.2, "mnuBusinessRoster"}});
    menus.place("menuBar", {{1.7, "mnuWindows"}});
    menus.place("mnuView", {{1.3, "mnuPandUInfor"}});
    menus.place("rowpadPopup", {{3.3, "mnuPandUInfor"}});
    menus.place("tbToolbar", {{1.3, "hmc"}, {1.4, "mnuPandUInfor=信 息"}, {1.6, "rpt"}});
}

void OfficeCommands::showDetails() {
    Session& session = main_.session();
    // Needs an active window, which update ensures for this command.
    const common::PersonKey key = main_.active()->current();
    cards::PersonInfoViewer viewer(&main_);
    viewer.Instead = main_.list().mainList().Instead;
    viewer.ShowDetails(session.viewer(), key);
}

void OfficeCommands::showWageRosters() {
    Session& session = main_.session();
    sheetroll::clsSheetroll rosters;
    rosters.AppPath = session.AppDir;
    rosters.setViewer(session.viewer());
    rosters.Condition = main_.active()->shown();
    rosters.IsApprove = rosters.isBusiness = main_.list().showsBusinesses();
    rosters.doShowSheetrol(&main_);
}

void OfficeCommands::update() {
    Session& session = main_.session();
    // The forms are looked up only when the category has changed, since stateChanged also comes
    // for mere moves between records. exchange returns the former category while storing the new
    // one.
    if (std::exchange(category_, session.CurrentTypeId) != session.CurrentTypeId)
        for (const auto& [command, type] : {std::pair("mnuRegister", frmRegistry::Registration),
                                            {"mnuInformationList", frmRegistry::Roster}})
            main_.commands().enable(command, !frmRegistry::papers(session, type).empty());
    const ChildWindow* child = main_.active();
    // A unit is enough here: the key needs no person.
    main_.commands().enable("mnuPandUInfor", child && !child->current().unit.isEmpty());
    main_.commands().enable("mnuBusinessRoster", child);
}

}  // namespace staff
