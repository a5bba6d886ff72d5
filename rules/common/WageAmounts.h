#pragma once

#include <vector>

#include "common/FieldModel.h"
#include "common/Names.h"
#include "common/Records.h"

namespace common {

// What a wage consists of: every amount that the dictionary has in the wage set of a category. Records keep
// totals beside them, from which the next business takes the increase: 基本工资 (C5804), as its formula in
// the dictionary adds it up, and 工资总额 (C5877), all amounts together. On public-welfare posts C5877 is the
// wage itself. Whoever writes an amount writes its totals with it; a total that is written, too, stays as it
// is given. Only the rows of businesses are left to their formulas, until they are reported.
class WageAmounts {
  public:
    static constexpr auto basicWage = "C5804";
    WageAmounts(ado::Connection& cn, const SetTable& table);  // other sets have none

    const QVector<Field>& all() const { return amounts_; }
    QStringList names() const;
    bool addsUp(const QString& field) const;  // it's a total of others
    QStringList basicParts() const;           // what 基本工资 adds up
    bool hasWhole() const;                    // 工资总额 stands beside its parts
    // SQL: all amounts of a row, whose alias may stand in front ("w.").
    QString sum(const QString& row = {}) const;

    // The totals that follow when these fields of a row are written.
    QVector<Field> totals(const QStringList& written) const;
    // Their values for a row as it is afterwards.
    Values totals(const QStringList& written, const Values& row) const;
    // Refuses a total that is written alone and says something else than the row's amounts. Who knows none of
    // them may enter it.
    void requireAgreement(const Values& written, const Values& row) const;
    // The same for many rows, whose alias may stand in front: ",C5877=…" behind the fields of an update,
    // given with the SQL of their new values.
    QString assignments(const QMap<QString, QString>& written, const QString& row = {}) const;
    static bool isTotal(const SetTable& table, const QString& field);
    static bool isSettled(const QString& mark);  // Status2 of a row: it belongs to no business

  private:
    struct Total {
        Field field;
        QStringList parts;
    };
    static double sumOf(const Total& total, const Values& row);
    std::vector<Total> following(const QStringList& written) const;
    QVector<Field> amounts_;
    std::vector<Total> totals_;
};

}  // namespace common
