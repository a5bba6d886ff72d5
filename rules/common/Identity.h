#pragma once

#include <QDate>

#include "common/Changes.h"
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
};

// Who else has the number that somebody gets, or his name and birthday then, in any category:
// "李梅（市人事局，机关公务员）". Whom the user may not see isn't named. "Typed" has what changes in main
// records of a category, by the codes of the persons.
QStringList othersLike(ado::Connection& cn, const Rights& rights, const SetTable& main,
                       const QMap<QString, Values>& typed);
// The same for the numbers of persons in a table (A0100, C0139) that meet a condition on one of its columns.
QStringList othersWithNumbers(ado::Connection& cn, const Rights& rights, const QString& table,
                              const QString& where);
// The same for changes in records of any set, and what can't be true of the numbers that they make:
// "身份证号应为 18位：123".
struct IdentityDoubts {
    QStringList mistakes, others;
};
IdentityDoubts identityDoubts(ado::Connection& cn, const Rights& rights, const QString& category,
                              const QVector<Change>& changes);

}  // namespace common
