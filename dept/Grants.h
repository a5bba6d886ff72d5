#pragma once

#include <QSet>
#include <QString>
#include <QStringList>
#include <QVector>

#include "dept/Structure.h"
#include "platform/ado/Connection.h"

namespace dept {

class CodeChange;

// What a user may do by own right or that of a group, as it's stored now.
class UserRights {
  public:
    UserRights(ado::Connection& cn, const QString& user);
    bool mayUse(const QString& code) const { return allNodes_ || nodes_.contains(code); }
    bool mayUseAll() const { return allNodes_; }
    bool mayDelete(const QString& set) const;  // rows of a set
    bool allows(const QString& function) const;

  private:
    bool isAdministrator_, allNodes_;
    QSet<QString> nodes_;
    QStringList deletable_, functions_;
};

// Who may use which nodes in one database: lists of codes in the rights of users and groups, and the users'
// own trees, in which the other nodes are grey.
class Grants {
  public:
    explicit Grants(ado::Connection& cn);

    // Rights go along with their nodes. Only who holds the new parent and had no right at all in what comes
    // there gets it whole.
    void follow(const CodeChange& change, const QString& newParent = {});
    // New nodes belong to who holds their parent; at the top, to the user who makes them, or to the groups by
    // whose rights that user works. Parents come first.
    void add(const QVector<Node>& nodes, const QString& maker);
    void write();

  private:
    struct Grant {
        QString owner, column;  // a user or a group
        QStringList codes;
        bool changed = false;
    };
    ado::Connection& cn_;
    QVector<Grant> grants_;  // without those that allow everything
    QStringList opened_;     // codes that somebody gained
};

}  // namespace dept
