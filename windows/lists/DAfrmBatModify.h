#pragma once

#include <QDialog>
#include <QLineEdit>
#include <memory>

#include "lists/BatchModify.h"

namespace Ui {
class DAfrmBatModify;
}

namespace lists {

// Asks which field of all shown rows gets which value, and changes them. Accepted: it's done.
class DAfrmBatModify : public QDialog {
    Q_OBJECT
  public:
    explicit DAfrmBatModify(BatchModify& rows, QWidget* parent = nullptr);
    ~DAfrmBatModify() override;

  protected:
    void accept() override;

  private:
    void showField(int index);
    void showHelp();
    QString typed() const;
    BatchModify::Order order() const;
    bool isMeant(const BatchModify::Order& order, int count);

    BatchModify& rows_;
    QVector<common::Field> fields_;
    QLineEdit* value_;
    std::unique_ptr<Ui::DAfrmBatModify> ui_;
};

}  // namespace lists
