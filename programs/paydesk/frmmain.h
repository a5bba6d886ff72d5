#pragma once

#include <QComboBox>
#include <QLabel>
#include <QMainWindow>
#include <QProgressBar>
#include <QToolButton>
#include <functional>
#include <memory>

#include "files/Profile.h"
#include "paydesk/Modules.h"
#include "start/Background.h"
#include "start/Commands.h"
#include "start/LogEntry.h"

namespace Ui {
class frmmain;
}

namespace paydesk {

// Main window: the list bar with the programs and wage businesses of the user, the working environment, and
// the windows that open inside.
class frmmain : public QMainWindow, public MainWindow {
    Q_OBJECT
  public:
    explicit frmmain(Session& session, QWidget* parent = nullptr);
    ~frmmain() override;
    // What opens a wage business. Without it only those are listed that another program carries out.
    void onBusiness(std::function<void(Session&, MainWindow&)> open);
    void load();
    // A wage business with its persons, from the lists of another program.
    void takeUp(const start::Work& asked);

    // Set when the user wants to work elsewhere: the next session, or an empty pointer for a new login.
    bool goesOn() const { return goesOn_; }
    std::unique_ptr<Session> takeNext() { return std::move(next_); }

    void SetStatusText(Panel panel, const QString& text) override;
    void setUnitPanel(QWidget* window, const QString& text) override;
    void ShowProgress(int percent) override;
    void showChild(QWidget* window) override;
    QWidget* widget() override { return this; }

  protected:
    void closeEvent(QCloseEvent* event) override;
    bool event(QEvent* event) override;

  private:
    void refresh();
    void buildToolbar();
    void buildStatusBar();
    void addCommands();
    void showTools();
    void showUnitPanel();
    void loadCategories();
    void loadListBar();
    void showEnvironment();
    void countAgain();
    QString unitName() const;
    void changeCategory(int index);
    void chooseUnit();
    void changeEnvironment(const std::function<void()>& change);
    bool takeCategory(const QString& id);
    bool isStillOffered(const Entry& entry);
    void run(const Entry& entry);
    bool entersBesideOthers();
    void openBusiness(const BusinessItem& item);
    void enterBusiness(const BusinessItem& item);
    void showWageRecords();
    start::Work work() const;
    void logInAgain();
    void switchDatabase();
    void goOnWith(std::unique_ptr<Session> next);
    void choosePicture();
    void setUpListBar();
    bool closeChildren();
    QStringList hiddenModules() const;

    Session& session_;
    start::Launcher launcher_;
    files::Profile profile_;
    std::unique_ptr<Ui::frmmain> ui_;
    std::function<void(Session&, MainWindow&)> openBusiness_;
    start::Commands commands_;
    QToolButton* unit_;
    QComboBox* category_;
    QLabel* panels_[5];
    QProgressBar* progress_;
    bool goesOn_ = false;
    std::unique_ptr<Session> next_;
    start::LogEntry log_;
    start::Background counter_;
};

}  // namespace paydesk
