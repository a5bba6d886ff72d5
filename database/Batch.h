#pragma once

#include <map>

#include "ado/Connection.h"

namespace database {

// Rows for many tables, kept by the statement that inserts them and written with one call for each.
class Batch {
  public:
    void add(const QString& insert, const QVariantList& row) { rows_[insert].push_back(row); }
    void write(ado::Connection& cn) {
        for (const auto& [insert, rows] : rows_) cn.WriteRows(insert, rows);
        rows_.clear();
    }

  private:
    std::map<QString, std::vector<QVariantList>> rows_;
};

}  // namespace database
