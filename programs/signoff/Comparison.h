#pragma once

#include <QSet>

#include "common/CodeBook.h"
#include "common/FieldModel.h"
#include "exchange/ReceivedPackages.h"

namespace signoff {

// The rows of a reported business, person by person: as the unit reported them, and as they were computed.
class Comparison {
  public:
    Comparison(ado::Connection& cn, const common::CodeBook& codes, const exchange::ReceivedPackage& package,
               const common::Rights& rights);
    QStringList headers() const;  // "编号" and the fields that an approval looks at

    struct Line {
        QStringList texts;
        QSet<int> wrong;  // columns of a reported line that were computed otherwise
    };
    struct Lines {
        std::vector<Line> reported, computed;
    };
    Lines of(const common::PersonKey& listed) const;

  private:
    std::vector<Line> part(const common::PersonKey& person,
                           QString (common::SetTable::*buffer)() const) const;

    ado::Connection& cn_;
    common::FieldValues values_;
    const exchange::ReceivedPackage package_;
    QVector<common::Field> fields_;
};

}  // namespace signoff
