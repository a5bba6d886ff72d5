/*
 * Lays out the boxes of a card editor in columns with captions and paints what surrounds them.
 * arrange() takes over the look of the view, measures the captions, works out rows and columns and
 * notes a caption and a frame rectangle for each field; painting and mouse presses then go by
 * these places. Place, box and record entry belong together by their index, so arrange() has to
 * run again whenever boxes or entries change. The editor, record and view are held by reference
 * and must outlive the widget.
 */
#include "cards/CardColumns.h"

#include <QApplication>
#include <QMouseEvent>
#include <QPainter>
#include <QStyle>
#include <algorithm>

#include "grid/CodePicker.h"
#include "grid/RowpadModel.h"

namespace cards {

namespace {

constexpr int mostColumns = 6, usualRows = 18;
const QColor line(0xB9, 0xC2, 0xCC), focus(0x3D, 0x8B, 0xC9);

// Division rounded up: 19 fields in 6 parts make 4.
int upTo(int count, int parts) {
    return (count + parts - 1) / parts;
}

// "宋体,9,1,0,0". One family for letters and signs keeps them on one line where the named font is missing.
QFont fontOf(const clsViewParameters& view, QFont font) {
    const QString family = "Noto Sans CJK SC";
    const QStringList parts = view.Font.split(',');
    font.setFamilies({family});
    // The view's font counts only when all five parts are there; otherwise the given font keeps
    // its size and style.
    if (view.ViewName.isEmpty() || parts.size() != 5) return font;
    font.setFamilies({parts[0], family});
    if (parts[1].toDouble() > 0) font.setPointSizeF(parts[1].toDouble());
    font.setBold(parts[2] == "1");
    font.setItalic(parts[3] == "1");
    font.setUnderline(parts[4] == "1");
    return font;
}

// Text that is no hexadecimal number gives the other colour.
QColor colourOf(const QString& hexadecimal, const QColor& otherwise) {
    bool isNumber = false;
    const uint colour = hexadecimal.toUInt(&isNumber, 16);
    return isNumber ? grid::colourOf(int(colour)) : otherwise;
}

}  // namespace

// The number of columns a view wishes for goes before its number of rows, and either counts only
// when the view has a name.
int rowsPerColumn(const clsViewParameters& view, int fields, int columnsWithRoom) {
    const int count = fields > 1 ? fields + 1 : fields;
    // With 3 columns and 21 fields the count is 22, which makes 8 rows.
    if (!view.ViewName.isEmpty() && view.Cols > 0) return upTo(count, std::min(view.Cols, mostColumns));
    // 5 rows for 40 fields would need more than six columns, so the 41 are spread over six, 7 in
    // each.
    if (!view.ViewName.isEmpty() && view.Rows > 0)
        return count / view.Rows > mostColumns ? upTo(count, mostColumns) : view.Rows;
    // 40 fields with room for two columns make 20 rows. The inner limit of 1 prevents a division
    // by zero when not even one column fits.
    return std::max(usualRows, upTo(fields, std::max(columnsWithRoom, 1)));
}

CardColumns::CardColumns(CardEditor& editor, const CardRecord& record, const clsViewParameters& view)
    : editor_(editor), record_(record), view_(view) {
    // The frame around a box shows where the user is.
    connect(qApp, &QApplication::focusChanged, this, [this](const QWidget* before, const QWidget* now) {
        // Either widget is null when the focus comes from or goes to another program. A box begins
        // just inside its frame, so its position finds the place to repaint.
        for (const QWidget* box : {before, now})
            for (const Place& place : places_)
                if (box && box->parentWidget() == this && place.frame.contains(box->pos()))
                    update(place.frame);
    });
}

void CardColumns::setColours(const QColor& back, const QColor& text) {
    back_ = back;
    text_ = text;
    applyView();
    update();
}

// Colours come from the view, else from setColours, else from the application.
void CardColumns::applyView() {
    const bool hasView = !view_.ViewName.isEmpty();
    QPalette palette = QApplication::palette();
    const QColor back = back_.isValid() ? back_ : palette.color(QPalette::Window),
                 text = text_.isValid() ? text_ : palette.color(QPalette::WindowText);
    palette.setColor(QPalette::Window, hasView ? colourOf(view_.BakColor, back) : back);
    // A text colour of "0" in the view counts as none, not as the colour 0.
    palette.setColor(QPalette::WindowText,
                     hasView ? colourOf(view_.ForColor == "0" ? QString() : view_.ForColor, text) : text);
    setPalette(palette);
    setAutoFillBackground(true);
    setFont(fontOf(view_, parentWidget() ? parentWidget()->font() : QApplication::font()));
    // The boxes lose their own frames because paintEvent draws them.
    for (QLineEdit* box : editor_.boxes()) {
        box->setFrame(false);
        box->setFont(font());
    }
}

// All measures derive from the font, so the view has to be applied first.
void CardColumns::arrange(int width) {
    applyView();
    const std::vector<QLineEdit*>& boxes = editor_.boxes();
    const int count = int(boxes.size());
    const QFontMetrics metrics(font());
    const int sign = metrics.horizontalAdvance("国"), height = metrics.height() + 8, margin = sign;
    // Twips to pixels; the view counts its spaces in units of its grid.
    const auto gap = [&](int wish, int usual) {
        // At 15 twips to a pixel, a wish of 2 on a grid of 120 gives 240 twips or 16 pixels. A
        // grid of zero or less counts as 100.
        const int twips = wish * (view_.Grid > 0 ? view_.Grid : 100);
        return view_.ViewName.isEmpty() || wish < 1 ? usual : std::max(twips / 15, 1);
    };
    const int rowGap = gap(view_.GridX, 6), columnGap = gap(view_.GridY, sign);

    int widest = 0;
    for (int i = 0; i < count; ++i)
        widest = std::max(widest, metrics.horizontalAdvance(record_[i].field.caption) + sign / 2);
    // The narrowest column holds the widest caption, a box of ten signs and the gap. The room is
    // one gap larger than the page inside its margins, as no gap follows the last column.
    const int least = widest + 10 * sign + columnGap, room = width - 2 * margin + columnGap;
    const int rows = std::max(rowsPerColumn(view_, count, room / least), 1),
              columns = upTo(std::max(count, 1), rows);
    // Boxes share the spare room up to 18 signs. Where the columns don't fit they stay at ten, and
    // the page becomes wider than asked.
    const int boxWidth = std::clamp(room / columns - widest - columnGap, 10 * sign, 18 * sign);
    const int arrow = sign;

    places_.clear();
    for (int i = 0; i < count; ++i) {
        // Fields run down first, then across: with 7 rows, index 9 stands in the second column,
        // third from the top.
        const int x = margin + i / rows * (widest + boxWidth + columnGap),
                  y = margin + i % rows * (height + rowGap);
        const QRect frame(x + widest, y, boxWidth, height);
        places_.push_back({{x, y, widest - sign / 2, height}, frame});
        const bool hasCodes = qobject_cast<grid::CodePicker*>(boxes[size_t(i)]);
        // The box is smaller than its frame, so the painted border stays visible, and a coded one
        // also leaves space for the arrow.
        boxes[size_t(i)]->setGeometry(frame.adjusted(2, 1, hasCodes ? -arrow - 1 : -2, -1));
        boxes[size_t(i)]->show();
    }
    editor_.rowsPerColumn = rows;
    // One gap less than there are columns, and as high as the fullest column.
    resize(std::max(width, 2 * margin + columns * (widest + boxWidth + columnGap) - columnGap),
           2 * margin + std::min(rows, count) * (height + rowGap) - rowGap);
    update();
}

void CardColumns::paintEvent(QPaintEvent* event) {
    QPainter painter(this);
    const std::vector<QLineEdit*>& boxes = editor_.boxes();
    for (size_t i = 0; i < places_.size(); ++i) {
        const Place& place = places_[i];
        // Places outside the region to repaint are skipped, so a change of focus redraws only the
        // frames concerned.
        if (!event->region().intersects(place.caption.united(place.frame))) continue;
        const CardEntry& entry = record_[int(i)];
        const QColor back = boxes[i]->palette().color(QPalette::Base);
        // A required field shows the background of its box behind the caption too, unless that is
        // transparent.
        const bool isMarked = entry.isRequired && back.alpha() > 0;
        if (isMarked) painter.fillRect(place.caption, back);
        painter.setPen(isMarked ? grid::textOn(back) : palette().color(QPalette::WindowText));
        painter.drawText(place.caption,
                         Qt::AlignVCenter | (view_.AlignLeORRi ? Qt::AlignRight : Qt::AlignLeft),
                         entry.field.caption);
        painter.fillRect(place.frame, back);
        // A transparent box without the focus gets neither border nor arrow.
        if (back.alpha() == 0 && !boxes[i]->hasFocus()) continue;  // a plain value
        if (view_.Border > 0 || boxes[i]->hasFocus()) {
            painter.setPen(boxes[i]->hasFocus() ? focus : line);
            // drawRect with a thin pen reaches one pixel further right and down than the
            // rectangle, hence the -1.
            painter.drawRect(place.frame.adjusted(0, 0, -1, -1));
        }
        if (view_.Shape > 0 && !boxes[i]->hasFocus()) {
            painter.setPen(line.darker(130));
            painter.drawLine(place.frame.topLeft(), place.frame.topRight());
        }
        if (!qobject_cast<grid::CodePicker*>(boxes[i])) continue;
        QStyleOption arrow;
        arrow.initFrom(this);
        arrow.rect = QRect(boxes[i]->geometry().right(), place.frame.top(),
                           place.frame.right() - boxes[i]->geometry().right(), place.frame.height());
        // Centres a square of nine pixels in the strip between the box and the right edge of its
        // frame.
        arrow.rect = QRect(0, 0, 9, 9).translated(arrow.rect.center() - QPoint(4, 4));
        style()->drawPrimitive(QStyle::PE_IndicatorArrowDown, &arrow, &painter, this);
    }
}

// Beside a coded box lies the arrow that opens its list.
void CardColumns::mousePressEvent(QMouseEvent* event) {
    // The boxes take the presses on themselves, so what arrives within a frame fell on its rim or
    // the arrow. Presses on captions do nothing.
    for (size_t i = 0; i < places_.size(); ++i)
        if (places_[i].frame.contains(event->pos()) && event->button() == Qt::LeftButton) {
            editor_.goTo(int(i));
            if (auto* codes = qobject_cast<grid::CodePicker*>(editor_.boxes()[i])) codes->open();
        }
}

}  // namespace cards
