#pragma once

#include <QString>
#include <QVector>

#include "common/FieldModel.h"
#include "common/Viewer.h"

namespace queries {

// A set of the category with the fields that may be asked for.
struct QueriedSet {
    QString id, caption;
    QVector<common::Field> fields;
};
common::Field unitField(const QString& set, const QString& codeClass);
QVector<QueriedSet> queriedSets(const common::Viewer& viewer, const QString& unitClass);

// How a field is compared, as the user reads it.
struct Operator {
    enum Kind {
        Equal,
        NotEqual,
        Greater,
        GreaterEqual,
        Less,
        LessEqual,
        Contains,
        Begins,
        Ends,
        Empty,
        NotEmpty,
        In,
        NotIn,
        Between,
        NotBetween
    };
    Kind kind;
    const char* caption;
};
const QVector<Operator>& operatorsFor(const common::Field& field);

// What a typed text means in a query: a code, or each one that is called so. Nothing is called so, or it is
// only a part of what is sought: itself.
QStringList codesMeant(const common::CodeBook& codes, const QString& codeClass, const QString& typed,
                       bool isPart = false);
// Of a range, whose bounds may be typed the wrong way round.
void orderBounds(const common::Field& field, QStringList& bounds);

// One line of a condition: "并且 ( 学历 等于 04 )".
struct Comparison {
    bool isOr = false;  // joined to the line before with "或者"
    int opens = 0;      // brackets before and behind it
    common::Field field;
    Operator::Kind kind = Operator::Equal;
    QString value;  // as typed; lists with commas, codes as codes or descriptions
    int closes = 0;
};

// A condition on any sets of a category, made of lines with "and", "or" and brackets.
struct QueryCondition {
    QString category;
    bool history = false;  // former rows of a sub-set count too, not only the current one
    QVector<Comparison> lines;
    QString rowsOf = {};  // a set whose rows are asked for; empty: persons or units

    // Why it can't be asked; empty when it can.
    QString refusal(const common::CodeBook& codes) const;
    // "SELECT A001A001.B0110+A001A001.A0100 FROM A001A001 WHERE (…)"; units by B0110 alone. Behind WHERE,
    // conditions on rows name their columns bare.
    QString keyQuery(const common::CodeBook& codes) const;
};

}  // namespace queries
