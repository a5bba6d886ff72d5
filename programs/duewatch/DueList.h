#pragma once

#include <QStringList>
#include <vector>

#include "common/CodeBook.h"
#include "common/Rights.h"

namespace duewatch {

// Who was found due in a year, in words: one row a person, one text a column.
struct DueList {
    QStringList columns;
    std::vector<QStringList> rows;

    static QStringList columnsOf(const QString& category, const common::Rights& rights);
    // What the last check of that year found for the persons of a key query.
    static DueList read(ado::Connection& cn, const common::CodeBook& codes, const QString& category,
                        const common::Rights& rights, const QString& personQuery, int year);
    // With two tabs between the fields, so that columns of short texts stand below each other.
    QString text() const;
};

// "a, b,,A" gives "a,b": remarks once each, in their order.
QString distinctList(const QString& list);

}  // namespace duewatch
