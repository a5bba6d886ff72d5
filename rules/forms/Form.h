#pragma once

#include <QMap>
#include <QString>
#include <QStringList>
#include <QVector>
#include <optional>
#include <vector>

#include "standards/Formula.h"

// Registration forms, rosters, statistics tables and cards as data. database/forms.md shows their language.
namespace forms {

using standards::Fault;

enum class Kind { Statistics, Registration, Roster, Card };  // the numbers of rpt_table.rpttype

// Millimetres.
struct Paper {
    double width = 210, height = 297;
    double top = 20, right = 20, bottom = 20, left = 20;
    double room() const { return width - left - right; }
    bool operator==(const Paper&) const = default;
};

struct Style {
    enum Across : quint8 { Left, Centre, Right };
    enum Down : quint8 { Top, Middle, Bottom };
    QString font = "宋体";
    double size = 10.5;    // points
    double spacing = 1.3;  // from line to line, in parts of the size
    bool bold = false, border = true;
    Across across = Centre;
    Down down = Middle;
    bool operator==(const Style&) const = default;
};

// Part of a cell's text: words that are printed as they stand, a value, or parts that repeat for each record
// of a set.
struct Piece {
    QString text = {};
    std::optional<standards::Node> value = {};  // of a set: the condition on its records
    QString set = {};
    int last = 0;  // only the last records; 0 = all
    std::vector<Piece> parts = {};
};

struct Cell {
    enum Join : quint8 { Own, WithLeft, WithAbove };
    Join join = Own;
    int style = 0;
    std::vector<Piece> pieces = {};
    int line = 0, column = 0;  // where it stands in the text
};

struct Row {
    // Amount: one row for each amount of the wage that the form names nowhere else.
    enum Kind : quint8 { Plain, Heading, Person, Total, Record, Amount };
    Kind kind = Plain;
    double height = 0;
    QString set = {};  // of a record row
    int least = 0;     // so many record or amount rows at least; the rest stays empty for handwriting
    bool newPage = false;
    std::vector<Cell> cells = {};
};

struct Form {
    int code = 0;
    Kind kind = Kind::Registration;
    QStringList categories;
    QString name;
    QStringList users, groups;
    QString function;  // of a card: whose windows offer it, such as "FUNC_WORK"
    Paper paper;
    QVector<double> widths;  // of the columns
    QVector<int> optional;   // columns of a roster that go where nobody has anything in them
    QVector<Style> styles;   // the first one holds for cells without a style of their own
    QString footer;          // with {页} and {页数}
    QMap<QString, standards::Node> names;
    std::vector<Row> rows;
    QString text;  // as it was written

    bool isForUnits() const { return categories.value(0).startsWith('C'); }
};

// The forms of a text, one behind the other. Throws a Fault.
std::vector<Form> parse(const QString& text);

}  // namespace forms
