/*
 * Builds a preview window whose toolbar turns pages and changes the zoom of a PageView that shares
 * the pages of the view passed in. Printing and exporting are not done here: those commands emit
 * signals for whoever opened the window.
 */
#include "reports/dlgPreview.h"

#include <QLabel>
#include <QToolBar>
#include <QVBoxLayout>

namespace reports {

dlgPreview::dlgPreview(const PageView& shown, QWidget* parent)
    : QDialog(parent), commands_(this, "打印预览") {
    setObjectName("dlgPreview");
    setWindowTitle("打印预览");
    setWindowFlag(Qt::WindowMaximizeButtonHint);
    resize(900, 760);

    commands_.add({"Print", "打印(&P)", [this] { emit printAsked(); }, {}, "Ctrl+P"});
    commands_.add({"Export", "导出(&E)", [this] { emit exportAsked(); }});
    commands_.add({"Former", "上一页", [this] { pages_.showPage(pages_.currentPage() - 1); }, {}, "PgUp"});
    commands_.add({"Next", "下一页", [this] { pages_.showPage(pages_.currentPage() + 1); }, {}, "PgDown"});
    // Larger and Smaller undo each other, as they multiply and divide by the same 1.25; Width sets
    // 0 in place of a factor.
    commands_.add({"Larger", "放大", [this] { pages_.setZoom(pages_.zoom() * 1.25); }, {}, "Ctrl++"});
    commands_.add({"Smaller", "缩小", [this] { pages_.setZoom(pages_.zoom() / 1.25); }, {}, "Ctrl+-"});
    commands_.add({"Width", "页宽", [this] { pages_.setZoom(0); }});
    commands_.add({"Close", "关闭(&C)", [this] { reject(); }});

    auto* bar = new QToolBar(this);
    auto* place = new QLabel(this);
    // The bar is filled in two parts so that the page label comes to stand between Next and
    // Larger.
    commands_.placeAlone(bar, {"Print", "Export", "|", "Former", "Next"});
    bar->addWidget(place);
    commands_.placeAlone(bar, {"|", "Larger", "Smaller", "Width", "|", "Close"});
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    column->addWidget(bar);
    column->addWidget(&pages_);
    // Connected before share, so that a page change it may report already reaches the label. Pages
    // count from 0: page 0 of 3 is shown as 1 of 3.
    connect(&pages_, &PageView::pageChanged, place, [this, place](int page) {
        place->setText(QString(" 第 %1 页，共 %2 页 ").arg(page + 1).arg(pages_.pages().count()));
    });
    pages_.share(shown);
}

}  // namespace reports
