#include "common/Tables.h"

#include <QSet>

namespace common {

namespace {

// "db..T" -> "db..[T]"
QString named(const QString& table) {
    const qsizetype point = table.lastIndexOf('.');
    return point < 0 ? bracketed(table) : table.left(point + 1) + bracketed(table.mid(point + 1));
}

}  // namespace

bool hasTable(ado::Connection& cn, const QString& table) {
    const QString name = table.startsWith('#') ? "tempdb.." + bracketed(table) : named(table);
    return cn.value("select object_id(?)", {name}).isValid();
}

bool hasColumn(ado::Connection& cn, const QString& table, const QString& column) {
    const QString name = table.startsWith('#') ? "tempdb.." + bracketed(table) : named(table);
    return cn.value("select col_length(?,?)", {name, column}).isValid();
}

QStringList columnsOf(ado::Connection& cn, const QString& table) {
    const ado::Recordset rows = cn.Execute("select * from " + named(table) + " where 1=0");
    QStringList out;
    for (size_t i = 0; i < rows.columns().size(); ++i) out << rows.columnName(int(i));
    return out;
}

void dropWorkTable(ado::Connection& cn, const QString& table) {
    if (hasTable(cn, table)) cn.Execute("drop table " + bracketed(table));
}

void copyRows(ado::Connection& cn, const QString& from, const QString& to, const QString& where,
              const QVariantList& parameters) {
    QSet<QString> given;
    for (const QString& column : columnsOf(cn, from)) given << column.toLower();
    QStringList columns;
    for (const QString& column : columnsOf(cn, to))
        if (given.contains(column.toLower())) columns << bracketed(column);
    const QString list = columns.join(',');
    cn.Execute("insert into " + named(to) + "(" + list + ") select " + list + " from " + named(from) +
                   (where.isEmpty() ? QString() : " where " + where),
               parameters);
}

bool ensureSetBuffers(ado::Connection& cn, const SetTable& table) {
    if (table.isMain()) return false;
    for (const QString& buffer : {table.buffer(), table.calculation()})
        cn.Execute("if object_id('" + buffer + "') is null and not object_id('" + table.name() +
                   "') is null select * into " + buffer + " from " + table.name() + " where 0=1");
    return true;
}

void addSetColumn(ado::Connection& cn, const SetTable& table, const QString& column, const QString& type) {
    ado::Transaction transaction(cn);
    for (const QString& name : {table.name(), table.buffer(), table.calculation()})
        if (hasTable(cn, name) && !hasColumn(cn, name, column))
            cn.Execute("alter table " + name + " add " + bracketed(column) + " " + type);
    transaction.commit();
}

}  // namespace common
