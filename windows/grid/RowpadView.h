#pragma once

#include <QFrame>
#include <QItemSelectionModel>
#include <QLabel>
#include <QPointer>
#include <QTableView>

#include "grid/RowpadModel.h"

namespace grid {

class RowpadPart;
class RowpadDelegate;

// Shows the model: frozen columns in a part of their own beside the others, one current cell and one
// selection for both. Keyboard first: Enter moves as set, typing starts an edit. A refused value stays open
// with its reason.
class RowpadView : public QFrame {
    Q_OBJECT

  public:
    RowpadView(RowpadModel& model, const RowpadLook& look, QWidget* parent = nullptr);

    void applyLook();
    void paintNow();
    void setEmptyText(const QString& text);
    int frozen() const { return frozen_; }
    void freeze(int columns);
    // Given widths by field, the best ones for the others; answers all.
    QHash<QString, int> fitColumns(const QHash<QString, int>& given);
    int makeRoom(int column, int row, int end);  // for what these rows hold; answers the column's width

    QModelIndex current() const { return selection_->currentIndex(); }
    void setCurrent(int line, int column);
    void leaveCurrent() { selection_->clear(); }
    int topLine() const;
    void setTopLine(int line);
    QItemSelection selected() const { return selection_->selection(); }
    int firstColumn() const { return nextColumn(-1, 1); }

    void edit();  // opens the current cell
    // False: refused, the cell stays open. By Enter the user insists on what was refused before.
    bool finishEdit(bool isByEnter = false);
    // Whether the typed text is meant: the click that brought the question would ask it once more.
    bool isAsking = false;
    int editCount() const { return edits_; }  // of cells opened so far
    void dropEdit();
    bool isEditing() const { return opened() != nullptr; }
    bool isTyped() const;              // something was typed into the open cell
    void tell(const QString& reason);  // below the current cell, until the next key
    QString reason() const { return reason_->text(); }

  signals:
    void currentChanged(const QModelIndex& now, const QModelIndex& before);
    void clicked(int button, const QPoint& globalPosition);
    void keyPressed(QKeyEvent* event, bool& handled);
    void entered();  // focus came from outside
    void widthChanged(int column, int width);
    // Writes a typed text over what stood there when the cell was opened; the answer is the reason against
    // it.
    void typed(int row, int column, Change& change, const QString& text, bool isByEnter, QString& refusal);

  protected:
    void resizeEvent(QResizeEvent* event) override;
    bool eventFilter(QObject* header, QEvent* event) override;

  private:
    friend class RowpadPart;
    friend class RowpadDelegate;
    RowpadPart* partOf(int column) const;
    RowpadDelegate* opened() const;              // with an open cell
    int nextColumn(int column, int step) const;  // shown one beside it, -1 = none
    void arrange();
    int frozenWidth() const;
    int cellWidth(int row, int column) const;
    void joinHeadings();
    void follow(const QModelIndex& now, const QModelIndex& before);
    void focusCurrent();
    void showHeadings();    // above the current row
    void endWith(int key);  // Enter, Tab or Esc in an open cell
    void openEmpty();
    bool isGone(const QModelIndex& cell) const;  // somebody else has deleted its row
    void tellLock();
    void extendTo(const QModelIndex& cell);
    void move(int direction);
    void leave(bool forward);
    void moveSideways(int step);

    RowpadModel& model_;
    const RowpadLook& look_;
    QItemSelectionModel* selection_;
    RowpadPart *left_, *right_;
    QLabel* reason_;
    QPersistentModelIndex anchor_;  // where the selection began
    int frozen_ = 0, edits_ = 0;
    bool arranging_ = false;
};

}  // namespace grid
