#include "paydesk/Start.h"

#include <QApplication>

#include "paydesk/Business.h"
#include "paydesk/Session.h"
#include "paydesk/frmLogin.h"
#include "paydesk/frmmain.h"
#include "platform/desktop/Messages.h"

namespace paydesk {

namespace {

// The life of a main window. The next session is empty when the user wants to log in anew.
struct Outcome {
    bool goesOn;
    std::unique_ptr<Session> next;
};

Outcome work(Session& session) {
    frmmain window(session);
    window.onBusiness(ShowBusiness);
    if (!desktop::attempt(
            &window, {}, [&] { window.load(); }, desktop::Icon::Critical))
        return {true, nullptr};
    window.show();
    QApplication::exec();
    return {window.goesOn(), window.takeNext()};
}

}  // namespace

int run() {
    std::unique_ptr<Session> session;
    for (;;) {
        if (!session) {
            session = std::make_unique<Session>();
            if (frmLogin(*session).exec() != QDialog::Accepted) return 0;
        }
        Outcome outcome = work(*session);
        if (!outcome.goesOn) return 0;
        session = std::move(outcome.next);
    }
}

}  // namespace paydesk
