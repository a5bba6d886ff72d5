/*
 * Shows the card of the main record and passes what is typed to the session's person. next saves
 * the card, hands over its key and dates, has them checked, and then goes on without a reform,
 * with the former one or with a new one. commit and back ask less of the card and register only
 * somebody who has no key yet. choose puts another person on the card, after the present entries
 * are settled.
 */
#include "intake/frmEnterBaseInfo.h"

#include <QHBoxLayout>
#include <QVBoxLayout>

#include "desktop/Messages.h"
#include "intake/frmPickstaff.h"
#include "start/dlgProgress.h"

namespace intake {

using desktop::Answer;
using desktop::MsgBox;

frmEnterBaseInfo::frmEnterBaseInfo(Session& session, std::function<bool()> mayLeave)
    : Page(session),
      mayLeave_(std::move(mayLeave)),
      card_(new cards::Keyform),
      choose_(new QPushButton("选择人员(&S)…")),
      hint_(new QLabel) {
    setObjectName("frmEnterBaseInfo");
    setWindowTitle("录入基础信息");
    card_->setObjectName("HandInputData1");
    choose_->setObjectName("cmdSelPerson");
    choose_->setAutoDefault(false);
    auto* clear = new QPushButton("清 空(&C)");
    clear->setObjectName("cmdClear");
    clear->setAutoDefault(false);
    clear->setToolTip("清空光标所在的指标");
    auto* head = new QHBoxLayout;
    head->addWidget(choose_);
    head->addWidget(clear);
    head->addStretch();
    head->addWidget(hint_);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addLayout(head);
    layout->addWidget(card_, 1);
    setFocusProxy(card_);
    connect(choose_, &QPushButton::clicked, this, [this] {
        desktop::attempt(
            this, {}, [this] { choose(); }, desktop::Icon::Critical);
    });
    connect(clear, &QPushButton::clicked, this, [this] { card_->clearFieldToEmpty(); });
}

void frmEnterBaseInfo::load() {
    hint_->setText(QString("说明：黄色部分为必录项") +
                   (person().kind().isAthlete()
                        ? "；比赛成绩填2006年7月以前的，以后的在“运动员情况子集”中填写"
                        : "；职务和任职时间填2006年7月时的，以后的在“职务变动”中填写"));
    show(person().person());
}

// An empty key makes the card add somebody, with the session's unit as its place; any other key
// makes it edit that person. RefreshData stays last, after the settings that the card is to use.
void frmEnterBaseInfo::show(const common::PersonKey& person) {
    card_->setViewer(session_.personViewer());
    card_->rights.F_Priv = common::Granted::of(session_.items("DISPLAY_ITEMS_"));
    card_->SetID = "A001";
    card_->FunctionCode = "FUNC_WORK";
    card_->ForbidFieldsEmpty = session_.items("ENTER_ITEMS_");
    card_->NeedsAllFields = true;
    card_->NumberCn = &session_.StandardCn;
    card_->AutoSave = false;  // the next step saves
    card_->SavedText = "录入的内容已记下。在“调入结果”中保存以后，才写入信息库。";
    card_->B0110 = person.unit;
    card_->A0100 = person.person;
    card_->NodePath = {person.isEmpty() ? session_.unit() : QString(), {}, {}};
    card_->InputType = person.isEmpty() ? cards::Adding : cards::Editing;
    card_->RefreshData();
}

void frmEnterBaseInfo::choose() {
    frmPickstaff picker(session_, this);
    picker.load();
    // The order matters: Cancel in the list leaves the card untouched, commit turns open typing
    // into entries, and only then can mayLeave_ ask about them.
    if (picker.exec() != QDialog::Accepted || !commit() || !mayLeave_()) return;
    show({});  // should he be gone meanwhile
    // If this throws, the lines below are skipped and the blank card stays, not that of the former
    // person.
    person().take(picker.chosen());
    show(picker.chosen());
    emit personChanged();
    window()->activateWindow();
    card_->setFocus();
}

// Somebody new may have been stored with the card.
void frmEnterBaseInfo::takeNewPerson() {
    // Acts only while the session's person has no key but the card has received one. Calling it
    // again after that changes nothing.
    if (person().isEmpty() && !card_->A0100.isEmpty())
        person().enter({card_->B0110, card_->A0100}, {card_->EnteredAfter2005, card_->EnteredAfter2006});
}

bool frmEnterBaseInfo::commit() {
    if (!card_->CommitEdit()) return false;
    takeNewPerson();
    return true;
}

// Who chose the wrong kind of staff hasn't filled its boxes yet.
bool frmEnterBaseInfo::back() {
    if (!card_->SaveDraft()) return false;
    takeNewPerson();
    return true;
}

// Somebody new may have been typed over a person who was chosen.
bool frmEnterBaseInfo::isHimself() {
    // No question is needed if nobody was replaced, or if the present name is the one already
    // confirmed. Changing the name once more makes it differ from renamed_ and asks again.
    const QString former = person().replacedPerson();
    if (former.isEmpty() || person().name() == renamed_) return true;
    const Answer answer = MsgBox(
        this, {.text = "“" + former + "”的信息改成了“" + person().name() +
                       "”的。\n\n是：同一个人，改正原来的信息。\n否：另一个人，作为新调入的人员录入，“" +
                       former + "”的信息不变。",
               .title = {},
               .icon = desktop::Icon::Question,
               .buttons = desktop::Buttons::YesNoCancel,
               .loses = true});
    if (answer == Answer::Yes) renamed_ = person().name();
    // Yes goes on and Cancel stays with everything as it is. Only No reaches the lines below,
    // which part the two persons and show the card again under the key that then holds.
    if (answer != Answer::No) return answer == Answer::Yes;
    person().separate();
    show(person().person());
    emit personChanged();
    return false;  // what the other one had is empty now
}

// The whole list is compared with the accepted one. After two doubts were accepted, a list with
// just one of them is different and is asked about again.
bool frmEnterBaseInfo::isRight() {
    const QStringList doubts = person().doubts();
    if (doubts.isEmpty() || doubts == accepted_) return true;
    if (MsgBox(this, {.text = "请核对录入的信息：\n\n" + doubts.join('\n') + "\n\n是否继续？",
                      .title = {},
                      .icon = desktop::Icon::Question,
                      .buttons = desktop::Buttons::OkCancel,
                      .loses = true}) != Answer::Ok)
        return false;
    accepted_ = doubts;
    return true;
}

bool frmEnterBaseInfo::next() {
    if (!card_->SaveInformation()) return false;
    newcomers::Intake& intake = person();
    // Done on each pass, also for a person already known, since the card may have changed the two
    // flags. The checks below look at the person and so need this first.
    intake.enter({card_->B0110, card_->A0100}, {card_->EnteredAfter2005, card_->EnteredAfter2006});
    if (!isChecked()) return false;
    // Somebody who entered after 2006 has no reform to compute, so neither the question nor the
    // calculation follows.
    if (card_->EnteredAfter2006) {
        intake.beginWithoutReform();
        return true;
    }
    // The former result holds as long as nothing on the card was changed.
    if (intake.isReformCurrent() && MsgBox(this, "是否重新套改？", "信息提示", desktop::Icon::Question,
                                           desktop::Buttons::OkCancel) != Answer::Ok) {
        // Any answer but OK keeps the former result and still moves on to the next page; it
        // doesn't stay on the card.
        intake.keepReform();
        return true;
    }
    return mayRecompute() && reform();
}

// Messages from the calculation are shown but don't hold up the step: whoever gets to the end gets
// true.
bool frmEnterBaseInfo::reform() {
    QStringList told;
    {
        // The inner block destroys the progress window before the message boxes open.
        start::dlgProgress progress("正在套改...", this);
        progress.setPatience(300);
        told = person().reform([&](const QString& caption, int done, int steps) {
            progress.tell(caption);
            progress.advance(done, steps);
        });
    }
    if (!told.isEmpty()) MsgBox(this, told.join('\n'), "提示信息");
    const QString category = person().settings().PersonType;
    if (category != "A001") MsgBox(this, category == "A021" ? "工资套改完成！" : "工资套改完成", "工资套改");
    return true;
}

}  // namespace intake
