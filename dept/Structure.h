#pragma once

#include <QHash>
#include <QString>
#include <QStringList>
#include <QVector>

#include "platform/ado/Connection.h"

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
Node nodeOf(const ado::Row& row);  // of the organisation or a user's tree
QString unitFlag(Kind kind);       // as the trees store it

// Units stand under units, departments under units and departments, posts under departments.
bool mayStandUnder(Kind child, Kind parent);

// The organisation as it stands, read whole for one change. Codes that begin "UP" are set apart.
class Structure {
  public:
    explicit Structure(ado::Connection& cn);

    void add(const Node& node);
    bool has(const QString& code) const { return nodes_.contains(code); }
    const Node& node(const QString& code) const;        // also the root; throws for an unknown code
    QVector<Node> children(const QString& code) const;  // in their order
    QStringList subtree(const QString& code) const;     // the code first, then level by level
    bool isBelow(const QString& code, const QString& above) const;
    QString unitOf(const QString& code) const;  // the unit that the node is or belongs to

    // What stands behind the parent's code.
    static QString segment(const Node& node);
    static QString join(const QString& parent, const QString& segment);
    // The segment proposed for a new child: two above the greatest, "1" for the first, empty when the level
    // is full.
    QString nextSegment(const QString& parent) const;
    // Free segments for nodes that come from elsewhere. Under a childless parent they keep the given width.
    // Fewer than asked for when the level is full.
    QStringList freeSegments(const QString& parent, int count, int width) const;

  private:
    QHash<QString, Node> nodes_;
    QHash<QString, QStringList> children_;
};

}  // namespace dept
