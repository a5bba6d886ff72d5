#pragma once

#include <QHash>

#include "reportkit/UnitSets.h"

namespace reportkit {

// Puts the post and scale wages of institution staff right where they left the standards.
class Correction {
  public:
    // May the user change these wages at all?
    static bool isAllowed(const common::Rights& rights);

    explicit Correction(const Order& order);
    int persons() const { return int(persons_.size()); }
    QStringList changed() const;  // names
    QStringList kept() const;     // names, and why nothing can be computed for them
    QString log() const;          // old and new wage of everybody
    // All or nothing. Refused when somebody changed a wage since it was read.
    void write() const;

  private:
    // What the standards say.
    struct Amounts {
        int post = 0, scale = 0;
        double rate = 0;  // thousandths
        QString problem;  // why they say nothing
    };
    struct Person {
        ado::Row main;
        std::optional<ado::Row> wage;
        Amounts right;
        double total = 0;  // with the allowances
        bool differs = false;
    };
    ado::Recordset readWages() const;
    ado::Recordset readBusinesses() const;
    void computeAll();

    const Order& order_;
    const UnitSets sets_;
    const ado::Recordset staff_, businesses_;
    const common::PersonRows wages_;
    std::vector<Person> persons_;  // in the order of the office's list
};

}  // namespace reportkit
