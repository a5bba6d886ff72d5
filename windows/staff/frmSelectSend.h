#pragma once

#include <QDialog>
#include <memory>

#include "staff/frmRegistry.h"

namespace Ui {
class frmSelectSend;
}

namespace staff {

// Which forms go to another office.
class frmSelectSend : public QDialog {
    Q_OBJECT
  public:
    frmSelectSend(Session& session, frmRegistry::ReportType type, QWidget* parent = nullptr);
    ~frmSelectSend() override;

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

  private:
    void SendSelectedReports();
    Session& session_;
    std::unique_ptr<Ui::frmSelectSend> ui_;
};

}  // namespace staff
