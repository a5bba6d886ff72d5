#pragma once

#include "common/PersonKeys.h"

namespace common {

// The sets of a category's persons in two databases: the standard one, which keeps everybody, and the one of
// a connection, where wage businesses work on copies.
class PersonSets {
  public:
    PersonSets(ado::Connection& cn, const QString& standard, const QString& category);

    // The copies are then what the standard database has of these persons, buffers included. Others stay.
    // Answers the tables that aren't empty there.
    QStringList fetch(const PersonKeys& persons) const;
    void empty() const;  // nobody stays
    // The persons' buffers in the standard database become like the copies.
    void returnBuffers(const PersonKeys& persons) const;

    // Sets that businesses only read, such as the long one of assessments, needn't be copied: from now on
    // they are read where they are, and so are the other tables. An office's own formulas may write into some
    // on their way to a wage; these sets are still copied, and don't go back.
    void readInPlace(const QStringList& others, const QStringList& changedSets);
    QStringList tables() const { return written_ + changed_ + read_; }

  private:
    QStringList setsOf(const QString& table, const QString& column) const;
    QStringList tablesOf(const QStringList& sets) const;
    QStringList copies() const { return borrowed_ ? written_ + changed_ : tables(); }
    QString there(const QString& table) const { return bracketed(standard_) + ".." + table; }

    ado::Connection& cn_;
    const QString standard_, category_;
    const QStringList written_;  // by businesses
    QStringList changed_, read_;
    std::optional<ado::Borrowed> borrowed_;
};

}  // namespace common
