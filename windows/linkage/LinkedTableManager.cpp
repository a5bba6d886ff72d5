/*
 * Leads from the choice of a period to the stored totals. AskPeriod() sets Period and asks before
 * older figures are replaced; RunLinkage() then computes that period without asking again, so it
 * has to come second. Both take their sets from concerned(), which makes the question cover the
 * sets that are computed.
 */
#include "linkage/LinkedTableManager.h"

#include "ado/Turn.h"
#include "desktop/Messages.h"
#include "linkage/dlgLinkage.h"
#include "linkage/dlgPeriod.h"

namespace linkage {

namespace {

QString unitsOf(const common::Viewer& viewer) {
    return viewer.isForUnits() ? viewer.TypeID : QString();
}

}  // namespace

void LinkedTableManager::CreateTargetTables() {
    for (const PeriodSet& set : periodSets(*Cn, unitsOf(*this))) createTable(*Cn, set);
}

void LinkedTableManager::ShowLinkageSettings(QWidget* parent) {
    dlgLinkage dialog(*this, parent);
    dialog.load();
    dialog.exec();
}

QVector<PeriodSet> LinkedTableManager::concerned() const {
    QVector<PeriodSet> sets = periodSets(*Cn, unitsOf(*this));
    // A set without links always goes. For units one link is enough to stay; for persons a link
    // must also draw on their category.
    sets.removeIf([this](const PeriodSet& set) {
        return std::ranges::none_of(links(*Cn, set), [this](const Link& link) {
            return !unitsOf(*this).isEmpty() || categoriesWith(*Cn, link).contains(TypeID);
        });
    });
    return sets;
}

bool LinkedTableManager::AskPeriod(QWidget* parent) {
    const QVector<PeriodSet> sets = concerned();
    if (sets.isEmpty()) {
        desktop::MsgBox(parent, "还没有规定统计哪些指标。请先选择“数据联动 – 设置”。", "数据联动");
        return false;
    }
    dlgPeriod dialog(Period, !std::ranges::all_of(sets, &PeriodSet::isYearly), parent);
    if (dialog.exec() != QDialog::Accepted) return false;
    const QDate today = ado::serverTime().date();
    Period = dialog.day();
    QStringList replaced;
    // The running period is replaced without a question. If today is in July 2026 and the user
    // picks May 2026, a monthly set compares 202605 with 202607 and is checked for totals, while a
    // yearly one has 2026 on both sides and is not.
    for (const PeriodSet& set : sets)
        if (const int units =
                set.period(Period) == set.period(today) ? 0 : unitsWithTotals(*Cn, set, rights, Period))
            replaced << QString("%1 %2：%3 个单位").arg(set.description, set.periodName(Period)).arg(units);
    return replaced.isEmpty() ||
           desktop::MsgBox(parent,
                           {.text = "　　下列报表已有数字，将按现在的人员信息重新统计并替换，不能恢复。"
                                    "是否继续？",
                            .title = "数据联动",
                            .icon = desktop::Icon::Question,
                            .buttons = desktop::Buttons::OkCancel,
                            .loses = true,
                            .names = replaced,
                            .counter = "张"}) == desktop::Answer::Ok;
}

QStringList LinkedTableManager::RunLinkage() {
    // Spans all sets, so that a failure in a later one does not leave the earlier ones with new
    // totals.
    ado::Transaction transaction(*Cn);
    const QVector<PeriodSet> sets = concerned();
    QStringList names;
    for (const PeriodSet& set : sets) {
        const auto part = ado::Turn::Part::of(sets, set);
        computeTotals(*Cn, set, rights, Period);
        names << set.description;
    }
    transaction.commit();
    return names;
}

}  // namespace linkage
