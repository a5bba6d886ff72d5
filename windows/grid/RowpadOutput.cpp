/*
 * Puts the rows of a grid model into a text file, a workbook or printed pages, with the model's
 * columns that columns_ names by their places. The loops go by rows and not by lines, so group
 * headings don't appear in the output. Text and paper take what the grid shows, through captions()
 * and texts(); the workbook asks the model for bare values where a cell has a type of its own.
 * Printing measures the columns first, and Sheet then cuts them into pages and draws them.
 */
#include "grid/RowpadOutput.h"

#include <QApplication>
#include <algorithm>
#include <stdexcept>

#include "files/NewFile.h"
#include "grid/TabText.h"
#include "start/dlgProgress.h"
#include "workbook/PlainText.h"
#include "workbook/TableWriter.h"

namespace grid {

namespace {

using workbook::TableWriter;

// The test for codes comes before the type: a coded field goes out as the text that the grid
// shows, whatever type it has.
TableWriter::Kind kindOf(const common::Field& field) {
    if (field.isCoded()) return TableWriter::Text;
    switch (field.type) {
        case common::Field::Whole: return TableWriter::Whole;
        case common::Field::Number: return TableWriter::Amount;
        case common::Field::Date: return TableWriter::Date;
        case common::Field::Month: return TableWriter::Month;
        default: return TableWriter::Text;
    }
}

// Lays the rows out on pages and draws them.
struct Sheet {
    QFontMetrics metrics;
    QVector<int> widths;
    int line = 0;  // height of one
    QPen border;

    // Takes the first column unasked, so the result is at least from + 1 and the loop over pages
    // moves on. Widths 400, 300 and 500 on a page of 1000: from 0 it returns 2, as 700 fits and
    // 1200 doesn't; from 2 it returns 3. "from" must be a valid column.
    int fitting(int from, int width) const {  // first column that has no room any more
        int to = from, used = widths[from];
        while (++to < widths.size() && used + widths[to] <= width) used += widths[to];
        return to;
    }

    void drawLine(QPainter& painter, int y, int from, int to, const QStringList& texts,
                  const QVector<bool>& right, bool heading) const {
        int x = 0;
        for (int i = from; i < to; ++i) {
            const QRect cell(x, y, widths[i], line);
            // Filled before the border is drawn, or the colour would cover the lines.
            if (heading) painter.fillRect(cell, QColor(0xEE, 0xF1, 0xF5));
            painter.setPen(border);
            painter.drawRect(cell);
            painter.setPen(Qt::black);
            const int align =
                heading ? Qt::AlignCenter : Qt::AlignVCenter | (right[i] ? Qt::AlignRight : Qt::AlignLeft);
            const QRect inner = cell.adjusted(line / 6, 0, -line / 6, 0);
            painter.drawText(inner, align, metrics.elidedText(texts[i], Qt::ElideRight, inner.width()));
            x += widths[i];
        }
    }
};

}  // namespace

QStringList RowpadOutput::captions() const {
    QStringList out;
    for (const int column : columns_) out << model_.columns()[size_t(column)].field.caption;
    return out;
}

QStringList RowpadOutput::texts(int row) const {
    QStringList out;
    for (const int column : columns_) out << model_.text(row, column);
    return out;
}

void RowpadOutput::writeText(const QString& file, const TellDone& progress) const {
    files::NewFile out(file);
    const auto write = [&](const QString& line) { out.write((line + "\r\n").toUtf8()); };
    write(QChar(QChar::ByteOrderMark) + tabLine(captions()));  // tells spreadsheets the coding
    const int count = model_.rows().count();
    for (int row = 0; row < count; ++row) {
        write(tabLine(workbook::plainText(texts(row))));
        progress(row, count);
    }
    // Reached only when all rows are written: an exception from a write or from progress skips it.
    out.finish();
}

void RowpadOutput::writeWorkbook(const QString& file, const TellDone& progress) const {
    constexpr int most = 1'048'575;  // below the heading; spreadsheets take the rest for damage
    // Checked before any row is read, so a list that is too long costs no time.
    if (model_.rows().count() > most)
        throw std::runtime_error(QString("工作簿最多容纳 %1 条记录，列表有 %2 条。请导出为文本文件。")
                                     .arg(most)
                                     .arg(model_.rows().count())
                                     .toStdString());
    QVector<TableWriter::Column> columns;
    for (const int column : columns_) {
        const common::Field& field = model_.columns()[size_t(column)].field;
        // Width in characters. A Chinese character takes about two, so a caption of 6 needs 6 * 2
        // + 2 = 14, which wins over a field of length 4, raised to 8.
        const double longest = field.isCoded() ? 16 : field.isDate() ? 11 : std::clamp(field.length, 8, 30);
        columns.push_back({field.caption, kindOf(field), std::max(longest, field.caption.size() * 2.0 + 2)});
    }
    TableWriter table(title_, columns);
    const int count = model_.rows().count();
    for (int row = 0; row < count; ++row) {
        QVariantList values;
        // The kind decides what is handed over: text as shown, while numbers and dates stay values
        // that a spreadsheet can calculate with.
        for (qsizetype i = 0; i < columns_.size(); ++i)
            values << (columns[i].kind == TableWriter::Text ? QVariant(model_.text(row, columns_[i]))
                                                            : model_.value(row, columns_[i]));
        table.addRow(values);
        progress(row, count);
    }
    start::withProgress("正在写工作簿...", QApplication::activeWindow(), [&] { table.save(file); });
}

void RowpadOutput::print(start::PrintJob& job, const QFont& font, const TellDone& progress) const {
    const QFontMetrics metrics(font, &job.printer());
    const int line = metrics.height() * 3 / 2;
    Sheet sheet{metrics, {}, line, QPen(QColor(0x90, 0x98, 0xA2), std::max(1, line / 40))};

    QVector<bool> right;
    const QStringList headings = captions();
    const int count = model_.rows().count(), page = job.printer().height(), width = job.printer().width();
    for (qsizetype i = 0; i < columns_.size(); ++i) {
        right << model_.columns()[size_t(columns_[i])].field.isNumber();
        // Only the heading and the first 200 rows are measured, to keep long lists quick; longer
        // texts further down are cut with an ellipsis. No column gets more than half the page.
        int widest = metrics.horizontalAdvance(headings[i]);
        for (int row = 0; row < std::min(count, 200); ++row)
            widest = std::max(widest, metrics.horizontalAdvance(model_.text(row, columns_[i])));
        sheet.widths << std::min(widest + sheet.line / 2, width / 2);
    }

    // Four lines are kept for title, headings, gaps and page number. With a line of 30 and a page
    // of 3000 that leaves 96 rows: they end at 75 + 96 * 30 = 2955, above the number at 2970.
    const int perPage = std::max(1, page / sheet.line - 4);
    int number = 0;
    // An empty list still gives a page with title and headings. Columns that don't fit follow on
    // the next pages before the next rows do.
    for (int top = 0; top < std::max(count, 1); top += perPage) {
        for (int from = 0, to; from < sheet.widths.size(); from = to) {
            to = sheet.fitting(from, width);
            ++number;
            job.page([&](QPainter& painter) {
                painter.setFont(font);
                painter.drawText(QRect(0, 0, width, line), Qt::AlignCenter, title_);
                sheet.drawLine(painter, line * 3 / 2, from, to, headings, right, true);
                for (int row = top; row < std::min(count, top + perPage); ++row)
                    sheet.drawLine(painter, line * 5 / 2 + (row - top) * line, from, to, texts(row), right,
                                   false);
                painter.drawText(QRect(0, page - line, width, line), Qt::AlignCenter,
                                 QString("第 %1 页").arg(number));
            });
        }
        progress(top, std::max(count, 1));
    }
}

}  // namespace grid
