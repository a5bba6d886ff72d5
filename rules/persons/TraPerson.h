#pragma once

#include <QVector>
#include <functional>

#include "ado/Connection.h"
#include "common/PersonKeys.h"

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

// Moves persons by the rights of the connection's user. Each goes whole or stays as he was: his sets and his
// photo. Many go in one transaction; who can't go doesn't keep the others.
class TraPerson {
  public:
    // Settles the wage businesses of those who leave, or gives them up. Who stays after all keeps his, so it
    // may be called for somebody again. NotFiled ends the whole transfer.
    using Settle = std::function<void(const common::PersonKeys& leaving)>;
    TraPerson(ado::Connection& cn, const QString& typeId, Settle settle = {})
        : cn_(cn), typeId_(typeId), settle_(std::move(settle)) {}

    // To other places of their category. The rows of open wage businesses go along.
    QVector<Moved> Transfer(const QVector<Move>& moves);
    // Into another category, where they keep their places. Sets and fields that it lacks are kept for them
    // (common::KeptRows). Who has open wage businesses can't go: no business there knows them.
    enum Former { Delete, Retain };
    QVector<Moved> TransferTo(const QString& category, const QVector<common::PersonKey>& persons,
                              Former former);

  private:
    // Moves those from "first" up to "last", or writes why somebody can't go.
    using Step = std::function<void(qsizetype first, qsizetype last)>;
    enum MissingRight { ConcernsOne, ConcernsAll };
    void inPortions(QVector<Moved>& all, const Step& step, MissingRight missing);

    ado::Connection& cn_;
    const QString typeId_;
    const Settle settle_;
};

}  // namespace persons
