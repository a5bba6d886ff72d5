/*
 * Gives the programs one look on top of the desktop's style, and corrects keys and window sizes
 * for the whole application. Colours, hints, pictures and drawing go through the overrides of
 * QProxyStyle. polish() also makes the style an event filter of the application, so eventFilter()
 * sees events before their receivers do: it fits windows as they are shown, turns Enter and
 * Shift+F10 into clicks and menus, and keeps in hasMouse_ what was used last. The pale inactive
 * colours set in polish(QPalette&) are used again by drawControl() for menus.
 */
#include "start/Look.h"

#include <QApplication>
#include <QBoxLayout>
#include <QComboBox>
#include <QDialog>
#include <QFileDialog>
#include <QHeaderView>
#include <QKeyEvent>
#include <QPainter>
#include <QPushButton>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>
#include <QStyleOption>
#include <QTableView>
#include <QToolButton>

#include "start/Icons.h"

namespace start {

namespace {

constexpr QSize frame(16, 44);  // title bar and borders, which a window doesn't know before it is shown

QColor mixed(const QColor& colour, float share, const QColor& other) {
    const auto part = [&](float one, float rest) { return share * one + (1 - share) * rest; };
    return QColor::fromRgbF(part(colour.redF(), other.redF()), part(colour.greenF(), other.greenF()),
                            part(colour.blueF(), other.blueF()));
}

// Both directions must fit: 800 x 900 in a room of 1000 x 700 is cut to 800 x 700, which differs,
// so it doesn't.
bool fits(const QSize& size, const QSize& room) {
    return size.boundedTo(room) == size;
}

// takeAt() hands the item over to us. A nested layout is its own item and moves on whole; a widget
// gets a new item from addWidget(), so the old one must be deleted here.
void moveLast(QBoxLayout& from, QBoxLayout& to) {
    QLayoutItem* item = from.takeAt(from.count() - 1);
    if (QLayout* row = item->layout()) return to.addLayout(row);
    if (item->widget()) to.addWidget(item->widget());
    delete item;
}

void makeScroll(QWidget& window) {
    QLayout* layout = window.layout();
    auto* content = new QWidget;
    content->setLayout(layout);  // takes it from the window, with all that stands in it
    auto* pane = new QScrollArea;
    pane->setObjectName("scrolled");
    pane->setFrameShape(QFrame::NoFrame);
    pane->setWidgetResizable(true);
    // Possible only now that the old layout is gone: a widget accepts no second one.
    auto* rows = new QVBoxLayout(&window);
    rows->setContentsMargins({});
    rows->addWidget(pane);
    // A single row stays in the pane, since nothing would be left to scroll above it.
    if (auto* lines = qobject_cast<QVBoxLayout*>(layout); lines && lines->count() > 1) {
        auto* last = new QVBoxLayout;
        // Keeps the last row in line with the content, which has the same margins inside the pane.
        last->setContentsMargins(layout->contentsMargins());
        rows->addLayout(last);
        moveLast(*lines, *last);
    }
    pane->setWidget(content);
    // Without the width of the scroll bar, the bar would cover part of the content's minimum and
    // call for a second one below.
    pane->setMinimumWidth(content->minimumSizeHint().width() + pane->verticalScrollBar()->sizeHint().width());
}

// Else the day and hour of a file are cut.
void showDates(const QWidget& fileDialog) {
    // The name that Qt's own file dialog gives to its detailed view. A dialog drawn by the desktop
    // has no such child and stays as it is.
    const auto* files = fileDialog.findChild<QTreeView*>("treeView");
    if (!files) return;
    files->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    files->header()->setSectionResizeMode(0, QHeaderView::Stretch);
}

bool opensMenu(QObject* receiver, const QKeyEvent& event) {
    auto* widget = qobject_cast<QWidget*>(receiver);
    if (!widget || event.key() != Qt::Key_F10 || event.modifiers() != Qt::ShiftModifier) return false;
    // The menu belongs at the text cursor. The event needs the point twice, within the widget and
    // on the screen.
    const QPoint at = widget->inputMethodQuery(Qt::ImCursorRectangle).toRect().center();
    QContextMenuEvent menu(QContextMenuEvent::Keyboard, at, widget->mapToGlobal(at));
    QCoreApplication::sendEvent(widget, &menu);
    return true;
}

// Else only the space bar presses a button in a tool bar, or outside a dialog.
bool presses(QObject* receiver, const QKeyEvent& event) {
    const bool isEnter = event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter;
    // Enter on the number pad carries KeypadModifier, so that one is let through; with Ctrl, Alt
    // or Shift the key isn't ours.
    if (!isEnter || event.modifiers() & ~Qt::KeypadModifier) return false;
    auto* button = qobject_cast<QAbstractButton*>(receiver);
    // The casts accept null, so receivers that are no buttons end here too, as do check boxes and
    // radio buttons.
    if (!qobject_cast<QToolButton*>(button) && !qobject_cast<QPushButton*>(button)) return false;
    button->click();
    return true;
}

}  // namespace

// Judged by the colours themselves: text of lightness 230 on a base of 40 is dark. Equal values
// count as light.
bool isDark(const QPalette& palette) {
    return palette.color(QPalette::Base).lightness() < palette.color(QPalette::Text).lightness();
}

void alignNumbers(QTreeWidgetItem& row) {
    for (int column = 0; column < row.columnCount(); ++column) {
        bool isNumber = false;
        row.text(column).toDouble(&isNumber);
        if (isNumber) row.setTextAlignment(column, Qt::AlignRight | Qt::AlignVCenter);
    }
}

QColor warningRed(const QPalette& palette) {
    return isDark(palette) ? QColor(0xFF8A80) : QColor(0xC62828);
}

void fitScreen(QWidget& window, const QSize& screen) {
    // A screen of 1366 x 768 leaves 1350 x 724 for the content.
    const QSize room = screen - frame;
    if (fits(window.size(), room) && fits(window.minimumSizeHint(), room)) return;
    // Must come before resize(), which can't go below the minimum size.
    window.setMinimumSize(window.minimumSize().boundedTo(room));
    // Only a dialog whose layout can't shrink far enough gets a scroll pane; other windows are
    // just made smaller.
    if (window.layout() && qobject_cast<QDialog*>(&window) &&
        !fits(window.layout()->totalMinimumSize(), room))
        makeScroll(window);
    window.resize(window.size().boundedTo(room));
}

void Look::polish(QApplication* application) {
    QProxyStyle::polish(application);
    application->installEventFilter(this);
}

// Some desktops leave hints in empty boxes black on black. A chosen row is pale where the keyboard isn't.
void Look::polish(QPalette& palette) {
    QProxyStyle::polish(palette);
    const QColor text = palette.color(QPalette::Text);
    palette.setColor(QPalette::PlaceholderText, mixed(text, 0.5F, palette.color(QPalette::Base)));
    // About a third of the strong colour over the base. Text on it must then have its usual
    // colour, as the one meant for the strong highlight may be too pale to read.
    palette.setColor(
        QPalette::Inactive, QPalette::Highlight,
        mixed(palette.color(QPalette::Active, QPalette::Highlight), 0.35F, palette.color(QPalette::Base)));
    palette.setColor(QPalette::Inactive, QPalette::HighlightedText, text);
}

int Look::styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                    QStyleHintReturn* answer) const {
    switch (hint) {
        case SH_DialogButtonBox_ButtonsHaveIcons: return 0;
        case SH_ToolButtonStyle: return Qt::ToolButtonTextBesideIcon;
        default: return QProxyStyle::styleHint(hint, option, widget, answer);
    }
}

QPixmap Look::generatedIconPixmap(QIcon::Mode mode, const QPixmap& picture,
                                  const QStyleOption* option) const {
    if (mode != QIcon::Selected) return QProxyStyle::generatedIconPixmap(mode, picture, option);
    QPixmap out(picture.size());
    out.setDevicePixelRatio(picture.devicePixelRatio());
    out.fill(Qt::transparent);
    QPainter painter(&out);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(Qt::white);
    // The painter counts in logical units once the ratio is set: a picture of 32 pixels at ratio 2
    // fills 16 x 16.
    painter.drawRoundedRect(QRectF(QPointF(), picture.deviceIndependentSize()), 3, 3);
    painter.drawPixmap(0, 0, picture);
    return out;
}

// A desktop without a theme has none that can be recognised.
QIcon Look::standardIcon(StandardPixmap picture, const QStyleOption* option, const QWidget* widget) const {
    switch (picture) {
        case SP_MessageBoxInformation: return icon("information");
        case SP_MessageBoxQuestion: return icon("question");
        case SP_MessageBoxWarning: return icon("warning");
        case SP_MessageBoxCritical: return icon("critical");
        case SP_TitleBarMinButton:
        case SP_TitleBarNormalButton:
        case SP_TitleBarCloseButton: {  // black, of a window inside another one
            const QIcon usual = QProxyStyle::standardIcon(picture, option, widget);
            if (!isDark(QApplication::palette())) return usual;
            QImage light = usual.pixmap(16).toImage();
            // Turns black lines white and leaves the transparency alone, so the background stays
            // clear.
            light.invertPixels();
            return QPixmap::fromImage(light);
        }
        default: return QProxyStyle::standardIcon(picture, option, widget);
    }
}

// Pictures vanish on the strong colour of a chosen row, so a chosen entry of a menu is pale. So is the menu
// that the next key opens, after Alt or Esc.
void Look::drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const {
    const auto* entry = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
    // An entry of the menu bar that is selected but not open, while the bar has the keyboard.
    const bool isNext = element == CE_MenuBarItem && widget && widget->hasFocus() &&
                        option->state & State_Selected && !(option->state & State_Sunken);
    if (!entry || !(entry->state & State_Enabled) || !(element == CE_MenuItem || isNext))
        return QProxyStyle::drawControl(element, option, painter, widget);
    // The option is const, so a copy carries the changes. Its inactive group brings in the pale
    // highlight and the plain text.
    QStyleOptionMenuItem pale = *entry;
    pale.palette.setCurrentColorGroup(QPalette::Inactive);
    if (isNext) pale.state |= State_Sunken;
    QProxyStyle::drawControl(element, &pale, painter, widget);
}

void Look::drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                         const QWidget* widget) const {
    const QPalette& palette = option->palette;
    const auto frame = [&](const QColor& colour, int width) {
        painter->save();
        painter->setPen(QPen(colour, width, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
        painter->setBrush(Qt::NoBrush);
        // A pen draws half its width on either side of the line. Moved inwards by that half, 1 for
        // a width of 2, the frame stays within the rectangle and isn't clipped.
        painter->drawRect(QRectF(option->rect).adjusted(width / 2., width / 2., -width / 2., -width / 2.));
        painter->restore();
    };
    // The cell that the next key goes to.
    if (element == PE_FrameFocusRect && qobject_cast<const QTableView*>(widget))
        return frame(palette.color(QPalette::Text), 2);
    // Comes before the frames below, which would otherwise be painted over.
    QProxyStyle::drawPrimitive(element, option, painter, widget);
    // An empty list, a page or a text has no row that could show where the keys go.
    if (element == PE_Frame && option->state & State_HasFocus && qobject_cast<const QFrame*>(widget))
        frame(palette.color(QPalette::Highlight), 1);
    const bool isBox = element == PE_IndicatorCheckBox || element == PE_IndicatorItemViewItemCheck;
    if (isBox && isDark(palette))
        frame(mixed(palette.color(QPalette::Text), 0.5F, palette.color(QPalette::Base)), 1);
}

bool Look::eventFilter(QObject* receiver, QEvent* event) {
    // Kept up to date ahead of the Show branch, so a window opened by this click or key already
    // finds the right answer.
    if (event->type() == QEvent::MouseButtonPress) hasMouse_ = true;
    if (event->type() == QEvent::KeyPress) hasMouse_ = false;
    if (event->type() == QEvent::Show && receiver->isWidgetType()) {
        auto* widget = static_cast<QWidget*>(receiver);
        const Qt::WindowType type = widget->windowType();
        // Else the first Tab shows where the keys go, and that's already the next place.
        if (widget->isWindow() && !hasMouse_) widget->setAttribute(Qt::WA_KeyboardFocusChange);
        // Popups, tool tips and other kinds of window keep the size that they were given.
        if (widget->isWindow() && (type == Qt::Window || type == Qt::Dialog))
            fitScreen(*widget, widget->screen()->availableSize());
        if (qobject_cast<QFileDialog*>(widget)) showDates(*widget);
        // Where nothing is chosen yet, keys would begin at an entry that nobody sees.
        const auto* box = type == Qt::Popup ? qobject_cast<QComboBox*>(widget->parentWidget()) : nullptr;
        // Moves only the mark within the open list; the box itself still has nothing chosen.
        if (box && box->currentIndex() < 0)
            box->view()->setCurrentIndex(box->model()->index(0, box->modelColumn()));
    }
    // Esc closes an open list, not the window behind it.
    if (event->type() == QEvent::ShortcutOverride && QApplication::activePopupWidget() &&
        static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape) {
        // An accepted override reaches the popup as an ordinary key press, and no shortcut fires
        // for it.
        event->accept();
        return true;
    }
    if (event->type() != QEvent::KeyPress) return false;
    const auto& key = *static_cast<QKeyEvent*>(event);
    // True ends the event here: the receiver doesn't see a key that was turned into a click or a
    // menu.
    return presses(receiver, key) || opensMenu(receiver, key);
}

}  // namespace start
