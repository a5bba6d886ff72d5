#pragma once

#include "pickstaff/ChoiceDialog.h"

class QCheckBox;

namespace pickstaff {

// Choosing by a condition. Each query adds its persons to the list.
class frmCondition : public ChoiceDialog {
    Q_OBJECT
  public:
    frmCondition(Selection& selection, QWidget* parent);
    void ask();  // the condition builder; cancelled it changes nothing

  protected:
    void readLists() override;
    Selection::Write how() const override;

  private:
    void askFuzzy();
    bool find(const QString& keyQuery, QWidget* window, Listed& found);
    void add(Listed found);
    QCheckBox* chkAppend_;
};

}  // namespace pickstaff
