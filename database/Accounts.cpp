#include "database/Accounts.h"

#include <QRandomGenerator>

#include "ado/Connection.h"
#include "common/Categories.h"
#include "common/Names.h"
#include "common/Tables.h"

namespace database {

QString madePassword() {
    static const QString signs = "abcdefghijkmnpqrstuvwxyzABCDEFGHJKLMNPQRSTUVWXYZ23456789";
    QString out;
    for (int i = 0; i < 16; ++i) out += signs[QRandomGenerator::system()->bounded(int(signs.size()))];
    return out;
}

static ado::Recordset newPassword(ado::Connection& cn, const QVariantList& arguments) {
    const QString user = arguments.value(0).toString(), made = madePassword();
    ado::Logins logins(cn);
    try {
        logins.add(user, made);
    } catch (const ado::Error& error) {
        if (error.number() != tsql::DuplicateKey) throw;
        logins.changePassword(user, cn.login().password, made);
    }
    cn.Execute(
        "insert into SM_UserId(UserName,Manager) select ?,0 where not exists(select * from SM_UserId where "
        "UserName=?)",
        {user.trimmed().toUpper(), user.trimmed()});
    return ado::recordsetOf({{"新密码", tsql::Type::text(16)}}, {{made}});
}

static ado::Recordset dropLogin(ado::Connection& cn, const QVariantList& arguments) {
    ado::Logins(cn).remove(arguments.value(0).toString());
    return {};
}

namespace {

constexpr auto manager = "管理";  // also approves the wages of all categories

// Each set has what the one before it allows, too.
constexpr std::pair<const char*, const char*> rightSets[] = {
    {"查看",
     "FUNC_WORK,FUNC_WORK_INPUT,FUNC_WORK_INPUT_VIEW,FUNC_WORK_INPUT_MB,FUNC_WORK_STAT,FUNC_WORK_STAT_JDCX,"
     "FUNC_WORK_STAT_QUERY,FUNC_WORK_STAT_QUERYSEC,FUNC_WORK_STAT_SDCX,FUNC_WORK_STAT_PHOTOQUERY,"
     "FUNC_WORK_STAT_simple,FUNC_WORK_STAT_DX,FUNC_WORK_STAT_ZH,FUNC_WORK_STAT_TWOFX,FUNC_WORK_REPO,"
     "FUNC_WORK_REPO_DJb,FUNC_WORK_REPO_xxb,FUNC_WORK_HMCE,FUNC_SALY_MANAGER_XCXX,FUNC_SALY_MANAGER_XCXX_CX,"
     "FUNC_SALY_MANAGER_XCXX_TJ"},
    {"工资",
     "FUNC_WORK_EDIT,FUNC_WORK_EDIT_ADD,FUNC_WORK_EDIT_INSERT,FUNC_WORK_EDIT_DELETE,FUNC_WORK_EDIT_PHOTO,"
     "FUNC_WORK_EDIT_MEDIA,FUNC_WORK_EDIT_CHECK,FUNC_WORK_EDIT_CAL,FUNC_WORK_EIDT_SCJP,FUNC_SALY,"
     "FUNC_SALY_MANAGER_XCXX_EDIT,FUNC_PAYREFORM,FUNC_LTAlert,FUNC_WORK_SEND"},
    {manager,
     "FUNC_WORK_EDIT_BAT,FUNC_WORK_EDIT_BAT_ADD,FUNC_WORK_EDIT_BAT_MOD,FUNC_WORK_EDIT_BAT_COPY,"
     "FUNC_WORK_EDIT_BAT_DEL,FUNC_WORK_EDIT_BAT_HISDEL,FUNC_WORK_EDIT_PHOTOBATCH,FUNC_WORK_RYBD,"
     "FUNC_WORK_RYBD_rylt,FUNC_WORK_RYBD_ryDZ,FUNC_WORK_SJLD,FUNC_WORK_LDSZ,FUNC_WORK_LDEX,"
     "FUNC_WORK_RECV,FUNC_DEPT_NEW_UNIT,FUNC_DEPT_NEW_DEPT,FUNC_DEPT_NEW_STATION,FUNC_DEPT_MOD,"
     "FUNC_DEPT_MODWC,FUNC_DEPT_DEL,FUNC_DEPT_MOVE,FUNC_DEPT_UNIT,FUNC_DEPT_TRANS,FUNC_DEPT_UP,"
     "FUNC_DEPT_DOWN,FUNC_DEPT_SEND,FUNC_DEPT_RECV,SYST_REPT"}};

QStringList functionsOf(const QString& kind) {
    QStringList out;
    for (const auto& [name, functions] : rightSets) {
        for (const QString& function : common::listEntries(functions)) {
            out << function;
            if (function.startsWith("FUNC_WORK"))  // the same for the records of units
                out << QString(function).replace("FUNC_WORK", "FUNC_UNITCARD");
        }
        if (name == kind) return out;
    }
    throw ado::Error(tsql::Refused, "权限是“查看”、“工资”或“管理”，没有“" + kind + "”。");
}

QString list(const QStringList& entries) {
    return "," + entries.join(',') + ",";
}

// Lists of users who may open a business or a form.
void enter(ado::Connection& cn, const QString& user, const QString& table, const QString& column,
           const QString& where) {
    cn.Execute("update " + table + " set " + column + "=substring(replace(','+isnull(" + column +
                   ",''),?,','),2,8000)",
               {"," + user + ","});
    cn.Execute("update " + table + " set " + column + "=" + column + "+? where " + where, {user + ","});
}

}  // namespace

static ado::Recordset setRights(ado::Connection& cn, const QVariantList& arguments) {
    const QString user = arguments.value(0).toString().trimmed().toUpper(),
                  unit = arguments.value(2).toString().trimmed();
    const QString kind = arguments.value(3).toString().trimmed();
    const QStringList categories = common::listEntries(arguments.value(4).toString());
    // A slip must not look as if somebody had got these rights.
    if (!cn.value("select UserName from SM_UserId where UserName=?", {user}).isValid())
        throw ado::Error(tsql::Refused, "没有用户“" + user + "”。新的用户先用 exec NewPassword 建立。");
    for (const QString& category : categories)
        if (common::categoryName(cn, category).isEmpty())
            throw ado::Error(tsql::Refused, "没有类别“" + category + "”。");
    QStringList functions = functionsOf(kind);
    if (kind == manager)
        for (const ado::Row row : cn.Execute("select distinct Typeid from GZ_BusinessItem order by Typeid"))
            functions << "FUNC_APPROVE_" + row.text(0);
    QStringList units, quoted;
    for (const ado::Row row :
         cn.Execute("select code from sr_department where code like ? order by code", {unit + "%"}))
        units << row.text(0);
    if (units.isEmpty()) throw ado::Error(tsql::Refused, "没有编码为“" + unit + "”的单位。");
    for (const QString& category : categories) quoted << common::quoted(category);
    const QString types = quoted.isEmpty() ? "''" : quoted.join(','), tree = common::bracketed("dep_" + user);

    ado::Transaction all(cn);
    cn.Execute("delete from SM_UserId where UserName=?", {user});
    cn.Execute("insert into SM_UserId(UserName,Manager,RealName) values(?,0,?)", {user, arguments.value(1)});
    cn.Execute(
        "insert into SM_User_Privileges(UserName) select ? where not exists(select * from SM_User_Privileges "
        "where UserName=?)",
        {user, user});
    const QString places = unit.isEmpty() ? QString() : list(units);
    cn.Execute("update SM_User_Privileges set D_Priv=?,D_Priv4=?,OperPriv=?,TYPE_PRIV=? where UserName=?",
               {places, places, list(functions), "(" + types + ")", user});
    if (common::hasTable(cn, "dep_" + user)) cn.Execute("drop table " + tree);
    cn.Execute("select * into " + tree + " from sr_department");
    cn.Execute("update " + tree + " set privilege='0' where code not like ?", {unit + "%"});
    const bool isForWages = functions.contains("FUNC_SALY");
    enter(cn, user, "GZ_BusinessItem", "UserNameList", isForWages ? "Typeid in (" + types + ")" : "1=0");
    enter(cn, user, "rpt_class", "username", "1=1");
    all.commit();
    return {};
}

void registerAccountProcedures() {
    ado::registerProcedure("SetRights", setRights);
    ado::registerProcedure("NewPassword", newPassword);
    ado::registerProcedure("DropLogin", dropLogin);
}

}  // namespace database
