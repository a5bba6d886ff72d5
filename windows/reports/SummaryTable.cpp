/*
 * Writes a form as text, parses it and lets FormFill fill it with the chosen persons, which gives
 * a table of their wages before and after a change. A first fill with a small counting form finds
 * the wage parts that somebody has, and only these become columns of the second. sheet() runs both
 * fills, and ShowSummary() hands its result to a hidden report for the preview. The persons and
 * the business have to be set before, since the form and both fills depend on them.
 */
#include "reports/SummaryTable.h"

#include <QRegularExpression>

#include "ado/Turn.h"
#include "desktop/Messages.h"
#include "reports/VqxReport.h"
#include "start/dlgProgress.h"

namespace reports {

// "1、正常晋升工资" is the business, and its paper "正常晋升工资变动汇总表".
QString SummaryTable::title() const {
    // Numbers are dropped at the start and behind each "、": "1、甲、2、乙" becomes "甲、乙". The
    // characters | and { go too, because the title is put into the form's text, where they divide
    // cells and begin expressions.
    static const QRegularExpression number("(^|、)\\d+、");
    const QString name = QString(business_).replace(number, "\\1").remove('|').remove('{').trimmed();
    return name.isEmpty() ? "工资变动汇总表" : name.endsWith("工资") ? name + "变动汇总表" : name + "汇总表";
}

// The parts of the wage that somebody had before and has now.
SummaryTable::Columns SummaryTable::columns(const Reading& reading) const {
    const common::WageAmounts wage(*Cn, {"A058", TypeID});
    QVector<common::Field> seen;
    for (const common::Field& field : wage.all())
        if (rights.seesField(field.set, field.name)) seen << field;
    const std::vector<WageItem> items = wageItems(seen, formerAmounts(*Cn, TypeID, rights),
                                                  wage.hasWhole() && rights.seesField("A058", "C5877"));
    // Without items the counting form would have no columns.
    if (items.empty()) return {};
    QString widths, counts;
    for (const WageItem& item : items)
        for (const QString& amount : {item.former, item.now}) {
            widths += " 1";
            // Counts the persons whose amount isn't zero, an empty amount being taken as zero.
            counts += "|{人数(空为(" + amount + ",0)<>0)}";
        }
    const forms::Form form =
        forms::parse("[1 统计表 " + TypeID + " 人数]\n列" + widths + "\n" + counts + "|").front();
    const Sheet found = FormFill(*Cn, form, TypeID, reading).table({{}, {}, persons_});
    Columns out;
    for (int i = 0; i < int(items.size()); ++i) {
        // Each item has two neighbouring cells, former and now: item 0 in columns 1 and 2, item 1
        // in columns 3 and 4. An item can so be listed on one side only, such as an allowance that
        // is new.
        if (found.text(1, 2 * i + 1) != "0") out.before.push_back(items[size_t(i)]);
        if (found.text(1, 2 * i + 2) != "0") out.after.push_back(items[size_t(i)]);
    }
    return out;
}

bool SummaryTable::hasSeveralUnits() const {
    // With no person query the units of the whole main set are counted.
    const ado::Recordset units =
        Cn->Execute("select distinct B0110 from " + mainSet().name() +
                    (persons_.isEmpty() ? QString() : " where B0110+A0100 in (" + persons_ + ")"));
    return units.RecordCount() > 1;
}

QString SummaryTable::formText(const Columns& columns) const {
    QStringList names, before, after;
    for (const WageItem& item : columns.before) names << item.caption, before << item.former;
    names << "合计";
    for (const WageItem& item : columns.after) names << item.caption, after << item.now;
    names << "合计";
    // Six columns are fixed, three before the amounts and three behind them. count is at least 2,
    // for the two totals, so the division below never meets zero.
    const int count = int(names.size()), all = 6 + count;
    // Departments of several units may have the same name.
    const bool needsUnit = hasSeveralUnits();
    const int place = needsUnit ? 43 : 26;
    // 273 is the 297 mm of the paper less 12 on both sides, and the fixed columns are taken off
    // it. With place 26 there remain 149 mm: ten amounts get 14.9 each, while six would get 24.8
    // and are held at 22.
    const double width = std::min(22.0, (273 - 10 - 18 - place - 16 - 34 - 20) / double(count));

    const auto cells = [](const QStringList& list) { return "|" + list.join('|') + "|\n"; };
    const auto amounts = [&](const QString& form) {
        QStringList out;
        // The order has to be that of names: former parts, their total, new parts, their total.
        for (const QString& amount : before + QStringList("原工资") + after + QStringList("现工资"))
            out << form.arg(amount);
        return out;
    };
    const auto joined = [](const QString& text, qsizetype cells) {
        // "<" joins a cell to the one on its left, so a heading over three columns is the text,
        // "<", "<". The "^" in the second heading row joins upwards in the same way.
        return QStringList(text) + QStringList(cells - 1, "<");
    };
    // A side without parts still needs an expression, or its line in the form would end after the
    // equals sign.
    const auto sum = [](const QStringList& amounts) { return amounts.isEmpty() ? "''" : amounts.join('+'); };

    QString out = "[1 花名册 " + TypeID + " 工资变动汇总表]\n原工资 = " + sum(before) +
                  "\n现工资 = " + sum(after) + "\n增资 = " + increase("原工资", "现工资") +
                  "\n纸张 A4 横向 14 12 14 12\n列 10 18 " + QString::number(place);
    for (int i = 0; i < count; ++i) out += QString(" %1").arg(width);
    out +=
        " 16 34 20\n页脚 第{页}页，共{页数}页\n字体 宋体 10\n样式 题 黑体 18 无框\n样式 注 无框 左\n样式 额 右\n";
    out += "14" + cells(joined("[题]" + title(), all));
    out += cells(joined("[注]单位：{单位}　　{日期(今天,'yyyy年M月d日')}　　金额单位：元", all));
    out += "表头" + cells(QStringList{"序号", "姓名", "部门"} + joined("变动前", before.size() + 1) +
                          joined("变动后", after.size() + 1) + QStringList{"增资额", "变动原因", "起薪时间"});
    out += "表头" + cells(QStringList(3, "^") + names + QStringList(3, "^"));
    // Departments are shown with their unit when there are several units; otherwise the unit
    // stands in only where the department is empty.
    out += "每人" + cells(QStringList{"{序号}", "{A0101}",
                                      needsUnit ? "{B0110}{若(E0122<>'',E0122)}" : "{空为(E0122,B0110)}"} +
                          amounts("[额]{%1}") + QStringList{"[额]{增资}", "{A5515}", "{E5845}"});
    // The total increase is left blank when the former wages add up to zero.
    out += "合计" + cells(QStringList{"合计", "{人数}人", ""} + amounts("[额]{合计(%1)}") +
                          QStringList{"[额]{若(合计(原工资)<>0,合计(增资))}", "", ""});
    return out;
}

Sheet SummaryTable::sheet() const {
    const Reading reading{
        .rights = rights, .withBuffers = !businessData_, .dates = "yyyy-MM", .allOrders = businessData_};
    // Counting the columns takes the first 40 percent of the progress, the real fill the rest.
    // Both use the same reading, so the columns are chosen from the same amounts that are then
    // shown.
    const forms::Form form =
        ado::asPart(0, 0.4, [&] { return forms::parse(formText(columns(reading))).front(); });
    const ado::Turn::Part filling(0.4, 1);
    return FormFill(*Cn, form, TypeID, reading).table({{}, {}, persons_});
}

void SummaryTable::ShowSummary(QWidget* parent) const {
    desktop::attempt(parent, {}, [&] {
        VqxReport report(parent);
        report.hide();
        report.setSheet(start::withProgress("正在生成表格...", parent, [this] { return sheet(); }));
        report.PrintPreview();
    });
}

}  // namespace reports
