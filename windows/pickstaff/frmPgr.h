#pragma once

#include <QProgressBar>

#include "start/dlgProgress.h"

namespace pickstaff {

// Tells that persons are looked for, and lets the user stop it.
class frmPgr : public start::dlgProgress {
  public:
    explicit frmPgr(QWidget* owner) : dlgProgress("正在加载数据，请稍候......", owner) {
        findChild<QProgressBar*>()->setObjectName("pgrStatus");
    }
};

}  // namespace pickstaff
