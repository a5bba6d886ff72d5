#pragma once

#include <QVector>
#include <functional>

#include "ado/Connection.h"
#include "common/Names.h"

namespace persons {

// A person, and the codes of the unit, department and post where he goes. The last two may be empty.
struct Move {
    common::PersonKey person;
    QString DesB0110, DesE0122, DesM9021;
};

// What became of a move.
struct Moved {
    common::PersonKey person;
    QString name;
    QString refusal;  // empty: he is there
};

// Moves persons by the rights of the connection's user. Each goes whole or stays as he was, in a transaction
// of his own: his sets and his photo.
class TraPerson {
  public:
    TraPerson(ado::Connection& cn, const QString& typeId) : cn_(cn), typeId_(typeId) {}
    std::function<void(int done)> progress = [](int) {};  // after each person

    // To other places of their category. The rows of open wage businesses go along.
    QVector<Moved> Transfer(const QVector<Move>& moves);
    // Into another category, where they keep their places. Sets and fields that it lacks are kept for them
    // (common::KeptRows). Who has open wage businesses can't go: no business there knows them.
    enum Former { Delete, Retain };
    QVector<Moved> TransferTo(const QString& category, const QVector<common::PersonKey>& persons,
                              Former former);

  private:
    ado::Connection& cn_;
    const QString typeId_;
};

}  // namespace persons
