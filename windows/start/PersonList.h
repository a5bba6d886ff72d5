#pragma once

#include <QListWidget>
#include <vector>

#include "common/Names.h"

namespace start {

// The names of persons (units) below each other, however many. They come all at once: one by one a large
// office takes many seconds.
class PersonList : public QListWidget {
  public:
    explicit PersonList(QWidget* parent = nullptr);

    // Read in whatever thread.
    struct Persons {
        QStringList names;
        std::vector<common::PersonKey> keys;
        QStringList tips;  // what the pointer tells; may be missing
        void add(const QString& name, const common::PersonKey& key, const QString& tip = {});
    };
    void setPersons(Persons persons);        // nobody is current
    common::PersonKey keyAt(int row) const;  // empty: no such row
    common::PersonKey current() const { return keyAt(currentRow()); }
    bool choose(const common::PersonKey& key);  // makes him the current one; False: he isn't there
    QVector<common::PersonKey> selected() const;

  protected:
    bool viewportEvent(QEvent* event) override;

  private:
    std::vector<common::PersonKey> keys_;
    QStringList tips_;
};

}  // namespace start
