/*
 * Lets the user enter a code either by its code or from a list, and keeps what is shown apart from
 * what is meant. Mouse, arrow and keys open the list above the base picker; whatever ends the
 * choice goes through take(), which puts the description over the code. pickCode() wraps such a
 * box in a modal dialog. valueBox() and valueOf() belong together: the first decides between a
 * code box and a plain line, the second reads either kind back.
 */
#include "queries/CodeBox.h"

#include <QAction>
#include <QDialog>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QPainter>
#include <QPushButton>
#include <QStyleOption>
#include <QTimer>

namespace queries {

// The arrow that the desktop draws on lists.
static QIcon arrow(const QWidget& box) {
    // The size is in device pixels: at a ratio of 2 the picture has 32 x 32 of them, while
    // painting still counts in 16 x 16, so the arrow keeps a margin of 4 on each side.
    QPixmap picture(QSize(16, 16) * box.devicePixelRatio());
    picture.setDevicePixelRatio(box.devicePixelRatio());
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    QStyleOption option;
    option.initFrom(&box);
    option.state |= QStyle::State_Enabled;
    option.rect = {4, 4, 8, 8};
    box.style()->drawPrimitive(QStyle::PE_IndicatorArrowDown, &option, &painter);
    return picture;
}

CodeBox::CodeBox(const common::CodeBook& codes, const QString& codeClass, QWidget* parent)
    : CodePicker(codes, codeClass, parent), codes_(codes), class_(codeClass) {
    connect(this, &CodePicker::picked, this, &CodeBox::take);
    const QAction* drop = addAction(arrow(*this), TrailingPosition);
    connect(drop, &QAction::triggered, this, [this] { isOpen() ? take() : open(); });
}

void CodeBox::take() {
    // A code without a description is shown as itself, so the box doesn't go blank.
    const QString chosen = code(), name = codes_.description(class_, chosen);
    setCode(chosen, name.isEmpty() ? chosen : name);
}

void CodeBox::keyPressEvent(QKeyEvent* event) {
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    // Enter and Escape end here while the list is open. Passed on, they would reach the dialog,
    // where Enter presses the default button and Escape closes the window.
    if (isOpen() && isEnter) return take();
    if (isOpen() && event->key() == Qt::Key_Escape) return list()->hide();
    CodePicker::keyPressEvent(event);
}

void CodeBox::mouseReleaseEvent(QMouseEvent* event) {
    CodePicker::mouseReleaseEvent(event);
    if (event->button() == Qt::LeftButton && !isOpen()) open();
}

void CodeBox::focusOutEvent(QFocusEvent* event) {
    // A popup or another window takes the focus just for a while, so what was typed stays as it is
    // until the user really leaves the box.
    if (event->reason() != Qt::PopupFocusReason && event->reason() != Qt::ActiveWindowFocusReason) take();
    CodePicker::focusOutEvent(event);
}

std::optional<QString> pickCode(const common::CodeBook& codes, const QString& codeClass, QWidget* parent) {
    QDialog window(parent);
    window.setObjectName("frmJDCXVal");
    window.setWindowTitle("选择结果值");
    window.setMinimumWidth(460);
    auto* box = new CodeBox(codes, codeClass);
    box->setObjectName("txtValue");
    box->setForQueries();
    auto *ok = new QPushButton("确定"), *cancel = new QPushButton("取消");
    auto* line = new QHBoxLayout(&window);  // beside the box: the list opens below
    // The layout belongs to the window, so the window becomes the owner of the three widgets and
    // deletes them on return.
    for (QWidget* each : std::initializer_list<QWidget*>{box, ok, cancel}) line->addWidget(each);
    line->setStretch(0, 1);
    ok->setDefault(true);
    // Button and list share this check: an unknown code opens the list instead of closing the
    // window, so an accepted window has a known code.
    const auto choose = [&] { codes.knows(codeClass, box->code()) ? window.accept() : box->open(); };
    QObject::connect(ok, &QPushButton::clicked, &window, choose);
    QObject::connect(box, &grid::CodePicker::picked, &window, choose);
    QObject::connect(cancel, &QPushButton::clicked, &window, &QDialog::reject);
    // Runs when exec() has started its event loop; before that there is no visible window for the
    // list to open under.
    QTimer::singleShot(0, box, &grid::CodePicker::open);
    if (window.exec() != QDialog::Accepted) return std::nullopt;
    return box->code();
}

QLineEdit* valueBox(const common::CodeBook& codes, const common::Field& field, bool isList) {
    if (field.isCoded() && !isList) {
        auto* codeBox = new CodeBox(codes, field.codeClass);
        codeBox->setForQueries();
        return codeBox;
    }
    auto* box = new QLineEdit;
    const QString one = field.type == common::Field::Month ? "2006-07" : field.isDate() ? "2006-07-01" : "";
    box->setPlaceholderText(isList ? "几个值用逗号隔开" : one);
    return box;
}

QString valueOf(const QLineEdit& box) {
    // The type of the box decides, not the field: for a list of codes valueBox() gave a plain
    // line, whose text comes back as typed.
    const auto* codes = dynamic_cast<const CodeBox*>(&box);
    return codes ? codes->code() : box.text();
}

}  // namespace queries
