/*
 * Shows a sheet page by page under a toolbar for paging, zooming, printing and exporting. Printing
 * and exporting are passed on as the signals printAsked and exportAsked, so whoever opens the
 * dialog must connect them.
 */
#include "reports/dlgPreview.h"

#include <QLabel>
#include <QToolBar>
#include <QVBoxLayout>

namespace reports {

dlgPreview::dlgPreview(const Sheet& sheet, QWidget* parent) : QDialog(parent) {
    setObjectName("dlgPreview");
    setWindowTitle("打印预览");
    setWindowFlag(Qt::WindowMaximizeButtonHint);
    resize(900, 760);
    auto* bar = new QToolBar(this);
    auto* place = new QLabel(this);
    bar->addAction("打印(&P)", this, &dlgPreview::printAsked);
    bar->addAction("导出(&E)", this, &dlgPreview::exportAsked);
    bar->addSeparator();
    bar->addAction("上一页", this, [this] { pages_.showPage(pages_.currentPage() - 1); });
    bar->addAction("下一页", this, [this] { pages_.showPage(pages_.currentPage() + 1); });
    bar->addWidget(place);
    bar->addSeparator();
    // Zooming out divides by the same factor, so one step in and one step out restore the size.
    bar->addAction("放大", this, [this] { pages_.setZoom(pages_.zoom() * 1.25); });
    bar->addAction("缩小", this, [this] { pages_.setZoom(pages_.zoom() / 1.25); });
    // Zoom 0 stands for fitting the page width.
    bar->addAction("页宽", this, [this] { pages_.setZoom(0); });
    bar->addSeparator();
    bar->addAction("关闭(&C)", this, &QDialog::reject);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    column->addWidget(bar);
    column->addWidget(&pages_);
    // Pages count from 0: page 0 of 3 reads "第 1 页，共 3 页".
    connect(&pages_, &PageView::pageChanged, place, [this, place](int page) {
        place->setText(QString(" 第 %1 页，共 %2 页 ").arg(page + 1).arg(pages_.pages().count()));
    });
    // Set after the connection, so that a page change it reports reaches the label.
    pages_.setSheet(sheet);
}

}  // namespace reports
