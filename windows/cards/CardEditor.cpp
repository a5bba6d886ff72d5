/*
 * Turns what is typed in the boxes of a card into values of its record, and shows the record's
 * values in the boxes. boxes_, states_ and the record's entries share one index, so makeBoxes must
 * run after the record gets other entries and before they are shown; textOf must be set by then
 * too. Keys, mouse and focus come in through eventFilter. Leaving a box or finishing leads to
 * take, which hands a changed text to enter; the record accepts or refuses it and show updates the
 * box. A new value is announced by changed, and later by settled.
 */
#include "cards/CardEditor.h"

#include <QApplication>
#include <QInputMethod>
#include <QMetaMethod>
#include <QPointer>
#include <QToolTip>
#include <algorithm>

#include "cards/CardDialogs.h"
#include "files/Files.h"
#include "grid/CodePicker.h"
#include "grid/CopiedCells.h"
#include "grid/RowpadModel.h"
#include "start/AfterClick.h"
#include "start/Look.h"

namespace cards {

using common::Field;

namespace {

const QColor required(255, 255, 128), wrong(0xB3, 0x26, 0x1E);

void colour(QWidget& box, QPalette::ColorRole role, const QColor& colour) {
    QPalette palette = box.palette();
    palette.setColor(role, colour);
    box.setPalette(palette);
}

// The arrows move in a text until they come to its end.
bool isAtEnd(const QLineEdit& box, bool atStart) {
    return box.text().isEmpty() || box.selectedText() == box.text() ||
           box.cursorPosition() == (atStart ? 0 : box.text().size());
}

}  // namespace

// Only the spare boxes are deleted here; those on the card belong to their page. A spare one may
// have gone with its page already, which its QPointer tells.
CardEditor::~CardEditor() {
    for (const auto& [box, state] : spare_)
        if (box) box->deleteLater();
}

// Boxes are used again where name and editability match, first from where the last match ended,
// then from anywhere in the pool of spare and present boxes. Only what is left over is built anew.
void CardEditor::makeBoxes(QWidget* page) {
    const QLineEdit* current = current_ < 0 ? nullptr : boxes_[size_t(current_)];
    auto former = std::exchange(spare_, {});
    for (size_t i = 0; i < boxes_.size(); ++i) former.emplace_back(boxes_[i], std::move(states_[i]));
    boxes_.clear();
    states_.clear();
    auto next = former.begin();  // mostly they follow each other as before
    for (int i = 0; i < record_.count(); ++i) {
        const QString name = record_[i].box();
        // Editability has to match as well, since addBox decides by it whether the box is a code
        // picker and whether it is read-only.
        const auto isSame = [&](const auto& each) {
            return each.first && each.second.name == name && each.second.isEditable == isEditable(i);
        };
        const auto same = next != former.end() && isSame(*next) ? next : std::ranges::find_if(former, isSame);
        if (same == former.end()) {
            addBox(i, page);
            continue;
        }
        boxes_.push_back(same->first);
        boxes_.back()->setObjectName(name);
        states_.push_back(std::move(same->second));
        // A null pointer marks the box as taken. Two entries with the same name thus never share
        // one, and the loop at the end passes over it.
        same->first = nullptr;
        next = same + 1;
    }
    // With no editable field, beside still answers the first box, so its editability is asked for
    // too. On an empty record it answers -1 and the second test isn't reached.
    const bool canBeFilled = beside(-1, 1) >= 0 && isEditable(beside(-1, 1));
    // Grey tells which fields are locked while others aren't; else values stand plain.
    const QColor locked = start::isDark(QApplication::palette()) ? QColor(75, 75, 75) : QColor(220, 220, 220);
    const auto back = [&](int i) {
        if (isEditable(i))
            return record_[i].isRequired ? required : QApplication::palette().color(QPalette::Base);
        return canBeFilled ? locked : QColor(Qt::transparent);
    };
    for (int i = 0; i < record_.count(); ++i) {
        QLineEdit& box = *boxes_[size_t(i)];
        // A locked box among editable ones takes the focus by click only. When all are locked, the
        // keyboard can reach them as well.
        box.setFocusPolicy(isEditable(i) || !canBeFilled ? Qt::StrongFocus : Qt::ClickFocus);
        if (box.palette().color(QPalette::Base) != back(i)) colour(box, QPalette::Base, back(i));
    }
    // The index is looked up again because the same box may now stand at another place; -1 if its
    // field has left the card. This comes before the hiding, which can move the focus and so let
    // arrive set current_.
    current_ = find(current);
    for (auto& [box, state] : former) {
        if (!box) continue;
        box->setObjectName({});  // another one may have it by now
        box->hide();
        spare_.emplace_back(box, std::move(state));  // the next person may need it again
    }
}

// Only an editable coded field gets a picker; a locked one is a plain box. A memo box is read-only
// even when its field is editable, since its text is edited in a dialog.
void CardEditor::addBox(int entry, QWidget* page) {
    const common::Field& field = record_[entry].field;
    grid::CodePicker* codes = field.isCoded() && isEditable(entry)
                                  ? new grid::CodePicker(texts_.codes(), field.codeClass, page)
                                  : nullptr;
    QLineEdit* box = codes ? codes : new QLineEdit(page);
    box->setObjectName(record_[entry].box());
    box->setAccessibleName(field.caption);
    box->setReadOnly(!isEditable(entry) || field.type == Field::Memo);
    box->installEventFilter(this);
    // The handlers hold the box and look its index up when they run, because a later makeBoxes can
    // give it another one. textEdited comes from the user's edits only, so setText in show or
    // keepLength doesn't lead back here.
    connect(box, &QLineEdit::textEdited, this,
            [this, box](const QString& text) { keepLength(find(box), text); });
    if (codes) {
        codes->setCentred(centresCodes);
        // A picked code is taken over at once and the focus goes on to the next box. If something
        // is refused, finish has already sent the focus to the box concerned.
        connect(codes, &grid::CodePicker::picked, this, [this, box] {
            if (finish() && beside(find(box), 1) >= 0) goTo(beside(find(box), 1));
            settle();
        });
    }
    boxes_.push_back(box);
    states_.push_back({record_[entry].box(), isEditable(entry)});
}

int CardEditor::find(const QLineEdit* box) const {
    const auto place = std::ranges::find(boxes_, box);
    return !box || place == boxes_.end() ? -1 : int(place - boxes_.begin());
}

grid::CodePicker* CardEditor::picker(int entry) const {
    return qobject_cast<grid::CodePicker*>(boxes_[size_t(entry)]);
}

// Sets the box, and with it the baseline for later comparisons: take, isBeingTyped and keepLength
// measure against the texts stored here. A refused text is shown as it was typed. Line breaks
// become blanks, as the box has one line.
void CardEditor::show(int entry) {
    const CardEntry& at = record_[entry];
    QLineEdit* box = boxes_[size_t(entry)];
    const QString text = QString(at.wrong ? *at.wrong : textOf(at)).replace('\n', ' ');
    const bool isNew = box->text() != text, isCurrent = box == box->window()->focusWidget();
    if (grid::CodePicker* codes = at.wrong ? nullptr : picker(entry))
        codes->setCode(at.value.toString(), text);
    else if (isNew)
        box->setText(text);
    // Done even when the text is unchanged, because take reads the flag to see whether a refused
    // text has been edited again.
    box->setModified(false);
    // What is typed next takes the place of a chosen text: 1300 must not become 13001213.
    if (isCurrent && isNew) box->selectAll();
    // Most fields have the same text for the next person; there is nothing to tell then.
    if (!isCurrent && box->cursorPosition() != 0) box->setCursorPosition(0);
    if (box->toolTip() != text) box->setToolTip(text);
    states_[size_t(entry)].shown = states_[size_t(entry)].typed = text;
    // A change of this property reaches CardPages as an event, which then decides whether the box
    // is painted.
    box->setProperty("isTyped", at.isTyped());
    const QColor ink = at.wrong ? wrong : grid::textOn(box->palette().color(QPalette::Base));
    if (box->palette().color(QPalette::Text) != ink) colour(*box, QPalette::Text, ink);
}

void CardEditor::showAll() {
    for (int i = 0; i < record_.count(); ++i) show(i);
}

void CardEditor::refresh() {
    for (int i = 0; i < record_.count(); ++i)
        if (!isBeingTyped(i)) show(i);
}

// --- from box to value ---

// Different codes can have the same description.
std::optional<Refusal> CardEditor::take(int entry) {
    // For a picker the codes are compared, since the texts could be equal for different codes; a
    // plain box or a refused entry is compared with the text shown last. No refusal comes back
    // when nothing new was typed, even if a refused text still stands in the box.
    const CardEntry& at = record_[entry];
    const grid::CodePicker* codes = picker(entry);
    const QString typed = codes ? codes->code() : boxes_[size_t(entry)]->text();
    const QString standing = codes && !at.wrong ? at.value.toString() : states_[size_t(entry)].shown;
    // Editing a refused text and ending with the same one counts as a new attempt, though the
    // comparison finds no difference.
    const bool insists = at.wrong && boxes_[size_t(entry)]->isModified();  // the same once more
    if (isEditable(entry) && (typed != standing || insists)) return enter(entry, typed);
    // Typing can end at the code that was there already. The value stays, and the box gets its
    // usual text back.
    if (boxes_[size_t(entry)]->text() != states_[size_t(entry)].shown) show(entry);  // the same code again
    return std::nullopt;
}

bool CardEditor::isBeingTyped(int entry) const {
    const QLineEdit* box = boxes_[size_t(entry)];
    return box->hasFocus() && box->text() != states_[size_t(entry)].shown;
}

// Shows the entry after a refusal too, so that box and baseline follow the record. Only a value
// that really differs raises changed and leaves a settled to be sent later by settle.
std::optional<Refusal> CardEditor::enter(int entry, const QString& typed) {
    const QVariant before = record_[entry].value;
    const std::optional<Refusal> refusal = record_.enter(entry, typed);
    show(entry);
    if (!refusal && record_[entry].value != before) {
        isUnsettled_ = true;
        emit changed(entry, before);
    }
    return refusal;
}

// Needs a current box, as current_ is used unchecked. A part of the text, or a refused text, is
// copied without its code class.
void CardEditor::copy() const {
    const QLineEdit* box = boxes_[size_t(current_)];
    const CardEntry& at = record_[current_];
    const QString text = box->hasSelectedText() ? box->selectedText() : box->text();
    // The code goes along with its whole name.
    const bool isValue = !at.wrong && text == states_[size_t(current_)].shown;
    const grid::CodePicker* codes = picker(current_);
    grid::copyCode(text, isValue ? at.field.codeClass : QString(),
                   codes ? codes->code() : at.value.toString());
}

void CardEditor::giveUp() {
    for (int i = 0; i < record_.count(); ++i) {
        if (!record_[i].isTyped()) continue;
        // A copy is passed, so that the argument doesn't refer into the entry that is being set.
        record_.setStored(i, QVariant(record_[i].stored));
        show(i);
    }
}

void CardEditor::settle() {
    // The flag is cleared before the signal goes out, so a slot that calls settle again doesn't
    // send it twice.
    if (std::exchange(isUnsettled_, false)) emit settled();
}

// What an input method is still composing, such as Chinese characters, is put into the box first,
// or it would be missed. A refusal doesn't stop the loop: the other boxes are taken over as well,
// and the first refusal is returned.
std::optional<Refusal> CardEditor::takeOver() {
    QGuiApplication::inputMethod()->commit();
    std::optional<Refusal> first;
    for (int i = 0; i < record_.count(); ++i)
        if (const auto refusal = take(i); refusal && !first) first = refusal;
    return first;
}

bool CardEditor::finish() {
    const std::optional<Refusal> refusal = takeOver();
    if (refusal) tell(*refusal);
    return !refusal;
}

// The message takes the focus from the box, which could bring up a second message about the same
// text. While the flag is set, leave does nothing and a nested tell returns at once. It is cleared
// before goTo, so that moving the focus works as usual again.
void CardEditor::tell(const Refusal& refusal) {
    if (isTelling_) return;
    isTelling_ = true;
    desktop::MsgBox(boxes_.empty() ? nullptr : boxes_[0]->window(), refusal.text, refusal.title,
                    refusal.icon);
    isTelling_ = false;
    if (refusal.entry >= 0) goTo(refusal.entry);
}

void CardEditor::goTo(int entry) {
    boxes_[size_t(entry)]->setFocus(Qt::TabFocusReason);
    boxes_[size_t(entry)]->selectAll();  // it may have had the focus before
}

// Start with -1 for the first box and with the count for the last one. If only entries 0 and 3 of
// five are editable, going on from 0 gives 3, and from 3 gives -1. With none editable all of them
// count, so that a locked card can be walked through.
int CardEditor::beside(int entry, int by) const {
    const bool isAnyEditable =
        std::ranges::any_of(record_.entries(), [](const CardEntry& each) { return each.field.editable; });
    do entry += by;
    while (entry >= 0 && entry < record_.count() && isAnyEditable && !isEditable(entry));
    return entry < record_.count() ? std::max(entry, -1) : -1;
}

// Coming back from a popup or another window to the same box keeps cursor and selection. After a
// click the choice of text waits for the release of the button, for which isClicked_ is kept.
void CardEditor::arrive(int entry, Qt::FocusReason reason) {
    const bool isBack = reason == Qt::PopupFocusReason || reason == Qt::ActiveWindowFocusReason;
    if (reason != Qt::MouseFocusReason && !(isBack && current_ == entry)) boxes_[size_t(entry)]->selectAll();
    isClicked_ = reason == Qt::MouseFocusReason;
    current_ = entry;
    if (grid::CodePicker* codes = picker(entry); codes && record_[entry].field.codeClass == "UM") {
        // The unit standing on the card goes before the one of the row's person, so the picker
        // follows a unit that was just entered and isn't saved.
        const int unit = record_.find("B0110");
        codes->setUnit(
            unit < 0 ? record_.row(record_[entry].row).person.unit : record_[unit].value.toString(),
            record_[entry].field.name);
    }
    emit focused(entry);
}

// Later, when the focus has arrived where it goes.
void CardEditor::leave(QLineEdit* left) {
    // By the time this runs the box may be deleted, off the card, hidden or focused again, or a
    // message may be open; then nothing is taken over.
    start::afterClick(this, [this, box = QPointer(left)] {
        const int entry = find(box);
        if (entry < 0 || box->hasFocus() || isTelling_ || !box->isVisible()) return;
        box->setCursorPosition(0);  // a long text shows its beginning
        if (const auto refusal = take(entry)) tell(*refusal);
        settle();
    });
}

// --- keys and mouse ---

bool CardEditor::eventFilter(QObject* object, QEvent* event) {
    auto* box = qobject_cast<QLineEdit*>(object);
    const int entry = find(box);
    if (entry < 0) return false;
    switch (event->type()) {
        case QEvent::FocusIn: arrive(entry, static_cast<QFocusEvent*>(event)->reason()); return false;
        case QEvent::FocusOut: {
            const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
            // A popup, such as a menu, or a change of window doesn't count as leaving, so a
            // half-typed text isn't checked yet.
            if (reason != Qt::PopupFocusReason && reason != Qt::ActiveWindowFocusReason) leave(box);
            return false;
        }
        case QEvent::ShortcutOverride: {
            const auto& keys = *static_cast<QKeyEvent*>(event);
            // Accepting makes Qt send the key to the box as a key press, where press handles it,
            // instead of looking for a shortcut. For undo the event is swallowed without being
            // accepted, so the box can't claim it and the window's shortcut runs.
            if (saves(keys)) event->accept();
            // A box takes back what is typed there. Before that, it's for the window to take back a change.
            return keys.matches(QKeySequence::Undo) && !isBeingTyped(entry);
        }
        case QEvent::KeyPress: {
            const bool isTaken = press(entry, *static_cast<QKeyEvent*>(event));
            // Comes after press, so that settled is sent when the focus has already moved.
            settle();
            return isTaken;
        }
        case QEvent::MouseButtonRelease:
            if (grid::CodePicker* codes = picker(entry);
                codes && !codes->isOpen() && static_cast<QMouseEvent*>(event)->button() == Qt::LeftButton)
                codes->open();
            // The first click into a number chooses all of it, the next one a place in it.
            if (std::exchange(isClicked_, false) && !box->hasSelectedText() &&
                (record_[entry].field.isNumber() || record_[entry].field.isDate()))
                box->selectAll();
            return false;
        case QEvent::MouseButtonDblClick:
            if (record_[entry].field.type == Field::Memo) openMemo(entry, {});
            settle();
            return false;
        case QEvent::ContextMenu: {
            const std::unique_ptr<QMenu> menu(box->createStandardContextMenu());
            // Receivers can add to the menu here, but mustn't keep the pointer: the menu is
            // deleted as soon as it closes.
            emit menuOpened(menu.get());
            menu->exec(static_cast<QContextMenuEvent*>(event)->globalPos());
            return true;
        }
        default: return false;
    }
}

// Else the key belongs to the window around the card.
bool CardEditor::saves(const QKeyEvent& event) const {
    return event.matches(QKeySequence::Save) &&
           isSignalConnected(QMetaMethod::fromSignal(&CardEditor::saveWanted));
}

// True means the key is used up; false leaves it to the box, or to Qt's own handling of the focus.
bool CardEditor::press(int entry, QKeyEvent& event) {
    const QLineEdit* box = boxes_[size_t(entry)];
    grid::CodePicker* codes = picker(entry);
    // Typed texts are taken over before the focus moves, and a refusal stops the move. The key is
    // used up in either case, even when there is no box to go to.
    const auto go = [&](int to) {
        if (finish() && to >= 0 && to < record_.count()) goTo(to);
        return true;
    };
    // Keys of the number pad carry a modifier of their own, which must not count as a second key
    // being held.
    const bool isListOpen = codes && codes->isOpen(), isAlone = !(event.modifiers() & ~Qt::KeypadModifier);
    if (saves(event)) {
        if (finish()) emit saveWanted();
        return true;
    }
    if (!codes && event.matches(QKeySequence::Copy) && box->hasSelectedText()) return copy(), true;
    switch (event.key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
            // Enter takes the texts over even where the view doesn't let it move on.
            if (!finish() || view_.MayEnter < 1) return true;
            if (beside(entry, 1) < 0)
                emit passedLast();
            else
                goTo(beside(entry, 1));
            return true;
        case Qt::Key_Tab:
        case Qt::Key_Backtab: {
            const int next = beside(entry, event.key() == Qt::Key_Tab ? 1 : -1);
            // At either end a successful finish answers false, so that Qt moves the focus out of
            // the card; a refusal answers true and keeps it inside.
            return next < 0 ? !finish() : go(next);  // behind the last box comes what follows in the window
        }
        case Qt::Key_Up:
        case Qt::Key_Down:
            if (codes && event.modifiers().testFlag(Qt::AltModifier)) return codes->open(), true;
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
            // With ten rows in a column, Left goes from entry 12 to 2 and Right to 22. With 0 rows
            // next equals entry, and the key stays in the box. Locked boxes aren't skipped here,
            // unlike with beside.
            const int next = entry + (left ? -rowsPerColumn : rowsPerColumn);
            if (isListOpen || view_.ViewName.isEmpty() || view_.MayLeftRight < 1 || !isAlone ||
                next == entry || next < 0 || next >= record_.count() || !isAtEnd(*box, left))
                return false;
            return go(next);
        }
        case Qt::Key_Escape:
            if (!isListOpen) return false;
            // Discards what was typed for the search. With the list closed Escape isn't used here
            // and goes on.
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
    // A memo box can't be typed into, so the first sign opens the dialog and is appended to the
    // text there.
    if (isSign && record_[entry].field.type == Field::Memo) return openMemo(entry, sign), true;
    if (!isSign || !isDropped(entry, sign)) return false;
    QToolTip::showText(box->mapToGlobal(box->rect().bottomLeft()),
                       "“" + record_[entry].field.caption + "”中不能输入“" + sign + "”。");
    return true;
}

// Coded fields are exempt because letters serve to find a code there. The view's forbidden signs
// count only when the view has a name.
bool CardEditor::isDropped(int entry, const QString& sign) const {
    const Field& field = record_[entry].field;
    return isEditable(entry) && !field.isCoded() &&
           (!ValidForType(sign, field) || (!view_.ViewName.isEmpty() && view_.LimitChar.contains(sign)));
}

// What doesn't fit isn't taken: the text stays as it was before.
void CardEditor::keepLength(int entry, const QString& text) {
    // Only a text that grows is checked, so one that is too long already can still be shortened.
    // With a view limit of 5 the sixth character is refused and the five before it come back; a
    // limit of 1 or less is no limit.
    const Field& field = record_[entry].field;
    QString& before = states_[size_t(entry)].typed;
    QString reason, title;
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
    // Starts from the value and not from the box, whose text has lost its line breaks. For the
    // same reason the result goes straight to enter; take would only see the unchanged box.
    const std::optional<QString> text =
        editMemo(boxes_[size_t(entry)]->window(), record_[entry].value.toString() + added);
    if (!text) return;
    if (const auto refusal = enter(entry, *text)) tell(*refusal);
}

}  // namespace cards
