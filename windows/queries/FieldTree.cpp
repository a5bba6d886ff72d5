/*
 * Shows sets as top-level items with their fields below, and narrows them by what is typed. The
 * fields lie in fields_, and a tree item carries just an index into it, so setSets() must fill
 * both together. Typing runs filter(), which hides items and moves the current one; the current
 * item is what current() and Enter go by. Keys of both widgets pass through eventFilter(), so the
 * user can type and move through the tree without changing the focus.
 */
#include "queries/FieldTree.h"

#include <QKeyEvent>
#include <QVBoxLayout>

#include "common/Initials.h"
#include "start/EmptyHint.h"

namespace queries {

FieldTree::FieldTree(QWidget* parent) : QWidget(parent), find_(new QLineEdit), tree_(new QTreeWidget) {
    find_->setObjectName("find");
    find_->setPlaceholderText("查找指标");
    find_->setClearButtonEnabled(true);
    tree_->setObjectName("fields");
    tree_->setHeaderHidden(true);
    tree_->setUniformRowHeights(true);
    for (QWidget* each : std::initializer_list<QWidget*>{find_, tree_}) each->installEventFilter(this);
    auto* lines = new QVBoxLayout(this);
    lines->setContentsMargins({});
    lines->addWidget(find_);
    lines->addWidget(tree_);
    setFocusPolicy(Qt::StrongFocus);  // for the letter of a label
    setFocusProxy(find_);
    connect(find_, &QLineEdit::textChanged, this, &FieldTree::filter);
    auto* hint = new start::EmptyHint(tree_, "没有这个指标。",
                                      [this] { return !find_->text().isEmpty() && !tree_->currentItem(); });
    // Connected after filter() on purpose: slots run in the order of connection, and the hint
    // looks at the current item that filter() has just set.
    connect(find_, &QLineEdit::textChanged, hint, &start::EmptyHint::follow);
    connect(tree_, &QTreeWidget::itemSelectionChanged, this, &FieldTree::selectionChanged);
    connect(tree_, &QTreeWidget::itemDoubleClicked, this, [this](const QTreeWidgetItem* item) {
        if (fieldOf(item)) emit chosen();
    });
}

void FieldTree::setSets(const QVector<QueriedSet>& sets) {
    // Clearing and filling would otherwise send selectionChanged while tree and fields_ don't
    // match. Listeners therefore hear nothing of the new first field either.
    const QSignalBlocker quiet(tree_);
    tree_->clear();
    fields_.clear();
    for (const QueriedSet& set : sets) {
        auto* parent = new QTreeWidgetItem(tree_, {set.caption});
        for (const common::Field& field : set.fields) {
            auto* item = new QTreeWidgetItem(parent, {field.caption});
            // The index is the size before the field is appended: the first field gets 0, and the
            // count runs on through all sets.
            item->setData(0, Qt::UserRole, int(fields_.size()));
            fields_ << field;
        }
    }
    if (QTreeWidgetItem* main = tree_->topLevelItem(0)) {
        main->setExpanded(true);
        tree_->setCurrentItem(main->child(0));
    }
}

void FieldTree::select(const QString& field) {
    tree_->clearSelection();
    for (QTreeWidgetItemIterator item(tree_); *item; ++item)
        if (const auto each = fieldOf(*item); each && each->name == field)
            return tree_->setCurrentItem(*item);
}

std::optional<common::Field> FieldTree::fieldOf(const QTreeWidgetItem* item) const {
    // A top-level item is a set and carries no index; without this test its empty data would read
    // as 0, the first field.
    if (!item || !item->parent()) return std::nullopt;
    return fields_[item->data(0, Qt::UserRole).toInt()];
}

std::optional<common::Field> FieldTree::current() const {
    return fieldOf(tree_->currentItem());
}

QVector<common::Field> FieldTree::selected() const {
    QVector<common::Field> out;
    for (QTreeWidgetItemIterator item(tree_, QTreeWidgetItemIterator::Selected); *item; ++item)
        if (const auto field = fieldOf(*item)) out << *field;
    return out;
}

std::optional<common::Field> FieldTree::find(const QString& name) const {
    const auto found = std::ranges::find(fields_, name, &common::Field::name);
    return found == fields_.end() ? std::nullopt : std::optional(*found);
}

// The first field that fits becomes the current one.
void FieldTree::filter(const QString& text) {
    const QString sought = text.trimmed();
    QTreeWidgetItem* first = nullptr;
    for (int i = 0; i < tree_->topLevelItemCount(); ++i) {
        QTreeWidgetItem* set = tree_->topLevelItem(i);
        int shown = 0;
        for (int j = 0; j < set->childCount(); ++j) {
            const QString caption = set->child(j)->text(0);
            // Part of the caption fits anywhere, initials fit from their start. Empty text fits
            // every field, which brings the whole tree back.
            const bool fits = caption.contains(sought, Qt::CaseInsensitive) ||
                              common::initials(caption).startsWith(sought, Qt::CaseInsensitive);
            set->child(j)->setHidden(!fits);
            shown += fits;
            if (fits && !first) first = set->child(j);
        }
        // A set is judged by its fields alone; its own caption isn't searched.
        set->setHidden(shown == 0);
        // While searching, every set with a find is open. With the text cleared just the first one
        // is, as after setSets().
        set->setExpanded(sought.isEmpty() ? i == 0 : shown > 0);
    }
    // Null when nothing fits, so that Enter can't choose a field that is hidden.
    tree_->setCurrentItem(first);
}

// Enter takes the field and doesn't press a button of the dialog too. From the text above, the arrows go
// through what was found.
bool FieldTree::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() != QEvent::KeyPress) return QWidget::eventFilter(watched, event);
    switch (static_cast<QKeyEvent*>(event)->key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
            if (current()) emit chosen();
            return true;
        case Qt::Key_Up:
        case Qt::Key_Down:
            if (watched == tree_) return false;
            // The tree has this same filter, so the event comes through here once more; the test
            // above then lets it pass to the tree, and nothing loops.
            QCoreApplication::sendEvent(tree_, event);
            return true;
        default: return false;
    }
}

}  // namespace queries
