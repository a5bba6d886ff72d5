#pragma once

#include <QHash>
#include <QVector>
#include <optional>

#include "common/PersonKeys.h"
#include "common/Rights.h"

namespace business {

// A business whose rows wait in the buffers, as a menu offers it.
struct WaitingBusiness {
    enum Kind { Unreported = 1, Reported, Rejected };
    Kind kind;
    QString caption;  // "正常晋升工资"
    QString item;     // "1,1、正常晋升工资": how the marks of its rows begin
};
// Those with persons whom the user may see, kind by kind.
QVector<WaitingBusiness> waitingBusinesses(ado::Connection& cn, const QString& category,
                                           const common::Rights& rights);

// The wage sets of some persons together with the rows of their open businesses, as if these were settled.
// They stand in work tables, so nobody else takes them for settled, and they are gone with this object and
// with the program.
//
//   BusinessQuery query(cn, "A001", item);
//   grid->Condition = query.BusinessQuerySql();
//   grid->Instead = query.tables();
class BusinessQuery {
  public:
    // Without a business: everybody who has one.
    BusinessQuery(ado::Connection& cn, const QString& category,
                  const std::optional<WaitingBusiness>& business = {});

    QString BusinessQuerySql() const;  // the persons, as a query of joined keys
    // By the set tables that they stand for.
    const QHash<QString, QString>& tables() const { return tables_; }

  private:
    void show(const common::SetTable& set);

    ado::Connection& cn_;
    const QString main_;
    std::optional<common::PersonKeys> persons_;
    std::vector<common::WorkTable> shown_;
    QHash<QString, QString> tables_;
};

}  // namespace business
