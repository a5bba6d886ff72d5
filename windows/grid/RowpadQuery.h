#pragma once

#include <QString>
#include <QStringList>
#include <vector>

#include "common/Changes.h"
#include "grid/RowpadSettings.h"

namespace grid {

// The statements of a grid for its settings: which rows, in which order, and the values of one row.
class RowpadQuery {
  public:
    RowpadQuery() = default;
    // Columns: the fields of the set to read.
    RowpadQuery(const RowpadSource& settings, const QVector<common::Field>& columns);

    // B0110, A0100, ID of all rows and the values of the group fields, or in a sub-set that has its usual
    // order the number of the person. Unit sets have no A0100: an empty text stands there.
    QString keys() const;
    // The same for one person, with his unit and code as parameters. Only where the order is the usual one.
    QString keysOfPerson() const;
    QString firstKeys(int count) const;
    // The same, found at once where nearly each person has a row: it asks only for the first persons, so a
    // shorter answer says nothing. Empty: the order is another one.
    QString keysOfFirst(int count) const;
    QString count() const { return "SELECT COUNT(*)" + from_ + where_; }
    // Columns of keys() by whose numbers the rows are still to be sorted: quicker than the database does it.
    const std::vector<int>& numberOrder() const { return numberOrder_; }
    bool hasPlaces() const { return numberOrder_.size() > 1; }  // keys() tells the number of the person
    // The person's name and the columns of one row, whose key gives the parameters.
    const QString& row() const { return row_; }
    QVariantList parameters(const common::RowKey& row) const;
    int valueCount() const { return valueCount_; }  // in front; the whole row may follow as it's stored
    common::RowMark markOf(const ado::Recordset& row) const;  // 0: its key is enough
    bool isMain() const { return isMain_; }
    // All rows with all columns as one query, with "ORDER BY" once at its end.
    const QString& full() const { return full_; }
    // Of the whole set, whatever is shown of it: how many rows, and each value of a column once.
    QString countOfAll() const { return "SELECT COUNT(*)" + all_; }
    QString valuesOfAll(const QString& field) const { return "SELECT DISTINCT " + columnOf(field) + all_; }
    // Rows whose column meets a condition, as keys() without the groups and without an order. Those of the
    // whole set include rows that were changed and don't fit the list any more.
    QString matching(const QString& condition) const;
    QString matchingOfAll(const QString& condition) const {
        return "SELECT " + key_ + table_ + ".ID" + all_ + " WHERE " + condition;
    }
    bool isOfQuery() const { return isOfQuery_; }  // a main set, and only whom a key query names
    const QVector<common::Field>& groups() const { return groups_; }
    // How the query names a column of the grid.
    QString columnOf(const QString& field) const {
        return (field == "A0101" && !isMain_ ? main_ : table_) + "." + field;
    }
    // Value of a dictionary formula such as "A058.E5803+A001.E0175" for one row; parameters as of row().
    QString computed(const RowpadSource& settings, const QString& formula) const;
    // The same for all rows: unit, person, ID, the field as it is, and as it is computed.
    QString allComputed(const RowpadSource& settings, const QString& field, const QString& formula) const;

  private:
    QString expressionOf(const RowpadSource& settings, const QString& formula) const;
    QString valueOf(const RowpadSource& settings, const QString& field) const;
    void addOrder(const RowpadSource& settings);
    QString source(const RowpadSource& settings) const;
    QString joined(const QString& own) const;
    QString conditions(const RowpadSource& settings) const;
    // Conditions on the main set.
    QStringList persons(const RowpadSource& settings) const;

    bool units_ = false, isMain_ = false, isOfQuery_ = false, isMarked_ = false;
    int valueCount_ = 0;
    QString table_, main_, key_, numbers_, all_, from_, where_, order_, oneRow_, row_, full_, firstPersons_;
    QVector<common::Field> groups_;
    QStringList groupExpressions_;
    std::vector<int> numberOrder_;
};

}  // namespace grid
