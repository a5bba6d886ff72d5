#pragma once

#include <memory>

#include "cards/Keyform.h"
#include "staff/ChildWindow.h"
#include "start/Commands.h"
#include "tree/VQXAddTree.h"

namespace Ui {
class frmViewWindow;
}

namespace staff {

class FloatingPhoto;

// One person or unit on two cards: the main set above, a sub-set below, with the photo. The organisation tree
// beside them, or the answer of a query, leads from one to the next.
class frmViewWindow : public ChildWindow {
    Q_OBJECT
  public:
    explicit frmViewWindow(MainForm& main);
    ~frmViewWindow() override;

    // Somebody's record; with a sub-set also the rows there.
    void open(const common::PersonKey& key, const QString& set);
    // A new record in a sub-set of somebody, or, without a key, somebody new at this place of the tree.
    void addTo(const common::PersonKey& key, const QString& set, const QString& place);

    QString treelocal() const override { return treelocal_; }
    bool commit() override;
    void ShowQuery() override;
    void RefreshView(Refresh what = List) override;
    void forgetEdits() override;
    void showCategory() override;
    void follow(const ViewOptions& options) override;
    common::PersonKey current() const override;
    void RefreshOnActivate();  // other windows may have changed people and units meanwhile

  protected:
    void closeEvent(QCloseEvent* event) override;

  private:
    void addCommands();
    void updateCommands();
    void connectCard(cards::Keyform& card);
    void apply();
    void loadSets();

    void choose(const tree::TreeNode& node);
    void notePlace();  // that is chosen in the tree
    void goTo(const common::PersonKey& key);
    void followMoved();
    void loadTree();
    common::PersonKey followed(const common::PersonKey& key);
    void selectShown();
    void showPhoto();
    void add();
    void edit();
    void saved();
    void find();

    QString chosenSet() const;  // of the lower card
    bool isPanelOpen() const;
    void showPanel();
    void showSubSet();
    void move(int direction);
    void applyColours();

    std::unique_ptr<Ui::frmViewWindow> ui_;
    start::Commands commands_;
    FloatingPhoto* photo_;
    cards::Keyform* focused_;         // the card that had the focus last
    QSet<cards::Keyform*> undoable_;  // those with steps that can be taken back
    QString treelocal_ = "1=1";
    common::Place place_;  // of the next new person
    bool isRoot_ = false;
};

}  // namespace staff
