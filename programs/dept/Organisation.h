#pragma once

#include <functional>

#include "common/Rights.h"
#include "dept/Structure.h"

namespace dept {

class CodeChange;

// What dragging one node onto another does.
enum class DragOperation { Merge = 0, Move = 1, Transfer = 2, Upgrade = 3, Downgrade = 4, None = 5 };

// Why the operation isn't possible; empty when it is.
QString refusal(const Structure& structure, DragOperation operation, const QString& source,
                const QString& target);

// Conditions that name changed codes in a way that can't follow, as left(B0110,4)='0101'. Nothing has changed
// yet.
class ConditionsStay : public std::runtime_error {
  public:
    explicit ConditionsStay(const QStringList& conditions);
    const QStringList conditions;
};

// Names here that a received file would replace: "0102 市第一中学 → 市人事局". Nothing has changed yet.
class NamesChange : public std::runtime_error {
  public:
    explicit NamesChange(const QStringList& names);
    const QStringList names;
};

// Builds and changes the organisation. Every call is one transaction over all databases of the installation
// in use and either throws with nothing changed or leaves every table that holds codes in step. What the user
// has no right to is refused.
class Organisation {
  public:
    // The first database is the one that is read.
    Organisation(ado::Connection& cn, const QStringList& databases, const QString& user);

    Structure structure() const { return Structure(cn_); }
    // The segment proposed for a new child; empty when the level is full. The first one leaves room for 99.
    QString GetMaxChildCode(const QString& parent) const {
        return structure().freeSegments(parent, 1, 2).value(0);
    }
    bool CheckCodesNumeric() const;  // False: a code holds something else than digits
    // Unit categories that a node of this kind can have: id and name.
    QVector<std::pair<QString, QString>> types(Kind kind) const;
    // Who belongs to the nodes or to anything below, and of them those whose category the user may use.
    struct Persons {
        int all = 0, movable = 0;
    };
    Persons count(const QStringList& codes) const;
    int persons(const QStringList& codes) const { return count(codes).all; }
    void requireEmpty(const QStringList& codes) const;  // throws when they have persons

    // From here on changes are made though some conditions can't follow. Before, they throw ConditionsStay.
    void leaveConditions() { leavesConditions_ = true; }

    // "node" brings kind, code, names and type.
    void create(const QString& parent, const Node& node);
    // The code may change too; what lies below follows.
    void modify(const QString& code, const Node& node);
    // A new code width changes the codes of the siblings and of all that lies below: are they all the user's
    // own?
    bool ownsSurroundings(const QString& code, const common::Granted& own) const;
    // All siblings of the node get codes with a last part of this width. Answers the node's new code.
    QString changeCodeWidth(const QString& code, int width);
    // Revokes the nodes and everything below. Not with persons in it, nor when a unit set refuses to be
    // deleted from.
    void DeleteUnitData(const QStringList& codes);

    void ChangeUnitOrder(const QString& code, const QString& sibling);  // takes the sibling's place
    // Persons and lower nodes go over, the node's own data are deleted.
    void MergeUnit(const QString& code, const QString& into);
    QString TransferUnit(const QString& code,
                         const QString& under);  // with everything below; answers the new code

    // Takes over the code system of another office, parents first: new nodes come, known ones take the new
    // names, if these are the ones agreed to; else it throws NamesChange. What is empty there stays as it is.
    // Answers the nodes whose type has no set at all, and what lies below them.
    QVector<Node> receive(const QVector<Node>& nodes, const QStringList& agreed = {});

  private:
    void everywhere(const std::function<void()>& step) const;
    QStringList prepare(CodeChange& change) const;
    void carryOut(CodeChange& change, const QStringList& parents, const QString& newParent,
                  const std::function<void()>& step) const;
    void apply(const CodeChange& change) const;
    void refuseWhileBusinessRuns() const;
    void requireNodes(const Structure& structure, const QStringList& codes) const;
    void requireDeletion(const QStringList& codes) const;
    Structure structureFor(DragOperation operation, const QString& source, const QString& target) const;
    void checkNode(const Structure& structure, const Node& node, const QString& self) const;
    void place(Structure& structure, Node& node) const;
    void store(const QVector<Node>& nodes) const;
    QVector<common::SetTable> mainSets() const;
    void fillMainSets() const;
    QVector<Node> withoutSet() const;
    void removeNodes(const QStringList& codes) const;
    void setOrder(const QStringList& codes) const;
    void markParents(const QStringList& codes) const;

    ado::Connection& cn_;
    QStringList databases_;
    QString user_;
    bool leavesConditions_ = false;
};

}  // namespace dept
