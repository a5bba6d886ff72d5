#pragma once

#include <QWidget>

#include "cards/CardEditor.h"

namespace cards {

// How many fields stand one below the other. Without a wish of the view 18, or more where the columns find no
// room beside each other.
int rowsPerColumn(const clsViewParameters& view, int fields, int columnsWithRoom);

// The page of a card by view: captions and boxes in columns.
class CardColumns : public QWidget {
    Q_OBJECT

  public:
    CardColumns(CardEditor& editor, const CardRecord& record, const clsViewParameters& view);

    void setColours(const QColor& back, const QColor& text);  // where the view has none of its own
    void arrange(int width);                                  // answers to new boxes, views and widths

  protected:
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;

  private:
    struct Place {
        QRect caption, frame;
    };
    void applyView();

    CardEditor& editor_;
    const CardRecord& record_;
    const clsViewParameters& view_;
    QColor back_, text_;
    std::vector<Place> places_;
};

}  // namespace cards
