/*
 * Writes a one-sheet workbook with libxlsxwriter, asking the callback for the values of each row
 * and giving every cell a thin border.
 */
#pragma once

#include <xlsxwriter.h>

#include <QVariant>
#include <functional>

namespace testing {

// Cells written by a library for spreadsheets, which our workbooks are measured against.
inline void writeByLibrary(const QByteArray& path, int count, const std::function<QVariantList(int)>& line) {
    lxw_workbook* book = workbook_new(path.constData());
    lxw_worksheet* sheet = workbook_add_worksheet(book, nullptr);
    lxw_format* format = workbook_add_format(book);
    format_set_border(format, LXW_BORDER_THIN);
    for (int row = 0; row < count; ++row) {
        lxw_col_t column = 0;
        for (const QVariant& value : line(row)) {
            const auto at = lxw_row_t(row);
            // An invalid value still becomes a cell: the library keeps a blank one only because it
            // has a format.
            if (!value.isValid())
                worksheet_write_blank(sheet, at, column, format);
            else if (value.typeId() == QMetaType::QString)
                worksheet_write_string(sheet, at, column, value.toString().toUtf8().constData(), format);
            else
                worksheet_write_number(sheet, at, column, value.toDouble(), format);
            ++column;
        }
    }
    // The file is written only here, and closing also frees the book with its sheet and format.
    workbook_close(book);
}

}  // namespace testing
