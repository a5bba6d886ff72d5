/*
 * Shows the rows of one stored set at a time, with a tab for each set and three buttons that
 * change rows. Tabs carry the set id as their data, and showSet() passes the current one to the
 * grid, whose SetID and master keys are the shared state. The host calls list() first and show()
 * after it, since list() makes the tabs but doesn't show rows.
 */
#include "cards/CardSubSets.h"

#include <QHBoxLayout>

#include "common/Categories.h"
#include "common/Tables.h"

namespace cards {

CardSubSets::CardSubSets(QWidget* parent)
    : QWidget(parent), sets_(new QTabBar(this)), rows_(new grid::Rowpad(this)) {
    sets_->setDocumentMode(true);
    sets_->setDrawBase(false);
    rows_->setEmptyText("没有记录。需要时按下“编辑”，再选择右上方的“增加”。");
    auto* line = new QHBoxLayout;
    line->addWidget(sets_, 1);
    const std::tuple<const char*, const char*, void (grid::Rowpad::*)()> commands[]{
        {"增加", "增加一条记录", &grid::Rowpad::AddRecord},
        {"插入", "插入一条记录", &grid::Rowpad::InsertRecord},
        {"删除", "删除选择的记录", &grid::Rowpad::DeleteRecord}};
    auto next = buttons_.begin();
    for (const auto& [caption, tip, command] : commands) {
        auto* button = new QToolButton(this);
        button->setText(caption);
        button->setToolTip(tip);
        button->setAutoRaise(true);
        line->addWidget(button);
        *next++ = button;
        connect(button, &QToolButton::clicked, this, [this, command] {
            (rows_->*command)();
            emit changed();
        });
    }
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(2);
    layout->addLayout(line);
    layout->addWidget(rows_, 1);
    connect(sets_, &QTabBar::currentChanged, this, [this] {
        showSet();
        emit changed();
    });
    connect(rows_, &grid::Rowpad::UndoStateChanged, this, &CardSubSets::changed);
}

void CardSubSets::list() {
    // Filling the bar moves its current tab, which would otherwise load rows and report a change
    // at such a step.
    const QSignalBlocker quiet(sets_);
    const QString former = rows_->SetID;
    while (sets_->count() > 0) sets_->removeTab(0);
    for (const common::NamedSet& set : common::shownSets(*rows_)) {
        if (set.isMain() ||
            !common::hasTable(rows_->dataCn(), common::SetTable(set.id, rows_->TypeID).name()))
            continue;
        const int tab = sets_->addTab(set.name);
        sets_->setTabData(tab, set.id);
        if (set.id == former) sets_->setCurrentIndex(tab);
    }
    rows_->OpenData();
}

void CardSubSets::show(const common::PersonKey& person) {
    const bool isSame = rows_->MasterB0110 == person.unit && rows_->MasterA0100 == person.person;
    // The position has to be read before showSet() loads again, and it is put back only for the
    // same person.
    const grid::Rowpad::Place place = rows_->Position();
    rows_->MasterB0110 = person.unit;
    rows_->MasterA0100 = person.person;
    showSet();
    if (isSame) rows_->RestorePosition(place);
}

void CardSubSets::step(int by) {
    const int count = sets_->count();
    // Adding the count keeps a step back from going below zero: with 4 tabs, -1 from tab 0 gives
    // (0 - 1 + 4) % 4 = 3.
    if (count > 0) sets_->setCurrentIndex((sets_->currentIndex() + by + count) % count);
}

void CardSubSets::enableButtons() {
    const common::Rights& rights = rows_->rights;
    const bool onRows[]{rights.T_Priv3.has(rows_->SetID), rights.T_Priv3.has(rows_->SetID),
                        rights.T_Priv4.has(rows_->SetID)};
    for (size_t i = 0; i < buttons_.size(); ++i)
        buttons_[i]->setEnabled(rows_->AllowRecordEdit && functions_[i] && onRows[i]);
}

void CardSubSets::showSet() {
    // UndoStateChanged of the grid is passed on as changed, so loading has to be silent or it
    // would look like an edit to the host.
    const QSignalBlocker quiet(rows_);
    rows_->SetID = sets_->tabData(sets_->currentIndex()).toString();
    enableButtons();
    if (rows_->SetID.isEmpty() || rows_->MasterB0110.isEmpty()) return rows_->UnloadData();
    rows_->ShowData();
}

}  // namespace cards
