/*
 * Registers an extra family of commands and checks that its entries land between the existing ones
 * in menus and on the toolbar, in the order of their place numbers.
 */
#include <QMenu>

#include "staff/tests/StaffWindow.h"

using namespace staff;

namespace {

// Separators become "|", so one comparison covers order and grouping. Hidden entries are listed
// too.
QStringList entriesOf(const QWidget& where) {
    QStringList out;
    for (const QAction* each : where.actions()) out << (each->isSeparator() ? "|" : each->text());
    return out;
}

// A family that brings its commands to places between those of others.
class Greetings : public QObject {
  public:
    explicit Greetings(MainForm& main) : QObject(&main) {
        main.commands().add({"hello", "问候", [&main] { main.setWindowTitle("您好"); }});
        main.menus().add({"greet", "礼貌"});
        main.menus().add({"empty", "空的"});
        // Places sort by number, whatever the order given: 1.1 comes before 2.1, and the step from
        // 1 to 2 puts a separator between them. Text after "=" replaces the command's own, and an
        // unknown command leaves no entry.
        main.menus().place("greet", {{2.1, "hello"}, {1.1, "mnuExit=再见"}, {3.1, "nobody's"}});
        main.menus().place("mnuHelp", {{1.15, "greet"}, {1.3, "empty"}});
        main.menus().place("tbToolbar", {{1.55, "hello"}});
    }
};

class StaffMenus : public StaffWindow {
  protected:
    StaffMenus() : StaffWindow({.families = {family<Greetings>}}) {}
};

}  // namespace

TEST_F(StaffMenus, AFamilyBringsItsPlaces) {
    open();
    EXPECT_EQ(entriesOf(*action("greet")->menu()), QStringList({"再见", "|", "问候"}));
    EXPECT_EQ(entriesOf(*action("mnuHelp")->menu()),
              QStringList({"内容(&C)", "礼貌", "关于(&A)...", "空的"}));
    EXPECT_FALSE(action("empty")->isVisible());
    EXPECT_EQ(entriesOf(control<QWidget>("tbToolbar")), QStringList({"输出", "问候", "退 出"}));
    action("hello")->trigger();
    EXPECT_FALSE(action("mnuTools"));
}
