#pragma once

#include <QString>
#include <QVector>

#include "common/Rights.h"

namespace pickstaff {

struct DisplayScheme {
    QString ModuleName, ModultText;  // name and description
    QString FieldsScheme, Order;     // fields to show, fields to sort by: "A0141,G0144"
};

struct FieldDefinition {
    QString FieldName, Description;
};

// The stored display schemes, and the fields that they can be made of.
class DisplaySchemes {
  public:
    DisplaySchemes(ado::Connection& cn, const QString& category, const common::Rights& rights);

    QVector<DisplayScheme> all() const;
    bool SchemeExists(const QString& name) const;
    void AddScheme(const QString& name, const QString& description);
    void DeleteScheme(const QString& name);
    enum Kind { Shown, Sorting };
    void SaveScheme(const QString& name, Kind kind, const QString& fields);

    // Of the category's main set, by field name. The fixed ones are always shown, in this order.
    QVector<FieldDefinition> fields() const;
    static const QVector<FieldDefinition>& fixedFields();
    static bool isFixed(const QString& field);

  private:
    ado::Connection& cn_;
    QString category_;
    common::Rights rights_;
};

}  // namespace pickstaff
