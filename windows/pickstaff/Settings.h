#pragma once

#include <QString>

#include "common/Viewer.h"

namespace pickstaff {

enum SelectType { ConditionSelect = 0, DepartMentSelect = 1, ManureSelect = 2 };
enum CtlListStyle { splist = 0, spTree = 1 };

// What the host of a selection control sets, in any order. It counts from the next call that reads data.
struct Settings : common::Viewer {
    QString TblTemp;              // the selection table; "##…", "#…" or an ordinary table
    QString ConditionPower;       // the host's condition on the main set, "#$%&" stands for its name
    QString DepRange;             // department code, a pattern with "%", or "01$": the departments of unit 01
    bool NotAutoCurrDpt = false;  // False: only persons of the unit that the user works on

    QString FieldsScheme;  // display scheme: further columns and the order
    QString OrderFields;   // the host's own order, before that of the scheme
    QString CheckedScope;  // most persons that may be chosen: "30", or a share such as "0.5"

    CtlListStyle ListStyle = splist;  // from the next LoadPersons
    bool IsHaveCheck = false;         // check boxes, and a column Checked that tells who is chosen
    bool IsChecked = false;
    bool AutoUpdateChecked = false;  // a check is written at once, not with commitPickstaff
    bool ColumnOrder = false;        // a click on a column's head sorts
    bool ShowUM = true, ShowPeo = true, ShowStation = false;
    QString Notes, NotesName;  // a table (B0110A0100, Note) of what lists tell of somebody; their caption
    QString B0110Name, E0122Name, RootName;  // captions of unit, department and the tree's root
};

}  // namespace pickstaff
