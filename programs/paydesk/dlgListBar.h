#pragma once

#include <QDialog>
#include <memory>

#include "paydesk/Modules.h"

namespace Ui {
class dlgListBar;
}

namespace paydesk {

// Which of the user's modules the list bar shows.
class dlgListBar : public QDialog {
    Q_OBJECT
  public:
    dlgListBar(const std::vector<Entry>& modules, const QStringList& hidden, QWidget* parent = nullptr);
    ~dlgListBar() override;
    QStringList hidden() const;

  private:
    std::unique_ptr<Ui::dlgListBar> ui_;
};

}  // namespace paydesk
