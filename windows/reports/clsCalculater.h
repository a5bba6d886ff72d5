#pragma once

#include <QString>
#include <functional>

namespace reports {

// Computes a formula that is written as text, such as "(200607-200601)*100": numbers, + - * / ^, brackets,
// PI, the functions SIN COS TAN ASIN ACOS ATN LN LOG EXP SQR INT, the factorial JCH, and the months between
// two dates, DATEDIFF_MONTH(200607,200601), whose second date may be the later of two, MAX(200601,200603).
class clsCalculater {
  public:
    // Told what is wrong. Without it the user sees message boxes.
    using Tell = std::function<void(const QString& text)>;
    explicit clsCalculater(Tell tell = {}) : tell_(std::move(tell)) {}

    // The value as text; empty when the formula is empty or wrong. The formula comes back as it was
    // computed: without blanks, in capitals, with the number in place of PI.
    QString ExpCalc(QString& formula) const;

  private:
    Tell tell_;
};

}  // namespace reports
