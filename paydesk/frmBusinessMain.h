#pragma once

#include <QMainWindow>
#include <QMap>
#include <functional>
#include <memory>

#include "business/CBusiness.h"

namespace Ui {
class frmBusinessMain;
}

namespace paydesk {

class MainWindow;
class Session;

struct CommandLook {
    QString icon = {}, tip = {}, shortcut = {};
};

// The window in which a wage business is carried out: choose persons, prepare, calculate, look, save.
class frmBusinessMain : public QMainWindow {
    Q_OBJECT
  public:
    // Throws BusinessRefused when the business may not be opened now.
    frmBusinessMain(Session& session, MainWindow& main, const business::BusinessSettings& settings);
    ~frmBusinessMain() override;

    QAction* command(const QString& key) const { return commands_.value(key); }  // by the keys of the toolbar
    void RefreshView();

  protected:
    void closeEvent(QCloseEvent* event) override;

  private:
    using Step = std::function<void()>;
    QAction* addCommand(const QString& key, const QString& caption, const Step& step,
                        const CommandLook& look = {});
    void addCommands();
    void addApproval();
    void addGridCommands();
    void placeCommands();
    bool isEditable() const;
    void updateCommands();
    void guarded(const Step& step);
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
    void approve(const QString& mark);
    void save();
    bool mayDiscard();  // asks when something would be lost
    void find();
    void showHistory();
    void showSettings();
    void switchMode(const QString& mode);
    void showMode();

    Session& session_;
    MainWindow& main_;
    std::unique_ptr<Ui::frmBusinessMain> ui_;
    business::CBusiness business_;
    QMap<QString, QAction*> commands_;
    bool busy_ = false;
    int logId_ = 0;
};

}  // namespace paydesk
