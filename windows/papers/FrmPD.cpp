/*
 * Lists persons or units with check boxes and prints the ticked ones in batches through a
 * callback. printMany reads the entries and runs the dialog, and StartBatchPrint hands the keys of
 * one batch to the callback. Printed entries leave the list but stay in entries_, so a refresh can
 * bring them all back. The size of a batch is remembered between sessions.
 */
#include "papers/FrmPD.h"

#include <QApplication>
#include <QTreeWidget>
#include <unordered_set>

#include "desktop/Messages.h"
#include "papers/PersonList.h"
#include "start/EmptyHint.h"
#include "start/SuiteConfig.h"
#include "start/dlgProgress.h"
#include "ui_FrmPD.h"

namespace papers {

namespace {

// Holds the index into entries_. Rows move up when printed ones are taken out, so the row number
// can't serve for this.
constexpr int entryRole = Qt::UserRole;
constexpr auto reading = "正在读取人员...";

}  // namespace

FrmPD::FrmPD(std::vector<Entry> entries, const QString& secondColumn, Print print, QWidget* parent)
    : QDialog(parent),
      ui_(std::make_unique<Ui::FrmPD>()),
      entries_(std::move(entries)),
      print_(std::move(print)) {
    ui_->setupUi(this);
    ui_->LvwPT->setColumnWidth(0, 150);
    ui_->LvwPT->headerItem()->setText(1, secondColumn);
    // The limit is at least 9999, so a stored 200 fits a list of 30 too, and it grows with longer
    // lists so that the button for all of them can set their full number.
    ui_->Text1->setMaximum(std::max(int(entries_.size()), 9999));
    const int stored = start::SuiteConfig().ReadIni("Staffbook", "PrintNumber").toInt();
    // Without a stored number, 35 entries offer 35 and 1000 offer 200.
    offered_ = stored > 0 ? stored : std::min(int(entries_.size()), 200);
    ui_->Text1->setValue(offered_);
    connect(ui_->Option1, &QPushButton::clicked, this, [this] { check([](bool) { return true; }); });
    connect(ui_->Option2, &QPushButton::clicked, this, [this] { check([](bool) { return false; }); });
    connect(ui_->Fselect, &QPushButton::clicked, this, [this] { check([](bool was) { return !was; }); });
    connect(ui_->REFRESH, &QPushButton::clicked, this, &FrmPD::FillPrintList);
    connect(ui_->allOfThem, &QPushButton::clicked, this,
            [this] { ui_->Text1->setValue(ui_->LvwPT->topLevelItemCount()); });
    connect(ui_->Print, &QPushButton::clicked, this, &FrmPD::StartBatchPrint);
    connect(ui_->EXIT, &QPushButton::clicked, this, &QDialog::reject);
    connect(ui_->LvwPT, &QTreeWidget::itemChanged, this, &FrmPD::showCount);
    new start::EmptyHint(ui_->LvwPT, "已经全部打印。需要再打印时，请按“刷新”。");
    FillPrintList();
}

FrmPD::~FrmPD() = default;

void FrmPD::done(int result) {
    // Both accept and reject end here. An unchanged offer isn't stored; otherwise the 35 of a
    // short list would become the number for every later one.
    if (ui_->Text1->value() != offered_)
        start::SuiteConfig().WriteIni("Staffbook", "PrintNumber", ui_->Text1->text());
    QDialog::done(result);
}

void FrmPD::FillPrintList() {
    // The items get no tree while they are made and are added in one go. The active window is the
    // parent of the progress because the constructor calls this before the dialog is shown.
    const auto items = start::withProgress(reading, QApplication::activeWindow(), [this] {
        QList<QTreeWidgetItem*> out;
        for (size_t entry = 0; entry < entries_.size(); ++entry) {
            out << new QTreeWidgetItem({entries_[entry].name, entries_[entry].unit});
            out.last()->setCheckState(0, Qt::Checked);
            out.last()->setData(0, entryRole, int(entry));
        }
        return out;
    });
    // Everybody is back and ticked, so the count starts again.
    printed_ = 0;
    ui_->LvwPT->clear();
    ui_->LvwPT->addTopLevelItems(items);
    showCount();
}

void FrmPD::check(const std::function<bool(bool)>& state) {
    const QSignalBlocker quiet(ui_->LvwPT->model());  // which would look for each item among all
    for (int row = 0; row < ui_->LvwPT->topLevelItemCount(); ++row) {
        QTreeWidgetItem* item = ui_->LvwPT->topLevelItem(row);
        item->setCheckState(0, state(item->checkState(0) == Qt::Checked) ? Qt::Checked : Qt::Unchecked);
    }
    // With the model's signals blocked, the view neither repaints nor sends itemChanged, so both
    // the repaint and the count are done by hand.
    ui_->LvwPT->viewport()->update();
    showCount();
}

void FrmPD::showCount() {
    int count = 0;
    for (int row = 0; row < ui_->LvwPT->topLevelItemCount(); ++row)
        count += ui_->LvwPT->topLevelItem(row)->checkState(0) == Qt::Checked;
    ui_->chosen->setText((printed_ > 0 ? QString("已打印 %1 个，").arg(printed_) : QString()) +
                         QString("已选 %1 个").arg(count));
    ui_->Print->setEnabled(count > 0);
}

// The first of those that are ticked, printed from the front or from the back.
void FrmPD::StartBatchPrint() {
    std::vector<QTreeWidgetItem*> items;
    // Unticked rows don't count towards the number: with 200 set and 500 ticked, the first 200
    // ticked ones are taken and 300 remain for later.
    for (int row = 0; row < ui_->LvwPT->topLevelItemCount() && int(items.size()) < ui_->Text1->value(); ++row)
        if (QTreeWidgetItem* item = ui_->LvwPT->topLevelItem(row); item->checkState(0) == Qt::Checked)
            items.push_back(item);
    // Turned round after the choice, so the same entries are printed, just last to first.
    if (ui_->Option4->isChecked()) std::ranges::reverse(items);
    std::vector<common::PersonKey> keys;
    for (const QTreeWidgetItem* item : items)
        keys.push_back(entries_[size_t(item->data(0, entryRole).toInt())].key);
    // On false nothing is taken out, and the same batch can be started again.
    if (!print_(keys)) return;
    // One by one takes many seconds in a large office.
    QList<QTreeWidgetItem*> left = ui_->LvwPT->invisibleRootItem()->takeChildren();
    // A set, so that each of the remaining items is looked up at once and not compared with the
    // whole batch.
    const std::unordered_set<const QTreeWidgetItem*> printed(items.begin(), items.end());
    left.removeIf([&](const QTreeWidgetItem* item) { return printed.contains(item); });
    printed_ += int(items.size());
    // takeChildren has passed the items to this method, so the printed ones must be deleted here.
    // The others go back to the tree with their ticks.
    qDeleteAll(items);
    ui_->LvwPT->addTopLevelItems(left);
    showCount();
}

void printMany(ado::Connection& cn, const common::SetTable& main, const QString& keys,
               const common::CodeBook& codes, QWidget* window, const FrmPD::Print& print) {
    const bool isOfUnits = main.isOfUnits();
    auto entries = start::withProgress(reading, window, [&] {
        std::vector<FrmPD::Entry> out;
        for (const ado::Row row : readListed(cn, main, keys)) {
            const QString unit = row.text("B0110");
            out.push_back({{unit, row.text("A0100")},
                           row.text("name").trimmed(),
                           isOfUnits ? unit : codes.description("UN", unit)});
        }
        return out;
    });
    if (entries.empty()) {
        desktop::MsgBox(window, "所选的机构中没有可打印的记录。", {});
        return;
    }
    // exec returns when the dialog is closed, so what the callback refers to in the caller is
    // still there for each batch.
    FrmPD(std::move(entries), isOfUnits ? "代码" : "单位", print, window).exec();
}

}  // namespace papers
