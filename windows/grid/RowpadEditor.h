#pragma once

#include <QDateTime>
#include <QVector>

#include "grid/RowpadRows.h"

namespace grid {

// Writes cells, each act in one transaction, and can take acts back.
class RowpadEditor {
  public:
    RowpadEditor(const RowpadSource& shown, const RowpadSettings& settings)
        : shown_(shown), settings_(settings) {}

    // Why a cell can't be changed at all; empty = it can.
    QString lock(const common::Field& field) const;
    void write(const QVector<Change>& changes, const QString& title);

    struct Act {
        QDateTime time;
        QString title;  // "张三 职务工资：480 → 510"
        QVector<Change> changes;
    };
    const QVector<Act>& acts() const { return acts_; }  // the last one first
    void undo(int count);                               // the last acts, in one transaction
    void forgetActs() { acts_.clear(); }

  private:
    common::Writer writer() const;
    void requireStill(const QVector<Change>& changes) const;
    void report(const QVector<Change>& changes) const;
    const RowpadSource& shown_;
    const RowpadSettings& settings_;
    QVector<Act> acts_;
};

}  // namespace grid
