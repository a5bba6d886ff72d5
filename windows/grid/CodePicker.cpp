/*
 * A text field that picks a code from a list shown beneath it. Typing fills the list with ranked
 * matches, while opening it or emptying the text shows the codes as a tree. The field keeps the
 * keyboard and passes the vertical keys on to the list. code() answers with the code that was set
 * until the user edits; from then on the list's current line counts, or the typed text when there
 * is none.
 */
#include "grid/CodePicker.h"

#include <QCoreApplication>
#include <QHeaderView>
#include <QKeyEvent>
#include <QRegularExpression>
#include <QScreen>
#include <QScrollBar>

#include "grid/CopiedCells.h"

namespace grid {

namespace {

// Limits the lines built at each keystroke; the best ranks are added first, so the weakest matches
// fall away.
constexpr int mostMatches = 300;
constexpr int allSo = Qt::UserRole;  // of a line for several codes: what they are called

// The better a match, the smaller the number; 0 is the code itself, -1 none.
int rank(const common::CodeItem& item, const QString& sought) {
    // Case is ignored for codes and spells. For "dx" a spell "DX" gives 1, a code "DX01" 2 and a
    // spell "DXB" 3. The first test that holds decides, so an item gets one rank only.
    if (item.description == sought || item.spell.compare(sought, Qt::CaseInsensitive) == 0) return 1;
    if (item.code.startsWith(sought, Qt::CaseInsensitive)) return 2;
    if (item.spell.startsWith(sought, Qt::CaseInsensitive)) return 3;
    if (item.description.startsWith(sought, Qt::CaseInsensitive)) return 4;
    if (item.description.contains(sought, Qt::CaseInsensitive) ||
        item.spell.contains(sought, Qt::CaseInsensitive))
        return 5;
    return -1;
}

}  // namespace

CodePicker::CodePicker(const common::CodeBook& codes, const QString& codeClass, QWidget* parent)
    : QLineEdit(parent), codes_(codes), class_(codeClass) {
    // textEdited reports what the user changes, not calls of setText. So setCode and the arrow
    // keys can replace the text without the list being built anew.
    connect(this, &QLineEdit::textEdited, this, [this](const QString& text) {
        edited_ = true;
        text.trimmed().isEmpty() ? showTree() : showMatches(text.trimmed());
        openList();
    });
}

// A tool tip window takes no focus: the keyboard stays with the field.
QTreeWidget* CodePicker::list() {
    if (list_) return list_;
    list_ = new QTreeWidget(this);
    list_->setWindowFlags(Qt::ToolTip);
    list_->setAttribute(Qt::WA_ShowWithoutActivating);
    list_->setFocusPolicy(Qt::NoFocus);
    list_->setObjectName("lstCodes");
    list_->setColumnCount(2);
    list_->setHeaderHidden(true);
    list_->setUniformRowHeights(true);
    list_->header()->setStretchLastSection(false);
    connect(list_, &QTreeWidget::itemClicked, this, [this](QTreeWidgetItem* item) {
        // Lines that may not be taken are enabled but not selectable; a click on one does nothing.
        if (!(item->flags() & Qt::ItemIsSelectable)) return;
        // Must be set before picked() goes out, or code() would still answer with the old code.
        edited_ = true;
        list_->setCurrentItem(item);
        emit picked();
    });
    return list_;
}

// Ends any editing: code() returns this code again, whatever line the hidden list has.
void CodePicker::setCode(const QString& code, const QString& text) {
    code_ = code;
    edited_ = false;
    if (list_) list_->hide();
    if (this->text() != text) setText(text);
}

void CodePicker::open() {
    selectAll();
    showTree();
    openList();
}

QString CodePicker::code() const {
    if (!edited_) return code_;
    const QTreeWidgetItem* chosen = list_ ? list_->currentItem() : nullptr;
    // Without a chosen line the typed text itself is the answer, so the caller can get a text that
    // is no code.
    if (!chosen) return text().trimmed();
    // The line for several codes answers with their common name, not with the word in its code
    // column.
    const QVariant name = chosen->data(1, allSo);
    return name.isValid() ? name.toString() : chosen->text(1);
}

bool CodePicker::isOffered(const common::CodeItem& item) const {
    if (class_ == "UN" && item.kind == "UM") return false;
    // Settles two cases at once: a code out of use gives false, and with no unit set any code in
    // use gives true. With a unit, only its "UM" entries remain, and posts among them only when
    // they may be taken.
    if (!item.isInUse || unit_.isEmpty()) return item.isInUse;
    return item.kind == "UM" && item.unit == unit_ && (!item.isPost || mayTake(item));
}

QTreeWidgetItem* CodePicker::add(const common::CodeItem& item, QTreeWidgetItem* parent) {
    auto* shown = parent ? new QTreeWidgetItem(parent) : new QTreeWidgetItem(list_);
    shown->setText(0, item.description);
    shown->setText(1, item.code);
    shown->setForeground(1, palette().color(QPalette::PlaceholderText));
    // Still enabled, so that in the tree its branch can be opened to reach the codes below.
    if (!mayTake(item)) shown->setFlags(Qt::ItemIsEnabled);
    // Only before editing: afterwards the old code must not become the current line, or code()
    // would return it although the user has emptied the field.
    if (item.code == code_ && !edited_) list_->setCurrentItem(shown);
    return shown;
}

void CodePicker::showTree() {
    list()->clear();
    list_->setRootIsDecorated(true);
    QHash<QString, QTreeWidgetItem*> places;
    for (const common::CodeItem& item : codes_.items(class_))
        if (isOffered(item)) places.insert(item.code, add(item, places.value(item.parent)));
    // With fewer than five top lines their children are shown too, which saves a keystroke.
    if (list_->topLevelItemCount() < 5) list_->expandToDepth(0);
    if (list_->currentItem()) list_->scrollToItem(list_->currentItem());
}

void CodePicker::showMatches(const QString& sought) {
    // One list for each rank, 0 to 5, the index being the rank. The pointers lead into the code
    // book, and comparing addresses with meant picks out the very item that was typed.
    std::array<QVector<const common::CodeItem*>, 6> found;
    const common::CodeItem* meant = codes_.typed(class_, sought);
    for (const common::CodeItem& item : codes_.items(class_)) {
        const int place = !mayTake(item) || !isOffered(item) ? -1 : &item == meant ? 0 : rank(item, sought);
        if (place >= 0) found[size_t(place)] << &item;
    }
    // "dx" means the short text before the longer ones that begin alike.
    for (size_t place = 3; place < found.size(); ++place)
        std::ranges::stable_sort(found[place], {},
                                 [](const common::CodeItem* item) { return item->description.size(); });
    list()->clear();
    list_->setRootIsDecorated(false);
    for (const auto& matches : found)
        for (const common::CodeItem* item : matches)
            if (list_->topLevelItemCount() < mostMatches) add(*item, nullptr);
    // No line is current then, so code() hands back the typed text.
    if (list_->topLevelItemCount() == 0) return;
    if (isForQueries_ && found[0].isEmpty()) offerAll(list_->topLevelItem(0)->text(0));
    // "11" means none of 110, 111 and 112 yet.
    static const QRegularExpression digits("^\\d+$");
    // Leaving no line current makes code() return the digits as typed. For queries the first line
    // is taken all the same.
    if (!isForQueries_ && found[0].isEmpty() && found[1].isEmpty() && found[2].size() > 1 &&
        digits.match(sought).hasMatch())
        return;
    list_->setCurrentItem(list_->topLevelItem(0));
    if (found[0].size() + found[1].size() < 2) return;
    // Several are called so: one that was copied is meant.
    const std::optional<QString> copied = copiedCode(sought, codes_, class_);
    for (int i = 0; copied && i < list_->topLevelItemCount(); ++i)
        if (list_->topLevelItem(i)->text(1) == *copied) list_->setCurrentItem(list_->topLevelItem(i));
}

// Who asks for a name that several codes have means each of them.
void CodePicker::offerAll(const QString& name) {
    // A line for all makes sense only from two codes upward. It goes to the top, and showMatches
    // then makes it the current one.
    if (codes_.named(class_, name).size() < 2) return;
    auto* all = new QTreeWidgetItem({name, "全部"});
    all->setData(1, allSo, name);
    all->setForeground(1, palette().color(QPalette::PlaceholderText));
    list_->insertTopLevelItem(0, all);
}

void CodePicker::openList() {
    if (!isVisible() && !parentWidget()) return;
    if (list()->topLevelItemCount() == 0) return list_->hide();
    list_->setFont(font());
    for (int column : {0, 1}) list_->resizeColumnToContents(column);
    const QRect room = screen()->availableGeometry();
    const int bar = list_->verticalScrollBar()->sizeHint().width();
    const int width = std::clamp(list_->columnWidth(0) + list_->columnWidth(1) + bar + 8, this->width(), 420);
    int lines = 0;
    for (const QTreeWidgetItem* item = list_->topLevelItem(0); item && lines < 14;
         item = list_->itemBelow(item))
        ++lines;
    const int height = std::max(list_->sizeHintForRow(0), fontMetrics().height()) * lines + 4;
    QPoint at = mapToGlobal(QPoint(0, this->height()));
    // When the list would pass the bottom of the screen it stands above the field instead.
    if (at.y() + height > room.bottom()) at.setY(mapToGlobal(QPoint(0, 0)).y() - height);
    if (isCentred_) at = window()->geometry().center() - QPoint(width, height) / 2;
    // Moved left as far as needed to keep the right edge on the screen.
    at.setX(std::min(at.x(), room.right() - width));
    list_->setGeometry(QRect(at, QSize(width, height)));
    list_->show();
}

// Works only when the whole text is selected and is exactly the description of the present code.
// False leaves the key to the ordinary copy, as for a part of the text.
bool CodePicker::copyWithCode() const {
    if (text().isEmpty() || selectedText() != text() || codes_.description(class_, code()) != text())
        return false;
    copyCode(text(), class_, code());
    return true;
}

void CodePicker::keyPressEvent(QKeyEvent* event) {
    switch (event->key()) {
        case Qt::Key_F2: return open();
        case Qt::Key_Up:
        case Qt::Key_Down:
        case Qt::Key_PageUp:
        case Qt::Key_PageDown:
            // The first press only opens the list, so the present code stays until a second press
            // moves the line.
            if (!isOpen()) return open();
            edited_ = true;
            // The list never has the focus, so the key is handed to it; the field then shows the
            // name of the new line, and code() reads the code from there.
            QCoreApplication::sendEvent(list(), event);
            if (const QTreeWidgetItem* item = list_->currentItem()) setText(item->text(0));
            return;
        case Qt::Key_Left:
        case Qt::Key_Right:
            // In the tree they open and close a branch; in a typed text they move.
            if (list_ && list_->rootIsDecorated() && list_->currentItem() &&
                list_->currentItem()->childCount() > 0)
                return list_->currentItem()->setExpanded(event->key() == Qt::Key_Right);
            break;
        default: break;
    }
    const bool isCut = event->matches(QKeySequence::Cut);
    // del() removes the selected text, which the base class's own cut would also copy again.
    if ((isCut || event->matches(QKeySequence::Copy)) && copyWithCode()) return isCut ? del() : void();
    QLineEdit::keyPressEvent(event);
}

void CodePicker::focusOutEvent(QFocusEvent* event) {
    // A popup such as the context menu takes the focus only for a while, so the list stays open
    // for it.
    if (list_ && event->reason() != Qt::PopupFocusReason) list_->hide();
    QLineEdit::focusOutEvent(event);
}

}  // namespace grid
