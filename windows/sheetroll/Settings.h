#pragma once

#include <QString>

#include "common/Viewer.h"

namespace sheetroll {

// Whose wage changes are listed, and from where.
struct Settings : common::Viewer {
    QString AppPath;  // folder of the template workbooks
    // Where all persons of the unit are, when Cn holds only those of a business. The summaries count them.
    ado::Connection* StandardCn = nullptr;
    bool IsApprove = false;   // rows that aren't filed yet count too
    bool isBusiness = false;  // everybody has a change, so who gets no line in a roster is named
    QString Condition;        // a query of joined keys; empty: everybody whom the user may see

    // Everything that a column "A058.E5805" reads, though its SQL may name other fields of the set.
    bool seesColumn(const QString& column, const QString& sql) const;

    // What stands for a set in statements, with an alias behind it.
    QString GetTableName(const QString& set, const QString& category) const;
    QString keyQuery(const QString& category) const;  // the persons of this category
};

}  // namespace sheetroll
