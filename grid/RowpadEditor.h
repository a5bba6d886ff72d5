#pragma once

#include <QDateTime>
#include <QVector>
#include <stdexcept>

#include "grid/RowpadRows.h"

namespace grid {

// One changed value of a row.
struct CellChange {
    RowKey row;
    common::Field field;
    QVariant before, after;
};

// Writes cells, each act in one transaction, and can take acts back.
class RowpadEditor {
  public:
    RowpadEditor(const RowpadSource& shown, const RowpadSettings& settings)
        : shown_(shown), settings_(settings) {}

    // Why a cell can't be changed at all; empty = it can.
    QString lock(const common::Field& field) const;
    // Thrown when a row is gone, or when somebody else changed a value meanwhile.
    struct Outdated : std::runtime_error {
        explicit Outdated(const QString& text) : std::runtime_error(text.toStdString()) {}
    };
    void write(const QVector<CellChange>& changes, const QString& title);

    struct Act {
        QDateTime time;
        QString title;  // "张三 职务工资：480 → 510"
        QVector<CellChange> changes;
    };
    const QVector<Act>& acts() const { return acts_; }  // the last one first
    void undo(int count);                               // the last acts, in one transaction
    void forgetActs() { acts_.clear(); }

  private:
    void takeBack(const Act& act);
    void store(const QVector<CellChange>& changes);
    const RowpadSource& shown_;
    const RowpadSettings& settings_;
    QVector<Act> acts_;
};

}  // namespace grid
