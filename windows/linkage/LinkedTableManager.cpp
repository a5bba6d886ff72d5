#include "linkage/LinkedTableManager.h"

#include "linkage/Linkage.h"
#include "linkage/dlgLinkage.h"

namespace linkage {

namespace {

QString unitsOf(const QString& typeId) {
    return typeId.startsWith('C', Qt::CaseInsensitive) ? typeId : QString();
}

}  // namespace

void LinkedTableManager::CreateTargetTables() {
    for (const PeriodSet& set : periodSets(*Connection, unitsOf(TypeId))) createTable(*Connection, set);
}

void LinkedTableManager::ShowLinkageSettings(QWidget* parent) {
    dlgLinkage dialog(*Connection, unitsOf(TypeId), parent);
    dialog.load();
    dialog.exec();
}

void LinkedTableManager::RunLinkage() {
    const common::Rights rights = common::Rights::read(*Connection, UserName);
    ado::Transaction transaction(*Connection);
    for (const PeriodSet& set : periodSets(*Connection, unitsOf(TypeId))) {
        const QVector<Link> all = links(*Connection, set);
        const auto isConcerned = [&](const Link& link) {
            return !unitsOf(TypeId).isEmpty() || categoriesWith(*Connection, link).contains(TypeId);
        };
        if (std::ranges::any_of(all, isConcerned)) computeTotals(*Connection, set, rights);
    }
    transaction.commit();
}

}  // namespace linkage
