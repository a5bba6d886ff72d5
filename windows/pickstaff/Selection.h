#pragma once

#include <QStringList>
#include <QVector>
#include <memory>

#include "common/FieldModel.h"
#include "common/Names.h"
#include "pickstaff/Settings.h"

namespace pickstaff {

struct Person {
    common::PersonKey key;
    QString name, department, sex;  // A0101, E0122, A0107
    bool checked = true;
    QStringList more;  // the display scheme's fields, as they are shown
};
using Persons = QVector<Person>;
using Keys = QVector<common::PersonKey>;
Keys keysOf(const Persons& persons, bool checkedOnly);

// The selection table, and all that choosing persons asks of the database. Every way to persons goes through
// the same ranges and rights. Failures are thrown and leave the selection as it was.
class Selection {
  public:
    explicit Selection(const Settings& settings) : settings_(settings) {}
    const Settings& settings() const { return settings_; }

    // Makes the table anew with the persons of a key query, all chosen; an empty query: nobody.
    void fill(const QString& keyQuery, const QString& filter = {});
    int filter(const QString& filter);  // see SelPerson::filterTmpTbl; answers how many stay chosen
    void prepare();                     // makes the table, or its column Checked, when missing
    void drop();
    // The persons are still those of the last fill: nobody has chosen yet.
    bool isProposal() const { return isProposal_; }
    ado::Connection::Writes writes() const;
    int count() const;  // all rows
    int chosenCount() const;

    // Most persons that may be chosen; 0 = any number. A share is that of the last fill.
    int PersonLimit() const;

    Persons chosen() const;
    Persons all() const;         // the selection table's rows, chosen or not
    Persons candidates() const;  // not chosen yet
    Persons inRange() const;
    Persons found(const QString& keyQuery) const;
    Persons named(const QString& name) const;         // blanks don't count
    Persons everywhereIn(const QString& code) const;  // a unit or department with all below it

    // Key query for a part of the name, of its initials (where the category has them), or of a unit's name;
    // empty when nothing is to be looked at.
    QString BuildMatchCondition(const QString& key, bool name, bool initials, bool unit) const;
    bool hasInitials() const;

    // What a dialog's OK writes. More persons than the limit are refused.
    enum Write {
        Append,
        Replace,          // with check marks the others stay in the table, unchecked
        ReplaceAndEmpty,  // the others leave the table
    };
    void ClearCheckedState(const Keys& keys, Write write);
    void setChecked(const Keys& keys, bool checked);
    void setUnitsChecked(const QStringList& units, bool checked);  // everybody in them who may be seen
    void setAllChecked(bool checked);
    // The checks of the persons that a view shows; nobody comes back and nobody else changes.
    void storeChecks(const Keys& shown, const Keys& checked);
    void remove(const common::PersonKey& key);

    // The user's units and departments, and what his rights leave of the main set and of the selection table,
    // which lacks most columns. Empty = all.
    QString rangeWhere() const;
    QString allowedWhere() const;
    QString workingUnit() const;  // of the user; empty = all

    // Fields of the display scheme, shown besides name, unit, department and sex.
    QVector<common::Field> schemeFields() const;
    QString GetCodeName(const QString& codeClass, const QString& code) const;  // the code itself when unknown

  private:
    ado::Connection& cn() const;
    QString mainTable() const { return common::SetTable("A001", settings_.TypeID).name(); }
    QString table() const { return common::bracketed(settings_.TblTemp); }
    QString schemeText(const QString& column) const;
    QStringList columnsToCopy() const;
    QStringList orderFields() const;
    QString GetOrderByClause(const QStringList& columns) const;
    QString BuildDepRangeWhere() const;
    QString chosenWhere() const { return settings_.IsHaveCheck ? "Checked='1'" : "1=1"; }
    void readCodes() const;
    const common::CodeBook& codes() const;
    Persons read(const QString& table, const QString& checked, const QString& where,
                 const QVariantList& parameters = {}) const;
    Persons fromTable(const QString& where) const;
    Persons fromMainSet(const QStringList& conditions, const QVariantList& parameters = {}) const;
    void SaveCheckedToTemp(const QString& these, Write write);

    const Settings& settings_;
    int filled_ = 0;  // rows of the last fill
    bool isProposal_ = false;
    mutable std::unique_ptr<common::CodeBook> codes_;
};

QString limitMessage(int limit);

}  // namespace pickstaff
