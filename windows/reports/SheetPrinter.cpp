#include "reports/SheetPrinter.h"

#include <QFile>
#include <QPageLayout>
#include <memory>
#include <stdexcept>

#include "ado/Steps.h"

namespace reports {

SheetPrinter::~SheetPrinter() {
    if (std::uncaught_exceptions() > 0) giveUp();
    if (painter_.isActive()) painter_.end();
}

void SheetPrinter::add(const Sheet& sheet, Pages::Show show) {
    const auto laidOut = [&] {
        const ado::Turn::Part part(0, 0.1);
        return std::make_unique<Pages>(sheet);
    }();
    const Pages& pages = *laidOut;
    const ado::Turn::Part painting(0.1, 1);
    ado::Steps steps(pages.count());
    const QSizeF paper(sheet.paper.width, sheet.paper.height);
    const bool across = paper.width() > paper.height();
    const QPageSize size(across ? paper.transposed() : paper, QPageSize::Millimeter, {},
                         QPageSize::FuzzyMatch);
    const QPageLayout layout(size, across ? QPageLayout::Landscape : QPageLayout::Portrait, {});
    for (int page = 0; page < pages.count(); ++page) {
        if (page == 0 && !printer_.pageLayout().isEquivalentTo(layout)) printer_.setPageLayout(layout);
        if (!painter_.isActive()) {
            printer_.setFullPage(true);
            if (!painter_.begin(&printer_)) throw std::runtime_error("打印机不能使用。");
        } else if (!printer_.newPage()) {
            throw std::runtime_error("打印机不能继续打印。");
        }
        painter_.resetTransform();
        painter_.scale(printer_.logicalDpiX() / 1440.0, printer_.logicalDpiY() / 1440.0);
        pages.paint(painter_, page, show);
        steps.next();
    }
}

void SheetPrinter::giveUp() {
    if (!painter_.isActive()) return;
    printer_.abort();
    painter_.end();
    if (!printer_.outputFileName().isEmpty()) QFile::remove(printer_.outputFileName());
}

}  // namespace reports
