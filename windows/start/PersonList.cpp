/*
 * Shows persons in a list view whose private model holds their names and keys, matched by row
 * number. setPersons() replaces them all in one model reset and passes the former ones to
 * discard(). Callers then work with rows or with keys: choose() goes from key to row, keyAt() and
 * selected() from row to key.
 */
#include "start/PersonList.h"

#include <algorithm>
#include <utility>

#include "start/Background.h"

namespace start {

class PersonList::Model : public QAbstractListModel {
  public:
    using QAbstractListModel::QAbstractListModel;
    ~Model() override { discard(std::move(persons_)); }

    const Persons& persons() const { return persons_; }
    void set(Persons persons) {
        beginResetModel();
        // The exchange puts the new persons in place and hands out the old ones in one step,
        // between the two reset calls that views rely on.
        discard(std::exchange(persons_, std::move(persons)));
        endResetModel();
    }
    int rowCount(const QModelIndex& parent = {}) const override {
        return parent.isValid() ? 0 : int(persons_.keys.size());
    }
    QVariant data(const QModelIndex& index, int role) const override {
        if (role == Qt::DisplayRole) return persons_.names.value(index.row());
        if (role == Qt::ToolTipRole) return persons_.tips.value(index.row());
        return {};
    }

  private:
    Persons persons_;
};

void PersonList::Persons::add(const QString& name, const common::PersonKey& key, const QString& tip) {
    names << name;
    keys.push_back(key);
    if (!tip.isEmpty()) tips << tip;
}

PersonList::PersonList(QWidget* parent) : QListView(parent), model_(new Model(this)) {
    setUniformItemSizes(true);
    setModel(model_);
}

PersonList::~PersonList() = default;

void PersonList::setPersons(Persons persons) {
    // A model reset drops the selection without a signal. Cleared first, it still reports the
    // change, while the old rows exist.
    selectionModel()->clear();
    model_->set(std::move(persons));
}

int PersonList::count() const {
    return model_->rowCount();
}

QString PersonList::nameAt(int row) const {
    return model_->persons().names.value(row);
}

common::PersonKey PersonList::keyAt(int row) const {
    // The vector doesn't check its index, so row -1, for nobody, must be caught here and gives an
    // empty key.
    return row >= 0 && row < count() ? model_->persons().keys[size_t(row)] : common::PersonKey();
}

void PersonList::setCurrentRow(int row) {
    setCurrentIndex(model_->index(row));
}

bool PersonList::choose(const common::PersonKey& key) {
    const std::vector<common::PersonKey>& keys = model_->persons().keys;
    const auto found = std::ranges::find(keys, key);
    // An unknown key leaves the current row as it was.
    if (found == keys.end()) return false;
    setCurrentRow(int(found - keys.begin()));
    return true;
}

QVector<common::PersonKey> PersonList::selected() const {
    QVector<common::PersonKey> out;
    // Ranges come in the order of the selection, not of the list: rows 5 to 6 and then 2 may give
    // 5, 6, 2.
    for (const QItemSelectionRange& range : selectionModel()->selection())
        for (int row = range.top(); row <= range.bottom(); ++row) out << keyAt(row);
    return out;
}

void PersonList::currentChanged(const QModelIndex& current, const QModelIndex& previous) {
    QListView::currentChanged(current, previous);
    // Without a current person the index is invalid, and listeners get -1.
    emit currentRowChanged(current.row());
}

}  // namespace start
