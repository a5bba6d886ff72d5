#pragma once

#include <QSet>
#include <QString>
#include <functional>

#include "dept/Structure.h"

namespace dept {

// The node that the commands of the window would work on.
struct Selection {
    Kind kind = Kind::Root;
    bool greyed = false;  // no right on the node
    bool hasChildren = false;
    bool hasFreeChild = false;      // a child that isn't greyed
    bool ownsSurroundings = false;  // rights on everything whose code a new code width would change
};

// Names of the menu items that may be used. "right" answers for a function code.
QSet<QString> enabledCommands(const Selection& selection,
                              const std::function<bool(const QString& function)>& right);

}  // namespace dept
