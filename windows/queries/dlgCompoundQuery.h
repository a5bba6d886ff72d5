#pragma once

#include <QDialog>
#include <memory>

#include "queries/QueryCondition.h"

namespace Ui {
class dlgCompoundQuery;
}

namespace queries {

class QueryCenter;

// A condition line by line: fields on the left, the lines with their comparisons on the right. Under a name
// it is kept for later.
class dlgCompoundQuery : public QDialog {
    Q_OBJECT
  public:
    enum Purpose { Ask, Store };  // Store: it must have a name
    dlgCompoundQuery(const QueryCenter& center, QWidget* parent, Purpose purpose = Ask);
    ~dlgCompoundQuery() override;
    QString Condition() const;
    QString text() const;  // "性别 等于 女 并且 年龄 大于 35"

  protected:
    void accept() override;  // only a condition that runs

  private:
    void addCurrent();
    void addLine(const common::Field& field);
    void removeLine();
    QueryCondition read() const;
    bool save(const QString& name);  // False: another one of this name stays

    const QueryCenter& center_;
    Purpose purpose_;
    common::CodeBook codes_;
    QString saved_;                 // the name that it's kept under by now
    QVector<common::Field> lines_;  // of the table's rows
    std::unique_ptr<Ui::dlgCompoundQuery> ui_;
};

}  // namespace queries
