#pragma once

#include <QComboBox>
#include <QLabel>
#include <QMainWindow>
#include <QPointer>
#include <QProgressBar>
#include <memory>

#include "staff/ChildWindow.h"
#include "staff/Menus.h"
#include "staff/Session.h"
#include "start/Commands.h"
#include "start/Launcher.h"
#include "start/LogEntry.h"

class QMdiSubWindow;
namespace Ui {
class MainForm;
}

namespace staff {

class frmListInput;

// The frame of the personnel program: menus, tool bars, the choice of category and set, and the windows that
// open inside. Most of its commands come from the families that the program's Edition names.
class MainForm : public QMainWindow {
    Q_OBJECT
  public:
    explicit MainForm(Session& session, QWidget* parent = nullptr);
    ~MainForm() override;
    void load();

    Session& session() { return session_; }
    start::Commands& commands() { return commands_; }
    Menus& menus() { return menus_; }
    start::Launcher& launcher() { return launcher_; }
    start::Work work() const;  // what another program gets to know
    const ViewOptions& options() const { return options_; }
    // Switches one of them, by the key of its command, as the user does in the menu.
    void setOption(const QString& key, bool isOn);
    bool isEditing() const { return commands_["YnEdit"]->isChecked(); }
    void setEditing(bool isOn);  // remembered for the next start

    frmListInput& list() { return *list_; }
    ChildWindow* active() const;  // null: none is open
    // Opens a window inside, or brings it to the front.
    void showChild(ChildWindow& window);
    void leave(const ChildWindow& window);  // for the one before, before this one closes
    // Other persons come in place of those that the windows show. False: a refused value waits in an open
    // cell, or the user keeps what he would lose.
    bool mayLeave() const;
    // Before a command: what was just typed is written, and added records that are still empty go. False: a
    // refused value waits.
    bool settle();
    bool choose(const QString& category);
    void showProgress(int percent);  // 100: done
    void showStatus();               // of the active window

  signals:
    // The active window, its records or its place are others, or a command has ended: commands of families
    // may be possible now, or not.
    void stateChanged();
    void categoryChanged();
    void refreshed();  // the list was read again; other programs may have changed more than that

  protected:
    void closeEvent(QCloseEvent* event) override;

  private:
    void addCommands();
    void addRouted();
    void addWindowCommands();
    void addOptions();
    void placeCommands();
    void dropEmptyRecords(const QMdiSubWindow* except = nullptr);
    void buildStatusBar();
    void tile(Qt::Orientation orientation);
    void listWindows();
    void loadCategories();
    void showCategory();
    void loadSets();
    void updateCommands();
    void option(const char* key, const char* caption, bool ViewOptions::*member, const char* setting);
    struct Option {
        bool ViewOptions::*member;
        QString setting;
    };
    void setUpUnits();
    void repairRecords();
    void runStartCommand();

    Session& session_;
    start::Launcher launcher_;
    std::unique_ptr<Ui::MainForm> ui_;
    start::Commands commands_;
    Menus menus_;
    ViewOptions options_;
    QHash<QString, Option> optionKeys_;
    QPointer<QMdiSubWindow> front_;
    frmListInput* list_;
    QComboBox* cmb_zj_;
    QLabel* setKind_;
    QLabel* panels_[4];
    QProgressBar* PB1_;
    std::optional<start::LogEntry> log_;
};

}  // namespace staff
