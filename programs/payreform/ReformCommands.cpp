/*
 * Adds the wage reform to the main window: its commands, their places in the menus and when they
 * can be used. The commands act on the category that the session holds at the moment of the click,
 * and stateChanged leads to update(), which enables them to match.
 */
#include "payreform/ReformCommands.h"

#include "distribution/dlgSetup.h"
#include "staff/WageReform.h"

namespace payreform {

namespace {

constexpr auto right = "FUNC_PAYREFORM";
const QStringList atWork{"A001", "A002", "A021"};
constexpr auto retired = "A003";

}  // namespace

ReformCommands::ReformCommands(staff::MainForm& main) : QObject(&main), main_(main) {
    // Without commands there is no connection either, so update() never runs for names that
    // weren't added.
    if (main.session().isForUnits()) return;
    start::Commands& commands = main.commands();
    commands.add(
        {"payreform", "套改", [this] { reform(); }, "reform", "Ctrl+J", "对当前显示的人员进行工资套改", right});
    // Does the same as payreform but is enabled by another rule, and has no shortcut, since Qt
    // runs neither of two actions that share one.
    commands.add({"tg", "套改", [this] { reform(); }, "reform", "", "对当前显示的人员进行工资套改", right});
    commands.add({"mnuSetup", "套改结果子集填充设置", [this] { setUp(); }, "settings", "", "", right});
    main.menus().place("tbToolbar", {{1.55, "payreform"}});
    main.menus().place("mnuInformation", {{1.1, "payreform"}, {1.2, "mnuSetup"}});
    connect(&main, &staff::MainForm::stateChanged, this, &ReformCommands::update);
}

void ReformCommands::reform() {
    staff::reformWages(main_, main_.session().CurrentTypeId, reform::payreform);
}

void ReformCommands::setUp() {
    distribution::dlgSetup setup(main_.session().StandardCn, main_.session().CurrentTypeId, &main_);
    setup.CalYear = 2006;
    setup.load();
    setup.exec();
}

void ReformCommands::update() {
    const QString& category = main_.session().CurrentTypeId;
    const bool isAtWork = atWork.contains(category);
    main_.commands().enable("payreform", main_.active() && (isAtWork || category == retired));
    main_.commands().enable("tg", isAtWork);  // in the window of templates
    main_.commands().enable("mnuSetup", isAtWork);
}

}  // namespace payreform
