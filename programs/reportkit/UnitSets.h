#pragma once

#include "ado/Turn.h"
#include "common/PersonRows.h"
#include "common/WorkTable.h"
#include "reportkit/Order.h"

namespace reportkit {

inline constexpr auto isCurrent = "left(Status,1)='1'";

// What a cell shows: a day as 2026-07-01, a text without outer blanks. Nothing leaves it empty.
inline QVariant shown(const QString& text) {
    return text.trimmed().isEmpty() ? QVariant() : text.trimmed();
}
inline QVariant shownDay(const ado::Row& row, int column) {
    return shown(row.text(column).left(10));
}

// Reads sets of the persons of a unit, as far as the user may see them.
class UnitSets {
  public:
    explicit UnitSets(const Order& order) : order_(order), rights_(order.viewer.rights) {}

    // A category that the user may not see has nobody for him.
    bool sees(const QString& category) const { return rights_.TYPE_PRIV.has(category); }
    // Condition on the rows of a set: they belong to persons of the unit whom the user may see.
    QString ownPersons(const QString& category) const;
    int hidden(const QString& category) const;  // persons of the unit whom he may not see
    // Value of the current record of the unit, or of the first one below it; nothing where the user may not
    // see it.
    QVariant ofUnit(const QString& set, const QString& field, bool below) const;
    // The rows with the joined key in front. Fields are separated by commas; one that the user may not see
    // throws, since the report would be wrong without it.
    ado::Recordset read(const common::SetTable& table, const QString& fields, const QString& condition,
                        const QString& order = "B0110,A0100,ID") const;
    common::PersonRows records(const common::SetTable& table, const QString& fields,
                               const QString& condition) const {
        return common::PersonRows(read(table, fields, condition));
    }
    // Throws for a category, a set or a field that the user may not see.
    void require(const common::SetTable& table, const QString& fields) const;

    // Condition on an assessment.
    QString ofTheYear() const;
    // Which wage record of everybody was in force when the year ended. Many get a rise in January, before its
    // reports are made.
    struct Paid {
        common::WorkTable before;  // that rise
        QString condition;
    };
    Paid paid(const QString& category, const QString& current = isCurrent) const;
    // Who retired after the year was at work in it. With the assessment that he had there he still counts
    // among the staff of his category: condition on such a retired person, and these assessments.
    QString formerStaff(const QString& category) const;
    common::PersonRows formerAssessments(const QString& category, const QString& condition) const;
    // Condition on a person of a category: he had begun when the year ended.
    QString staff(const QString& category) const;
    // Condition on a person who counts as retired: since that month of the year, or later. Whoever is known
    // to have worked in another category than these stands in its reports.
    QString retiredSince(int month, const QStringList& categories) const;
    // Names of the retired of whom nobody knows since when. No report of a year has them.
    QStringList retiredWithoutDate() const;
    // Names of those who were assessed in a category and are in none of its reports, since they belong to
    // another one by now.
    QStringList gone(const QString& category) const;
    // Names of those among such persons who have no wage, so that a report lacks it.
    QStringList unpaid(const QString& category, const QString& persons) const;
    ado::Connection& cn() const { return *order_.viewer.Cn; }

  private:
    QString inTheUnit() const;
    QString retiredLater() const;
    const Order& order_;
    const common::Rights& rights_;
};

}  // namespace reportkit
