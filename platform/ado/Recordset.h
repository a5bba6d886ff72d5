#pragma once

#include <QDateTime>
#include <QString>
#include <QVariant>
#include <memory>
#include <vector>

#include "tsql/Types.h"

namespace ado {

class Rows;  // the values as read

// One row of a recordset. NULL reads as empty text, 0 or an invalid date; isNull tells.
class Row {
  public:
    Row(const Rows* rows, int row) : rows_(rows), row_(row) {}
    bool isNull(int column) const;
    QVariant value(int column) const;  // NULL: an invalid QVariant; dates as QDateTime
    QString text(int column) const;
    qint64 integer(int column) const;
    double number(int column) const;
    QDateTime date(int column) const;
    // Names without regard to letter case; an unknown one throws.
    bool isNull(const char* column) const { return isNull(find(column)); }
    QVariant value(const char* column) const { return value(find(column)); }
    QString text(const char* column) const { return text(find(column)); }
    qint64 integer(const char* column) const { return integer(find(column)); }
    double number(const char* column) const { return number(find(column)); }
    QDateTime date(const char* column) const { return date(find(column)); }
    QVariant value(const QString& column) const { return value(column.toUtf8().constData()); }
    QString text(const QString& column) const { return text(column.toUtf8().constData()); }

  private:
    int find(const char* column) const;
    const Rows* rows_;
    int row_;
};

// The rows of a query, read whole: they stay as they are while statements change or drop the table. Copies
// share them.
//
//   for (const ado::Row row : cn.Execute("select A0101 from A001A001 where B0110=?", {unit}))
//       names << row.text("A0101");
class Recordset {
  public:
    Recordset() = default;
    int State() const { return rows_ ? 1 : 0; }  // 0: the statement answered no rows, not even none
    int RecordCount() const;
    Row at(int index) const;  // from 0; throws when there is none
    Row row() const { return at(0); }
    bool hasSameValues(const Recordset& other) const;

    // Of the first row.
    bool isNull(const char* column) const { return row().isNull(column); }
    QVariant value(const QString& column) const { return row().value(column); }
    QString text(const char* column) const { return row().text(column); }
    qint64 integer(const char* column) const { return row().integer(column); }
    double number(const char* column) const { return row().number(column); }
    QDateTime date(const char* column) const { return row().date(column); }

    const std::vector<tsql::Column>& columns() const;
    QString columnName(int column) const;
    int columnIndex(const QString& name) const;  // -1: no such column

    class Iterator {
      public:
        Iterator(const Recordset* set, int at) : set_(set), at_(at) {}
        Row operator*() const { return set_->at(at_); }
        Iterator& operator++() { return ++at_, *this; }
        bool operator!=(const Iterator& other) const { return at_ != other.at_; }

      private:
        const Recordset* set_;
        int at_;
    };
    Iterator begin() const { return {this, 0}; }
    Iterator end() const { return {this, RecordCount()}; }

  private:
    friend class Connection;
    friend class Engine;
    friend class Sqlite;
    friend Recordset recordsetOf(const std::vector<tsql::Column>&, const std::vector<QVariantList>&);
    explicit Recordset(std::shared_ptr<const Rows> rows) : rows_(std::move(rows)) {}
    std::shared_ptr<const Rows> rows_;
};

}  // namespace ado
