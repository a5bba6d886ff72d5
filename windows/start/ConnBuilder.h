#pragma once

#include <QString>

namespace start {

// Builds the text with which a connection opens.
class ConnBuilder {
  public:
    // Both kinds, 1 and 2, open the named database. Empty, after a message, when something is missing.
    QString BuildConnectionString(const QString& server, const QString& database, const QString& user,
                                  const QString& password, int kind = 1) const;
    QString PrepareSql(const QString& statement) const { return statement; }
};

}  // namespace start
