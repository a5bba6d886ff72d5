#pragma once

#include <QString>
#include <QStringList>
#include <QVariant>
#include <QVector>

#include "ado/Connection.h"
#include "common/CodeBook.h"
#include "common/Rights.h"

namespace common {

// A field of a set as the dictionary describes it. Grids, cards and queries show and check values with it.
struct Field {
    enum Type { Text, Memo, Whole, Number, Date, Month };  // Month: year and month, stored as the first day
    QString set, name, caption;
    Type type = Text;
    int length = 0;  // bytes of the old Chinese code page, or digits; 0 = no limit
    int decimals = 0;
    QString codeClass;  // empty: a plain field
    QString formula;
    bool editable = true;   // by the user's rights
    bool isHidden = false;  // from cards and queries, by the dictionary

    bool isCoded() const { return !codeClass.isEmpty(); }
    bool isNumber() const { return !isCoded() && (type == Whole || type == Number); }
    bool isDate() const { return type == Date || type == Month; }
};

Field::Type fieldTypeOf(const QString& dictionaryType);  // "VARCHAR", "DATETIME6" …
QString dictionaryType(Field::Type type);

// How far a wage order is on its way. Approvals and reports write this, and nobody by hand.
bool isOrderMark(const Field& field);

// The fields that a user may see in a set, in the order of the dictionary. "editable" tells those he may
// change.
QVector<Field> readFields(ado::Connection& cn, const SetTable& table, const Rights& rights);
// One field of any set, by its name alone; nothing when the dictionary lacks it.
std::optional<Field> findField(ado::Connection& cn, const QString& name);
// What a code in a field stands for, in quotation marks; an unknown one stands for itself.
QString quotedName(ado::Connection& cn, const QString& field, const QString& code);

// What became of a typed value: the value to store (invalid = NULL), or the reason why it's refused.
struct Checked {
    QVariant value;
    QString refusal;
    bool ok() const { return refusal.isEmpty(); }
};

// 2006-7-1, 2006.7.1, 2006/7/1, 2006年7月1日, 20060701; a field of months without the day.
Checked checkedDate(const Field& field, const QString& typed);
// What is planned begins within three years: no probation lasts longer. A mistyped year would be the present
// wage for decades.
QDateTime latestStart();

// Turns typed texts into values and values into texts.
class FieldValues {
  public:
    explicit FieldValues(const CodeBook& codes) : codes_(codes) {}
    // Checks type, length and code. A coded field takes the code or the whole description.
    Checked read(const Field& field, const QString& typed) const;
    // And whether a record may hold it: queries look for the mistyped years of others. Of many days the files
    // know the month only, and a record gets its first; a query up to a month would end on that day.
    Checked checked(const Field& field, const QString& typed) const;
    // As it's shown: codes as descriptions when asked, dates as 2006-07-01 or 2006-07.
    QString text(const Field& field, const QVariant& value, bool descriptions = true) const;
    const CodeBook& codes() const { return codes_; }

  private:
    Checked checkedCode(const Field& field, const QString& typed) const;
    const CodeBook& codes_;
};

}  // namespace common
