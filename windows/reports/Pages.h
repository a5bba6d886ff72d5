#pragma once

#include <QPainter>

#include "reports/Sheet.h"
#include "start/PrintJob.h"

namespace reports {

// Where everything of a sheet stands on its pages, in twips. Screen, paper and files are all drawn from it,
// so they look the same. The sheet must live as long and stay as it is.
class Pages {
  public:
    explicit Pages(const Sheet& sheet);

    int count() const { return int(pages_.size()); }
    QSizeF paper() const;
    // Height of a row as its texts need it; 0: hidden.
    double heightOf(int row) const { return heights_[size_t(row - 1)]; }
    // After a cell's text was changed. False: its row has another height now, so all below it moved.
    bool hold(Sheet::Place changed);
    // Room for the text or photo of a cell.
    QSizeF roomOf(Sheet::Place first) const;
    // First row of a page that isn't a repeated heading.
    int firstRow(int page) const;

    // The place of a cell on a page; empty when it isn't there.
    QRectF cellRect(int page, Sheet::Place first) const;
    // The same for an address, whatever is merged there.
    QRectF addressRect(int page, Sheet::Place address) const;
    Sheet::Place cellAt(int page, QPointF point) const;  // row 0: none
    int pageOf(int row) const;

    enum Show { All, DataOnly };  // DataOnly: what a preprinted form lacks
    // The painter's unit is the twip, its origin the corner of the paper.
    void paint(QPainter& painter, int page, Show show = All) const;

  private:
    struct Band {
        int row;
        double top;
        bool repeated;
    };
    void measure();
    void measure(int row);
    void place();
    void paintText(QPainter& painter, Sheet::Place place, const QRectF& rect, Show show) const;

    const Sheet& sheet_;
    std::vector<double> lefts_;    // of the columns and of the right border
    std::vector<double> heights_;  // of the rows
    std::vector<std::vector<Band>> pages_;
};

// A job for sheets of this kind, and how each comes into it.
start::PrintJob printJobFor(const Sheet& sheet);
void print(start::PrintJob& job, const Sheet& sheet, Pages::Show show = Pages::All);

}  // namespace reports
