#pragma once

#include "business/BusinessSettings.h"
#include "business/Filing.h"
#include "common/PersonSets.h"

namespace business {

// The sets that businesses change, buffers included, of a business's persons: copied from the standard
// database into the calculation database, and the way back. Only buffers go back, and what is filed. The
// other sets, and those of units that the item's rule names, are read in the standard database.
class PersonCopies {
  public:
    PersonCopies(ado::Connection& calculation, ado::Connection& standard, const BusinessSettings& settings);
    const QStringList& sets() const { return sets_; }  // of all businesses of the category

    void open();   // nobody's are there
    void empty();  // the same once more
    // Copies these persons, also when they are there already; others stay.
    void fetch(const common::PersonKeys& persons);
    // Who of a few persons is found by a query of joined keys. In the standard database it would look at
    // everybody, so it is asked among their copies, which are gone afterwards.
    QVector<common::PersonKey> found(const QString& keyQuery, const common::PersonKeys& persons);
    // The same as "fetch" where a business begins with them.
    void begin(const common::PersonKeys& persons);
    // Another text once somebody wrote into the sets that they are from.
    QString version() const { return standard_.versionOf(copies_.tables()); }
    // Whose copies have another current row: the standard database has several, or none. A SELECT of joined
    // keys.
    QString repaired() const { return "select B0110A0100 from " + repaired_; }

    // Who isn't any more what he was when the business began: somebody changed his records, or saved,
    // reported or approved an order. What was computed rests on them, so these persons can't be saved or
    // filed. A SELECT of joined keys.
    QString changed(const common::PersonKeys& persons) const;
    void saveBuffers(const common::PersonKeys& persons);
    // The persons' rows of a mark settle behind their current rows, or take the place of these.
    void file(const common::PersonKeys& persons, const QString& mark, Filing filing);

  private:
    QStringList setsOfFormulas() const;
    QString there(const QString& table) const {
        return common::bracketed(standard_.DefaultDatabase()) + ".." + table;
    }
    void repair(const QStringList& tables, const common::PersonKeys& persons);
    void noteOrders(const common::PersonKeys& persons);

    ado::Connection& cn_;
    ado::Connection& standard_;
    const BusinessSettings& settings_;
    const QStringList sets_;
    common::PersonSets copies_;
    const common::WorkTable orders_;  // those that the standard database had when the business began
    const common::WorkTable repaired_;
};

}  // namespace business
