#pragma once

#include <QDialog>
#include <memory>

#include "exchange/SentPackages.h"

namespace Ui {
class dlgSent;
}

namespace paydesk {

class Session;

// The reports of the present category that wait for their answer. One whose file was lost can be sent again,
// and one that was wrong taken back.
class dlgSent : public QDialog {
    Q_OBJECT
  public:
    dlgSent(Session& session, QWidget* parent);
    ~dlgSent() override;

  private:
    void load();
    void showButtons();
    void sendAgain();
    void takeBack();
    const exchange::SentPackages::UnderWay* chosen() const;

    Session& session_;
    exchange::SentPackages sent_;
    QVector<exchange::SentPackages::UnderWay> reports_;
    std::unique_ptr<Ui::dlgSent> ui_;
};

}  // namespace paydesk
