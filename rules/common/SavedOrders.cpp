/*
 * Counts the persons whose wage orders wait in the A055 buffer of a category and words the result
 * for a question. The query gives a count for each Status2 mark and month; the map adds up those
 * with the same month and item, and its key order of year, month and item sorts the lines.
 * Buffered histories are left out.
 */
#include "common/SavedOrders.h"

#include <map>
#include <tuple>

#include "common/Names.h"
#include "common/Tables.h"
#include "common/TransferMark.h"

namespace common {

QStringList savedOrders(ado::Connection& cn, const QString& category, const QString& condition) {
    const QString orders = SetTable("A055", category).buffer();
    if (!hasTable(cn, orders)) return {};
    std::map<std::tuple<qint64, qint64, QString>, qint64> persons;  // each run of an item has its own mark
    for (const ado::Row row :
         cn.Execute("select Status2,year(A5545),month(A5545),count(distinct B0110+A0100) from " + orders +
                    " where not " + isHistory() + " and (" + condition +
                    ") group by Status2,year(A5545),month(A5545)"))
        if (const auto mark = BusinessMark::of(row.text(0)))
            persons[{row.integer(1), row.integer(2), mark->itemName}] += row.integer(3);
    QStringList out;
    for (const auto& [order, count] : persons) {
        const auto& [year, month, item] = order;
        // Without a year the whole bracket with the month is dropped.
        out << item + (year > 0 ? QString("（%1年%2月）").arg(year).arg(month) : QString()) +
                   QString("：%1 人").arg(count);
    }
    return out;
}

QString ordersOfDeleted(ado::Connection& cn, const QString& category, const QString& condition) {
    const QStringList orders = savedOrders(cn, category, condition);
    return orders.isEmpty() ? QString() : "\n\n还没有生效的工资业务也将删除：\n" + orders.join("\n");
}

}  // namespace common
