/*
 * Counts by fields that the user selects in one tree, or in two for rows and columns, and shows
 * the result as a sheet. A changed selection runs count(), which reads the trees again and picks
 * the method of Statistics that fits kind_. columns_ is null except for TwoFields.
 */
#include "queries/dlgStatistics.h"

#include <QLabel>
#include <QVBoxLayout>

#include "queries/QueryCenter.h"

namespace queries {

namespace {

struct StatisticsLook {
    const char *name, *caption, *prompt;
};
// Indexed by dlgStatistics::Kind, so the entries must follow the order of that enum.
constexpr StatisticsLook statisticsLooks[] = {
    {"dlgSingleStatistics", "简单统计", "要统计的指标，按住 Ctrl 可以选几个(&F)"},
    {"dlgOneDimensional", "一维分析", "按哪个指标统计(&F)"},
    {"dlgTwoDimensional", "二维分析", "行(&R)"}};

}  // namespace

dlgStatistics::dlgStatistics(const QueryCenter& center, Kind kind, QWidget* parent)
    : dlgResult(statisticsLooks[kind].name, statisticsLooks[kind].caption, parent),
      kind_(kind),
      codes_(*center.Cn),
      statistics_(center.scope(), codes_) {
    const QVector<QueriedSet> sets = queriedSets(center, center.CodeId);
    const auto add = [&](const char* prompt) {
        auto* tree = new FieldTree;
        auto* label = new QLabel(prompt);
        label->setBuddy(tree);
        label->setWordWrap(true);
        choice().addWidget(label);
        choice().addWidget(tree);
        tree->setSets(sets);
        // Connected after setSets(), since count() reads fields_, which isn't assigned until this
        // lambda has returned.
        connect(tree, &FieldTree::selectionChanged, this, &dlgStatistics::count);
        return tree;
    };
    fields_ = add(statisticsLooks[kind].prompt);
    if (kind == Sums) fields_->setManySelectable(), fields_->select({});
    if (kind == TwoFields) columns_ = add("列(&L)"), columns_->select("A0107");
    fields_->setFocus();
    // A selection made while the trees were filled came before the connection, so the first result
    // is asked for here.
    count();
}

void dlgStatistics::count() {
    const QVector<common::Field> fields = fields_->selected(),
                                 columns = columns_ ? columns_->selected() : QVector<common::Field>();
    // Past this check fields[0] exists, and for TwoFields columns[0] too.
    if (fields.isEmpty() || (kind_ == TwoFields && columns.isEmpty())) return showReason("请选择指标。");
    showSheet([&] {
        return statistics_.sheetOf(kind_ == Sums       ? statistics_.sums(fields)
                                   : kind_ == OneField ? statistics_.by(fields[0])
                                                       : statistics_.by(fields[0], columns[0]));
    });
}

}  // namespace queries
