#pragma once

#include <QDate>

#include "forms/Form.h"
#include "reports/FormData.h"

namespace reports {

// Whole amounts without decimals, as forms are written.
QString amountText(double amount);

// A value of a form, ready to be computed for one person after the other.
class Expression {
  public:
    // What the report as a whole is about.
    struct Report {
        QDate today;
        QString category, place;  // names
    };

    Expression() = default;
    // A value that needs a field which the user may not see stays empty.
    Expression(const standards::Node& node, const forms::Form& form, FormData& data);

    bool isPhoto() const { return kind_ == Word && name_ == "照片"; }
    int field() const { return kind_ == Field && !former_ ? field_ : -1; }  // a field as it is; -1: no
    bool needsData() const;  // False: the report alone tells it
    struct Shown {
        QString text = {};
        bool isAmount = false;
    };
    Shown shown(const FormData& data, const FormData::Place& place, const Report& report) const;
    bool holds(const FormData& data, const FormData::Place& place, const Report& report) const {
        return value(data, place, report).toBool();
    }

  private:
    enum Kind { Nothing, Constant, Field, Word, Operator, Call };
    // Field: the number of the field. False: something in it may not be seen.
    bool read(const standards::Node& node, const forms::Form& form, FormData& data);
    QVariant value(const FormData& data, const FormData::Place& place, const Report& report) const;
    const Expression* chosen(const FormData& data, const FormData::Place& place, const Report& report) const;
    QVariant aggregate(const FormData& data, const Report& report) const;

    Kind kind_ = Nothing;
    QString name_;  // the operator, function or word
    QVariant constant_;
    int field_ = -1;
    bool former_ = false;
    std::vector<Expression> parts_;
};

}  // namespace reports
