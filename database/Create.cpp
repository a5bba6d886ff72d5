#include "database/Create.h"

#include <QFile>

#include "platform/ado/Connection.h"

static void initialiseResources() {
    Q_INIT_RESOURCE(database);
}

namespace database {

namespace {

// The calculation database starts with the same rows.
void copyRows(ado::Connection& cn) {
    for (const ado::Row table : cn.Execute("select name from sysobjects where xtype='U'")) {
        const QString name = table.text(0);
        if (cn.Execute("select top 1 1 from [" + name + "]").RecordCount() == 0) continue;
        const QString copy = QString(calculation) + "..[" + name + "]";
        if (cn.value("select object_id(?)", {copy}).isNull()) {
            cn.Execute("select * into " + copy + " from [" + name + "]");
        } else {
            cn.Execute("delete from " + copy);
            cn.Execute("insert into " + copy + " select * from [" + name + "]");
        }
    }
}

}  // namespace

QString resource(const char* name) {
    initialiseResources();
    QFile file(QString(":/database/") + name);
    if (!file.open(QFile::ReadOnly)) qFatal("%s is not part of the program", name);
    return QString::fromUtf8(file.readAll());
}

void create(const QString& folder, const QString& adminPassword, const Options& options) {
    ado::createInstallation(folder, adminPassword);
    ado::Connection cn;
    cn.Open({folder, "master", "SA", adminPassword});
    for (const char* name : {standard, calculation}) ado::createDatabase(cn, name);
    if (options.sample)
        for (const char* user : {"LI", "WANG"}) ado::Logins(cn).add(user, adminPassword);
    createStandardsFile(folder + "/salary_standardtable.mdb");

    {
        ado::Transaction all(cn);
        for (const char* name : {calculation, standard}) {
            cn.setDefaultDatabase(name);
            createTables(cn);
        }
        all.commit();
    }
    ado::Transaction all(cn);
    fillStandards(cn);
    createFormulas(cn);
    if (options.sample) createSampleUnits(cn);
    copyRows(cn);
    if (options.sample) createSamplePersons(cn);
    if (options.persons > 0) createManyPersons(cn, options.persons);
    all.commit();
}

}  // namespace database
