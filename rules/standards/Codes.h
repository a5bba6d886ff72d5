#pragma once

#include <QString>

namespace standards {

// Codes, counts and amounts travel as texts. "07" reads as 7 and the empty text as 0; what is no number
// throws.
double amount(const QString& text);
int number(const QString& text);  // halves go to the even neighbour
// With at least two digits: 7 and "7" give "07". A text that is no number stays as it is, without outer
// blanks.
QString two(int number);
QString two(const QString& text);

}  // namespace standards
