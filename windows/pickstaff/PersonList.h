#pragma once

#include <QAbstractTableModel>
#include <QSet>
#include <QTreeView>

#include "pickstaff/Selection.h"

namespace pickstaff {

// Key of a person in lists, which events hand to hosts: "01pKey…".
QString listKey(const common::PersonKey& key);
common::PersonKey keyOf(const QString& listKey);

// Persons, each once. A whole office is put together where it is read, since windows would wait for it.
struct Listed {
    Listed(Persons persons = {});
    Persons persons;
    QSet<std::pair<QString, QString>> keys;  // a large office is joined too slowly
};

// The list of persons: name, unit, department, sex, and the fields of the display scheme.
class PersonListModel : public QAbstractTableModel {
    Q_OBJECT
  public:
    PersonListModel(const Selection& selection, QObject* parent);
    ~PersonListModel() override;

    void setColumns(const QVector<common::Field>& scheme);
    void setCheckable(bool checkable) { checkable_ = checkable; }
    bool isCheckable() const { return checkable_; }

    const Persons& persons() const { return listed_.persons; }
    Keys keys(bool checkedOnly = false) const { return keysOf(persons(), checkedOnly); }
    bool holds(const common::PersonKey& key) const { return listed_.keys.contains({key.unit, key.person}); }
    int rowOf(const common::PersonKey& key) const;  // -1: not listed
    void setPersons(Listed persons);
    void add(Listed persons);  // who is listed already stays as he is
    Listed take(QVector<int> rows);
    void setChecked(int row, bool checked);
    void setAllChecked(bool checked);

    int rowCount(const QModelIndex& parent = {}) const override {
        return parent.isValid() ? 0 : int(persons().size());
    }
    int columnCount(const QModelIndex& = {}) const override { return int(columns_.size()); }
    QVariant data(const QModelIndex& index, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    Qt::ItemFlags flags(const QModelIndex& index) const override;
    bool setData(const QModelIndex& index, const QVariant& value, int role) override;
    void sortByName(Qt::SortOrder order);

  signals:
    void checkedByUser(int row);

  private:
    QString text(const Person& person, int column) const;

    const Selection& selection_;
    QStringList columns_;  // captions
    Listed listed_;
    bool checkable_ = false;
};

// A list of persons, as all windows of the control show them.
class PersonList : public QTreeView {
    Q_OBJECT
  public:
    explicit PersonList(QWidget* parent = nullptr);
    void setSelection(const Selection& selection);  // before anything else
    PersonListModel* persons() const { return model_; }

    common::PersonKey current() const;  // empty: none
    void setCurrent(const common::PersonKey& key);
    QVector<int> selectedRows() const;
    Listed takeSelected();
    void moveSelectedTo(PersonList& other);

    // The next person of that name behind the current one or from a position (from 1), then from the top.
    bool find(const QString& name, int position = 0);
    void openFind();  // the find dialog on this list
    void setSortable(bool sortable);

  signals:
    void picked();   // the user clicked a person, or went to him with the keys or the find dialog
    void entered();  // Enter on a person

  protected:
    void keyPressEvent(QKeyEvent* event) override;

  private:
    void fitColumns();
    void toggleOrder();
    void showMenu(const QPoint& position);
    PersonListModel* model_ = nullptr;
    bool isAscending_ = false;
};

}  // namespace pickstaff
