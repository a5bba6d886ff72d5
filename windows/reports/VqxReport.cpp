/*
 * Shows a sheet, lets the user type into its cells, and brings it to the printer, the preview or a
 * file. A single editor is laid over the current cell: open() shows it, finishEdit() closes it,
 * and type() puts the text into the sheet. typed_ keeps what each changed cell held before, so
 * that mayDiscard() can ask before such work is lost. Printing, preview, export and the choice of
 * another cell first end a running edit, so its text is included.
 */
#include "reports/VqxReport.h"

#include <QFileInfo>
#include <QGuiApplication>
#include <QInputMethod>
#include <QKeyEvent>
#include <QScopedValueRollback>
#include <QTimer>

#include "desktop/Messages.h"
#include "desktop/SaveFile.h"
#include "files/NewFile.h"
#include "forms/Catalogue.h"
#include "reports/FormFill.h"
#include "reports/SheetExport.h"
#include "reports/Text.h"
#include "reports/dlgPreview.h"
#include "start/dlgProgress.h"

namespace reports {

VqxReport::VqxReport(QWidget* parent) : PageView(parent), editor_(viewport()) {
    setFocusPolicy(Qt::TabFocus);  // a click takes it after it has found its cell
    editor_.hide();
    editor_.setFrameShape(QFrame::NoFrame);
    editor_.setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    // The filter sees Enter, Escape and the loss of focus before the editor does.
    editor_.installEventFilter(this);
}

void VqxReport::setSheet(Sheet sheet) {
    // The open text and the places in typed_ belong to the old sheet, so both are dropped before
    // the new one comes.
    finishEdit(false);
    typed_.clear();
    PageView::setSheet(std::move(sheet));
}

bool VqxReport::OpenReport(int code) {
    return desktop::attempt(this, {}, [&] {
        const forms::Form form = forms::formOf(*cn_, code);
        current_ = {};
        setSheet(FormFill(*cn_, form, form.categories[0], {}).empty());
    });
}

bool VqxReport::SaveToFile(const QString& path) {
    return desktop::attempt(this, {}, [&] { files::writeFile(path, sheet().saved()); });
}

bool VqxReport::LoadFromFile(const QString& path) {
    return desktop::attempt(this, {}, [&] {
        QFile file(path);
        // Read into a sheet of its own, so a file that can't be loaded leaves the shown sheet and
        // the typed texts as they were.
        Sheet read;
        if (!file.open(QFile::ReadOnly))
            throw std::runtime_error((path + "：" + file.errorString()).toStdString());
        if (!read.load(file.readAll())) throw std::runtime_error((path + "不是保存的表。").toStdString());
        setSheet(std::move(read));
    });
}

void VqxReport::SetInteractive(bool on) {
    finishEdit(true);
    interactive_ = on;
    viewport()->update();
}

qsizetype VqxReport::typedCells(Sheet::Place kept) {
    finishEdit(true);
    // A place inside a merged cell is taken to its first cell, under which typed texts are kept.
    // With three typed cells, kept among them, the result is 2.
    if (sheet().has(kept)) kept = sheet().firstOf(kept);
    return typed_.size() - typed_.count(kept);
}

bool VqxReport::mayDiscard(const QString& name, Sheet::Place kept) {
    const qsizetype count = typedCells(kept);
    // Nothing is asked when no typed text would be lost. Any answer but Yes keeps the sheet.
    return count == 0 ||
           desktop::MsgBox(this,
                           {.text = QString("“%1”中手工填写的 %2 格只在这张表上，继续将会丢失。是否继续？\n\n"
                                            "需要保留时，请选择“否”，然后导出。")
                                        .arg(name, QString::number(count)),
                            .title = {},
                            .icon = desktop::Icon::Question,
                            .buttons = desktop::Buttons::YesNo,
                            .loses = true}) == desktop::Answer::Yes;
}

// --- paper and files ---

void VqxReport::print(start::PrintJob::Ask ask, Pages::Show show) {
    finishEdit(true);
    start::PrintJob job = printJobFor(sheet());
    // When this returns false nothing is printed.
    if (!job.ask(this, ask)) return;
    desktop::attempt(this, {}, [&] {
        start::withProgress("正在打印...", this,
                            [&] { job.print([&] { reports::print(job, sheet(), show); }); });
    });
}

void VqxReport::PrintReport(bool dialog) {
    print(dialog ? start::PrintJob::Always : start::PrintJob::WithoutPrinter, Pages::All);
}

void VqxReport::OverlayPrint() {
    print(start::PrintJob::Always, Pages::DataOnly);
}

void VqxReport::PrintPreview() {
    finishEdit(true);
    dlgPreview dialog(*this, this);
    // The dialog is modal, so both requests arrive here while exec() still runs, and the preview
    // stays open behind them.
    connect(&dialog, &dlgPreview::printAsked, this, [this] { PrintReport(true); });
    connect(&dialog, &dlgPreview::exportAsked, this, [this] { ExportReport(); });
    dialog.exec();
}

bool VqxReport::ExportReport() {
    const QString path =
        desktop::askWhereToSave(this, {.title = "导出",
                                       .name = sheet().title(),
                                       .kinds = "Excel文件 (*.xlsx);;PDF文件 (*.pdf);;文本文件 (*.txt)"});
    if (path.isEmpty() || !exportTo(path)) return false;
    desktop::MsgBox(this, "已导出到：" + path, {});
    return true;
}

bool VqxReport::exportTo(const QString& path) {
    finishEdit(true);
    return desktop::attempt(this, {}, [&] {
        start::withProgress("正在导出...", this, [&] { writeTo(path); });
        // Reached only when the file was written. After a failure the typed texts still count as
        // unsaved and mayDiscard() goes on asking.
        typed_.clear();
    });
}

void VqxReport::writeTo(const QString& path) const {
    // The suffix alone decides, in capitals or not: "A.XLSX" is a workbook. Any suffix not named
    // below, or none, gives text.
    const QString kind = QFileInfo(path).suffix().toLower();
    if (kind == "pdf") {
        start::PrintJob job = printJobFor(sheet());
        // A PDF goes through the same printing as paper, only with the path as its target.
        job.writeTo(path);
        job.print([&] { reports::print(job, sheet()); });
    } else if (kind == "xlsx") {
        writeWorkbook(sheet(), path);
    } else if (kind == "htm" || kind == "html") {
        writeHtml(sheet(), path);
    } else {
        writeText(sheet(), path);
    }
}

// --- cells ---

void VqxReport::choose(Sheet::Place cell) {
    // This has to come before current_ changes, because the edited text is written to current_ and
    // would land in the new cell.
    finishEdit(true);
    current_ = cell;
    if (sheet().has(cell)) showCell(cell);
    setAttribute(Qt::WA_InputMethodEnabled, interactive_ && sheet().has(cell));
    viewport()->update();
}

void VqxReport::move(int rows, int columns) {
    if (!sheet().has(current_)) return;
    const Sheet::Cell& cell = sheet().cell(current_);
    // Down and right step over the whole merged cell, up and left go one from its first place.
    // From a cell at row 2 with three rows, down leads to row 5 and up to row 1; firstOf() then
    // finds the start of the cell there. At the edge of the sheet the choice stays.
    Sheet::Place next{current_.row + (rows > 0 ? cell.rows : rows),
                      current_.column + (columns > 0 ? cell.columns : columns)};
    if (!sheet().has(next)) return;
    choose(sheet().firstOf(next));
}

void VqxReport::paintOver(QPainter& painter) {
    if (!interactive_ || !sheet().has(current_)) return;
    painter.setPen(QPen(QColor(0x2F, 0x6F, 0xBF), 2));
    painter.drawRect(rectOf(current_));
}

// The end of an edit may move the rows below.
void VqxReport::mousePressEvent(QMouseEvent* event) {
    // The cell is looked up before setFocus(), which takes the focus from the editor and so ends
    // the edit; afterwards another cell might lie under the mouse.
    const Sheet::Place cell = interactive_ ? cellAt(event->pos()) : Sheet::Place();
    setFocus(Qt::MouseFocusReason);
    if (interactive_) choose(cell);
}

void VqxReport::scrollContentsBy(int x, int y) {
    PageView::scrollContentsBy(x, y);
    // The editor lies over its cell and has to move with it.
    editor_.move(editor_.pos() + QPoint(x, y));
}

void VqxReport::mouseDoubleClickEvent(QMouseEvent*) {
    edit();
}

void VqxReport::keyPressEvent(QKeyEvent* event) {
    if (!interactive_) return PageView::keyPressEvent(event);
    if (!editor_.isHidden()) {
        // What the editor has no use for comes back, such as Shift.
        if (isPassedOn_ || editor_.hasFocus()) return event->ignore();
        const QScopedValueRollback<bool> once(isPassedOn_, true);
        return void(QCoreApplication::sendEvent(&editor_, event));
    }
    switch (event->key()) {
        case Qt::Key_Up: return move(-1, 0);
        case Qt::Key_Down: return move(1, 0);
        case Qt::Key_Left: return move(0, -1);
        case Qt::Key_Right: return move(0, 1);
        case Qt::Key_F2:
        case Qt::Key_Return: return edit();
        case Qt::Key_Delete: return type("");
        default: break;
    }
    // A printable character begins an edit in place of the cell's old text, unlike F2, which opens
    // with that text.
    if (event->text().isEmpty() || !event->text()[0].isPrint()) return PageView::keyPressEvent(event);
    if (!open(event->text())) return;
    // setPlainText() leaves the document unmodified, and finishEdit() would then drop this first
    // character.
    editor_.document()->setModified(true);
    editor_.setFocus();
}

// What an input method composes begins an edit as a key does. Only here is it composed to its end, since it
// is cut off when another widget takes the focus.
void VqxReport::inputMethodEvent(QInputMethodEvent* event) {
    const bool isComposed = event->preeditString().isEmpty();
    // An event with neither composed nor committed text doesn't open the editor. One that does
    // opens it empty, so the composed text replaces the old.
    if (editor_.isHidden() && ((isComposed && event->commitString().isEmpty()) || !open({}))) return;
    QCoreApplication::sendEvent(&editor_, event);
    if (!isComposed) return;
    // A composition given up leaves the editor empty; the cell then keeps its text.
    if (editor_.document()->isEmpty()) return finishEdit(false);
    QTimer::singleShot(0, &editor_, [this] {  // the input method is still busy with its text
        if (!editor_.isHidden()) editor_.setFocus();
    });
}

// The choices appear at the cell.
QVariant VqxReport::inputMethodQuery(Qt::InputMethodQuery query) const {
    if (query != Qt::ImCursorRectangle || !sheet().has(current_)) return PageView::inputMethodQuery(query);
    // The rectangle is asked for in this widget's coordinates, while rectOf() gives those of the
    // viewport.
    return rectOf(current_).translated(viewport()->pos());
}

void VqxReport::edit() {
    if (open(sheet().has(current_) ? sheet().shownText(current_) : QString())) editor_.setFocus();
}

bool VqxReport::open(const QString& text) {
    if (!interactive_ || !sheet().has(current_) || sheet().cell(current_).content == Sheet::Photo)
        return false;
    const QRect place = rectOf(current_).toAlignedRect();
    const forms::Style& style = sheet().styles[sheet().cell(current_).style];
    QFont font = fontOf(style, style.size);
    // From points to pixels of the screen: 10 points at zoom 1.5 and 96 dpi are 20 pixels. At
    // least 1, since a pixel size of zero isn't accepted.
    font.setPixelSize(std::max(1, qRound(style.size * zoom() * logicalDpiY() / 72)));
    editor_.setFont(font);
    editor_.setGeometry(place.adjusted(2, 2, -1, -1));
    editor_.setPlainText(text);
    editor_.moveCursor(QTextCursor::End);
    editor_.show();
    return true;
}

void VqxReport::finishEdit(bool keep) {
    if (editor_.isHidden()) return;
    // Brings text that is still being composed into the document before it is read.
    if (keep) QGuiApplication::inputMethod()->commit();
    // Hidden first, so that the loss of focus, which calls this again through eventFilter(),
    // returns at the top and doesn't write twice.
    editor_.hide();
    const QString text = editor_.toPlainText();
    // Opening and leaving a cell without a change doesn't mark it as typed.
    if (keep && editor_.document()->isModified() && text != sheet().shownText(current_)) type(text);
    setFocus();
}

void VqxReport::type(const QString& text) {
    if (!sheet().has(current_)) return;
    // Keeps the text from before the first typing. A cell "100" typed to "120" and then "130"
    // still has "100" here; typed back to "100" it leaves typed_ and no longer counts. This has to
    // happen before SetCellText() replaces the old text.
    const auto before = typed_.insert(current_, typed_.value(current_, sheet().cell(current_).text));
    if (*before == text) typed_.erase(before);
    SetCellText(current_.row, current_.column, text);
}

// Enter ends the edit, with Alt it begins a line. Escape belongs to it, also where it's a command of the
// window.
bool VqxReport::eventFilter(QObject* watched, QEvent* event) {
    if (watched == &editor_ && event->type() == QEvent::ShortcutOverride &&
        static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape)
        return event->accept(), true;
    if (watched == &editor_ && event->type() == QEvent::FocusOut) finishEdit(true);
    if (watched == &editor_ && event->type() == QEvent::KeyPress) {
        const auto* key = static_cast<QKeyEvent*>(event);
        if (key->key() == Qt::Key_Escape) return finishEdit(false), true;
        if (key->key() == Qt::Key_Return || key->key() == Qt::Key_Enter) {
            if (key->modifiers() & Qt::AltModifier)
                editor_.insertPlainText("\n");
            else
                finishEdit(true);
            // Enter stops here, so the editor doesn't add a line of its own.
            return true;
        }
    }
    return PageView::eventFilter(watched, event);
}

}  // namespace reports
