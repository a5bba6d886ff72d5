#pragma once

#include <QMap>
#include <QString>
#include <QVariant>
#include <memory>
#include <stdexcept>

#include "ado/Connection.h"
#include "common/Names.h"
#include "common/PersonKeys.h"

namespace common {

using Values = QMap<QString, QVariant>;  // field -> value
class WageAmounts;

// The unit, department or post of a person is no more: whoever chose it saw an older organisation.
struct PlaceGone : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Adds and removes rows of a set table by the suite's rules: IDs rise by 100, each person has one current
// row. Every call is one transaction. An ID is a place and changes when rows are put between others. In a
// main set it isn't asked for: a person (unit) has one row there.
class Records {
  public:
    Records(ado::Connection& cn, const SetTable& table) : cn_(cn), table_(table) {}

    // A new last row of the person (for unit sets: of the unit, with an empty person), which becomes the
    // current one; without values only when somebody fills it (writeChanges), or an empty wage would be his.
    int add(const PersonKey& key, const Values& values = {});
    // The same row for every person (unit) of a key query; answers how many got one. Whose current row is
    // being approved gets none.
    int addForAll(const QString& keyQuery, const Values& values);
    QString withoutOpen(const QString& keyQuery) const;  // key query of the others
    // Their current rows become former ones, and copies take their place; answers how many rows. Those that
    // are being approved stay as they are, and where a list shows only rows that meet a condition, the
    // others.
    int copyForAll(const QString& keyQuery, const QString& rows = {});
    // A new row before the given one. Without a free ID between the neighbours the person's rows are
    // renumbered.
    int insertBefore(const PersonKey& key, int id, const Values& values = {});
    // The same for a row that is there; in a main set, where each person has one row, it changes the order of
    // persons.
    int moveBefore(const PersonKey& key, int id, int before);
    // When the current row goes, the one with the greatest ID takes its place.
    void remove(const PersonKey& key, int id);
    void update(const PersonKey& key, int id, const Values& values);
    // All columns of one row, or of all that the person has; none when it's gone.
    ado::Recordset read(const PersonKey& key, int id) const;
    ado::Recordset readAll(const PersonKey& key) const;
    int currentId(const PersonKey& key) const;       // 0 = no row
    void makeCurrent(const PersonKey& key, int id);  // in place of the one that is

    // A new person in the main set, with the next number of the suite, or PlaceGone. Numbers: the database
    // that gives them, where this one is a copy.
    PersonKey addPerson(const QString& unit, const Values& values = {}, ado::Connection* numbers = nullptr) {
        const PersonKey key = nextPerson(unit, numbers);
        addPerson(key, values, numbers);
        return key;
    }
    // The same in two steps, for those who do more in one transaction: others would wait for their numbers.
    PersonKey nextPerson(const QString& unit, ado::Connection* numbers = nullptr);
    void addPerson(const PersonKey& key, const Values& values = {}, ado::Connection* numbers = nullptr);
    static void requirePlace(ado::Connection& cn, const Place& place);  // or PlaceGone
    static bool hasPlace(ado::Connection& cn, const QString& code);     // of a unit, department or post
    // The code that it has now; empty: it is no more.
    static QString presentPlace(ado::Connection& cn, const QString& code);
    // The key as it is now: a person whose unit got another code has kept his own, and units are followed.
    PersonKey present(const PersonKey& key) const;
    // Takes the person out of all sets of the category, its wage buffers and the media table.
    void removePerson(const PersonKey& key);
    bool hasOtherRows(const PersonKey& key) const;  // outside the main set

  private:
    QString rowCondition() const { return table_.keyIs() + (table_.isMain() ? "" : " and ID=?"); }
    QVariantList rowValues(const PersonKey& key, int id) const {
        return table_.isMain() ? table_.valuesOf(key) : table_.valuesOf(key) << id;
    }
    int greatestId(const PersonKey& key) const;
    int copyForSome(const PersonKeys& keys, const QString& rows);
    void supersede(const PersonKey& key);
    int freeIdBefore(const PersonKey& key, int& id);
    void write(const PersonKey& key, int id, const QString& status, const Values& values);
    Values complete(Values values);  // a new wage has its totals at once

    ado::Connection& cn_;
    SetTable table_;
    std::shared_ptr<const WageAmounts> wage_;  // read once it is needed
};

}  // namespace common
