/*
 * Checks the windows that fill forms and rosters, the queries that decide whom they show, and the
 * protection of texts typed into a sheet. A test usually opens the main window, triggers a command
 * that brings a child window to the front, picks a form, and then works on whatever window is
 * active. That makes the order of calls matter: the helpers read the active window afresh each
 * time. Two tests stand apart, one building the print dialog directly and one opening a session on
 * an archive database without any window.
 */
#include <QComboBox>
#include <QMenu>
#include <QPushButton>
#include <QRegularExpression>
#include <QSpinBox>
#include <QTest>
#include <QTreeWidget>

#include "papers/FrmPD.h"
#include "staff/frmRegistry.h"
#include "staff/tests/StaffWindow.h"
#include "start/PersonList.h"

using namespace staff;

namespace {

class Registry : public StaffWindow {
  protected:
    reports::VqxReport& report() { return *window->active()->findChild<reports::VqxReport*>(); }
    // The click makes the cell current and the first key, sent to the report, opens its editor.
    // The editor then has the focus, so the rest of the text must go to the focused widget. Typing
    // into a second cell leaves the first one.
    void type(const reports::Sheet::Place& cell, const QString& text) {  // and leaves it open
        QTest::mouseClick(report().viewport(), Qt::LeftButton, {}, report().rectOf(cell).center().toPoint());
        QTest::keyClicks(&report(), text.left(1));
        QTest::keyClicks(report().focusWidget(), text.mid(1));
    }
};

TEST_F(Registry, FillsTheFormOfTheChosenPerson) {
    open();
    list().mainList().RestorePosition({3, 1, 1});
    const auto nameOf = [&](const common::PersonKey& person) {
        return session.StandardCn.value("select A0101 from A001A001 where A0100=?", {person.person})
            .toString();
    };
    const common::PersonKey person = list().current();
    action("mnuRegister")->trigger();
    chooseForm(0);
    EXPECT_TRUE(shows(nameOf(person)));
    auto* tree = window->active()->findChild<tree::VQXAddTree*>();
    ASSERT_TRUE(tree->NextPeop());
    // Moving in the tree by code doesn't tell the window, so the signal is sent by hand, as a
    // user's choice would.
    emit tree->NodeSelected();
    EXPECT_FALSE(shows(nameOf(person)));
    testing::picture(*window, "Registry");

    // The next time the form is there at once.
    window->active()->parentWidget()->close();
    action("mnuRegister")->trigger();
    EXPECT_TRUE(shows(nameOf(person)));
}

TEST_F(Registry, AQueryGivesAListToChooseFrom) {
    open();
    action("mnuRegister")->trigger();
    chooseForm(0);
    action("mnuhavephoto")->trigger();
    auto& found = *window->active()->findChild<start::PersonList*>("List1");
    // Rows 1 and 2 are both chosen below, so at least three people are needed.
    ASSERT_GT(found.count(), 2) << messages.texts().join("|").toStdString();
    found.setCurrentRow(1);
    EXPECT_TRUE(shows(found.nameAt(1)));
    type({2, 2}, "typed");
    messages.answer({desktop::Answer::No});
    found.setCurrentRow(2);
    // After the refusal the list goes back from row 2 to row 1, but not necessarily at once, hence
    // the wait.
    EXPECT_TRUE(testing::waitFor([&] { return found.currentRow() == 1; }));
    EXPECT_TRUE(shows("typed"));
    EXPECT_TRUE(list().result.isEverybody());  // each window keeps its own query

    testing::onDialog("FrmPD", [&](QWidget& dialog) {
        auto& persons = *dialog.findChild<QTreeWidget*>("LvwPT");
        EXPECT_EQ(persons.topLevelItemCount(), found.count());
        testing::picture(dialog, "FrmPD");
        dialog.close();
    });
    window->active()->findChild<QAction*>("setup")->trigger();

    // The list's own query is there from the start, and the menu leads from one window to the other.
    QMenu& windows = *action("mnuWindow")->menu();
    // The menu isn't really opened here, so the signal that precedes its showing is sent by hand
    // before its entries are read.
    emit windows.aboutToShow();
    ASSERT_EQ(windows.actions().size(), 7);
    windows.actions()[5]->trigger();
    ASSERT_EQ(window->active(), &list());
    action("mnuhavephoto")->trigger();
    action("mnuRegister")->trigger();
    EXPECT_EQ(window->active()->findChild<start::PersonList*>("List1")->count(), list().shownCount());
}

// A command acts on those whose number the officer was told, wherever he asked.
TEST_F(Registry, AQueryAtAPlaceGivesOnlyThoseThere) {
    open();
    // Reads the number from the latest message. If that message has no such number, the capture is
    // empty and gives 0, which the check for more than one catches.
    const auto counted = [&] {
        static const QRegularExpression number("共查询出(\\d+)");
        return number.match(messages.texts().last()).captured(1).toInt();
    };
    action("mnuhavephoto")->trigger();
    const int all = counted();
    choose("010102");
    action("mnuhavephoto")->trigger();
    const int here = counted();
    ASSERT_GT(here, 1);
    ASSERT_LT(here, all);
    EXPECT_EQ(list().shownCount(), here);
    // Runs the selection that the active window hands out and counts its rows, so the told number
    // is compared with what a command would really work on.
    const auto found = [&] { return session.StandardCn.Execute(window->active()->shown()).RecordCount(); };
    action("mnuInformationList")->trigger();
    EXPECT_EQ(found(), here);
    action("mnuRegister")->trigger();
    EXPECT_EQ(window->active()->findChild<start::PersonList*>("List1")->count(), here);
    EXPECT_EQ(found(), here);

    for (const char* command : {"mnuRegister", "mnuInformationList", "menu_StView", "mnuTempLate"}) {
        // Back to the list with everybody in it first, so that no query of the previous round is
        // handed on to the window opened next.
        window->showChild(list());
        action("mnuAllRecord")->trigger();
        action(command)->trigger();
        // Only a window with this box needs a template chosen. Setting the index in code doesn't
        // emit activated, so that signal is sent as well.
        if (auto* templates = window->active()->findChild<QComboBox*>("cboCardpad")) {
            templates->setCurrentIndex(0);
            emit templates->activated(0);
        }
        auto& tree = *window->active()->findChild<tree::VQXAddTree*>();
        ASSERT_TRUE(tree.Locate("010102")) << command;
        emit tree.NodeClick(tree.SelectedNode());
        emit tree.NodeSelected();
        action("mnuhavephoto")->trigger();
        EXPECT_EQ(counted(), here) << command;
        EXPECT_EQ(found(), here) << command;
    }
}

TEST_F(Registry, ALargeOfficeIsPrintedInOneRun) {
    constexpr int all = 12'000;
    std::vector<papers::FrmPD::Entry> entries;
    for (int i = 0; i < all; ++i) entries.push_back({{"01", QString::number(i)}, "某人", "某单位"});
    size_t printed = 0;
    // The callback overwrites the number instead of adding to it, so printing in several portions
    // would leave only the size of the last one. Returning true reports success.
    papers::FrmPD dialog(
        entries, "单位", [&](const auto& keys) { return printed = keys.size(), true; }, nullptr);
    auto& persons = *dialog.findChild<QTreeWidget*>("LvwPT");
    // One entry of 12,000 is left out, so 11,999 go to the printer. Those leave the list, and the
    // one remaining is still unchecked until the last button checks it.
    persons.topLevelItem(all / 2)->setCheckState(0, Qt::Unchecked);
    for (const char* button : {"allOfThem", "Print"}) dialog.findChild<QPushButton*>(button)->click();
    EXPECT_EQ(printed, size_t(all - 1));
    ASSERT_EQ(persons.topLevelItemCount(), 1);
    EXPECT_EQ(persons.topLevelItem(0)->checkState(0), Qt::Unchecked);
    dialog.findChild<QPushButton*>("Fselect")->click();
    EXPECT_EQ(persons.topLevelItem(0)->checkState(0), Qt::Checked);
    EXPECT_EQ(dialog.findChild<QLabel*>("chosen")->text(), QString("已打印 %1 个，已选 1 个").arg(all - 1));
}

TEST_F(Registry, ARosterListsThoseOfANode) {
    open();
    action("mnuInformationList")->trigger();
    chooseForm(0);
    testing::picture(*window, "Roster");
    EXPECT_TRUE(shows("刘建华"));
}

// Nothing else keeps them, so whatever would bring another sheet asks first.
TEST_F(Registry, TypedTextsGoOnlyWithTheOfficersConsent) {
    open();
    action("mnuInformationList")->trigger();
    chooseForm(0);
    ChildWindow& roster = *window->active();
    auto& tree = *roster.findChild<tree::VQXAddTree*>();
    const QString node = tree.SelectedCode();
    type({4, 2}, "typed");
    // Starting on this cell finishes the one before, while this one stays in its editor. Both must
    // count, which is why the question speaks of 2 cells.
    type({5, 2}, "still open");
    const QList<QAction*> names = roster.findChild<QAction*>("btnjc")->menu()->actions();
    const bool withBelow = window->options().dephavechild;
    // Each way would replace or close the sheet. They run one after another on the same two texts,
    // so a single way that lost them would also spoil the rounds after it.
    const std::pair<const char*, std::function<void()>> ways[]{
        {"fill", [&] { roster.findChild<QAction*>("Fill")->trigger(); }},
        {"other persons",
         [&] {
             ASSERT_TRUE(tree.Locate("0101"));
             emit tree.NodeSelected();
         }},
        {"other form", [&] { chooseForm(1); }},
        {"query", [&] { action("mnuhavephoto")->trigger(); }},
        {"category", [&] { action("A002")->trigger(); }},
        {"option", [&] { action("mnuhavechild")->trigger(); }},
        {"short names", [&] { names[1]->trigger(); }},
        {"close", [&] { roster.parentWidget()->close(); }},
        {"end", [&] { window->close(); }}};
    for (const auto& [name, way] : ways) {
        messages.clear();
        // The query first asks its own question, which is agreed to, and only then about the
        // texts. The other ways ask about the texts alone.
        messages.answer(name == QString("query") ? std::vector{desktop::Answer::Ok, desktop::Answer::No}
                                                 : std::vector{desktop::Answer::No});
        way();
        ASSERT_FALSE(messages.shown().empty()) << name;
        EXPECT_TRUE(messages.texts().last().contains("2 格"))
            << name << messages.texts().join("|").toStdString();
        EXPECT_TRUE(messages.shown().back().loses) << name;
        EXPECT_TRUE(shows("typed") && shows("still open")) << name;
        // A refusal must undo the whole step, not just spare the texts: tree, query, check marks
        // and option have to be as they were, or they would no longer fit the sheet.
        EXPECT_EQ(tree.SelectedCode(), node) << name;
        EXPECT_TRUE(roster.result.isEverybody()) << name;
        EXPECT_EQ(action("mnuhavechild")->isChecked(), withBelow) << name;
        EXPECT_EQ(window->options().dephavechild, withBelow) << name;
        EXPECT_TRUE(names[0]->isChecked()) << name;
    }
    messages.clear();
    messages.answer({desktop::Answer::No});
    roster.findChild<QAction*>("UPrint")->trigger();  // would print without them
    EXPECT_TRUE(messages.texts().value(0).contains("2 格不会印出"));
    messages.clear();
    // Neither of these touches the sheet, so no question may come; the empty list of messages
    // checked below covers them too.
    for (const char* other : {"mnuundomodel", "mnushowstation"}) action(other)->trigger();
    // Once exported, the texts are kept elsewhere, so filling the sheet again drops them without a
    // question.
    EXPECT_TRUE(report().exportTo(home.path() + "/roster.xlsx"));
    roster.findChild<QAction*>("Fill")->trigger();
    EXPECT_FALSE(shows("typed"));
    EXPECT_EQ(messages.texts(), QStringList());
    type({4, 2}, "typed");
    names[1]->trigger();  // and agrees
    EXPECT_FALSE(shows("typed"));
    EXPECT_TRUE(names[1]->isChecked());
    EXPECT_EQ(messages.texts().size(), 1);
    // The texts went with the short names, so closing has nothing to ask about and the count stays
    // at 1.
    window->close();
    EXPECT_EQ(messages.texts().size(), 1);
}

TEST_F(Registry, WhoKeepsTheTextsOfOneWindowKeepsThoseOfAll) {
    open();
    action("mnuRegister")->trigger();
    chooseForm(0);
    ChildWindow& form = *window->active();
    type({4, 2}, "first");
    action("mnuInformationList")->trigger();
    chooseForm(0);
    type({4, 2}, "second");
    for (const std::function<void()>& way :
         {std::function<void()>([&] { window->close(); }), {[&] { action("A002")->trigger(); }}}) {
        messages.clear();
        // One question for each window with typed texts. Agreeing to the first must not discard
        // anything yet, because the second answer still stops the whole step.
        messages.answer({desktop::Answer::Yes, desktop::Answer::No});
        way();
        EXPECT_EQ(messages.texts().size(), 2);
    }
    EXPECT_TRUE(shows("second"));
    window->showChild(form);
    messages.clear();
    messages.answer({desktop::Answer::No});
    // That this asks again, and that the text is still there, shows that the earlier Yes, given
    // before a No, left this window untouched too.
    form.findChild<QAction*>("Fill")->trigger();
    EXPECT_EQ(messages.texts().size(), 1);
    EXPECT_TRUE(shows("first"));

    // Each is asked about once.
    messages.clear();
    // No answers are queued, so both questions are agreed to, and the two texts are one for each
    // window.
    action("A002")->trigger();
    EXPECT_EQ(messages.texts().size(), 2) << messages.texts().join("|").toStdString();
}

TEST_F(Registry, WhoKeepsTypedTextsStaysWithTheOpenBusinesses) {
    open();
    const common::PersonKey person = list().current();
    session.StandardCn.Execute(
        "insert into GZ_A055A001(B0110,A0100,ID,Status,Status2,M5504) values(?,?,5000,'1000000000',"
        "'1,1、正常晋升工资,##1','2')",
        {person.unit, person.person});
    action("mnulookall")->trigger();
    action("mnuInformationList")->trigger();
    chooseForm(0);
    type({4, 2}, "typed");
    // Only the way back is refused. Filling the sheet afterwards finds no queued answer and is
    // agreed to, which makes two messages in all.
    messages.answer({desktop::Answer::No});
    action("back")->trigger();
    EXPECT_TRUE(shows("typed"));
    EXPECT_TRUE(list().showsBusinesses());
    window->active()->findChild<QAction*>("Fill")->trigger();  // and agrees
    EXPECT_FALSE(shows("typed"));
    EXPECT_EQ(messages.texts().size(), 2) << messages.texts().join("|").toStdString();
}

TEST_F(Registry, OnlyFormsThatTheCategoryHasAreOffered) {
    open();
    EXPECT_TRUE(action("mnuInformationList")->isEnabled());
    // Ties the forms numbered 300 to 399 to the first category. The rosters are then without a
    // form in A002, while the registration forms are still offered there.
    session.StandardCn.Execute("update rpt_class set applytype='A001' where rptcode between 300 and 399");
    action("A002")->trigger();
    EXPECT_FALSE(action("mnuInformationList")->isEnabled());
    EXPECT_TRUE(action("mnuRegister")->isEnabled());
    action("A001")->trigger();
    EXPECT_TRUE(action("mnuInformationList")->isEnabled());
}

// Who came after a year was archived looks back into it with his rights of today.
TEST_F(Registry, AFormerYearKnowsTheUsersOfToday) {
    // A connection of its own, because the session is opened only when the archive is complete.
    ado::Connection cn;
    installation.open(cn);
    ado::createDatabase(cn, "Wage2010", ado::Use::Archive);
    // In a LIKE pattern a bare underscore stands for any character; in brackets it means itself.
    // The tables left out here are either made separately below or stay out of the archive.
    for (const ado::Row table : cn.Execute("select name from sysobjects where xtype='U' and name not like "
                                           "'SM[_]User%' and name not in ('GZ_InitPD','rpt_class')"))
        cn.Execute("select * into Wage2010..[" + table.text(0) + "] from [" + table.text(0) + "]");
    // The condition 1=0 matches no row, so the archive gets the columns of these tables but no
    // content: the user logging in below can't be found there.
    for (const char* table : {"GZ_InitPD", "SM_UserId", "SM_UserGroup"})
        cn.Execute(QString("select * into Wage2010..%1 from %1 where 1=0").arg(table));
    // In the archive each form names only SA as its user. The forms found at the end for another
    // user therefore can't come from these names.
    cn.Execute(
        "select rptcode,description,applytype,filter,',SA,' username,'' groupname into "
        "Wage2010..rpt_class from rpt_class");
    start::Work work;
    work.login = {installation.server(), "Wage2010", "LI", installation.password()};
    ASSERT_EQ(session.open(start::suiteProgram("Staffbook"), work), 0);
    session.choose("A021");
    EXPECT_EQ(session.CurrentTypeId, "A021");
    EXPECT_FALSE(frmRegistry::papers(session, frmRegistry::Registration).empty());
}

}  // namespace
