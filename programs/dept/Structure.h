#pragma once

#include <QHash>
#include <QString>
#include <QStringList>
#include <QVector>

#include "ado/Connection.h"

namespace dept {

enum class Kind { Root, Unit, Department, Post };

inline constexpr auto rootCode = "UN";

struct Node {
    QString code, parent, name, shortName, addCode, type;
    QStringList aliases;  // five
    Kind kind = Kind::Unit;
    int level = 0;
    int order = 0;  // among its siblings
    bool hasChildren = false;
    bool allowed = true;  // may the user of this tree use it?
};
// Of the organisation or a user's tree. What is shown of a node needs these columns only, and a level may
// have thousands.
inline constexpr auto shownColumns = "code,pptr,description,dtype,codeid,unitflag,cptr,privilege";
Node shownNode(const ado::Row& row);
Node nodeOf(const ado::Row& row);
Node rootNode();
QString unitFlag(Kind kind);  // as the trees store it

// Units stand under units, departments under units and departments, posts under departments.
bool mayStandUnder(Kind child, Kind parent);

// The organisation as it stands, read whole for one change. Codes that begin "UP" are set apart.
class Structure {
  public:
    explicit Structure(ado::Connection& cn);

    void add(const Node& node);
    bool has(const QString& code) const { return nodes_.contains(code); }
    const Node& node(const QString& code) const;  // also the root; throws for an unknown code
    QStringList childCodes(const QString& code) const { return children_.value(code); }  // in their order
    QVector<Node> children(const QString& code) const;
    QStringList subtree(const QString& code) const;  // the code first, then level by level
    bool isBelow(const QString& code, const QString& above) const;
    QString unitOf(const QString& code) const;    // the unit that the node is or belongs to
    QString fullName(const QString& code) const;  // with that unit: each has an 办公室
    int nextOrder(const QString& parent) const;   // of a node that comes last there

    // Open windows of others show a node under the code that it had when they were opened. Nobody else gets
    // that one as long as they are at work.
    bool isOfAnother(const QString& code, const QString& self = {}) const;

    // What stands behind the parent's code.
    static QString segment(const Node& node);
    static QString join(const QString& parent, const QString& segment);
    // Free segments for new children: from two above the greatest on, then the gaps. Under a childless parent
    // they have the given width. Fewer than asked for when the level is full.
    QStringList freeSegments(const QString& parent, int count, int width = 1) const;

  private:
    QHash<QString, Node> nodes_;
    QHash<QString, QStringList> children_;
    bool isAlone_ = true;
    QHash<QString, QString> former_;  // codes given up lately, and the present ones of their nodes
};

}  // namespace dept
