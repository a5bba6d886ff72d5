#pragma once

#include <QMap>
#include <QWidget>
#include <memory>

#include "grid/RowpadRows.h"

namespace grid {

// List grid that shows and edits the rows of one set for the persons or units of a condition.
//
//   grid->TypeID = "A001"; grid->SetID = "A058"; grid->Condition = persons; …
//   grid->OpenData(); grid->ShowData(); grid->RefreshGrid();
//
// Rows, records and columns are counted from 1. What stands behind it:
//   RowpadQuery    the statements for the settings
//   RowpadRows     the keys of all rows, and the values of those on the screen
//   RowpadModel    rows, group headings and cells for the view
//   RowpadEditor   checks and writes cells, keeps the undo history
//   RowpadView     keyboard, mouse, frozen columns, painting
//   RowpadRecords  adds, moves and deletes rows
// and for single commands RowpadClipboard, RowpadSearch, RowpadReview (checks, formulas), RowpadOutput
// (files, paper) and RowpadColumns (the user's choice of columns).
class Rowpad : public QWidget, public RowpadSettings, public RowpadLook {
    Q_OBJECT

  public:
    explicit Rowpad(QWidget* parent = nullptr);
    ~Rowpad() override;

    void OpenData();
    void ShowData();                         // writes a pending edit first
    void RefreshGrid();                      // redraws with the best column widths
    void setEmptyText(const QString& text);  // what to do while there are no rows; once
    void ResetLayout();                      // forgets columns and widths of the former display
    void UnloadData();

    void AddRecord();     // in a main set a new person, else a row of the current one
    void InsertRecord();  // before the current row
    void DeleteRecord();  // asks
    int BatchDelete();    // every shown row, without asking; 0 = done
    void DropEmpty();     // rows that were added and hold nothing; they also go when others are shown
    // The same, and a person who was added needs a name for what he holds. False: the user goes back to him.
    bool SettleNewcomer();
    // For each person that the condition selects: kind 2 the first or last n rows, kind 1 the n-th row from
    // that end.
    enum Direction { FromFirst = 1, FromLast = 2 };
    void DeleteHistory(Direction direction, int kind, int n, const QString& condition);
    // How many persons and rows that would be.
    std::pair<int, int> CountHistory(Direction direction, int kind, int n, const QString& condition) const;
    void MarkMoveRow();
    void InsertMovedRow();  // puts the marked row before the current one

    void CutCells();
    void CopyCells();
    void PasteCells();
    void ClearCell();

    void FindRecord();
    void AdjustFields();     // shown columns and their order
    void CheckFields();      // checks the shown rows and lists what it finds
    void CalculateFields();  // computes the dictionary's formulas for the shown rows
    enum Format { TextFile = 0, Workbook = 1 };
    bool ExportData(Format format, const QString& file);
    void ExportToExcel();  // into a workbook that is opened then
    void PrintGrid();
    void ShowUndoList(bool history);  // False: takes the last step back
    int UndoCount() const;            // steps that can be taken back

    QVector<common::PersonKey> GetSelectedKeys() const;
    std::vector<RowKey> ShownKeys() const;  // of all rows that the list has
    // Media of the current record, slots 1 to 5; slot 1 is the photo. Answers the digits of the used slots.
    QString GetMediaFields(QMap<int, QString>& titles) const;
    void LoadPhoto(QString& file,
                   int slot) const;  // takes on the stored extension; unchanged = nothing there
    void SavePhoto(const QString& file, const QString& title, int slot);
    void DeletePhoto(int slot);

    int RecordCount() const;
    common::SetTable ShownTable() const;
    QString ShownRows() const;  // condition on the rows of the set; empty: all of the persons shown
    int GroupCount() const;     // 0 = not grouped
    int CurrentRow() const;     // 0 = none
    bool MayDelete() const;     // the current row
    int TopRow() const;
    QString CurrentB0110() const;
    QString CurrentA0100() const;
    int CurrentRecordId() const;
    QString CurrentID() const;  // text of the current cell
    int CurrentCol() const;
    QString ColFieldName() const;
    QString CurrSqlExpress() const;  // the present query, with one "order by" at its end

    int FixedCols() const;
    void setFixedCols(int count);  // frozen columns; counts at once

    bool CommitEdit();  // ends the cell edit and writes it; False: refused, the cell stays open
    // The same for a window that closes: what is half typed is written only after a question.
    bool CloseEdit();
    struct Place {
        int row = 0, top = 0, column = 0;
        RowKey key = {};
    };
    Place Position() const;
    // The same row, else one of the same person, else one at that place.
    void RestorePosition(const Place& place);

    // For a host that writes rows itself: shows them as they are now.
    void ReadAgain();

  signals:
    void RowChanged(int row, const QString& B0110, const QString& A0100);  // no row: empty keys
    void PointerClick(int button, const QPoint& globalPosition);           // 1 left, 2 right
    void StateChanged(int first, int second);  // delete is allowed when first = 0 and second <> 0
    void UndoStateChanged(bool enabled);
    // A unit has another code, or is no more: the host's tree is older than the organisation.
    void PlaceGone();
    void Edited(const QVector<common::PersonKey>& persons);  // cells of these were written
    void Progress(int percent);
    void KeyDown(int key, Qt::KeyboardModifiers shift);
    void GotFocus();

  private:
    void handleKey(QKeyEvent* event, bool& handled);
    struct Private;
    std::unique_ptr<Private> p_;
};

}  // namespace grid
