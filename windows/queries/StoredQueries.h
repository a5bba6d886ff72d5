#pragma once

#include <QString>
#include <QVector>

#include "ado/Connection.h"

namespace queries {

// A condition under the name that its user gave it.
struct NamedQuery {
    int id = 0;
    QString name, query;  // a key query
};

// The queries that a user keeps for a category of persons or units.
class StoredQueries {
  public:
    StoredQueries(ado::Connection& cn, const QString& category, const QString& user)
        : cn_(cn), category_(category), user_(user) {}
    QVector<NamedQuery> list() const;  // in the order in which they were made
    bool has(const QString& name) const;
    void save(const QString& name, const QString& query);  // replaces the one of this name
    void remove(int id);

  private:
    ado::Connection& cn_;
    QString category_, user_;
};

}  // namespace queries
