#pragma once

#include <QDialog>
#include <memory>

#include "exchange/SendSchemes.h"

namespace Ui {
class frmsendprecept;
}

namespace staff {

// Name and description of a scheme for sending.
class frmsendprecept : public QDialog {
    Q_OBJECT
  public:
    explicit frmsendprecept(const exchange::SendScheme& scheme, QWidget* parent = nullptr);
    ~frmsendprecept() override;
    void accept() override;  // stays open without a proper name

    // With what was typed.
    const exchange::SendScheme& scheme() const { return scheme_; }

  private:
    exchange::SendScheme scheme_;
    std::unique_ptr<Ui::frmsendprecept> ui_;
};

}  // namespace staff
