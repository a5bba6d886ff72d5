#include "pickstaff/frmDepartment.h"

#include <QKeyEvent>
#include <QMenu>
#include <QSortFilterProxyModel>

#include "desktop/Messages.h"
#include "pickstaff/frmFind.h"
#include "pickstaff/frmResult.h"
#include "start/Background.h"
#include "tree/VQXAddTree.h"
#include "ui_ChoiceDialog.h"

namespace pickstaff {

using tree::OrganisationTree;
using tree::TreeNode;

// Leaves out the persons who are chosen already, and what lies outside the department range.
class NotChosenTree : public QSortFilterProxyModel {
  public:
    NotChosenTree(const PersonListModel& chosen, QObject* parent)
        : QSortFilterProxyModel(parent), chosen_(chosen) {}
    void refresh() { invalidateFilter(); }
    void setRange(const QString& range) {
        range_ = range.section('%', 0, 0).section('$', 0, 0);
        departmentsOnly_ = range.contains('$');
    }
    const QString& top() const { return range_; }

  protected:
    bool filterAcceptsRow(int row, const QModelIndex& parent) const override {
        const TreeNode& node = *OrganisationTree::node(sourceModel()->index(row, 0, parent));
        if (node.kind == TreeNode::Person)
            return node.parent->code.startsWith(range_) && !chosen_.holds({node.unit, node.code});
        const bool isAbove = range_.startsWith(node.code);  // or the range's own node
        return isAbove ||
               (node.code.startsWith(range_) && !(departmentsOnly_ && node.kind == TreeNode::Unit));
    }

  private:
    const PersonListModel& chosen_;
    QString range_;
    bool departmentsOnly_ = false;
};

frmDepartment::frmDepartment(Selection& selection, QWidget* parent)
    : ChoiceDialog(selection, "frmDepartment", "按单位部门选择", parent),
      tree_(new OrganisationTree(this)),
      notChosen_(new NotChosenTree(*chosen()->persons(), this)),
      tvwPerson_(new QTreeView) {
    ui_->fraNotSelect->setTitle("单位部门（未选择人员）：");
    ui_->notSelect->addWidget(tvwPerson_);
    notChosen_->setSourceModel(tree_);
    tvwPerson_->setObjectName("tvwPerson");
    tvwPerson_->setModel(notChosen_);
    tvwPerson_->setHeaderHidden(true);
    tvwPerson_->setUniformRowHeights(true);
    tvwPerson_->setExpandsOnDoubleClick(false);
    tvwPerson_->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(tvwPerson_, &QWidget::customContextMenuRequested, this, [this](const QPoint& position) {
        QMenu menu(this);
        menu.addAction("查找(&F)", this, &frmDepartment::openFind);
        menu.exec(tvwPerson_->viewport()->mapToGlobal(position));
    });

    const auto take = [this] { start::discard(chosen()->takeSelected()); };
    onChange(ui_->cmdAdd, &QPushButton::clicked, [this] { add(); });
    onChange(tvwPerson_, &QTreeView::doubleClicked, [this] { add(); });
    tvwPerson_->installEventFilter(this);
    tvwPerson_->setFocus();
    onChange(ui_->cmdAddALL, &QPushButton::clicked,
             [this] { chosen()->persons()->setPersons(read([this] { return selection_.inRange(); })); });
    onChange(ui_->cmdRemove, &QPushButton::clicked, take);
    onChange(chosen(), &QTreeView::doubleClicked, take);
    onChange(chosen(), &PersonList::entered, take);
    onChange(ui_->cmdClear, &QPushButton::clicked, [this] { chosen()->persons()->setPersons({}); });
}

void frmDepartment::readLists() {
    const Settings& settings = selection_.settings();
    tree::TreeSettings shown;
    shown.setViewer(settings);
    shown.ShowPeo = true;
    shown.PersonCondition = selection_.rangeWhere();
    if (!settings.RootName.isEmpty()) shown.RootName = settings.RootName;
    chosen()->persons()->setPersons(read([this] { return selection_.chosen(); }));
    notChosen_->setRange(settings.DepRange.trimmed());
    tree_->load(shown);

    // A department range is the top of the tree.
    const QModelIndex top = notChosen_->mapFromSource(tree_->find(notChosen_->top()));
    if (top.isValid()) tvwPerson_->setRootIndex(top.parent());
    const QModelIndex first = top.isValid() ? top : notChosen_->index(0, 0);
    tvwPerson_->setCurrentIndex(first);
    tree::openToFork(*tvwPerson_, first);
}

void frmDepartment::listsChanged() {
    ChoiceDialog::listsChanged();
    notChosen_->refresh();
}

void frmDepartment::add() {
    const QModelIndex current = tvwPerson_->currentIndex();
    if (!current.isValid()) return;
    const TreeNode& node = *OrganisationTree::node(notChosen_->mapToSource(current));
    if (!node.allowed) return;
    if (node.kind != TreeNode::Person) {
        if (!node.code.startsWith(notChosen_->top())) return;  // above the department range
        return chosen()->persons()->add(read([&] { return selection_.everywhereIn(node.code); }));
    }
    const QString department = node.parent->kind == TreeNode::Unit ? QString() : node.parent->code;
    const common::PersonKey key{node.unit, node.code};
    chosen()->persons()->add(Persons{Person{key, node.text, department, node.sex, true, {}}});
    chosen()->setCurrent(key);
}

// Enter adds, as a double click does.
bool frmDepartment::eventFilter(QObject* watched, QEvent* event) {
    const auto* key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event) : nullptr;
    if (watched != tvwPerson_ || !key || (key->key() != Qt::Key_Return && key->key() != Qt::Key_Enter))
        return ChoiceDialog::eventFilter(watched, event);
    ui_->cmdAdd->click();
    return true;
}

void frmDepartment::openFind() {
    frmFind dialog(this);
    dialog.setPositions(false);
    dialog.setSearch([&](const QString& name, int) {
        const bool isAdded = findPersons(name);
        touched_ |= isAdded;
        return isAdded ? frmFind::Close : frmFind::Stay;
    });
    dialog.exec();
}

bool frmDepartment::findPersons(const QString& name) {
    Persons found;
    const bool asked = attempt([&] {
        for (const Person& person : read([&] { return selection_.named(name); }).persons)
            if (!chosen()->persons()->holds(person.key)) found << person;
    });
    if (!asked) return false;
    if (found.isEmpty()) {
        desktop::MsgBox(this, "没有查询到姓名为" + QString(name).remove(' ') + "的人员！", "信息提示");
        return false;
    }
    frmResult dialog(selection_, found, this);
    if (dialog.exec() != QDialog::Accepted) return false;
    chosen()->persons()->add(dialog.picked());
    listsChanged();
    return true;
}

}  // namespace pickstaff
