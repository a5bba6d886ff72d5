#pragma once

#include <QDialog>
#include <memory>

#include "desktop/Messages.h"
#include "distribution/StandardCatalogue.h"

namespace Ui {
class dlgSetup;
}

namespace distribution {

// Chooses the standards and formulas that are computed after every yearly check, or after the reform: those
// of one set, which replace the choice before. The reform also needs the sets that they fill.
class dlgSetup : public QDialog {
    Q_OBJECT
  public:
    dlgSetup(ado::Connection& cn, const QString& category, QWidget* parent = nullptr);
    ~dlgSetup() override;
    void load();

    int CalYear = 2007;  // 2006: the reform

    void reject() override;  // asks first when something was chosen

  private:
    void loadTreeNode();
    StandardCatalogue::Node chosenSet() const;
    void loadListItems(const QString& id);
    void save();
    bool isOfReform() const { return CalYear == 2006; }
    QString refusal(const QString& sets) const;  // empty: a reform can fill them
    QString ticked() const;
    QStringList unfit() const;
    desktop::Message question(const QString& items, const QString& sets) const;

    StandardCatalogue catalogue_;
    const QString category_;
    std::unique_ptr<Ui::dlgSetup> ui_;
    QString stored_;  // of what the list shows
};

}  // namespace distribution
