#include "start/Look.h"

#include <QApplication>
#include <QBoxLayout>
#include <QDialog>
#include <QEvent>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>

namespace start {

namespace {

constexpr QSize frame(16, 44);  // title bar and borders, which a window doesn't know before it is shown

bool fits(const QSize& size, const QSize& room) {
    return size.boundedTo(room) == size;
}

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
    auto* rows = new QVBoxLayout(&window);
    rows->setContentsMargins({});
    rows->addWidget(pane);
    if (auto* lines = qobject_cast<QVBoxLayout*>(layout); lines && lines->count() > 1) {
        auto* last = new QVBoxLayout;
        last->setContentsMargins(layout->contentsMargins());
        rows->addLayout(last);
        moveLast(*lines, *last);
    }
    pane->setWidget(content);
    pane->setMinimumWidth(content->minimumSizeHint().width() + pane->verticalScrollBar()->sizeHint().width());
}

}  // namespace

void alignNumbers(QTreeWidgetItem& row) {
    for (int column = 0; column < row.columnCount(); ++column) {
        bool isNumber = false;
        row.text(column).toDouble(&isNumber);
        if (isNumber) row.setTextAlignment(column, Qt::AlignRight | Qt::AlignVCenter);
    }
}

QColor warningRed(const QPalette& palette) {
    const bool isDark = palette.color(QPalette::Base).lightness() < palette.color(QPalette::Text).lightness();
    return isDark ? QColor(0xFF8A80) : QColor(0xC62828);
}

void fitScreen(QWidget& window, const QSize& screen) {
    const QSize room = screen - frame;
    if (fits(window.size(), room) && fits(window.minimumSizeHint(), room)) return;
    window.setMinimumSize(window.minimumSize().boundedTo(room));
    if (window.layout() && qobject_cast<QDialog*>(&window) &&
        !fits(window.layout()->totalMinimumSize(), room))
        makeScroll(window);
    window.resize(window.size().boundedTo(room));
}

void Look::polish(QApplication* application) {
    QProxyStyle::polish(application);
    application->installEventFilter(this);
}

void Look::polish(QPalette& palette) {
    QProxyStyle::polish(palette);
    QColor hint = palette.color(QPalette::Text);
    hint.setAlphaF(0.5F);
    palette.setColor(QPalette::PlaceholderText, hint);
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
    return mode == QIcon::Selected ? picture : QProxyStyle::generatedIconPixmap(mode, picture, option);
}

bool Look::eventFilter(QObject* receiver, QEvent* event) {
    if (event->type() == QEvent::Show && receiver->isWidgetType()) {
        auto* widget = static_cast<QWidget*>(receiver);
        const Qt::WindowType type = widget->windowType();
        if (widget->isWindow() && (type == Qt::Window || type == Qt::Dialog))
            fitScreen(*widget, widget->screen()->availableSize());
    }
    return false;
}

}  // namespace start
