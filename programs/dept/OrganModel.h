#pragma once

#include <QAbstractItemModel>
#include <memory>
#include <unordered_map>

#include "common/Rights.h"
#include "dept/Structure.h"

namespace dept {

// The organisation as the user's tree shows it, read level by level. Column 0 is the name,
// 1 the code. The rows stay as they were read; only what is on the screen is looked at.
class OrganModel : public QAbstractItemModel {
    Q_OBJECT
  public:
    using QAbstractItemModel::QAbstractItemModel;

    void load(ado::Connection& cn, const common::Rights& rights);

    // Reads the children of a node, once; a view never does it by itself.
    void fetch(const QModelIndex& index);
    // The same, and again when somebody has changed them since. True: they changed.
    bool refresh(const QModelIndex& index, const common::Rights& rights);

    Node node(const QModelIndex& index) const;
    QString code(const QModelIndex& index) const;
    bool mayUse(const QModelIndex& index) const;  // the others are grey
    // Reads what lies above. Invalid: no such node.
    QModelIndex find(const QString& code);

    QModelIndex index(int row, int column, const QModelIndex& parent = {}) const override;
    QModelIndex parent(const QModelIndex& index) const override;
    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex& parent = {}) const override;
    bool hasChildren(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role) const override;
    QVariant headerData(int section, Qt::Orientation, int role) const override;
    Qt::ItemFlags flags(const QModelIndex& index) const override;

  private:
    // The children of one node.
    struct Level {
        ado::Recordset rows;
        Level* above = nullptr;  // where the node stands
        int row = 0;
        std::unordered_map<int, std::unique_ptr<Level>> below;  // by the row of their node
    };
    ado::Recordset read(const QString& parent) const;
    static Level* levelWith(const QModelIndex& index);  // in which it stands
    Level* levelOf(const QModelIndex& parent) const;    // of its children; null: not read yet

    ado::Connection* cn_ = nullptr;
    QString tree_;
    common::Granted units_;
    std::unique_ptr<Level> top_;
};

}  // namespace dept
