/*
 * Reads the records of one person that a history is built from. The category completes the table
 * names, and the person's keys are bound as parameters in each query.
 */
#include "postmove/HistoryReader.h"

namespace postmove {

ado::Recordset HistoryReader::main(const QString& columns) const {
    return cn_.Execute("select " + columns + " from A001" + category_ + " where B0110=? and A0100=?",
                       {key_.unit, key_.person});
}

ado::Recordset HistoryReader::reformed() const {
    return cn_.Execute(QString("select * from GT_A006") + category_ + " where B0110=? and A0100=?",
                       {key_.unit, key_.person});
}

// columns, set and date become part of the SQL text, so they must be fixed names. Rows without a
// date drop out either way; with Reform, 2006-07-01 is the first day that counts. The order is
// that of entry, not of date.
ado::Recordset HistoryReader::dated(const QString& columns, const char* set, const char* date,
                                    Since since) const {
    return cn_.Execute("select " + columns + "," + date + " from GT_" + set + category_ +
                           " where B0110=? and A0100=? and " + date +
                           (since == Reform ? ">'2006-06-30'" : " is not null") + " order by ID",
                       {key_.unit, key_.person});
}

// Of several results for one year the one entered last holds.
Assessments HistoryReader::assessments(int workingYear) const {
    Assessments found(workingYear);
    // Ordering by ID brings the latest entry for a year to setResult() last.
    for (const ado::Row row : cn_.Execute(QString("select year(KHSJ),KHJG from GT_A025") + category_ +
                                              " where B0110=? and A0100=? order by ID",
                                          {key_.unit, key_.person}))
        found.setResult(int(row.integer(0)), row.text(1));
    return found;
}

}  // namespace postmove
