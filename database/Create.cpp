/*
 * Makes an installation in a folder beside the final one and moves it into place when it is
 * complete. describe() lays down what all of them share, begin() adds the first unit, samples and
 * generated persons, and moveInto() puts the result where logins find it. For a server the same
 * folder is made or taken, then carried over with its accounts. The stages depend on their order:
 * tables before standards, units before persons.
 */
#include "database/Create.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QTemporaryDir>
#include <filesystem>

#include "ado/Connection.h"
#include "common/Databases.h"
#include "database/Accounts.h"
#include "database/Delivery.h"
#include "forms/Catalogue.h"

// Stands outside the namespace because Q_INIT_RESOURCE can't be used inside one.
static void initialiseResources() {
    Q_INIT_RESOURCE(database);
}

namespace database {

namespace {

// The calculation database starts with the same rows.
void copyRows(ado::Connection& cn) {
    for (const ado::Row table : cn.Execute("select name from sysobjects where xtype='U'")) {
        const QString name = table.text(0);
        // An empty table is passed over; its counterpart, if there is one, keeps its rows.
        if (cn.Execute("select top 1 1 from [" + name + "]").RecordCount() == 0) continue;
        const QString copy = QString(calculation) + "..[" + name + "]";
        // A table that the calculation database lacks is made by the copy itself; an existing one
        // has its rows replaced.
        if (cn.value("select object_id(?)", {copy}).isNull()) {
            cn.Execute("select * into " + copy + " from [" + name + "]");
        } else {
            cn.Execute("delete from " + copy);
            cn.Execute("insert into " + copy + " select * from [" + name + "]");
        }
    }
}

}  // namespace

QByteArray resourceBytes(const char* name) {
    initialiseResources();
    QFile file(QString(":/database/") + name);
    // Ends the program: a text that was not compiled in can't be made up for at run time.
    if (!file.open(QFile::ReadOnly)) qFatal("%s is not part of the program", name);
    return file.readAll();
}

QString resource(const char* name) {
    return QString::fromUtf8(resourceBytes(name));
}

void describe(const QString& folder, const QString& adminPassword) {
    ado::createInstallation(folder, adminPassword);
    ado::Connection cn;
    cn.Open({folder, "master", "SA", adminPassword});
    for (const char* name : {standard, calculation}) ado::createDatabase(cn, name);
    ado::Transaction all(cn);
    // The standard database comes last so that it remains the default one for the standards,
    // formulas and forms below.
    for (const char* name : {calculation, standard}) {
        cn.setDefaultDatabase(name);
        createTables(cn);
    }
    fillStandards(cn);
    createStandardsFile(cn);
    createFormulas(cn);
    for (const char* file : {"forms.txt", "cards.txt"})
        for (const forms::Form& form : forms::parse(resource(file))) forms::store(cn, form);
    all.commit();
}

namespace {

void begin(const QString& folder, const QString& adminPassword, const Options& options) {
    // Reads the files before anything of an office is written; later they would no longer be in
    // the state of delivery.
    const Delivery delivery(folder);
    ado::Connection cn;
    cn.Open({folder, standard, "SA", adminPassword});
    if (options.sample)
        for (const char* user : {"LI", "WANG"}) ado::Logins(cn).add(user, adminPassword);
    ado::Transaction all(cn);
    cn.Execute(resource("first-unit.sql"));
    if (options.sample) createSampleUnits(cn);
    if (options.persons + options.staff > 0) createManyUnits(cn, options.persons + options.staff);
    // After the units and before the persons: the calculation database gets the former, not the
    // latter.
    copyRows(cn);
    if (options.sample) createSamplePersons(cn);
    all.commit();
    // Comes after the commit, so the generated persons are not part of the transaction above.
    if (options.persons > 0) createManyPersons(cn, options.persons, "A001");
    if (options.staff > 0) createManyPersons(cn, options.staff, "A002");
    ado::Transaction end(cn);
    common::setDatabase(cn, common::Role::Standard);
    // Has to run before the default database changes, since SuiteInfo is written wherever the
    // connection points.
    delivery.store(cn);
    cn.setDefaultDatabase(calculation);
    common::setDatabase(cn, common::Role::Calculation);
    end.commit();
}

// Built beside, then moved: half an installation would accept logins. What makes it one, master.db, comes
// last.
void moveInto(const QString& folder, const QString& made, bool overwrite) {
    QStringList names = QDir(made).entryList(QDir::AllEntries | QDir::NoDotAndDotDot);
    names.removeOne("master.db");
    names << "master.db";
    // Looks at all names before the first move, so a refusal leaves the folder as it was.
    for (const QString& name : names)
        if (!overwrite && QFileInfo::exists(folder + "/" + name))
            throw ado::Error(tsql::Refused, "文件已经存在：" + folder + "/" + name);
    for (const QString& name : names) {
        const std::filesystem::path from = (made + "/" + name).toStdString(),
                                    to = (folder + "/" + name).toStdString();
        // A rename can't replace a folder that has something in it, so the old entry goes first.
        std::filesystem::remove_all(to);
        std::filesystem::rename(from, to);
    }
}

}  // namespace

void create(const QString& folder, const QString& adminPassword, const Options& options) {
    const QString made = folder + "/.new";
    if (QFileInfo::exists(folder + "/master.db")) throw ado::Error(tsql::Refused, "已经有安装：" + folder);
    // Must be asked before the next line removes the trace. A leftover folder means that an
    // earlier run broke off, perhaps while moving; its files may then be overwritten.
    const bool wasInterrupted = QDir(made).exists();
    QDir(made).removeRecursively();
    try {
        describe(made, adminPassword);
        begin(made, adminPassword, options);
        moveInto(folder, made, wasInterrupted);
    } catch (...) {
        QDir(made).removeRecursively();
        throw;
    }
    QDir(made).removeRecursively();
}

ado::ServerRules serverRules() {
    // The text needs the marker line: what stands before it is the first part, what follows the
    // second.
    const QStringList parts = resource("server.sql").split("--after\n");
    return {parts[0], parts[1]};
}

void createOnServer(const QString& address, const QString& adminPassword, const Options& options) {
    // Lives until the end of the function, so the files are there while they are carried over, and
    // are deleted afterwards, also when something throws.
    const QTemporaryDir folder;
    create(folder.path(), adminPassword, options);
    std::vector<ado::Account> accounts{{"SA", adminPassword}};
    for (const QString& user : ado::accountsOf(folder.path())) accounts.push_back({user, adminPassword});
    ado::carryToServer(folder.path(), address, accounts, serverRules());
}

std::vector<ado::Account> moveToServer(const QString& folder, const QString& address) {
    // Each account gets a password of its own. The list is returned because the caller has to hand
    // them out.
    std::vector<ado::Account> accounts{{"SA", madePassword()}};
    for (const QString& user : ado::accountsOf(folder)) accounts.push_back({user, madePassword()});
    ado::carryToServer(folder, address, accounts, serverRules());
    return accounts;
}

}  // namespace database
