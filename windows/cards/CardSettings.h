#pragma once

#include <QString>

#include "ado/Connection.h"
#include "common/Names.h"
#include "common/Viewer.h"

namespace cards {

enum Mode { Batch = 1, Adding, Editing, Viewing };

// What a card shows, for whom, and what may be done there. Hosts set the values in any order; they count from
// the next load.
struct CardSettings : common::Viewer {
    QString SetID;
    QString FunctionCode;  // "FUNC_WORK", "FUNC_UNITCARD": each has a default view

    Mode InputType = Viewing;
    QString B0110, A0100;    // whose record; after a new person was saved the new keys
    int ChildSetID = 0;      // ID of the one row of a sub-set to show; 0 = all, one after the other
    common::Place NodePath;  // of a new person
    // Where Cn is a copy: the database that gives him his number and keeps the views.
    ado::Connection* NumberCn = nullptr;
    QString E0122;  // his department, where nothing else is known
    // Who gets the row of a batch: a key query, or "UN" for everybody that the user may see; empty = nobody.
    QString BakAddWhere;

    QString PostCaption;                           // of the unit's field, which reads "单位"
    QString ForbidFieldsEmpty;                     // "A001.A0101,A001.A0141"
    QString ReadFieldsFilter, UpdateFieldsFilter;  // "A0101,A0107": not shown; not to be changed
    bool NeedsAllFields = false;                   // a view puts its own first and hides none

    bool EnteredAfter2005 = false,
         EnteredAfter2006 = false;  // told by a save: began to work after that reform

    bool AutoFieldCheck = false;  // checks the whole card before it's saved, not only what was typed
    bool UndoMode = true;
    bool IsContractField = false;      // tells the ChangeRecorder of linked fields
    bool AutoSave = true;              // Enter in the last box asks whether to save
    QString SavedText = "存盘成功！";  // what the user is told then
    bool MayPopupMnu = true;           // the right button opens the settings of the view

    common::SetTable table() const { return {SetID, TypeID}; }
    bool isMainSet() const { return SetID.mid(1) == "001"; }
    common::PersonKey person() const { return {B0110, isForUnits() ? QString() : A0100}; }
};

}  // namespace cards
