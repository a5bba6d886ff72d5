#pragma once

#include <QComboBox>
#include <QLabel>
#include <QWidget>
#include <memory>

#include "common/Viewer.h"
#include "forms/Form.h"
#include "reports/FormPrinter.h"
#include "reports/RosterColumns.h"
#include "start/Commands.h"
#include "start/SysCommon.h"

namespace Ui {
class FormDesk;
}

namespace papers {

struct Paper {
    int code = 0;
    QString name;
};

// For whom forms are filled. It counts from the next time the desk serves it.
struct Scope : common::Viewer {
    ado::Connection* PhotoCn = nullptr;  // where photos are kept; null: with the rest
    QString UnitType;                    // of the persons' units, for statistics
    QString CurrentUnit;                 // the tree opens there
    QString query;                       // key query: only those; empty: all
    QString work;                        // what they are printed for: each has its usual papers
    common::PersonKey person;            // chosen first
    bool listsPersons = false;           // those of the query stand in a list, in place of the tree
    bool DepHaveChild = true, ShowStation = false;
    // Rosters get their computed column, such as the back pay of a wage change.
    bool hasBackPay = false;
    bool withBuffers = false;         // businesses that aren't filed yet count too
    QHash<QString, QString> Instead;  // by the set tables that they stand for in the details of a person
};

// Where forms are filled, looked at and printed: the organisation or a list of persons on the left, the
// chosen form for the chosen person, unit or department on the right. Hosts say which forms there are, place
// its commands in its bar, and may add some of their own.
class FormDesk : public QWidget {
    Q_OBJECT
  public:
    FormDesk(start::SysCommon& services, const QString& title);
    ~FormDesk() override;

    start::Commands& commands() { return commands_; }
    // Keys of commands as they shall stand in the bar, behind the choice of the form.
    void placeCommands(const QStringList& keys);

    // Registration forms, rosters or statistics tables. The one with the same number stays chosen.
    void setPapers(forms::Kind kind, const std::vector<Paper>& papers, const QString& caption = "表格：");
    void choose(int code);  // the user's last choice, or the only one, is there from the start
    bool isChosen() const { return ReportCode_ >= 0; }
    void serve(const Scope& scope);  // persons and form anew, whatever was typed
    void FillChosenReport();         // the form anew, with the data as they are now
    // Asked before other papers or persons come, and before the window closes. False: the user wants to keep
    // what he typed into the form. mayLeave is for those who ask others too: it's asked again after their no.
    bool mayLeave() { return mayDiscard({}); }
    bool mayDiscard();

    QString treelocal() const { return treelocal_; }
    common::PersonKey current() const { return {curB0110_, curA0100_}; }

  signals:
    void selectionChanged();

  private:
    void addCommands();
    void addNames();
    void take(int code);
    void takeUsual();
    QString usualKey() const;
    bool mayDiscard(reports::Sheet::Place kept);
    reports::Sheet::Place kept() const;
    bool mayRefill();
    bool mayPrintAnew();
    void fill();
    void loadTree();
    void LoadList();
    void takeListed();
    void goBack();
    void nodeSelected();
    reports::RosterColumns::Column computedColumn() const;
    void fillRoster();
    void enableCommands();
    void batchPrint();
    void printGrouped(int grouping);
    void showDetails();
    QString persons() const;

    start::SysCommon& services_;
    std::unique_ptr<Ui::FormDesk> ui_;
    start::Commands commands_;
    QLabel* caption_;
    QComboBox* cboRegistry_;
    reports::FormPrinter ReportPrinter_;
    Scope scope_;
    forms::Kind kind_ = forms::Kind::Registration;
    int ReportCode_ = -1;
    QString treelocal_ = "1=1";
    QPersistentModelIndex node_;              // of the tree
    QString curB0110_, curE0122_, curA0100_;  // unit, department and person of the selection
};

}  // namespace papers
