#pragma once

#include <functional>

#include "common/FieldModel.h"

namespace lists {

// One field of many rows gets a new value: all of them, or none when something is against it.
class BatchModify {
  public:
    // The rows of a set that belong to the persons (units) of a key query. Their rights on persons are the
    // query's.
    BatchModify(ado::Connection& cn, const common::SetTable& table, const QString& persons,
                const common::Rights& rights)
        : cn_(cn), table_(table), persons_(persons), rights_(rights), codes_(cn, rights.DEP_TREE) {}

    // Fields that tell who somebody is or where he works aren't changed for many.
    QStringList untouched{"B0110", "A0100", "A0101", "C0139", "E0122", "C5901", "M9021", "B0105"};
    bool hasHistory = true;  // former rows can be changed too
    QString condition;       // on the rows, where a list shows only some of them
    // What changes with the field, such as amounts with a grade. It belongs to the same transaction.
    std::function<void()> follow;
    QVector<common::Field> fields() const;
    const common::SetTable& table() const { return table_; }
    const common::CodeBook& codes() const { return codes_; }
    int persons() const;  // how many they are

    enum Way { Constant, Increase, Decrease };  // a missing number counts as 0
    struct Order {
        common::Field field;
        Way way = Constant;
        QString typed;
        bool current = true, history = false;  // which rows of a sub-set
    };
    int count(const Order& order) const;  // rows that it changes
    // Both throw the reason against it. The first changes nothing and answers how many rows it's for.
    int check(const Order& order) const;
    void run(const Order& order);

  private:
    QString rows(const Order& order, const QString& persons) const;
    QVariant checked(const Order& order) const;
    ado::Connection& cn_;
    common::SetTable table_;
    QString persons_;
    common::Rights rights_;
    common::CodeBook codes_;
};

}  // namespace lists
