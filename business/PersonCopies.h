#pragma once

#include "business/BusinessSettings.h"

namespace business {

// The sets of a business's persons, buffers included, copied from the standard database into the calculation
// database. Only the buffers go back, and what is filed.
class PersonCopies {
  public:
    PersonCopies(ado::Connection& calculation, ado::Connection& standard, const BusinessSettings& settings);
    const QStringList& sets() const { return sets_; }  // of all businesses of the category

    // The copies then hold what the standard database has of the persons in a table (B0110, A0100), and
    // nobody else.
    void fetch(const QString& persons);
    void refresh() { fetch(settings_.mainTable().name()); }
    void empty();
    void saveBuffers(const QString& persons);
    // Another answer tells that somebody saved, reported or approved the persons' orders meanwhile.
    QString stamp(const QString& persons) const;
    // The passed rows of a mark settle in the standard database, behind the persons' current rows or in their
    // place.
    void file(const QString& mark, bool overwrite);

  private:
    ado::Connection& cn_;
    ado::Connection& standard_;
    const BusinessSettings& settings_;
    QStringList sets_;
};

}  // namespace business
