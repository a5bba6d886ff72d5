#pragma once

#include <QAbstractItemModel>
#include <vector>

#include "business/BusinessUndo.h"
#include "common/CodeBook.h"
#include "start/Background.h"

namespace paydesk {

// Open businesses below their persons, departments and units, with check boxes. However many there are, texts
// are made for those on the screen only.
class BusinessTree : public QAbstractItemModel {
    Q_OBJECT
  public:
    // Of a person always the newest are chosen: with one go all later ones, and who keeps one keeps all
    // earlier ones. A check of a group goes to everything below.
    BusinessTree(QVector<business::OpenBusiness> all, const common::CodeBook& codes);
    ~BusinessTree() override { start::discard(std::move(all_)); }

    void checkAll(bool checked);
    QVector<business::OpenBusiness> chosen() const;

    QModelIndex index(int row, int column, const QModelIndex& parent = {}) const override;
    QModelIndex parent(const QModelIndex& index) const override;
    int rowCount(const QModelIndex& parent = {}) const override { return node(parent).children; }
    int columnCount(const QModelIndex& = {}) const override { return 1; }
    QVariant data(const QModelIndex& index, int role) const override;
    bool setData(const QModelIndex& index, const QVariant& value, int role) override;
    Qt::ItemFlags flags(const QModelIndex& index) const override;

  private:
    enum Kind { Root, Unit, Department, Person, Business };
    struct Node {
        Kind kind;
        int above, from, to;  // the node above, and its businesses among all
        int first = 0, children = 0;
    };
    const Node& node(const QModelIndex& index) const {
        return nodes_[size_t(index.isValid() ? index.internalId() : 0)];
    }
    Kind below(const Node& group, int first) const;
    bool areTogether(Kind kind, int one, int other) const;
    Qt::CheckState state(const Node& node) const;

    const common::CodeBook& codes_;
    QVector<business::OpenBusiness> all_;
    std::vector<char> checked_;
    std::vector<Node> nodes_;  // the children of one stand together
};

}  // namespace paydesk
