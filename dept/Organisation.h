#pragma once

#include <functional>

#include "dept/Structure.h"

namespace dept {

class CodeChange;

// What dragging one node onto another does.
enum class DragOperation { Merge = 0, Move = 1, Transfer = 2, Upgrade = 3, Downgrade = 4, None = 5 };

// Why the operation isn't possible; empty when it is.
QString refusal(const Structure& structure, DragOperation operation, const QString& source,
                const QString& target);

// May the user delete rows from this set of units?
using SetRight = std::function<bool(const QString& set)>;

// Builds and changes the organisation. Every call is one transaction over all databases of the installation
// in use and either throws with nothing changed or leaves every table that holds codes in step.
class Organisation {
  public:
    // The first database is the one that is read. New nodes belong to the rights of the user who makes them.
    Organisation(ado::Connection& cn, const QStringList& databases, const QString& user, SetRight mayDelete);

    Structure structure() const { return Structure(cn_); }
    QString GetMaxChildCode(const QString& parent) const { return structure().nextSegment(parent); }
    bool CheckCodesNumeric() const;  // False: a code holds something else than digits
    // Unit categories that a node of this kind can have: id and name.
    QVector<std::pair<QString, QString>> types(Kind kind) const;

    // "node" brings kind, code, names and type.
    void create(const QString& parent, const Node& node);
    // The code may change too; what lies below follows.
    void modify(const QString& code, const Node& node);
    // All siblings of the node get codes with a last part of this width.
    void changeCodeWidth(const QString& code, int width);

    bool UnitInUse(const QString& code) const;  // do persons belong to the node or anything below?
    // Revokes the node and everything below. Not with persons in it, nor when a unit set refuses to be
    // deleted from.
    void DeleteUnitData(const QString& code);

    void ChangeUnitOrder(const QString& code, const QString& sibling);  // takes the sibling's place
    // Persons and lower nodes go over, the node's own data are deleted.
    void MergeUnit(const QString& code, const QString& into);
    QString TransferUnit(const QString& code,
                         const QString& under);  // with everything below; answers the new code

    // Takes over the code system of another office, parents first: new nodes come, known ones take the new
    // names.
    void receive(const QVector<Node>& nodes);
    // Gives every node a row in the main set of its type. Answers the nodes whose type has no set.
    QStringList SyncUnitBaseSet();

  private:
    void everywhere(const std::function<void()>& step) const;
    void everywhere(const CodeChange& change, const std::function<void()>& step) const;  // which applies it
    void refuseWhileBusinessRuns() const;
    void refuseWithoutRight(const QString& code) const;
    Structure structureFor(DragOperation operation, const QString& source, const QString& target) const;
    void checkNode(const Structure& structure, const Node& node, const QString& self) const;
    void add(Structure& structure, Node node) const;
    void insertNode(const Node& node) const;
    void grant(const QString& code, const QString& parent) const;
    void grant(const CodeChange& moved) const;
    void removeNodes(const QStringList& codes) const;
    void setOrder(const QStringList& codes, int first) const;
    void markParents(const QStringList& codes) const;
    void rename(const Node& node) const;
    bool hasUnitData(const QString& code) const;

    ado::Connection& cn_;
    QStringList databases_;
    QString user_;
    SetRight mayDelete_;
};

}  // namespace dept
