#pragma once

#include <QMap>
#include <QWidget>
#include <memory>

#include "common/Viewer.h"
#include "grid/RowpadSettings.h"

namespace cards {

// Card of one person or unit, laid out by a stored template (database/cards.md): pages as on paper, with a
// tree to choose from and an area with the rows of all sub-sets. What is typed into a cell is written when
// the cell is left.
//
//   card->Cn = &cn; card->rights = rights; card->TypeID = "A001"; card->TemplateID = id;
//   card->RefreshTemplate();
//   card->OpenTemplate(unit, person);
//   card->LockEdit = false; card->RefreshView();
//
// Hosts set the members in any order. Those in front count from RefreshTemplate, the others from RefreshView
// too. What stands behind it:
//   CardForm     the template filled: a sheet, and the record of its cells
//   CardEditor   keys and mouse in the boxes, as on a card by view; CardStore writes
//   CardPages    the sheet as on paper, with the boxes over their cells
//   CardSubSets  the area of sub-sets
class Cardpad : public QWidget, public common::Viewer {
    Q_OBJECT

  public:
    explicit Cardpad(QWidget* parent = nullptr);
    ~Cardpad() override;

    ado::Connection* PhotoCn = nullptr;  // where photos are kept; null: with the rest
    int TemplateID = 0;                  // mb_basicinfo.mb_id; 0 = none
    QString Condition;                   // key query, or a condition on persons, which is quicker;
                                         // empty = everybody that the user may see
    bool ShowStation = false;

    bool LockEdit = true;  // nothing can be changed
    bool UndoMode = true;
    bool IsContractField = false;  // changes of linked fields go to the ChangeRecorder
    bool ShowTree = true, ShowPageTabs = true, ShowSubSets = false;
    bool MayAdd = true, MayInsert = true, MayDelete = true;  // rows of sub-sets; the user's functions
    bool ShowColumnHeads = false, ShowRowHeads = false;
    bool CenterCodeBox = false;  // lists of codes open in the middle of the window, not below their field
    bool TransMode = true;       // pages as wide as the window, else as large as on paper
    int BackgroundStyle = 4;  // of cells that can be filled: 0 dotted, 1 lines, 2 raised, 3 sunken, 4 plain
    int DateFormat = 1;       // 0 "YYYY年MM月DD日", 1 "YYYY.MM.DD", 2 "YYYY-MM-DD"
    // In the area of sub-sets, as those of a list.
    int CodeColor = grid::RowpadLook().CodeColor, GeneralColor = grid::RowpadLook().GeneralColor;

    // These answer False when the user stays at a value that couldn't be saved, or when a failure was told.
    bool RefreshTemplate();  // loads the template, the tree and the first record
    bool OpenTemplate(const QString& unit, const QString& person);
    bool ShowAllRecords();  // reads the records of Condition again
    bool CommitEdit();      // writes what is being typed
    bool SettleNewcomer();  // as in grid::Rowpad
    bool UnloadData();      // before the window closes

    void RefreshView();     // the same record in its new look
    void Reload();          // the same record as it's stored now
    void RefreshSubSets();  // shows, fills or hides their area

    // The keys go there; to the card itself with setFocus().
    void FocusTree();
    void FocusSubSets(int by = 0);  // the set so many tabs on

    void AddRecord();     // a new person in the chosen unit; written at once
    void InsertRecord();  // before the shown one
    void DeleteRecord();  // asks
    void DropEmpty();     // what was added and holds nothing
    void FindRecord();

    void ClearField();  // these four work on the present cell
    void CutCells();
    void CopyCells();
    void PasteCells();
    void CheckFields();  // checks every value of the card

    void DoPrint(bool dialog);
    void PrintView();
    bool ExportData(const QString& file);  // .htm, .xlsx, .pdf, else text with tabs

    void UndoEdit(int count = 1);
    void ForgetEdits();   // there is nothing to undo any more
    void ShowUndoList();  // lets the user choose the step

    // Media of the shown person, as in grid::Rowpad.
    QString GetMediaFields(QMap<int, QString>& titles) const;
    void LoadPhoto(QString& file, int slot) const;
    void SavePhoto(const QString& file, const QString& title, int slot);
    void DeletePhoto(int slot);

    QString CurrentB0110() const;
    QString CurrentA0100() const;
    QString CurrentNodeKey() const;  // "UN", "UM" or "US" and the code, of the tree; empty: none of these

  signals:
    void RecordChanged();
    void PlaceGone();  // his unit has another code: what the host has loaded is older than the organisation
    void PopupRequest(const QPoint& globalPosition);
    void UndoStateChanged(int count);

  private:
    struct Load;
    struct Private;
    std::unique_ptr<Private> p_;
};

}  // namespace cards
