/*
 * Scrolls through the pages of a sheet and turns cells into positions on the screen and back.
 * sheet_ holds the content and pages_ the layout made from that very object; take() replaces both
 * together, and pages() builds a layout that is absent. Positions pass through scale() and
 * corner(), which depend on the zoom, the viewport and the scroll bars. After a new layout, zoom
 * or size adjustBars() must run, since the bars carry the position.
 */
#include "reports/PageView.h"

#include <QScrollBar>
#include <QWheelEvent>

#include "start/Background.h"
#include "start/dlgProgress.h"

namespace reports {

namespace {

constexpr int gap = 14;  // pixels between the pages

}  // namespace

PageView::PageView(QWidget* parent) : QAbstractScrollArea(parent) {
    viewport()->setBackgroundRole(QPalette::Mid);
    viewport()->setAutoFillBackground(true);
    connect(verticalScrollBar(), &QScrollBar::valueChanged, this,
            [this] { emit pageChanged(currentPage()); });
}

Sheet& PageView::changeSheet() {
    // Dropped because the layout won't fit what the caller is about to write. update() only asks
    // for a later painting, so he can finish his changes first.
    pages_.reset();
    viewport()->update();
    return *sheet_;
}

void PageView::SetCellText(int row, int column, const QString& text) {
    sheet_->setText(row, column, text);
    viewport()->update();
    // hold() measures the text in the sheet, so setText has to come before it. It answers False
    // when a height changed, and only then the bars need new ranges.
    if (pages_ && sheet_->has({row, column}) && !pages_->hold({row, column})) adjustBars();
}

// Placing the rows of a large office takes longer than reading them. A thread loads the fonts anew, which
// takes longer than placing a card.
void PageView::setSheet(Sheet sheet) {
    // Put at its final address before the layout is made, since the pages refer to it.
    auto fresh = std::make_shared<Sheet>(std::move(sheet));
    const auto place = [&] { return std::make_unique<Pages>(*fresh); };
    take(fresh, fresh->rowCount() <= 200 ? place() : start::withProgress("正在排版...", this, place));
}

void PageView::share(const PageView& other) {
    other.pages();
    take(other.sheet_, other.pages_);
}

void PageView::take(std::shared_ptr<Sheet> sheet, std::shared_ptr<Pages> pages) {
    // Both pointers are null from here until the next two lines have run, so pages() must not be
    // called in between.
    start::discard(std::pair(std::move(pages_), std::move(sheet_)));
    pages_ = std::move(pages);
    sheet_ = std::move(sheet);
    viewport()->update();
    adjustBars();
    emit pageChanged(currentPage());
}

const Pages& PageView::pages() const {
    if (!pages_) pages_ = std::make_unique<Pages>(*sheet_);
    return *pages_;
}

double PageView::zoom() const {
    return scale() * 1440 / logicalDpiX();
}

double PageView::scale() const {
    const double paper = sheet_->paper.width * 1440 / 25.4;
    const double natural = logicalDpiX() / 1440.0;
    // At 96 dots an inch, paper of 210 mm is 11906 twips wide. A viewport of 1000 pixels leaves
    // 972 for it, about 0.0816 pixels to a twip or zoom 1.22. The least zoom must not exceed 1.5,
    // as std::clamp needs its bounds in order.
    return zoom_ > 0 ? zoom_ * natural
                     : std::clamp(std::max(100, viewport()->width() - 2 * gap) / paper, leastZoom_ * natural,
                                  1.5 * natural);
}

void PageView::setZoom(double zoom) {
    // Asked under the old scale, because the bar's value means another page once zoom_ has
    // changed.
    const int page = currentPage();
    zoom_ = zoom > 0 ? std::clamp(zoom, 0.25, 4.0) : 0;
    adjustBars();
    showPage(page);
    viewport()->update();
}

void PageView::adjustBars() {
    const QSizeF page = pages().paper() * scale();
    // Each page takes its truncated height and one gap: 1122.5 pixels make a step of 1136.
    // corner(), currentPage() and showPage() must round in the same way, or late pages would
    // drift.
    const int width = int(page.width()) + 2 * gap,
              height = pages().count() * (int(page.height()) + gap) + gap;
    horizontalScrollBar()->setRange(0, std::max(0, width - viewport()->width()));
    horizontalScrollBar()->setPageStep(viewport()->width());
    verticalScrollBar()->setRange(0, std::max(0, height - viewport()->height()));
    verticalScrollBar()->setPageStep(viewport()->height());
    verticalScrollBar()->setSingleStep(40);
}

QPointF PageView::corner(int page) const {
    const QSizeF size = pages().paper() * scale();
    const double free = std::max<double>(gap, (viewport()->width() - size.width()) / 2);
    return {std::round(free) - horizontalScrollBar()->value(),
            double(gap + page * (int(size.height()) + gap) - verticalScrollBar()->value())};
}

int PageView::currentPage() const {
    const int height = int(pages().paper().height() * scale()) + gap;
    // A page is current once its step begins in the upper third: with a step of 1136 and a
    // viewport of 900, page 1 is current from value 836 on.
    return std::clamp((verticalScrollBar()->value() + viewport()->height() / 3) / height, 0,
                      pages().count() - 1);
}

void PageView::showPage(int page) {
    verticalScrollBar()->setValue(page * (int(pages().paper().height() * scale()) + gap));
}

void PageView::showCell(Sheet::Place cell) {
    const QRectF rect = rectOf(cell);
    QScrollBar* bar = verticalScrollBar();
    // A hidden cell has an empty rectangle and moves nothing. A cell from 580 to 640 in a viewport
    // of 600 moves the bar by 40 + 14, so its foot comes to 586.
    if (rect.top() < 0)
        bar->setValue(bar->value() + int(rect.top()) - gap);
    else if (rect.bottom() > viewport()->height())
        bar->setValue(bar->value() + std::min(int(rect.bottom()) - viewport()->height(), int(rect.top())) +
                      gap);
}

QRectF PageView::rectOf(Sheet::Place cell) const {
    const int page = pages().pageOf(cell.row);
    return onViewport(page, pages().cellRect(page, cell));
}

QRectF PageView::addressRect(Sheet::Place address) const {
    const int page = pages().pageOf(address.row);
    return onViewport(page, pages().addressRect(page, address));
}

QRectF PageView::onViewport(int page, const QRectF& rect) const {
    return rect.isEmpty() ? QRectF() : QRectF(rect.topLeft() * scale() + corner(page), rect.size() * scale());
}

Sheet::Place PageView::cellAt(QPoint point) const {
    for (int page = 0; page < pages().count(); ++page)
        if (const QPointF inside = (point - corner(page)) / scale();
            QRectF(QPointF(), pages().paper()).contains(inside))
            return pages().cellAt(page, inside);
    return {};
}

void PageView::paintEvent(QPaintEvent*) {
    QPainter painter(viewport());
    painter.setRenderHints(QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
    const QSizeF size = pages().paper() * scale();
    for (int page = 0; page < pages().count(); ++page) {
        const QRectF paper(corner(page), size);
        if (paper.bottom() < 0) continue;
        // Pages follow downwards, so none after this one can be seen either.
        if (paper.top() > viewport()->height()) break;
        const QRect sheet = paper.toAlignedRect();
        const QColor shadow = palette().color(QPalette::Mid).darker(119);
        painter.fillRect(sheet.right() + 1, sheet.top() + 3, 3, sheet.height(), shadow);
        painter.fillRect(sheet.left() + 3, sheet.bottom() + 1, sheet.width() - 3, 3, shadow);
        painter.fillRect(sheet, Qt::white);
        painter.save();
        // Set in pixels, before the painter is moved and scaled. Pages::paint() reads it to leave
        // out texts that aren't seen.
        painter.setClipRect(paper & QRectF(viewport()->rect()));
        painter.translate(paper.topLeft());
        painter.scale(scale(), scale());
        pages().paint(painter, page);
        painter.restore();
    }
    paintOver(painter);
}

void PageView::resizeEvent(QResizeEvent*) {
    adjustBars();
}

void PageView::wheelEvent(QWheelEvent* event) {
    if (!(event->modifiers() & Qt::ControlModifier)) return QAbstractScrollArea::wheelEvent(event);
    // zoom() gives the size now shown, so wheeling goes on from there even when the page was
    // fitted to the width.
    setZoom(zoom() * (event->angleDelta().y() > 0 ? 1.1 : 1 / 1.1));
}

}  // namespace reports
