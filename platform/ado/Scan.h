#pragma once

#include <sqlite3.h>

#include <QString>

namespace ado {

class Sqlite;

// How far one long statement is: SQLite counts the rows that it reads from a table's begin to its end, and
// its plan tells which tables these are.
class Scan {
  public:
    Scan(Sqlite& files, sqlite3_stmt* statement);
    void tell() const;  // to whom waits for it; while the statement runs

  private:
    static double rowsRead(Sqlite& files, const QString& sql);
    sqlite3_stmt* statement_;
    double rows_ = 0;
};

}  // namespace ado
