/*
 * Shows the suite's message boxes, or hands them to a listening Messages object that notes them
 * and answers in the user's place. MsgBox decides between the two; for a real box it sets captions
 * and default button, adds the list of names and fits the whole to the screen before running it.
 * mayGiveUp and attempt are built on MsgBox and so can be tested the same way. The current
 * listener and the function for plainer words are shared by the whole process, with no lock around
 * them.
 */
#include "desktop/Messages.h"

#include <QAbstractButton>
#include <QApplication>
#include <QDialogButtonBox>
#include <QGridLayout>
#include <QLabel>
#include <QListView>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScreen>
#include <QStringListModel>
#include <algorithm>

#include "files/Log.h"

namespace desktop {

namespace {

// The innermost living Messages object; null means that the user is asked.
Messages* listening = nullptr;
std::function<QString(const std::exception&)> plainer;

QMessageBox::StandardButtons standard(Buttons buttons) {
    switch (buttons) {
        case Buttons::Ok: return QMessageBox::Ok;
        case Buttons::OkCancel: return QMessageBox::Ok | QMessageBox::Cancel;
        case Buttons::YesNo: return QMessageBox::Yes | QMessageBox::No;
        case Buttons::YesNoCancel: return QMessageBox::Yes | QMessageBox::No | QMessageBox::Cancel;
        case Buttons::Yes: return QMessageBox::Yes;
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

// The given title wins, then that of the window holding the parent, then a fixed caption when
// there is no parent or its window has no title.
QString titleOver(const QWidget* parent, const QString& title) {
    if (!title.isEmpty()) return title;
    const QString window = parent ? parent->window()->windowTitle() : QString();
    return window.isEmpty() ? "提示信息" : window;
}

// Qt's own captions depend on translation files that a machine may lack.
void nameButtons(QMessageBox& box) {
    const std::pair<QMessageBox::StandardButton, const char*> captions[] = {{QMessageBox::Ok, "确定"},
                                                                            {QMessageBox::Cancel, "取消"},
                                                                            {QMessageBox::Yes, "是(&Y)"},
                                                                            {QMessageBox::No, "否(&N)"}};
    // The box answers null for a button that it doesn't hold, so the table can name all four for
    // every box.
    for (const auto& [button, caption] : captions)
        if (QAbstractButton* shown = box.button(button)) shown->setText(caption);
}

// Between the text and the buttons: as many rows as there are names, but never more than a few.
// In letters; a Chinese character is as wide as two. Measuring all names of a large office takes seconds.
qsizetype lettersOf(const QString& name) {
    // Characters from 0x2E80 on count twice: "张三a" has 3 characters and gives 5.
    return name.size() + std::ranges::count_if(name, [](QChar each) { return each.unicode() >= 0x2E80; });
}

// Needs at least one name, as the widest is read without a check; MsgBox calls it only then.
void addNames(QMessageBox& box, const Message& message) {
    auto* names = new QListView;
    names->setObjectName("names");
    // The list is the model's parent and deletes it.
    names->setModel(new QStringListModel(message.names, names));
    names->setEditTriggers(QListView::NoEditTriggers);
    names->setResizeMode(QListView::Adjust);
    names->setSelectionMode(QAbstractItemView::NoSelection);
    constexpr int mostRows = 5, mostWidth = 640;
    // Counting letters picks one candidate, and only that one is measured in pixels.
    const QString widest = *std::ranges::max_element(message.names, {}, lettersOf);
    const QSize cell(names->fontMetrics().horizontalAdvance(widest) + 20, names->sizeHintForRow(0) + 2);
    // A cell 150 wide gives 640 / 150 = 4 columns, and 12 names then take (12 + 3) / 4 = 3 rows. A
    // cell wider than 640 gives 0, which is raised to 1 and keeps the next division possible.
    const int columns = std::clamp(mostWidth / cell.width(), 1, 4);
    int rows = (int(message.names.size()) + columns - 1) / columns;
    if (cell.width() <= mostWidth) {
        names->setFlow(QListView::LeftToRight);
        names->setWrapping(true);
        names->setGridSize(cell);
    } else {  // each takes as many lines as it needs
        names->setWordWrap(true);
        names->setVerticalScrollMode(QListView::ScrollPerPixel);
        // An estimate from the widest name: at 700 pixels each name is given 700 / 640 + 1 = 2
        // lines.
        rows *= cell.width() / mostWidth + 1;
    }
    // What goes beyond five rows is reached by scrolling.
    rows = std::min(mostRows, rows);
    names->setMinimumWidth(std::clamp(columns * cell.width(), 300, mostWidth) + 28);
    names->setFixedHeight(rows * cell.height() + 6);
    auto* lines = qobject_cast<QGridLayout*>(box.layout());
    // Read before anything is added, since new rows would change the count.
    const int below = lines->rowCount(), last = lines->columnCount() - 1;
    QLayoutItem* buttons = lines->itemAt(lines->indexOf(box.findChild<QDialogButtonBox*>()));
    // Only takes the buttons out of the layout without deleting them; they come back below the
    // list, across all columns.
    lines->removeItem(buttons);
    lines->addWidget(new QLabel(QString("共 %1 %2").arg(message.names.size()).arg(message.counter)), below,
                     last);
    lines->addWidget(names, below + 1, last);
    lines->addItem(buttons, below + 2, 0, 1, -1);
}

// The title is read whole, and a long text scrolls instead of pushing the buttons off the screen.
void fitScreen(QMessageBox& box) {
    auto* lines = qobject_cast<QGridLayout*>(box.layout());
    // QMessageBox itself gives its label this name, and its layout is a grid; both are Qt's inner
    // build, so look here first if a new Qt version breaks the boxes.
    auto* text = box.findChild<QLabel*>("qt_msgbox_label");
    const QSize screen = box.screen()->availableSize();
    constexpr int frame = 120;  // icon and buttons of the title bar
    // Widens the column of the text until the title fits, but to no more than half the screen.
    lines->setColumnMinimumWidth(
        lines->columnCount() - 1,
        std::min(box.fontMetrics().horizontalAdvance(box.windowTitle()) + frame, screen.width() / 2));
    // On a screen of 1920 by 1080 the text gets at most 960 in width and 540 in height.
    const int width = std::min(text->sizeHint().width(), screen.width() / 2), most = screen.height() / 2;
    // Whoever asks for its size before it is shown would take a long text for one line.
    if (std::max(text->sizeHint().height(), text->heightForWidth(width)) <= most)
        return text->setWordWrap(true);
    auto* pane = new QPlainTextEdit(text->text());
    pane->setObjectName("text");
    pane->setReadOnly(true);
    pane->setFrameShape(QFrame::NoFrame);
    pane->setMinimumSize(std::max(width, 480), most);
    // The layout lets go of the label, but the box still owns it; unless hidden it would go on
    // showing.
    lines->replaceWidget(text, pane);
    text->hide();
}

}  // namespace

Answer MsgBox(QWidget* parent, const QString& text, const QString& title, Icon icon, Buttons buttons) {
    return MsgBox(parent, {.text = text, .title = title, .icon = icon, .buttons = buttons});
}

Answer MsgBox(QWidget* parent, const Message& message) {
    if (listening) {
        listening->shown_.push_back(message);
        // Noted as the user would have read it, with the window's title or the fixed caption
        // filled in.
        listening->shown_.back().title = titleOver(parent, message.title);
        const bool asks = message.buttons == Buttons::YesNo || message.buttons == Buttons::YesNoCancel;
        Answer answer = asks ? Answer::Yes : Answer::Ok;
        // Prepared answers are used up from the front; when none is left, the default above holds.
        // Nothing checks that an answer fits the buttons of the box.
        if (!listening->answers_.empty()) {
            answer = listening->answers_.front();
            listening->answers_.erase(listening->answers_.begin());
        }
        QCoreApplication::processEvents();  // what waits runs behind a box, too
        return answer;
    }
    QMessageBox box(parent);
    box.setIcon(picture(message.icon));
    box.setWindowTitle(titleOver(parent, message.title));
    box.setTextFormat(Qt::PlainText);  // texts of the database may hold signs of a markup
    box.setText(message.text);
    box.setStandardButtons(standard(message.buttons));
    nameButtons(box);
    // Where both Yes and No or Ok and Cancel are offered, a hasty Enter then keeps what would be
    // lost.
    if (message.loses)
        box.setDefaultButton(message.buttons == Buttons::OkCancel ? QMessageBox::Cancel : QMessageBox::No);
    const QAbstractButton* other =
        message.other.isEmpty() ? nullptr : box.addButton(message.other, QMessageBox::ActionRole);
    if (!message.names.isEmpty()) addNames(box, message);
    fitScreen(box);
    // Qt stacks these pointers: the arrow lies over an hourglass, and the restore after the box
    // brings the hourglass back.
    QApplication::setOverrideCursor(Qt::ArrowCursor);  // also in the middle of long work
    const int pressed = box.exec();
    QApplication::restoreOverrideCursor();
    // Must come before the switch: for a button of one's own, exec returns no standard button's
    // value.
    if (other && box.clickedButton() == other) return Answer::Other;
    switch (pressed) {
        case QMessageBox::Yes: return Answer::Yes;
        case QMessageBox::No: return Answer::No;
        case QMessageBox::Ok: return Answer::Ok;
        // Cancel has no case of its own and arrives here, as does a box closed without a known
        // button. With YesNo that counts as No, so nothing is agreed to by closing.
        default:
            return message.buttons == Buttons::Ok      ? Answer::Ok
                   : message.buttons == Buttons::YesNo ? Answer::No
                                                       : Answer::Cancel;
    }
}

// Replaces the earlier function; an empty one brings back the failures' own words.
void setWords(std::function<QString(const std::exception&)> words) {
    plainer = std::move(words);
}

// The original words go to the log only when they differ from those returned, so they aren't lost
// behind plainer ones.
QString wordsOf(const std::exception& failure) {
    const QString told = QString::fromUtf8(failure.what()), text = plainer ? plainer(failure) : told;
    if (text != told) files::log(told);
    return text;
}

bool mayGiveUp(QWidget* parent, const QString& what) {
    return MsgBox(parent, {.text = what + "还没有保存。放弃它吗？",
                           .icon = Icon::Question,
                           .buttons = Buttons::YesNo,
                           .loses = true}) == Answer::Yes;
}

// Catches what derives from std::exception; anything else passes on to the caller. The log is
// written before the box opens, so the entry is there while the user still reads.
bool attempt(QWidget* parent, const QString& title, const std::function<void()>& step, Icon icon) {
    try {
        step();
        return true;
    } catch (const std::exception& error) {
        const QString text = wordsOf(error);
        files::log(titleOver(parent, title) + ": " + text);
        MsgBox(parent, text, title, icon);
        return false;
    }
}

// Remembers the listener before it and puts it back at the end. Nested objects must therefore end
// in the reverse order of their creation, as local variables do.
Messages::Messages() : before_(std::exchange(listening, this)) {}
Messages::~Messages() {
    listening = before_;
}

QStringList Messages::texts() const {
    QStringList out;
    for (const Message& message : shown_) out << message.text;
    return out;
}

// Each object lays one pointer on Qt's stack and takes one off, so nested ones keep the hourglass
// until the outermost ends.
BusyPointer::BusyPointer() {
    QApplication::setOverrideCursor(Qt::WaitCursor);
}
BusyPointer::~BusyPointer() {
    QApplication::restoreOverrideCursor();
}

}  // namespace desktop
