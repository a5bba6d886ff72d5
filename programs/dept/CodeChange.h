#pragma once

#include <QString>
#include <QStringList>
#include <QVector>

#include "ado/Connection.h"
#include "dept/CodeText.h"
#include "dept/Structure.h"

namespace dept {

// A column in which codes stand.
struct CodeColumn {
    QString table, column;
    bool ofPersons;  // the table has person codes
};

// What becomes of the codes of an organisation in one change, and of everything that names them: trees, unit
// and person sets, buffers, working environments, conditions. Runs inside the caller's transaction.
class CodeChange {
  public:
    explicit CodeChange(const Structure& before) : before_(before) {}

    // The node and all below it get new codes, and the node a new parent and a place among its siblings; 0:
    // it keeps that.
    void move(const QString& code, const QString& newCode, const QString& newParent, int order = 0);
    // Persons and settings of the node now belong to another one. The node's own rows must be gone already.
    void merge(const QString& code, const QString& into);
    // The node and all below it are no more; nobody belongs to them.
    void revoke(const QString& code);

    // Looks up, in the database that holds all persons, who moves; then each database is changed alike.
    void prepare(ado::Connection& cn);
    // Rights, limits of businesses, stored queries, formulas. Answers the comparisons that can't follow.
    QStringList changeConditions(ado::Connection& cn) const;
    void apply(ado::Connection& cn) const;
    // The users' own trees come last: what is grey there follows from the new rights.
    void applyToTrees(ado::Connection& cn) const;

    enum Fate { Moved, Merged, Revoked };
    struct Place {
        QString code, newCode, parent;
        int level;
        QString unit, newUnit;  // to which the persons of the node belong
        bool isUnit;            // the new node: its persons have no department
        Fate fate;
        int order = 0;      // 0: as before
        QString left = {};  // the unit above it, when it goes to another one
    };
    const QVector<Place>& places() const { return places_; }  // parents first
    const Place* find(const QString& code) const;             // null: the code stays

  private:
    std::optional<QString> replacement(const NamedCode& named, bool isRight) const;
    bool isSettled(ado::Connection& cn, const OtherComparison& comparison) const;
    void add(const Place& place);
    void noteFormerCodes(ado::Connection& cn) const;
    void recode(ado::Connection& cn, const QString& table, const QString& column,
                const QString& more = {}) const;
    void recodeTree(ado::Connection& cn, const QString& tree, bool isAllowed) const;
    void movePersons(ado::Connection& cn, const QVector<CodeColumn>& units) const;

    const Structure& before_;
    int tops_ = 0;                 // nodes that change by themselves, not with one above them
    bool comesElsewhere_ = false;  // below another node than before
    bool areFree_ = true;          // nobody has the new codes yet
    QVariantList ends_;            // the first and the last of the codes
    bool isOneRange_ = false;      // one node moves, with all that lies between them
    QVector<Place> places_;
    QHash<QString, qsizetype> byCode_;
};

// Throws when open windows of others would take the node for the one that had the code before.
void requireUnknown(const Structure& structure, const QString& code, const QString& self = {});

// All trees of a database: the organisation and the copies of its users.
QStringList treeTables(ado::Connection& cn);

// Puts codes into the work table #Codes(code,place), for statements on many nodes. It holds one list at a
// time.
void listCodes(ado::Connection& cn, const QStringList& codes);

// Found in the catalogue so that new sets and buffers are never forgotten.
QVector<CodeColumn> codeColumns(ado::Connection& cn);

}  // namespace dept
