/*
 * Carries a record between its entries and one line edit per entry. show() writes a value into its
 * box, take() reads a box back and hands changed text to the record through enter(). shown_ keeps
 * what show() wrote last and typed_ the last text within the length limits; both share their index
 * with boxes_ and the record's entries, so makeBoxes() must run before the others. Keys, focus and
 * mouse arrive through eventFilter(). A key that moves on calls finish() first, which takes over
 * all boxes and holds the focus back after a refusal.
 */
#include "cards/CardEditor.h"

#include <QApplication>
#include <QInputMethod>
#include <QPointer>
#include <QTimer>
#include <algorithm>

#include "cards/CardDialogs.h"
#include "grid/CodePicker.h"
#include "platform/files/Files.h"

namespace cards {

using common::Field;

namespace {

const QColor locked(220, 220, 220), required(255, 255, 128), wrong(0xB3, 0x26, 0x1E);

void colour(QWidget& box, QPalette::ColorRole role, const QColor& colour) {
    QPalette palette = box.palette();
    palette.setColor(role, colour);
    box.setPalette(palette);
}

// The arrows move in a text until they come to its end.
bool isAtEnd(const QLineEdit& box, bool atStart) {
    // A text selected as a whole counts as both ends. arrive() selects all after a move by key, so
    // the next arrow can move on at once.
    return box.text().isEmpty() || box.selectedText() == box.text() ||
           box.cursorPosition() == (atStart ? 0 : box.text().size());
}

}  // namespace

void CardEditor::makeBoxes(QWidget* page) {
    shown_.assign(size_t(record_.count()), {});
    typed_ = shown_;
    // beside() falls back to plain neighbours when no field is editable, so its result is tested
    // again.
    const bool canBeFilled = beside(-1, 1) >= 0 && isEditable(beside(-1, 1));
    for (int i = 0; i < record_.count(); ++i) {
        const CardEntry& entry = record_[i];
        // A locked coded field gets a plain box. picker() is null for it, and it shows its text
        // without a code.
        auto* box = entry.field.isCoded() && isEditable(i)
                        ? new grid::CodePicker(texts_.codes(), entry.field.codeClass, page)
                        : new QLineEdit(page);
        box->setObjectName(entry.field.name);
        box->setAccessibleName(entry.field.caption);
        // A memo box takes no typing itself; press() opens the memo editor instead.
        box->setReadOnly(!isEditable(i) || entry.field.type == Field::Memo);
        if (!isEditable(i)) {
            colour(*box, QPalette::Base, locked);
            if (canBeFilled) box->setFocusPolicy(Qt::ClickFocus);
        } else if (entry.isRequired) {
            colour(*box, QPalette::Base, required);
        }
        box->installEventFilter(this);
        // textEdited comes from the user's input and not from setText(), so show() and the reset
        // in keepLength() don't lead back here.
        connect(box, &QLineEdit::textEdited, this, [this, i](const QString& text) { keepLength(i, text); });
        if (grid::CodePicker* codes = qobject_cast<grid::CodePicker*>(box))
            connect(codes, &grid::CodePicker::picked, this, [this, i] {
                if (finish() && beside(i, 1) >= 0) goTo(beside(i, 1));
            });
        boxes_.push_back(box);
    }
}

grid::CodePicker* CardEditor::picker(int entry) const {
    return qobject_cast<grid::CodePicker*>(boxes_[size_t(entry)]);
}

void CardEditor::show(int entry) {
    const CardEntry& at = record_[entry];
    QLineEdit* box = boxes_[size_t(entry)];
    // A refused text stays visible in place of the value. The box has one line, so "a\nb" is shown
    // as "a b".
    const QString text = QString(at.wrong ? *at.wrong : textOf(at)).replace('\n', ' ');
    if (grid::CodePicker* codes = at.wrong ? nullptr : picker(entry))
        codes->setCode(at.value.toString(), text);
    else if (box->text() != text)
        box->setText(text);
    // setText() leaves the cursor at the end; from 0 a long text is seen from its beginning.
    box->setCursorPosition(0);
    box->setToolTip(text);
    // Both restart from the shown text: take() then finds no change, and keepLength() has a text
    // to go back to.
    shown_[size_t(entry)] = typed_[size_t(entry)] = text;
    const bool isMarked = box->palette().color(QPalette::Text) == wrong;
    if (isMarked != at.wrong.has_value())
        colour(*box, QPalette::Text, at.wrong ? wrong : QApplication::palette().color(QPalette::Text));
}

void CardEditor::showAll() {
    for (int i = 0; i < record_.count(); ++i) show(i);
}

// --- from box to value ---

// Different codes can have the same description.
std::optional<Refusal> CardEditor::take(int entry) {
    const CardEntry& at = record_[entry];
    const grid::CodePicker* codes = picker(entry);
    const QString typed = codes ? codes->code() : boxes_[size_t(entry)]->text();
    // Plain boxes are compared with the shown text, not with the value: a memo "a\nb" shown as "a
    // b" would otherwise count as changed and lose its line break.
    const QString standing = codes && !at.wrong ? at.value.toString() : shown_[size_t(entry)];
    return !isEditable(entry) || typed == standing ? std::nullopt : enter(entry, typed);
}

std::optional<Refusal> CardEditor::enter(int entry, const QString& typed) {
    const QVariant before = record_[entry].value;
    const std::optional<Refusal> refusal = record_.enter(entry, typed);
    // Shown after success and refusal alike, so the box follows what the record made of the text.
    show(entry);
    if (!refusal && record_[entry].value != before) emit changed(entry, before);
    return refusal;
}

std::optional<Refusal> CardEditor::takeOver() {
    // Text still being composed in an input method isn't part of the box's text until it is
    // committed.
    QGuiApplication::inputMethod()->commit();
    std::optional<Refusal> first;
    // The loop goes on after a refusal: the other boxes are still taken, and the first refusal is
    // the one reported.
    for (int i = 0; i < record_.count(); ++i)
        if (const auto refusal = take(i); refusal && !first) first = refusal;
    return first;
}

bool CardEditor::finish() {
    const std::optional<Refusal> refusal = takeOver();
    if (refusal) tell(*refusal);
    return !refusal;
}

void CardEditor::tell(const Refusal& refusal) {
    // The message takes the focus from the box. The flag keeps a second message from opening
    // meanwhile, here and in leave().
    if (isTelling_) return;
    isTelling_ = true;
    desktop::MsgBox(boxes_.empty() ? nullptr : boxes_[0]->window(), refusal.text, refusal.title,
                    refusal.icon);
    isTelling_ = false;
    if (refusal.entry >= 0) goTo(refusal.entry);
}

void CardEditor::goTo(int entry) {
    // With this reason arrive() selects the whole text.
    boxes_[size_t(entry)]->setFocus(Qt::TabFocusReason);
}

// Steps over locked fields and gives -1 beyond either end. With five entries, of which 1 and 2 are
// locked, beside(0, 1) is 3 and beside(4, 1) is -1. Starting from -1 or count() finds the first or
// the last.
int CardEditor::beside(int entry, int by) const {
    const bool isAnyEditable =
        std::ranges::any_of(record_.entries(), [](const CardEntry& each) { return each.field.editable; });
    do entry += by;
    while (entry >= 0 && entry < record_.count() && isAnyEditable && !isEditable(entry));
    return entry < record_.count() ? std::max(entry, -1) : -1;
}

void CardEditor::arrive(int entry, Qt::FocusReason reason) {
    // Coming back from a popup or another window to the same box keeps its selection. current_
    // must still hold the previous box here, so it is set afterwards.
    const bool isBack = reason == Qt::PopupFocusReason || reason == Qt::ActiveWindowFocusReason;
    if (reason != Qt::MouseFocusReason && !(isBack && current_ == entry)) boxes_[size_t(entry)]->selectAll();
    current_ = entry;
    // Read again on each arrival, since the B0110 entry may have changed since the last one.
    if (grid::CodePicker* codes = picker(entry); codes && record_[entry].field.codeClass == "UM") {
        const int unit = record_.find("B0110");
        codes->setTop(unit < 0 ? QString() : record_[unit].value.toString());
    }
    emit focused(entry);
}

// Later, when the focus has arrived where it goes.
void CardEditor::leave(QLineEdit* left) {
    // The box can be deleted before the timer fires, which QPointer notices; with "this" as
    // context the call is dropped if the editor is gone.
    QTimer::singleShot(0, this, [this, box = QPointer(left)] {
        const auto place = std::ranges::find(boxes_, box.data());
        if (!box || place == boxes_.end() || box->hasFocus() || isTelling_ || !box->isVisible()) return;
        if (const auto refusal = take(int(place - boxes_.begin()))) tell(*refusal);
    });
}

// --- keys and mouse ---

bool CardEditor::eventFilter(QObject* object, QEvent* event) {
    const auto place = std::ranges::find(boxes_, object);
    if (place == boxes_.end()) return false;
    QLineEdit* box = *place;
    const int entry = int(place - boxes_.begin());
    switch (event->type()) {
        case QEvent::FocusIn: arrive(entry, static_cast<QFocusEvent*>(event)->reason()); return false;
        case QEvent::FocusOut: {
            const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
            // An opened list or menu, or a switch to another window, doesn't count as leaving.
            if (reason != Qt::PopupFocusReason && reason != Qt::ActiveWindowFocusReason) leave(box);
            return false;
        }
        case QEvent::ShortcutOverride:
            // Accepting the override makes Qt send the key to the box as a key press, where
            // press() handles it, instead of triggering a shortcut of the window.
            if (static_cast<QKeyEvent*>(event)->matches(QKeySequence::Save)) event->accept();
            return false;
        case QEvent::KeyPress: return press(entry, *static_cast<QKeyEvent*>(event));
        case QEvent::MouseButtonRelease:
            if (grid::CodePicker* codes = picker(entry);
                codes && !codes->isOpen() && static_cast<QMouseEvent*>(event)->button() == Qt::LeftButton)
                codes->open();
            return false;
        case QEvent::MouseButtonDblClick:
            if (record_[entry].field.type == Field::Memo) openMemo(entry, {});
            return false;
        case QEvent::ContextMenu: {
            const std::unique_ptr<QMenu> menu(box->createStandardContextMenu());
            // Receivers can add their actions now, before exec() waits for a choice. The menu is
            // deleted at the end of this case.
            emit menuOpened(menu.get());
            menu->exec(static_cast<QContextMenuEvent*>(event)->globalPos());
            return true;
        }
        default: return false;
    }
}

// True means the key is used up; false leaves it to the box.
bool CardEditor::press(int entry, QKeyEvent& event) {
    const QLineEdit* box = boxes_[size_t(entry)];
    grid::CodePicker* codes = picker(entry);
    const auto go = [&](int to) {
        if (finish() && to >= 0 && to < record_.count()) goTo(to);
        return true;
    };
    // Arrows on the number pad carry the keypad modifier, so it is allowed. Shift+Left isn't alone
    // and goes on selecting text.
    const bool isListOpen = codes && codes->isOpen(), isAlone = !(event.modifiers() & ~Qt::KeypadModifier);
    if (event.matches(QKeySequence::Save)) {
        if (finish()) emit saveWanted();
        return true;
    }
    switch (event.key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
            // Without MayEnter the boxes are still taken over, but the focus stays.
            if (!finish() || view_.MayEnter < 1) return true;
            if (beside(entry, 1) < 0)
                emit passedLast();
            else
                goTo(beside(entry, 1));
            return true;
        case Qt::Key_Tab:
        case Qt::Key_Backtab: {
            const int next = beside(entry, event.key() == Qt::Key_Tab ? 1 : -1);
            // After a successful finish() this is false, so Qt moves the focus out of the card
            // itself; a refusal gives true and stops it.
            return next < 0 ? !finish() : go(next);  // behind the last box comes what follows in the window
        }
        case Qt::Key_Up:
        case Qt::Key_Down:
            if (isListOpen || view_.MayUpDown < 1) return false;
            return go(beside(entry, event.key() == Qt::Key_Down ? 1 : -1));
        case Qt::Key_Home:
        case Qt::Key_End: {
            const bool home = event.key() == Qt::Key_Home;
            if (isListOpen || view_.MayUpDown < 1 || !isAlone || !isAtEnd(*box, home)) return false;
            return go(home ? beside(-1, 1) : beside(record_.count(), -1));
        }
        case Qt::Key_Left:
        case Qt::Key_Right: {
            const bool left = event.key() == Qt::Key_Left;
            // The same row in the neighbouring column: with 10 rows per column, Right leads from 3
            // to 13, while Left gives -7 and is left to the box. Locked boxes aren't skipped here.
            const int next = entry + (left ? -rowsPerColumn : rowsPerColumn);
            if (isListOpen || view_.ViewName.isEmpty() || view_.MayLeftRight < 1 || !isAlone ||
                next == entry || next < 0 || next >= record_.count() || !isAtEnd(*box, left))
                return false;
            return go(next);
        }
        case Qt::Key_Escape:
            if (!isListOpen) return false;
            // Puts the record's value back into the box and drops what was typed.
            show(entry);
            codes->selectAll();
            return true;
        case Qt::Key_F2:
            if (codes) codes->open();
            if (record_[entry].field.type == Field::Memo) openMemo(entry, {});
            return true;
        default: break;
    }
    const QString sign = event.text();
    const bool isSign = !sign.isEmpty() && sign[0].isPrint() && !(event.modifiers() & Qt::ControlModifier);
    // The typed sign isn't lost: it is appended to the text that the memo editor opens with.
    if (isSign && record_[entry].field.type == Field::Memo) return openMemo(entry, sign), true;
    return isSign && isDropped(entry, sign);
}

// True makes press() swallow the sign. LimitChar lists signs to keep out and counts only when the
// view has a name.
bool CardEditor::isDropped(int entry, const QString& sign) const {
    const Field& field = record_[entry].field;
    return isEditable(entry) && !field.isCoded() &&
           (!ValidForType(sign, field) || (!view_.ViewName.isEmpty() && view_.LimitChar.contains(sign)));
}

// What doesn't fit isn't taken: the text stays as it was before.
void CardEditor::keepLength(int entry, const QString& text) {
    const Field& field = record_[entry].field;
    QString& before = typed_[size_t(entry)];
    QString reason, title;
    // Only a growing text is checked, so one that is already too long can still be shortened. With
    // LimitLength 5, "abcdef" is refused and the box returns to "abcde"; a limit of 1 or less is
    // ignored.
    if (field.type == Field::Text && !field.isCoded() && text.size() > before.size()) {
        if (field.length > 0 && files::oldLength(text) > field.length)
            reason = QString("长度超长，最长为%1字符").arg(field.length), title = "长度检测";
        else if (!view_.ViewName.isEmpty() && view_.LimitLength > 1 && text.size() > view_.LimitLength)
            reason = "字符长度不能超过视图设置的限制长度！", title = "提示信息";
    }
    if (reason.isEmpty()) return void(before = text);
    boxes_[size_t(entry)]->setText(before);
    tell({reason, title, title == "提示信息" ? desktop::Icon::Information : desktop::Icon::Critical});
}

void CardEditor::openMemo(int entry, const QString& added) {
    if (!isEditable(entry)) return;
    const std::optional<QString> text =
        editMemo(boxes_[size_t(entry)]->window(), record_[entry].value.toString() + added);
    if (!text) return;
    // Goes to enter() directly, since take() would read the box, which still shows the old text.
    if (const auto refusal = enter(entry, *text)) tell(*refusal);
}

}  // namespace cards
