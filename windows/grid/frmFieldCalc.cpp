/*
 * Offers fields in a tree below their sets and computes the checked ones one after another, with a
 * progress window for each. load() must fill the tree before the user can choose. The dialog is
 * accepted once at least one field was computed, even if the user then stopped; otherwise it stays
 * open for another try.
 */
#include "grid/frmFieldCalc.h"

#include "desktop/Messages.h"
#include "start/dlgProgress.h"
#include "ui_frmFieldCalc.h"

namespace grid {

using namespace desktop;

frmFieldCalc::frmFieldCalc(const RowpadSource& persons, QWidget* parent)
    : QDialog(parent), calculator_(persons), ui_(std::make_unique<Ui::frmFieldCalc>()) {
    ui_->setupUi(this);
    ui_->prg_Count->hide();
    connect(ui_->cmd_Calc, &QPushButton::clicked, this, &frmFieldCalc::calculate);
    connect(ui_->cmd_Exit, &QPushButton::clicked, this, &QDialog::reject);
    // A set stands for all its fields; a field stands for itself.
    connect(ui_->tree_SetID, &QTreeWidget::itemChanged, this, [](QTreeWidgetItem* item) {
        // Setting a child sends the same signal again, but a field has no children, so it ends
        // there.
        for (int i = 0; i < item->childCount(); ++i) item->child(i)->setCheckState(0, item->checkState(0));
    });
}

frmFieldCalc::~frmFieldCalc() = default;

void frmFieldCalc::load() {
    // The pairs point to items that clear() on the tree deletes, so both are emptied.
    fields_.clear();
    const QString whom =
        start::withProgress("正在查找人员...", parentWidget(), [this] { return calculator_.whom(); });
    ui_->lblCount->setText("计算 " + whom + "的当前记录。");
    ui_->tree_SetID->clear();
    for (const FieldCalculator::Set& set : calculator_.sets()) {
        auto* top = new QTreeWidgetItem(ui_->tree_SetID, {set.description});
        top->setCheckState(0, Qt::Unchecked);
        for (const common::Field& field : set.fields) {
            auto* item = new QTreeWidgetItem(top, {field.caption});
            item->setCheckState(0, Qt::Unchecked);
            item->setToolTip(0, field.formula);
            fields_.emplace_back(item, field);
        }
        top->setExpanded(true);
    }
}

void frmFieldCalc::calculate() {
    std::vector<common::Field> chosen;
    for (const auto& [item, field] : fields_)
        if (item->checkState(0) == Qt::Checked) chosen.push_back(field);
    if (chosen.empty()) return void(MsgBox(this, "请选择要计算的指标。", windowTitle()));
    ui_->prg_Count->setRange(0, int(chosen.size()));
    ui_->prg_Count->show();
    int done = 0;
    for (size_t i = 0; i < chosen.size(); ++i) {
        ui_->prg_Count->setValue(int(i));
        // Paints the bar at once, before the next computation takes over.
        ui_->prg_Count->repaint();
        try {
            start::withProgress("正在计算“" + chosen[i].caption + "”...", this,
                                [&] { calculator_.Calculate(chosen[i]); });
            ++done;
        } catch (const start::Stopped& stopped) {
            const QString rest = QString("已停止。%1 个指标已经计算，其余指标没有改变。").arg(done);
            ui_->prg_Count->hide();
            MsgBox(this, done > 0 ? rest : QString(stopped.what()), windowTitle());
            // Fields finished before the stop stay changed, so the host has to learn that it must
            // read again.
            if (done > 0) accept();
            return;
        } catch (const std::exception& error) {
            const QString failure = "“" + chosen[i].caption + "”没有计算：" + desktop::wordsOf(error);
            // A refusal ends the loop, not the dialog: what was computed before still counts
            // below.
            if (!mayGoOn(failure, i + 1 == chosen.size())) break;
        }
    }
    ui_->prg_Count->hide();
    if (done == 0) return;
    MsgBox(this, "计算完毕", windowTitle());
    accept();
}

bool frmFieldCalc::mayGoOn(const QString& failure, bool isLast) {
    // After the last field there is nothing to go on with, so it's told without a question.
    if (isLast) return MsgBox(this, failure, windowTitle(), Icon::Warning), false;
    return MsgBox(this, failure + "\n\n是否继续计算", windowTitle(), Icon::Question, Buttons::YesNo) ==
           Answer::Yes;
}

}  // namespace grid
