/*
 * Carries what a fresh SQLite file has beyond an existing one into the latter. bringUpToDate()
 * attaches the fresh file and, if there is one, the former, then runs Merge in a single
 * transaction. Merge goes table by table (columns, key, new rows, changed values) and makes views
 * and indexes afterwards, because they rest on the tables. The comparing of rows is done in SQL
 * across the attached schemas.
 */
#include <QStringList>

#include "ado/Overhaul.h"
#include "ado/SqliteServer.h"
#include "tsql/SqliteWriter.h"

namespace ado {

namespace {

QString quoted(const QString& name) {
    return '"' + QString(name).replace('"', "\"\"") + '"';
}

QString list(const QStringList& names) {
    QStringList out;
    for (const QString& name : names) out << quoted(name);
    return out.join(',');
}

// "a.k1=b.k1 and a.k2=b.k2"
QString joined(const QStringList& keys, const char* a, const char* b) {
    QStringList out;
    // arg() with all three at once replaces in a single pass, so a key name that itself contains
    // %1 stays as it is.
    for (const QString& key : keys) out << QString("%1.%3=%2.%3").arg(a, b, quoted(key));
    return out.join(" and ");
}

// One file. "fresh" and, when it is known, "former" are attached to it.
class Merge {
  public:
    Merge(Sqlite& file, bool hasFormer) : file_(file), hasFormer_(hasFormer) {}

    void run() {
        for (const Row row :
             run("select name,sql from fresh.sqlite_master where type='table' and name not like "
                 "'sqlite~_%' escape '~'"))
            table(row.text(0), row.text(1));
        for (const Row row : changed("view")) {
            // What was a table may be derived from others now.
            for (const Row former : run("select type from sqlite_master where name=? collate nocase and "
                                        "type in ('table','view')",
                                        {row.text(0)}))
                run("drop " + former.text(0) + " main." + quoted(row.text(0)));
            run(row.text(1));
        }
        // After the tables, as addKey() may have dropped one together with its indexes.
        for (const Row row : changed("index")) run(row.text(1));
    }

  private:
    Recordset run(const QString& sql, const QVariantList& parameters = {}) {
        return file_.direct(sql.toStdString(), parameters);
    }

    // Views are the suite's own and follow it; an index only has to be there.
    Recordset changed(const char* type) {
        // Gives what main lacks by name and, for views, also what has another text there. Indexes
        // that SQLite makes itself for keys have no sql and can't be created by a statement.
        return run(
            "select name,sql from fresh.sqlite_master f where type=? and sql is not null and not exists(select 1 "
            "from main.sqlite_master m where m.name=f.name collate nocase and (m.type='index' or m.sql=f.sql))",
            {type});
    }

    QStringList columns(const char* schema, const QString& table, const char* which = "1") {
        QStringList out;
        // A table that the schema doesn't have gives no rows, so an empty list also means that it
        // isn't there. "which" goes into the statement as it stands: pass only fixed conditions.
        for (const Row row :
             run(QString("select name from pragma_table_info(?,?) where ") + which, {table, schema}))
            out << row.text(0);
        return out;
    }

    void table(const QString& name, const QString& definition) {
        // Taken before any change: later it tells the columns that were there from those that
        // addColumns() has just made.
        const QStringList before = columns("main", name);
        // The stored text names no schema, so it creates the table in main.
        if (before.isEmpty())
            run(definition);
        else
            addColumns(name, before);
        if (!before.isEmpty()) addKey(name, definition);
        if (run("select 1 from fresh." + quoted(name) + " limit 1").RecordCount() == 0) return;

        const QStringList keys = columns("fresh", name, "pk>0 order by pk"),
                          former = hasFormer_ ? columns("former", name) : QStringList();
        if (keys.isEmpty()) return replaceUntouched(name, former);
        addRows(name, keys, !former.isEmpty());
        // Rows from addRows() already carry the fresh values, so only a table that was there
        // before needs these updates.
        for (const QString& column : columns("fresh", name, "pk=0"))
            if (!before.isEmpty()) updateColumn(name, keys, column, before, former);
    }

    void addColumns(const QString& table, const QStringList& before) {
        for (const Row row : run("select name,type,dflt_value from pragma_table_info(?,'fresh')", {table})) {
            if (before.contains(row.text(0), Qt::CaseInsensitive)) continue;
            // table_info tells no collation, so it is derived from the type again. The default is
            // SQL text with its quotes, such as 'A', and goes in unchanged.
            const auto type = tsql::typeFromText(row.text(1).toStdString());
            run("alter table main." + quoted(table) + " add column " + quoted(row.text(0)) + " " +
                row.text(1) + (type && type->isText() ? tsql::collate : "") +
                (row.isNull(2) ? QString() : " default " + row.text(2)));
        }
    }

    // A table can get a key that it hadn't before. Of rows with the same key the first one stays.
    void addKey(const QString& table, const QString& definition) {
        const QStringList own = columns("main", table), fresh = columns("fresh", table);
        // addColumns() has run, so main has at least the columns of fresh, and equal counts mean
        // the same columns. With one more of its own, say 6 against 5, the table isn't rebuilt,
        // since that column would be lost.
        if (columns("fresh", table, "pk>0").isEmpty() || !columns("main", table, "pk>0").isEmpty() ||
            own.size() != fresh.size())
            return;
        const QString name = quoted(table), all = list(fresh);
        run("create temp table WithoutKey as select " + all + " from main." + name + " order by rowid");
        run("drop table main." + name);
        run(definition);
        run("insert or ignore into main." + name + "(" + all + ") select " + all +
            " from temp.WithoutKey order by rowid");
        run("drop table temp.WithoutKey");
    }

    void addRows(const QString& table, const QStringList& keys, bool inFormer) {
        const QString columns = list(this->columns("fresh", table)), name = quoted(table);
        // Key 7, in fresh and former but not in main, stays away; key 8, only in fresh, is added.
        run("insert into main." + name + "(" + columns + ") select " + columns + " from fresh." + name +
            " n where not exists(select 1 from main." + name + " t where " + joined(keys, "t", "n") + ")" +
            (inFormer
                 ? " and not exists(select 1 from former." + name + " f where " + joined(keys, "f", "n") + ")"
                 : ""));
    }

    void updateColumn(const QString& table, const QStringList& keys, const QString& column,
                      const QStringList& before, const QStringList& former) {
        const QString name = quoted(table), value = quoted(column);
        // A column just added takes the fresh value in each row whose key fresh has. For an older
        // one all three files are joined: with former 5 and fresh 6, a 5 in main becomes 6 and a 9
        // stays. If former lacks the column, nothing changes. "is" also matches null with null,
        // and the binary collation lets a change of letter case count.
        if (!before.contains(column, Qt::CaseInsensitive))
            run("update main." + name + " as t set " + value + "=n." + value + " from fresh." + name +
                " n where " + joined(keys, "t", "n"));
        else if (former.contains(column, Qt::CaseInsensitive))
            run("update main." + name + " as t set " + value + "=n." + value + " from fresh." + name +
                " n,former." + name + " f where " + joined(keys, "t", "n") + " and " +
                joined(keys, "f", "n") + " and n." + value + " collate binary is not f." + value + " and t." +
                value + " collate binary is f." + value);
    }

    // Rows without a key can't be told apart, so such a table is taken or left as a whole.
    void replaceUntouched(const QString& table, const QStringList& former) {
        const QString name = quoted(table), all = list(former);
        const auto differs = [&](const char* a, const char* b) {
            return run(QString("select %1 from %2.%4 except select %1 from %3.%4 limit 1")
                           .arg(all, a, b, name))
                       .RecordCount() > 0;
        };
        // "except" finds only rows that the second table lacks, so it is needed both ways. Only
        // the columns of former are compared, as main may have got new ones by now. Without
        // former, only an empty table counts as untouched.
        const bool isUntouched = former.isEmpty()
                                     ? run("select 1 from main." + name + " limit 1").RecordCount() == 0
                                     : !differs("main", "former") && !differs("former", "main");
        if (!isUntouched) return;
        const QString columns = list(this->columns("fresh", table));
        run("delete from main." + name);
        run("insert into main." + name + "(" + columns + ") select " + columns + " from fresh." + name);
    }

    Sqlite& file_;
    bool hasFormer_;
};

}  // namespace

void bringUpToDate(const QString& path, const QString& fresh, const QString& former) {
    SqliteServer server(path, Connection::ReadWrite);
    Sqlite& file = server.files();
    file.direct("attach ? as fresh", {fresh});
    if (!former.isEmpty()) file.direct("attach ? as former", {former});
    // One transaction around everything: an error in some step never reaches the commit, so the
    // file doesn't stay half merged.
    const int level = file.begin();
    Merge(file, !former.isEmpty()).run();
    file.commit(level);
}

}  // namespace ado
