#pragma once

#include <QTreeWidget>
#include <vector>

#include "paydesk/Modules.h"

namespace paydesk {

// The list beside the main window's pages: entries under the captions of their groups. One click starts an
// entry, or Enter.
class ListBar : public QTreeWidget {
    Q_OBJECT
  public:
    explicit ListBar(QWidget* parent = nullptr);
    void setEntries(std::vector<Entry> entries);
    void mark(const BusinessItem& business);

  signals:
    void chosen(const paydesk::Entry& entry);

  protected:
    QModelIndex moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers) override;

  private:
    void choose(const QTreeWidgetItem* item);
    QTreeWidgetItem* addGroup(const QString& caption);

    std::vector<Entry> entries_;
};

}  // namespace paydesk
