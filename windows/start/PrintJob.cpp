/*
 * Draws a job's pages into a PDF file and then moves it to the user's file or gives it to the CUPS
 * queue. print runs the caller's function, which calls page for every page; the first wanted page
 * starts the painter through begin, and finish closes it, checks the file and delivers it. The
 * wanted paper and the one really used are kept apart, so that place can shrink and centre the
 * pages once fits has settled on a smaller sheet. ask and writeTo have their effect only before
 * the first page, where begin reads the printer's settings.
 */
#include "start/PrintJob.h"

#include <cups/cups.h>

#include <QFile>
#include <QPageRanges>
#include <QPrintDialog>
#include <QPrintEngine>
#include <QPrinterInfo>
#include <QScopeGuard>
#include <QTemporaryFile>
#include <stdexcept>

#include "desktop/Messages.h"
#include "files/Log.h"
#include "files/NewFile.h"

namespace start {

namespace {

// Where the print dialog leaves what the user chose for the queue, such as two pages on a sheet.
constexpr auto queueOptions = QPrintEngine::PrintEnginePropertyKey(0xfe00);

[[noreturn]] void refusePrint(const QString& why) {
    throw std::runtime_error(why.toStdString());
}

// Standing, as printers know it.
QPageSize sizeOf(const QSizeF& paper) {
    // The match is made upright: 297×210 is turned to 210×297 and found as A4.
    return QPageSize(paper.width() > paper.height() ? paper.transposed() : paper, QPageSize::Millimeter, {},
                     QPageSize::FuzzyMatch);
}

QString nameOf(const QPageSize& paper) {
    const QSizeF size = paper.size(QPageSize::Millimeter);
    return paper.id() == QPageSize::Custom ? QString("%1×%2毫米的").arg(size.width()).arg(size.height())
                                           : paper.name();
}

// The share in which a paper has room on another.
double shareOn(const QSizeF& onto, const QSizeF& paper) {
    // The tighter direction decides: A4 on A5 is the smaller of 148/210 and 210/297, about 0.70.
    // Above 1 there is room to spare.
    return std::min(onto.width() / paper.width(), onto.height() / paper.height());
}

// The printer doesn't tell that the disk was full when it wrote the end.
bool isWhole(const QString& pdf) {
    // Only the last six bytes are compared. A file that can't be opened counts as not whole.
    const QByteArray end = "%%EOF\n";
    QFile file(pdf);
    return file.open(QIODevice::ReadOnly) && file.seek(file.size() - end.size()) && file.readAll() == end;
}

}  // namespace

// onto_ starts as the wanted paper, so the pages keep their full size unless fits chooses another
// sheet.
PrintJob::PrintJob(const QString& name, const QSizeF& paper)
    : printer_(QPrinter::HighResolution), paper_(paper), onto_(paper) {
    printer_.setDocName(name);
    lay();
}

// As a whole layout a printer would refuse it: forms have their own margins, smaller than it needs.
void PrintJob::lay() {
    if (paper_.isEmpty()) return;
    printer_.setFullPage(true);
    // sizeOf answers upright, so the direction has to be set separately: 297×210 becomes A4 and
    // Landscape.
    printer_.setPageSize(sizeOf(onto_));
    printer_.setPageOrientation(onto_.width() > onto_.height() ? QPageLayout::Landscape
                                                               : QPageLayout::Portrait);
}

bool PrintJob::ask(QWidget* parent, Ask when) {
    if (when == Always || QPrinterInfo::availablePrinterNames().isEmpty()) {
        QPrintDialog dialog(&printer_, parent);
        dialog.setObjectName("QPrintDialog");
        if (dialog.exec() != QDialog::Accepted) return false;
    }
    // Comes after the dialog, because it judges the printer that was chosen there.
    return fits(parent);
}

void PrintJob::writeTo(const QString& pdf) {
    printer_.setOutputFormat(QPrinter::PdfFormat);
    printer_.setOutputFileName(pdf);
}

// On smaller paper the rim would be missing.
bool PrintJob::fits(QWidget* parent) {
    const QPrinterInfo info(printer_);
    if (paper_.isEmpty() || !printer_.outputFileName().isEmpty() || info.isNull() ||
        info.supportsCustomPageSizes())
        return true;
    const QPageSize wanted = sizeOf(paper_);
    const QSizeF size = wanted.size(QPageSize::Millimeter);
    constexpr double nearly = 0.98;  // papers of one name differ by a millimetre or two
    // Both directions must agree, since a bigger sheet has room but isn't the same paper: A4 on A3
    // gives 1.41, but A3 on A4 only 0.71.
    for (const QPageSize& other : info.supportedPageSizes())
        if (const QSizeF has = other.size(QPageSize::Millimeter);
            shareOn(has, size) > nearly && shareOn(size, has) > nearly)
            return true;
    const QPageSize usual = info.defaultPageSize();
    const QSizeF has = usual.size(QPageSize::Millimeter);
    if (has.isEmpty() || shareOn(has, size) > nearly) return true;
    // Takes the direction of the pages: for 420×297 and a usual A4 this is 297×210. lay and place
    // work with it later.
    onto_ = paper_.width() > paper_.height() ? has.transposed() : has;
    return desktop::MsgBox(parent,
                           QString("打印机“%1”没有%2纸，按原样打印会缺少一部分。是否缩小到%3纸？")
                               .arg(info.printerName(), nameOf(wanted), nameOf(usual)),
                           {}, desktop::Icon::Question, desktop::Buttons::OkCancel) == desktop::Answer::Ok;
}

// What a painter holds belongs to its thread, so it ends here in any case.
void PrintJob::print(const std::function<void()>& drawPages) {
    // Runs when drawPages or finish throws, too. The painter ends before its file is removed;
    // drawn_ is still empty if no page was begun.
    const auto end = qScopeGuard([this] {
        if (painter_.isActive()) painter_.end();
        if (!drawn_.isEmpty()) QFile::remove(drawn_);
    });
    drawPages();
    finish();
}

void PrintJob::begin() {
    // Once more, because the dialog may have changed the paper and fits may have changed onto_.
    lay();
    options_ = printer_.printEngine()->property(queueOptions).toStringList();
    // Must be read before setOutputFileName below puts the drawing's name in its place.
    file_ = printer_.outputFileName();
    drawn_ = file_ + ".part";
    if (QTemporaryFile fresh; file_.isEmpty()) {
        // The object ends with this block and would take its file along; the guard in print
        // removes it instead.
        fresh.setAutoRemove(false);
        if (!fresh.open()) refusePrint("不能写文件：" + fresh.fileTemplate());
        drawn_ = fresh.fileName();
    }
    printer_.setOutputFileName(drawn_);
    if (!painter_.begin(&printer_)) refusePrint("不能写文件：" + (file_.isEmpty() ? drawn_ : file_));
}

void PrintJob::place() {
    // The painter keeps its transformation from page to page, and the scales would multiply.
    painter_.resetTransform();
    if (paper_.isEmpty()) return;
    // Pages are shrunk but never enlarged.
    const double share = std::min(1.0, shareOn(onto_, paper_));
    const QSizeF free = (onto_ - paper_ * share) / 2;
    painter_.scale(printer_.logicalDpiX() / 1440.0, printer_.logicalDpiY() / 1440.0);
    // The shift is in twips of full size, so it comes before the second scale. A 200×200 page on
    // 148×210 has the share 0.74 and 31 mm free above, about 1757 twips.
    painter_.translate(free.width() * 1440 / 25.4, free.height() * 1440 / 25.4);
    painter_.scale(share, share);
}

void PrintJob::page(const std::function<void(QPainter&)>& draw) {
    // Pages left out count as well, since the user's ranges mean the numbers of the whole job.
    ++count_;
    if (const QPageRanges chosen = printer_.pageRanges(); !chosen.isEmpty() && !chosen.contains(count_))
        return;
    // The painter begins with a sheet, so newPage is only for later ones: with pages 3 to 4
    // chosen, page 3 begins and page 4 asks for a new sheet.
    if (!painter_.isActive())
        begin();
    else if (!printer_.newPage())
        refusePrint("不能写文件：" + drawn_);
    place();
    draw(painter_);
}

void PrintJob::finish() {
    if (!painter_.isActive())
        refusePrint(count_ == 0 ? "没有可以打印的内容。"
                                : QString("没有打印：一共只有%1页，没有所选的页。").arg(count_));
    // Writes the end of the PDF, so it must come before isWhole.
    painter_.end();
    printer_.setOutputFileName(file_);
    if (!isWhole(drawn_)) refusePrint("不能写文件：" + (file_.isEmpty() ? drawn_ : file_));
    if (file_.isEmpty()) return handOver();
    files::replaceFile(file_, drawn_);
}

void PrintJob::handOver() const {
    cups_option_t* options = nullptr;
    int count = 0;
    const auto add = [&](const char* name, const QByteArray& value) {
        // cupsAddOption may move the list and answers its new length, so both are carried on from
        // call to call.
        count = cupsAddOption(name, value, count, &options);
    };
    const QPageLayout layout = printer_.pageLayout();
    const bool isAcross = layout.orientation() == QPageLayout::Landscape;
    add("media", layout.pageSize().key().toLocal8Bit());
    if (isAcross) add("landscape", "");
    if (printer_.copyCount() > 1) {
        add("copies", QByteArray::number(printer_.copyCount()));
        if (printer_.collateCopies()) add("Collate", "True");
    }
    const QPrinter::DuplexMode sides = printer_.duplex();
    add("sides", sides == QPrinter::DuplexNone ? "one-sided"
                 : sides == QPrinter::DuplexShortSide || (sides == QPrinter::DuplexAuto && isAcross)
                     ? "two-sided-short-edge"
                     : "two-sided-long-edge");
    // Added last, because a later value replaces an earlier one of the same name. A name without a
    // value at the end is passed over.
    for (qsizetype i = 0; i + 1 < options_.size(); i += 2)
        add(options_[i].toLocal8Bit(), options_[i + 1].toLocal8Bit());
    // The queue is the part before a slash: "office/draft" goes to "office". The answer 0 means
    // that the job was refused.
    const int job =
        cupsPrintFile(printer_.printerName().section('/', 0, 0).toLocal8Bit(), QFile::encodeName(drawn_),
                      printer_.docName().toLocal8Bit(), count, options);
    cupsFreeOptions(count, options);
    if (job != 0) return;
    files::log(QString("Printing: ") + cupsLastErrorString());
    refusePrint("打印机“" + printer_.printerName() +
                "”没有接受，什么也没有打印。请检查打印机，或者换一台再打印。");
}

}  // namespace start
