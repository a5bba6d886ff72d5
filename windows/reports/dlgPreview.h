#pragma once

#include <QDialog>

#include "reports/PageView.h"
#include "start/Commands.h"

namespace reports {

// The pages as they will be printed.
class dlgPreview : public QDialog {
    Q_OBJECT
  public:
    explicit dlgPreview(const PageView& shown, QWidget* parent = nullptr);

  signals:
    void printAsked();
    void exportAsked();

  private:
    PageView pages_;
    start::Commands commands_;
};

}  // namespace reports
