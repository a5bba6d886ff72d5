#pragma once

#include <QObject>

#include "common/Names.h"

namespace staff {

class MainForm;

// What is done at once for everybody whom the list shows: the former row copied, a field changed, rows
// deleted. Each names their number first, and does all or nothing.
class BatchCommands : public QObject {
  public:
    explicit BatchCommands(MainForm& main);

  private:
    void enable();
    void copyRows();
    void modify();
    void remove();
    void removeHistory();

    common::SetTable table() const;  // of the list that had the focus last
    QString persons() const;         // key query of those shown who have records there
    QString setName() const;
    QString countText(int count) const;  // "25 人"
    void refuse(const QString& why) const;
    MainForm& main_;
};

}  // namespace staff
