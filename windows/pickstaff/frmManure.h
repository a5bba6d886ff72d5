#pragma once

#include "pickstaff/ChoiceDialog.h"

namespace pickstaff {

// Choosing by hand: persons move between the list of those still to choose and the chosen ones.
class frmManure : public ChoiceDialog {
    Q_OBJECT
  public:
    frmManure(Selection& selection, QWidget* parent);

  protected:
    void readLists() override;
    void listsChanged() override;

  private:
    PersonList* lvwNotChoose_;
};

}  // namespace pickstaff
