/*
 * Shows a card as its printed sheet and lays the editor's boxes over the cells. showCard takes
 * sheet, boxes and places together; boxes_ and places_ share one index. Scrolling, resizing and a
 * new look lead to placeBoxes, which works out fonts and positions from the current zoom. A box is
 * painted only while focused or holding something typed; otherwise the sheet shows through, and
 * paintOver draws the marks of the editable fields.
 */
#include "cards/CardPages.h"

#include <qdrawutil.h>
#include <QContextMenuEvent>
#include <QPainter>
#include <QScrollBar>
#include <algorithm>
#include <utility>

#include "reports/Text.h"
#include "workbook/References.h"

namespace cards {

using reports::Sheet;

namespace {

constexpr double smallest = 0.9, largest = 1.5;  // parts of the size on paper that read well on a screen
constexpr int margin = 14;                       // beside the paper
constexpr int headSize = 20;

Qt::Alignment sideOf(const forms::Style& style) {
    const Qt::Alignment across = style.across == forms::Style::Left    ? Qt::AlignLeft
                                 : style.across == forms::Style::Right ? Qt::AlignRight
                                                                       : Qt::AlignHCenter;
    return across | Qt::AlignVCenter;
}

}  // namespace

void CardPages::showCard(const Sheet& sheet, const CardEditor& editor,
                         const std::vector<Sheet::Place>& places) {
    const int place = verticalScrollBar()->value();
    // The old boxes don't fit the new sheet. With the list empty, a scroll or resize during
    // setSheet finds nothing to place.
    boxes_.clear();
    setSheet(sheet);
    boxes_.assign(editor.boxes().begin(), editor.boxes().end());
    places_ = places;
    QWidget* before = this;
    for (size_t i = 0; i < boxes_.size(); ++i) {
        // Links the boxes into one chain: this view, then the first box, then the second, and so
        // on.
        setTabOrder(std::exchange(before, boxes_[i]), boxes_[i]);
        // Qt asks the filter installed last first, and installing it again moves it there, so this
        // view sees the events before the editor does.
        boxes_[i]->installEventFilter(this);
        boxes_[i]->setFrame(false);
        boxes_[i]->setAlignment(sideOf(sheet.styles[sheet.cell(places[i]).style]));
        showOrHide(*boxes_[i]);
    }
    verticalScrollBar()->setValue(place);
    placeBoxes();
}

void CardPages::setLook(Mark mark, bool isAsOnPaper) {
    mark_ = mark;
    isAsOnPaper_ = isAsOnPaper;
    fit();
}

void CardPages::setHeads(bool ofColumns, bool ofRows) {
    hasColumnHeads_ = ofColumns;
    hasRowHeads_ = ofRows;
    viewport()->update();
}

// In the margins of the paper, which no printer gets to see.
void CardPages::paintHeads(QPainter& painter) const {
    const auto paint = [&](const QRectF& rect, const QString& text) {
        painter.fillRect(rect, QColor(0xEE, 0xF1, 0xF4));
        painter.drawText(rect, Qt::AlignCenter, text);
    };
    painter.setPen(QColor(0x6B, 0x78, 0x85));
    int page = -1;
    for (int row = 1; row <= sheet().rowCount(); ++row) {
        const QRectF first = addressRect({row, 1});
        // Rows without a rectangle are passed over before their page is noted, so the column heads
        // stand above the first row that has one.
        if (first.isEmpty()) continue;
        if (hasRowHeads_)
            paint({first.left() - headSize - 2, first.top() + 1, headSize, first.height() - 2},
                  QString::number(row));
        // Column heads are painted once per page. exchange stores the page of this row and returns
        // that of the row before; only where they differs does a new page begin, and -1 makes the
        // first row count as one.
        if (!hasColumnHeads_ || std::exchange(page, pages().pageOf(row)) == pages().pageOf(row)) continue;
        for (int column = 1; column <= sheet().columnCount(); ++column) {
            const QRectF rect = addressRect({row, column});
            paint({rect.left() + 1, rect.top() - headSize - 2, rect.width() - 2, headSize},
                  workbook::columnName(column));
        }
    }
}

void CardPages::fit() {
    // The paper is measured in millimetres: 210 mm at 96 dpi are about 794 pixels. A view 1000
    // pixels wide leaves 972 between the margins, which gives a zoom of about 1.22.
    const double paper = sheet().paper.width / 25.4 * logicalDpiX();
    const double wide = (viewport()->width() - 2 * margin) / paper;
    setZoom(isAsOnPaper_ ? 1 : std::clamp(wide, smallest, largest));
    placeBoxes();
}

void CardPages::placeBoxes() {
    for (size_t i = 0; i < boxes_.size(); ++i) {
        // A box can be deleted by its owner in the meantime; its empty pointer stays in the list
        // so that the index still fits places_.
        if (!boxes_[i]) continue;
        const forms::Style& style = sheet().styles[sheet().cell(places_[i]).style];
        QFont font = reports::fontOf(style, style.size);
        // Points become pixels at the present zoom: 12 points at 96 dpi are 16 pixels, and 24 at a
        // zoom of 1.5. Qt doesn't accept a size of 0, hence the lower bound.
        font.setPixelSize(std::max(1, qRound(style.size * zoom() * logicalDpiY() / 72)));
        boxes_[i]->setFont(font);
        boxes_[i]->setGeometry(rectOf(places_[i]).toAlignedRect().adjusted(2, 2, -1, -1));
        boxes_[i]->show();
    }
}

void CardPages::scrollContentsBy(int dx, int dy) {
    VqxReport::scrollContentsBy(dx, dy);
    // The boxes are set again from the cells' new positions once the sheet has scrolled.
    placeBoxes();
}

void CardPages::resizeEvent(QResizeEvent* event) {
    VqxReport::resizeEvent(event);
    fit();
}

void CardPages::contextMenuEvent(QContextMenuEvent* event) {
    emit menuWanted(event->globalPos());
}

void CardPages::paintOver(QPainter& painter) {
    if (hasColumnHeads_ || hasRowHeads_) paintHeads(painter);
    for (const QPointer<QLineEdit>& box : boxes_) {
        // Read-only boxes, memo fields among them, get neither a mark nor a focus frame.
        if (!box || box->isReadOnly()) continue;
        const QRect frame = box->geometry();
        if (box->hasFocus()) {
            painter.setPen(QPen(QColor(0x3D, 0x8B, 0xC9), 2));
            painter.drawRect(frame.adjusted(-1, -1, 1, 1));
        } else if (mark_ == Dots || mark_ == Lines) {
            painter.setPen(QPen(QColor(0x9F, 0xAC, 0xB9), 1, mark_ == Dots ? Qt::DotLine : Qt::SolidLine));
            painter.drawRect(frame.adjusted(1, 1, -2, -2));
        } else if (mark_ != None) {
            qDrawShadePanel(&painter, frame, palette(), mark_ == Sunken);
        }
    }
}

// One that isn't seen isn't painted either; it takes the mouse and the focus all the same.
void CardPages::showOrHide(QLineEdit& box) {
    // What was typed isn't on the sheet yet, so such a box has to stay visible after the focus has
    // left it.
    box.setUpdatesEnabled(box.hasFocus() || box.property("isTyped").toBool());
}

bool CardPages::eventFilter(QObject* watched, QEvent* event) {
    const auto place = std::ranges::find(boxes_, watched);
    if (place == boxes_.end()) return VqxReport::eventFilter(watched, event);
    switch (event->type()) {
        case QEvent::FocusIn:
        // The frame around the focused box is painted by the view, so the view must be redrawn
        // too. The answer is false, which lets the editor's filter handle the same event.
        case QEvent::FocusOut: viewport()->update(); [[fallthrough]];
        case QEvent::DynamicPropertyChange: showOrHide(*boxes_[size_t(place - boxes_.begin())]); return false;
        case QEvent::ContextMenu:
            // Used up here, so the editor's own text menu doesn't open on this view.
            emit menuWanted(static_cast<QContextMenuEvent*>(event)->globalPos());
            return true;
        default: return false;
    }
}

}  // namespace cards
