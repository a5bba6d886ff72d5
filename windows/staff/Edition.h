#pragma once

#include <QString>
#include <optional>
#include <vector>

#include "grid/RowpadSettings.h"

namespace staff {

class MainForm;

// A family of commands with its places in the menus. It lives as long as the window.
using Family = void (*)(MainForm&);
template <class Commands>
void family(MainForm& main) {
    new Commands(main);
}

// What makes a program of these windows.
struct Edition {
    std::vector<Family> families;
    QString rights = "FUNC_WORK";   // its functions begin so, but for those on units
    QString section = "Staffbook";  // of the settings file
    QString moduleCode = "PM";      // under which the user's choice of columns is kept
    bool hidesFields = true;        // those that the office leaves out of its lists
    bool offersNewTemplate = true;  // among the card templates
    bool offersFiling = true;       // of open wage businesses before persons move
    bool opensTemplate = false;     // the first one, where the user has set none
    // Of lists, offered in their options.
    std::optional<grid::RowpadLook> defaultLook = {};

    static Edition staffbook();
};

}  // namespace staff
