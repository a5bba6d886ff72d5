#pragma once

#include <QSet>
#include <QString>
#include <QStringList>
#include <functional>
#include <optional>

namespace dept {

// A code that a column is compared with: E0122='0101', isnull(E0122,'') not in('0101'), B0110 like '0101%'.
struct NamedCode {
    QString code;
    bool withBelow = false;  // like '0101%'
    bool excludes = false;   // the condition is for everybody else
};

// A comparison of another form, as left(B0110,4)='0101'.
struct OtherComparison {
    QString text = {};
    QString form = {};  // with {unit} for B0110 and {code} for every other column of codes
    QStringList values = {};
};

struct CodeReader {
    // What takes the code's place. Nothing: that can't be told, and the comparison counts as another form.
    std::function<std::optional<QString>(const NamedCode&)> replacement;
    std::function<void(const OtherComparison&)> other;
};

// Finds codes of units, departments and posts in a condition, a statement or a formula. "columns" are those
// that hold such codes, in capitals. What can't be read is one other comparison, without a form.
QString withNewCodes(const QString& sql, const QSet<QString>& columns, const CodeReader& reader);

}  // namespace dept
