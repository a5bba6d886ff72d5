/*
 * Opens the session, either with what the command line gave or with what is typed into the login
 * dialog, and then runs the wizard until the event loop ends.
 */
#include "intake/Start.h"

#include "desktop/Messages.h"
#include "intake/Wizard.h"
#include "start/Program.h"
#include "start/frmLogin.h"

namespace intake {

namespace {

bool logIn(Session& session, const start::Program& program) {
    const start::Work& work = program.work();
    // One empty value among these four is enough for the dialog; its answer alone then decides.
    if (work.personType.isEmpty() || work.login.server.isEmpty() || work.login.database.isEmpty() ||
        work.login.user.isEmpty()) {
        start::frmLogin login(session.SysCommon,
                              [&](const ado::Login& typed) { return session.open(typed); });
        return login.exec() == QDialog::Accepted;
    }
    const int message = session.open(program.row(), work);
    if (message) session.SysCommon.ShowMessage(message);
    return message == 0;
}

}  // namespace

int run(start::Program& program) {
    Session session;
    // Turns true only when logIn returns true. Otherwise run ends with 1 before a window is built.
    bool isOpen = false;
    desktop::attempt(
        nullptr, program.row().caption, [&] { isOpen = logIn(session, program); }, desktop::Icon::Critical);
    if (!isOpen) return 1;
    Wizard wizard(session);
    wizard.load();
    wizard.show();
    return start::Program::exec();
}

}  // namespace intake
