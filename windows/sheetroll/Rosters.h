#pragma once

#include <QString>
#include <vector>

#include "sheetroll/Career.h"

namespace sheetroll {

// Columns of the sheet that stand side by side. Person: only on a person's first line; assessments: on all
// lines.
struct Columns {
    int first;  // 1 is the serial number
    Group group;
    const char* fields;  // "-" leaves a column empty
};

struct Caption {
    int row, column;
    const char* text;
};

// {Y} in a text stands for the roster's year, {Y-1} and {Y-2} for those before.
struct Roster {
    RosterType type;
    const char* category;
    const char* form;  // template workbook
    const char* name;  // of the finished workbook
    int unitRow, firstRow;
    std::vector<Caption> captions;
    QStringList reasons;  // of the changes that it lists; none: of all
    const char* grade;    // fields of the wage set that tell a change
    const char* step;
    std::vector<Columns> columns;
};

Roster rosterOf(RosterType type, int year);
QString withYears(QString text, int year);

// How a field is read: its SQL, with "r" for the row that it belongs to and {A007} for the table of another
// set, and its class of codes when the dictionary doesn't tell.
struct Field {
    QString sql, codes;
};
Field fieldOf(const QString& name);

}  // namespace sheetroll
