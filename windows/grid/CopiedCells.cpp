/*
 * Carries cells through the clipboard as two parallel texts: the visible one and, in a format of
 * its own, the codes behind it. addRow gathers both line by line and toClipboard hands them over
 * together; fromClipboard splits them again, so one row and column number means the same cell in
 * each. A copied code counts only if its class is that of the field and the code book still gives
 * it the pasted text.
 */
#include "grid/CopiedCells.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

#include "grid/TabText.h"

namespace grid {

namespace {

constexpr auto codesFormat = "application/x-suite-codes";

}  // namespace

CopiedCells::Cell CopiedCells::cell(const QString& text, const QString& codeClass, const QString& code) {
    // Class "AB" with code "01" is kept as "AB:01". Without a class or a code this stays empty, so
    // a plain value is never taken for a gap, whose code is a lone ":".
    return {text, codeClass.isEmpty() || code.isEmpty() ? QString() : codeClass + ':' + code};
}

void CopiedCells::addRow(const QVector<Cell>& cells) {
    QStringList texts, codes;
    for (const Cell& cell : cells) texts << cell.text, codes << cell.code;
    if (rows_++ > 0) text_ += '\n', codes_ += '\n';
    text_ += tabLine(texts);
    codes_ += tabLine(codes);
}

void CopiedCells::toClipboard() const {
    auto* data = new QMimeData;
    data->setText(rows_ > 1 ? text_ + '\n' : text_);
    data->setData(codesFormat, (codes_ + '\n').toUtf8());
    QGuiApplication::clipboard()->setMimeData(data);
}

PastedCells PastedCells::fromClipboard() {
    PastedCells out;
    const QMimeData* data = QGuiApplication::clipboard()->mimeData();
    if (!data) return out;
    out.texts_ = cellsOf(data->text());
    out.codes_ = cellsOf(QString::fromUtf8(data->data(codesFormat)));
    // As a text, one empty cell is nothing at all.
    if (out.texts_.isEmpty() && !out.codes_.isEmpty()) out.texts_ = {{QString()}};
    return out;
}

bool PastedCells::isGap(int row, int column) const {
    // value() answers with an empty text beyond the end, so cells from other programs, which bring
    // no codes, are no gaps.
    return codes_.value(row).value(column) == CopiedCells::gap().code;
}

std::optional<QString> PastedCells::code(int row, int column, const common::CodeBook& codes,
                                         const QString& codeClass) const {
    const QString copied = codes_.value(row).value(column);
    if (codeClass.isEmpty() || !copied.startsWith(codeClass + ':')) return std::nullopt;
    const QString code = copied.mid(codeClass.size() + 1);
    return codes.description(codeClass, code).trimmed() == text(row, column) ? std::optional(code)
                                                                             : std::nullopt;
}

void copyCode(const QString& text, const QString& codeClass, const QString& code) {
    CopiedCells cells;
    cells.addRow({CopiedCells::cell(text, codeClass, code)});
    cells.toClipboard();
}

std::optional<QString> copiedCode(const QString& text, const common::CodeBook& codes,
                                  const QString& codeClass) {
    // The clipboard's text is trimmed before it's compared, so a text with blanks around it finds
    // no code.
    if (text.isEmpty() || QGuiApplication::clipboard()->text().trimmed() != text) return std::nullopt;
    return PastedCells::fromClipboard().code(0, 0, codes, codeClass);
}

}  // namespace grid
