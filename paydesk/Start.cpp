#include "paydesk/Start.h"

#include "components/Program.h"
#include "paydesk/Business.h"
#include "paydesk/frmLogin.h"
#include "paydesk/frmmain.h"

namespace paydesk {

int run(components::Program& program) {
    std::unique_ptr<Session> session;
    for (;;) {
        if (!session) {
            session = std::make_unique<Session>();
            if (frmLogin(*session).exec() != QDialog::Accepted) return 0;
        }
        std::unique_ptr<Session> next;
        {
            frmmain window(*session);
            window.onBusiness(ShowBusiness);
            window.load();
            window.show();
            const int result = program.exec();
            if (!window.goesOn()) return result;
            next = window.takeNext();
        }
        session = std::move(next);
    }
}

}  // namespace paydesk
