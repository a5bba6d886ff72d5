#pragma once

#include <QString>

#include "common/Viewer.h"
#include "reports/FormFill.h"

class QWidget;

namespace reports {

// Summary of a wage business: former and new wage of its persons, with a total.
//
//   SummaryTable table;
//   table.setViewer(session.viewer("A001"));
//   table.setPersonSql("select B0110+A0100 from …");
//   table.ShowSummary(this);
class SummaryTable : public common::Viewer {
  public:
    void setPersonSql(const QString& query) { persons_ = query; }  // a key query
    // True: the new wages stand in the set tables, as in a running business. False: also in the buffers of
    // businesses that were saved or reported.
    void setBusinessData(bool on) { businessData_ = on; }
    void SetBusiness(const QString& name) { business_ = name; }  // its item, for the heading

    void ShowSummary(QWidget* parent = nullptr) const;
    Sheet sheet() const;

  private:
    struct Columns {
        std::vector<WageItem> before = {}, after = {};
    };
    QString title() const;
    Columns columns(const Reading& reading) const;
    bool hasSeveralUnits() const;
    QString formText(const Columns& columns) const;
    QString persons_, business_;
    bool businessData_ = false;
};

}  // namespace reports
