/*
 * Adds a menu with one wage reform command for each entry of reforms, and keeps these commands
 * enabled to match the state of the main window. Each command passes its category to reformWages
 * with the staffbook options.
 */
#include "staff/ReformMenu.h"

#include "staff/MainForm.h"
#include "staff/WageReform.h"

namespace staff {

namespace {

constexpr auto right = "FUNC_PAYREFORM";

struct Entry {
    const char *key, *caption, *category;
};
constexpr Entry reforms[]{{"mnuJG", "机关公务员工资套改", "A001"},
                          {"mnuSY", "事业单位工作人员套改", "A002"},
                          {"mnuJGGR", "机关工人工资套改", "A021"}};

}  // namespace

ReformMenu::ReformMenu(MainForm& main) : QObject(&main), main_(main) {
    // For units nothing is added or connected, so update never looks up commands that don't exist.
    if (main.session().isForUnits()) return;
    for (const Entry& each : reforms)
        main.commands().add(
            {each.key, each.caption,
             [this, category = QString(each.category)] { reformWages(main_, category, reform::staffbook); },
             "", "", "", right});
    Menus& menus = main.menus();
    menus.add({"mnuCs", "工资套改(&G)", {}, "", "", "", right});
    menus.place("menuBar", {{1.75, "mnuCs"}});
    menus.place("mnuCs", {{1.1, "mnuJG"}, {1.2, "mnuSY"}, {1.3, "mnuJGGR"}});
    connect(&main, &MainForm::stateChanged, this, &ReformMenu::update);
}

void ReformMenu::update() {
    const auto& mine = main_.session().categories();
    // A command needs an open child window and its category among those of the session.
    for (const Entry& each : reforms)
        main_.commands().enable(
            each.key,
            main_.active() && std::ranges::find(mine, each.category, &common::Category::id) != mine.end());
}

}  // namespace staff
