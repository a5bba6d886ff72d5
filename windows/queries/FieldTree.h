#pragma once

#include <QLineEdit>
#include <QTreeWidget>

#include "queries/QueryCondition.h"

namespace queries {

// The sets of a category with their fields, to choose from. What is typed above finds them.
class FieldTree : public QWidget {
    Q_OBJECT
  public:
    explicit FieldTree(QWidget* parent = nullptr);
    void setSets(const QVector<QueriedSet>& sets);
    void setManySelectable() { tree_->setSelectionMode(QAbstractItemView::ExtendedSelection); }

    void select(const QString& field);             // an unknown one: nothing is selected
    std::optional<common::Field> current() const;  // nothing: a set
    QVector<common::Field> selected() const;       // in the order of the tree
    std::optional<common::Field> find(const QString& name) const;

  signals:
    void selectionChanged();
    void chosen();  // with a double click or Enter

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

  private:
    void filter(const QString& text);
    std::optional<common::Field> fieldOf(const QTreeWidgetItem* item) const;

    QLineEdit* find_;
    QTreeWidget* tree_;
    QVector<common::Field> fields_;
};

}  // namespace queries
