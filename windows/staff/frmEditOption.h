#pragma once

#include <QDialog>
#include <memory>

#include "cards/Cardpad.h"

namespace Ui {
class frmEditOption;
}

namespace staff {

class Session;

// How a card by template looks, and whether its template is the one to begin with.
class frmEditOption : public QDialog {
    Q_OBJECT
  public:
    frmEditOption(cards::Cardpad& card, Session& session, QWidget* parent = nullptr);
    ~frmEditOption() override;

  private:
    void showDefaults();
    void apply();

    cards::Cardpad& card_;
    Session& session_;
    bool wasFirst_ = false;  // the stored choice
    std::unique_ptr<Ui::frmEditOption> ui_;
};

}  // namespace staff
