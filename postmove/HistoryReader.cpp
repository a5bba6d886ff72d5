/*
 * Reads one person's records by the two key columns, from tables whose names end in the category.
 * The key travels as parameters, while column lists, set names and the category become part of the
 * statement's text.
 */
#include "postmove/HistoryReader.h"

namespace postmove {

ado::Recordset HistoryReader::main(const QString& columns) const {
    return cn_.Execute("select " + columns + " from A001" + category_ + " where B0110=? and A0100=?",
                       {key_.unit, key_.person});
}

ado::Recordset HistoryReader::reformed() const {
    return cn_.Execute("select * from GT_A006" + category_ + " where B0110=? and A0100=?",
                       {key_.unit, key_.person});
}

ado::Recordset HistoryReader::dated(const QString& columns, const char* set, const char* date,
                                    const QDate& after) const {
    // The date column %2 is selected, compared and sorted on. A record dated on the day in after
    // itself is left out, as is one without a date.
    return cn_.Execute(QString("select %1,%2 from GT_%3%4 where B0110=? and A0100=? and %2>? order by %2,ID")
                           .arg(columns, date, set, category_),
                       {key_.unit, key_.person, after});
}

// Of several results for one year the one entered last holds.
Assessments HistoryReader::assessments(int workingYear) const {
    Assessments found(workingYear);
    for (const ado::Row row : cn_.Execute(
             "select year(KHSJ),KHJG from GT_A025" + category_ + " where B0110=? and A0100=? order by ID",
             {key_.unit, key_.person}))
        found.setResult(int(row.integer(0)), row.text(1));
    return found;
}

}  // namespace postmove
