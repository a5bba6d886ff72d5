#pragma once

#include <QDialog>
#include <memory>

#include "duewatch/StandardCatalogue.h"

namespace Ui {
class dlgSetup;
}

namespace duewatch {

// Chooses the standards and formulas that are computed after every check: those of one set, which replace the
// choice before.
class dlgSetup : public QDialog {
    Q_OBJECT
  public:
    dlgSetup(ado::Connection& cn, const QString& category, QWidget* parent = nullptr);
    ~dlgSetup() override;
    void load();

    int CalYear = 2007;

  private:
    void loadTreeNode();
    void loadListItems(const QString& id);
    void save();

    StandardCatalogue catalogue_;
    const QString category_;
    std::unique_ptr<Ui::dlgSetup> ui_;
};

}  // namespace duewatch
