/*
 * Lets the user tick stored conditions as rows and columns and shows the table of counts beside
 * them. list() reads the stored queries and rebuilds the tree, then count() collects the ticks,
 * keeps them in the settings and has the sheet made. A changed tick runs count() again, while
 * adding or removing a condition goes back through list(). queries_ and the top-level items of the
 * tree must keep the same order, because one index serves both.
 */
#include "queries/dlgComplexStats.h"

#include <QHeaderView>
#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

#include "desktop/Messages.h"
#include "queries/QueryCenter.h"
#include "queries/dlgCompoundQuery.h"
#include "queries/dlgStoredQueries.h"
#include "start/SuiteConfig.h"

namespace queries {

namespace {

constexpr auto section = "ComplexStats";
// Column numbers of the tree, in the order of its header labels.
enum FieldColumn { FieldName, AsRow, AsColumn };

}  // namespace

// statistics_ keeps a reference to codes_, so codes_ must stay declared before it in the class: it
// is then built earlier and destroyed later.
dlgComplexStats::dlgComplexStats(const QueryCenter& center, QWidget* parent)
    : dlgResult("dlgComplexStats", "综合统计", parent),
      center_(center),
      codes_(*center.Cn),
      statistics_(center.scope(), codes_),
      stored_(center.stored()),
      conditions_(new QTreeWidget) {
    auto* label = new QLabel("勾选作行和作列的条件(&L)");
    label->setBuddy(conditions_);
    conditions_->setObjectName("conditions");
    conditions_->setRootIsDecorated(false);
    conditions_->setHeaderLabels({"条件", "行", "列"});
    conditions_->header()->setStretchLastSection(false);
    conditions_->header()->setSectionResizeMode(FieldName, QHeaderView::Stretch);
    for (const int column : {AsRow, AsColumn})
        conditions_->header()->setSectionResizeMode(column, QHeaderView::ResizeToContents);
    choice().addWidget(label);
    choice().addWidget(conditions_);
    auto* buttons = new QHBoxLayout;
    choice().addLayout(buttons);
    const auto button = [&](const char* name, const char* caption, void (dlgComplexStats::*step)()) {
        auto* made = new QPushButton(caption);
        made->setObjectName(name);
        // Push buttons in a dialog are auto-default otherwise, and Enter could press one of them
        // by accident.
        made->setAutoDefault(false);
        connect(made, &QPushButton::clicked, this, step);
        buttons->addWidget(made);
    };
    button("cmdNew", "新建条件(&N)", &dlgComplexStats::add);
    button("cmdDelete", "删除条件(&D)", &dlgComplexStats::remove);
    connect(conditions_, &QTreeWidget::itemChanged, this, &dlgComplexStats::count);
    list();
}

// What was ticked last time is ticked again.
void dlgComplexStats::list() {
    queries_ = stored_.list();
    {
        // Setting a check state emits itemChanged. Unblocked, count() would run while queries_
        // already has more entries than the tree has items, and topLevelItem() would give it null.
        // The block ends before the one count() below.
        const QSignalBlocker quiet(conditions_);
        conditions_->clear();
        // A kept tick is R or C with the id: "R3,C3,C5" ticks query 3 as row and column and query
        // 5 as a column. The id of a removed query matches no item and drops out when count()
        // writes the ticks again.
        const QStringList ticked = start::SuiteConfig().ReadIni(section, center_.TypeID).split(',');
        for (const NamedQuery& query : queries_) {
            auto* item = new QTreeWidgetItem(conditions_, {query.name});
            item->setToolTip(FieldName, query.name);
            for (const auto& [column, mark] : {std::pair(AsRow, "R"), std::pair(AsColumn, "C")})
                item->setCheckState(
                    column, ticked.contains(mark + QString::number(query.id)) ? Qt::Checked : Qt::Unchecked);
        }
    }
    count();
}

void dlgComplexStats::count() {
    QVector<NamedQuery> rows, columns;
    QStringList ticked;
    for (int i = 0; i < queries_.size(); ++i) {
        const QTreeWidgetItem& item = *conditions_->topLevelItem(i);
        const QString id = QString::number(queries_[i].id);
        if (item.checkState(AsRow) == Qt::Checked) rows << queries_[i], ticked << "R" + id;
        if (item.checkState(AsColumn) == Qt::Checked) columns << queries_[i], ticked << "C" + id;
    }
    // Written before the early returns, so that taking away the last tick is remembered too.
    start::SuiteConfig().WriteIni(section, center_.TypeID, ticked.join(','));
    if (queries_.isEmpty()) return showReason("还没有条件，请先新建。例如“35岁以下”“大学以上”。");
    if (ticked.isEmpty()) return showReason("请勾选作行和作列的条件。");
    // Ticks on one side are enough; the other list is then passed on empty.
    showSheet([&] { return statistics_.sheetOf(statistics_.by(rows, columns)); });
}

void dlgComplexStats::add() {
    dlgCompoundQuery dialog(center_, this, dlgCompoundQuery::Store);
    if (dialog.exec() == QDialog::Accepted) list();
}

void dlgComplexStats::remove() {
    // Without a current item the index is -1. Otherwise it is also the index in queries_.
    const int row = conditions_->indexOfTopLevelItem(conditions_->currentItem());
    if (row < 0) return void(desktop::MsgBox(this, "请先在列表中选中要删除的条件。", windowTitle()));
    desktop::attempt(this, windowTitle(), [&] {
        if (askToRemove(stored_, queries_[row], this)) list();
    });
}

}  // namespace queries
