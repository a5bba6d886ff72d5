#pragma once

#include <QDate>

#include "common/Records.h"
#include "common/Rights.h"

namespace common {

// Who somebody is, as his main record says.
struct Identity {
    QString name, number;  // that of his identity card
    QDate birthday;
    explicit Identity(const Values& main);

    QString mistake() const;  // what can't be true of the number; empty: nothing
    // Another name alone is a correction, and so is another number or birthday.
    bool isAnother(const Identity& other) const;
    // Who else has this number, or this name and birthday, in any category: "李梅（市人事局，机关公务员）".
    // Whom the user may not see isn't named.
    QStringList others(ado::Connection& cn, const PersonKey& himself, const Rights& rights) const;
};

}  // namespace common
