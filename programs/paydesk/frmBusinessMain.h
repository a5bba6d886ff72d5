#pragma once

#include <QMainWindow>
#include <functional>
#include <memory>
#include <optional>

#include "business/CBusiness.h"
#include "start/Commands.h"
#include "start/LogEntry.h"

class QMenu;
namespace Ui {
class frmBusinessMain;
}

namespace paydesk {

class BusinessPapers;
class EntryCard;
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
    // Takes these persons, as far as the business is for them.
    void begin(const QVector<common::PersonKey>& persons);

  protected:
    void closeEvent(QCloseEvent* event) override;
    bool event(QEvent* event) override;

  private:
    using Step = std::function<void()>;
    void addCommands();
    void addApproval();
    void addGridCommands();
    void addCardCommands();
    void addModes();
    void placeCommands();
    Step afterEdit(const Step& step);
    bool commitEdit();
    void setupCard();
    bool isEditable() const;
    void modifyAll();
    void updateCommands();
    void work(const QString& status, const Step& step);
    void workForAll(const QString& status, const QString& failure, const Step& step);

    void setupGrid();
    void SetupOrgTree();
    void LoadSetList();
    void GetSelectedPersonsSql();
    void pickPerson();
    QString persons() const;
    QString one() const;

    void choosePersons();
    void refresh();
    void showChosen();
    void initialise();
    std::optional<business::CBusiness::Result> askAbout(const business::CBusiness::Earlier& earlier);
    void calculate();
    void showResult();
    void tell(const business::CBusiness::Remarks& remarks);
    void followEdit();
    void follow();
    void approve(bool passes);  // of the persons in the selected rows
    void doAgain();
    void requireStill(const QString& persons);
    void save();
    void file(business::Filing filing);
    void tellStored(const business::CBusiness::Stored& stored, const QString& done, const QString& next = {});
    bool mayDiscard(const QString& persons);  // asks when something would be lost; empty: of everybody
    void addPapers();
    void showPapers();
    void ShowEntryView();
    void showRow(int row);
    void find();
    void showHistory();
    void showSettings();
    void switchMode(const QString& mode);
    void showMode();

    Session& session_;
    MainWindow& main_;
    std::unique_ptr<Ui::frmBusinessMain> ui_;
    start::Commands commands_;
    const std::unique_ptr<business::CBusiness> opened_;
    business::CBusiness& business_;
    BusinessPapers* papers_ = nullptr;
    QMenu* popup_ = nullptr;
    QVector<common::PersonKey> edited_;  // their amounts don't follow yet
    QStringList told_;                   // remarks on persons
    QString withoutResult_;              // the same in the status bar
    common::PersonKey person_;           // the one in work, when it's one at a time
    EntryCard* card_ = nullptr;          // he stands on it; null: in the list
    QString asked_;                      // version of the records when the commands were enabled
    std::optional<start::LogEntry> log_;
};

}  // namespace paydesk
