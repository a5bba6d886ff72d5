/*
 * Joins a user's login with the two databases that Paydesk works on. open stores the name of the
 * calculation database and hands over to the base class; enter opens two more connections with the
 * same server and user, reads the kept working environment and settles on a person category.
 * Category and unit then narrow the conditions and counts that the windows ask for. A changed
 * choice lives in memory until saveEnvironment writes it to both databases.
 */
#include "paydesk/Session.h"

#include <algorithm>

#include "common/Databases.h"
#include "exchange/ReceivedPackages.h"
#include "files/Log.h"
#include "start/SuiteConfig.h"
#include "start/dlgProgress.h"

namespace paydesk {

namespace {

// What enter answers when no category is offered to the user; 0 means that the session can begin.
constexpr int noCategory = 120;

}  // namespace

int Session::open(const ado::Login& login, const QString& calculationDatabase) {
    // Has to be set before the base class opens the session, since enter builds its login for
    // MainCn and SecondCn from it.
    CalcDatabaseName = calculationDatabase;
    return open(start::suiteProgram("Paydesk"), {login});
}

int Session::enter(const start::Work& work) {
    const ado::Login calculation{login_.server, CalcDatabaseName, login_.user, login_.password};
    MainCn.Open(calculation);
    SecondCn.Open(calculation);
    common::requireDatabase(MainCn, CalcDatabaseName, common::Role::Calculation);
    StandardDatabaseName = work.login.database;
    files::tolerate("approvals that a crash left", [this] {
        start::withProgress("正在放弃没有办完的审批...", nullptr,
                            [this] { exchange::ReceivedPackages(StandardCn, CurrentUser).giveUpOrphans(); });
    });
    // Comes before chooseCategory, which checks the kept category against those that are offered
    // now.
    loadEnvironment();
    return chooseCategory() ? 0 : noCategory;
}

void Session::leave() {
    MainCn.Close();
    SecondCn.Close();
    start::Session::leave();
}

void Session::loadEnvironment() {
    const ado::Recordset row = StandardCn.Execute("select * from GZ_InitPD where Users=?", {CurrentUser});
    // A missing row and a blank column count alike: either gives the default, so a new user gets
    // A001 and C001.
    const auto kept = [&](const char* column, const QString& missing) {
        const QString text = row.RecordCount() == 0 ? QString() : row.text(column).trimmed();
        return text.isEmpty() ? missing : text;
    };
    PersonType = kept("PersonType", "A001");
    PersonTypeName = kept("PT_Dec", "");
    UnitType = kept("DptType", "C001");
    UnitTypeName = kept("DT_Dec", "");
    UserUnitCode = kept("DptID", "");
    UserUnitName = kept("DptName", "");
    IncludeSubUnits = kept("Unit_Flag", "") == "1";
}

// The user may have lost the right to his category.
void Session::refresh() {
    start::Session::refresh();
    // In a former year saveEnvironment stores nothing, so reading here would replace the user's
    // choice by an older one.
    if (!isOfFormerYear()) loadEnvironment();
    chooseCategory();
}

common::Viewer Session::businessViewer(const QString& category) {
    common::Viewer out = viewer(category);
    out.Cn = &MainCn;
    out.rights.DEP_TREE = "sr_viewDepartment";
    out.isAlone = true;
    return out;
}

// A user without a kept category, or with one that is no longer offered, begins with the first.
bool Session::chooseCategory() {
    const std::vector<common::Category> offered = categories();
    if (offered.empty()) return false;
    // PersonType alone isn't enough: without a kept row it holds the default A001, and the empty
    // name shows that nobody chose it.
    if (!PersonTypeName.isEmpty() && std::ranges::count(offered, PersonType, &common::Category::id) > 0)
        return true;
    PersonType = offered.front().id;
    PersonTypeName = offered.front().name;
    UnitTypeName = common::categoryName(StandardCn, UnitType);
    saveEnvironment();
    return true;
}

QString Session::unitCondition() const {
    if (UserUnitCode.isEmpty()) return {};
    // With sub units the code 0101 becomes a like on 0101%, which finds 0101 itself and the longer
    // codes below it; without them B0110 has to equal 0101.
    return "B0110" + (IncludeSubUnits ? " like " + common::quoted(common::escapedLike(UserUnitCode) + "%")
                                      : "=" + common::quoted(UserUnitCode));
}

QString Session::countQuery() {
    // The condition 1=1 keeps the statement valid when neither the rights nor the unit narrow it.
    const common::SetTable table("A001", PersonType);
    QStringList conditions{"1=1"};
    for (const QString& condition : {rights().clause(table), unitCondition()})
        if (!condition.isEmpty()) conditions << condition;
    return "select count(*) from " + table.name() + " where " + conditions.join(" and ");
}

int Session::personCount() {
    return StandardCn.value(countQuery()).toInt();
}

void Session::changePassword(const QString& old, const QString& fresh) {
    ado::Logins(StandardCn).changePassword(CurrentUser, old, fresh);
    // Follows the change in the database, so a refused change leaves the old password in place for
    // later connections.
    login_.password = fresh;
}

// The category of the units is that of the chosen one.
void Session::chooseUnit(const QString& code, bool withSubUnits) {
    const ado::Recordset unit = StandardCn.Execute(
        "select d.description,t.typeid,t.description from sr_department d inner join sr_unittype t on "
        "t.typeid=d.dtype where d.code=?",
        {code});
    UserUnitCode = code;
    UserUnitName = code.isEmpty() ? QString() : unit.row().text(0);
    IncludeSubUnits = withSubUnits;
    // For all units the row of the query isn't read, and the category of the units stays as it
    // was. Either way the choice isn't stored here; that is left to saveEnvironment.
    if (code.isEmpty()) return;
    UnitType = unit.row().text(1);
    UnitTypeName = unit.row().text(2);
}

// Both databases keep the row: the programs read the standard one, what runs on MainCn the other. In a former
// year the choice lasts as long as the session.
void Session::saveEnvironment() {
    if (isOfFormerYear()) return;
    ado::Transaction transaction(StandardCn, PersonType);
    for (ado::Connection* cn : {&StandardCn, &MainCn}) {
        // Deleting first lets one insert serve both a new and a known user, and leaves him a
        // single row. The new id is the highest of the remaining ones plus 1, or 1 in an empty
        // table.
        cn->Execute("delete from GZ_InitPD where Users=?", {CurrentUser});
        cn->Execute(
            "insert into GZ_InitPD(id,Users,PersonType,PT_Dec,DptType,DT_Dec,DptID,DptName,Unit_Flag) "
            "select isnull(max(id),0)+1,?,?,?,?,?,?,?,? from GZ_InitPD",
            {CurrentUser.toUpper(), PersonType, PersonTypeName, UnitType, UnitTypeName, UserUnitCode,
             UserUnitName, IncludeSubUnits ? "1" : ""});
    }
    transaction.commit();
}

}  // namespace paydesk
