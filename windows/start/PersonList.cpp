#include "start/PersonList.h"

#include <QHelpEvent>
#include <QToolTip>
#include <algorithm>

namespace start {

void PersonList::Persons::add(const QString& name, const common::PersonKey& key, const QString& tip) {
    names << name;
    keys.push_back(key);
    if (!tip.isEmpty()) tips << tip;
}

PersonList::PersonList(QWidget* parent) : QListWidget(parent) {
    setUniformItemSizes(true);
}

void PersonList::setPersons(Persons persons) {
    clear();
    keys_ = std::move(persons.keys);
    tips_ = std::move(persons.tips);
    addItems(persons.names);
}

common::PersonKey PersonList::keyAt(int row) const {
    return row >= 0 && row < int(keys_.size()) ? keys_[size_t(row)] : common::PersonKey();
}

bool PersonList::choose(const common::PersonKey& key) {
    const auto found = std::ranges::find(keys_, key);
    if (found == keys_.end()) return false;
    setCurrentRow(int(found - keys_.begin()));
    return true;
}

QVector<common::PersonKey> PersonList::selected() const {
    QVector<common::PersonKey> out;
    for (const QItemSelectionRange& range : selectionModel()->selection())
        for (int row = range.top(); row <= range.bottom(); ++row) out << keys_[size_t(row)];
    return out;
}

bool PersonList::viewportEvent(QEvent* event) {
    if (event->type() != QEvent::ToolTip) return QListWidget::viewportEvent(event);
    const auto* help = static_cast<QHelpEvent*>(event);
    QToolTip::showText(help->globalPos(), tips_.value(indexAt(help->pos()).row()), viewport());
    return true;
}

}  // namespace start
