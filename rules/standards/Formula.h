#pragma once

#include <QString>
#include <stdexcept>
#include <vector>

// The language of standard tables and formulas; database/formulas.md describes it.
namespace standards {

// What is wrong in a formula, with its place.
class Fault : public std::runtime_error {
  public:
    Fault(int line, int column, const QString& text)
        : runtime_error(QString("第%1行第%2个字：%3").arg(line).arg(column).arg(text).toStdString()),
          line(line),
          column(column) {}
    const int line, column;  // from 1
};

struct Node {
    enum Kind { Number, Text, Name, Field, Call, Operator };
    Kind kind;
    QString text;  // the number, the text, a name, a field, a function or an operator
    int line, column;
    QString set = {};              // of a field
    bool former = false;           // of a field: that of the row before the current one
    std::vector<Node> parts = {};  // arguments or operands
};

struct Assignment {
    Node target;  // a name or a field
    Node value;
};

// Both throw a Fault.
std::vector<Assignment> parse(const QString& text);
// A value alone, such as "A058.E5803 + 100", that stands at this place of a longer text.
Node parseValue(const QString& text, int line = 1, int column = 1);

}  // namespace standards
