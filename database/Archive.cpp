#include <QTemporaryDir>

#include "ado/Connection.h"
#include "ado/SqliteServer.h"
#include "common/Databases.h"
#include "common/Tables.h"
#include "database/Accounts.h"
#include "database/Create.h"
#include "tsql/Translator.h"

namespace database {

namespace {

struct View {
    QString name, text;
};

std::vector<View> viewsOfSuite() {
    const QTemporaryDir fresh;
    describe(fresh.path(), madePassword());
    std::vector<View> out;
    ado::SqliteServer server(fresh.filePath(databaseFile), ado::Connection::ReadOnly);
    for (const ado::Row row :
         server.files().direct("select name,sql from sqlite_master where type='view' order by rowid"))
        out.push_back({row.text(0), QString::fromStdString(tsql::viewText(row.text(1).toStdString()))});
    return out;
}

}  // namespace

QString archive(ado::Connection& cn, int year) {
    const QString name = standard + QString::number(year), info = name + "..SuiteInfo";
    const bool isThere = ado::databases(cn).contains(name, Qt::CaseInsensitive);
    if (isThere && common::hasTable(cn, info))
        throw ado::Error(tsql::Refused, "数据库“" + name + "”已经存在，没有改动。");
    const std::vector<View> views = viewsOfSuite();
    if (!isThere) ado::createDatabase(cn, name, ado::Use::Archive);
    ado::Transaction all(cn);
    for (const ado::Row table : cn.Execute("select name from sysobjects where xtype='U' order by name"))
        cn.Execute("select * into " + name + ".." + common::bracketed(table.text(0)) + " from " +
                   common::bracketed(table.text(0)));
    const QString own = cn.DefaultDatabase();
    cn.setDefaultDatabase(name);
    for (const View& view : views)
        cn.Execute("create view " + common::bracketed(view.name) + " as " + view.text);
    cn.setDefaultDatabase(own);
    all.commit();
    return name;
}

}  // namespace database
