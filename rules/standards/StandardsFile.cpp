#include "standards/StandardsFile.h"

#include <QCryptographicHash>

#include "common/Tables.h"

namespace standards {

namespace {

// The database has a view for each table of the file that is written from it.
QStringList writtenTables(ado::Connection& database) {
    QStringList out;
    for (const ado::Row row : database.Execute(
             "select name from sysobjects where xtype='V' and name like 'SM[_]WAGE[_]%' order by name"))
        out << row.text(0);
    return out;
}

// Tells two states of the standards apart.
QString markOf(ado::Connection& database) {
    QCryptographicHash hash(QCryptographicHash::Sha1);
    for (const QString& table : writtenTables(database)) {
        const ado::Recordset rows = database.Execute("select * from " + table + " order by " +
                                                     common::columnsOf(database, table).join(','));
        for (const ado::Row row : rows)
            for (int i = 0; i < int(rows.columns().size()); ++i) hash.addData((row.text(i) + ',').toUtf8());
    }
    return hash.result().toHex();
}

void write(ado::Connection& database, ado::Connection& file, const QString& mark) {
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

bool refreshFile(ado::Connection& installation) {
    const QString mark = markOf(installation), path = installation.file(fileName);
    ado::Connection file;
    file.OpenFile(path);
    if (file.value("select Mark from Written").toString() == mark) return false;
    file.OpenFile(path, ado::Connection::ReadWrite);
    write(installation, file, mark);
    return true;
}

QStringList strangeRows(ado::Connection& database, const QString& path) {
    ado::Connection file;
    file.OpenFile(path);
    if (!common::hasTable(file, "Written") ||
        file.value("select Mark from Written").toString() != markOf(database))
        return {};
    const auto rowsOf = [](ado::Connection& cn, const QString& table) {
        QStringList out;
        for (const ado::Row row : cn.Execute("select * from " + table)) {
            QStringList values;
            for (int i = 0; i < int(common::columnsOf(cn, table).size()); ++i) values << row.text(i);
            out << table + ": " + values.join(' ');
        }
        return out;
    };
    QStringList out;
    for (const QString& table : writtenTables(database)) {
        const QStringList rows = rowsOf(database, table);
        const QSet<QString> written(rows.begin(), rows.end());
        for (const QString& row : rowsOf(file, table))
            if (!written.contains(row)) out << row;
    }
    return out;
}

void outdateFile(const QString& path) {
    ado::Connection file;
    file.OpenFile(path, ado::Connection::ReadWrite);
    file.Execute("delete from Written");
}

}  // namespace standards
