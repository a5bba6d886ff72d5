#pragma once

#include <QStringList>

#include "common/WorkTable.h"
#include "persons/TraPerson.h"

namespace transfer {

using common::Place;

// The persons whom an officer has chosen, and where each of them is to go. They stand in a work table with
// the columns of a main set, so that a tree can show them at their new places.
class Chosen {
  public:
    explicit Chosen(ado::Connection& cn);

    // Persons of a category who meet a condition on its main set. Those chosen before stay as they are, and
    // so does who is at the place already. Without a place they keep their own. Answers how many came.
    int add(const QString& category, const QString& condition, const Place& place = {});
    // Persons are named as they are before the move.
    void place(const QVector<common::PersonKey>& persons, const Place& place);
    void remove(const QVector<common::PersonKey>& persons);
    void clear();

    struct Person {
        persons::Move move;
        QString name;
        QString former;                 // the innermost code of the present place
        common::PersonKey key() const;  // in the table: his place there, and "unit.person" from before
        Place target() const { return {move.DesB0110, move.DesE0122, move.DesM9021}; }
    };
    QVector<Person> persons() const;  // in the order in which they were chosen
    Person last() const;
    int count() const;
    QString table() const { return table_; }
    QString keyQuery() const { return "select Joined from " + table_; }  // B0110+A0100, as they are now
    // Condition on a main set: who isn't among them.
    QString others() const { return "B0110+'.'+A0100 not in (select A0100 from " + table_ + ")"; }

  private:
    QVector<Person> read(const QString& query) const;
    ado::Connection& cn_;
    const common::WorkTable table_;
};

}  // namespace transfer
