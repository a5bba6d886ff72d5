#pragma once

#include <QString>
#include <QStringList>

#include "common/Viewer.h"

namespace queries {

// The persons or units who meet all conditions, in the form that every caller of a query can take:
// "SELECT A001A001.B0110+A001A001.A0100 FROM A001A001 WHERE (…)". Empty conditions are passed over; columns
// are qualified with the main set's name.
QString keyQuery(const QString& category, const QStringList& conditions);
QString onlyOf(const QString& category, const common::PersonKey& key);  // one person or unit
// A condition: the key is among those of another key query. Empty for an empty one, which means everybody.
QString among(const QString& category, const QString& query);

// Who has a photo, and who has none.
QString photoQuery(const QString& category, bool withPhoto);

// Whom a user can see at a place of the organisation tree.
struct Scope : common::Viewer {
    QString treelocal = "1=1";  // condition on the main set, qualified with its name
    QString persons = {};       // key query: only those; empty: everybody there
    QString personsText = {};   // who they are, as the user reads it

    // Those among them whom a key query names; with an empty one all.
    QString condition(const QString& query = {}) const;  // on the main set
    QString keyQuery(const QString& query = {}) const;
};

}  // namespace queries
