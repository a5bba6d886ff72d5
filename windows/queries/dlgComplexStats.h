#pragma once

#include <QTreeWidget>

#include "queries/Statistics.h"
#include "queries/dlgResult.h"

namespace queries {

class QueryCenter;

// Counts persons by conditions as rows and columns: stored queries, which the user makes and chooses here.
class dlgComplexStats : public dlgResult {
    Q_OBJECT
  public:
    dlgComplexStats(const QueryCenter& center, QWidget* parent);

  private:
    void list();
    void add();
    void remove();
    void count();

    const QueryCenter& center_;
    common::CodeBook codes_;
    Statistics statistics_;
    StoredQueries stored_;
    QVector<NamedQuery> queries_;  // as listed
    QTreeWidget* conditions_;
};

}  // namespace queries
