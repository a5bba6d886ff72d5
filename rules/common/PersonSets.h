#pragma once

#include "common/PersonKeys.h"

namespace common {

// The sets of a category's persons in two databases: the standard one, which keeps everybody, and the one of
// a connection, where wage businesses work on copies.
class PersonSets {
  public:
    PersonSets(ado::Connection& cn, const QString& standard, const QString& category);

    // The copies are then what the standard database has of these persons, buffers included. Others stay.
    void fetch(const PersonKeys& persons) const;
    void remove(const PersonKeys& persons) const;
    void empty() const;  // nobody stays
    // The persons' buffers in the standard database become like the copies.
    void returnBuffers(const PersonKeys& persons) const;

  private:
    QStringList written() const;
    QStringList tablesOf(const QStringList& sets) const;
    QStringList copies() const;
    QString differing(const QString& table, const PersonKeys& persons) const;
    QStringList setsOf(const QString& table, const QString& column) const;
    QString there(const QString& table) const { return standard_ + ".." + table; }

    ado::Connection& cn_;
    QString standard_, category_;
};

}  // namespace common
