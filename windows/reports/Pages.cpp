/*
 * Lays a sheet out on paper and paints it. The constructor sets the column edges, measures the
 * rows from top to bottom, and then place() spreads them over pages as bands, repeating the
 * headings; each step needs the results of the former. Painting and the questions about cells work
 * on those bands, in twips from the page's corner, with rows and columns counted from 1 and pages
 * from 0. After a change of text, hold() brings heights and pages up to date.
 */
#include "reports/Pages.h"

#include <numeric>
#include <optional>

#include "ado/Steps.h"
#include "reports/Picture.h"
#include "reports/Text.h"

namespace reports {

namespace {

using forms::Style;

constexpr double thinLine = 0.5 * point, thickLine = 1.2 * point;

// Text that begins or ends at a line keeps away from it.
double paddingX(const Style& style) {
    return (style.across == Style::Centre || !style.border ? 0.7 : 1.5) * millimetre;
}

double paddingY(const Style& style) {
    return (style.down == Style::Middle || !style.border ? 0.4 : 1.8) * millimetre;
}

// The data in one line of a text.
std::vector<Sheet::Range> overlap(const Sheet::Range& line, const QVector<Sheet::Range>& data) {
    std::vector<Sheet::Range> out;
    for (const Sheet::Range& each : data) {
        const int from = std::max(line.from, each.from),
                  to = std::min(line.from + line.length, each.from + each.length);
        if (from < to) out.push_back({from, to - from});
    }
    return out;
}

}  // namespace

Pages::Pages(const Sheet& sheet) : sheet_(sheet) {
    const double used = std::accumulate(sheet.widths.begin(), sheet.widths.end(), 0.0);
    // A left margin of 20, a room of 170 and columns of 150 in all put the first edge at 30 mm;
    // columns that are too wide begin at the margin. Column c lies between lefts_[c - 1] and
    // lefts_[c], so there is one entry more than columns.
    lefts_.push_back((sheet.paper.left + std::max(0.0, sheet.paper.room() - used) / 2) * millimetre);
    for (const double width : sheet.widths) lefts_.push_back(lefts_.back() + width * millimetre);
    measure();
    place();
}

QSizeF Pages::paper() const {
    return QSizeF(sheet_.paper.width, sheet_.paper.height) * millimetre;
}

QSizeF Pages::roomOf(Sheet::Place first) const {
    const Sheet::Cell& cell = sheet_.cell(first);
    double height = 0;
    for (int row = first.row; row < first.row + cell.rows; ++row) height += heightOf(row);
    const double width = lefts_[size_t(first.column - 1 + cell.columns)] - lefts_[size_t(first.column - 1)];
    const Style& style = sheet_.styles[cell.style];
    // paintText takes off the same paddings; if they differed, a text could break into other lines
    // than those measured here.
    return {width - 2 * paddingX(style), height - 2 * paddingY(style)};
}

void Pages::measure() {
    heights_.resize(size_t(sheet_.rowCount()));
    ado::Steps rows(sheet_.rowCount());
    // From top to bottom, because an area that ends in a row counts the finished heights of its
    // rows above.
    for (int row = 1; row <= sheet_.rowCount(); ++row) {
        rows.next();
        measure(row);
    }
}

void Pages::measure(int row) {
    const double page = (sheet_.paper.height - sheet_.paper.top - sheet_.paper.bottom) * millimetre;
    const Sheet::Row& here = sheet_.rows[size_t(row - 1)];
    // Must stay a reference: roomOf() reads the height again for each cell, so what one added
    // counts for the next. If two cells with a room of 500 need 740 and 700, the first adds 240
    // and the second nothing.
    double& height = heights_[size_t(row - 1)];
    height = here.height * millimetre;
    if (height == 0) return;
    bool shown = !here.end;
    for (int column = 1; column <= sheet_.columnCount(); ++column) {
        const Sheet::Place place{row, column}, first = sheet_.firstOf(place);
        const Sheet::Cell& cell = sheet_.cell(first);
        // An area that goes over several rows needs its room in the last one.
        if (first.column != column || row != first.row + cell.rows - 1) continue;
        const QString& text = sheet_.shownText(first);
        if (text.isEmpty()) continue;
        shown = true;
        const QSizeF room = roomOf(first);
        const Lines lines = linesOf(text, sheet_.styles[cell.style], room.width(), room.height(), true);
        // Only what is lacking is added, and growth stops when the row is as high as the page
        // between its margins.
        height += std::clamp(lines.height() - room.height(), 0.0, std::max(0.0, page - height));
    }
    if (!shown) height = 0;
}

bool Pages::hold(Sheet::Place changed) {
    const Sheet::Place first = sheet_.firstOf(changed);
    const int last = first.row + sheet_.cell(first).rows - 1;
    const double before = heightOf(last);
    // An area takes the room it lacks in its last row, so if that row keeps its height, nothing
    // else has to move.
    measure(last);
    if (heightOf(last) == before) return true;
    // Areas that go on below have another height as well, so their last rows need more or less.
    for (int row = last, end = last; row <= end; ++row) {
        if (row > last) measure(row);
        for (int column = 1; column <= sheet_.columnCount(); ++column) {
            const Sheet::Place area = sheet_.firstOf({row, column});
            // Follows the areas downwards: a change in row 5 reaches row 7 through an area over
            // rows 4 to 7, and row 9 if another goes from 7 to 9.
            end = std::max(end, area.row + sheet_.cell(area).rows - 1);
        }
    }
    // place() only appends, so the old pages have to go first.
    pages_.clear();
    place();
    return false;
}

// Rows that a merged area holds together stay on one page where they can.
void Pages::place() {
    const double top = sheet_.paper.top * millimetre,
                 bottom = (sheet_.paper.height - sheet_.paper.bottom) * millimetre;
    std::vector<int> headings;
    double y = top;
    const auto newPage = [&] {
        pages_.emplace_back();
        y = top;
        for (const int row : headings) {
            pages_.back().push_back({row, y, true});
            y += heightOf(row);
        }
    };
    newPage();
    int first = 1, last = 1;
    for (; first <= sheet_.rowCount(); first = ++last) {
        double height = heightOf(first);
        for (int row = first; row <= last; ++row)
            for (int column = 1; column <= sheet_.columnCount(); ++column) {
                const Sheet::Place area = sheet_.firstOf({row, column});
                // last grows while the rows are looked through, so areas that overlap join up:
                // rows 3 to 5 and 5 to 6 make one group, 3 to 6.
                const int end = area.row + sheet_.cell(area).rows - 1;
                for (; last < end; height += heightOf(last)) ++last;
            }
        const bool together = height <= bottom - top;
        for (int row = first; row <= last; ++row) {
            // A group that fits on a page asks for its whole height at its first row and so moves
            // on undivided. A higher one is split between its rows.
            const double needed = together && row == first ? height : heightOf(row);
            // A page with nothing but headings isn't begun, so the first headings stay with the
            // row after them, even if that row is too high. The 1 below allows for rounding in the
            // sums.
            const bool begun = pages_.back().size() > headings.size();
            if (begun && (sheet_.rows[size_t(row - 1)].newPage || y + needed > bottom + 1)) newPage();
            pages_.back().push_back({row, y, false});
            y += heightOf(row);
        }
        // Collected after the whole group is placed, so a group that breaks doesn't repeat its own
        // rows above its rest.
        for (int row = first; row <= last; ++row)
            if (sheet_.rows[size_t(row - 1)].heading) headings.push_back(row);
    }
}

int Pages::firstRow(int page) const {
    for (const Band& band : pages_[size_t(page)])
        if (!band.repeated) return band.row;
    return 0;
}

int Pages::pageOf(int row) const {
    // With pages that begin at rows 1, 41 and 80, row 45 is on page 1. A heading is found where it
    // stands itself, not where it is repeated.
    int page = 0;
    while (page + 1 < count() && firstRow(page + 1) <= row) ++page;
    return page;
}

QRectF Pages::cellRect(int page, Sheet::Place first) const {
    const Sheet::Cell& cell = sheet_.cell(first);
    QRectF out;
    for (const Band& band : pages_[size_t(page)]) {
        if (band.row < first.row || band.row >= first.row + cell.rows) continue;
        const double left = lefts_[size_t(first.column - 1)],
                     right = lefts_[size_t(first.column - 1 + cell.columns)];
        out |= QRectF(left, band.top, right - left, heightOf(band.row));
    }
    return out;
}

QRectF Pages::addressRect(int page, Sheet::Place address) const {
    const double left = lefts_[size_t(address.column - 1)], right = lefts_[size_t(address.column)];
    for (const Band& band : pages_[size_t(page)])
        if (band.row == address.row) return {left, band.top, right - left, heightOf(band.row)};
    return {};
}

Sheet::Place Pages::cellAt(int page, QPointF point) const {
    // The first edge beyond x has the column's number as its index: with edges 100, 300 and 600, x
    // = 350 gives 2. Outside the columns it gives 0 or 3.
    const auto column = std::upper_bound(lefts_.begin(), lefts_.end(), point.x()) - lefts_.begin();
    if (column < 1 || column > sheet_.columnCount()) return {};
    for (const Band& band : pages_[size_t(page)])
        if (point.y() >= band.top && point.y() < band.top + heightOf(band.row))
            return sheet_.firstOf({band.row, int(column)});
    return {};
}

void Pages::paint(QPainter& painter, int page, Show show) const {
    const std::vector<Band>& bands = pages_[size_t(page)];
    const int columns = sheet_.columnCount();
    const auto styleAt = [&](int row, int column) -> const Style& {
        return sheet_.styles[sheet_.cell(sheet_.firstOf({row, column})).style];
    };
    // Neighbours are sought by band, not by row number, since below repeated headings another row
    // follows. Beyond the page nothing is framed, which gives the outermost cells their thick
    // line.
    const auto framed = [&](int band, int column) {
        if (band < 0 || band >= int(bands.size()) || column < 1 || column > columns) return false;
        return styleAt(bands[size_t(band)].row, column).border;
    };

    const std::optional<QRectF> seen =
        painter.hasClipping() ? std::optional(painter.clipBoundingRect()) : std::nullopt;
    QVector<QRectF> boxes;
    QVector<QLineF> frame;
    for (int i = 0; i < int(bands.size()); ++i) {
        const Band& band = bands[size_t(i)];
        const double height = heightOf(band.row);
        if (height == 0) continue;
        for (int column = 1; column <= columns; ++column) {
            const Sheet::Place first = sheet_.firstOf({band.row, column});
            const QRectF unit(lefts_[size_t(column - 1)], band.top,
                              lefts_[size_t(column)] - lefts_[size_t(column - 1)], height);
            if (show == All && framed(i, column)) {
                if (!framed(i, column - 1)) frame << QLineF(unit.topLeft(), unit.bottomLeft());
                if (!framed(i, column + 1)) frame << QLineF(unit.topRight(), unit.bottomRight());
                if (!framed(i - 1, column)) frame << QLineF(unit.topLeft(), unit.topRight());
                if (!framed(i + 1, column)) frame << QLineF(unit.bottomLeft(), unit.bottomRight());
            }
            // True when a band above has painted the area on this page already. An area that comes
            // over from the page before isn't begun here, so its text is written again in its new
            // part.
            const bool begun =
                i > 0 && bands[size_t(i - 1)].row >= first.row && bands[size_t(i - 1)].row < band.row;
            if (first.column != column || begun) continue;
            const QRectF rect = cellRect(page, first);
            if (show == All && framed(i, column)) boxes << rect;
            if (!seen || seen->intersects(rect)) paintText(painter, first, rect, show);
        }
    }
    // The lines come after the texts, and the thick outline last, so that it covers the thin boxes
    // where they meet.
    painter.setPen(QPen(Qt::black, thinLine));
    painter.setBrush(Qt::NoBrush);
    if (!boxes.isEmpty()) painter.drawRects(boxes);
    painter.setPen(QPen(Qt::black, thickLine, Qt::SolidLine, Qt::SquareCap));
    if (!frame.isEmpty()) painter.drawLines(frame);

    if (show == DataOnly || sheet_.footer.isEmpty()) return;
    const QString footer = QString(sheet_.footer)
                               .replace("{页}", QString::number(page + 1))
                               .replace("{页数}", QString::number(count()));
    Style style;
    style.size = 9;
    painter.setFont(fontOf(style, style.size));
    painter.drawText(QPointF((paper().width() - widthOf(footer, style, style.size)) / 2,
                             paper().height() - sheet_.paper.bottom * millimetre / 2),
                     footer);
}

void Pages::paintText(QPainter& painter, Sheet::Place place, const QRectF& rect, Show show) const {
    const Sheet::Cell& cell = sheet_.cell(place);
    if (show == DataOnly && cell.content == Sheet::Printed) return;
    if (cell.content == Sheet::Photo) {
        const QByteArray bytes = sheet_.photos.value(place);
        const double padding = 0.7 * millimetre;
        const QRectF room = rect.adjusted(padding, padding, -padding, -padding);
        // A picture of 300 by 400 in a room of 1500 by 1500 becomes 1125 by 1500.
        const QSizeF size = QSizeF(pictureSize(bytes)).scaled(room.size(), Qt::KeepAspectRatio);
        if (!size.isValid()) return;
        QRectF target(QPointF(), size);
        target.moveCenter(room.center());
        // 300 dots an inch are enough on paper.
        painter.drawImage(target, pictureOf(bytes, (size * 300 / 1440).toSize()));
        return;
    }
    const QString& text = sheet_.shownText(place);
    if (text.isEmpty()) return;
    const Style& style = sheet_.styles[cell.style];
    const QRectF room = rect.adjusted(paddingX(style), paddingY(style), -paddingX(style), -paddingY(style));
    const Lines lines = linesOf(text, style, room.width(), room.height());
    painter.setFont(fontOf(style, lines.size));
    painter.setPen(Qt::black);
    // y is the top of the block of lines at first, then the foot of the first line's characters:
    // half a line down to the middle, and 0.38 of the size further, which is 0.88 less the 0.5
    // above the middle.
    double y = style.down == Style::Top      ? room.top()
               : style.down == Style::Bottom ? room.bottom() - lines.height()
                                             : room.center().y() - lines.height() / 2;
    // A character's box is as high as the font's size, and its foot 0.88 below the top.
    y += lines.lineHeight() / 2 + 0.38 * lines.size * point;
    for (const Sheet::Range& line : lines.lines) {
        const QStringView words = QStringView(text).mid(line.from, line.length);
        const double free = room.width() - widthOf(words, style, lines.size);
        const double x = room.left() + (style.across == Style::Left    ? 0
                                        : style.across == Style::Right ? free
                                                                       : free / 2);
        if (show == All || cell.content != Sheet::Mixed) {
            painter.drawText(QPointF(x, y), words.toString());
        } else {
            // Each part stands where it has its place in the whole line, after the width of the
            // words before it, so data printed alone lies exactly as in the complete form.
            for (const Sheet::Range& part : overlap(line, sheet_.data.value(place)))
                painter.drawText(
                    QPointF(x + widthOf(words.left(part.from - line.from), style, lines.size), y),
                    text.mid(part.from, part.length));
        }
        y += lines.lineHeight();
    }
}

start::PrintJob printJobFor(const Sheet& sheet) {
    return start::PrintJob(sheet.title(), {sheet.paper.width, sheet.paper.height});
}

void print(start::PrintJob& job, const Sheet& sheet, Pages::Show show) {
    // The layout counts as the first tenth of the progress and the painting as the rest.
    const Pages pages = ado::asPart(0, 0.1, [&] { return Pages(sheet); });
    const ado::Turn::Part painting(0.1, 1);
    ado::Steps steps(pages.count());
    for (int page = 0; page < pages.count(); ++page, steps.next())
        job.page([&](QPainter& painter) { pages.paint(painter, page, show); });
}

}  // namespace reports
