/*
 * Puts a form desk into a child window and tells it which forms to offer and which persons to fill
 * them with. showCategory() loads the forms and then calls showPersons(), which turns the current
 * query, the view options and the state of the main list into one scope for the desk. New queries,
 * refreshes and changed options all end in showPersons(). It also records the query and options it
 * served, and the later calls compare with these or go back to them.
 */
#include "staff/frmRegistry.h"

#include <QVBoxLayout>

#include "common/Databases.h"
#include "staff/MainForm.h"
#include "staff/frmListInput.h"
#include "staff/frmSelectSend.h"
#include "staff/rptSendRecv.h"

namespace staff {

frmRegistry::frmRegistry(MainForm& main, ReportType type, const queries::QueryResult& shown)
    : ChildWindow(main),
      type_(type),
      desk_(new papers::FormDesk(session_.SysCommon, type == Registration ? "登记表" : "高级花名册")) {
    // Only kept here. The desk gets nothing until showCategory() or another call reaches
    // showPersons().
    result = shown;
    setWindowTitle(type == Registration ? "登记表" : "高级花名册");
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    // The layout makes this window the parent of the desk, which then deletes it, so desk_ stays a
    // plain pointer.
    layout->addWidget(desk_);
    setFocusProxy(desk_);
    start::Commands& commands = desk_->commands();
    constexpr auto designer = "vqxreport";
    const auto design = [this] { main_.launcher().start(designer, main_.work(), this); };
    // Without the designer program the two commands that start it stay hidden.
    const bool mayDesign = main.launcher().isThere(designer);
    commands.add({"new", "新建", design, "add", "", "新建花名册或登记表", "SYST_REPT"})
        ->setVisible(mayDesign);
    commands.add({"edit", "编辑", design, "edit", "", "编辑花名册或登记表", "SYST_REPT"})
        ->setVisible(mayDesign);
    commands.add({"sendpackage", "发送", [this] { frmSelectSend(session_, type_, this).exec(); }, "send", "",
                  "把表发送到其他单位"});
    commands.add({"recivepackage", "接收",
                  [this] {
                      // The forms are read again only if something was received, so that new ones
                      // appear in the list.
                      if (rptSendRecv(session_, this).ReceiveData()) RefreshView();
                  },
                  "receive", "", "接收其他单位发来的表", "SYST_REPT"});
    commands.add({"refreshForms", "刷新", [this] { RefreshView(); }, "refresh", "", "刷新"});
    // Closes the widget around this window, so a parent must be there when the command runs.
    commands.add({"exit", "退出", [this] { parentWidget()->close(); }, "exit", "", "退出"});
    desk_->placeCommands(
        type == Registration
            ? QStringList{"new", "refreshForms", "btnML", "edit", "output", "printview", "Pprint", "setup",
                          "TaoDa", "sendpackage", "recivepackage", "PersonInfor", "btnjc", "codejc", "exit"}
            : QStringList{"new", "refreshForms", "btnML", "edit", "output", "printview", "print",
                          "sendpackage", "recivepackage", "btnjc", "codejc", "exit"});
    connect(desk_, &papers::FormDesk::selectionChanged, this, &ChildWindow::stateChanged);
    // When the list switches between open businesses and settled rows, the source of the persons
    // changes too, so the scope is built again.
    connect(&main.list(), &frmListInput::businessesShown, this, &frmRegistry::showPersons);
}

std::vector<papers::Paper> frmRegistry::papers(Session& session, ReportType type) {
    std::vector<papers::Paper> out;
    // Despite its name this is no date but the prefix put before the tables that hold the rights.
    const QString today = common::placeOfRights(session.StandardCn);
    // A form with no row in the rights table comes through the left join with nulls and is listed
    // for SA alone. Commas are put around both the stored list and the name sought, so that user
    // "li" does not match a list such as "wang,li2". The values must keep the order of the
    // question marks; the current user is passed three times.
    for (const ado::Row row : session.StandardCn.Execute(
             "select c.rptcode,c.description from rpt_class c inner join rpt_table t on t.rptcode=c.rptcode "
             "left join " +
                 today +
                 "rpt_class r on r.rptcode=c.rptcode where t.datatype=? and t.rpttype=? and "
                 "c.applytype like ? and c.filter like ? and (?='SA' or "
                 "','+r.username+',' like ? or exists(select 1 from " +
                 today +
                 "SM_UserGroup g where g.UserName=? and "
                 "','+r.groupname+',' like '%,'+g.UserGroup_Name+',%')) order by c.rptcode",
             {session.isForUnits() ? 1 : 0, int(type), "%" + session.CurrentTypeId + "%",
              "%" + session.function("") + "%", session.CurrentUser, "%," + session.CurrentUser + ",%",
              session.CurrentUser}))
        out.push_back({int(row.integer("rptcode")), row.text("description").trimmed()});
    return out;
}

void frmRegistry::showCategory() {
    desk_->setPapers(type_ == Registration ? forms::Kind::Registration : forms::Kind::Roster,
                     papers(session_, type_));
    showPersons();
}

void frmRegistry::ShowQuery() {
    // The new query is already in result when this is called. If the desk can't be left, result
    // goes back to the query served last, so that it still matches what is on the screen.
    mayLeave() ? showPersons() : void(result = shown_);
}

void frmRegistry::showPersons() {
    shown_ = result;
    options_ = main_.options();
    // While the list shows open businesses, their persons get the forms.
    persons_ = main_.list().showsBusinesses() ? main_.list().shown() : result.cxstring();
    papers::Scope scope;
    scope.setViewer(session_.viewer());
    scope.query = persons_;
    // The user's unit limits the scope only when there is no query.
    if (persons_.isEmpty()) scope.CurrentUnit = session_.UserUnitCode;  // else the roster has all of them
    // The person already open on the desk stays in front; the main list's current one is used only
    // while the desk has none.
    scope.person = desk_->current().person.isEmpty() ? main_.list().current() : desk_->current();
    scope.listsPersons = !scope.query.isEmpty();
    scope.hasBackPay = scope.withBuffers = main_.list().showsBusinesses();
    scope.Instead = main_.list().mainList().Instead;
    scope.DepHaveChild = options_.dephavechild;
    // Rosters never show posts, which is why isAsBefore() ignores that option for them.
    scope.ShowStation = session_.showsPosts(type_ == Registration && options_.showstation);
    desk_->serve(scope);
}

// The kind of refresh makes no difference here. The session is refreshed first because papers()
// reads the category, the user and the rights through it.
void frmRegistry::RefreshView(Refresh) {
    if (!mayLeave()) return;
    session_.refresh();
    showCategory();
}

// Toggling showstation alone leaves a roster "as before", so mayFollow() agrees without asking the
// desk and follow() does nothing.
bool frmRegistry::isAsBefore(const ViewOptions& options) const {
    return options.dephavechild == options_.dephavechild &&
           (type_ == Roster || options.showstation == options_.showstation);
}

// Does not ask whether the desk may be left. Callers need mayFollow() to agree first.
void frmRegistry::follow(const ViewOptions& options) {
    if (!isAsBefore(options)) showPersons();
}

}  // namespace staff
