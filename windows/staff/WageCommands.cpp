/*
 * Links the staff program with wage businesses in two ways: it starts them in another program for
 * the chosen persons, and it shows the rows of open ones in the list. The menus are filled again
 * when the category changes. While query_ holds a query, the list borrows it, commands for
 * ordinary records are hidden and a command to go back is shown; show enters this mode, leave ends
 * it, and showMode sets the commands from query_.
 */
#include "staff/WageCommands.h"

#include "staff/MainForm.h"
#include "staff/frmListInput.h"
#include "start/dlgProgress.h"

namespace staff {

using business::WaitingBusiness;

namespace {

// Menus and commands for records that can be changed or queried, and what leads to another business.
const QStringList ofTheList{"mnuInformation", "mnuInputMode",    "mnuEdit",          "mnuTools",
                            "mnuAllRecord",   "mnuQueryResults", "classtype",        "YnEdit",
                            "query",          "count",           "mnubusinessquery", "mnuAddRec",
                            "mnuInsertRec",   "mnuDeleteRec",    "business",         "mnuCs"};

struct Kind {
    WaitingBusiness::Kind kind;
    const char *key, *caption;
};
// Each kind has a submenu under its key; loadWaiting finds the menu by kind, so a kind that
// waitingBusinesses returns needs a row here.
constexpr Kind kinds[]{{WaitingBusiness::Rejected, "mnupass", "审批未通过"},
                       {WaitingBusiness::Reported, "mnutake", "已上报人员"},
                       {WaitingBusiness::Unreported, "mnuuntake", "未上报人员"}};

}  // namespace

WageCommands::WageCommands(MainForm& main) : QObject(&main), main_(main) {
    start::Commands& commands = main.commands();
    commands.add({"menu_Business", "日常业务(&B)", {}, "wage"})->setMenu(new QMenu(&main));
    if (!main.session().isForUnits())
        commands.add({"business", "业务", [this] { openWages(); }, "wage", "", "打开工资管理"});
    commands.add({"mnulookall", "综合查询", [this] { show({}); }});
    for (const Kind& each : kinds) commands.add({each.key, each.caption})->setMenu(new QMenu(&main));
    commands.add({"back", "返 回", [this] { leave(); }, "", "", "回到列表管理"})->setVisible(false);
    Menus& menus = main.menus();
    menus.add({"mnubusinessquery", "业务查询(&Y)"});
    menus.place("menuBar", {{1.2, "mnubusinessquery"}});
    menus.place("mnubusinessquery",
                {{1.1, "mnulookall"}, {2.1, "mnupass"}, {2.2, "mnutake"}, {2.3, "mnuuntake"}});
    menus.place("rowpadPopup", {{1.1, "menu_Business"}});
    menus.place("Toolbar2", {{1.2, "business"}});
    menus.place("tbToolbar", {{1.8, "back"}});
    connect(&main, &MainForm::categoryChanged, this, [this] {
        loadBusinesses();
        loadWaiting();
    });
    // During a query this is skipped, as loadWaiting could make the query menu visible again;
    // leave catches up.
    connect(&main, &MainForm::refreshed, this, [this] {
        if (!query_) loadWaiting();
    });
}

// --- businesses to start ---

void WageCommands::loadBusinesses() {
    QMenu* menu = main_.commands()["menu_Business"]->menu();
    menu->clear();
    Session& session = main_.session();
    if (!session.isForUnits())
        for (const start::BusinessItem& item :
             start::wageBusinesses(session.StandardCn, session.SysCommon, session.CurrentTypeId))
            if (item.isInMenus)
                menu->addAction(item.BusinessItemName, this,
                                [this, item] { main_.commands().run([&] { startBusiness(item); }); });
    // The entry is disabled and only tells that there is nothing to start.
    if (menu->isEmpty()) menu->addAction("暂无可用业务")->setEnabled(false);
    main_.commands()["menu_Business"]->setVisible(!session.isForUnits());
}

void WageCommands::startBusiness(const start::BusinessItem& item) {
    if (!main_.settle()) return;
    QVector<common::PersonKey> persons = main_.list().mainList().GetSelectedKeys();
    // On another window than the list, its person replaces the selected rows; a window without a
    // person leaves the selection in force.
    if (main_.active() != &main_.list() && !main_.active()->current().person.isEmpty())
        persons = {main_.active()->current()};
    main_.launcher().startBusiness(main_.session().StandardCn, item, persons, main_.work(), &main_);
}

void WageCommands::openWages() {
    start::Work work = main_.work();
    work.login.password.clear();  // it has a login of its own
    main_.launcher().start("Paydesk", work, &main_);
}

// --- open businesses to look at ---

void WageCommands::loadWaiting() {
    start::Commands& commands = main_.commands();
    Session& session = main_.session();
    for (const Kind& each : kinds) commands[each.key]->menu()->clear();
    const QVector<WaitingBusiness> all =
        session.isForUnits()
            ? QVector<WaitingBusiness>()
            : business::waitingBusinesses(session.StandardCn, session.CurrentTypeId, session.viewer().rights);
    // waiting is captured by value, because all ends with this call while the menu entries stay.
    for (const WaitingBusiness& waiting : all)
        commands[std::ranges::find(kinds, waiting.kind, &Kind::kind)->key]->menu()->addAction(
            waiting.caption, this, [this, waiting] { main_.commands().run([&] { show(waiting); }); });
    for (const Kind& each : kinds) commands[each.key]->setVisible(!commands[each.key]->menu()->isEmpty());
    commands["mnubusinessquery"]->setVisible(!all.isEmpty());
}

// An empty waiting asks for the businesses of the category without singling one out.
void WageCommands::show(const std::optional<WaitingBusiness>& waiting) {
    Session& session = main_.session();
    if (!main_.mayLeave()) return;
    main_.showChild(main_.list());
    auto query = start::withProgress("正在查询业务...", &main_, [&] {
        return std::make_unique<business::BusinessQuery>(session.StandardCn, session.CurrentTypeId, waiting);
    });
    // The list gets the new query before query_ lets go of the old one, so that it isn't left with
    // a destroyed query.
    main_.list().showBusinesses(query.get());
    query_ = std::move(query);
    showMode();
}

void WageCommands::leave() {
    if (!main_.mayLeave()) return;  // a form that stays would miss the rows that go
    // The list has to drop its pointer before the query is destroyed.
    main_.list().showBusinesses(nullptr);
    start::finishWithProgress("正在结束业务查询...", &main_, [&] { query_.reset(); });
    // In this order, because showMode makes the query menu visible whatever it holds, and
    // loadWaiting then hides it if nothing is waiting.
    showMode();
    loadWaiting();
}

void WageCommands::showMode() {
    for (const QString& key : ofTheList) main_.commands()[key]->setVisible(!query_);
    main_.commands()["back"]->setVisible(query_ != nullptr);
    main_.list().setWindowTitle(query_ ? "业务查询" : "列表管理");
}

}  // namespace staff
