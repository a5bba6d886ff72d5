#pragma once

#include <QStringList>

#include "ado/Connection.h"
#include "common/Names.h"

namespace exchange {

// Writes the sets of persons into a package, and those of a package into a database.
//
//   PackageBuilder builder{&cn, &package.cn(), "A001", keyQuery};
//   builder.BuildPackage();
struct PackageBuilder {
    ado::Connection* SourceConnection = nullptr;   // the database, also where it receives
    ado::Connection* PackageConnection = nullptr;  // an open package
    QString TypeId;                                // category
    QString Condition;                             // a key query for the connection that is read

    // All sets of the category, with a list of their fields.
    void BuildPackage() const;
    // Adds the persons with their settled rows. Takes only sets and fields that this database has, and checks
    // nothing: nobody of them may be here yet.
    void ReceivePackage() const;

    // The persons' rows of one table, under its own name. What the package lacks has no rows; rows whose keys
    // are nobody's, or stand there twice, are refused.
    void pack(const QString& table) const;
    void unpack(const QString& table, const QString& into) const;

  private:
    QStringList sets() const;
    QString persons() const { return "B0110+A0100 in (" + Condition + ")"; }
};

}  // namespace exchange
