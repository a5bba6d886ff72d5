#pragma once

#include <QTableWidget>

#include "intake/Page.h"

namespace intake {

// The assessment of each year since 2006.
class frmKhInfo : public Page {
    Q_OBJECT
  public:
    explicit frmKhInfo(Session& session);
    void load() override;
    bool commit() override;

  private:
    QTableWidget* khTable_;
};

}  // namespace intake
