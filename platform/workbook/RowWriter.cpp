/*
 * Collects sheet XML in memory and moves it to a temporary file whenever it passes the size of a
 * piece. A row is beginRow, addCell from left to right, endRow. file() flushes the rest and gives
 * the path, which is good only while the writer lives.
 */
#include "workbook/RowWriter.h"

#include "workbook/Package.h"
#include "workbook/References.h"

namespace workbook {

constexpr qsizetype piece = 1 << 20;

RowWriter::RowWriter() {
    if (!file_.open()) throw Error(Error::NotWritten, "不能建立临时文件。");
    text_.reserve(piece + piece / 8);
}

void RowWriter::flush() {
    if (file_.write(text_) != text_.size() || !file_.flush())
        throw Error(Error::NotWritten, "不能写入临时文件：" + file_.errorString());
    // Unlike clear(), this keeps the reserved memory.
    text_.resize(0);
}

QString RowWriter::file() {
    flush();
    return file_.fileName();
}

void RowWriter::write(const QByteArray& xml) {
    text_ += xml;
    if (text_.size() > piece) flush();
}

void RowWriter::beginRow(int row, const QByteArray& attributes) {
    row_ = QByteArray::number(row);
    write("<row r=\"" + row_ + '"' + attributes + '>');
}

// letters_ grows up to the highest column asked for; place 0 is empty, as columns count from 1.
// The size check waits for the next write().
void RowWriter::addCell(int column, const QByteArray& format, const QVariant& value) {
    while (letters_.size() <= size_t(column)) letters_.push_back(columnName(int(letters_.size())).toUtf8());
    text_ += "<c r=\"";
    text_ += letters_[size_t(column)];
    text_ += row_;
    if (!format.isEmpty()) {
        text_ += "\" s=\"";
        text_ += format;
    }
    if (!value.isValid()) {
        text_ += "\"/>";
    } else if (value.typeId() != QMetaType::QString) {
        text_ += "\"><v>";
        text_ += numberText(value);
        text_ += "</v></c>";
    } else {
        text_ += "\" t=\"inlineStr\"><is>";
        text_ += textElement(value.toString());
        text_ += "</is></c>";
    }
}

}  // namespace workbook
