#pragma once

#include <QListWidget>
#include <QTimer>

#include "queries/DateBox.h"
#include "queries/FieldTree.h"
#include "queries/KeyQuery.h"
#include "queries/dlgResult.h"

namespace queries {

class QueryCenter;

// A roster whose columns the officer chooses. They are kept for the next time.
class dlgRoster : public dlgResult {
    Q_OBJECT
  public:
    enum Kind { Present, AtDate };
    dlgRoster(const QueryCenter& center, Kind kind, QWidget* parent);

  private:
    void restore();
    void add(const common::Field& field);
    void move(int by);  // the current column
    void fill();

    Scope scope_;
    bool withBuffers_;
    Kind kind_;
    FieldTree* fields_;
    QListWidget* columns_;
    DateBox* date_ = nullptr;
    QTimer pause_;  // several changes are one fill
};

}  // namespace queries
