/*
 * Prints the roster by writing a form in the text language of forms, parsing it and filling it
 * with those in the scope. The chosen fields become its columns, and a date narrows the scope as
 * well as the reading of the sub-sets.
 */
#include "queries/Roster.h"

#include "persons/RetiredPersons.h"
#include "reports/ColumnWidths.h"
#include "reports/FormFill.h"

namespace queries {

namespace {

// In the language of forms. The widths are found when the texts are known.
QString formText(const Scope& scope, const QVector<common::Field>& columns, const QDate& at) {
    // One more column than chosen fields, for the running number in front; a joined text with
    // count 4 becomes "|text|<|<|<|".
    const auto cells = [](const QStringList& list) { return "|" + list.join('|') + "|\n"; };
    const int count = int(columns.size()) + 1;
    const auto joined = [&](const QString& text) {
        return cells(QStringList(text) + QStringList(count - 1, "<"));
    };
    // Texts of the office are no part of the language.
    const auto plain = [](QString text) { return text.remove('|').remove('{').remove('}'); };
    QStringList captions{"序号"}, values{"{序号}"}, total{"合计"};
    for (const common::Field& field : columns) {
        captions << plain(field.caption);
        values << "{" + field.name + "}";
        // For persons only numbers with decimals are summed; for units whole numbers are too.
        const bool isSummed = field.isNumber() && (field.decimals > 0 || scope.isForUnits());
        // The size is 1 only at the first chosen field, so its total cell holds the head count,
        // even if the field could be summed.
        total << (total.size() == 1 ? "{人数}" : isSummed ? "{合计(" + field.name + ")}" : QString());
    }
    const QString day = at.toString("yyyy年M月d日");
    return "[1 花名册 " + scope.TypeID + " 花名册]\n纸张 A3 横向 5 5 5 5\n列" +
           QString(" %1").arg(400 / count).repeated(count) + "\n页脚 第{页}页，共{页数}页\n字体 宋体 10\n" +
           "样式 题 黑体 16 无框\n样式 注 宋体 9 无框 左\n12" +
           joined("[题]{类别}" + QString(at.isValid() ? "时点查询" : "花名册")) + "7" +
           joined("[注]单位：{单位}　　" + (at.isValid() ? day + "的情况，“基本情况”的指标为现在的情况"
                                                         : "{日期(今天,'yyyy年M月d日')}")) +
           (scope.personsText.isEmpty() ? "" : "7" + joined("[注]查询结果：" + plain(scope.personsText))) +
           "8 表头" + cells(captions) + "7 每人" + cells(values) + "7 合计" + cells(total);
}

}  // namespace

reports::Sheet rosterOf(const Scope& scope, const QVector<common::Field>& columns, const QDate& at,
                        bool withBuffers) {
    reports::Reading reading{scope.rights};
    reading.withBuffers = withBuffers;
    reading.at = at;
    Scope then = scope;
    // Keeps those whose date is not after the asked day. A missing date counts as 1900-01-01 and
    // so passes. The brackets keep an "or" inside treelocal from escaping the added condition.
    if (at.isValid())
        then.treelocal = "(" + scope.treelocal + ") and isnull(" + scope.mainSet().name() + "." +
                         (scope.TypeID == persons::retiredCategory ? "G0124" : "A0141") +
                         ",'1900-01-01')<=" + common::quoted(at.toString(Qt::ISODate));
    const forms::Form form = forms::parse(formText(scope, columns, at)).front();
    reports::Sheet out =
        reports::FormFill(*scope.Cn, form, scope.TypeID, reading).table({{}, {}, then.keyQuery()});
    reports::fitColumns(out);
    return out;
}

}  // namespace queries
