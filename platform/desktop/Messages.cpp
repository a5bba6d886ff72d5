#include "platform/desktop/Messages.h"

#include <QAbstractButton>
#include <QApplication>
#include <QMessageBox>
#include <QPushButton>

#include "platform/files/Log.h"

namespace desktop {

namespace {

Messages* listening = nullptr;

QMessageBox::StandardButtons standard(Buttons buttons) {
    switch (buttons) {
        case Buttons::Ok: return QMessageBox::Ok;
        case Buttons::OkCancel: return QMessageBox::Ok | QMessageBox::Cancel;
        case Buttons::YesNo: return QMessageBox::Yes | QMessageBox::No;
        case Buttons::YesNoCancel: return QMessageBox::Yes | QMessageBox::No | QMessageBox::Cancel;
    }
    return QMessageBox::Ok;
}

QMessageBox::Icon picture(Icon icon) {
    switch (icon) {
        case Icon::None: return QMessageBox::NoIcon;
        case Icon::Information: return QMessageBox::Information;
        case Icon::Question: return QMessageBox::Question;
        case Icon::Warning: return QMessageBox::Warning;
        case Icon::Critical: return QMessageBox::Critical;
    }
    return QMessageBox::NoIcon;
}

// Qt's own captions depend on translation files that a machine may lack.
void nameButtons(QMessageBox& box) {
    const std::pair<QMessageBox::StandardButton, const char*> captions[] = {{QMessageBox::Ok, "确定"},
                                                                            {QMessageBox::Cancel, "取消"},
                                                                            {QMessageBox::Yes, "是(&Y)"},
                                                                            {QMessageBox::No, "否(&N)"}};
    for (const auto& [button, caption] : captions)
        if (QAbstractButton* shown = box.button(button)) shown->setText(caption);
}

}  // namespace

Answer MsgBox(QWidget* parent, const QString& text, const QString& title, Icon icon, Buttons buttons) {
    if (listening) {
        listening->shown_.push_back({text, title, icon, buttons});
        if (listening->answers_.empty()) {
            const bool asks = buttons == Buttons::YesNo || buttons == Buttons::YesNoCancel;
            return asks ? Answer::Yes : Answer::Ok;
        }
        const Answer answer = listening->answers_.front();
        listening->answers_.erase(listening->answers_.begin());
        return answer;
    }
    QMessageBox box(parent);
    box.setIcon(picture(icon));
    box.setWindowTitle(title);
    box.setTextFormat(Qt::PlainText);  // texts of the database may hold signs of a markup
    box.setText(text);
    box.setStandardButtons(standard(buttons));
    nameButtons(box);
    QApplication::setOverrideCursor(Qt::ArrowCursor);  // also in the middle of long work
    const int pressed = box.exec();
    QApplication::restoreOverrideCursor();
    switch (pressed) {
        case QMessageBox::Yes: return Answer::Yes;
        case QMessageBox::No: return Answer::No;
        case QMessageBox::Ok: return Answer::Ok;
        default:
            return buttons == Buttons::Ok      ? Answer::Ok
                   : buttons == Buttons::YesNo ? Answer::No
                                               : Answer::Cancel;
    }
}

bool attempt(QWidget* parent, const QString& title, const std::function<void()>& step, Icon icon) {
    try {
        step();
        return true;
    } catch (const std::exception& error) {
        const QString text = QString::fromUtf8(error.what());
        files::log(title + ": " + text);
        MsgBox(parent, text, title, icon);
        return false;
    }
}

Messages::Messages() : before_(std::exchange(listening, this)) {}
Messages::~Messages() {
    listening = before_;
}

QStringList Messages::texts() const {
    QStringList out;
    for (const Shown& message : shown_) out << message.text;
    return out;
}

BusyPointer::BusyPointer() {
    QApplication::setOverrideCursor(Qt::WaitCursor);
}
BusyPointer::~BusyPointer() {
    QApplication::restoreOverrideCursor();
}

}  // namespace desktop
