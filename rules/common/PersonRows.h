#pragma once

#include <QHash>
#include <QString>
#include <optional>

#include "ado/Recordset.h"

namespace common {

// Where each person's rows stand in a recordset that has the joined key in front and is ordered by it.
class PersonRows {
  public:
    explicit PersonRows(const ado::Recordset& rows) : rows(rows) {
        QString last;
        Range* range = nullptr;
        for (int i = 0; i < rows.RecordCount(); ++i) {
            const QString person = rows.at(i).text(0);
            if (!range || person != last) range = &(ranges_[last = person] = {i, i});
            range->end = i + 1;
        }
    }
    struct Range {
        int begin = 0, end = 0;
    };
    Range of(const QString& person) const { return ranges_.value(person); }
    std::optional<ado::Row> last(const QString& person) const {
        const Range range = of(person);
        if (range.begin == range.end) return {};
        return rows.at(range.end - 1);
    }
    const ado::Recordset rows;

  private:
    QHash<QString, Range> ranges_;
};

}  // namespace common
