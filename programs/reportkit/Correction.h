#pragma once

#include "common/WageAmounts.h"
#include "reportkit/UnitSets.h"
#include "standards/gzbz.h"

namespace reportkit {

// Puts the post and scale wages of institution staff right where they left the standards.
class Correction {
  public:
    // May the user change these wages at all?
    static bool isAllowed(const common::Rights& rights);

    explicit Correction(const Order& order);
    int persons() const { return int(persons_.size()); }
    QStringList changed() const;  // "袁正清（岗位工资1000改为1045）": the first amount that changes
    QStringList kept() const;     // names, and why nothing can be computed for them
    QStringList log() const;      // old and new wage of everybody, some lines each
    // All or nothing. Refused when somebody changed a wage, or what it rests on, since it was read.
    void write() const;

  private:
    // On what a wage depends, post grade, scale, group of staff and rate, and what the standards say to it.
    using Staff = std::array<QString, 4>;
    struct Amounts {
        int post = 0, scale = 0;
        double rate = 0;  // thousandths
        QString problem;  // why they say nothing
    };
    struct Person {
        ado::Row main;
        std::optional<ado::Row> wage;
        Amounts right;
        double basic = 0, total = 0;  // total: with the allowances
        bool differs = false;
    };
    QString version() const;  // another one once somebody wrote persons, wages or businesses
    ado::Recordset readStaff() const;
    ado::Recordset readWages() const;
    ado::Recordset readBusinesses() const;
    Amounts amounts(standards::gzbz& standards, const Staff& staff) const;
    void compare(Person& person) const;  // his wage with what is right
    void computeAll();

    const Order& order_;
    const UnitSets sets_;
    const common::WageAmounts wage_;
    const QString version_;  // of what follows
    const ado::Recordset staff_, businesses_;
    const common::PersonRows wages_;
    std::vector<Person> persons_;  // in the order of the office's list
};

}  // namespace reportkit
