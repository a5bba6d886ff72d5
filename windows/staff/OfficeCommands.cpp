#include "staff/OfficeCommands.h"

#include <QApplication>
#include <QTimer>

#include "cards/PersonInfoViewer.h"
#include "sheetroll/clsSheetroll.h"
#include "staff/MainForm.h"
#include "staff/frmRegistry.h"

namespace staff {

namespace {

constexpr int afterStart = 3000, managerWithoutReminder = 2;

}  // namespace

OfficeCommands::OfficeCommands(MainForm& main) : QObject(&main), main_(main) {
    start::Commands& commands = main.commands();
    commands.add({"mnuPandUInfor", "详细信息(&M)", [this] { showDetails(); }, "person", "F9"});
    if (!main.session().isForUnits())
        commands.add({"mnuBusinessRoster", "业务花名册", [this] { showWageRosters(); }});
    const auto registry = [this](frmRegistry::ReportType type) {
        return [this, type] {
            const ChildWindow* child = main_.active();
            main_.showChild(*new frmRegistry(main_, type, child ? child->result : queries::QueryResult()));
        };
    };
    commands.add({"mnuRegister", "登记表(&T)", registry(frmRegistry::Registration), "", "", "",
                  main.session().function("_REPO_DJb")});
    commands.add({"mnuInformationList", "高级花名册(&I)", registry(frmRegistry::Roster), "", "", "",
                  main.session().function("_REPO_xxb")});
    commands.add(
        {"rpt", "统计报表", [this] { main_.launcher().start("VqxStatis", main_.work(), &main_); }, "count"});
    commands["rpt"]->setVisible(main.launcher().isThere("VqxStatis"));
    connect(&main, &MainForm::stateChanged, this, &OfficeCommands::update);
    connect(&main, &MainForm::loaded, this,
            [this] { QTimer::singleShot(afterStart, this, &OfficeCommands::remindOfRetirements); });
}

void OfficeCommands::showDetails() {
    Session& session = main_.session();
    const common::PersonKey key = main_.active()->current();
    cards::PersonInfoViewer viewer(&main_);
    viewer.ShowDetails(session.viewer(), key);
}

void OfficeCommands::showWageRosters() {
    Session& session = main_.session();
    sheetroll::clsSheetroll rosters;
    rosters.AppPath = session.AppDir;
    rosters.setViewer(session.viewer());
    rosters.Condition = main_.active()->shown();
    rosters.doShowSheetrol(&main_);
}

void OfficeCommands::remindOfRetirements() {
    // It doesn't push in front of a question that is being answered.
    if (QApplication::activeModalWidget() || QApplication::activePopupWidget())
        return QTimer::singleShot(afterStart, this, &OfficeCommands::remindOfRetirements);
    Session& session = main_.session();
    if (session.ManagerLevel == managerWithoutReminder || !session.SysCommon.allows("FUNC_LTAlert")) return;
    reminder_ = std::make_unique<retirewatch::Retirewatch>(&main_);
    reminder_->setViewer(session.viewer());
    if (!session.UserUnitCode.isEmpty())
        reminder_->UnitCondition =
            "(B0110 LIKE " + common::quoted(common::escapedLike(session.UserUnitCode) + "%") + ")";
    reminder_->ShowReminder();
}

void OfficeCommands::update() {
    const ChildWindow* child = main_.active();
    main_.commands().enable("mnuPandUInfor", child && !child->current().unit.isEmpty());
    main_.commands().enable("mnuBusinessRoster", child);
}

}  // namespace staff
