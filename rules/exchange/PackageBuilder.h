#pragma once

#include <QMap>
#include <QStringList>

#include "ado/Connection.h"
#include "common/Names.h"

namespace exchange {

using SetFields = QMap<QString, QStringList>;  // set -> fields

// Writes the sets of persons or units into a package, and those of a package into a database.
//
//   PackageBuilder builder{&cn, &package.cn(), "A001", keyQuery};
//   builder.BuildPackage();
struct PackageBuilder {
    ado::Connection* SourceConnection = nullptr;   // the database, also where it receives
    ado::Connection* PackageConnection = nullptr;  // an open package
    QString TypeId;                                // category
    QString Condition;         // a key query for the connection that is read; empty: everybody
    SetFields FieldList = {};  // what goes along, beside keys and names; empty: everything
    bool CurrentOnly = false;  // of sub-sets
    bool WithMedia = false;
    int Count = 0;  // of the persons: many rows tell how far they are, which has its price

    QString Sender() const;  // names of their units
    // The sets, with a list of their fields. Rows of open businesses stay, except in a package of everything.
    void BuildPackage() const;
    // Adds the persons with their settled rows. Takes only sets and fields that this database has. Nobody of
    // them may be here yet.
    void ReceivePackage() const;

    // The persons' rows of one table, under its own name. What the package lacks has no rows; rows whose keys
    // are nobody's, or stand there twice, are refused. With CurrentOnly only current ones.
    void pack(const QString& table) const { pack(table, {}, "1=1", rowsOf(table)); }
    void unpack(const QString& table, const QString& into) const;

  private:
    common::SetTable main() const { return common::SetTable::mainOf(TypeId); }
    QStringList sets() const;
    QString persons() const { return Condition.isEmpty() ? "1=1" : main().key() + " in (" + Condition + ")"; }
    int rowsOf(const QString& table) const;  // where many persons travel
    void pack(const QString& table, const QStringList& columns, const QString& where, int rows) const;
    void packSet(const QString& set, int rows) const;
};

// For the progress: a set takes as long as it has values, and photos, which come last, as long as all sets.
std::vector<double> weightsOf(ado::Connection& cn, const QStringList& tables, const QVector<int>& rows,
                              bool withMedia);

// Condition: a row belongs to no open business or approval.
QString isSettled(const QString& table = {});

}  // namespace exchange
