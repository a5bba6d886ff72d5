#pragma once

#include <QComboBox>

#include "intake/SetPage.h"

namespace intake {

// What the person would have earned, set by set. Here it's corrected, saved and printed.
class frmResult : public Page {
    Q_OBJECT
  public:
    explicit frmResult(Session& session);
    void load() override;
    bool commit() override { return grid_->commit(); }

  private:
    void showSet();
    void save();
    void printForm();
    void showRoster();

    QComboBox* ComList_;
    PersonGrid* grid_;
};

}  // namespace intake
