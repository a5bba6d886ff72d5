#pragma once

#include <QDialog>
#include <memory>

#include "queries/QueryCondition.h"

class QTreeWidgetItem;

namespace Ui {
class dlgCompoundQuery;
}

namespace queries {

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
    void addLine(const common::Field& field);
    void removeLine();
    QWidget* valueEditor(const common::Field& field);
    QueryCondition read() const;

    const QueryCenter& center_;
    common::CodeBook codes_;
    QVector<common::Field> fields_;  // as listed
    QVector<common::Field> lines_;   // of the table's rows
    std::unique_ptr<Ui::dlgCompoundQuery> ui_;
};

}  // namespace queries
