#pragma once

#include "pickstaff/ChoiceDialog.h"
#include "tree/OrganisationTree.h"

class QTreeView;

namespace pickstaff {

class NotChosenTree;

// Choosing by unit and department: the tree shows who isn't chosen yet, and gives whole units or single
// persons.
class frmDepartment : public ChoiceDialog {
    Q_OBJECT
  public:
    frmDepartment(Selection& selection, QWidget* parent);

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void readLists() override;
    void listsChanged() override;

  private:
    void add();
    Q_INVOKABLE void openFind();
    // Lists the persons of a name who aren't chosen yet; false when there are none.
    bool findPersons(const QString& name);

    tree::OrganisationTree* tree_;
    NotChosenTree* notChosen_;
    QTreeView* tvwPerson_;
};

}  // namespace pickstaff
