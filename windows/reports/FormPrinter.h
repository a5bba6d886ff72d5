#pragma once

#include <functional>
#include <memory>

#include "reports/FormFill.h"
#include "start/PrintJob.h"

class QWidget;

namespace reports {

class VqxReport;

// Fills the report of a VqxReport with data, and prints the forms of many. Settings stay for later calls.
// Nobody gets a person, set or field that he may not see. Failures are told in a message box and answered
// with False.
//
//   printer.Init(cn, session.rights());
//   printer.PrepareReport(report, code);
//   printer.FillRegistrationForm(code, "A001", report, unit, person);
class FormPrinter {
  public:
    // The data's connection, and what its user may see: sets, fields, units and persons in one value.
    void Init(ado::Connection& cn, const common::Rights& rights);
    // 0 full names of units, 1 short ones, 2 to 6 their aliases
    void setUnitNameKind(int kind) { reading_.unitNames = kind; }
    void setUseShortCodeNames(bool on) { reading_.shortCodes = on; }
    // Rows of wage businesses that aren't filed yet count too.
    void setWithBuffers(bool on) { reading_.withBuffers = on; }
    // Where photos are kept, when it isn't the data's connection.
    void setPhotos(ado::Connection* cn) { reading_.photos = cn; }

    bool PrepareReport(VqxReport& report, int code);  // the form without data
    // Of one person; without a person code of the unit itself, whose form of persons stays empty.
    bool FillRegistrationForm(int code, const QString& category, VqxReport& report, const QString& unit,
                              const QString& person);
    // One row for each person of the unit or department and of those below them; with a key query only those
    // whom it names. An empty code means all.
    bool FillRoster(int code, const QString& category, VqxReport& report, const QString& unit,
                    const QString& condition = {}, const QString& department = {});
    // The date is "YYYY-MM-DD"; categories are the persons' and the unit's, "A001,C001".
    bool FillSummaryTable(VqxReport& report, int code, const QString& categories, const QString& date,
                          const QString& unit, const QString& condition = {}, const QString& department = {});
    // A roster for each unit (1) or department (2) of those whom a key query names; empty: of everybody.
    struct Groups {
        int grouping = 1;
        QString persons = {};
        // Writes into each what the form itself can't. Like all the work it runs beside the window.
        std::function<void(Sheet&)> complete = {};
    };
    bool PrintRosterGrouped(const Groups& groups, int code, const QString& category,
                            VqxReport& report);  // asks for the printer

    // Told after each form, from the work; False stops the run, as the user can.
    using Progress = std::function<bool(int done, int count)>;
    // The registration forms of many as one print job. A form that can't be filled stops the run and its
    // person is named. A run that stops prints nothing.
    bool PrintForms(int code, const QString& category, const std::vector<common::PersonKey>& keys,
                    start::PrintJob& job, const Progress& progress = {}, QWidget* parent = nullptr);
    bool PrintGroups(const Groups& groups, int code, const QString& category, start::PrintJob& job,
                     const Progress& progress = {}, QWidget* parent = nullptr);

  private:
    std::unique_ptr<FormFill> prepared(int code, const QString& category) const;
    bool fill(VqxReport& report, int code, const QString& category,
              const std::function<Sheet(FormFill&)>& make);
    QString nameOf(const QString& category, const common::PersonKey& key) const;

    ado::Connection* cn_ = nullptr;
    Reading reading_;
};

}  // namespace reports
