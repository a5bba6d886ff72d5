/*
 * Shows the persons of a wage business one at a time on a card laid out by a chosen template, and
 * prints one card or many. The toolbar commands act on a single card pad. Opening a person and
 * changing the template both go through showCard, which sets up the pad before it loads anything.
 * Batch printing uses the same pad and loads one person after another into it.
 */
#include "paydesk/BusinessCards.h"

#include <QLabel>
#include <QToolBar>
#include <QVBoxLayout>

#include "desktop/Messages.h"
#include "papers/FrmPD.h"
#include "paydesk/Session.h"
#include "reports/VqxReport.h"
#include "start/dlgProgress.h"

namespace paydesk {

BusinessCards::BusinessCards(Session& session, const business::CBusiness& business)
    : session_(session),
      business_(business),
      commands_(this, "工资管理"),
      cboBCardpad_(new QComboBox),
      Cardpad1_(new cards::Cardpad) {
    auto* bar = new QToolBar;
    bar->setObjectName("bar");
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(bar);
    layout->addWidget(Cardpad1_, 1);
    cboBCardpad_->setObjectName("cboBCardpad");
    cboBCardpad_->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    bar->addWidget(new QLabel("审批表："));
    bar->addWidget(cboBCardpad_);
    commands_.add({"Preview", "预览", [this] { Cardpad1_->PrintView(); }, "", "", "打印预览"});
    commands_.add({"Print", "打印", [this] { Cardpad1_->DoPrint(true); }, "print", "Ctrl+P", "打印"});
    commands_.add({"BatchPrint", "批打", [this] { batchPrint(); }, "", "", "批量打印"});
    commands_.add({"Trans", "切换",
                   [this] {
                       Cardpad1_->TransMode = !Cardpad1_->TransMode;
                       Cardpad1_->RefreshView();
                   },
                   "switch", "", "按窗口宽度或者按纸张大小显示"});
    commands_.add({"FindCard", "查找", [this] { Cardpad1_->FindRecord(); }, "search", "Ctrl+F", "查找人员"});
    commands_.add(
        {"RefreshCard", "刷新", [this] { Cardpad1_->Reload(); }, "refresh", "F5", "按现在的数据显示"});
    QAction* subSets = commands_.add({"childset", "子集", {}, "subset", "", "显示或隐藏子集"});
    subSets->setCheckable(true);
    // The inner assignment sets the pad's flag and the check mark together, so they agree from the
    // start. setChecked doesn't emit triggered, so the pad isn't refreshed here.
    subSets->setChecked(Cardpad1_->ShowSubSets = true);
    connect(subSets, &QAction::triggered, this, [this](bool isShown) {
        Cardpad1_->ShowSubSets = isShown;
        Cardpad1_->RefreshSubSets();
    });
    commands_.add({"back", "返回", [this] { emit closed(); }, "", "Esc", "回到列表"});
    commands_.placeAlone(bar, {"FindCard", "RefreshCard", "|", "Preview", "Print", "BatchPrint", "|",
                               "childset", "Trans", "back"});
    setFocusProxy(Cardpad1_);
    fillTemplates(*cboBCardpad_, session.MainCn, business.settings());
    // activated comes only from a choice by the user, so filling the list opens no card. The
    // person on the card is kept and shown again with the new template.
    connect(cboBCardpad_, &QComboBox::activated, this, [this] {
        commands_.run([this] { showCard({Cardpad1_->CurrentB0110(), Cardpad1_->CurrentA0100()}); });
    });
}

void fillTemplates(QComboBox& list, ado::Connection& cn, const business::BusinessSettings& item) {
    for (const QString& id : item.CardpadList) {
        // An id without a row in mb_basicinfo gives an invalid value and is left out. The id is
        // stored with the entry, since showCard reads it from there.
        const QVariant name = cn.value("select Mb_HzName from mb_basicinfo where mb_id=?", {id.toInt()});
        if (name.isValid()) list.addItem(name.toString().trimmed(), id.toInt());
    }
}

void BusinessCards::open(const common::PersonKey& person) {
    showCard(person);
}

void BusinessCards::showCard(const common::PersonKey& person) {
    // Viewer, template and condition are set before RefreshTemplate, which works on them. If it
    // fails, no person is opened; with an empty key the template alone is loaded.
    cards::Cardpad& card = *Cardpad1_;
    card.setViewer(session_.businessViewer(business_.settings().PersonType));
    card.PhotoCn = &session_.StandardCn;
    // With an empty list the current data is invalid and the id becomes 0.
    card.TemplateID = cboBCardpad_->currentData().toInt();
    card.Condition = business_.paperScope();
    card.LockEdit = true;  // amounts are corrected in the list
    if (card.RefreshTemplate() && !person.isEmpty()) card.OpenTemplate(person.unit, person.person);
}

void BusinessCards::batchPrint() {
    // printMany gets the persons of the business and hands the keys to be printed back to print().
    papers::printMany(session_.MainCn, business_.settings().mainTable(), business_.paperPersons(),
                      session_.SysCommon.codes(), this,
                      [this](const std::vector<common::PersonKey>& keys) { return print(keys); });
}

// One print job for all.
bool BusinessCards::print(const std::vector<common::PersonKey>& keys) {
    const auto* card = Cardpad1_->findChild<reports::VqxReport*>();
    start::PrintJob job = reports::printJobFor(card->sheet());
    // The user is asked first; if he declines, neither the progress window nor the job is started.
    return job.ask(this, start::PrintJob::WithoutPrinter) && desktop::attempt(this, {}, [&] {
               start::dlgProgress progress("正在打印...", this);
               progress.setPatience(150);
               job.print([&] {
                   for (size_t i = 0; i < keys.size(); ++i) {
                       progress.advance(int(i), int(keys.size()));
                       // The pad holds one person at a time, so each card must be printed before
                       // the next is loaded. If the second of five can't be opened, the exception
                       // leaves the loop and the last three aren't tried.
                       if (!Cardpad1_->OpenTemplate(keys[i].unit, keys[i].person))
                           throw std::runtime_error("整批都没有打印。");  // why, it has told itself
                       reports::print(job, card->sheet());
                   }
               });
           });
}

}  // namespace paydesk
