/*
 * Helpers that look tables up by name and build SQL from the columns they find. The copies compare
 * the columns of both tables and put only the shared ones into the statement, so tables of
 * different layout can be copied. Others word conditions that compare rows with regard to NULL, or
 * keep the wage buffers of a set in line with it.
 */
#include "common/Tables.h"

namespace common {

namespace {

// "db..T" -> "db..[T]"
QString named(const QString& table) {
    // The last point ends the database part; only what follows it is bracketed.
    const qsizetype point = table.lastIndexOf('.');
    return point < 0 ? bracketed(table) : table.left(point + 1) + bracketed(table.mid(point + 1));
}

// Those of the target that the source has too, in brackets.
QStringList sharedColumns(const QStringList& source, const QStringList& target) {
    QStringList out;
    for (const QString& column : target)
        if (source.contains(column, Qt::CaseInsensitive)) out << bracketed(column);
    return out;
}

QString selected(const QString& columns, const QString& table, const QString& where) {
    return "select " + columns + " from " + named(table) + (where.isEmpty() ? QString() : " where " + where);
}

}  // namespace

bool hasTable(ado::Connection& cn, const QString& table) {
    return cn.Columns(named(table)).has_value();
}

bool hasColumn(ado::Connection& cn, const QString& table, const QString& column) {
    // A missing table counts as one without columns, so the answer is false.
    return cn.Columns(named(table)).value_or(QStringList()).contains(column, Qt::CaseInsensitive);
}

QStringList columnsOf(ado::Connection& cn, const QString& table) {
    if (const std::optional<QStringList> known = cn.Columns(named(table)); known && !known->isEmpty())
        return *known;
    cn.Execute("select * from " + named(table));  // tells why it can't be read
    return {};
}

void dropWorkTable(ado::Connection& cn, const QString& table) {
    if (hasTable(cn, table)) cn.Execute("drop table " + bracketed(table));
}

QStringList tablesOfCategory(ado::Connection& cn, const QString& category) {
    // For "A001" the pattern is "A[0-9][0-9][0-9]A001", which finds A055A001. In LIKE a bare "_"
    // stands for any character, hence the "[_]" in the names of the buffers.
    const QString kind = category.left(1) == "A" ? "A" : "B", set = kind + "[0-9][0-9][0-9]" + category;
    QStringList out;
    for (const ado::Row row :
         cn.Execute("select name from sysobjects where xtype='U' and (name like ? or "
                    "name like ? or name like ? or name=?) order by name",
                    {set, "GZ[_]" + set, "GZ[_]CAL[_]" + set, kind + "media" + category}))
        out << row.text(0);
    return out;
}

QString copyStatement(ado::Connection& cn, const QString& from, const QString& to, const QString& where) {
    // The same list serves both sides, so values meet by name whatever the order of columns in the
    // tables.
    const QString list = sharedColumns(columnsOf(cn, from), columnsOf(cn, to)).join(',');
    return "insert into " + named(to) + "(" + list + ") " + selected(list, from, where);
}

void copyRows(ado::Connection& cn, const QString& from, const QString& to, const QString& where,
              const QVariantList& parameters) {
    cn.Execute(copyStatement(cn, from, to, where), parameters);
}

void copyRows(ado::Connection& source, const QString& from, ado::Connection& target, const QString& to,
              const QString& where, const QVariantList& parameters,
              const std::function<void(int rows)>& copied) {
    const QStringList columns = sharedColumns(columnsOf(source, from), columnsOf(target, to));
    // Three columns give "?,?,?," and, without the last comma, "?,?,?".
    const QString list = columns.join(','), marks = QString("?,").repeated(columns.size()).chopped(1);
    target.CopyRows("insert into " + named(to) + "(" + list + ") values(" + marks + ")", source,
                    selected(list, from, where), parameters, copied);
}

QVector<bool> findRows(ado::Connection& cn, const QStringList& queries) {
    if (queries.isEmpty()) return {};
    // For two queries: "select case when exists(q1) then 1 else 0 end,case when exists(q2) then 1
    // else 0 end". Column i answers query i.
    const ado::Recordset found =
        cn.Execute("select case when exists(" + queries.join(") then 1 else 0 end,case when exists(") +
                   ") then 1 else 0 end");
    QVector<bool> out;
    for (int i = 0; i < queries.size(); ++i) out << (found.row().integer(i) != 0);
    return out;
}

QString differ(const QString& one, const QString& other, const QStringList& columns) {
    // Without columns nothing differs.
    QStringList parts{"1=0"};
    for (const QString& column : columns) {
        const QString a = one + "." + bracketed(column), b = other + "." + bracketed(column);
        // In SQL 5<>NULL is unknown, not true, so a value against an empty one needs the two tests
        // that follow.
        parts << a + "<>" + b << a + " is null and " + b + " is not null"
              << a + " is not null and " + b + " is null";
    }
    return "(" + parts.join(" or ") + ")";
}

QString agree(const QString& one, const QString& other, const QStringList& columns) {
    QStringList parts{"1=1"};
    for (const QString& column : columns) {
        const QString a = one + "." + bracketed(column), b = other + "." + bracketed(column);
        // The brackets matter, as the parts are joined by "and", which binds more tightly than
        // "or".
        parts << "(" + a + "=" + b + " or " + a + " is null and " + b + " is null)";
    }
    return "(" + parts.join(" and ") + ")";
}

bool ensureSetBuffers(ado::Connection& cn, const SetTable& table) {
    if (table.isMain()) return false;
    for (const QString& buffer : {table.buffer(), table.calculation()})
        if (!hasTable(cn, buffer) && hasTable(cn, table.name()))
            cn.Execute("select * into " + buffer + " from " + table.name() + " where 0=1");
    return true;
}

void addSetColumn(ado::Connection& cn, const SetTable& table, const QString& column, const QString& type) {
    ado::Transaction transaction(cn);
    // Tables that are missing or have the column already are passed over, so a repeated call
    // changes nothing.
    for (const QString& name : {table.name(), table.buffer(), table.calculation(), table.kept()})
        if (hasTable(cn, name) && !hasColumn(cn, name, column))
            cn.Execute("alter table " + name + " add " + bracketed(column) + " " + type);
    transaction.commit();
}

}  // namespace common
