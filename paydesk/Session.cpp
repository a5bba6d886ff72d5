/*
 * Opens the connections of a user, reads the kept working environment and the rights, and writes
 * the environment back. open() does this in a fixed order, because the rights are read for the
 * unit and person types that the environment names. The other methods work on the same public
 * fields, so a change of PersonType or UnitType needs loadRights() before the rights fit again.
 */
#include "paydesk/Session.h"

#include <algorithm>

#include "start/SuiteConfig.h"

namespace paydesk {

namespace {

constexpr int unknownUser = 6, noCategory = 120;

// Callers name a field A001.A0101, A001A0101 or A0101.
QString answer(const QString& text, const QString& key) {
    const auto plain = [](QString name) { return name.remove('.').trimmed(); };
    // An empty text answers TRUE for every key. Dots are dropped on both sides, so A001.A0101 is
    // found in a list that holds A001A0101, and A0101 is found there too.
    return text.isEmpty() || plain(text).contains(plain(key), Qt::CaseInsensitive) ? "TRUE" : "FALSE";
}

}  // namespace

int Session::open(const ado::Login& login, const QString& calculationDatabase) {
    try {
        StandardCn.Open(login);
        const ado::Login calculation{login.server, calculationDatabase, login.user, login.password};
        MainCn.Open(calculation);
        SecondCn.Open(calculation);
    } catch (const ado::Error& error) {
        // Failures that have a message number go back as that number; the rest are thrown on.
        if (const int message = start::SysCommon::messageOf(error)) return message;
        throw;
    }
    if (StandardCn.Call("sp_F_TKP_IsManger", {login.user}).RecordCount() == 0) return unknownUser;
    RealName = StandardCn.value("select RealName from SM_UserId where UserName=?", {login.user}).toString();
    CurrentUser = login.user;
    StandardDatabaseName = login.database;
    CalcDatabaseName = calculationDatabase;
    AppDir = start::SuiteConfig::AppPath();
    if (!AppDir.endsWith('/')) AppDir += '/';
    // SysCommon needs its connection and user before chooseCategory() asks it which categories may
    // be used.
    SysCommon.setCn(StandardCn);
    SysCommon.setAppPath(AppDir);
    SysCommon.setUserName(CurrentUser);
    login_ = login;
    loadEnvironment();
    // May replace PersonType, so the rights are read after it.
    if (!chooseCategory()) return noCategory;
    loadRights();
    return 0;
}

void Session::loadEnvironment() {
    const ado::Recordset row = StandardCn.Execute("select * from GZ_InitPD where Users=?", {CurrentUser});
    // A missing row and a blank column both give the default.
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

void Session::refresh() {
    // Comes first because loadRights() reads through SysCommon, for the types that
    // loadEnvironment() sets.
    SysCommon.LoadPrivileges();
    loadEnvironment();
    loadRights();
}

std::vector<Session::Category> Session::categories() {
    std::vector<Category> out;
    for (const ado::Row row : StandardCn.Execute(
             "select t.typeid,t.description from sr_unittype t inner join sr_builtcollect b on "
             "b.typeid=t.typeid and b.setid='A001' where t.typeidtype='0' order by t.typeid"))
        if (SysCommon.mayUse(row.text(0))) out.push_back({row.text(0), row.text(1)});
    return out;
}

// A user without a kept category, or with one that is no longer offered, begins with the first.
bool Session::chooseCategory() {
    const std::vector<Category> offered = categories();
    if (offered.empty()) return false;
    // loadEnvironment() sets A001 even when nothing was kept; the empty name tells that default
    // from a kept choice.
    if (!PersonTypeName.isEmpty() && std::ranges::count(offered, PersonType, &Category::id) > 0) return true;
    PersonType = offered.front().id;
    PersonTypeName = offered.front().name;
    UnitTypeName =
        StandardCn.value("select description from sr_unittype where typeid=?", {UnitType}).toString();
    saveEnvironment();
    return true;
}

int Session::personCount() {
    const common::SetTable table("A001", PersonType);
    // Keeps the where clause valid when neither rights nor a unit narrow the count.
    QStringList conditions{"1=1"};
    if (const QString rights = common::rangeClause(SysCommon.range(), table.name()); !rights.isEmpty())
        conditions << rights;
    // Unit 01 with its sub-units gives B0110 like '01%', without them B0110='01'. The code is
    // escaped before the % is added, so that only the added one is a wildcard.
    if (!UserUnitCode.isEmpty())
        conditions << "B0110" + (IncludeSubUnits
                                     ? " like " + common::quoted(common::escapedLike(UserUnitCode) + "%")
                                     : "=" + common::quoted(UserUnitCode));
    return StandardCn.value("select count(*) from " + table.name() + " where " + conditions.join(" and "))
        .toInt();
}

void Session::changePassword(const QString& old, const QString& fresh) {
    ado::Logins(StandardCn).changePassword(CurrentUser, old, fresh);
    // Follows the change, so that an exception leaves the old password for programs started from
    // here.
    login_.password = fresh;
}

// The category of the units is that of the chosen one.
void Session::chooseUnit(const QString& code, bool withSubUnits) {
    const ado::Recordset unit = StandardCn.Execute(
        "select d.description,t.typeid,t.description from sr_department d inner join sr_unittype t on "
        "t.typeid=d.dtype where d.code=?",
        {code});
    // Only the fields change here; saveEnvironment() makes the choice last. With an empty code the
    // unit type stays as it was.
    UserUnitCode = code;
    UserUnitName = code.isEmpty() ? QString() : unit.row().text(0);
    IncludeSubUnits = withSubUnits;
    if (code.isEmpty()) return;
    UnitType = unit.row().text(1);
    UnitTypeName = unit.row().text(2);
}

// Both databases keep the row: the programs read the standard one, what runs on MainCn the other.
void Session::saveEnvironment() {
    // The commit comes after both databases are written, so an exception from MainCn leaves the
    // standard row uncommitted.
    ado::Transaction transaction(StandardCn);
    for (ado::Connection* cn : {&StandardCn, &MainCn}) {
        // Delete and insert replace the user's row whether or not there was one. The new id is the
        // highest plus one; in an empty table max() still gives a row, whose null counts as 0, so
        // the id is 1.
        cn->Execute("delete from GZ_InitPD where Users=?", {CurrentUser});
        cn->Execute(
            "insert into GZ_InitPD(id,Users,PersonType,PT_Dec,DptType,DT_Dec,DptID,DptName,Unit_Flag) "
            "select isnull(max(id),0)+1,?,?,?,?,?,?,?,? from GZ_InitPD",
            {CurrentUser.toUpper(), PersonType, PersonTypeName, UnitType, UnitTypeName, UserUnitCode,
             UserUnitName, IncludeSubUnits ? "1" : ""});
    }
    transaction.commit();
}

void Session::loadRights() {
    const auto read = [&](const QString& category) {
        SysCommon.setTypeId(category);
        return SysCommon.fieldRights();
    };
    units = read(UnitType);
    // Read after the units, so that SysCommon stays set to the category of persons for the calls
    // below and later ones.
    persons = read(PersonType);
    DPriv = SysCommon.GetPriv("D_Priv");
    DPrivs = SysCommon.GetPriv("D_PRIVS");
    DepTree = SysCommon.GetPriv("DEP_TREE");
    TypePriv = SysCommon.GetPriv("TYPE_PRIV");
}

// OPERPRIV is asked of SysCommon each time; the other kinds are answered from what loadRights()
// last read for persons. An unknown kind gives an empty text, neither TRUE nor FALSE.
QString Session::GetOperRight(const QString& kind, const QString& key) {
    const QString asked = kind.trimmed().toUpper();
    if (asked == "OPERPRIV") return SysCommon.GetPriv(asked, key);
    if (asked == "T_PRIV") return key.isEmpty() ? persons.T_Priv : answer(persons.T_Priv, key);
    if (asked == "F_PRIV") return key.isEmpty() ? persons.F_Priv : answer(persons.F_Priv, key);
    if (asked == "F_PRIV2") return key.isEmpty() ? persons.F_Priv2 : answer(persons.F_Priv2, key);
    if (asked == "T_PRIV2") return answer(persons.T_Priv2, key);
    if (asked == "T_PRIV3") return answer(persons.T_Priv3, key);
    if (asked == "T_PRIV4") return answer(persons.T_Priv4, key);
    return {};
}

}  // namespace paydesk
