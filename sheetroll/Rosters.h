#pragma once

#include <QString>
#include <vector>

#include "sheetroll/Career.h"

namespace sheetroll {

struct Column {
    int number;                   // in the sheet; 1 is the serial number
    Group group;                  // Person: on a person's first line; assessments: on all lines
    const char* field;            // tells whence the value comes, and the class of a code
    const char* value = nullptr;  // SQL in place of the field itself
    const char* codes = nullptr;  // a class that the dictionary doesn't tell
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
    int firstRow;
    std::vector<Caption> captions;
    QStringList reasons;  // of the changes that it lists; none: of all
    int firstYear;        // records before it don't matter
    const char* grade;    // SQL on the wage set; {A055} is the set of orders
    const char* step;
    std::vector<Column> columns;
};

Roster rosterOf(RosterType type, int year);
QString withYears(QString text, int year);

}  // namespace sheetroll
