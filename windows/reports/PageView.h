#pragma once

#include <QAbstractScrollArea>
#include <memory>

#include "reports/Pages.h"

namespace reports {

// Shows the pages of a sheet one below the other. Only what is seen is drawn.
class PageView : public QAbstractScrollArea {
    Q_OBJECT
  public:
    explicit PageView(QWidget* parent = nullptr);

    const Sheet& sheet() const { return *sheet_; }
    // Changes appear with the next painting; positions on the screen must be asked for after that.
    Sheet& changeSheet();
    void SetCellText(int row, int column, const QString& text);
    void setSheet(Sheet sheet);
    void share(const PageView& other);  // the same pages, while the other one doesn't change them
    const Pages& pages() const;

    void setZoom(double zoom);  // 1 = as large as on paper; 0 = to the window's width
    void setLeastZoom(double zoom) { leastZoom_ = zoom; }  // wide pages stay readable
    double zoom() const;
    void showPage(int page);
    void showCell(Sheet::Place cell);  // scrolls as little as needed
    int currentPage() const;
    QRectF rectOf(Sheet::Place cell) const;  // on the viewport; empty when hidden
    QRectF addressRect(Sheet::Place address) const;
    Sheet::Place cellAt(QPoint point) const;

  signals:
    void pageChanged(int page);

  protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    virtual void paintOver(QPainter&) {}

  private:
    void take(std::shared_ptr<Sheet> sheet, std::shared_ptr<Pages> pages);
    double scale() const;  // pixels to a twip
    QPointF corner(int page) const;
    QRectF onViewport(int page, const QRectF& rect) const;
    void adjustBars();

    std::shared_ptr<Sheet> sheet_ = std::make_shared<Sheet>();  // the pages know it
    mutable std::shared_ptr<Pages> pages_;
    double zoom_ = 0, leastZoom_ = 0;
};

}  // namespace reports
