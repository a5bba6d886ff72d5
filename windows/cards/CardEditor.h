#pragma once

#include <QKeyEvent>
#include <QLineEdit>
#include <QMenu>
#include <QPointer>

#include "cards/CardRecord.h"

namespace grid {
class CodePicker;
}

namespace cards {

// The boxes of a card: what keys and mouse do in them, and when a typed text becomes a value of the record.
// The owner puts the boxes where they belong.
class CardEditor : public QObject {
    Q_OBJECT

  public:
    CardEditor(CardRecord& record, const common::FieldValues& texts, const clsViewParameters& view)
        : record_(record), texts_(texts), view_(view) {}
    ~CardEditor() override;

    // One for each entry. Coded fields find their codes by code, initials and text. A box remains while its
    // field is on the card, with the focus and with what is being typed.
    void makeBoxes(QWidget* page);
    const std::vector<QLineEdit*>& boxes() const { return boxes_; }
    void show(int entry);  // as the record has it
    void showAll();
    void refresh();                                   // all but what is being typed
    std::function<QString(const CardEntry&)> textOf;  // how a value reads
    bool centresCodes = false;                        // their lists open in the middle of the window
    int rowsPerColumn = 0;                            // the box so many places on stands beside; 0 = none

    int current() const { return current_; }  // the box that had the focus last; -1: none yet
    void goTo(int entry);
    // Takes over what has been typed. A refused text stays in its box; it's told once, by "finish".
    std::optional<Refusal> takeOver();
    bool finish();
    std::optional<Refusal> enter(int entry, const QString& typed);  // as if it had been typed
    void copy() const;                  // the present box, or what is selected there
    void tell(const Refusal& refusal);  // the focus goes to the box that it's about
    void giveUp();                      // what was typed and isn't saved
    void settle();                      // after a change that came by none of the boxes

  signals:
    void focused(int entry);
    void changed(int entry, const QVariant& before);
    void settled();     // after changes, when the focus has gone on
    void passedLast();  // Enter in the last box
    void saveWanted();  // Ctrl+S
    void menuOpened(QMenu* menu);

  protected:
    bool eventFilter(QObject* box, QEvent* event) override;

  private:
    grid::CodePicker* picker(int entry) const;  // null: a plain field
    bool isEditable(int entry) const { return record_[entry].field.editable; }
    void addBox(int entry, QWidget* page);
    int find(const QLineEdit* box) const;  // -1: not on the card any more
    bool isBeingTyped(int entry) const;
    std::optional<Refusal> take(int entry);
    void arrive(int entry, Qt::FocusReason reason);
    void leave(QLineEdit* box);
    bool press(int entry, QKeyEvent& event);
    bool saves(const QKeyEvent& event) const;
    bool isDropped(int entry, const QString& sign) const;
    int beside(int entry, int by) const;  // the next one that can be filled; -1: none
    void openMemo(int entry, const QString& added);
    void keepLength(int entry, const QString& text);

    CardRecord& record_;
    const common::FieldValues& texts_;
    const clsViewParameters& view_;
    struct State {
        QString name;
        bool isEditable;
        QString shown = {};  // the text that nobody has typed, or that is refused already
        QString typed = {};  // before the last key
    };
    std::vector<QLineEdit*> boxes_;
    std::vector<State> states_;                                 // of the boxes
    std::vector<std::pair<QPointer<QLineEdit>, State>> spare_;  // of fields that aren't on the card now
    int current_ = -1;
    bool isTelling_ = false, isUnsettled_ = false, isClicked_ = false;
};

}  // namespace cards
