#pragma once

#include <QWidget>
#include <memory>

#include "cards/CardSettings.h"

namespace cards {

// Card that shows and edits one record of one set, field by field.
//
//   card->Cn = &cn; card->rights = rights; card->TypeID = "A001"; card->SetID = "A001";
//   card->B0110 = unit; card->A0100 = person; card->InputType = cards::Editing;
//   card->RefreshData();
//
// Several cards can stand in one window: each has its own record, view and history. Where a call would take
// what the user has typed and not saved, he is asked first, and may stay. What stands behind it:
//   CardRows       the rows that it can show
//   CardRecord     what is stored, and what the user has made of it
//   CardEditor     keys and mouse in the boxes; CardChecks: what may stand in them
//   CardStore      checks and writes, and takes back what was written
//   CardHistory    the steps that can be taken back
//   CardColumns    the page, laid out by the view (clsViewParameters, ViewDialogs)
class Keyform : public QWidget, public CardSettings {
    Q_OBJECT

  public:
    explicit Keyform(QWidget* parent = nullptr);
    ~Keyform() override;

    // False: the user stays at what he hasn't saved, or the load was refused; the settings are those of the
    // card.
    bool
    RefreshData();      // builds the card for its settings and loads it; the same record keeps what was typed
    bool ShowRecord();  // the record of other keys on the same card
    void NewRecord();   // empties the card for a new entry
    bool CommitEdit();  // the user decides on what he hasn't saved
    bool UnloadData();  // before the window closes

    bool Save();              // tells how it went
    bool SaveInformation();   // tells only failures
    bool SaveDraft();         // the same before everything is filled; asks about somebody without a name
    bool Undo(bool history);  // the last step, or down to the one that the user picks
    bool Redo(bool history);
    void ForgetEdits();  // there is nothing to undo or redo any more

    enum Direction { First, Previous, Next, Last };
    bool RsMove(Direction direction);  // among the rows of the person in a sub-set
    bool GetTop() const;               // whether it's possible
    bool GetPrev() const { return GetTop(); }
    bool GetNext() const;
    bool GetLast() const { return GetNext(); }

    void SetupView();  // lets the user choose the view
    void SetBackColor(int colour);
    void SetForeColor(int colour);

    // The query of the rows; its first column is a bare name. Captions, code classes, decimals and types of
    // all columns in the same order, joined by "&&%%".
    QString SelectField() const;
    QString SelectFieldDes() const;
    QString SelectFieldCode() const;
    QString SelectFieldDec() const;
    QString SelectFieldType() const;

    QString GetFieldValue(const QString& field) const;  // of a coded field "AX1:男"
    void LetFieldValue(const QString& field, const QString& value);
    void clearFieldToEmpty();  // the box that had the focus last; stored by the next save

  signals:
    void DataSaved();         // also after a save was taken back
    void InputTypeChanged();  // the card has gone over to another mode, or a record was added
    void PlaceGone();         // a person wasn't added: the host's tree is older than the organisation
    void UndoStateChanged(bool enabled);
    void FieldCalculate(const QString& field, const QString& value);  // a number or date was typed
    void GotFocus();

  protected:
    bool eventFilter(QObject* viewport, QEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

  private:
    struct Load;
    struct Private;
    std::unique_ptr<Private> p_;
};

}  // namespace cards
