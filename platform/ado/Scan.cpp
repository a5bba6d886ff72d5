#include "ado/Scan.h"

#include <QHash>
#include <QRegularExpression>
#include <QSet>

#include "ado/Error.h"
#include "ado/Sqlite.h"
#include "ado/Turn.h"

namespace ado {

Scan::Scan(Sqlite& files, sqlite3_stmt* statement) : statement_(statement) {
    try {
        rows_ = rowsRead(files, sqlite3_sql(statement));
    } catch (const Error& error) {
        if (error.number() == tsql::Stopped) throw;
        // A plan that can't be read: nobody is told how far it is, and that is all.
    }
    sqlite3_stmt_status(statement, SQLITE_STMTSTATUS_FULLSCAN_STEP, 1);
}

double Scan::rowsRead(Sqlite& files, const QString& sql) {
    static const QRegularExpression name("(\"[^\"]+\"\\.\"[^\"]+\") as (t\\d+)\\b"),
        scanned("^SCAN (t\\d+)\\b");
    QHash<QString, QString> tables;
    for (auto each = name.globalMatch(sql); each.hasNext();) {
        const auto table = each.next();
        tables[table.captured(2)] = table.captured(1);
    }
    double out = 0;
    QSet<qint64> repeated;        // what is asked for each row of another table
    QHash<qint64, double> loops;  // rows of the tables of a query so far: the next one is read for each
    for (const Row row : files.direct("explain query plan " + sql.toStdString())) {
        const qint64 step = row.integer(0), query = row.integer(1);
        const QString what = row.text(3);
        if (what.startsWith("CORRELATED") || repeated.contains(query)) repeated << step;
        const QString table = tables.value(scanned.match(what).captured(1));
        if (table.isEmpty() || repeated.contains(step)) continue;
        double& all = loops.emplace(query, loops.value(query, 1)).value();
        all *= files.direct("select max(rowid) from " + table.toStdString()).row().value(0).toDouble();
        out += all;
    }
    return out;
}

void Scan::tell() const {
    const double done = sqlite3_stmt_status(statement_, SQLITE_STMTSTATUS_FULLSCAN_STEP, 0);
    if (rows_ > 0) Turn::Part::advance(std::min(1.0, done / rows_));
}

}  // namespace ado
