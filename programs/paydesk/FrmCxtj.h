#pragma once

#include <QComboBox>
#include <QLabel>
#include <QMainWindow>
#include <memory>

#include "common/PersonKeys.h"
#include "queries/QueryCenter.h"
#include "queries/QueryResult.h"
#include "start/Commands.h"

namespace Ui {
class FrmCxtj;
}

namespace paydesk {

class MainWindow;
class Session;

// The settled wage records of all persons, outside a business: looked through, queried, counted and mended.
class FrmCxtj : public QMainWindow {
    Q_OBJECT
  public:
    FrmCxtj(Session& session, MainWindow& main);
    ~FrmCxtj() override;

  protected:
    void closeEvent(QCloseEvent* event) override;
    void hideEvent(QHideEvent* event) override;

  private:
    void addQueries();
    void addEditing();
    void addView();
    void placeCommands();
    void chooseCategory(const QString& category);
    void loadSets();
    void loadFilter();
    void loadTree();
    void nodeClicked();
    void followOrganisation();
    void RefreshForm();
    void RefreshData();
    void chooseSet();
    void ask(queries::QueryResult::Kind kind, const std::function<bool(queries::QueryCenter&)>& window);
    void updateCommands();
    void modifyAll();
    void addForAll();

    queries::Scope scope() const;
    queries::QueryCenter center() const;
    QString shown() const;      // key query of those whom a command for all of them is for
    QString markShown() const;  // condition of the chosen approval mark
    QString setId() const;
    bool isMainSet() const { return setId().endsWith("001"); }
    bool isEditing() const { return commands_["Edit"]->isChecked(); }

    Session& session_;
    MainWindow& main_;
    std::unique_ptr<Ui::FrmCxtj> ui_;
    start::Commands commands_;
    QComboBox *cmb_zj_, *cmb_filter_;
    QLabel* setKind_;
    QLabel* query_;  // whose result is shown
    QAction* filterAction_ = nullptr;
    QAction* filterCaption_ = nullptr;
    common::Viewer viewer() const;
    QString mCategory_, treelocal_ = "1=1", node_;
    bool isFollowing_ = false;  // a change of the organisation
    queries::QueryResult result_;
    std::unique_ptr<common::PersonKeys> found_;  // by the query; they stay when their records change
    bool mayUndo_ = false;
};

}  // namespace paydesk
