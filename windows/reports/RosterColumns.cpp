/*
 * Fills one column of a roster from other cells of the same row and writes the sum into the end
 * row. columnOf finds the column and keeps its heading, using the configured rule or else a layout
 * text in the first column. fill puts the heading back, reads the end month out of it and takes
 * one of two ways: a rule is split once, turned into an expression for each row and calculated,
 * while back pay is months times an amount. Wrong rules met on the way gather in wrong_ until
 * tellWrongRules shows and empties it.
 */
#include "reports/RosterColumns.h"

#include <QRegularExpression>

#include "common/Names.h"
#include "desktop/Messages.h"
#include "reports/Expression.h"
#include "reports/clsCalculater.h"

namespace reports {

namespace {

constexpr int headingRows = 20;

// A rule such as "([ENDDATE]-[5])*[7]": plain text and what stands for a value of the row.
struct RulePart {
    QString text;
    bool bracketed = false;
};

// The list starts with one plain part, so back() has something to return from the first character
// on. "([5]-1)*[7]" gives "(", 5, "-1)*", 7 and an empty plain part at the end.
std::vector<RulePart> SplitCalRule(const QString& rule) {
    std::vector<RulePart> parts(1);
    for (const QChar c : rule) {
        if (c == u'[' || c == u'［') {
            parts.push_back({{}, true});
        } else if (c == u']' || c == u'］') {
            if (parts.back().bracketed) parts.back().text = parts.back().text.trimmed().toUpper();
            parts.push_back({});
        } else {
            parts.back().text += c;
        }
    }
    return parts;
}

// Empty when a date is missing: that row has no result.
QString BuildRowExpression(const std::vector<RulePart>& parts, const Sheet& sheet, int row,
                           const QStringList& dates, const QDate& endDate) {
    const QDate today = ado::serverTime().date();
    // MONTH and GETMONTH have no leading zero: in March 2026 GETMONTH gives 20263.
    const QHash<QString, QString> words{
        {"ENDDATE", endDate.isValid() ? endDate.toString("yyyyMM") : "189912"},
        {"YEAR", today.toString("yyyy")},
        {"MONTH", today.toString("M")},
        {"GETMONTH", today.toString("yyyyM")}};
    QString out;
    for (const RulePart& part : parts) {
        bool isColumn = false;
        const int column = part.text.toInt(&isColumn);
        if (!part.bracketed) {
            out += part.text;
        } else if (!isColumn) {
            out += words.value(part.text, "0");
        } else {
            QString text = sheet.text(row, column).trimmed();
            const bool isDate = dates.contains(QString::number(column));
            if (text.isEmpty() && isDate) return {};
            if (isDate) text.remove('-');
            out += text.isEmpty() ? "0" : text;
        }
    }
    return out;
}

// 2006-07, 2006.7, 2006年7月1日, 200607
QDate startMonth(const QString& text) {
    // The last group takes a day or other rest: 20060715 gives July 2006. Month 13 matches too,
    // but the QDate is then invalid.
    static const QRegularExpression month(R"(^\s*(\d{4})(?:\D{0,2}(\d{1,2}))(?:\D.*|\d\d)?$)");
    const QRegularExpressionMatch found = month.match(text);
    return found.hasMatch() ? QDate(found.captured(1).toInt(), found.captured(2).toInt(), 1) : QDate();
}

bool isEnd(const Sheet& sheet, int row, int column) {
    return sheet.text(row, column) == "END" || sheet.rows[size_t(row - 1)].end;
}

// Where 补 stands in a column, else above the row that the layout names; 0: there is no heading.
int headingRow(const Sheet& sheet, const RosterColumns::Column& column) {
    for (int row = 1; row <= headingRows; ++row)
        if (sheet.text(row, column.number).contains(u'补')) return row;
    return column.backPay ? column.backPay->HeaderRow - 1 : 0;
}

// 补发至2026年7月: the first day of that month; invalid when the heading names none.
QDate monthOf(const QString& heading) {
    // The year is the first four digits, the month the rest: 20267 is July 2026, 202612 December.
    QString digits;
    for (const QChar c : heading)
        if (c.isDigit()) digits += c;
    if (digits.size() != 5 && digits.size() != 6) return {};
    return {digits.left(4).toInt(), digits.mid(4).toInt(), 1};
}

// Two digits each, with a character between them.
std::optional<RosterColumns::BackPay> backPayOf(const Sheet& sheet) {
    // The lowest filled cell of the first three rows counts. In "10,09,11,06,07" the numbers begin
    // at 0, 3, 6, 9 and 12: amounts in column 10, dates in 9, results in 11, heading row 6, data
    // from row 7. A long title without digits reads as zeros, and result column 0 makes fill do
    // nothing.
    QString text;
    for (int row = 3; row >= 1 && text.isEmpty(); --row) text = sheet.text(row, 1);
    if (text.size() <= 13) return std::nullopt;
    const auto number = [&](int place) { return text.mid(place, 2).toInt(); };
    return RosterColumns::BackPay{number(0), number(3), number(6), number(9), number(12)};
}

}  // namespace

ado::Recordset RosterColumns::config(int code) const {
    return cn_.Execute("select * from rpt_RosterConfig where rptcode=?", {code});
}

bool RosterColumns::HasRosterConfig(int code) const {
    try {
        const ado::Recordset row = config(code);
        return row.RecordCount() > 0 && !row.isNull("QXSJCol") && !row.isNull("dataStartRow") &&
               !row.text("calRule").isEmpty();
    } catch (const ado::Error&) {
        // A failed query counts as no rule, so columnOf falls back to the layout text.
        return false;
    }
}

RosterColumns::Column RosterColumns::columnOf(const Sheet& shown, int code) const {
    Column column;
    if (HasRosterConfig(code)) {
        column.number = int(config(code).integer("bfCol"));
    } else {
        column.backPay = backPayOf(shown);
        if (column.backPay) column.number = column.backPay->ResultCol;
    }
    column.headingCell = {headingRow(shown, column), column.number};
    column.heading = shown.text(column.headingCell.row, column.number);
    return column;
}

// Without a month only a rule that needs none can be computed.
void RosterColumns::fill(Sheet& sheet, int code, const Column& column) {
    if (column.number == 0) return;
    if (!isComputed_) return sheet.hideColumn(column.number);
    // The heading's row is looked up again, as the sheet may have been filled anew since columnOf.
    if (!column.heading.isEmpty()) sheet.setText(headingRow(sheet, column), column.number, column.heading);
    const QDate endDate = monthOf(column.heading);
    if (column.backPay && endDate.isValid())
        FillBackPayColumn(sheet, *column.backPay, endDate);
    else if (!column.backPay &&
             (endDate.isValid() || !config(code).text("calRule").contains("ENDDATE", Qt::CaseInsensitive)))
        ApplyRosterCalRule(sheet, code, endDate);
}

void RosterColumns::ApplyRosterCalRule(Sheet& sheet, int code, const QDate& endDate) {
    const ado::Recordset config = this->config(code);
    if (config.RecordCount() == 0) return;
    const int column = int(config.integer("bfCol"));
    const QStringList dates = common::listEntries(config.text("IsDateCols"));
    const std::vector<RulePart> rule = SplitCalRule(config.text("calRule"));
    // A wrong rule is wrong in every row; once is enough to know.
    const clsCalculater calculator([&](const QString& text) {
        if (!wrong_.contains(text)) wrong_ << text;
    });
    double total = 0;
    // isEnd indexes the rows directly, so a start row of 0 must be raised to 1.
    for (int row = std::max(1, int(config.integer("dataStartRow"))); row <= sheet.rowCount(); ++row) {
        QString value =
            isEnd(sheet, row, column) ? "END" : BuildRowExpression(rule, sheet, row, dates, endDate);
        // Ends at a marked row, and also where a column named in the rule holds END, since its
        // text is then part of the expression. [ENDDATE] has become digits by now.
        if (value.contains("END", Qt::CaseInsensitive)) {
            sheet.setAmount(row, column, amountText(total));
            return;
        }
        value = calculator.ExpCalc(value);
        sheet.setAmount(row, column, value);
        total += value.toDouble();
    }
}

void RosterColumns::tellWrongRules() {
    for (const QString& text : std::exchange(wrong_, {}))
        desktop::MsgBox(nullptr, text, "错误!", desktop::Icon::Warning);
}

void RosterColumns::FillBackPayColumn(Sheet& sheet, const BackPay& layout, const QDate& endDate) {
    double total = 0;
    QStringList left;  // their places in the roster
    const int first = std::max(1, layout.StartRow);
    for (int row = first; row <= sheet.rowCount(); ++row) {
        if (isEnd(sheet, row, layout.DateCol)) {
            sheet.setAmount(row, layout.ResultCol, amountText(total));
            // No return here: the remark below is still to be written.
            break;
        }
        const QDate from = startMonth(sheet.text(row, layout.DateCol));
        if (!from.isValid()) continue;
        // November 2025 to July 2026: 12 + 7 - 11 + 1 = 9 months. A start after the end month
        // gives 0.
        const int months =
            std::max(0, (endDate.year() - from.year()) * 12 + endDate.month() - from.month() + 1);
        const double amount = sheet.text(row, layout.AmountCol).toDouble();
        if (months >= 120) {
            // Counted from the first data row: with data from row 7, row 9 is number 3. The result
            // cell keeps what it holds.
            if (amount != 0) left << QString::number(row - first + 1);
            continue;
        }
        const double value = months * amount;
        sheet.setAmount(row, layout.ResultCol, amountText(value));
        total += value;
    }
    if (!left.isEmpty())
        sheet.addRemark("序号" + left.join("、") +
                        "的补发有120个月以上，没有计算，也不在合计中，请核实后填写。");
}

}  // namespace reports
