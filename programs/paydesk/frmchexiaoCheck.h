#pragma once

#include <QDialog>
#include <memory>

#include "business/BusinessUndo.h"
#include "common/CodeBook.h"

namespace Ui {
class frmchexiaoCheck;
}

namespace paydesk {

class BusinessTree;

// Chooses, person by person, the open businesses that are to be done again.
class frmchexiaoCheck : public QDialog {
    Q_OBJECT
  public:
    explicit frmchexiaoCheck(const business::BusinessUndo& undo, const common::CodeBook& codes,
                             QWidget* parent = nullptr);
    ~frmchexiaoCheck() override;

    bool isEmpty() const;

  private:
    void confirm();

    business::BusinessUndo undo_;
    std::unique_ptr<BusinessTree> tree_;
    std::unique_ptr<Ui::frmchexiaoCheck> ui_;
};

}  // namespace paydesk
