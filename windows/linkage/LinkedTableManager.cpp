#include "linkage/LinkedTableManager.h"

#include "ado/Turn.h"
#include "linkage/Linkage.h"
#include "linkage/dlgLinkage.h"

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

void LinkedTableManager::RunLinkage() {
    ado::Transaction transaction(*Cn);
    const QVector<PeriodSet> sets = periodSets(*Cn, unitsOf(*this));
    for (const PeriodSet& set : sets) {
        const auto part = ado::Turn::Part::of(sets, set);
        const QVector<Link> all = links(*Cn, set);
        const auto isConcerned = [&](const Link& link) {
            return !unitsOf(*this).isEmpty() || categoriesWith(*Cn, link).contains(TypeID);
        };
        if (std::ranges::any_of(all, isConcerned)) computeTotals(*Cn, set, rights);
    }
    transaction.commit();
}

}  // namespace linkage
