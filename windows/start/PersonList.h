#pragma once

#include <QListView>
#include <vector>

#include "common/Names.h"

namespace start {

// The names of persons (units) below each other, however many: they come all at once.
class PersonList : public QListView {
    Q_OBJECT
  public:
    explicit PersonList(QWidget* parent = nullptr);
    ~PersonList() override;

    // Read in whatever thread.
    struct Persons {
        QStringList names;
        std::vector<common::PersonKey> keys;
        QStringList tips;  // what the pointer tells; may be missing
        void add(const QString& name, const common::PersonKey& key, const QString& tip = {});
    };
    void setPersons(Persons persons);  // nobody is current
    int count() const;
    QString nameAt(int row) const;
    common::PersonKey keyAt(int row) const;  // empty: no such row
    int currentRow() const { return currentIndex().row(); }
    void setCurrentRow(int row);
    common::PersonKey current() const { return keyAt(currentRow()); }
    bool choose(const common::PersonKey& key);  // makes him the current one; False: he isn't there
    QVector<common::PersonKey> selected() const;

  signals:
    void currentRowChanged(int row);

  protected:
    void currentChanged(const QModelIndex& current, const QModelIndex& previous) override;

  private:
    class Model;
    Model* const model_;
};

}  // namespace start
