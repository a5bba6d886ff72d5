#pragma once

#include <vector>

#include "common/Records.h"

namespace common {

// What somebody was paid until the reform of 2006. The first record of wages is that of the reform; what was
// before stands in the main record, some of it in parts that no wage has had since.
class FormerWage {
  public:
    explicit FormerWage(const QString& category);

    // Records of wages are known by the day from which they are paid.
    static bool isOfReform(const QDate& paid) { return paid == QDate(2006, 7, 1); }

    QStringList fields() const;  // of the main record that tell it
    QStringList parts() const;   // of these, the amounts that papers show beside those of today's wages
    // By the fields of today's wages that took their places, and by those of "parts". Where the parts add up
    // to something else than the whole wage, that one stands alone. Empty: nobody wrote what it was.
    Values amounts(const Values& main) const;
    static double sum(const Values& amounts);

  private:
    struct Part {
        QString field, successor;
    };
    std::vector<Part> parts_;
    QString whole_;     // the amount of today's wages in which all of it goes on
    QString ownTotal_;  // a recorded total that only this category has
};

}  // namespace common
