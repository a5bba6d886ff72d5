#pragma once

#include <QMainWindow>
#include <functional>
#include <memory>

#include "business/CBusiness.h"
#include "start/Commands.h"

namespace Ui {
class frmBusinessMain;
}

namespace paydesk {

class MainWindow;
class Session;

// The window in which a wage business is carried out: choose persons, prepare, calculate, look, save.
class frmBusinessMain : public QMainWindow {
    Q_OBJECT
  public:
    // Throws BusinessRefused when the business may not be opened now.
    frmBusinessMain(Session& session, MainWindow& main, const business::BusinessSettings& settings);
    ~frmBusinessMain() override;

    QAction* command(const QString& key) const { return commands_[key]; }  // by the keys of the toolbar
    void RefreshView();

  protected:
    void closeEvent(QCloseEvent* event) override;

  private:
    using Step = std::function<void()>;
    void addCommands();
    void addApproval();
    void addGridCommands();
    void placeCommands();
    bool isEditable() const;
    void updateCommands();
    void work(const QString& status, const Step& step);

    void setupGrid();
    void SetupOrgTree();
    void LoadSetList();
    void GetSelectedPersonsSql();
    QString pickedPerson() const;
    QString persons() const;

    void choosePersons();
    void initialise();
    void calculate();
    void approve(bool passes);
    void save();
    void file(business::PersonCopies::Filing filing);
    bool mayDiscard(const QString& persons);  // asks when something would be lost; empty: of everybody
    void find();
    void showHistory();
    void showSettings();
    void switchMode(const QString& mode);
    void showMode();

    Session& session_;
    MainWindow& main_;
    std::unique_ptr<Ui::frmBusinessMain> ui_;
    start::Commands commands_;
    business::CBusiness business_;
    int logId_ = 0;
};

}  // namespace paydesk
