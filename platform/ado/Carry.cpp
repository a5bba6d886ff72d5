/*
 * Carries whole installations between a folder of SQLite files and a PostgreSQL server. On the way
 * up, lift() makes and fills the tables with Lift, then adds the views through a Connection, then
 * stores the .mdb files; on the way down, ServerOverhaul::carryInto() does the same with Landing.
 * An installation on the server is built under an unfinished name and renamed at the end, so an
 * interrupted run never leaves half of one under the real name. The rows of each table are counted
 * on both sides before it passes as carried.
 */
#include "ado/Carry.h"

#include <QDir>
#include <QDirIterator>
#include <QFile>
#include <QUrl>
#include <map>

#include "ado/Connection.h"
#include "ado/PostgresServer.h"
#include "ado/PostgresSetup.h"
#include "ado/SqliteServer.h"
#include "files/NewFile.h"
#include "tsql/PostgresNames.h"

namespace ado {

using tsql::ColumnDefinition;
using tsql::Expression;
using tsql::KeyDefinition;

namespace {

// A table as both databases can make it.
struct Shape {
    std::string name;
    std::vector<ColumnDefinition> columns;
    // A key without a name is the primary key; the others are unique and keep their names.
    std::vector<KeyDefinition> keys;
};

struct Database {
    QString name;
    bool isWorking;
    // Both sides use the lower-case name as the schema: “WageCalc” lies in wagecalc.
    std::string schema() const { return name.toLower().toStdString(); }
};

// Defaults travel as text unless the column is a date: a 0 becomes the text “0” of length 1.
tsql::ExpressionPtr constant(const std::string& text, const tsql::Type& type) {
    auto out = std::make_shared<Expression>();
    out->kind = Expression::Value;
    out->text = text;
    out->type = type.isDate() ? type : tsql::Type::text(int(text.size()));
    return out;
}

// The default “now” must stay a call. As a value it would freeze the moment of the transfer.
tsql::ExpressionPtr clock() {
    auto out = std::make_shared<Expression>();
    out->kind = Expression::Call;
    out->text = "getdate";
    out->type = tsql::Type::date();
    return out;
}

// --- a folder ---

std::vector<Database> databasesOf(Sqlite& files) {
    std::vector<Database> out;
    for (const Row row :
         files.direct("select name,working from main.\"~databases\" where file<>'' order by id"))
        out.push_back({row.text(0), row.integer(1) != 0});
    return out;
}

Shape shapeOf(Sqlite& files, const std::string& schema, const QString& table) {
    Shape out{table.toStdString(), {}, {}};
    // Sorted by the place in the key, which can differ from the order of the columns: with A as
    // second and B as first key column, the key is B, A.
    std::map<qint64, std::string> primary;
    const QVariantList place{table, QString::fromStdString(schema)};
    for (const Row row :
         files.direct("select name,type,\"notnull\",dflt_value,pk from pragma_table_info(?,?)", place)) {
        ColumnDefinition column{
            row.text(0).toStdString(),
            tsql::typeFromText(row.text(1).toStdString()).value_or(tsql::Type::text(8000)),
            row.integer(2) != 0, nullptr, false};
        const QString given = row.text(3);
        if (given.contains("tsql_getdate"))
            column.defaultValue = clock();
        else if (!given.isEmpty())
            if (const Recordset value = files.direct("select " + given.toStdString()); !value.row().isNull(0))
                column.defaultValue = constant(value.row().text(0).toStdString(), column.type);
        if (row.integer(4) > 0) primary[row.integer(4)] = column.name;
        out.columns.push_back(std::move(column));
    }
    if (!primary.empty()) {
        KeyDefinition& key = out.keys.emplace_back();
        for (const auto& [place, name] : primary) key.columns.push_back(name);
    }
    for (const Row row :
         files.direct("select name from pragma_index_list(?,?) where \"unique\" and origin='c'", place)) {
        KeyDefinition& key = out.keys.emplace_back(KeyDefinition{row.text(0).toStdString(), {}});
        for (const Row column :
             files.direct("select name from pragma_index_info(?,?) order by seqno", {row.text(0), place[1]}))
            key.columns.push_back(column.text(0).toStdString());
    }
    return out;
}

// Leaves out SQLite's own tables and those whose names begin with a tilde. The tilde is also the
// escape character, hence the double one. The rowid keeps the order in which the objects were
// made.
Recordset tablesIn(Sqlite& files, const std::string& schema, const char* type) {
    return files.direct(
        "select name from " + tsql::quoted(schema) + ".sqlite_master where type='" + type +
        "' and name not like 'sqlite~_%' escape '~' and name not like '~~%' escape '~' order by rowid");
}

// The text form of "copy": one line a row, columns between tabs.
void addEscaped(std::string& out, std::string_view text) {
    // Tab and newline separate columns and rows in this format and the backslash begins an escape,
    // so inside a value they must be written as two characters.
    for (const char c : text) {
        switch (c) {
            case '\\': out += "\\\\"; break;
            case '\t': out += "\\t"; break;
            case '\n': out += "\\n"; break;
            case '\r': out += "\\r"; break;
            default: out += c;
        }
    }
}

void addValue(std::string& out, sqlite3_stmt* row, int column, const tsql::Type& type) {
    const auto bytes = [&] {
        const void* data = sqlite3_column_blob(row, column);
        return std::string_view(static_cast<const char*>(data), size_t(sqlite3_column_bytes(row, column)));
    };
    if (sqlite3_column_type(row, column) == SQLITE_NULL) {
        // The mark for null, which keeps it apart from an empty text.
        out += "\\N";
    } else if (type.family() == tsql::Family::Binary) {
        // Two backslashes reach the server, and “copy” reads them as one; what is left is the hex
        // form of bytea. The bytes 1 and 175 go as \\x01af.
        out += "\\\\x";
        for (const unsigned char byte : bytes())
            out += "0123456789abcdef"[byte >> 4], out += "0123456789abcdef"[byte & 15];
    } else if (sqlite3_column_type(row, column) == SQLITE_FLOAT && !type.isText()) {
        const double value = sqlite3_column_double(row, column);
        const bool exact = type.family() == tsql::Family::Exact;
        // Fifteen digits drop the noise of binary fractions in exact numbers: 0.30000000000000004
        // goes as 0.3. Seventeen bring any other double back unchanged.
        out += QByteArray::number(value, 'g', exact ? 15 : 17).toStdString();
    } else {
        addEscaped(out, reinterpret_cast<const char*>(sqlite3_column_text(row, column)));
    }
}

// --- a server ---

std::vector<Database> databasesOf(Postgres& server) {
    std::vector<Database> out;
    const auto rows = server.run(
        "select name,working from suite.databases where schema not in ('master','tempdb') order by working desc,name");
    for (int i = 0; i < PQntuples(rows.get()); ++i)
        out.push_back({QString::fromStdString(textOf(rows.get(), i, 0)), textOf(rows.get(), i, 1) == "t"});
    return out;
}

std::string addressOf(const std::string& schema, const Shape& shape) {
    return tsql::storedTable(schema, shape.name);
}

std::string columnsOf(const Shape& shape) {
    std::string out;
    for (const ColumnDefinition& column : shape.columns)
        out += (out.empty() ? "" : ",") + tsql::quoted(tsql::storedName(column.name));
    return out;
}

long countOf(Postgres& server, const std::string& table) {
    return std::atol(PQgetvalue(server.run("select count(*) from " + table).get(), 0, 0));
}

// Its name already leads to a table of the standard database.
bool isShared(Postgres& server, const std::string& schema, const QString& name) {
    const auto found = server.run("select suite.relation(" + tsql::literal(schema) + "," +
                                  tsql::literal(name.toStdString()) + ") is not null");
    return textOf(found.get(), 0, 0) == "t";
}

class Lift {
  public:
    Lift(Sqlite& files, Postgres& server) : files_(files), server_(server) {}

    // The database has to exist on the server before isShared() can tell which of its table names
    // already lead elsewhere. Those are skipped, since their rows belong to the standard database.
    void database(const Database& each) {
        const std::string schema = each.schema();
        server_.run("select suite.make_database(" + tsql::literal(each.name.toStdString()) +
                    (each.isWorking ? ",true)" : ",false)"));
        noteRole(schema);
        for (const Row row : tablesIn(files_, schema, "table"))
            if (!isShared(server_, schema, row.text(0))) table(schema, shapeOf(files_, schema, row.text(0)));
    }

  private:
    void noteRole(const std::string& schema) {
        const std::string info = tsql::quoted(schema) + ".";
        // Looked up first, since not each database has this table and reading a missing one would
        // throw.
        if (files_.direct("select 1 from " + info + "sqlite_master where name='SuiteInfo'").RecordCount() ==
            0)
            return;
        for (const Row row : files_.direct("select Value from " + info + "SuiteInfo where Name='Role'"))
            server_.run("update suite.databases set role=" + tsql::literal(row.text(0).toStdString()) +
                        " where working and schema=" + tsql::literal(schema));
    }

    void table(const std::string& schema, const Shape& shape) {
        // The first step makes the bare table. The others wait until the rows are in and counted.
        const auto steps = tsql::postgresDialect().makeTable(schema, shape.name, shape.columns, shape.keys);
        server_.run(steps.front());
        const std::string source = tsql::quoted(schema) + "." + tsql::quoted(shape.name);
        const long rows = long(files_.direct("select count(*) from " + source).row().integer(0));
        try {
            if (rows > 0) fill(source, addressOf(schema, shape), shape);
        } catch (const Error&) {
            // One particular refusal is answered by adapting the table and copying again. “copy”
            // is a single statement, so the failed attempt left no rows that could now come twice.
            // Any other error ends the transfer.
            if (server_.state() != Postgres::firstCapital) throw;
            server_.run("select suite.take_capitals(" + tsql::literal(schema) + "," +
                        tsql::literal(shape.name) + ")");
            fill(source, addressOf(schema, shape), shape);
        }
        // Also notices a read from SQLite that broke off early, which fill() can't tell from the
        // last row.
        if (countOf(server_, addressOf(schema, shape)) != rows)
            throw Error(tsql::NotReached, "表“" + QString::fromStdString(shape.name) + "”没有完整地传送。");
        for (size_t i = 1; i < steps.size(); ++i) server_.run(steps[i]);
    }

    void fill(const std::string& source, const std::string& target, const Shape& shape) {
        // Values are matched by position: “select *” gives the columns in the order in which
        // shapeOf() read them.
        const Prepared rows = files_.prepare("select * from " + source);
        bool more = true;
        server_.copyIn("copy " + target + "(" + columnsOf(shape) + ") from stdin", [&](std::string& portion) {
            // Hands over rows in portions of about 64 KB, so a large table never lies in memory
            // whole. “more” remembers the end, because another step after the last row would start
            // the query again. The last rows still return true; the next call finds nothing to
            // add, and the empty portion ends the copy.
            while (portion.size() < 1 << 16 && more && (more = sqlite3_step(rows.get()) == SQLITE_ROW)) {
                for (size_t i = 0; i < shape.columns.size(); ++i) {
                    if (i) portion += '\t';
                    addValue(portion, rows.get(), int(i), shape.columns[i].type);
                }
                portion += '\n';
            }
            return !portion.empty();
        });
    }

    Sqlite& files_;
    Postgres& server_;
};

// A type of its own, so that carryInto() can name these views to the caller instead of passing
// over them.
struct NoQuery : Error {
    explicit NoQuery(const QString& view) : Error(tsql::Refused, "视图“" + view + "”不是一个查询。") {}
};

// A view whose table is gone can't be, and doesn't go along.
bool isReadable(Sqlite& files, const std::string& schema, const QString& view) {
    try {
        // With limit 0 no row is read, but SQLite has to resolve the view, which fails when a
        // table under it is missing.
        files.direct("select * from " + tsql::quoted(schema) + "." + tsql::quoted(view.toStdString()) +
                     " limit 0");
        return true;
    } catch (const Error&) {
        return false;
    }
}

// The administrator runs them, and everybody may have made some in the calculation database.
void addView(Connection& cn, const QString& name, const QString& text) {
    if (!tsql::isQuery(text.toStdString())) throw NoQuery(name);
    // A closing bracket in the name is doubled, or it would end the name: a]b is written [a]]b].
    cn.Execute("create view [" + QString(name).replace("]", "]]") + "] as " + text);
}

void storeFiles(const QString& folder, Postgres& server) {
    for (QDirIterator files(folder, {"*.mdb"}, QDir::Files, QDirIterator::Subdirectories); files.hasNext();) {
        QFile file(files.next());
        if (!file.open(QFile::ReadOnly)) throw Error(tsql::NotReached, "不能读文件：" + file.fileName());
        // The path below the folder, without the slash between: from /data/w/x/a.mdb in /data/w
        // remains x/a.mdb. carryInto() builds the path again from this name.
        const std::string name = file.fileName().mid(folder.size() + 1).toStdString();
        server.run("insert into suite.files values(" + tsql::literal(name) + ",'\\x" +
                   file.readAll().toHex().toStdString() + "')");
    }
}

// Everything but logins, into an empty installation.
void lift(const QString& folder, const QString& address, const ServerRules& rules) {
    SqliteServer source(folder);
    Sqlite& files = source.files();
    Postgres server(address, {}, {});
    // Saves waiting for the disk at each commit. A crash could lose the last commits, but at this
    // point the installation still has its unfinished name.
    server.run("set synchronous_commit=off");
    server.direct(rules.before.toStdString());
    // Nobody writes the folder meanwhile.
    const int level = files.begin();
    Lift carried(files, server);
    // The tables of all databases come before the first view, because a view may read from another
    // database than its own.
    for (const Database& each : databasesOf(files)) carried.database(each);
    {
        Connection cn;
        cn.Open({address, "master", "", ""});
        for (const Database& each : databasesOf(files)) {
            const std::string schema = each.schema();
            cn.setDefaultDatabase(each.name);
            // In the order in which they were made, since a view may rest on an earlier one.
            for (const Row row : files.direct("select name,sql from " + tsql::quoted(schema) +
                                              ".sqlite_master where type='view' order by rowid"))
                if (!isShared(server, schema, row.text(0)) && isReadable(files, schema, row.text(0)))
                    addView(cn, row.text(0),
                            QString::fromStdString(tsql::viewText(row.text(1).toStdString())));
        }
    }
    // Nothing was written to the folder; the transaction only kept others from changing it during
    // the transfer.
    files.rollback(level);
    storeFiles(folder, server);
    server.direct(rules.after.toStdString());
    // Gives the planner its statistics after so many new rows.
    server.direct("vacuum analyze");
}

// --- down ---

Shape shapeOf(Postgres& server, const std::string& schema, const std::string& table) {
    const std::string relation = "suite.relation(" + tsql::literal(schema) + "," + tsql::literal(table) + ")";
    Shape out{table, {}, {}};
    // The ordinality keeps the columns in their order. stored_name() leads from a column's name to
    // the one it has in the catalogue, where the null rule and the default are found.
    const auto columns = server.run(
        "select k.\"name\",k.\"type\",a.attnotnull,pg_get_expr(d.adbin,d.adrelid) from suite.columns_of(" +
        relation +
        ") with ordinality k(\"name\",\"type\",place) join pg_attribute a on a.attrelid=" + relation +
        " and a.attname=suite.stored_name(k.\"name\") left join pg_attrdef d on d.adrelid=a.attrelid and "
        "d.adnum=a.attnum order by k.place");
    for (int i = 0; i < PQntuples(columns.get()); ++i) {
        ColumnDefinition column{
            textOf(columns.get(), i, 0),
            tsql::typeFromText(textOf(columns.get(), i, 1)).value_or(tsql::Type::text(8000)),
            textOf(columns.get(), i, 2) == "t", nullptr, false};
        const std::string given = textOf(columns.get(), i, 3);
        if (given.find("getdate") != given.npos)
            column.defaultValue = clock();
        else if (!given.empty())
            column.defaultValue =
                constant(textOf(server.run("select (" + given + ")::text").get(), 0, 0), column.type);
        out.columns.push_back(std::move(column));
    }
    // The comment on a constraint holds the key as lines: its name, then its columns. A comment of
    // “K1”, “B0110”, “A0100” gives the key K1 over two columns; an empty first line stands for the
    // primary key.
    const auto keys = server.run(
        "select obj_description(oid,'pg_constraint') from pg_constraint where conrelid=" + relation +
        " and contype in ('x','u') order by oid");
    for (int i = 0; i < PQntuples(keys.get()); ++i) {
        const QStringList lines = QString::fromStdString(textOf(keys.get(), i, 0)).split('\n');
        KeyDefinition& key = out.keys.emplace_back(KeyDefinition{lines[0].toStdString(), {}});
        for (const QString& column : lines.mid(1)) key.columns.push_back(column.toStdString());
    }
    return out;
}

// Forms lie as texts among binary values.
Rows asStored(const Rows& rows) {
    Rows out(rows.columns());
    for (int row = 0; row < rows.count(); ++row)
        for (int i = 0; i < int(rows.columns().size()); ++i) {
            const Rows::Cell& cell = rows.cell(row, i);
            // Only kinds from Text upwards have bytes; null and numbers lie in the cell itself.
            const std::string_view bytes = cell.kind >= Rows::Text ? rows.bytes(cell) : std::string_view();
            // Binary content counts as text if it has no zero byte and comes through UTF-8
            // unchanged. The bytes E6 9D 8E are “李” and become text. FF turns into a replacement
            // character, differs after the round trip and stays binary.
            const bool isText = cell.kind == Rows::Binary && bytes.find('\0') == bytes.npos &&
                                QString::fromUtf8(bytes.data(), qsizetype(bytes.size())).toUtf8() ==
                                    QByteArray::fromRawData(bytes.data(), qsizetype(bytes.size()));
            switch (cell.kind) {
                case Rows::Null: out.addNull(); break;
                case Rows::Whole: out.addWhole(cell.whole); break;
                case Rows::Real: out.addReal(cell.real); break;
                default: out.addBytes(isText ? Rows::Text : cell.kind, bytes.data(), bytes.size());
            }
        }
    return out;
}

// Tables or views with their notes, those too that the database finds in another one: a folder needs copies.
Postgres::Result objectsOf(Postgres& server, const std::string& schema, char type) {
    // The third column is the relation's full name on the server. It is the source for copying,
    // since the table may lie in another schema than the one asked for.
    return server.run("select \"name\",suite.note(\"id\"::oid),\"id\"::oid::regclass from suite.objects(" +
                      tsql::literal(schema) + ") where \"xtype\"='" + type + "' order by \"id\"");
}

class Landing {
  public:
    Landing(Postgres& server, Sqlite& files) : server_(server), files_(files) {}

    void database(const std::string& schema) {
        const auto tables = objectsOf(server_, schema, 'U');
        for (int i = 0; i < PQntuples(tables.get()); ++i)
            table(schema, shapeOf(server_, schema, textOf(tables.get(), i, 0)), textOf(tables.get(), i, 2));
    }

  private:
    void table(const std::string& schema, const Shape& shape, const std::string& source) {
        std::vector<KeyDefinition> primary, others;
        // SQLite can take a primary key only when the table is made. The unique keys follow after
        // the rows, which saves keeping their indexes up to date during the filling.
        for (const KeyDefinition& key : shape.keys) (key.name.empty() ? primary : others).push_back(key);
        const tsql::Dialect& dialect = tsql::sqliteDialect();
        for (const std::string& step : dialect.makeTable(schema, shape.name, shape.columns, primary))
            files_.direct(step);
        fill(schema, shape, source);
        tsql::Table made;
        made.schema = schema;
        made.name = shape.name;
        for (const KeyDefinition& key : others)
            for (const std::string& step : dialect.addKey(key, made)) files_.direct(step);
    }

    void fill(const std::string& schema, const Shape& shape, const std::string& source) {
        std::vector<tsql::Column> columns;
        std::string marks;
        for (const ColumnDefinition& column : shape.columns) {
            columns.push_back({column.name, column.type});
            // Three columns give “?,?,?”.
            marks += marks.empty() ? "?" : ",?";
        }
        const std::string target = tsql::quoted(schema) + "." + tsql::quoted(shape.name);
        const Prepared insert = files_.prepare("insert into " + target + " values(" + marks + ")");
        // A cursor lives only inside a transaction, hence begin and commit around it.
        server_.run("begin");
        server_.run("declare c cursor for select " + columnsOf(shape) + " from " + source);
        // Fetches 2000 rows at a time to keep memory small, until a portion is empty: 4500 rows
        // come as 2000, 2000, 500 and 0.
        for (bool more = true; more;) {
            const auto part = server_.run("fetch 2000 from c");
            Rows rows(columns);
            for (int i = 0; i < PQntuples(part.get()); ++i) readRow(part.get(), i, rows);
            const Rows kept = asStored(rows);
            for (int i = 0; i < kept.count(); ++i) files_.run(insert.get(), kept, i);
            more = rows.count() > 0;
        }
        server_.run("commit");
        // A shortfall throws before the overhaul goes on, and the transaction in carryInto() is
        // then not committed.
        if (files_.direct("select count(*) from " + target).row().integer(0) != countOf(server_, source))
            throw Error(tsql::NotReached, "表“" + QString::fromStdString(shape.name) + "”没有完整地传送。");
    }

    Postgres& server_;
    Sqlite& files_;
};

std::vector<std::pair<QString, QString>> viewsOf(Postgres& server, const std::string& schema) {
    std::vector<std::pair<QString, QString>> out;
    const auto rows = objectsOf(server, schema, 'V');
    for (int i = 0; i < PQntuples(rows.get()); ++i) {
        const QString note = QString::fromStdString(textOf(rows.get(), i, 1));
        // The note has the view's text behind its first blank line; blank lines within the text
        // are kept.
        out.push_back({QString::fromStdString(textOf(rows.get(), i, 0)), note.section("\n\n", 1)});
    }
    return out;
}

}  // namespace

// The users whose logins lift() doesn't carry. SA is left out; the others can be handed to
// carryToServer() with passwords.
QStringList accountsOf(const QString& folder) {
    QStringList out;
    for (const Row row : SqliteServer(folder).files().direct(
             "select name from main.\"~logins\" where name<>'SA' order by name"))
        out << row.text(0);
    return out;
}

namespace {

std::string named(const QString& name) {
    return tsql::quoted(name.toStdString());
}

// A whole installation takes its name at the end. Until then this one says that somebody was interrupted.
QString nameOfUnfinished(const QString& office) {
    return office + "~new";
}

void dropUnfinished(Postgres& server, const QString& office) {
    // “force” ends connections still open to it, which would otherwise make the drop fail.
    server.direct("drop database if exists " + named(nameOfUnfinished(office)) + " with (force)");
}

void liftBeside(const QString& folder, const QString& address, const ServerRules& rules,
                const std::vector<Account>& accounts = {}) {
    const QString office = installationName(address);
    QUrl place(address);
    // Only the path of the address names the database, so server and user stay the same and “Wage”
    // becomes “Wage~new”.
    place.setPath("/" + nameOfUnfinished(office));
    prepareServerInstallation(place.toString(), office);
    lift(folder, place.toString(), rules);
    Postgres made(place.toString(), {}, {});
    // Stored under the office's own name, not the unfinished one, so the logins fit after the
    // rename.
    for (const Account& account : accounts) storeServerLogin(made, office, account.user, account.password);
}

}  // namespace

void carryToServer(const QString& folder, const QString& address, const std::vector<Account>& accounts,
                   const ServerRules& rules) {
    const QString office = installationName(address);
    // Connected to the database “postgres”, because one can't rename or drop the database one is
    // connected to.
    Postgres server(address, {}, {}, "postgres");
    // Must come before the first clear(), which also removes what bears the real name and would
    // hit a finished installation.
    if (hasServerInstallation(server, office))
        throw Error(tsql::Refused, "数据库服务器上已经有“" + office + "”。");
    const auto clear = [&] {
        dropUnfinished(server, office);
        removeServerInstallation(address);
    };
    // An unfinished database shows that an earlier run was interrupted. Its remains go first, or
    // the names would be taken.
    if (hasServerInstallation(server, nameOfUnfinished(office))) clear();
    server.direct("create role " + named(office) + " nologin");
    try {
        liftBeside(folder, address, rules, accounts);
        // The last step: before it, nothing bears the office's name but the role.
        server.direct("alter database " + named(nameOfUnfinished(office)) + " rename to " + named(office));
    } catch (...) {
        // Whatever went wrong, database and role are removed again, so that the next attempt
        // starts clean; the caller still gets the error.
        clear();
        throw;
    }
}

ServerOverhaul::ServerOverhaul(const QString& address)
    : address_(address), held_(std::make_unique<Postgres>(address, "", "")) {
    // Asks for the whole installation and gives up at once if a program holds it. held_ keeps this
    // connection open until commit() or the destructor.
    if (textOf(held_->run(keepOut).get(), 0, 0) != "t")
        throw Error(tsql::TimedOut, "还有程序正在使用此安装，请全部关闭后再试。");
    // A database to which anything is connected can't change its name at the end.
    const auto others = held_->run(
        "select string_agg(distinct coalesce(nullif(application_name,''),usename::text),'、') from pg_stat_activity "
        "where datname=current_database() and pid<>pg_backend_pid() and backend_type='client backend'");
    if (const std::string names = textOf(others.get(), 0, 0); !names.empty())
        throw Error(tsql::TimedOut,
                    "还有其他连接：" + QString::fromStdString(names) + "。没有做任何改动，请关闭后再试。");
}

ServerOverhaul::~ServerOverhaul() = default;

// Copies the server's installation into a new folder and returns the names of the views that are
// not queries and were left behind. The server is only read.
QStringList ServerOverhaul::carryInto(const QString& folder, const QString& password) {
    createInstallation(folder, password);
    Connection cn;
    cn.Open({folder, "master", "SA", password});
    const std::vector<Database> all = databasesOf(*held_);
    for (const Database& each : all)
        createDatabase(cn, each.name, each.isWorking ? Use::Working : Use::Archive);
    // Closed before the folder is opened directly below, so that the large transaction has no
    // second connection beside it.
    cn.Close();
    SqliteServer target(folder);
    Sqlite& files = target.files();
    // One transaction for the tables of all databases: it spares a write to disk for each
    // statement, and an exception on the way leaves no part of them committed.
    const int level = files.begin();
    for (const Database& each : all) Landing(*held_, files).database(each.schema());
    files.commit(level);
    // The views come after the commit, when this connection can see the tables.
    cn.Open({folder, "master", "SA", password});
    QStringList left;
    for (const Database& each : all) {
        cn.setDefaultDatabase(each.name);
        for (const auto& [name, text] : viewsOf(*held_, each.schema())) try {
                addView(cn, name, text);
            } catch (const NoQuery&) {
                left << name;
            } catch (const Error& error) {
                if (error.number() != tsql::Refused) throw;  // else its table is gone
            }
    }
    const auto beside = held_->run("select name,content from suite.files");
    for (int i = 0; i < PQntuples(beside.get()); ++i) {
        const QString file = folder + "/" + QString::fromStdString(textOf(beside.get(), i, 0));
        // Drops the file name and makes the folders above it: for w/x/a.mdb that is w/x.
        QDir().mkpath(file.section('/', 0, -2));
        files::writeFile(file, bytesOf(beside.get(), i, 1));
    }
    return left;
}

// Puts the folder's contents in the place of the running installation, which stays on the server
// under the name given as copy. Until the two renames at the end the old installation is
// untouched, so a failure while lifting costs nothing but the unfinished database.
void ServerOverhaul::commit(const QString& folder, const QString& copy, const ServerRules& rules) {
    const QString office = installationName(address_);
    Postgres server(address_, {}, {}, "postgres");
    dropUnfinished(server, office);
    liftBeside(folder, address_, rules);
    // A copy from an earlier overhaul would block the name. It goes only now, when the new
    // installation stands complete.
    server.direct("drop database if exists " + named(copy) + " with (force)");
    held_.reset();  // a database in use keeps its name
    // Both renames in one transaction: either the new installation takes the name or the old one
    // keeps it, and nobody finds the name missing in between. Afterwards the office's role can no
    // longer connect to the copy.
    server.direct("begin; alter database " + named(office) + " rename to " + named(copy) +
                  "; alter database " + named(nameOfUnfinished(office)) + " rename to " + named(office) +
                  "; revoke connect on database " + named(copy) + " from " + named(office) + "; commit");
}

}  // namespace ado
