#pragma once

#include "common/Rights.h"

namespace common {

// Who looks at the persons or units of a category, and what he may see of them. A session makes it; trees,
// lists, cards, queries, forms and rosters take it whole.
struct Viewer {
    ado::Connection* Cn = nullptr;
    QString UserName;
    Rights rights;   // nothing until somebody says more
    QString TypeID;  // category: "A…" persons, "C…" units and posts; empty: of no matter
    bool isAlone = false;  // he changes copies that belong to his business

    void setViewer(const Viewer& viewer) { *this = viewer; }
    bool isForUnits() const { return TypeID.startsWith('C', Qt::CaseInsensitive); }
    SetTable mainSet() const { return {isForUnits() ? "B001" : "A001", TypeID}; }
};

}  // namespace common
