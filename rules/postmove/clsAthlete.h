#pragma once

#include <QString>

#include "ado/Connection.h"

namespace postmove {

QString nextRank(const QString& rank);  // one place lower

// Allowances of athletes: the basic one by steps, the one for results by level and rank of a competition, and
// a bonus paid once. All amounts are fixed.
class clsAthlete {
  public:
    explicit clsAthlete(ado::Connection* cn = nullptr) : cn_(cn) {}

    QString getYDY_DC(int vYear) const;              // step after so many years
    int getYDY_JCJT(const QString& vDc) const;       // "7" and "07" alike, steps above 20 count as 20
    int getYDY_JCJTmoney(const QString& vDc) const;  // "07" only; 260 for any other text
    int getYDY_CJJT(const QString& vBSCC, const QString& vMC) const;
    // Second scale; downOneMc counts the rank one place lower.
    int getDSYDY_CJJT(const QString& vBSCC, const QString& vMC, bool downOneMc = false) const;
    int getYDY_YCXJJ(const QString& vBSCC, const QString& vMC) const;

    // What the fields tell about an athlete, and what he gets for it: the values of the fields paid. Codes
    // that can't be read throw.
    static constexpr auto told = "C0108,A3104,A3105,C0124,C0145,A3107,A8100,A8115";
    static constexpr auto paid = "A3102=?,A3103=?,E0104=?,C0174=?,A8114=?";
    static constexpr int fixedAllowance = 600;  // of who has no steps
    static constexpr auto withoutSteps = "A8100='1B'";
    static constexpr auto athletes = "A8100 in('18','19','1A','1B')";
    QVariantList allowances(const ado::Row& row) const;

    ado::Connection* Cn() const { return cn_; }
    void setCn(ado::Connection* cn) { cn_ = cn; }
    // Computes the allowances of all athletes in A001A002 anew. The condition follows others: " and
    // B0110='01'". Rows with unreadable codes stay as they are; a failed statement leaves all rows so and is
    // logged.
    void doDealSyAthlete(const QString& strWhere = {});

  private:
    ado::Connection* cn_;
};

}  // namespace postmove
