#pragma once

#include <QWidget>

namespace pickstaff {

// "Loading", as long as it lives.
class frmPgr {
  public:
    explicit frmPgr(QWidget* owner);
    ~frmPgr();
    frmPgr(const frmPgr&) = delete;
    frmPgr& operator=(const frmPgr&) = delete;

  private:
    QWidget* window_;
};

}  // namespace pickstaff
