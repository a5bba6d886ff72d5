/*
 * Keeps the standards file equal to the views of the installation's database. A hash over the view
 * rows is stored in the file as its mark; refreshFile compares the two and copies the tables when
 * they differ. Deleting the mark is enough to have the file written again, and strangeRows lists
 * what such a writing would replace.
 */
#include "standards/StandardsFile.h"

#include <sqlite3.h>

#include <QCryptographicHash>

#include "ado/SqliteServer.h"
#include "common/Tables.h"

namespace standards {

namespace {

// The database has a view for each table of the file that is written from it.
QStringList writtenTables(ado::Connection& database) {
    QStringList out;
    // The brackets make the underscore a plain character; in a pattern it would stand for any one.
    for (const ado::Row row : database.Execute(
             "select name from sysobjects where xtype='V' and name like 'SM[_]WAGE[_]%' order by name"))
        out << row.text(0);
    return out;
}

// Tells two states of the standards apart.
QString markOf(ado::Connection& database) {
    QCryptographicHash hash(QCryptographicHash::Sha1);
    for (const QString& table : writtenTables(database)) {
        // The hash depends on the order of the rows, so they are sorted by their columns. The
        // comma after each value keeps 1, 23 apart from 12, 3.
        const ado::Recordset rows = database.Execute("select * from " + table + " order by " +
                                                     common::columnsOf(database, table).join(','));
        for (const ado::Row row : rows)
            for (int i = 0; i < int(rows.columns().size()); ++i) hash.addData((row.text(i) + ',').toUtf8());
    }
    return hash.result().toHex();
}

void write(ado::Connection& database, ado::Connection& file, const QString& mark) {
    // Rows and mark are committed together, so that the mark isn't stored without the rows it
    // stands for.
    ado::Transaction all(file);
    for (const QString& table : writtenTables(database)) {
        file.Execute("delete from " + table);
        common::copyRows(database, table, file, table);
    }
    file.Execute("delete from Written");
    file.Execute("insert into Written(Mark) values(?)", {mark});
    all.commit();
}

}  // namespace

// Comparing all standards takes a moment, and many ask for the file: while nobody writes them, what was
// compared holds.
bool refreshFile(ado::Connection& installation) {
    struct Compared {
        QStringList tables;
        QString version, mark;
    };
    static QHash<QString, Compared> files;
    const QString path = installation.file(fileName);
    // What was compared is held for the file together with the database, as one path may serve
    // several databases.
    Compared& known = files[path + "/" + installation.DefaultDatabase()];
    if (known.tables.isEmpty()) known.tables = writtenTables(installation);
    const QString version = installation.versionOf(known.tables);
    ado::Connection file;
    file.OpenFile(path);
    const QString written = file.value("select Mark from Written").toString();
    // Both must match: the version shows a change in the database, the mark a file that was
    // outdated or written by somebody else.
    if (version == known.version && written == known.mark) return false;
    // The version was read before the hash is taken. A change in between gives another version at
    // the next call and so a new comparison.
    known = {writtenTables(installation), version, markOf(installation)};
    if (written == known.mark) return false;
    file.OpenFile(path, ado::Connection::ReadWrite);
    write(installation, file, known.mark);
    return true;
}

QStringList strangeRows(const QString& database, const QString& path) {
    ado::SqliteServer standards(database, ado::Connection::ReadOnly), file(path, ado::Connection::ReadOnly);
    // The standards are views here. The first option lets views be read, the second lets them call
    // application functions that aren't marked innocuous.
    sqlite3_db_config(standards.files().handle(), SQLITE_DBCONFIG_ENABLE_VIEW, 1, nullptr);
    sqlite3_db_config(standards.files().handle(), SQLITE_DBCONFIG_TRUSTED_SCHEMA, 1, nullptr);
    const auto rowsOf = [](ado::SqliteServer& server, const QString& table) {
        QStringList out;
        const ado::Recordset rows = server.files().direct(("select * from " + table).toStdString());
        for (const ado::Row row : rows) {
            QStringList values;
            for (int i = 0; i < int(rows.columns().size()); ++i) values << row.text(i);
            // Rows are compared as texts, so view and table need the same order of columns.
            out << table + ": " + values.join(' ');
        }
        return out;
    };
    const auto named = [](ado::SqliteServer& server, const char* type) {
        return server.files().direct(
            std::string("select name from sqlite_master where name like 'SM~_WAGE~_%' "
                        "escape '~' and type='") +
            type + "' order by name");
    };
    // A file that is due to be written anew has former standards.
    if (file.files().direct("select 1 from sqlite_master where name='Written'").RecordCount() == 0 ||
        file.files().direct("select Mark from Written").RecordCount() == 0)
        return {};
    QStringList tables, out;
    for (const ado::Row row : named(file, "table")) tables << row.text(0);
    for (const ado::Row row : named(standards, "view")) {
        if (!tables.contains(row.text(0), Qt::CaseInsensitive)) continue;
        const QStringList rows = rowsOf(standards, row.text(0));
        const QSet<QString> written(rows.begin(), rows.end());
        // Both sides are read under the view's name, so their texts begin alike even where the
        // file spells it in another case.
        for (const QString& other : rowsOf(file, row.text(0)))
            if (!written.contains(other)) out << other;
    }
    return out;
}

void outdateFile(const QString& path) {
    ado::Connection file;
    file.OpenFile(path, ado::Connection::ReadWrite);
    // The rows stay readable; without a mark the next refresh finds a difference and replaces
    // them.
    file.Execute("delete from Written");
}

}  // namespace standards
