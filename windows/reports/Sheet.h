#pragma once

#include <QMap>
#include <QString>
#include <vector>

#include "forms/Form.h"

namespace reports {

// A report as a table of cells, empty or filled. Rows and columns count from 1. A merged area is one cell
// under each of its addresses.
class Sheet {
  public:
    // What a cell holds; Printed: the form's own words, Amount: data that spreadsheets can add up.
    enum Content : quint8 { Printed, Data, Mixed, Photo, Amount };
    struct Cell {
        QString text;
        // The size of a merged area, in its first cell; in the others the way back to it, 0 or less.
        qint16 rows = 1, columns = 1;
        quint16 style = 0;
        Content content = Printed;
        bool isFirst() const { return rows > 0 && columns > 0; }
    };
    struct Row {
        double height = 8;     // millimetres; a longer text makes the row higher
        bool heading = false;  // repeated on each page
        bool end = false;      // behind the last person: "END" in it is a mark and isn't shown
        bool newPage = false;
        std::vector<Cell> cells;
    };
    struct Place {
        int row = 0, column = 0;
        auto operator<=>(const Place&) const = default;
    };
    struct Range {
        int from = 0, length = 0;
    };

    forms::Paper paper;
    QVector<double> widths;  // millimetres
    QVector<forms::Style> styles;
    QString footer;
    std::vector<Row> rows;
    QMap<Place, QByteArray> photos;
    QMap<Place, QVector<Range>> data;  // of mixed cells: which part of the text is data

    int rowCount() const { return int(rows.size()); }
    int columnCount() const { return int(widths.size()); }
    bool has(Place place) const {
        return place.row >= 1 && place.row <= rowCount() && place.column >= 1 &&
               place.column <= columnCount();
    }
    const Cell& cell(Place place) const {
        return rows[size_t(place.row - 1)].cells[size_t(place.column - 1)];
    }
    Cell& cell(Place place) { return const_cast<Cell&>(std::as_const(*this).cell(place)); }
    Place firstOf(Place place) const;  // the cell that shows the text of this address

    QString text(int row, int column) const;  // empty outside the sheet
    QString title() const;                    // what stands at the top names files and print jobs
    void setText(int row, int column, const QString& text);
    void setAmount(int row, int column, const QString& text);
    // As it is drawn, printed and exported.
    const QString& shownText(Place place) const;

    void hideColumn(int column);          // of which no cell goes on to the right
    void addRemark(const QString& text);  // below the table

    // Joins the last row's cell with the cell to the left or above.
    void join(int column, forms::Cell::Join join);

    QByteArray saved() const;
    bool load(const QByteArray& saved);  // False: that's no sheet, and this one stays as it is
};

}  // namespace reports
