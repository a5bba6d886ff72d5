#pragma once

#include <QDialog>
#include <memory>

#include "exchange/ReceivedRecords.h"

namespace Ui {
class frmReceive;
}

namespace staff {

class Session;

// Who sent a package, and when he packed it.
QString origin(const exchange::RecordPackage& package);

// Takes in what another office has sent. It ends accepted when the records are here.
class frmReceive : public QDialog {
    Q_OBJECT
  public:
    frmReceive(Session& session, exchange::RecordPackage& package, exchange::ReceivedRecords& records,
               QWidget* parent = nullptr);
    ~frmReceive() override;

  private:
    void receive();
    bool mayTakeBack(exchange::ReceiveMode mode);  // newer values
    bool areTheSame();                             // units with another name
    bool mayOverwrite();

    Session& session_;
    exchange::RecordPackage& package_;
    exchange::ReceivedRecords& records_;
    std::unique_ptr<Ui::frmReceive> ui_;
};

}  // namespace staff
