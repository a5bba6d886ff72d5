/*
 * Adds the same row to many persons or units at once. chooseSet() asks for the sub-set and passes
 * it on to addForAll(), which looks up whom the query covers, leaves out those whose current
 * record is under approval, asks for consent and then opens the window. The window holds a Keyform
 * in Batch mode that does the typing and saving. Its InputTypeChanged signal sets isAdded_, which
 * becomes the answer to the caller.
 */
#include "cards/frmbddViewWindow.h"

#include <QToolBar>
#include <QVBoxLayout>

#include "common/Records.h"
#include "start/Commands.h"
#include "start/dlgProgress.h"
#include "ui_frmBatAdd.h"

namespace cards {

bool frmbddViewWindow::chooseSet(const CardSettings& settings, const std::vector<common::NamedSet>& sets,
                                 const QString& query, QWidget* parent) {
    QDialog dialog(parent);
    Ui::frmBatAdd ui;
    ui.setupUi(&dialog);
    // Added in the order of sets, so the index in the box is also the index in the vector.
    for (const common::NamedSet& set : sets) ui.DCom_SetID->addItem(set.name, set.id);
    // findData gives -1 if the set of the settings isn't among them; max turns that into 0, the
    // first one.
    ui.DCom_SetID->setCurrentIndex(std::max(ui.DCom_SetID->findData(settings.SetID), 0));
    // With no sets the current index stays -1, which must not reach sets[] below.
    ui.Next->setEnabled(!sets.empty());
    connect(ui.Next, &QPushButton::clicked, &dialog, &QDialog::accept);
    connect(ui.exit, &QPushButton::clicked, &dialog, &QDialog::reject);
    return dialog.exec() == QDialog::Accepted &&
           addForAll(settings, sets[size_t(ui.DCom_SetID->currentIndex())], query, parent);
}

bool frmbddViewWindow::addForAll(const CardSettings& settings, const common::NamedSet& set,
                                 const QString& query, QWidget* parent) {
    const common::SetTable table(set.id, settings.TypeID);
    // Two lists are made: all whom the query finds, and those of them without an open record. Both
    // are needed, since the difference of their counts is told to the user.
    const auto [shown, whom] = start::withProgress("正在查找人员...", parent, [&] {
        common::PersonKeys all(*settings.Cn, query);
        common::PersonKeys free(*settings.Cn, common::Records(*settings.Cn, table).withoutOpen(all.query()));
        return std::pair(std::move(all), std::move(free));
    });
    const QString title = "批量增加——" + set.name, kind = settings.isForUnits() ? "个单位" : "人";
    // The comma shows the message first and then returns false.
    if (shown.isEmpty()) return desktop::MsgBox(parent, "列表中没有记录。", title), false;
    if (whom.isEmpty())
        return desktop::MsgBox(parent, "所显示的当前记录都正在审批，不能增加。", title), false;
    QString question =
        QString("将为所显示的 %1 %2各增加一条“%3”记录。").arg(whom.count()).arg(kind, set.name);
    // With 12 shown and 10 free, the question speaks of 10 and this line adds that 2 are left out.
    if (const int open = shown.count() - whom.count(); open > 0)
        question += QString("\n另有 %1 %2的当前记录正在审批，不增加。").arg(open).arg(kind);
    if (desktop::MsgBox(parent, question, title, desktop::Icon::Question, desktop::Buttons::OkCancel) !=
        desktop::Answer::Ok)
        return false;
    frmbddViewWindow window(settings, set, whom, parent);
    window.setWindowTitle(title + QString("（%1 %2）").arg(whom.count()).arg(kind));
    window.exec();
    // Read after exec(), whose own result doesn't matter: rows may have been added before the user
    // leaves by the exit button.
    return window.isAdded_;
}

frmbddViewWindow::frmbddViewWindow(const CardSettings& settings, const common::NamedSet& set,
                                   const common::PersonKeys& whom, QWidget* parent)
    : QDialog(parent), hnd_main_(new Keyform(this)) {
    setObjectName("frmbddViewWindow");
    resize(900, 520);
    auto* commands = new start::Commands(this, "批量增加");
    commands->add({"new", "设置视图", [this] { hnd_main_->SetupView(); }, "settings", "", "设置视图"});
    commands->add({"save", "增加", [this] { hnd_main_->Save(); }, "", "Ctrl+L", "为每个人增加这条记录"});
    commands->add({"empty", "清空", [this] { hnd_main_->NewRecord(); }, "", "", "清空卡片，重新填写"});
    commands->add({"exit", "退出", [this] { reject(); }, "exit", "", "退出"});
    auto* bar = new QToolBar(this);
    commands->placeAlone(bar, {"new", "empty", "save", "|", "exit"});
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(bar);
    layout->addWidget(hnd_main_, 1);

    // The cast makes this assign just the CardSettings part of the card. It has to come before the
    // next lines, as it also copies SetID, which would otherwise overwrite the chosen set.
    static_cast<CardSettings&>(*hnd_main_) = settings;
    hnd_main_->SetID = set.id;
    // The query of those who are free, the same ones the question counted, and not the query the
    // caller gave.
    hnd_main_->BakAddWhere = whom.query();
    hnd_main_->InputType = Batch;
    // Also by the question at the end, which saves as the button does.
    connect(hnd_main_, &Keyform::InputTypeChanged, this, [this] { isAdded_ = true; });
    connect(hnd_main_, &Keyform::DataSaved, hnd_main_, &Keyform::NewRecord);  // for the next one
    // Runs once the set, the persons and the input type are in place.
    hnd_main_->RefreshData();
    hnd_main_->setFocus();
}

// The exit button, Esc and closing the window all end here in Qt. If the card can't finish its
// edit, the window stays open.
void frmbddViewWindow::reject() {
    if (hnd_main_->CommitEdit()) QDialog::reject();
}

}  // namespace cards
