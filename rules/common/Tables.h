#pragma once

#include <QString>
#include <QStringList>

#include "ado/Connection.h"
#include "common/Names.h"

namespace common {

// Names may carry their database: "Wage..A001A001", "tempdb..##x".
bool hasTable(ado::Connection& cn, const QString& table);
bool hasColumn(ado::Connection& cn, const QString& table, const QString& column);
QStringList columnsOf(ado::Connection& cn, const QString& table);
void dropWorkTable(ado::Connection& cn, const QString& table);  // if it's there

// Every table that has rows of a category's persons (units): sets, wage buffers and media.
QStringList tablesOfCategory(ado::Connection& cn, const QString& category);

// Inserts the rows of one table that meet the condition into another, column by column by name; what the
// target lacks is passed over.
void copyRows(ado::Connection& cn, const QString& from, const QString& to, const QString& where = {},
              const QVariantList& parameters = {});
// Its statement, for those who run it often.
QString copyStatement(ado::Connection& cn, const QString& from, const QString& to, const QString& where = {});

// The same between two connections, such as a database and a package. "Copied" is told how many rows came
// since the last time.
void copyRows(ado::Connection& source, const QString& from, ado::Connection& target, const QString& to,
              const QString& where = {}, const QVariantList& parameters = {},
              const std::function<void(int rows)>& copied = {});

// Which of the queries find a row: all of them in one question.
QVector<bool> findRows(ado::Connection& cn, const QStringList& queries);

// Condition: two rows, named by their aliases, differ in one of the columns. No value equals no value.
QString differ(const QString& one, const QString& other, const QStringList& columns);
// They agree in all of them, also where both are empty. "not differ" is never true then.
QString agree(const QString& one, const QString& other, const QStringList& columns);

// Empty copies GZ_… and GZ_CAL_… of a sub-set for wage businesses. False for a main set.
bool ensureSetBuffers(ado::Connection& cn, const SetTable& table);

// Adds a column to a set table and to those that must stay like it: its buffers and kept rows.
void addSetColumn(ado::Connection& cn, const SetTable& table, const QString& column, const QString& type);

}  // namespace common
