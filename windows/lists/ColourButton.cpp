#include "lists/ColourButton.h"

#include <QColorDialog>
#include <QPainter>

#include "grid/RowpadModel.h"

namespace lists {

ColourButton::ColourButton(QWidget* parent) : QPushButton(parent) {
    connect(this, &QPushButton::clicked, this, &ColourButton::pick);
}

void ColourButton::setColour(int colour) {
    colour_ = colour;
    QPixmap shown(28, 14);
    shown.fill(grid::colourOf(colour));
    QPainter(&shown).drawRect(shown.rect().adjusted(0, 0, -1, -1));
    setIcon(shown);
    setIconSize(shown.size());
}

void ColourButton::pick() {
    const QColor chosen = QColorDialog::getColor(grid::colourOf(colour_), this, text().section('(', 0, 0));
    if (chosen.isValid()) setColour(chosen.red() | chosen.green() << 8 | chosen.blue() << 16);
}

}  // namespace lists
