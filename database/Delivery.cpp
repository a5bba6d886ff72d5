/*
 * Keeps compressed copies of the database and standards files in SuiteInfo. The constructor reads
 * both into memory, store() writes them through a connection, and unpack() turns one back into a
 * file.
 */
#include "database/Delivery.h"

#include <QFile>

#include "ado/Connection.h"
#include "common/Tables.h"
#include "database/Create.h"
#include "files/NewFile.h"

namespace database {

Delivery::Delivery(const QString& folder) {
    for (const QString& name : {QString(databaseFile), QString(standardsFile)}) {
        QFile file(folder + "/" + name);
        if (!file.open(QFile::ReadOnly)) throw ado::Error(tsql::NotReached, "不能读文件：" + file.fileName());
        files_.push_back({name, qCompress(file.readAll())});
    }
}

void Delivery::store(ado::Connection& cn) const {
    for (const File& file : files_) {
        // Deleting first leaves one row for each name, however often it is stored.
        cn.Execute("delete from SuiteInfo where Name=?", {file.name});
        cn.Execute("insert into SuiteInfo(Name,Content) values(?,?)", {file.name, file.packed});
    }
}

QString Delivery::unpack(ado::Connection& cn, const QString& name, const QString& folder) {
    if (!common::hasTable(cn, "SuiteInfo")) return {};
    const QByteArray packed = cn.value("select Content from SuiteInfo where Name=?", {name}).toByteArray();
    // No table, no row and no content all end in an empty path, and no file is written.
    if (packed.isEmpty()) return {};
    const QString path = folder + "/" + name;
    files::writeFile(path, qUncompress(packed));
    return path;
}

}  // namespace database
