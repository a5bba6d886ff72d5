#pragma once

#include <QComboBox>
#include <QLabel>
#include <QMainWindow>
#include <QPointer>
#include <memory>

#include "signoff/Session.h"
#include "start/Commands.h"

namespace Ui {
class frmMain;
}

namespace signoff {

// The approval, step by step: receive what a unit reported, audit it, decide, answer and file. What isn't
// filed when the window closes is given up, and can be received again.
class frmMain : public QMainWindow {
    Q_OBJECT
  public:
    explicit frmMain(Session& session, QWidget* parent = nullptr);
    ~frmMain() override;
    void load();
    QAction* command(const QString& key) const { return commands_[key]; }

  protected:
    void closeEvent(QCloseEvent* event) override;

  private:
    void addCommands();
    void SetToolbarState();  // what can be done follows from how far the business is
    void SetupListGrid();
    void FillSetList();
    void ShowSelectedSet();
    void RefreshView();
    void showBusiness();
    void countPersons();
    void showPresent();  // after somebody was taken out

    void receive();
    void count();
    void audit();
    void SetCheckResult(bool passes);  // of the persons in the selected rows
    std::optional<QString> askReason(const QStringList& names);
    bool mayGiveUp();
    void send();
    void save(business::Filing filing);
    struct Decided {
        QStringList passed, refused;
    };
    Decided decided();
    bool confirmFiling(const Decided& persons, const QString& title, business::Filing filing);
    void tellFiled(const QString& sent, const Decided& persons);
    void checkIn();
    void showComparison();  // of the person in front
    common::PersonKey current() const;
    template <class Window>
    void open(QPointer<Window>& window);
    void closeViews();

    Session& session_;
    std::unique_ptr<Ui::frmMain> ui_;
    start::Commands commands_;
    QComboBox* cboSets_;
    QLabel* panels_[4];
    bool hasWork_ = false;  // amounts were corrected or persons decided since the package came
    QPointer<class frmCheck> check_;
    QPointer<class frm_peombinfo> templates_;
};

}  // namespace signoff
