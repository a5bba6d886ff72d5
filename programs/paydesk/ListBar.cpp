/*
 * Builds a list of two levels, captions of groups with entries below them, and turns a click,
 * Return or Enter into the signal chosen. setEntries stores the index into entries_ in each
 * entry's item, and mark and choose find the entry again by it, so items and entries_ must be
 * replaced together. Captions carry no index, which is how both tell them from entries.
 */
#include "paydesk/ListBar.h"

#include <QShortcut>
#include <QTreeWidgetItemIterator>

#include "start/Icons.h"

namespace paydesk {

namespace {

constexpr int entryHeight = 34;

}  // namespace

ListBar::ListBar(QWidget* parent) : QTreeWidget(parent) {
    setColumnCount(1);
    setHeaderHidden(true);
    setRootIsDecorated(false);
    setItemsExpandable(false);  // without an arrow nobody would find the way back
    setIndentation(12);
    setIconSize({24, 24});
    setFrameShape(NoFrame);
    setFocusPolicy(Qt::TabFocus);  // a second click must not take it from what the first one opened
    QPalette colours = palette();
    colours.setColor(QPalette::Base, colours.color(QPalette::Window));
    setPalette(colours);
    connect(this, &QTreeWidget::itemClicked, this, &ListBar::choose);
    // Return and the keypad's Enter are separate keys. The shortcut works only while the list
    // itself has the focus, so it doesn't take Enter from the pages beside it.
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Enter})
        connect(new QShortcut(key, this, nullptr, nullptr, Qt::WidgetShortcut), &QShortcut::activated, this,
                [this] { choose(currentItem()); });
}

void ListBar::setEntries(std::vector<Entry> entries) {
    clear();
    entries_ = std::move(entries);
    QTreeWidgetItem* group = nullptr;
    for (size_t i = 0; i < entries_.size(); ++i) {
        const Entry& entry = entries_[i];
        // A new group starts whenever the caption differs from that of the entry before. Entries
        // of one group must therefore stand together: A, A, B gives two groups, but A, B, A gives
        // three.
        if (!group || group->text(0) != entry.group) group = addGroup(entry.group);
        auto* item = new QTreeWidgetItem(group, {entry.caption});
        item->setIcon(0, start::icon(entry.icon));
        item->setToolTip(0, entry.caption);
        item->setSizeHint(0, {0, entryHeight});
        item->setData(0, Qt::UserRole, int(i));
    }
    expandAll();
    // Gives the keys a place to start from without selecting the row. An empty list has no first
    // group, hence the test.
    if (!entries_.empty()) setCurrentItem(topLevelItem(0)->child(0), 0, QItemSelectionModel::NoUpdate);
}

void ListBar::mark(const BusinessItem& business) {
    // Takes the first entry with this business; if there is none, the current row stays as it is.
    for (QTreeWidgetItemIterator each(this); *each; ++each)
        if (const QVariant number = (*each)->data(0, Qt::UserRole);
            number.isValid() && entries_[size_t(number.toInt())].item == business)
            return setCurrentItem(*each);
}

QTreeWidgetItem* ListBar::addGroup(const QString& caption) {
    auto* group = new QTreeWidgetItem(this, {caption});
    // Enabled but not selectable, so a click on a caption selects nothing.
    group->setFlags(Qt::ItemIsEnabled);
    QFont bold = font();
    bold.setBold(true);
    group->setFont(0, bold);
    group->setSizeHint(0, {0, entryHeight});
    return group;
}

// The keys go past the captions of groups.
QModelIndex ListBar::moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers) {
    const QModelIndex next = QTreeWidget::moveCursor(action, modifiers);
    if (!next.isValid() || next.parent().isValid()) return next;
    // Moving up from the first entry of the second group meets its caption and goes on to the last
    // entry of the first group. At the topmost caption nothing is above, so the cursor returns to
    // the first entry.
    const QModelIndex above = indexAbove(next);
    return action == MoveUp && above.isValid() ? above : indexBelow(next);
}

void ListBar::choose(const QTreeWidgetItem* item) {
    // A null item, as currentItem() gives for an empty list, and a caption both end without a
    // signal.
    const QVariant number = item ? item->data(0, Qt::UserRole) : QVariant();
    if (!number.isValid()) return;
    const Entry entry = entries_[size_t(number.toInt())];  // the list may be made anew meanwhile
    emit chosen(entry);
}

}  // namespace paydesk
