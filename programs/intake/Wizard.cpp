/*
 * Leads the user through a stack of pages. way() gives their order for the kind of staff; next and
 * back look up the current page in it and move by one place, once that page has agreed. open loads
 * a page when it is entered, so it shows what the session holds at that moment. Unsaved entries
 * belong to the session's person, and mayLeave decides about them before another person is begun
 * or the window closes.
 */
#include "intake/Wizard.h"

#include <QCloseEvent>
#include <QHBoxLayout>
#include <QShortcut>
#include <QVBoxLayout>

#include "desktop/Messages.h"
#include "intake/SetPage.h"
#include "intake/frmEnterBaseInfo.h"
#include "intake/frmKhInfo.h"
#include "intake/frmResult.h"
#include "intake/frmTransfer.h"
#include "start/Help.h"

namespace intake {

using desktop::Answer;
using desktop::Buttons;
using desktop::MsgBox;

// The pages are built once and used again for the next person. record_ gets mayLeave as a callback
// because another person can be chosen there without leaving the page.
Wizard::Wizard(Session& session)
    : session_(session),
      commands_(this, {}, desktop::Icon::Warning),
      step_(new QLabel),
      who_(new QLabel),
      pages_(new QStackedWidget),
      cmdPrevious_(new QPushButton("上一步(&B)")),
      cmdNext_(new QPushButton("下一步(&N)")),
      cmdCancel_(new QPushButton("退 出(&X)")),
      kind_(new frmTransfer(session, [this] { return mayLeave(); })),
      record_(new frmEnterBaseInfo(session, [this] { return mayLeave(); })),
      resume_(new SetPage(session, resumePage)),
      years_(new frmKhInfo(session)),
      education_(new SetPage(session, educationPage)),
      placements_(new SetPage(session, placementPage)),
      posts_(new SetPage(session, postPage)),
      athlete_(new SetPage(session, athletePage)),
      result_(new frmResult(session)) {
    // The stack holds the pages of both ways; way() decides which are visited. The first one added
    // becomes the current one, so page() has a widget from here on.
    for (Page* page : std::initializer_list<Page*>{kind_, record_, resume_, years_, education_, placements_,
                                                   posts_, athlete_, result_})
        pages_->addWidget(page);
    who_->setObjectName("who");
    cmdPrevious_->setObjectName("cmdPrevious");
    cmdNext_->setObjectName("cmdNext");
    cmdCancel_->setObjectName("cmdCancel");
    QFont heading = font();
    heading.setPointSizeF(heading.pointSizeF() * 1.3);
    step_->setFont(heading);
    auto* head = new QHBoxLayout;
    head->addWidget(step_, 1);
    head->addWidget(who_);
    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    for (QPushButton* button : {cmdPrevious_, cmdNext_, cmdCancel_}) {
        button->setAutoDefault(false);
        button->setMinimumWidth(96);
        button->installEventFilter(this);
        buttons->addWidget(button);
    }
    auto* layout = new QVBoxLayout(this);
    layout->addLayout(head);
    layout->addWidget(pages_, 1);
    layout->addLayout(buttons);
    resize(980, 720);
    connect(record_, &Page::personChanged, this, &Wizard::showPerson);
    connect(cmdPrevious_, &QPushButton::clicked, this, [this] { commands_.run([this] { back(); }); });
    connect(cmdNext_, &QPushButton::clicked, this, [this] { commands_.run([this] { next(); }); });
    connect(cmdCancel_, &QPushButton::clicked, this, &QWidget::close);
    connect(new QShortcut(QKeySequence::HelpContents, this), &QShortcut::activated, this,
            [this] { start::showHelp(session_.program(), this); });
    // Return and the Enter of the number pad are different keys. The context limits both to kind_
    // and its children, so on other pages they keep the meaning their boxes give them.
    for (const int enter : {Qt::Key_Return, Qt::Key_Enter})
        connect(new QShortcut(enter, kind_, nullptr, nullptr, Qt::WidgetWithChildrenShortcut),
                &QShortcut::activated, cmdNext_, &QPushButton::click);
}

// A double click would pass a page that nobody has seen.
bool Wizard::eventFilter(QObject* watched, QEvent* event) {
    // The second press of a double click arrives as an event of its own kind. Returning true
    // swallows it, so the button sees only one click.
    return event->type() == QEvent::MouseButtonDblClick || QWidget::eventFilter(watched, event);
}

void Wizard::load() {
    open(kind_);
}

// Athletes have athlete_ in place of placements_ and posts_, which makes 7 steps instead of 8.
// Until a person is begun the longer way counts; kind_ comes first in both.
std::vector<Page*> Wizard::way() const {
    if (session_.hasBegun() && session_.person().kind().isAthlete())
        return {kind_, record_, resume_, years_, education_, athlete_, result_};
    return {kind_, record_, resume_, years_, education_, placements_, posts_, result_};
}

void Wizard::open(Page* page) {
    page->load();
    cmdNext_->setFocus();  // the stack would hand the focus of a page to the first box of the next one
    pages_->setCurrentWidget(page);
    const std::vector<Page*> way = this->way();
    // Counted from zero, hence the 1 added below: years_ is at 3 and reads "4 / 8", or "4 / 7" for
    // an athlete.
    const auto place = std::ranges::find(way, page) - way.begin();
    setWindowTitle(page->windowTitle());
    step_->setText(QString("%1 / %2　%3").arg(place + 1).arg(way.size()).arg(page->windowTitle()));
    showPerson();
    cmdPrevious_->setVisible(page != kind_);
    cmdNext_->setText(page == result_ ? "下一个人员(&N)" : "下一步(&N)");
    page->setFocus(Qt::TabFocusReason);  // it can be seen
}

// The widget before the window in the focus chain is the last one. Each button is put behind it in
// turn, so the chain ends with next, cancel, previous. This is repeated for each opened page and
// each change of person.
void Wizard::showPerson() {
    // His card has new boxes, and the keyboard comes from them to the next step.
    for (QPushButton* button : {cmdNext_, cmdCancel_, cmdPrevious_})
        setTabOrder(previousInFocusChain(), button);
    if (page() == kind_ || !session_.hasBegun()) return who_->clear();
    const newcomers::Intake& intake = session_.person();
    const QString kind = intake.kind().caption;
    who_->setText(intake.isEmpty() ? kind : intake.name() + "（" + kind + "）");
}

// way() is asked after the page's next(), so a kind that is set there already counts. Adding 1
// stays within the way because result_, its last page, is handled first.
void Wizard::next() {
    if (page() == result_) return beginAnew();
    if (!page()->next()) return;
    const std::vector<Page*> way = this->way();
    open(*(std::ranges::find(way, page()) + 1));
}

// There is no page before kind_; its button for going back is hidden. Only the way from resume_ to
// record_ leaves the reform.
void Wizard::back() {
    if (!page()->back()) return;
    const std::vector<Page*> way = this->way();
    Page* former = *(std::ranges::find(way, page()) - 1);
    // His card shows again what was typed, not what the reform made of it.
    if (former == record_) session_.person().leaveReform();
    open(former);
}

// commit comes first, so that what is still being typed counts as an entry when mayLeave asks. The
// new person has the same kind, so the page for choosing it is passed over.
void Wizard::beginAnew() {
    if (!page()->commit() || !mayLeave()) return;
    session_.begin(session_.person().kind());
    open(record_);
}

// What becomes of entries that nobody has saved?
bool Wizard::mayLeave() {
    if (!session_.hasBegun()) return true;
    newcomers::Intake& intake = session_.person();
    if (!intake.hasEntries()) return true;
    const Answer answer = MsgBox(this, {.text = "是否要删除临时信息?\n\n是：放弃“" + intake.name() +
                                                "”还没有保存的信息。\n否：保存录入的信息，不保存工资。",
                                        .title = "提示信息",
                                        .icon = desktop::Icon::Question,
                                        .buttons = Buttons::YesNoCancel,
                                        .loses = true});
    // Yes leaves without storing, No leaves only if the card passes its checks, and Cancel stays.
    return answer == Answer::Yes || (answer == Answer::No && keepEntries());
}

// isChecked may ask questions of its own. If it fails, nothing is stored and the caller stays
// where it is.
bool Wizard::keepEntries() {
    if (!record_->isChecked()) return false;
    session_.person().keepEntries();
    return true;
}

// With the connection lost, the event keeps its default, accepted, and the window closes without
// questions. Otherwise it is ignored at first, so that each early return below keeps the window
// open. The lambda uses the event and has to finish before this method returns.
void Wizard::closeEvent(QCloseEvent* event) {
    if (session_.StandardCn.isLost()) return;
    event->ignore();
    commands_.run([&] {
        // Taken before commit, which may itself turn open typing into entries. The difference
        // shows whether the entries arose only through closing.
        const bool hadEntries = session_.hasBegun() && session_.person().hasEntries();
        if (!page()->commit()) return;
        // Without this question a result with nothing unsaved would close at once. With entries,
        // mayLeave does the asking.
        if (page() == result_ && !hadEntries &&
            MsgBox(this, "确定要退出？", "信息提示", desktop::Icon::Question, Buttons::OkCancel) !=
                Answer::Ok)
            return;
        // Who has just said that the card shall be stored isn't asked again.
        if (!hadEntries && page() == record_ && session_.person().hasEntries() && !keepEntries()) return;
        if (mayLeave()) event->accept();
    });
}

}  // namespace intake
