#pragma once

#include "common/Names.h"
#include "reportkit/Order.h"

namespace reportkit {

// Puts the post and scale wages of institution staff right where they left the standards.
class Correction {
  public:
    // What a wage record says, or should say.
    struct Wage {
        double post = 0, scale = 0, basic = 0, total = 0;
        bool operator==(const Wage&) const = default;
    };
    struct Person {
        common::PersonKey key;
        int record = 0;  // ID of the wage record
        QString name, birth, postGrade, scale;
        QStringList stored;  // the wages as they stand, texts
        Wage wage;
        double rate = 0;  // thousandths
        QString kept;     // why nothing is computed for him
        bool differs = false;
        bool operator==(const Person&) const = default;
    };

    // May the user change these wages at all?
    static bool isAllowed(const common::Rights& rights);

    explicit Correction(const Order& order);
    const std::vector<Person>& persons() const { return persons_; }
    QStringList changed() const;  // names
    QStringList kept() const;     // names with the reason
    QString log() const;
    // All or nothing. Refused when somebody changed these records since they were read.
    void write();

  private:
    std::vector<Person> read() const;
    const Order& order_;
    const std::vector<Person> persons_;
};

}  // namespace reportkit
