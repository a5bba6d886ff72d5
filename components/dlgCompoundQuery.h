#pragma once

#include <QDialog>
#include <memory>

#include "components/QueryCondition.h"

class QTreeWidgetItem;

namespace Ui {
class dlgCompoundQuery;
}

namespace components {

class QueryCenter;

// A condition line by line: fields on the left, the lines with their comparisons on the right.
class dlgCompoundQuery : public QDialog {
    Q_OBJECT
  public:
    dlgCompoundQuery(const QueryCenter& center, QWidget* parent);
    ~dlgCompoundQuery() override;
    QString Condition() const;

  protected:
    void accept() override;  // only a condition that runs
    void keyPressEvent(QKeyEvent* event) override;

  private:
    void listFields();
    void filterFields(const QString& text);
    void addCurrent();
    void addLine(const Field& field);
    void removeLine();
    QWidget* valueEditor(const Field& field);
    QueryCondition read() const;

    const QueryCenter& center_;
    common::CodeBook codes_;
    QVector<Field> fields_;  // as listed
    QVector<Field> lines_;   // of the table's rows
    std::unique_ptr<Ui::dlgCompoundQuery> ui_;
};

}  // namespace components
