#include "standards/StandardsFile.h"

#include <QCryptographicHash>

#include "common/Tables.h"
#include "standards/gzbz.h"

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
    const QStringList tables = writtenTables(database) << "ZZ_SYQ_POSITION"
                                                       << "zz_syq";
    for (const QString& table : tables) {
        const ado::Recordset rows = database.Execute("select * from " + table + " order by " +
                                                     common::columnsOf(database, table).join(','));
        for (const ado::Row row : rows)
            for (int i = 0; i < int(rows.columns().size()); ++i) hash.addData((row.text(i) + ',').toUtf8());
    }
    return hash.result().toHex();
}

// The kinds of staff whose wage a probation type pays.
constexpr std::pair<const char*, const char*> probations[]{
    {"JG_GWY_SYQ", "15"},  {"JG_JSGR_SYQ", "17"}, {"JG_PTGR_SYQ", "18"}, {"SY_XZGL_SYQ", "25"},
    {"SY_ZYJS_SYQ", "26"}, {"SY_JSGR_SYQ", "27"}, {"SY_PTGR_SYQ", "28"},
};

void writeProbations(ado::Connection& database, ado::Connection& file) {
    file.Execute("delete from SM_WAGE_SYQ_INFO");
    common::copyRows(database, "ZZ_SYQ_POSITION", file, "SM_WAGE_SYQ_INFO");
    gzbz wages(database);
    std::vector<QVariantList> rows;
    for (const auto& [type, kind] : probations)
        for (const ado::Row row : file.Execute("select XLCODE from SM_WAGE_SYQ_INFO where TYPEID=?", {type}))
            if (const int wage = wages.GetProbationWage(kind, row.text(0), {}, false, 0); wage > 0)
                rows.push_back({wage, type, row.text(0)});
    file.WriteRows("update SM_WAGE_SYQ_INFO set SYQMONEY=? where TYPEID=? and XLCODE=?", rows);
}

void write(ado::Connection& database, ado::Connection& file, const QString& mark) {
    ado::Transaction all(file);
    for (const QString& table : writtenTables(database)) {
        file.Execute("delete from " + table);
        common::copyRows(database, table, file, table);
    }
    writeProbations(database, file);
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

void outdateFile(const QString& path) {
    ado::Connection file;
    file.OpenFile(path, ado::Connection::ReadWrite);
    file.Execute("delete from Written");
}

}  // namespace standards
