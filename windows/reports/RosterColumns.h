#pragma once

#include <QDate>
#include <optional>

#include "ado/Connection.h"
#include "reports/Sheet.h"

namespace reports {

// The computed column of a roster, such as the back pay: by a rule of rpt_RosterConfig, or by the text in the
// roster's first column that says where things stand, "10,09,11,06,07". The officer may change the month in
// the heading, so it is read from the shown roster before a fill and put back after it.
//
//   RosterColumns columns(cn);
//   const RosterColumns::Column column = columns.columnOf(report.sheet(), code);
//   printer.FillRoster(…);
//   columns.fill(report.changeSheet(), code, column);
//   report.RefreshReport();
//   columns.tellWrongRules();
class RosterColumns {
  public:
    // Where nobody is owed anything the column isn't computed, and hidden.
    explicit RosterColumns(ado::Connection& cn, bool isComputed = true) : cn_(cn), isComputed_(isComputed) {}

    struct BackPay {
        int AmountCol = 0, DateCol = 0, ResultCol = 0, HeaderRow = 0, StartRow = 0;
    };
    struct Column {
        int number = 0;                  // 0: the roster has none
        QString heading;                 // with 补 and a month
        Sheet::Place headingCell;        // where it was
        std::optional<BackPay> backPay;  // without a rule
    };
    Column columnOf(const Sheet& shown, int code) const;
    // Writes the values and, where the end row is, their total.
    void fill(Sheet& sheet, int code, const Column& column);
    // Of rules that can't be computed, each once. Filling may run beside the window, which tells afterwards.
    void tellWrongRules();

    bool HasRosterConfig(int code) const;  // a rule that can be used
    void ApplyRosterCalRule(Sheet& sheet, int code, const QDate& endDate);
    // Monthly amount times the months from a person's start month to the end month, both included. Who would
    // get ten years and more is left for the officer, and named below the table.
    static void FillBackPayColumn(Sheet& sheet, const BackPay& layout, const QDate& endDate);

  private:
    ado::Recordset config(int code) const;
    ado::Connection& cn_;
    const bool isComputed_;
    QStringList wrong_;
};

}  // namespace reports
