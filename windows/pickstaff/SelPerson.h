#pragma once

#include <QSet>
#include <QWidget>
#include <functional>
#include <memory>

#include "common/Names.h"
#include "pickstaff/Settings.h"

class QStackedLayout;

namespace tree {
class VQXAddTree;
struct TreeNode;
}  // namespace tree

namespace pickstaff {

class PersonList;
class Selection;

// Lets the user choose persons: by condition, by unit and department, or by hand. The choice lives in the
// table TblTemp on the host's connection, one row a person (B0110, A0100, E0122, A0101, A0107, ID, Checked).
// Chosen are the rows with Checked = '1'.
//
//   SelPerson1->Cn = &cn;
//   SelPerson1->TypeID = "A001";
//   SelPerson1->TblTemp = "##sel";
//   SelPerson1->fillTable("");  // nobody yet
//   SelPerson1->LoadPersons();
//   SelPerson1->pickstaffMode(pickstaff::DepartMentSelect);
class SelPerson : public QWidget, public Settings {
    Q_OBJECT
    Q_PROPERTY(bool IsHaveCheck MEMBER IsHaveCheck)
    Q_PROPERTY(bool AutoUpdateChecked MEMBER AutoUpdateChecked)
    Q_PROPERTY(bool ColumnOrder MEMBER ColumnOrder)
    Q_PROPERTY(bool ShowPeo MEMBER ShowPeo)
    Q_PROPERTY(bool ShowUM MEMBER ShowUM)
    Q_PROPERTY(bool ShowStation MEMBER ShowStation)
    Q_PROPERTY(QString OrderFields MEMBER OrderFields)
    Q_PROPERTY(QString B0110Name MEMBER B0110Name)
    Q_PROPERTY(QString E0122Name MEMBER E0122Name)
    Q_PROPERTY(QString RootName MEMBER RootName)
  public:
    explicit SelPerson(QWidget* parent = nullptr);
    ~SelPerson() override;

    // Makes the selection table anew with the persons of a key query, all chosen; an empty one: nobody.
    // The filter then leaves only some chosen, see filterTmpTbl; behind "0" it is the key query itself. False
    // after a failure, which it has shown.
    bool fillTable(const QString& strConditon, const QString& FilterConditon = {});
    // Leaves the first n persons chosen ("30"), a share of them ("0.5"), or those of a condition or key
    // query.
    void filterTmpTbl(const QString& FilterConditon);
    void destroyTbl();

    // Shows the persons of the selection table in the present ListStyle; with blnFilter only the chosen ones.
    void LoadPersons(bool blnFilter = false);
    void refreshPerson(bool blnFilter = false);  // reads them again

    // Opens the dialog of a way to choose.
    enum Outcome { Refused = 0, Changed = 1, Unchanged = 2 };
    Outcome pickstaffMode(SelectType mode);
    // Writes the checks that AutoUpdateChecked = False left in the view.
    bool commitPickstaff();

    // Checks persons by their place in the list: "3" the first three, "0.5" a share, "2..5", "@3,@5".
    void setItemCheck(const QString& strIndexes, bool ItemCheck = true, bool Append = false);
    void RemoveListItem(const QString& key);  // of the list ("01pKey…") or the tree ("P01.…")

    int ToTalPerson() const;
    QString CurrentB0110() const;
    QString CurrentA0100() const;
    common::PersonKey SelectItem() const;  // empty: none
    void FirstPeop();
    void NextPeop();
    QString getTreeKey() const;
    static QString CurrentUnitType(const QString& key);  // of a tree node: "UN", "UM" …; persons: empty

    void find();
    void designScheme();
    void showPersonData();

  signals:
    // XNode: key of the list's item or the tree's node.
    void Click(const QString& B0110, const QString& A0100, const QString& XNode);
    void DblClick(const QString& B0110, const QString& A0100, const QString& XNode);
    void NodeCheck(const QString& B0110, const QString& A0100, const QString& XNode, const QString& QuerySQL);
    void TotalPickstaff(int lngCount);
    void TotalCheckedPerson(int lngCount);
    void LoadStatus(int intProgress);  // per cent

  private:
    bool attempt(const std::function<void()>& step);
    bool write(const std::function<void()>& checks);
    void tell(int chosen);
    void tellCounts();  // of the table
    void loadList(bool chosenOnly);
    bool loadTree();  // False: not read
    void showView(const common::PersonKey& current);
    void personChecked(int row);
    void nodeChecked(const tree::TreeNode* node);
    QVector<common::PersonKey> shownPersons(bool checkedOnly) const;  // in the present view
    int checkedCount() const;                                         // of these
    common::PersonKey currentPerson() const;
    QString currentKey() const;

    std::unique_ptr<Selection> selection_;
    PersonList* lvwPerson_;
    tree::VQXAddTree* AddTree1_;
    QStackedLayout* views_;
    QSet<CtlListStyle> loaded_;  // views that show the present selection
};

}  // namespace pickstaff
