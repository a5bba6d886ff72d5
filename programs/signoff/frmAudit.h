#pragma once

#include <QDialog>
#include <memory>

#include "common/WorkTable.h"
#include "signoff/Session.h"
#include "start/Commands.h"

namespace Ui {
class frmAudit;
}

namespace signoff {

// Audits the open business and shows why somebody fails: what was reported beside what is right.
class frmAudit : public QDialog {
    Q_OBJECT
  public:
    enum Result { None, Ok, Again, Cancel };  // Again: nobody passes

    frmAudit(Session& session, QWidget* parent);
    ~frmAudit() override;
    void load();
    Result AuditResult = None;
    void done(int result) override;

  private:
    void LoadSetList();
    void InitAuditTree();
    void RunAuditCheck();
    void removePassed(const std::vector<Finding>& findings);
    void tell(const std::vector<Finding>& findings);
    void showFailed();
    void showPerson(bool findSet);
    void ExportFailedPersons();
    void leave();

    Session& session_;
    std::unique_ptr<Ui::frmAudit> ui_;
    start::Commands commands_;
    const common::WorkTable m_TempTable;  // the persons in the tree: after the audit those who failed
};

}  // namespace signoff
