#include "paydesk/Start.h"

#include <QScopeGuard>
#include <QTimer>

#include "desktop/Messages.h"
#include "paydesk/Business.h"
#include "paydesk/Session.h"
#include "paydesk/frmLogin.h"
#include "paydesk/frmmain.h"
#include "start/Program.h"

namespace paydesk {

namespace {

// The life of a main window. The next session is empty when the user wants to log in anew.
struct Outcome {
    bool goesOn;
    std::unique_ptr<Session> next;
};

Outcome work(start::Program& program, Session& session, const start::Work& asked) {
    frmmain window(session);
    window.onBusiness(ShowBusiness);
    if (!desktop::attempt(
            &window, {}, [&] { window.load(); }, desktop::Icon::Critical))
        return {true, nullptr};
    window.show();
    program.onRequest([&](const start::Work& request) { window.takeUp(request); });
    const auto ended = qScopeGuard([&] { program.onRequest({}); });
    QTimer::singleShot(0, &window, [&] { window.takeUp(asked); });
    QApplication::exec();
    return {window.goesOn(), window.takeNext()};
}

}  // namespace

int run(start::Program& program) {
    start::Work asked = program.work();  // why another program started this one
    std::unique_ptr<Session> session;
    for (;;) {
        if (!session) {
            session = std::make_unique<Session>();
            if (frmLogin(*session).exec() != QDialog::Accepted) return 0;
        }
        Outcome outcome = work(program, *session, std::exchange(asked, {}));
        if (!outcome.goesOn) return 0;
        session = std::move(outcome.next);
    }
}

}  // namespace paydesk
