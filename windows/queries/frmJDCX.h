#pragma once

#include <QDialog>
#include <memory>

#include "queries/SimpleQuery.h"

class QLineEdit;

namespace Ui {
class frmJDCX;
}
namespace grid {
class Rowpad;
}

namespace queries {

class QueryCenter;

// One condition on the set that a grid shows: field, operator, value. It begins with the current cell, so a
// query for the value there needs only a confirmation.
class frmJDCX : public QDialog {
    Q_OBJECT
  public:
    frmJDCX(const QueryCenter& center, const grid::Rowpad& grid, QWidget* parent);
    ~frmJDCX() override;
    const QString& QuerySql() const { return query_; }  // of the accepted dialog
    QString text() const;                              // "性别 等于 女"

  protected:
    void accept() override;

  private:
    void startWith(const grid::Rowpad& grid);
    void chooseField();
    void chooseOperator();
    const common::Field& field() const;
    SimpleQuery read() const;

    const QueryCenter& center_;
    common::CodeBook codes_;
    common::SetTable set_;
    QVector<common::Field> fields_;  // parallel to the list
    QLineEdit* value_ = nullptr;     // other than a date
    QString query_;
    std::unique_ptr<Ui::frmJDCX> ui_;
};

}  // namespace queries
