/*
 * Opens a session with the program's login, loads and shows the organisation window, and turns the
 * outcome into the exit code.
 */
#include "dept/frmOrgan.h"
#include "platform/desktop/Messages.h"
#include "start/Program.h"

namespace {

int run(start::Program& program) {
    dept::Session session;
    try {
        const int message = session.open(program.login(1));
        // Any message number but 0 means failure; the comma shows the message first and then
        // yields 1.
        if (message != 0) return session.SysCommon.ShowMessage(message), 1;
    } catch (const ado::Error& error) {
        desktop::MsgBox(nullptr, error.text(), "机构/岗位设置", desktop::Icon::Critical);
        return 1;
    }
    dept::frmOrgan window(session);
    window.load();
    window.show();
    return program.exec();
}

}  // namespace

// dept 2 SERVER DATABASE USER
int main(int argc, char** argv) {
    start::Program program(argc, argv, "dept");
    return program.isFirst() ? run(program) : 0;
}
