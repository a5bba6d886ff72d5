/*
 * A database carries its own version, description and role as rows of names and values in
 * SuiteInfo, and these functions compare them with what the program expects. A database without
 * that table gives empty texts, hence version 0 and no role. setDatabase writes the three rows
 * that requireDatabase checks later.
 */
#include "common/Databases.h"

#include "common/Refuse.h"
#include "common/Tables.h"
#include "common/Versions.h"

namespace common {

namespace {

QString nameOf(Role role) {
    return role == Role::Standard ? "standard" : "calculation";
}

// "Wage..SuiteInfo"; without a database the connection's own
QString known(ado::Connection& cn, const QString& name, const QString& database = {}) {
    const QString table = (database.isEmpty() ? "" : database + "..") + "SuiteInfo";
    return hasTable(cn, table) ? cn.value("select Value from " + table + " where Name=?", {name}).toString()
                               : "";
}

void note(ado::Connection& cn, const QString& name, const QString& value) {
    cn.Execute("delete from SuiteInfo where Name=?", {name});
    cn.Execute("insert into SuiteInfo(Name,Value) values(?,?)", {name, value});
}

}  // namespace

int installationVersion() {
    // The version is the number of entries in the list, so a new entry at its end raises it by
    // one. With five entries, changesSince(3) gives those at indexes 3 and 4.
    return int(std::size(versions));
}

QStringList changesSince(int version) {
    QStringList out;
    for (int i = version; i < installationVersion(); ++i) out << versions[i];
    return out;
}

QString placeOfRights(ado::Connection& cn) {
    if (!ado::isArchive(cn, cn.DefaultDatabase())) return {};
    for (const QString& name : ado::databases(cn))
        if (!ado::isArchive(cn, name) && known(cn, "Role", name) == nameOf(Role::Standard)) return name + "..";
    // An archive with no standard database beside it gives the same empty text as a database that
    // is no archive: rights are then sought in the connection's own.
    return {};
}

int versionOf(ado::Connection& cn) {
    return known(cn, "Version").toInt();
}

bool isUpToDate(ado::Connection& cn, const QString& database) {
    return known(cn, "Version", database).toInt() == installationVersion() &&
           known(cn, "Description", database) == SUITE_DESCRIPTION;
}

std::optional<Role> roleOf(ado::Connection& cn) {
    const QString name = known(cn, "Role");
    for (const Role role : {Role::Standard, Role::Calculation})
        if (name == nameOf(role)) return role;
    return std::nullopt;
}

void setDatabase(ado::Connection& cn, Role role) {
    note(cn, "Version", QString::number(installationVersion()));
    note(cn, "Description", SUITE_DESCRIPTION);
    note(cn, "Role", nameOf(role));
}

void requireDatabase(ado::Connection& cn, const QString& database, Role role) {
    const QString name = "数据库“" + database + "”";
    // This must come before isUpToDate, which tests for equality and would have a newer database
    // upgraded.
    if (known(cn, "Version", database).toInt() > installationVersion())
        refuse(name + "的版本比本程序新，请更新程序。");
    if (!isUpToDate(cn, database)) refuse(name + "是旧版本，请管理员用 suitedb upgrade 升级。");
    if (known(cn, "Role", database) == nameOf(role)) return;
    refuse(name + "不是" + (role == Role::Standard ? "标准" : "计算") + "数据库，请检查数据库设置。");
}

}  // namespace common
