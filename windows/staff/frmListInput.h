#pragma once

#include <memory>

#include "grid/Rowpad.h"
#include "staff/ChildWindow.h"
#include "staff/Session.h"

namespace business {
class BusinessQuery;
}
namespace Ui {
class frmListInput;
}

namespace staff {

// The spreadsheet of the personnel program: the organisation on the left, one set of all persons of the
// chosen node above, one sub-set of the current person below.
class frmListInput : public ChildWindow {
    Q_OBJECT
  public:
    explicit frmListInput(MainForm& main);
    ~frmListInput() override;
    void load();
    void saveLayout() const;

    const std::vector<common::NamedSet>& sets() const { return sets_; }
    QString mainSet() const;
    void setMainSet(const QString& set);
    bool setSubListVisible(bool isVisible);   // False: a refused value waits
    void filter(const queries::Asked& rows);  // of the upper list, until others are chosen
    grid::Rowpad& mainList();
    grid::Rowpad& ActiveRowpad();           // that had the focus last
    void takeFocus();                       // where the user worked last
    int shownCount() const;                 // rows of the upper list
    QString node() const { return node_; }  // code of the place in the tree
    void showChanged();                     // somebody else has written rows

    // Rows of open businesses among the settled ones, to look at; null: the sets as they are.
    void showBusinesses(const business::BusinessQuery* query);
    bool showsBusinesses() const { return businesses_; }

    void run(const QString& command) override;
    QString treelocal() const override { return strtreelocal_; }
    QString cxstring() const override;
    QString shownOf(const QString& query) const override;
    queries::QueryResult found() const override;
    bool commit() override;
    void dropEmpty() override;
    bool mayClose() override;
    void ShowQuery() override;
    void RefreshView(Refresh what = List) override;
    void showCategory() override;
    void follow(const ViewOptions& options) override;
    bool isEditable() const override { return !businesses_; }
    void setEditing(bool isOn) override;
    common::PersonKey current() const override;
    QString state() const override { return isMainActive_ ? "主列表:就绪" : "子列表:就绪"; }
    QString place() const override;
    // Whether he is in front after the list was read anew. Else nobody is, and the user knows it.
    bool isStill(const common::PersonKey& before);

  signals:
    void businessesShown();  // or the settled rows again

  private:
    void addAnswers();
    void answerGrid(const QString& command, void (grid::Rowpad::*act)(), bool changesRows = false);
    void answerNewRow(const QString& command, void (grid::Rowpad::*act)());
    void connectGrid(grid::Rowpad& grid);
    void applySettings();
    void loadTabs();
    void placeSubList();
    bool nodeClicked();
    void followOrganisation();
    void checkPlace(const QString& code);
    void showMain(const queries::Asked& filter = {{}});
    void tellWhatIsShown();
    void tellWhatToAdd();
    void OptionShow();
    void rowChanged(int row);
    void tabChanged(int tab);
    void listTabs(const QPoint& at);
    void showSubList();
    void turnToMain();
    bool commitCells();
    void checkFields();
    void save(grid::Rowpad::Format format);
    bool isUnitMainSet() const;

    std::unique_ptr<Ui::frmListInput> ui_;
    std::vector<common::NamedSet> sets_;  // of the category
    QString node_, strtreelocal_ = "1=1";
    queries::Asked filter_{{}};  // rows of the upper list that are left
    int tab_ = 0;
    common::PersonKey shownPerson_;  // whose rows the lower list shows
    grid::Rowpad::Place place_;      // of that person above
    const business::BusinessQuery* businesses_ = nullptr;
    bool isSubListWanted_ = false;
    bool isMainActive_ = true;  // the upper list had the focus last
    bool isEditing_ = false;
    bool isFollowing_ = false;                  // a change of the organisation
    int CurrentSortId = 0, CurrentGroupId = 0;  // schemes applied last
    bool mayUndo_[2] = {};                      // in the lower list and in the upper one
};

}  // namespace staff
