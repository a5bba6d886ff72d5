#pragma once

#include "common/CodeBook.h"
#include "reportkit/UnitSets.h"

namespace reportkit {

// Staff on public-welfare posts of government bodies, then of institutions, with their assessment and wage.
class WelfareList {
  public:
    static inline const QStringList categories{"A023", "A024"};  // of the two parts

    explicit WelfareList(const Order& order);
    void save(const QString& path) const;

  private:
    void add(int part);

    const Order& order_;
    const UnitSets sets_;
    const common::CodeBook codes_;
    std::vector<QVariantList> lines_;
    double total_ = 0;
};

}  // namespace reportkit
