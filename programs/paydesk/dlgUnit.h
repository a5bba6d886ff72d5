#pragma once

#include <QDialog>
#include <memory>

namespace Ui {
class dlgUnit;
}

namespace paydesk {

class Session;

// The unit that the user works on.
class dlgUnit : public QDialog {
    Q_OBJECT
  public:
    explicit dlgUnit(Session& session, QWidget* parent = nullptr);
    ~dlgUnit() override;
    void store(Session& session) const;  // after the dialog was accepted

  private:
    std::unique_ptr<Ui::dlgUnit> ui_;
};

}  // namespace paydesk
