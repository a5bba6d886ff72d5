/*
 * Puts together one ordered query for the persons or units that a key query names, and fills a
 * list with its rows. The order is taken from a text file of the category, read anew at each call;
 * its entries are checked against the database first, so that the statement names just tables and
 * columns that are there. The rows are gathered under a progress window and reach the list in one
 * piece afterwards.
 */
#include "papers/PersonList.h"

#include <QApplication>
#include <QRegularExpression>

#include "ado/Turn.h"
#include "common/Tables.h"
#include "files/Files.h"
#include "start/SuiteConfig.h"
#include "start/dlgProgress.h"

namespace papers {

using common::SetTable;

namespace {

struct SortField {
    SetTable table;
    QString name;
    bool isAscending;
};

// A line that names no field of the category is passed over.
std::vector<SortField> sortFields(ado::Connection& cn, const SetTable& main) {
    static const QRegularExpression ends("[\r\n,]+");
    const QString file = files::findFile(start::SuiteConfig::AppPath(), main.category() + "Sort.TXT");
    std::vector<SortField> out;
    for (const QString& item : files::readText(file).remove('"').split(ends, Qt::SkipEmptyParts)) {
        // "A058&&%%E5803&&%%1" gives A058, E5803 and 1, which sorts downwards, as does whatever is
        // not "0".
        const QStringList parts = item.split("&&%%");
        const QString set = parts[0].trimmed().toUpper(), name = parts.value(1).trimmed();
        if (parts.size() < 3 || !common::isId(set)) continue;
        const SetTable table(set, main.category());
        if (common::hasTable(cn, table.name()) && common::hasColumn(cn, table.name(), name))
            out.push_back({table, name, parts[2].trimmed() == "0"});
    }
    return out;
}

}  // namespace

ado::Recordset readListed(ado::Connection& cn, const SetTable& main, const QString& keys) {
    const bool isOfUnits = main.isOfUnits();
    const QString table = main.name();
    QString from = table;
    QStringList order, joined{table};
    for (const SortField& field : sortFields(cn, main)) {
        const QString other = field.table.name();
        // However many fields of a set sort, it is joined once. The status is asked in the join
        // and not in the where, so that persons without a current row stay in the result.
        if (!joined.contains(other)) {
            joined << other;
            from += " left join " + other + " on " + main.same(other, table) + " and left(" + other +
                    ".Status,1)='1'";
        }
        order << other + "." + common::bracketed(field.name) + (field.isAscending ? "" : " desc");
    }
    // These settle the order of rows that are equal in the file's fields, and keep "order by" from
    // being empty when there is no file.
    order << table + ".B0110";
    if (!isOfUnits) order << table + ".E0122" << table + ".ID";
    const ado::Turn::Part reading(0, 0.9, ado::Turn::Part::OneStatement);
    return cn.Execute(QString(isOfUnits ? "select %1.B0110,'' A0100,%1.B0105 name"
                                        : "select %1.B0110,%1.A0100,%1.A0101 name")
                          .arg(table) +
                      " from " + from + " where " + main.key(table) + " in (" + keys + ") order by " +
                      order.join(','));
}

void showListed(start::PersonList& list, ado::Connection& cn, const SetTable& main, const QString& keys) {
    list.setPersons(start::withProgress("正在读取人员...", QApplication::activeWindow(), [&] {
        start::PersonList::Persons out;
        for (const ado::Row row : readListed(cn, main, keys))
            out.add(row.text("name").trimmed(), {row.text("B0110"), row.text("A0100")});
        return out;
    }));
}

}  // namespace papers
