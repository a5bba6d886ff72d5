#pragma once

#include <QString>
#include <exception>
#include <vector>

// The language of standard tables and formulas; database/formulas.md describes it.
namespace standards {

// What is wrong in a formula, with its place.
class Fault : public std::exception {
  public:
    Fault(int line, int column, const QString& text)
        : line(line), column(column), text_(QString("第%1行第%2个字：%3").arg(line).arg(column).arg(text)), bytes_(text_.toUtf8()) {}
    const int line, column;  // from 1
    const QString& text() const { return text_; }
    const char* what() const noexcept override { return bytes_.constData(); }

  private:
    QString text_;
    QByteArray bytes_;
};

struct Node {
    enum Kind { Number, Text, Name, Field, Call, Operator };
    Kind kind;
    QString text;             // the number, the text, a name, a field, a function or an operator
    int line, column;
    QString set = {};         // of a field
    bool former = false;      // of a field: that of the row before the current one
    std::vector<Node> parts = {};  // arguments or operands
};

struct Assignment {
    Node target;  // a name or a field
    Node value;
};

// Throws a Fault.
std::vector<Assignment> parse(const QString& text);

}  // namespace standards
