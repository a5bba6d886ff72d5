#pragma once

#include <QDialog>
#include <memory>

#include "signoff/Comparison.h"
#include "signoff/Session.h"

namespace Ui {
class frmCheck;
}

namespace signoff {

// One person of the open business: what the unit reported, and below it what was computed.
class frmCheck : public QDialog {
    Q_OBJECT
  public:
    frmCheck(Session& session, QWidget* parent);
    ~frmCheck() override;
    void load();
    void choose(const common::PersonKey& person);

  private:
    QStringList readPersons();
    void ShowPersonComparison();

    Session& session_;
    std::unique_ptr<Ui::frmCheck> ui_;
    std::unique_ptr<Comparison> comparison_;
    QVector<common::PersonKey> persons_;
};

}  // namespace signoff
