/*
 * Sends sheets through one painter so that they form one job, and gives a PDF file its final name
 * only once its end was found written. The first page added begins the job, later pages continue
 * it, and finish() has to follow the last add(). A painter that is still active in the destructor
 * means the job wasn't finished, so it is aborted and the partial file removed.
 */
#include "reports/SheetPrinter.h"

#include <QFile>
#include <QPageLayout>
#include <filesystem>
#include <stdexcept>

#include "ado/Steps.h"

namespace reports {

namespace {

// The printer doesn't tell that the disk was full when it wrote the end.
bool isWhole(const QString& pdf) {
    const QByteArray end = "%%EOF\n";
    QFile file(pdf);
    // A file shorter than the marker gives a negative position, where seek fails, so it counts as
    // not whole.
    return file.open(QIODevice::ReadOnly) && file.seek(file.size() - end.size()) && file.readAll() == end;
}

}  // namespace

void SheetPrinter::fail(const char* why) const {
    throw std::runtime_error(file_.isEmpty() ? why : ("不能写文件：" + file_).toStdString());
}

SheetPrinter::~SheetPrinter() {
    if (!painter_.isActive()) return;
    printer_.abort();
    painter_.end();
    if (!file_.isEmpty()) QFile::remove(partial());
}

void SheetPrinter::finish() {
    if (!painter_.isActive()) return;
    // The end of the PDF is written here, so the check has to come after it.
    painter_.end();
    if (file_.isEmpty()) return;
    printer_.setOutputFileName(file_);
    std::error_code error;
    if (isWhole(partial())) {
        std::filesystem::rename(partial().toStdString(), file_.toStdString(), error);
        if (!error) return;
    }
    QFile::remove(partial());
    fail();
}

void SheetPrinter::add(const Sheet& sheet, Pages::Show show) {
    const Pages pages = ado::asPart(0, 0.1, [&] { return Pages(sheet); });
    const ado::Turn::Part painting(0.1, 1);
    ado::Steps steps(pages.count());
    const QSizeF paper(sheet.paper.width, sheet.paper.height);
    const bool across = paper.width() > paper.height();
    // The size is given upright and the layout turns it: 297 x 210 becomes 210 x 297 with
    // Landscape.
    const QPageSize size(across ? paper.transposed() : paper, QPageSize::Millimeter, {},
                         QPageSize::FuzzyMatch);
    const QPageLayout layout(size, across ? QPageLayout::Landscape : QPageLayout::Portrait, {});
    for (int page = 0; page < pages.count(); ++page) {
        if (page == 0 && !printer_.pageLayout().isEquivalentTo(layout)) printer_.setPageLayout(layout);
        if (!painter_.isActive()) {
            printer_.setFullPage(true);
            file_ = printer_.outputFileName();
            // The name has to be changed before begin(), which opens the output.
            if (!file_.isEmpty()) printer_.setOutputFileName(partial());
            if (!painter_.begin(&printer_)) fail("打印机不能使用。");
        } else if (!printer_.newPage()) {
            fail("打印机不能继续打印。");
        }
        painter_.resetTransform();
        // One unit of the painter becomes a twip: at 600 dpi the scale is 600 / 1440. The reset
        // before it keeps the scales of several pages from multiplying.
        painter_.scale(printer_.logicalDpiX() / 1440.0, printer_.logicalDpiY() / 1440.0);
        pages.paint(painter_, page, show);
        steps.next();
    }
}

}  // namespace reports
