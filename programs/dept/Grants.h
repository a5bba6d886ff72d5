#pragma once

#include <QSet>
#include <QString>
#include <QStringList>
#include <QVector>

#include "ado/Connection.h"
#include "common/Rights.h"
#include "dept/Structure.h"

namespace dept {

class CodeChange;

// Who may use which nodes in one database: lists of codes in the rights of users and groups, and the users'
// own trees, in which the other nodes are grey.
class Grants {
  public:
    explicit Grants(ado::Connection& cn);

    // Rights go along with their nodes. Only who holds the new parent and had no right at all in what comes
    // there gets it whole; and who held a node with the unit above it loses it when it goes to one that he
    // doesn't hold. The trees follow with the change.
    void follow(const CodeChange& change, const QString& newParent);
    // New nodes belong to who holds their parent; at the top, to the user who makes them, or to the groups by
    // whose rights that user works. Parents come first.
    void add(const QVector<Node>& nodes, const QString& maker);
    void write();

  private:
    struct Grant {
        QString owner, column, list;  // a user or a group
        bool changed = false;
    };

    ado::Connection& cn_;
    QVector<Grant> grants_;  // without those that allow everything
    QStringList fresh_;      // codes of new nodes
};

// All trees of a database, grouped by what their users may use: many have the same rights.
std::vector<std::pair<common::Granted, QStringList>> treesByUnits(ado::Connection& cn);

}  // namespace dept
