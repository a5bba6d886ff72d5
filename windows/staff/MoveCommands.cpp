/*
 * Offers the change of a person's place or category in the main window's menus. Both commands open
 * the same modal transfer window, which differs by the use passed to it, and the window they came
 * from reads its list again afterwards. The main window's stateChanged decides when they are
 * possible.
 */
#include "staff/MoveCommands.h"

#include "staff/MainForm.h"

namespace staff {

MoveCommands::MoveCommands(MainForm& main) : QObject(&main), main_(main) {
    start::Commands& commands = main.commands();
    const Session& session = main.session();
    // Leaving here also skips the connection, so update doesn't run without its commands.
    if (session.isForUnits()) return;
    commands.add({"mnudz", "人员机构变动(&V)", [this] { move(transfer::Use::Places); }, "transfer", "", "",
                  session.function("_RYBD_ryDZ")});
    commands.add({"mnuLT", "人员类别变动(&T)", [this] { move(transfer::Use::Category); }, "", "", "",
                  session.function("_RYBD_rylt")});
    Menus& menus = main.menus();
    menus.add({"mnuPeoMove", "人员变动(&M)", {}, "", "", "", session.function("_RYBD")});
    menus.add({"mnupopbd", "人员变动", {}, "", "", "", session.function("_RYBD")});
    menus.place("mnuInformation", {{3.3, "mnuPeoMove"}});
    menus.place("rowpadPopup", {{7.3, "mnupopbd"}});
    menus.place("mnuPeoMove", {{1.1, "mnuLT"}, {1.2, "mnudz"}});
    // Both menus hold the same two commands, here with other captions, so enabling a key serves
    // both.
    menus.place("mnupopbd", {{1.1, "mnuLT=人员类别变动"}, {1.2, "mnudz=人员部门变动"}});
    connect(&main, &MainForm::stateChanged, this, &MoveCommands::update);
}

// It begins with the current person.
void MoveCommands::move(transfer::Use use) {
    Session& session = main_.session();
    ChildWindow* child = main_.active();
    // Relies on update, which offers the commands only while a window is active.
    const common::PersonKey person = child->current();
    transfer::frmTransfer window(
        session.viewer(),
        {.UseType = use,
         .CurUnit = {},
         .persons = person.isEmpty() ? QVector<common::PersonKey>{} : QVector{person},
         .offersFiling = session.edition().offersFiling},
        &main_);
    window.load();
    window.exec();
    child->RefreshView(ChildWindow::List);  // some may have gone before the user gave up
}

void MoveCommands::update() {
    for (const char* key : {"mnudz", "mnuLT"}) main_.commands().enable(key, main_.active());
}

}  // namespace staff
