#pragma once

#include <QSet>
#include <QString>
#include <QStringList>
#include <QVector>

#include "ado/Connection.h"
#include "common/Names.h"

namespace common {

// Names that a right covers: sets, fields, categories, units. A new one covers nothing.
class Granted {
  public:
    Granted() = default;
    Granted(const QStringList& names);
    static Granted everything();
    // A stored text: ",01,0102," or "('A001','A058')"; empty or "TRUE" covers everything.
    static Granted of(const QString& text);

    bool isEverything() const { return everything_; }
    bool isNothing() const { return !everything_ && names_.isEmpty(); }
    bool has(const QString& name) const { return everything_ || names_.contains(name.trimmed().toUpper()); }
    bool hasAny(const QString& prefix) const;  // some name that begins so
    QStringList names() const;                 // in capitals, sorted
    void add(const Granted& other);
    bool operator==(const Granted&) const = default;

  private:
    bool everything_ = false;
    QSet<QString> names_;
};

// Persons that a user may see: those of some units and departments who meet a condition on the main set,
// whose name reads "#$%&". An empty condition: all of them.
struct PersonGrant {
    Granted units;
    QString condition;
    bool operator==(const PersonGrant&) const = default;
};

// What a user may see and change. A new one allows nothing; where nobody is limited, say everything().
struct Rights {
    static Rights everything();
    // Those of a user and of the user's groups; nothing for somebody who is unknown.
    static Rights read(ado::Connection& cn, const QString& user);

    Granted OperPriv;                           // functions: "FUNC_WORK" …
    Granted TYPE_PRIV;                          // categories of persons and units
    Granted T_Priv, T_Priv2, T_Priv3, T_Priv4;  // sets to see, change, add to, delete from
    Granted F_Priv, F_Priv2;                    // fields to see and to change: "A001.A0107" or "A0107"
    QVector<PersonGrant> D_Priv;                // each holds whole: they aren't mixed
    QString DEP_TREE = "sr_department";  // table of the organisation tree, with what the user sees of it

    bool seesField(const QString& set, const QString& field) const;
    bool changesField(const QString& set, const QString& field) const;
    void requireWages() const;  // refuses whoever may not see them
    Granted units() const;      // units and departments that some grant names
    // Condition on a main set of persons or units, bracketed, with columns qualified by the table's name.
    // Empty: no restriction.
    QString clause(const SetTable& main) const;
    bool operator==(const Rights&) const = default;
};

// For many users at once what Rights::read(…).units() is for one.
std::vector<Granted> unitsOf(ado::Connection& cn, const QStringList& users);

}  // namespace common
