#pragma once

#include "common/CodeBook.h"
#include "reportkit/UnitSets.h"

namespace reportkit {

// The yearly assessments of civil servants, organ workers and this year's retired persons, with the wages
// from which their bonus is reckoned.
class Register {
  public:
    enum Part { CivilServants, Workers, Retired };
    static inline const QStringList categories{"A001", "A021", "A003"};  // of the parts

    explicit Register(const Order& order);
    int count() const { return int(lines_.size()); }
    const QVariantList& values(int line) const { return lines_[size_t(line)]; }  // of the columns
    void save(const QString& title, const QString& path) const;

  private:
    // What the columns of a person's money show, and what follows from it.
    struct Pay {
        QVariant post, grade, allowance;
        double bonus = 0;
        QString remark;
    };
    struct History {
        QVariantList results{{}, {}, {}};  // of the year before the last one, the last one and this one
        QString adverse;                   // those that are told in the remark
        bool losesBonus = false;
    };
    static Pay servantPay(const ado::Row* wage, const QString& kind);
    static Pay workerPay(const ado::Row* wage);
    Pay retiredPay(const ado::Row* wage, const QDate& retired) const;
    History history(const common::PersonRows& assessments, const QString& person, Part part) const;
    struct People {
        ado::Recordset persons;
        common::PersonRows wages, posts, assessments;
    };
    void add(Part part);
    People read(Part part, const QString& category, const QString& condition) const;
    void addPerson(Part part, const ado::Row& person, const People& people);
    void addLine(Part part, const ado::Row& person, const QString& post, Pay pay, const History& history);

    const Order& order_;
    const UnitSets sets_;
    const common::CodeBook codes_;
    std::vector<QVariantList> lines_;
    std::array<double, 4> totals_{};  // of the three wages and the bonus
};

}  // namespace reportkit
