/*
 * Shows one model in two tables side by side, so that the first columns stand still while the
 * others scroll. Both tables share one selection and move their vertical scroll bars together, and
 * a column is shown in only one of them. Before a click or a move leaves an open cell,
 * finishEdit() sends the typed text out by a signal; a refusal keeps the cell open and shows the
 * reason beside it. When the frozen count, the hidden columns or a width change, arrange() has to
 * run so that the two tables fit together again.
 */
#include "grid/RowpadView.h"

#include <QApplication>
#include <QHBoxLayout>
#include <QHeaderView>
#include <QInputMethod>
#include <QKeyEvent>
#include <QPainter>
#include <QScrollBar>
#include <QStyledItemDelegate>

#include "grid/CodePicker.h"
#include "start/AfterClick.h"
#include "start/EmptyHint.h"

namespace grid {

namespace {

// Caps what fitColumns() and makeRoom() measure. A width that was dragged or handed in may be
// larger.
constexpr int widest = 260;  // column that the grid sizes itself

constexpr auto look = R"(
    QLineEdit { border: 1px solid #3D8BC9; }
    QTableView { gridline-color: palette(midlight); }
    QHeaderView { background: palette(button); }
    QHeaderView::section, QTableCornerButton::section {
        background: palette(button); color: palette(button-text); border: 0; padding: 0 5px;
        border-right: 1px solid palette(midlight); border-bottom: 1px solid palette(midlight); })";

}  // namespace

// --- cells and their editors ---

class RowpadDelegate : public QStyledItemDelegate {
  public:
    explicit RowpadDelegate(RowpadView* grid) : QStyledItemDelegate(grid), grid_(*grid) {}

    // Notes the editor and its cell, by which RowpadView::opened() later finds the open cell. Qt
    // declares this method const, so the members it sets are mutable.
    QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem&,
                          const QModelIndex& index) const override {
        const common::Field& field = grid_.model_.columns()[size_t(index.column())].field;
        QLineEdit* editor = nullptr;
        if (field.isCoded()) {
            auto* picker = new CodePicker(grid_.model_.codes(), field.codeClass, parent);
            // The choice in this class depends on the unit of the person in the row, so the picker
            // is told of it before setEditorData() opens it.
            if (field.codeClass == "UM")
                picker->setUnit(grid_.model_.rows().key(grid_.model_.rowAt(index.row())).person.unit,
                                field.name);
            // A picked code ends the cell as Enter does, with the move to the next cell that
            // belongs to it.
            connect(picker, &CodePicker::picked, this, [this] { grid_.endWith(Qt::Key_Return); });
            editor = picker;
        } else {
            editor = new QLineEdit(parent);
            if (field.isNumber()) editor->setAlignment(Qt::AlignRight);
        }
        editor->setObjectName("txtCell");
        // textEdited comes from typing, not from setText(), so filling the cell doesn't count as
        // an answer to the reason.
        connect(editor, &QLineEdit::textEdited, &grid_, [this] { grid_.reason_->hide(); });
        editor_ = editor;
        cell_ = index;
        ++grid_.edits_;
        return editor;
    }

    // Later changes of the row leave alone what was typed.
    void setEditorData(QWidget* editor, const QModelIndex& index) const override {
        // Qt calls this again whenever the data of the row change. The second call finds the same
        // editor in filled_ and stops; a destroyed editor empties the pointer, so a new one is
        // filled even at the same address.
        if (std::exchange(filled_, editor) == editor) return;
        change_ = grid_.model_.changeOf(grid_.model_.rowAt(index.row()), index.column());
        if (auto* picker = qobject_cast<CodePicker*>(editor)) {
            picker->setCode(change_.before.toString());
            return picker->open();
        }
        auto* line = static_cast<QLineEdit*>(editor);
        line->setText(grid_.model_.texts().text(change_.field, change_.before));
        line->selectAll();
    }

    // The grid writes the text itself, before the editor closes.
    void setModelData(QWidget*, QAbstractItemModel*, const QModelIndex&) const override {}

    // Only for an open cell: the editor is not tested for null. The cast holds because
    // createEditor() makes either a picker or a plain line.
    QString typedText() const {
        if (const auto* picker = qobject_cast<CodePicker*>(editor_.data())) return picker->code();
        return static_cast<QLineEdit*>(editor_.data())->text();
    }

    // The index turns invalid when its row is removed or the model is reset, so an editor can
    // still exist here without an open cell.
    bool isOpen() const { return editor_ && cell_.isValid(); }
    QWidget* editor() const { return editor_; }
    const QPersistentModelIndex& cell() const { return cell_; }
    Change& change() { return change_; }  // of what stood there at first

    void close() {
        QPointer<QWidget> editor = editor_;
        // Cleared before the signal: closing takes the focus away, and leave() must then find no
        // open cell, or it would write the value a second time.
        editor_ = nullptr;
        if (editor) emit closeEditor(editor, NoHint);
    }

    // The filter of the base class is not called, so Qt doesn't close the editor by itself on
    // Enter, Tab or a loss of focus. endWith() and leave() decide that instead.
    bool eventFilter(QObject* editor, QEvent* event) override {
        if (event->type() == QEvent::FocusOut) leave(static_cast<QFocusEvent*>(event)->reason());
        const bool pressed = event->type() == QEvent::KeyPress;
        if (!pressed && event->type() != QEvent::ShortcutOverride) return false;
        const int key = static_cast<QKeyEvent*>(event)->key();
        if (!QList<int>{Qt::Key_Escape, Qt::Key_Return, Qt::Key_Enter, Qt::Key_Tab, Qt::Key_Backtab}.contains(
                key))
            return false;
        event->accept();  // no button of the window may take it
        // One key arrives twice, first as ShortcutOverride and then as KeyPress, and only the
        // second acts. A key for an editor that is already closing is swallowed.
        if (pressed && editor == editor_) grid_.endWith(key);
        return true;
    }

    void paint(QPainter* painter, const QStyleOptionViewItem& option,
               const QModelIndex& index) const override {
        const RowpadRows::Heading* heading = grid_.model_.headingAt(index.row());
        if (!heading) return QStyledItemDelegate::paint(painter, option, index);
        painter->fillRect(option.rect, option.palette.alternateBase());
        QFont font = option.font;
        font.setBold(true);
        painter->setFont(font);
        // Nobody can select it, but it's there to be read.
        painter->setPen(option.palette.color(QPalette::Active, QPalette::Text));
        // The text stands still when columns scroll, and runs on over the border of the parts.
        QRect line = option.rect;
        // Counted from the edge of the viewport, not from the cell, so scrolling has no part in
        // it. At level 1 with 200 pixels frozen the text starts at 20 in the left part and at -180
        // in the right one, which thus draws its continuation.
        line.setLeft(6 + 14 * heading->level - (index.column() < grid_.frozen_ ? 0 : grid_.frozenWidth()));
        painter->drawText(line, Qt::AlignVCenter, index.data().toString());
    }

  protected:
    // Both parts are one list, wherever in it the keyboard is.
    void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override {
        QStyledItemDelegate::initStyleOption(option, index);
        option->state.setFlag(QStyle::State_Active, grid_.isAncestorOf(QApplication::focusWidget()));
    }

  private:
    // Elsewhere in the window the value is written; a refused one waits here.
    void leave(Qt::FocusReason reason) {
        // A list that pops up or another window in front is no farewell to the cell; it stays
        // open.
        if (reason == Qt::PopupFocusReason || reason == Qt::ActiveWindowFocusReason || !isOpen()) return;
        start::afterClick(&grid_, [this] {
            const QWidget* now = QApplication::focusWidget();
            // Focus that ended inside the grid writes nothing here, because the grid's own clicks
            // and keys call finishEdit() themselves.
            if (isOpen() && now != editor_ && !grid_.isAncestorOf(now)) grid_.finishEdit();
        });
    }

    RowpadView& grid_;
    // QPointer, since Qt deletes an editor in its own time after closeEditor().
    mutable QPointer<QWidget> editor_, filled_;
    mutable QPersistentModelIndex cell_;
    mutable Change change_;
};

// --- one of the two tables ---

class RowpadPart : public QTableView {
  public:
    explicit RowpadPart(RowpadView* grid) : QTableView(grid), grid_(*grid) {
        setFrameShape(NoFrame);
        setWordWrap(false);
        // Tab is handled in keyPressEvent(), which knows the columns of both parts.
        setTabKeyNavigation(false);
        setCornerButtonEnabled(true);
        setHorizontalScrollMode(ScrollPerPixel);
        setEditTriggers(AnyKeyPressed | DoubleClicked | EditKeyPressed);
        // Lines of the two parts must stay level, so no single row may be dragged higher.
        verticalHeader()->setSectionResizeMode(QHeaderView::Fixed);
        horizontalHeader()->setHighlightSections(false);
        setItemDelegate(delegate_);
        setStyleSheet(look);
    }
    RowpadDelegate& delegate() const { return *delegate_; }
    using QTableView::edit;

    // The heading of a group is as wide as all columns, and current only until the row below takes over.
    void scrollTo(const QModelIndex& index, ScrollHint hint = EnsureVisible) override {
        if (!grid_.model_.headingAt(index.row())) QTableView::scrollTo(index, hint);
    }

  protected:
    void scrollContentsBy(int x, int y) override {
        QTableView::scrollContentsBy(x, y);
        // Scrolling shifts the pixels already drawn, and with them the heading text that paint()
        // puts at a fixed place. Only a full repaint sets it right.
        if (x != 0) viewport()->update();  // headings stay where they are
    }

    void mousePressEvent(QMouseEvent* event) override {
        // A refused value stops the click altogether: current cell, selection and anchor stay as
        // they are.
        if (!grid_.finishEdit()) return;
        // With Shift the anchor stays, so several such clicks in a row all select from the same
        // cell.
        if (event->modifiers() & Qt::ShiftModifier) {
            grid_.extendTo(indexAt(event->position().toPoint()));
        } else {
            QTableView::mousePressEvent(event);
            grid_.anchor_ = currentIndex();
        }
        // Sent last, so that a host opening a menu already finds the clicked cell current.
        emit grid_.clicked(event->button() == Qt::RightButton ? 2 : 1, event->globalPosition().toPoint());
    }

    void contextMenuEvent(QContextMenuEvent* event) override {
        // A right click was already told by mousePressEvent(). Only the menu key is told here,
        // with a place just below the current cell.
        if (event->reason() != QContextMenuEvent::Keyboard) return QTableView::contextMenuEvent(event);
        emit grid_.clicked(2, viewport()->mapToGlobal(visualRect(currentIndex()).bottomLeft()));
    }

    // A drag goes on into the other part.
    void mouseMoveEvent(QMouseEvent* event) override {
        // The table in which the button went down gets all moves until it's released, so the place
        // has to be looked up in the other one.
        const RowpadPart& other = this == grid_.left_ ? *grid_.right_ : *grid_.left_;
        const QPoint there = other.viewport()->mapFromGlobal(event->globalPosition().toPoint());
        const bool isThere = other.isVisible() && other.viewport()->rect().contains(there);
        if (isThere && event->buttons() & Qt::LeftButton) return grid_.extendTo(other.indexAt(there));
        QTableView::mouseMoveEvent(event);
    }

    void keyPressEvent(QKeyEvent* event) override {
        grid_.reason_->hide();
        bool handled = false;
        // The host comes first and can take any key, also Enter and Tab, by setting handled.
        emit grid_.keyPressed(event, handled);
        if (handled) return;
        const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
        if (enter) return grid_.move(grid_.look_.EnterDirection);
        const bool isTab = event->key() == Qt::Key_Tab || event->key() == Qt::Key_Backtab;
        // Plain Tab goes from cell to cell; with Ctrl, or without any line to go to, it leaves the
        // grid.
        if (isTab && (event->modifiers() & Qt::ControlModifier || grid_.model_.rowCount() == 0))
            return grid_.leave(event->key() == Qt::Key_Tab);
        if (isTab) return grid_.moveSideways(event->key() == Qt::Key_Tab ? 1 : -1);
        if (event->key() == Qt::Key_Delete) return;  // the host decides what it deletes
        if (event->key() == Qt::Key_Backspace) return grid_.openEmpty();
        const auto action = actionOf(event->key());
        if (action && !grid_.finishEdit()) return;  // an open cell leaves the arrows up and down to the grid
        // moveCursor() only works out the target here. extendTo() moves there and keeps the
        // anchor.
        if (action && event->modifiers() & Qt::ShiftModifier)
            return grid_.extendTo(moveCursor(*action, event->modifiers()));
        // This may already carry the current cell, and through follow() the focus, into the other
        // part. What comes after it therefore asks the grid for the current cell, not this table.
        QTableView::keyPressEvent(event);
        if (!action) return;
        // Commands act on what is selected, so it goes along: also with Ctrl, and into the other part.
        grid_.selection_->select(grid_.current(), QItemSelectionModel::ClearAndSelect);
        grid_.anchor_ = grid_.current();
        grid_.showHeadings();
    }

    // Without a key or a click behind it a new current cell stands alone.
    QItemSelectionModel::SelectionFlags selectionCommand(const QModelIndex& index,
                                                         const QEvent* event) const override {
        return event ? QTableView::selectionCommand(index, event) : QItemSelectionModel::ClearAndSelect;
    }

    // Qt offers Tab here before it becomes a key press. With false it goes on to keyPressEvent().
    bool focusNextPrevChild(bool) override { return false; }

    // A window that comes to the front again leaves the keys to the list, though a cell is open in it.
    void focusInEvent(QFocusEvent* event) override {
        QTableView::focusInEvent(event);
        if (const RowpadDelegate* open = grid_.opened()) open->editor()->setFocus(event->reason());
    }

    // Chosen texts may come in one piece, without a key before them.
    void inputMethodEvent(QInputMethodEvent* event) override {
        if (event->commitString().isEmpty() || grid_.opened()) return QTableView::inputMethodEvent(event);
        grid_.openEmpty();
        // The new editor gets the same event, so the text lands in the emptied cell. In a locked
        // cell nothing opens, and the text is dropped.
        if (const RowpadDelegate* open = grid_.opened()) QCoreApplication::sendEvent(open->editor(), event);
    }

    bool edit(const QModelIndex& index, EditTrigger trigger, QEvent* event) override {
        // Asked before the editor is made: a row that no longer exists is reported by isGone() and
        // never opens.
        if (trigger & (AnyKeyPressed | DoubleClicked | EditKeyPressed) && grid_.isGone(index)) return false;
        const bool isOpen = QTableView::edit(index, trigger, event);
        // Only an attempt of the user gets an answer. tellLock() stays silent where the lock has
        // no reason to give.
        if (!isOpen && (trigger & (AnyKeyPressed | DoubleClicked | EditKeyPressed))) grid_.tellLock();
        return isOpen;
    }

    // A key that finds no cell to edit would search the whole list for its letter.
    void keyboardSearch(const QString&) override {}

    // At the border the cursor goes over to the other part.
    QModelIndex moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers) override {
        const QModelIndex here = currentIndex();
        const bool left = action == MoveLeft || action == MovePrevious,
                   right = action == MoveRight || action == MoveNext;
        if (here.isValid() && (left || right)) {
            // Qt would stop at columns hidden in this table. With two frozen columns, Right in
            // column 1 gives column 2, which only the other part shows; at the outer border the
            // cursor stays.
            const int column = grid_.nextColumn(here.column(), left ? -1 : 1);
            return column < 0 ? here : here.siblingAtColumn(column);
        }
        QModelIndex next = QTableView::moveCursor(action, modifiers);
        if (action == MoveHome) {
            // From -1 the search starts before the first column, so this is the first shown one of
            // the whole grid, not of this part.
            next = next.siblingAtColumn(grid_.nextColumn(-1, 1));
            grid_.right_->horizontalScrollBar()->setValue(0);  // also when the first columns are frozen
        }
        if (action == MoveEnd) next = next.siblingAtColumn(grid_.nextColumn(model()->columnCount(), -1));
        return next;
    }

  private:
    static std::optional<CursorAction> actionOf(int key) {
        static const QHash<int, CursorAction> moves{
            {Qt::Key_Left, MoveLeft},     {Qt::Key_Right, MoveRight},      {Qt::Key_Up, MoveUp},
            {Qt::Key_Down, MoveDown},     {Qt::Key_Home, MoveHome},        {Qt::Key_End, MoveEnd},
            {Qt::Key_PageUp, MovePageUp}, {Qt::Key_PageDown, MovePageDown}};
        const auto move = moves.constFind(key);
        return move == moves.constEnd() ? std::nullopt : std::optional(*move);
    }

    RowpadView& grid_;
    // Has to stand behind grid_, which must be set when the delegate is made. The grid owns the
    // delegate, as setItemDelegate() doesn't take it over.
    RowpadDelegate* delegate_ = new RowpadDelegate(&grid_);
};

// --- the whole grid ---

RowpadView::RowpadView(RowpadModel& model, const RowpadLook& look, QWidget* parent)
    : QFrame(parent),
      model_(model),
      look_(look),
      selection_(new QItemSelectionModel(&model, this)),
      left_(new RowpadPart(this)),
      right_(new RowpadPart(this)),
      reason_(new QLabel(this)) {
    setFrameShape(StyledPanel);
    auto* layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    for (RowpadPart* part : {left_, right_}) {
        part->setModel(&model);
        // After setModel(), which gives the table a selection of its own. Sharing one is what
        // makes both parts have the same current cell.
        part->setSelectionModel(selection_);
        // The stretch is 0 for the left part and 1 for the right one, which so takes all the
        // remaining width.
        layout->addWidget(part, part == right_);
        for (const QHeaderView* header : {part->horizontalHeader(), part->verticalHeader()})
            header->viewport()->installEventFilter(this);
        connect(part->horizontalHeader(), &QHeaderView::sectionResized, this,
                [this](int column, int, int width) {
                    // Hiding columns and setting widths in code send this signal too. The flag
                    // keeps arrange() from calling itself and hosts from storing widths that no
                    // user dragged.
                    if (arranging_) return;
                    arrange();
                    emit widthChanged(column, width);
                });
    }
    left_->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    // This bar only fills the height that the right one takes, so it's painted as an empty strip.
    left_->horizontalScrollBar()->setStyleSheet(
        "QScrollBar, QScrollBar::handle, QScrollBar::add-line, QScrollBar::sub-line { background: palette(button); "
        "border: 0; }");
    // The two connections don't chase each other, since setValue() signals only when the value
    // really changes.
    connect(left_->verticalScrollBar(), &QScrollBar::valueChanged, right_->verticalScrollBar(),
            &QScrollBar::setValue);
    connect(right_->verticalScrollBar(), &QScrollBar::valueChanged, left_->verticalScrollBar(),
            &QScrollBar::setValue);
    // Both parts show the same lines, so both need room for the scroll bar that one has.
    connect(right_->horizontalScrollBar(), &QScrollBar::rangeChanged, this, [this](int, int last) {
        left_->setHorizontalScrollBarPolicy(last > 0 ? Qt::ScrollBarAlwaysOn : Qt::ScrollBarAlwaysOff);
    });
    setFocusProxy(right_);

    reason_->setObjectName("lblReason");
    reason_->setStyleSheet("background:#FDECEA; color:#7A1B12; border:1px solid #E3A59E; padding:3px 6px;");
    reason_->hide();
    connect(selection_, &QItemSelectionModel::currentChanged, this, &RowpadView::follow);
    // arrange() comes before joinHeadings(), which looks for the first column shown in each part.
    connect(&model, &QAbstractItemModel::modelReset, this,
            [this] { reason_->hide(), arrange(), joinHeadings(); });
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget* before, QWidget* now) {
        const bool isHere = now && isAncestorOf(now), wasHere = before && isAncestorOf(before);
        if (isHere == wasHere) return;
        // Colours of the selection depend on whether the focus is in the grid, see
        // initStyleOption(). A step from one part to the other changes nothing, so it's left out
        // above.
        for (const RowpadPart* part : {left_, right_}) part->viewport()->update();
        update();
        if (isHere) emit entered();
    });
    applyLook();
}

void RowpadView::paintNow() {
    // repaint() draws at once, where update() would wait for the event loop.
    for (RowpadPart* part : {left_, right_}) part->viewport()->repaint();
}

void RowpadView::setEmptyText(const QString& text) {
    // A second call changes the text of the hint that is there, so hints don't pile up on one
    // another.
    if (auto* hint = right_->findChild<start::EmptyHint*>())
        hint->setText(text);
    else
        new start::EmptyHint(right_, text);
}

void RowpadView::applyLook() {
    // Begins with the font of the parent, so a size of 0 in the look leaves that size alone.
    QFont font = parentWidget() ? parentWidget()->font() : QApplication::font();
    // One family for letters and signs keeps them on one line where the named font is missing.
    font.setFamilies(
        {look_.FontName.isEmpty() ? QString("Noto Sans CJK SC") : look_.FontName, "Noto Sans CJK SC"});
    if (look_.FontSize > 0) font.setPointSizeF(look_.FontSize);
    font.setBold(look_.FontBold);
    font.setItalic(look_.FontItalic);
    for (RowpadPart* part : {left_, right_}) {
        part->setFont(font);
        part->horizontalHeader()->setFont(font);
        part->verticalHeader()->setFont(font);
        // It goes through all lines.
        if (const int height = QFontMetrics(font).height() + 3;
            part->verticalHeader()->defaultSectionSize() != height)
            part->verticalHeader()->setDefaultSectionSize(height);
        part->horizontalHeader()->setFixedHeight(QFontMetrics(font).height() + 8);
    }
}

RowpadPart* RowpadView::partOf(int column) const {
    return column < frozen_ ? left_ : right_;
}

// The given column itself isn't tested: -1 with step 1 finds the first shown column, the column
// count with step -1 the last. The result is -1 when there is none in that direction.
int RowpadView::nextColumn(int column, int step) const {
    for (column += step; column >= 0 && column < int(model_.columns().size()); column += step)
        if (!model_.columns()[size_t(column)].hidden) return column;
    return -1;
}

void RowpadView::freeze(int columns) {
    // Hidden columns count as well: with three frozen and one of them hidden, two are seen on the
    // left.
    frozen_ = std::max(columns, 0);
    arrange();
    joinHeadings();
    focusCurrent();
}

int RowpadView::frozenWidth() const {
    int width = 0;  // a hidden column has none
    // frozen_ may be larger than the number of columns the model has now.
    for (int i = 0; i < std::min(frozen_, model_.columnCount()); ++i) width += left_->columnWidth(i);
    return width;
}

// Each column stands in one of the parts; the row numbers stand in the first.
void RowpadView::arrange() {
    arranging_ = true;
    const std::vector<RowpadModel::Column>& columns = model_.columns();
    for (int i = 0; i < int(columns.size()); ++i) {
        const bool isLeft = i < frozen_, hidden = columns[size_t(i)].hidden;
        left_->setColumnHidden(i, hidden || !isLeft);
        right_->setColumnHidden(i, hidden || isLeft);
    }
    const int width = frozenWidth();
    // With nothing frozen the left part vanishes, and the right one shows the row numbers in its
    // place.
    left_->setVisible(width > 0);
    right_->verticalHeader()->setVisible(width == 0);
    const int numbers = left_->verticalHeader()->sizeHint().width();
    // At least 120 pixels stay for the right part: a grid 500 wide gives the left one 380 at most.
    // The inner max keeps the upper limit from falling below 0, which std::clamp doesn't allow.
    left_->setFixedWidth(std::clamp(width + numbers, 0, std::max(this->width() - 120, 0)));
    arranging_ = false;
}

void RowpadView::resizeEvent(QResizeEvent* event) {
    QFrame::resizeEvent(event);
    arrange();
    // What opens below takes room, and belongs to the current row: that stays on the screen.
    const int row = current().row(), height = right_->viewport()->height();
    const int bottom = right_->rowViewportPosition(row) + right_->rowHeight(row);
    // Scrolls only if this very change hid the row. When the grid shrinks from 300 to 200, a row
    // ending at 250 is brought back; one ending at 400 was out of sight before and stays there.
    if (bottom > height && bottom <= height + event->oldSize().height() - event->size().height())
        partOf(current().column())->scrollTo(current());
}

// A click on a heading goes to another cell, as any other click.
bool RowpadView::eventFilter(QObject*, QEvent* event) {
    // True swallows the press, so a header neither sorts, resizes nor selects while an open cell
    // refuses its value.
    return event->type() == QEvent::MouseButtonPress && !finishEdit();
}

// The heading of a group runs over all columns.
void RowpadView::joinHeadings() {
    const auto& headings = model_.rows().headings();
    for (RowpadPart* part : {left_, right_}) {
        part->clearSpans();
        int first = 0;
        while (first < model_.columnCount() && part->isColumnHidden(first)) ++first;
        // A single column needs no span, and Qt warns about one of a single cell.
        if (model_.columnCount() - first < 2) continue;
        for (size_t i = 0; i < headings.size(); ++i)
            part->setSpan(headings[i].row + int(i), first, 1, model_.columnCount() - first);
    }
}

int RowpadView::cellWidth(int row, int column) const {
    return QFontMetrics(right_->font()).horizontalAdvance(model_.text(row, column)) + 14;
}

// Only ever widens. A column of 100 with texts of 180 and 400 pixels becomes 260, one that is
// already 300 stays so. Rows count from row up to, but not including, end.
int RowpadView::makeRoom(int column, int row, int end) {
    int width = right_->columnWidth(column);
    for (; row < end; ++row) width = std::max(width, std::min(cellWidth(row, column), widest));
    arranging_ = true;
    for (RowpadPart* part : {left_, right_}) part->setColumnWidth(column, width);
    arranging_ = false;
    arrange();
    return width;
}

QHash<QString, int> RowpadView::fitColumns(const QHash<QString, int>& given) {
    QHash<QString, int> out;
    constexpr int narrowest = 48, looked = 40;
    const QFontMetrics heading(right_->horizontalHeader()->font()), cells(right_->font());
    // topLine() is -1 in an empty list. Measuring at most 40 lines keeps this quick in a long one.
    const int top = std::max(topLine(), 0), bottom = std::min(top + looked, model_.rowCount());
    arranging_ = true;
    for (int column = 0; column < model_.columnCount(); ++column) {
        if (model_.columns()[size_t(column)].hidden) continue;
        const QString& field = model_.columns()[size_t(column)].field.name;
        int width = given.value(field);
        // A given width is taken as it is, even beyond the limits. One that is 0 or missing is
        // measured from caption and texts and kept between 48 and 260.
        if (width == 0) {
            width = heading.horizontalAdvance(model_.columns()[size_t(column)].field.caption) + 18;
            for (int line = top; line < bottom; ++line)
                if (const int row = model_.rowAt(line); row >= 0)
                    width = std::max(width, cellWidth(row, column));
            // Keeps room for four characters here, even if the lines looked at hold shorter texts.
            if (field == "A0101") width = std::max(width, cells.horizontalAdvance("欧阳晓明") + 14);
            width = std::clamp(width, narrowest, widest);
        }
        out[field] = width;
        for (RowpadPart* part : {left_, right_}) part->setColumnWidth(column, width);
    }
    arranging_ = false;
    arrange();
    return out;
}

int RowpadView::topLine() const {
    // The line at the upper edge of the viewport, or -1 if there is none.
    return right_->rowAt(0);
}
void RowpadView::setTopLine(int line) {
    // The value of the bar is a line number only as long as the tables scroll by whole rows, not
    // by pixels, in this direction.
    right_->verticalScrollBar()->setValue(line);
}

// Takes a line of the screen, headings included, not a row of the data; rowAt() of the model turns
// one into the other.
void RowpadView::setCurrent(int line, int column) {
    const QModelIndex index = model_.index(line, column);
    partOf(column)->setCurrentIndex(index);
    partOf(column)->scrollTo(index);
    anchor_ = index;
    showHeadings();
}

// Not after a click: the row would go from under the mouse.
void RowpadView::showHeadings() {
    const int head = model_.headOf(current().row());
    if (head >= 0 && topLine() > head) setTopLine(head);
}

// Selects the cells between the last plain move and this one, also over the border of the parts.
void RowpadView::extendTo(const QModelIndex& cell) {
    // A place outside the cells gives an invalid index, which has no flags and so ends here too.
    if (!(cell.flags() & Qt::ItemIsEnabled) || !anchor_.isValid()) return;
    // NoUpdate moves the cursor without touching the selection, which is then set as one
    // rectangle. From row 5, column 3 to row 2, column 4 it covers rows 2 to 5 and columns 3 to 4.
    selection_->setCurrentIndex(cell, QItemSelectionModel::NoUpdate);
    const auto [top, bottom] = std::minmax({anchor_.row(), cell.row()});
    const auto [left, right] = std::minmax({anchor_.column(), cell.column()});
    selection_->select({model_.index(top, left), model_.index(bottom, right)},
                       QItemSelectionModel::ClearAndSelect);
    partOf(cell.column())->scrollTo(cell);
}

void RowpadView::follow(const QModelIndex& now, const QModelIndex& before) {
    // The move one line down calls follow() again, so headings standing one below the other are
    // passed step by step. currentChanged() is sent only on arrival at a row.
    if (now.isValid() && model_.headingAt(now.row()))  // a click on a column's caption went there
        return selection_->setCurrentIndex(now.siblingAtRow(now.row() + 1), QItemSelectionModel::NoUpdate);
    reason_->hide();
    focusCurrent();
    emit currentChanged(now, before);
}

// Keys go to the part of the current cell, also when another window is in front at the moment.
void RowpadView::focusCurrent() {
    if (!current().isValid()) return;
    RowpadPart* part = partOf(current().column());
    setFocusProxy(part);
    // The window remembers its focus widget even when it's not active. Focus is moved only between
    // the two tables; an open editor or a widget outside the grid keeps it.
    const QWidget* focused = window()->focusWidget();
    if (focused != part && (focused == left_ || focused == right_)) part->setFocus();
}

// --- editing ---

void RowpadView::edit() {
    // Does nothing in a locked cell, so callers ask opened() whether it worked.
    if (current().isValid() && (current().flags() & Qt::ItemIsEditable))
        partOf(current().column())->edit(current());
}

bool RowpadView::isGone(const QModelIndex& cell) const {
    // A heading has no row and counts as present. For a row whose values come back empty the
    // model's signal is sent, so merely asking has an effect.
    const int row = cell.isValid() ? model_.rowAt(cell.row()) : -1;
    const bool isGone = row >= 0 && model_.rows().values(row).isEmpty();
    if (isGone) emit model_.gone(row);
    return isGone;
}

void RowpadView::openEmpty() {
    edit();
    const RowpadDelegate* open = opened();
    if (!open) return;
    // A plain line opens with its whole text selected, so one Backspace empties it. Sent as a key
    // it counts as typed, which isTyped() and textEdited would miss after a setText().
    QKeyEvent key(QEvent::KeyPress, Qt::Key_Backspace, Qt::NoModifier);
    QCoreApplication::sendEvent(open->editor(), &key);
}

void RowpadView::tellLock() {
    const QModelIndex cell = current();
    if (cell.isValid()) tell(model_.editor().lock(model_.columns()[size_t(cell.column())].field));
}

void RowpadView::tell(const QString& reason) {
    if (reason.isEmpty() || !current().isValid()) return;
    RowpadPart* part = partOf(current().column());
    const QRect cell = part->visualRect(current());
    reason_->setText(reason);
    // Before the placing below, which needs the final size.
    reason_->adjustSize();
    QPoint at = part->viewport()->mapTo(this, cell.bottomLeft()) + QPoint(0, 2);
    // In a grid 300 high, a label of 24 below a cell that ends at 290 would reach 316, so it goes
    // above the cell.
    if (at.y() + reason_->height() > height())
        at.setY(part->viewport()->mapTo(this, cell.topLeft()).y() - reason_->height() - 2);
    at.setX(std::clamp(at.x(), 0, std::max(0, width() - reason_->width())));
    reason_->move(at);
    reason_->raise();
    reason_->show();
}

RowpadDelegate* RowpadView::opened() const {
    for (const RowpadPart* part : {left_, right_})
        if (part->delegate().isOpen()) return &part->delegate();
    return nullptr;
}

// True means that no cell is open any more and the caller may go on; after false it has to leave
// everything in its place.
bool RowpadView::finishEdit(bool isByEnter) {
    RowpadDelegate* open = opened();
    if (!open) return true;
    if (isAsking) return false;
    QGuiApplication::inputMethod()->commit();  // what is still composed belongs to the cell
    QString refusal;
    const QPersistentModelIndex cell = open->cell();
    // The receiver writes its answer into refusal, which is read right after, so it must be
    // connected directly. An empty answer means the value was accepted.
    emit typed(model_.rowAt(cell.row()), cell.column(), open->change(), open->typedText(), isByEnter,
               refusal);
    if (refusal.isEmpty()) {
        open->close();
        return true;
    }
    tell(refusal);
    if (!open->isOpen()) return false;                                                     // its row is gone
    if (auto* picker = qobject_cast<CodePicker*>(open->editor())) picker->list()->hide();  // above the reason
    open->editor()->setFocus();
    return false;
}

// An editor that was opened but not typed in is no change: setText() resets the mark that typing
// sets.
bool RowpadView::isTyped() const {
    const RowpadDelegate* open = opened();
    return open && static_cast<QLineEdit*>(open->editor())->isModified();
}

void RowpadView::dropEdit() {
    reason_->hide();
    // Closes without sending typed(), so the value that stood there remains.
    if (RowpadDelegate* open = opened()) open->close();
}

void RowpadView::endWith(int key) {
    if (key == Qt::Key_Escape) return dropEdit();
    // A refused value also cancels the move, and the cursor stays in the open cell.
    if (!finishEdit(key == Qt::Key_Return || key == Qt::Key_Enter)) return;
    if (key == Qt::Key_Tab || key == Qt::Key_Backtab) return moveSideways(key == Qt::Key_Tab ? 1 : -1);
    move(look_.EnterDirection);
}

void RowpadView::move(int direction) {
    const QModelIndex here = current();
    if (!here.isValid()) return;
    const auto to = [&](int line, int column) {
        while (line >= 0 && line < model_.rowCount() && model_.rowAt(line) < 0)
            line += line < here.row() ? -1 : 1;
        if (line >= 0 && line < model_.rowCount() && column >= 0) setCurrent(line, column);
    };
    switch (direction) {
        case 1: return to(here.row() - 1, here.column());
        case 2: return to(here.row() + 1, here.column());
        case 3: return to(here.row(), nextColumn(here.column(), -1));
        case 4: return to(here.row(), nextColumn(here.column(), 1));
        case 5: return moveSideways(1);
        case 6: return moveSideways(-1);
        case 8: return to(here.row() + 1, firstColumn());
        default: return;
    }
}

// To the next widget of the window that takes keys: Tab alone stays inside.
void RowpadView::leave(bool forward) {
    const auto next = [&](QWidget* widget) {
        return forward ? widget->nextInFocusChain() : widget->previousInFocusChain();
    };
    // Starts at the grid and goes once around the chain. If no other widget takes Tab, it comes
    // back here and the focus stays.
    for (QWidget* widget = next(this); widget != this; widget = next(widget))
        if (!isAncestorOf(widget) && !widget->isAncestorOf(this) && widget->isVisible() &&
            widget->isEnabled() && widget->focusPolicy() & Qt::TabFocus)
            return widget->setFocus(forward ? Qt::TabFocusReason : Qt::BacktabFocusReason);
}

// Behind the last column comes the next row.
void RowpadView::moveSideways(int step) {
    const QModelIndex here = current();
    if (!here.isValid()) return;
    int column = nextColumn(here.column(), step), line = here.row();
    if (column < 0) {
        column = step > 0 ? firstColumn() : nextColumn(model_.columnCount(), -1);
        do line += step;
        while (line >= 0 && line < model_.rowCount() && model_.rowAt(line) < 0);
    }
    if (line >= 0 && line < model_.rowCount()) setCurrent(line, column);
}

}  // namespace grid
