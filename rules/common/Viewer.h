#pragma once

#include "common/Rights.h"

namespace common {

// Who looks at the persons or units of a category, and what he may see of them. A session makes it; trees,
// lists, cards, queries, forms and rosters take it whole.
struct Viewer {
    ado::Connection* Cn = nullptr;
    QString UserName;
    Rights rights;         // nothing until somebody says more
    QString TypeID;        // category: "A…" persons, "C…" units and posts; empty: of no matter
    bool isAlone = false;  // he changes copies that belong to his business
    QString changes = {};  // function that lets him change them, such as "FUNC_WORK_EDIT"; empty: nobody asks

    void setViewer(const Viewer& viewer) { *this = viewer; }
    bool isForUnits() const { return TypeID.startsWith('C', Qt::CaseInsensitive); }
    SetTable mainSet() const { return SetTable::mainOf(TypeID); }
    // His rights may have changed since a window asked for them: whoever writes asks again. Kind: T_Priv2 to
    // change rows of a set, T_Priv3 to add, T_Priv4 to delete. Throws PlaceGone, since what he sees is as
    // old.
    void requireStill(const SetTable& table, const QVector<PersonKey>& whose,
                      Granted Rights::*kind = &Rights::T_Priv2) const;
};

}  // namespace common
