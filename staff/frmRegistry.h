#pragma once

#include <QComboBox>
#include <memory>

#include "reports/FormPrinter.h"
#include "staff/ChildWindow.h"
#include "start/Commands.h"

namespace Ui {
class frmRegistry;
}

namespace staff {

// Registration forms of persons and units, or advanced rosters: the organisation on the left, the chosen form
// filled for the chosen node on the right. After a query a registration form is chosen from a list of those
// found.
class frmRegistry : public ChildWindow {
    Q_OBJECT
  public:
    enum ReportType { Registration = 1, Roster = 2 };
    frmRegistry(MainForm& main, ReportType type);
    ~frmRegistry() override;

    QString treelocal() const override { return treelocal_; }
    void ShowQuery() override;
    void RefreshView(Refresh what = All) override;
    void showCategory() override;
    void follow(const ViewOptions& options) override;
    common::PersonKey current() const override { return {curB0110_, curA0100_}; }

  private:
    void addCommands();
    void addNames();
    void loadForms();
    void loadTree();
    void LoadList();
    void chooseForm();
    void nodeSelected();
    void FillChosenReport();
    void batchPrint();
    void printGrouped(int grouping);
    void showDetails();
    void toggleTree();
    void enableCommands();
    bool isOfPersons() const;

    ReportType type_;
    std::unique_ptr<Ui::frmRegistry> ui_;
    start::Commands commands_;
    QComboBox* cboRegistry_;
    reports::FormPrinter ReportPrinter_;
    int ReportCode_ = -1;
    QString treelocal_ = "1=1";
    QString curB0110_, curE0122_, curA0100_;  // unit, department and person of the selection
};

}  // namespace staff
