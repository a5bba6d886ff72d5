#pragma once

#include <QDialog>
#include <memory>
#include <optional>

#include "common/PersonKeys.h"

namespace Ui {
class FrmPickstaff;
}

namespace business {
class CBusiness;
}

namespace paydesk {

class Session;

// Chooses the persons of the open business among those that its item is for.
class FrmPickstaff : public QDialog {
    Q_OBJECT
  public:
    FrmPickstaff(business::CBusiness& business, Session& session, QWidget* parent = nullptr);
    ~FrmPickstaff() override;
    void done(int result) override;

  private:
    void InitSelection(Session& session);
    void tellCondition(Session& session);
    QStringList missingRecords(Session& session);
    QString notAssessed(Session& session, int year) const;
    QString notConfirmed(Session& session) const;
    QString isNewcomer() const;                       // condition on the main set
    QString namesOf(const QString& condition) const;  // on the main set: "李梅、何俊、王芳等5人"
    QString inUnit(Session& session) const;           // a condition on the main set: whom the user works for
    QString lateOnes() const;
    bool HasCheckedPersons() const;
    void confirm();

    business::CBusiness& business_;
    ado::Connection& cn_;  // persons are chosen where they live, in the standard database
    std::optional<common::PersonKeys> entering_;  // who may be chosen; empty: everybody
    QString asked_;                               // which version of the records the item's rule saw
    const common::WorkTable late_;                // who should have had the business in a former year
    int withoutWage_ = 0;                         // how many of them can't be computed
    std::unique_ptr<Ui::FrmPickstaff> ui_;
};

}  // namespace paydesk
