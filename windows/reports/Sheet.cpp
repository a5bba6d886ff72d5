/*
 * Keeps a table in which a merged area has its text in its first cell, while the others hold the
 * steps back to it. text, setText and setAmount go through firstOf, so they accept each address of
 * an area. A remark is appended as a row joined into one area. saved and load run the same
 * describe over the sheet, with a Saver or a Loader around the stream, so the order of fields
 * there is the file format; load checks the result before it replaces this sheet.
 */
#include "reports/Sheet.h"

#include <QDataStream>
#include <QIODevice>

namespace reports {

// In an area of 2 rows and 3 columns from (4,2), the cell at (5,4) holds -1 and -2 and so leads to
// (4,2).
Sheet::Place Sheet::firstOf(Place place) const {
    const Cell& here = cell(place);
    return here.isFirst() ? place : Place{place.row + here.rows, place.column + here.columns};
}

QString Sheet::text(int row, int column) const {
    return has({row, column}) ? cell(firstOf({row, column})).text : QString();
}

QString Sheet::title() const {
    for (int row = 1; row <= rowCount(); ++row)
        for (int column = 1; column <= columnCount() && rows[size_t(row - 1)].height > 0; ++column)
            if (const QString text = this->text(row, column).simplified(); !text.isEmpty())
                return text.left(40);
    return {};
}

void Sheet::setText(int row, int column, const QString& text) {
    if (!has({row, column})) return;
    const Place place = firstOf({row, column});
    Cell& changed = cell(place);
    changed.text = text;
    // The recorded ranges belong to the old text; they are dropped, and the cell counts as data as
    // a whole.
    if (changed.content == Mixed) changed.content = Data;
    data.remove(place);
}

void Sheet::setAmount(int row, int column, const QString& text) {
    if (!has({row, column})) return;
    setText(row, column, text);
    cell(firstOf({row, column})).content = Amount;
}

const QString& Sheet::shownText(Place place) const {
    static const QString nothing;
    const QString& text = cell(place).text;
    return rows[size_t(place.row - 1)].end && text == u"END" ? nothing : text;
}

void Sheet::hideColumn(int column) {
    // The column stays in place with width 0, so the addresses right of it don't move.
    widths[column - 1] = 0;
    for (Row& row : rows)
        if (Cell& hidden = row.cells[size_t(column - 1)]; hidden.isFirst()) hidden.text.clear();
}

void Sheet::addRemark(const QString& text) {
    // styles[0] must exist: the remark takes its font and size from it. A new style is added
    // instead of changing that one, as other cells may use it.
    forms::Style style = styles[0];
    style.border = false;
    style.across = forms::Style::Left;
    styles << style;
    Row& row = rows.emplace_back();
    row.cells.resize(size_t(columnCount()));
    row.cells[0].text = text;
    row.cells[0].style = quint16(styles.size() - 1);
    for (int column = 2; column <= columnCount(); ++column) join(column, forms::Cell::WithLeft);
}

void Sheet::join(int column, forms::Cell::Join join) {
    const Place here{rowCount(), column};
    const Place first =
        firstOf(join == forms::Cell::WithLeft ? Place{here.row, column - 1} : Place{here.row - 1, column});
    Cell& area = cell(first);
    // With max the area only grows: a cell joined in a lower row but further left doesn't narrow
    // it. The neighbour must have been joined already, so columns go from left to right.
    area.rows = std::max(area.rows, qint16(here.row - first.row + 1));
    area.columns = std::max(area.columns, qint16(here.column - first.column + 1));
    Cell& joined = cell(here);
    joined.rows = qint16(first.row - here.row);
    joined.columns = qint16(first.column - here.column);
}

// Outside the nameless namespace, so that maps find them.
static QDataStream& operator<<(QDataStream& out, const Sheet::Place& place) {
    return out << place.row << place.column;
}
static QDataStream& operator>>(QDataStream& in, Sheet::Place& place) {
    return in >> place.row >> place.column;
}
static QDataStream& operator<<(QDataStream& out, const Sheet::Range& range) {
    return out << range.from << range.length;
}
static QDataStream& operator>>(QDataStream& in, Sheet::Range& range) {
    return in >> range.from >> range.length;
}

namespace {

// Files of this form: the mark, then what "describe" names.
constexpr quint32 mark = 0x56545331;

struct Saver {
    QDataStream& out;
    void operator()(const auto&... values) { (out << ... << values); }
    void count(const auto& list) { out << quint32(list.size()); }
};

struct Loader {
    QDataStream& in;
    void operator()(auto&... values) { (in >> ... >> values); }
    void count(auto& list) {
        quint32 size = 0;
        in >> size;
        // Tested before resize, so a damaged count can't ask for huge memory. With a bad status
        // the list stays empty and the loops over it do nothing.
        if (size > 1'000'000) in.setStatus(QDataStream::ReadCorruptData);
        list.resize(in.status() == QDataStream::Ok ? size : 0);
    }
};

// Both ways in one order.
void describe(auto&& pass, auto& sheet) {
    auto& paper = sheet.paper;
    pass(paper.width, paper.height, paper.top, paper.right, paper.bottom, paper.left);
    pass(sheet.widths, sheet.footer, sheet.photos, sheet.data);
    pass.count(sheet.styles);
    for (auto& style : sheet.styles)
        pass(style.font, style.size, style.spacing, style.bold, style.border, style.across, style.down);
    pass.count(sheet.rows);
    for (auto& row : sheet.rows) {
        pass(row.height, row.heading, row.end, row.newPage);
        pass.count(row.cells);
        for (auto& cell : row.cells) pass(cell.text, cell.rows, cell.columns, cell.style, cell.content);
    }
}

// A damaged file must not lead out of the sheet.
bool isSound(const Sheet& sheet) {
    for (int row = 1; row <= sheet.rowCount(); ++row) {
        if (sheet.rows[size_t(row - 1)].cells.size() != size_t(sheet.columnCount())) return false;
        for (int column = 1; column <= sheet.columnCount(); ++column) {
            const Sheet::Cell& cell = sheet.cell({row, column});
            // For a first cell this is the place itself and last its far corner; for another,
            // first is where its way back leads and last the place itself.
            const Sheet::Place first{row + std::min<int>(cell.rows, 0),
                                     column + std::min<int>(cell.columns, 0)};
            const Sheet::Place last{row + std::max<int>(cell.rows, 1) - 1,
                                    column + std::max<int>(cell.columns, 1) - 1};
            if (cell.style >= sheet.styles.size() || !sheet.has(first) || !sheet.has(last)) return false;
            // firstOf takes one step, so that step must end at a first cell.
            if (!cell.isFirst() && !sheet.cell(first).isFirst()) return false;
        }
    }
    return true;
}

}  // namespace

QByteArray Sheet::saved() const {
    QByteArray out;
    QDataStream stream(&out, QIODevice::WriteOnly);
    stream.setVersion(QDataStream::Qt_6_4);
    stream << mark;
    describe(Saver{stream}, *this);
    return out;
}

bool Sheet::load(const QByteArray& saved) {
    QDataStream stream(saved);
    stream.setVersion(QDataStream::Qt_6_4);
    quint32 found = 0;
    stream >> found;
    Sheet read;
    if (found != mark) return false;
    describe(Loader{stream}, read);
    // isSound comes last, as the cells mean something only after a complete read. Bytes left over
    // are refused too.
    if (stream.status() != QDataStream::Ok || !stream.atEnd() || !isSound(read)) return false;
    *this = std::move(read);
    return true;
}

}  // namespace reports
