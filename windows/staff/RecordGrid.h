#pragma once

#include <QTableWidget>

#include "cards/Keyform.h"

namespace staff {

// All rows that a card can show, as a table. Column widths stay as the user leaves them.
class RecordGrid : public QTableWidget {
    Q_OBJECT
  public:
    explicit RecordGrid(QWidget* parent = nullptr);
    void fill(const cards::Keyform& card);
    void setColours(const QColor& back, const QColor& text);  // invalid: as usual

  private:
    void keepWidth(int column, int width);

    QString section_;     // of the file of widths: set and category
    QStringList fields_;  // of the columns
    bool isFilling_ = false;
};

}  // namespace staff
