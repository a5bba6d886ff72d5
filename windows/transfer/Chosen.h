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
    // A person's key here is "unit.person", from before the move.
    void place(const QStringList& keys, const Place& place);
    void remove(const QStringList& keys);
    void clear();

    struct Person {
        persons::Move move;
        QString name;
        QString former;  // the innermost code of the present place
        QString key() const { return move.person.unit + "." + move.person.person; }
        Place target() const { return {move.DesB0110, move.DesE0122, move.DesM9021}; }
    };
    QVector<Person> persons() const;  // in the order in which they were chosen
    int count() const;
    QString table() const { return table_; }
    QString keyQuery() const { return "select Joined from " + table_; }  // B0110+A0100, as they are now
    // Condition on a main set: who isn't among them.
    QString others() const { return "B0110+'.'+A0100 not in (select A0100 from " + table_ + ")"; }

  private:
    QString listed(const QStringList& keys) const;
    ado::Connection& cn_;
    const common::WorkTable table_;
};

}  // namespace transfer
