#include "reports/SummaryTable.h"

#include "ado/Turn.h"
#include "common/WageAmounts.h"
#include "desktop/Messages.h"
#include "reports/FormFill.h"
#include "reports/VqxReport.h"
#include "start/dlgProgress.h"

namespace reports {

// The parts of the wage that somebody in the table has. Totals are no parts; where one says more than its
// parts, the rest has a column of its own.
std::vector<SummaryTable::Column> SummaryTable::columns() const {
    const common::SetTable wages("A058", TypeID);
    const common::WageAmounts wage(*Cn, wages);
    const bool hasTotal = wage.hasWhole() && rights.seesField("A058", "C5877");
    std::vector<common::Field> parts;
    for (const common::Field& field : wage.all())
        if (rights.seesField(field.set, field.name)) parts.push_back(field);
    const auto somebodyHas = [&](const QString& condition) {
        const QString own = " where (" + condition + ")" +
                            (persons_.isEmpty() ? QString() : " and B0110+A0100 in (" + persons_ + ")");
        return Cn->value("select top 1 ID from " + wages.name() + own).isValid() ||
               (!businessData_ && Cn->value("select top 1 ID from " + wages.buffer() + own).isValid());
    };
    std::vector<Column> out;
    QStringList shown{"0"}, stored{"0"};
    for (const common::Field& field : parts) {
        const auto look = ado::Turn::Part::of(parts, field);
        if (!somebodyHas("isnull(" + field.name + ",0)<>0")) continue;
        out.push_back({field.caption, "#" + field.name});
        shown << "空为(#" + field.name + ",0)";
        stored << "isnull(" + field.name + ",0)";
    }
    const QString rest = "(空为(#C5877,0)-(" + shown.join('+') + "))";
    if (hasTotal && somebodyHas("isnull(C5877,0)<>0 and C5877<>" + stored.join('+')))
        out.push_back(
            {out.empty() ? "工资总额" : "其他工资", "若(空为(#C5877,0)*" + rest + "<>0," + rest + ")"});
    if (out.empty() && !parts.empty()) out.push_back({parts[0].caption, "#" + parts[0].name});
    return out;
}

QString SummaryTable::formText() const {
    QStringList fields, captions;
    for (const Column& column : columns()) fields << column.amount, captions << column.caption;
    const QString sum = fields.join("+");
    const int count = int(fields.size()), all = 6 + 2 * (count + 1);
    const double width = std::min(22.0, (273 - 10 - 18 - 26 - 16 - 34 - 20) / (2.0 * (count + 1)));

    const auto cells = [](const QStringList& list) { return "|" + list.join('|') + "|\n"; };
    const auto amounts = [&](const QString& form) {
        QStringList out;
        for (const QString& prefix : {QString("原"), QString()})
            for (const QString& amount : fields + QStringList(sum))
                out << form.arg(QString(amount).replace('#', prefix));
        return out;
    };
    const auto joined = [](const QString& text, int cells) {
        return QStringList(text) + QStringList(cells - 1, "<");
    };
    QStringList names = captions + QStringList("合计");
    names += names;

    QString out = "[1 花名册 " + TypeID + " 工资变动汇总表]\n纸张 A4 横向 14 12 14 12\n列 10 18 26";
    for (int i = 0; i < 2 * (count + 1); ++i) out += QString(" %1").arg(width);
    out +=
        " 16 34 20\n页脚 第{页}页，共{页数}页\n字体 宋体 10\n样式 题 黑体 18 无框\n样式 注 无框 左\n样式 额 右\n";
    out += "14" + cells(joined("[题]" + QString(business_).remove('|').remove('{') + "工资变动汇总表", all));
    out += cells(joined("[注]单位：{单位}　　{日期(今天,'yyyy年M月d日')}", all));
    out += "表头" + cells(QStringList{"序号", "姓名", "部门"} + joined("变动前", count + 1) +
                          joined("变动后", count + 1) + QStringList{"增资额", "变动原因", "起薪时间"});
    out += "表头" + cells(QStringList(3, "^") + names + QStringList(3, "^"));
    out += "每人" + cells(QStringList{"{序号}", "{A0101}", "{空为(E0122,B0110)}"} + amounts("[额]{%1}") +
                          QStringList{"[额]{E5881}", "{A5515}", "{日期(E5845,'yyyy-MM')}"});
    out += "合计" + cells(QStringList{"合计", "{人数}人", ""} + amounts("[额]{合计(%1)}") +
                          QStringList{"[额]{合计(E5881)}", "", ""});
    return out;
}

Sheet SummaryTable::sheet() const {
    Reading reading{rights};
    reading.withBuffers = !businessData_;
    const forms::Form form = ado::asPart(0, 0.3, [this] { return forms::parse(formText()).front(); });
    const ado::Turn::Part filling(0.3, 1);
    return FormFill(*Cn, form, TypeID, reading).table({unit_, {}, persons_});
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
