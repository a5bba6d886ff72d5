#pragma once

#include <QString>
#include <QStringList>
#include <QVariant>
#include <QVector>
#include <optional>

namespace common {

// A person: unit code and person code. Statements join them as B0110+A0100.
struct PersonKey {
    QString unit;    // B0110
    QString person;  // A0100
    QString joined() const { return unit + person; }
    bool isEmpty() const { return unit.isEmpty() && person.isEmpty(); }
    bool operator==(const PersonKey&) const = default;
};

// Codes of a unit, department and post. What is empty isn't there.
struct Place {
    QString unit, department, post;
    QString innermost() const { return !post.isEmpty() ? post : !department.isEmpty() ? department : unit; }
    bool isEmpty() const { return unit.isEmpty(); }
    bool operator==(const Place&) const = default;
};

// Table of a set for a category: {"A058", "A002"} is A058A002. Both are a capital letter and three digits, so
// the names are safe inside a statement; anything else throws.
class SetTable {
  public:
    SetTable(const QString& set, const QString& category);
    static SetTable mainOf(const QString& category);
    const QString& set() const { return set_; }
    const QString& category() const { return category_; }
    bool isMain() const { return set_.mid(1) == "001"; }
    bool isOfUnits() const { return set_.startsWith('B'); }  // else of persons
    SetTable main() const { return {set_.left(1) + "001", category_}; }
    QString name() const { return set_ + category_; }
    QString buffer() const { return "GZ_" + name(); }
    QString calculation() const { return "GZ_CAL_" + name(); }
    QString media() const { return set_.left(1) + "media" + category_; }  // of its persons or units
    QString kept() const { return "KEPT_" + name(); }                     // KeptRows tells of what
    QString view() const { return "VIEW_" + name(); }
    QString viewAll() const { return "VIEW_" + name() + "_ALL"; }
    // In statements: whose row it is, "B0110+A0100" or "m.B0110+m.A0100"; of units the code alone.
    QString key(const QString& alias = {}) const;
    // The rows of two aliases are of the same person or unit.
    QString same(const QString& one, const QString& other) const;
    // The rows of a given one: "B0110=? and A0100=?", and the values for it.
    QString keyIs() const;
    QVariantList valuesOf(const PersonKey& key) const;

  private:
    QString set_, category_;
};

// Is it a set id or a category, such as "A058"?
bool isId(const QString& text);
// Is it the name of a set table, such as "A058A002"?
bool isSetTable(const QString& name);
// "A055,A058," or ",A055,A058": the ids once each in capitals, in their order; what is no id is left out.
QStringList setIds(const QString& list);
// "S12,F7,", ",LI,WANG,": the entries without blanks and empty ones.
QStringList listEntries(const QString& list);
// Whole entries, without regard to letter case.
bool listHas(const QString& list, const QString& entry);

// 'text' and [name] for a statement; values normally go in as parameters.
QString quoted(const QString& text);
QString bracketed(const QString& name);
// %, _ and [ of a text stand for themselves in a pattern.
QString escapedLike(const QString& text);

// Name for a "##" table: letters and digits, never the same twice, at most 30 characters.
QString workTable(const QString& prefix);

// Mark in Status2 of the rows of an open business: "9,正常晋升,##153042".
struct BusinessMark {
    QString businessId, itemName, serial;
    QString text() const { return businessId + "," + itemName + "," + serial; }
    // Also with "ERR" in front, as the approval marks failed rows.
    static std::optional<BusinessMark> of(const QString& text);
};

// "#$%&" in a condition stands for the main-set table.
QString withMainSet(const QString& condition, const QString& mainTable);

}  // namespace common
