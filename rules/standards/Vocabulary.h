#pragma once

#include <QHash>
#include <QString>
#include <QStringList>
#include <QVector>
#include <optional>

#include "ado/Connection.h"
#include "common/CodeBook.h"

namespace standards {

enum class Type { Number, Text, Date, Condition };

struct Field {
    Type type;
    int length;
    QString codes;  // code class
};

// Amounts that formulas look up under the name of their standard table.
struct NamedStandard {
    int id;
    QString table;
    QStringList keys;         // columns; "dc*" stands for dc01, dc02 …, from which the key chooses
    QVector<int> keyLengths;  // codes have leading zeros up to this length
    QString amount;           // column of the amount, not with "dc*"
    QStringList steps;        // the columns dc01, dc02 …
};

// What the formulas of a category can name.
class Vocabulary {
  public:
    Vocabulary(ado::Connection& cn, const QString& category);
    std::optional<Field> field(const QString& set, const QString& name) const;
    std::optional<NamedStandard> standard(const QString& name) const;
    QStringList wageAmounts() const;  // of A058
    bool knowsCode(const QString& codeClass, const QString& code) const {
        return codes_.knows(codeClass, code);
    }

  private:
    ado::Connection& cn_;
    const QString category_;
    common::CodeBook codes_;
    QHash<QString, Field> fields_;  // "A058.E5804"
};

}  // namespace standards
