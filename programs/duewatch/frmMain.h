#pragma once

#include <QMainWindow>
#include <memory>

#include "duewatch/DueList.h"
#include "duewatch/Session.h"
#include "start/Commands.h"
#include "start/EmptyHint.h"

class QLabel;
namespace Ui {
class frmMain;
}

namespace duewatch {

// The years on the left, who was found due in the chosen one on the right. Only the current year can be
// checked.
class frmMain : public QMainWindow {
    Q_OBJECT
  public:
    explicit frmMain(Session& session, QWidget* parent = nullptr);
    ~frmMain() override;
    void load();

  private:
    void addCommands();
    void fillYears();
    void showPlace();
    int chosenYear() const;  // 0: none
    void showYear();
    DueList read(int year);
    void showList(const DueList& list);
    void check();
    void ExportResults();

    Session& session_;
    std::unique_ptr<Ui::frmMain> ui_;
    start::Commands commands_;
    DueList list_;
    start::EmptyHint* hint_;  // in the empty list
    QLabel *place_, *age_;    // whose results, and whether they are of an earlier check
};

}  // namespace duewatch
