#pragma once

#include <QString>
#include <QStringList>
#include <QVector>

#include "dept/Structure.h"
#include "platform/ado/Connection.h"

namespace dept {

// What becomes of the codes of an organisation in one change, and of everything that names them: trees, unit
// and person sets, buffers, rights, working environments. Runs inside the caller's transaction.
class CodeChange {
  public:
    explicit CodeChange(const Structure& before) : before_(before) {}

    // The node and all below it get new codes, and the node a new parent.
    void move(const QString& code, const QString& newCode, const QString& newParent);
    // Persons and settings of the node now belong to another one. The node itself must be gone already.
    void merge(const QString& code, const QString& into);

    // Looks up, in the database that holds all persons, who moves; then each database is changed alike.
    void prepare(ado::Connection& cn) const;
    void apply(ado::Connection& cn) const;
    void finish(ado::Connection& cn) const;

    struct Place {
        QString code, newCode, parent;
        int level;
        QString unit, newUnit;  // to which the persons of the node belong
        bool isUnit;            // the new node: its persons have no department
        bool merged;
    };
    const QVector<Place>& places() const { return places_; }  // parents first

  private:
    QString renamed(const QString& code, bool withMerged) const;
    QString list(const QString& codes) const;
    QString condition(const QString& sql, bool withMerged) const;
    void changeTexts(ado::Connection& cn) const;

    const Structure& before_;
    QVector<Place> places_;
    QHash<QString, qsizetype> byCode_;
};

// All trees of a database: the organisation and the copies of its users.
QStringList treeTables(ado::Connection& cn);

// Columns in which codes stand, found in the catalogue so that new sets and buffers are never forgotten.
struct CodeColumn {
    QString table, column;
    bool ofPersons;  // the table has person codes
};
QVector<CodeColumn> codeColumns(ado::Connection& cn);

// Takes codes out of a rights text ",01,0101,". One that loses its last code allows nothing; an empty one
// allows all.
QString withoutCodes(const QString& list, const QStringList& codes);

}  // namespace dept
