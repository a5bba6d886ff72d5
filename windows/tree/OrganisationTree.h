#pragma once

#include <QAbstractItemModel>
#include <QHash>
#include <QIcon>
#include <QVector>
#include <memory>
#include <vector>

#include "ado/Connection.h"
#include "common/Viewer.h"
#include "common/WorkTable.h"

namespace tree {

// What an organisation tree shows. It counts from the next load.
struct TreeSettings : common::Viewer {
    QString Top;          // only this node and what lies below can be chosen; empty: all
    QString CurrentUnit;  // the tree opens there
    QString RootName = "组织机构";
    bool ShowUM = true;        // departments
    bool ShowStation = false;  // posts
    bool ShowPeo = false;      // persons as leaves
    QString PersonCondition;   // "E0122='0101'"; empty = all
    QString PersonQuery;       // key query, asked once with each load; empty = all
    QString PersonTable;       // names the persons to show: B0110, A0100, E0122, A0101, A0107, checked
    bool IsHaveCheck = false;  // check boxes
    bool IsChecked = false;    // their state when no table tells it
};

struct TreeNode {
    enum Kind { Root, Unit, Department, Post, Person };
    Kind kind = Root;
    QString code;  // of a unit, department or post; a person's A0100
    QString unit;  // the unit that it lies in; a person's B0110
    QString text;
    QString sex;          // persons: "1", "2"
    bool allowed = true;  // otherwise it's only on the way to others and can't be chosen
    Qt::CheckState check = Qt::Unchecked;

    // "ROOT", "UN01", "UM0101", "US010101", "P01.0000000001"
    QString key() const;

    TreeNode* parent = nullptr;
    int row = 0;
    std::vector<std::unique_ptr<TreeNode>> children;
    std::vector<std::unique_ptr<TreeNode>> waiting;  // persons read with the unit, until the node opens
    bool personsRead = false;
};

QIcon iconOf(const TreeNode& node);

// Units, departments, posts and persons that a user may see. The structure is read whole, in one query;
// persons are read unit by unit when it opens.
class OrganisationTree : public QAbstractItemModel {
    Q_OBJECT
  public:
    explicit OrganisationTree(QObject* parent = nullptr);
    ~OrganisationTree() override;
    // The persons of units that will be open are read at once.
    void load(const TreeSettings& settings, const QStringList& open = {});
    const TreeSettings& settings() const { return settings_; }

    // Invalid: no such node. What lies above a person is read.
    QModelIndex find(const QString& code) const;
    QModelIndex findPerson(const common::PersonKey& key);
    static const TreeNode* node(const QModelIndex& index) {
        return static_cast<const TreeNode*>(index.internalPointer());
    }
    QModelIndex indexOf(const TreeNode* node) const;

    // Of the groups of one kind that have a name.
    QStringList codesOf(TreeNode::Kind kind, const QString& name) const;
    // Units, departments and posts by name, then persons; at most so many.
    std::vector<const TreeNode*> search(const QString& text, int most);

    // Everybody below a node, or only the checked ones. With check boxes all persons are read, shown or not.
    QVector<common::PersonKey> personsBelow(const TreeNode& node, bool checkedOnly = false) const;
    int checkedPersons() const;  // in the whole tree
    // Codes of the units below a node, itself included, when their persons are the ones below it. Else empty.
    QStringList unitsBelow(const TreeNode& node) const;

    // A person was saved: the node appears, or takes the new name and place.
    void updatePerson(const common::PersonKey& key);
    void remove(const QModelIndex& index);

    QModelIndex index(int row, int column, const QModelIndex& parent = {}) const override;
    QModelIndex parent(const QModelIndex& index) const override;
    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex& = {}) const override { return 1; }
    bool hasChildren(const QModelIndex& parent = {}) const override;
    bool canFetchMore(const QModelIndex& parent) const override;
    void fetchMore(const QModelIndex& parent) override;
    QVariant data(const QModelIndex& index, int role) const override;
    bool setData(const QModelIndex& index, const QVariant& value, int role) override;
    Qt::ItemFlags flags(const QModelIndex& index) const override;

  signals:
    void checked(const QModelIndex& index);  // by the user

  private:
    static TreeNode* mutableNode(const QModelIndex& index) {
        return static_cast<TreeNode*>(index.internalPointer());
    }
    void read(const QStringList& open);
    void readStructure();
    void readPersons(const QString& condition, const QVariantList& values = {});
    void readUnit(TreeNode& unit);
    void readEverybody();
    QString personSource() const;
    void findPersons(const QString& condition, const QVariantList& values = {});
    QString chosenPersons() const;  // further conditions on them
    // Does the persons' table tell who is checked?
    bool isMarked() const { return settings_.IsHaveCheck && !settings_.PersonTable.isEmpty(); }
    TreeNode* placeOf(const ado::Row& person) const;
    void setCheck(TreeNode& node, Qt::CheckState state);

    TreeSettings settings_;
    std::unique_ptr<TreeNode> root_;
    std::unique_ptr<common::WorkTable> found_;      // whom the query names
    QHash<QString, TreeNode*> groups_;              // by code
    bool hasPost_ = false, hasDepartment_ = false;  // columns of the persons' table
};

}  // namespace tree
