#pragma once

#include <QDialog>
#include <memory>

#include "business/BusinessUndo.h"
#include "common/CodeBook.h"

class QTreeWidgetItem;
namespace Ui {
class frmchexiaoCheck;
}

namespace paydesk {

// Chooses, person by person, the open businesses that are to be done again.
class frmchexiaoCheck : public QDialog {
    Q_OBJECT
  public:
    explicit frmchexiaoCheck(const business::BusinessUndo& undo, const common::CodeBook& codes,
                             QWidget* parent = nullptr);
    ~frmchexiaoCheck() override;

  private:
    void load(const common::CodeBook& codes);
    void checkAll(bool checked);
    void spread(QTreeWidgetItem* changed);
    QVector<business::OpenBusiness> chosen() const;
    void confirm();

    business::BusinessUndo undo_;
    QVector<business::OpenBusiness> all_;
    std::unique_ptr<Ui::frmchexiaoCheck> ui_;
};

}  // namespace paydesk
