#pragma once

#include <QString>

#include "common/FieldModel.h"

namespace queries {

// One condition on one field of the shown set: field, operator, value.
struct SimpleQuery {
    // In the order of the list.
    enum Oper {
        Equal,
        Greater,
        GreaterEqual,
        Less,
        NotEqual,
        LessEqual,
        Sub,
        Left,
        Right,
        In,
        NotIn,
        Between,
        NotBetween
    };
    static const QStringList& operators();  // their captions
    static bool isRange(Oper oper) { return oper == Between || oper == NotBetween; }

    QString typeId, SetID;
    common::Field field;
    Oper oper = Equal;
    QString value;         // dates as 2006-07-01; lists and ranges with commas; codes, or their descriptions
    bool history = false;  // former rows of a sub-set count too
};

// Key query of those whose value meets the condition, or why it can't be asked. Who has no row or no value
// counts as an empty text, or 0. A missing date equals only an empty value.
struct ComposedQuery {
    QString query, refusal;
};
ComposedQuery ComposeJdcxQuery(const common::CodeBook& codes, const SimpleQuery& asked);

}  // namespace queries
