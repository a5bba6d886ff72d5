#pragma once

#include <functional>

#include "common/Viewer.h"
#include "workbook/Workbook.h"

namespace reportkit {

// For whom a report is made, and from what.
struct Order {
    common::Viewer viewer;  // its category is of no matter
    QString AppPath;        // folder of the programs
    QString UnitCode;       // with the units below it: those whose codes begin so
    QString UnitName;
    int year = 0;          // of the assessment
    QString heading = {};  // of the register
    // Told for each person of each part of a list, and once in front of the first one.
    std::function<void(int part, int done, int persons)> progress = [](int, int, int) {};
    static constexpr double read = 0.7;  // how far a list is when all is read and the writing begins
};

// The template of a report: the office's own, else the one beside the programs.
workbook::Workbook openTemplate(const Order& order, const QString& name);

}  // namespace reportkit
