// Ten programs that start at once in an office of 20,000, against one alone. On eight cores they take at most
// three times as long.
#include <QApplication>
#include <deque>

#include "staff/MainForm.h"
#include "testing/Bench.h"
#include "testing/Installation.h"
#include "testing/Program.h"
#include "testing/UserFolder.h"

namespace {

void open(const testing::Installation& office) {
    int count = 1;
    // QApplication keeps references to the count and the arguments, so both are locals that live
    // as long as it does. The list ends with a null pointer, as argv does.
    char name[] = "Staffbook", *arguments[] = {name, nullptr};
    QApplication application(count, arguments);
    staff::Session session;
    start::Work work;
    work.login = {office.server(), "Wage", "SA", office.password()};
    if (session.open(start::suiteProgram("Staffbook"), work) != 0) throw std::runtime_error("no session");
    staff::MainForm window(session);
    window.load();
    window.show();
    window.grab();
    // Leaves without running destructors, so closing the window and the session isn't part of the
    // measured start.
    _exit(0);
}

double secondsOf(int programs, const testing::Installation& office) {
    return testing::seconds(
        [&] {
            // The first loop starts the programs and the second waits for them; waiting in the
            // first would run them one after another. A deque doesn't move its elements when it
            // grows at the end.
            std::deque<testing::Program> all;
            for (int i = 0; i < programs; ++i) all.emplace_back([&] { open(office); });
            for (testing::Program& each : all)
                if (each.ended() != 0) std::exit(1);
        },
        3);
}

}  // namespace

int main() {
    const testing::UserFolder home;
    const testing::Installation office(20'000);
    // One program is measured first, on the same database, as the measure for the ten.
    const double one = secondsOf(1, office);
    testing::report("ten programs start at once", secondsOf(10, office), one);
}
