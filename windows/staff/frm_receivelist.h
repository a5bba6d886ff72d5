#pragma once

#include <QDialog>
#include <memory>

#include "exchange/ReceivedRecords.h"
#include "start/Commands.h"

namespace Ui {
class frm_receivelist;
}

namespace staff {

class Session;

// Shows what another office has sent before it's taken in.
class frm_receivelist : public QDialog {
    Q_OBJECT
  public:
    frm_receivelist(Session& session, exchange::RecordPackage& package,
                    const exchange::ReceivedRecords& records, QWidget* parent = nullptr);
    ~frm_receivelist() override;
    void load();

    bool mbInput = false;  // it is to be taken in

  private:
    void addCommands();
    void showSet();
    void print();
    void exportRows();

    Session& session_;
    exchange::RecordPackage& package_;
    const exchange::ReceivedRecords& records_;
    std::unique_ptr<Ui::frm_receivelist> ui_;
    start::Commands commands_;
};

}  // namespace staff
