/*
 * Holds the forms and cards of a wage business as two views in one place and adds the commands
 * that bring them, along with rosters and a summary that open apart. Each paper command first lets
 * the host finish its edit, then asks whether uncalculated persons are acceptable, and only then
 * shows something. The persons come from paperPersons() of the business in the forms, the rosters
 * and the summary alike. The views report their end through closed(), which is passed on.
 */
#include "paydesk/BusinessPapers.h"

#include <QMenu>
#include <QToolBar>
#include <QToolButton>
#include <QVBoxLayout>

#include "desktop/Messages.h"
#include "paydesk/BusinessCards.h"
#include "paydesk/BusinessForms.h"
#include "paydesk/Session.h"
#include "reports/SummaryTable.h"
#include "sheetroll/clsSheetroll.h"

namespace paydesk {

BusinessPapers::BusinessPapers(Session& session, const business::CBusiness& business,
                               start::Commands& commands, const Host& host)
    : session_(session),
      business_(business),
      commands_(commands),
      host_(host),
      forms_(new BusinessForms(session, business)),
      cards_(new BusinessCards(session, business)) {
    // The commands must exist first, since addToBar() below puts the menu "papers" into the bar of
    // each view.
    addCommands();
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    for (QWidget* view : std::initializer_list<QWidget*>{forms_, cards_}) {
        view->hide();
        // The layout makes this widget the parent of both views, which were created without one,
        // and so it deletes them.
        layout->addWidget(view);
        addToBar(*view);
    }
    connect(forms_, &BusinessForms::closed, this, &BusinessPapers::closed);
    connect(cards_, &BusinessCards::closed, this, &BusinessPapers::closed);
}

void BusinessPapers::addCommands() {
    using forms::Kind;
    // Wraps a command in the checks that all papers share. A refused value ends it before any
    // question is asked. The inner function copies show, because it is called long after
    // addCommands() has returned.
    const auto step = [this](const std::function<void()>& show) {
        return [this, show] {
            if (host_.finishEdit() && isMeant()) show();
        };
    };
    const auto form = [&](Kind kind) { return step([this, kind] { showForms(kind); }); };
    commands_.add({"djb", "登记表", form(Kind::Registration), "approval", "", "生成审批表"});
    commands_.add({"mb", "模板", step([this] { showCards(); }), "person", "", "按模板显示每个人的信息"});
    commands_.add({"hmc", "花名册", form(Kind::Roster), "roster", "", "生成花名册"});
    commands_.add({"ywhmc", "业务花名册", step([this] { showRosters(); }), "", "", "生成工资变动花名册"});
    commands_.add({"mnutjb", "统计表", form(Kind::Statistics), "count", "", "生成工资统计表"});
    commands_.add({"HZB", "汇总表", step([this] { ShowBusinessSummary(); }), "count", "", "工资变动汇总表"});
    // Makes a command that only opens a menu of others. The keys must have been added before, so
    // these calls follow the single commands. Keys differ by case: "hmc" makes the roster, "HMC"
    // is the menu that holds it.
    const auto addMenu = [this](const start::Command& command, const QStringList& keys) {
        auto* menu = new QMenu(this);
        commands_.place(menu, keys);
        commands_.add(command)->setMenu(menu);
    };
    addMenu({"HMC", "花名册", {}, "roster", "", "生成花名册"}, {"hmc", "ywhmc"});
    addMenu({"CARDPAD", "审批表", {}, "approval", "", "生成审批表"}, {"djb", "mb"});
    addMenu({"papers", "表格", {}, "roster", "", "其他表格"},
            {"djb", "mb", "|", "hmc", "ywhmc", "|", "mnutjb", "HZB"});
}

// Who has no result of the business yet stands on its papers with the change before it.
bool BusinessPapers::isMeant() {
    // The set is ordered, so its last element is the furthest state. One person who has been
    // calculated is enough to go on without a question, as is a business with an empty SF_List.
    const std::set<business::CBusiness::State> states = business_.states();
    if (business_.settings().SF_List.isEmpty() ||
        (!states.empty() && *states.rbegin() >= business::CBusiness::Calculated))
        return true;
    const QString main = business_.settings().mainTable().name();
    // Counts rows of the main table whose person has papers but is not among those saved for this
    // business. Unit and person code are joined, as a person is identified by both. With none the
    // question is left out.
    const int former =
        session_.MainCn
            .value("select count(*) from " + main + " where B0110+A0100 in (" + business_.paperPersons() +
                   ") and B0110+A0100 not in (" + business_.saved() + ")")
            .toInt();
    return former == 0 ||
           desktop::MsgBox(
               this,
               {.text = QString("%1 人还没有计算本业务，表中是他们以前的工资变动。是否继续？").arg(former),
                .icon = desktop::Icon::Question,
                .buttons = desktop::Buttons::YesNo,
                .loses = true}) == desktop::Answer::Yes;
}

// From one paper to the next.
void BusinessPapers::addToBar(const QWidget& view) {
    // Both views must own a tool bar named "bar", which is used without a check. The menu goes in
    // front of the view's "back" action.
    auto* bar = view.findChild<QToolBar*>("bar");
    bar->insertAction(view.findChild<QAction*>("back"), commands_["papers"]);
    if (auto* button = qobject_cast<QToolButton*>(bar->widgetForAction(commands_["papers"])))
        button->setPopupMode(QToolButton::InstantPopup);
}

void BusinessPapers::enable(bool isPossible) {
    using forms::Kind;
    // isPossible is tested first, so that has(), which asks the database for each listed code,
    // does not run when the commands are to be disabled anyway.
    for (const auto& [key, kind] :
         {std::pair("djb", Kind::Registration), {"hmc", Kind::Roster}, {"mnutjb", Kind::Statistics}})
        commands_.enable(key, isPossible && forms_->has(kind));
    for (const char* key : {"HZB", "ywhmc", "HMC", "CARDPAD"}) commands_.enable(key, isPossible);
    commands_.enable("mb", isPossible && cards_->hasTemplates());
}

bool BusinessPapers::mayLeave() {
    // Only the forms can object to leaving; the cards are not asked.
    return forms_->mayLeave();
}

void BusinessPapers::turnTo(QWidget& view) {
    // Both are hidden before one is shown, so that never more than one view fills the place.
    forms_->hide();
    cards_->hide();
    view.show();
    emit opened();
}

common::PersonKey BusinessPapers::person() const {
    // The host's person may have no row among the papers. Then an empty key is returned, and the
    // view is opened without a particular person.
    const common::PersonKey now = host_.person();
    const bool hasPapers = session_.MainCn
                               .value("select A0100 from " + business_.settings().mainTable().name() +
                                          " where B0110=? and A0100=? and " + business_.paperScope(),
                                      {now.unit, now.person})
                               .isValid();
    return hasPapers ? now : common::PersonKey();
}

void BusinessPapers::showForms(forms::Kind kind) {
    // The forms come into view before open(), which may stop at unsaved work. The user then has
    // that work before him.
    turnTo(*forms_);
    forms_->open(kind, person());
    forms_->setFocus();
}

void BusinessPapers::showCards() {
    // Asked before turning, because turnTo() hides the forms and with them whatever would be
    // discarded. After a refusal they stay where they are.
    if (!forms_->mayDiscard()) return;
    turnTo(*cards_);
    cards_->open(person());
    cards_->setFocus();
}

// Wage changes as workbooks for the superior office.
void BusinessPapers::showRosters() {
    // The rosters, like the summary below, get all they need through these properties and do not
    // go through turnTo(). The view stays as it is and opened() is not emitted.
    sheetroll::clsSheetroll rosters;
    rosters.AppPath = session_.AppDir;
    rosters.setViewer(session_.businessViewer(business_.settings().PersonType));
    rosters.StandardCn = &session_.StandardCn;
    rosters.Condition = business_.paperPersons();
    rosters.isBusiness = true;
    rosters.doShowSheetrol(this);
}

void BusinessPapers::ShowBusinessSummary() {
    reports::SummaryTable table;
    table.setViewer(session_.businessViewer(business_.settings().PersonType));
    // Set with the persons and the business's name before ShowSummary(), which is the call that
    // uses them.
    table.setBusinessData(true);
    table.setPersonSql(business_.paperPersons());
    table.SetBusiness(business_.settings().BusinessItemName);
    table.ShowSummary(this);
}

}  // namespace paydesk
