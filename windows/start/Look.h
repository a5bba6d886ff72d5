#pragma once

#include <QProxyStyle>
#include <QTreeWidgetItem>

namespace start {

// The one look of all programs, on top of the desktop's own style, and windows that are never larger than
// their screen.
class Look : public QProxyStyle {
    Q_OBJECT
  public:
    using QProxyStyle::polish;
    void polish(QApplication* application) override;
    void polish(QPalette& palette) override;
    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* answer) const override;
    // A picture in a chosen row keeps its colours, on white: else it couldn't be seen.
    QPixmap generatedIconPixmap(QIcon::Mode mode, const QPixmap& picture,
                                const QStyleOption* option) const override;
    QIcon standardIcon(StandardPixmap picture, const QStyleOption* option,
                       const QWidget* widget) const override;
    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override;
    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override;

  protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;

  private:
    bool hasMouse_ = false;  // who works here, by the last click or key
};

void alignNumbers(QTreeWidgetItem& row);  // to the right, so that amounts can be compared
bool isDark(const QPalette& palette);
QColor warningRed(const QPalette& palette);  // for texts on its Base, light or dark

// What doesn't fit scrolls above the dialog's last row, which holds its buttons.
void fitScreen(QWidget& window, const QSize& screen);

}  // namespace start
