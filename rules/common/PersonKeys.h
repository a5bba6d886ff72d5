#pragma once

#include <QString>
#include <functional>
#include <utility>

#include "common/Names.h"
#include "common/WorkTable.h"

namespace common {

// The persons of a key query as they are now, in a work table (column B0110A0100) that goes with this object.
class PersonKeys {
  public:
    PersonKeys(ado::Connection& cn, const QString& keyQuery);
    PersonKeys(ado::Connection& cn, const QVector<PersonKey>& persons);
    const QString& table() const { return table_.name(); }
    QString query() const { return "select B0110A0100 from " + table(); }
    QString condition() const { return "B0110+A0100 in (" + query() + ")"; }
    int count() const { return cn_.value("select count(*) from " + table()).toInt(); }
    bool isEmpty() const { return !cn_.value("select top 1 B0110A0100 from " + table()).isValid(); }
    // Does something for all of them, some thousand at a time in the order of their keys. What is read for
    // one person then lies near what was read for the one before, and memory doesn't grow with their number.
    // Each portion is a part of the work that the caller waits for.
    using Portion = std::function<void(const PersonKeys& some)>;
    void inPortions(const Portion& work, int most = 5000) const;

  private:
    // Each command needs many short lists, and making a table takes longer than filling it: so one of a list
    // that has gone is taken first.
    class Table {
      public:
        explicit Table(ado::Connection& cn);
        Table(Table&& other) noexcept : cn_(other.cn_), own_(std::exchange(other.own_, {})) {}
        ~Table();
        const QString& name() const { return own_.table; }
        void fill(const std::function<void()>& write);

      private:
        void drop();
        ado::Connection& cn_;
        ado::Connection::Spare own_;
    };
    ado::Connection& cn_;
    Table table_;
};

}  // namespace common
