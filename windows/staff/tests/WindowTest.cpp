/*
 * Drives the main window as an officer would, with commands, keys and clicks, and compares what it
 * shows with what the database holds. Many tests change the database behind the window's back, as
 * another program or the administrator might, and then look at how lists, commands and messages
 * follow. Typed keys go to whichever widget has the focus, so tests that type activate the window
 * first. Where the window reacts later, the test waits or lets pending events run.
 */
#include <QComboBox>
#include <QTabBar>
#include <QTableView>
#include <QTest>
#include <QToolBar>
#include <QToolButton>

#include "lists/Schemes.h"
#include "retirewatch/Retirewatch.h"
#include "staff/frmViewWindow.h"
#include "staff/tests/StaffWindow.h"
#include "start/SuiteConfig.h"
#include "testing/Print.h"

using namespace staff;

TEST_F(StaffWindow, TheLowerListBelongsToThePersonAbove) {
    open();
    const int everybody = list().mainList().RecordCount();
    EXPECT_EQ(everybody, session.StandardCn.value("select count(*) from A001A001").toInt());
    auto& subList = control<grid::Rowpad>("Rowpad1");
    auto& tabs = control<QTabBar>("Tab_Rowpad1");
    action("subset")->trigger();
    testing::picture(*window, "Staffbook");
    // Asks the database for the lower list's count, with unit and number together as the key of
    // the person. It is worked out anew at each call, so it follows both the person and the set of
    // the tab.
    const auto rowsOfCurrent = [&] {
        const common::PersonKey person = list().current();
        return session.StandardCn
            .value("select count(*) from " + subList.SetID + "A001 where B0110=? and A0100=?",
                   {person.unit, person.person})
            .toInt();
    };
    EXPECT_GT(subList.RecordCount(), 0);
    EXPECT_EQ(subList.RecordCount(), rowsOfCurrent());
    // Only the upper list is moved here; the lower one has to follow by itself.
    list().mainList().RestorePosition({5, 1, 1});
    EXPECT_EQ(subList.RecordCount(), rowsOfCurrent());
    tabs.setCurrentIndex(2);
    EXPECT_EQ(subList.SetID, tabs.tabData(2).toString());
    EXPECT_EQ(subList.RecordCount(), rowsOfCurrent());

    choose("010101");
    EXPECT_GT(list().mainList().RecordCount(), 0);
    EXPECT_LT(list().mainList().RecordCount(), everybody);
    // shown() is the statement behind the list, so running it must give as many rows as the list
    // has.
    EXPECT_EQ(session.StandardCn.Execute(list().shown()).RecordCount(), list().mainList().RecordCount());

    session.StandardCn.Execute("delete from A001A001 where E0122 like '010101%'");
    action("refresh")->trigger();
    EXPECT_EQ(list().mainList().RecordCount(), 0);
    EXPECT_EQ(subList.RecordCount(), 0);
    // With nobody above, a record below would belong to no one; editing is on, but the lower list
    // doesn't allow it.
    action("YnEdit")->trigger();
    EXPECT_FALSE(subList.AllowRecordEdit);
}

TEST_F(StaffWindow, WhoRetiresSoonIsToldInTheStatusBar) {
    open();
    auto& note = control<QToolButton>("retirement");
    // The note isn't expected at once after the start, so the test waits for it. The list of
    // persons stays closed until the note is clicked.
    EXPECT_TRUE(testing::waitFor([&] { return note.isVisible(); }));
    auto& persons = control<retirewatch::Retirewatch>("Retirewatch");
    EXPECT_FALSE(persons.isVisible());
    note.click();
    EXPECT_TRUE(persons.isVisible());
}

// The administrator changes them while the officer types.
TEST_F(StaffWindow, RightsThatWereTakenAreGoneAtOnce) {
    open("Staffbook", "LI");
    action("YnEdit")->trigger();
    grid::Rowpad& grid = list().mainList();
    // Types a name into the name cell of the current row and returns how many persons have it: 1
    // means it was stored, 0 that it was refused.
    const auto type = [&](const QString& name) {
        testing::activate(*window);
        grid.setFocus();
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Home);
        // The limit of 100 steps keeps the search from running forever if the column isn't there.
        for (int i = 0; i < 100 && grid.ColFieldName() != "A0101"; ++i)
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_Right);
        for (const QChar c : name) QTest::keyClick(QApplication::focusWidget(), c.toLatin1());
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
        QCoreApplication::processEvents();  // the list is read anew
        return session.StandardCn.value("select count(*) from A001A001 where A0101=?", {name}).toInt();
    };
    // Writes past the program's session, so that the window isn't told of the change.
    const auto grant = [&](const char* right, const QVariant& names) {
        installation.change(QString("update SM_User_Privileges set %1=? where UserName='LI'").arg(right),
                            {names});
    };
    EXPECT_EQ(type("aa"), 1);
    const QVariant functions =
        session.StandardCn.value("select OperPriv from SM_User_Privileges where UserName='LI'");
    // remove() works on the temporary string, so functions keeps the full rights for giving them
    // back later.
    grant("OperPriv", functions.toString().remove("FUNC_WORK_EDIT"));
    // The command can still be triggered, and the loss is noticed at that moment: a message comes,
    // and editing is switched off.
    action("mnuBathDelete")->trigger();
    EXPECT_EQ(messages.texts(), QStringList("您没有此功能的权限！"));
    EXPECT_FALSE(action("YnEdit")->isEnabled());
    EXPECT_FALSE(grid.AllowEdit);

    // No command takes his neighbour for whom he doesn't see any more.
    grant("OperPriv", functions);
    action("refresh")->trigger();
    messages.clear();
    grant("D_Priv", ",010102,");
    // The person in front is no longer within the rights. The view isn't opened for the next one
    // in the list; the list is filled anew and has no current person until one is chosen.
    action("menu_StView")->trigger();
    EXPECT_TRUE(messages.texts().value(0).endsWith("原来的人员不在这个列表中。请重新选择。"));
    EXPECT_FALSE(window->findChild<staff::frmViewWindow*>());
    EXPECT_GT(grid.RecordCount(), 0);
    EXPECT_TRUE(list().current().isEmpty());

    grant("D_Priv", "");
    action("refresh")->trigger();
    // Now the right goes while a name is being typed: bb is never stored, and the list is empty
    // afterwards.
    grant("D_Priv", ",0102,");
    EXPECT_EQ(type("bb"), 0);
    EXPECT_EQ(grid.RecordCount(), 0);

    grant("D_Priv", "");
    action("refresh")->trigger();
    EXPECT_GT(grid.RecordCount(), 0);
    // The category on show is A001, so with A002 as the one permitted category nothing is left to
    // list.
    grant("TYPE_PRIV", "A002");
    action("refresh")->trigger();
    EXPECT_EQ(grid.RecordCount(), 0);
}

// Another program changes the organisation while the list is open.
TEST_F(StaffWindow, TheListFollowsTheOrganisation) {
    open();
    action("YnEdit")->trigger();
    choose("010101");
    // Looks at the first row only, which is enough because the list is narrowed to one department.
    const auto shows = [&](const QString& text) {
        const QAbstractItemModel& cells = *list().mainList().findChild<QTableView*>()->model();
        for (int column = 0; column < cells.columnCount(); ++column)
            if (cells.index(0, column).data().toString() == text) return true;
        return false;
    };
    session.StandardCn.Execute("update sr_department set description='综合处' where code='010101'");
    EXPECT_FALSE(shows("综合处"));
    action("refresh")->trigger();
    EXPECT_TRUE(shows("综合处"));

    const auto persons = [&] { return session.StandardCn.value("select count(*) from A001A001").toInt(); };
    const int before = persons();
    session.StandardCn.Execute("delete from sr_department where code='010101'");
    // The department is gone from the table but still selected in the tree. Adding is refused with
    // a message, and no person is written under the dead code.
    action("mnuAddRec")->trigger();
    EXPECT_TRUE(messages.texts().last().startsWith("部门“010101”已被其他用户撤消"))
        << messages.texts().last().toStdString();
    EXPECT_EQ(persons(), before);
    auto* tree = list().findChild<tree::VQXAddTree*>();
    // The tree leaves the vanished node some time after the message, hence the wait.
    EXPECT_TRUE(testing::waitFor([&] { return tree->SelectedCode() != "010101"; }));
}

// Lists ask by codes, persons keep their own.
TEST_F(StaffWindow, WhoIsInFrontStaysWhenHisUnitGetsAnotherCode) {
    open();
    testing::activate(*window);
    choose("0101");
    action("YnEdit")->trigger();
    grid::Rowpad& persons = list().mainList();
    const int count = persons.RecordCount();
    persons.RestorePosition({4, 1, 3});
    persons.setFocus();
    ASSERT_EQ(persons.ColFieldName(), "A0101");
    // Keeps the number without the unit, since the unit's code is what changes below.
    const QString who = list().current().person;
    // Sends the keys to the focused cell and returns the person's stored unit and name as one
    // string.
    const auto typed = [&](const char* text) {
        for (const char* key = text; *key; ++key) QTest::keyClick(QApplication::focusWidget(), *key);
        return session.StandardCn.value("select B0110+A0101 from A001A001 where A0100=?", {who}).toString();
    };
    const auto isBack = [&](const QString& code) {
        return testing::waitFor([&] { return list().current() == common::PersonKey{code, who}; });
    };
    // The code changes between two letters of one entry. The rest of the name must still reach the
    // same person, so 0190Li is expected: the new code and both letters.
    typed("L");
    giveCode("0101", "0190");
    EXPECT_EQ(typed("i\r"), "0190Li");
    EXPECT_TRUE(isBack("0190"));
    EXPECT_EQ(list().node(), "0190");
    EXPECT_EQ(persons.RecordCount(), count);

    action("subset")->trigger();
    giveCode("0190", "0191");
    // Here the change is met by switching a tab of the lower list; the person must come back under
    // 0191.
    control<QTabBar>("Tab_Rowpad1").setCurrentIndex(1);
    EXPECT_TRUE(isBack("0191"));
    giveCode("0191", "0192");
    // Clicks the old code, which the tree still shows; the selection has to end on 0192.
    choose("0191");
    EXPECT_TRUE(testing::waitFor([&] { return list().node() == "0192"; }));
    EXPECT_EQ(persons.RecordCount(), count);
    EXPECT_EQ(messages.texts(), QStringList());
}

TEST_F(StaffWindow, EverybodyHasACurrentRecordAfterTheStart) {
    {
        ado::Connection cn;
        installation.open(cn);
        cn.Execute("update A058A001 set Status='0000000000'");  // as a crash may leave it
    }
    open();
    // Compares the number of current records with the number of persons. Ten persons with three
    // records each must have ten current ones.
    EXPECT_EQ(session.StandardCn.value("select count(*) from A058A001 where Status='1000000000'"),
              session.StandardCn.value("select count(distinct B0110+A0100) from A058A001"));
}

TEST_F(StaffWindow, RightsOpenCommandsAndSets) {
    open("Staffbook", "WANG");
    EXPECT_TRUE(action("mnuAddRec")->isVisible());
    EXPECT_FALSE(action("mnuAddRec")->isEnabled());
    action("YnEdit")->trigger();
    // Editing brings the command for adding to life, but inserting and deleting stay off for this
    // user.
    EXPECT_TRUE(action("mnuAddRec")->isEnabled());
    EXPECT_FALSE(action("mnuInsertRec")->isEnabled());
    EXPECT_FALSE(action("mnuDeleteRec")->isEnabled());
    for (const common::NamedSet& set : list().sets()) EXPECT_TRUE(session.rights().T_Priv.has(set.id));
    EXPECT_EQ(control<QComboBox>("cmb_zj").count(), int(list().sets().size()));
}

TEST_F(StaffWindow, WhatWasShownBeforeEditingCanBeDeleted) {
    open();
    choose("010102");
    EXPECT_FALSE(action("mnuDeleteRec")->isEnabled());
    action("YnEdit")->trigger();
    // The department was chosen before editing began; its list needn't be chosen again for the
    // command to be on.
    EXPECT_TRUE(action("mnuDeleteRec")->isEnabled());
}

TEST_F(StaffWindow, WhoSeesNoUnitsIsTold) {
    installation.change("update SM_User_Privileges set T_Priv='A001,A004' where UserName='LI'");
    open("Staffbook 0", "LI");
    EXPECT_EQ(messages.texts(), QStringList("没有模块适合看到的指标集"));
    action("refresh")->trigger();
    // Still one message: the refresh doesn't repeat what was said at the start.
    EXPECT_EQ(messages.texts(), QStringList("没有模块适合看到的指标集"));
}

// Rights may come and go while the officer works.
TEST_F(StaffWindow, ACategoryThatWasGrantedSinceCanBeChosen) {
    // Changes the granted categories and refreshes, then lets pending events run before the caller
    // looks at the commands.
    const auto grant = [this](const char* categories) {
        installation.change(
            QString("update SM_User_Privileges set TYPE_PRIV='%1' where UserName='WANG'").arg(categories));
        action("refresh")->trigger();
        QApplication::processEvents();
    };
    installation.change("update SM_User_Privileges set TYPE_PRIV='(''A001'')' where UserName='WANG'");
    open("Staffbook", "WANG");
    // No such command exists yet. It is looked up by name again after the grant, when it does.
    ASSERT_FALSE(action("A002"));
    grant("(''A001'',''A002'')");
    action("A002")->trigger();
    EXPECT_EQ(action("classtype")->text(), session.category().name);
    EXPECT_EQ(session.CurrentTypeId, "A002");
    grant("(''A001'')");
    // Taking the right away doesn't move him out of the category he is in; he leaves it by
    // choosing another.
    EXPECT_EQ(session.category().id, "A002");
    action("A001")->trigger();
    EXPECT_EQ(session.CurrentTypeId, "A001");
    EXPECT_EQ(messages.texts(), QStringList());
}

TEST_F(StaffWindow, TypingGoesOnInTheListAfterACommand) {
    open();
    action("YnEdit")->trigger();
    choose("010102");
    testing::activate(*window);
    // Puts the focus elsewhere on purpose. After adding, the letters must land in the new person's
    // name, and he must belong to the chosen department.
    control<tree::VQXAddTree>("AddTree1").setFocus();
    action("mnuAddRec")->trigger();
    for (const char key : {'L', 'i', '\r'}) QTest::keyClick(QApplication::focusWidget(), key);
    EXPECT_EQ(session.StandardCn.value("select E0122 from A001A001 where A0101='Li'"), "010102");
}

TEST_F(StaffWindow, CommandsWorkWithWhatWasJustTyped) {
    open();
    action("YnEdit")->trigger();
    testing::activate(*window);
    grid::Rowpad& persons = list().mainList();
    const QString person = list().current().person, name = "select A0101 from A001A001 where A0100=?";
    // Leaves out the Return key, so the entry is still open when the next command comes.
    const auto typeName = [&](const char* text) {
        persons.RestorePosition({1, 1, 3});
        persons.setFocus();
        for (const char* key = text; *key; ++key) QTest::keyClick(QApplication::focusWidget(), *key);
    };
    typeName("Li");
    // Opening the lower list has to store the open entry first; the name is in the database and
    // can be undone.
    action("subset")->trigger();
    EXPECT_EQ(session.StandardCn.value(name, {person}), "Li");
    EXPECT_TRUE(action("undo")->isEnabled());
    choose("010102");  // where he isn't
    EXPECT_FALSE(action("undo")->isEnabled());

    // A name that can't be stays in its cell, and the command waits.
    choose("010101");
    typeName(" ");
    // Would switch editing off, but the blank name can't be stored, so editing stays on and the
    // old name is kept.
    action("YnEdit")->trigger();
    EXPECT_TRUE(window->isEditing());
    EXPECT_EQ(session.StandardCn.value(name, {person}), "Li");
}

TEST_F(StaffWindow, ARefreshShowsWhatOthersDidInTheOrganisation) {
    open();
    choose("010102");
    const int persons = list().shownCount();
    // Copies the row of 010102 under a new code, so the new department has the same parent and
    // hangs beside it in the tree.
    session.StandardCn.Execute(
        "insert into sr_department(codeid,code,description,pptr,cptr,unitflag) select codeid,'010199','新科室',"
        "pptr,'0',unitflag from sr_department where code='010102'");
    action("refresh")->trigger();
    EXPECT_EQ(list().node(), "010102");
    EXPECT_EQ(list().shownCount(), persons);
    EXPECT_TRUE(control<tree::VQXAddTree>("AddTree1").Locate("010199"));
}

TEST_F(StaffWindow, KeysLeadToEachPart) {
    open();
    testing::activate(*window);
    // Returns the widget that has the focus after the key, which is how each step below sees where
    // the key led. Ctrl is held unless something else is passed.
    const auto press = [](Qt::Key key, Qt::KeyboardModifiers modifiers = Qt::ControlModifier) {
        QTest::keyClick(QApplication::focusWidget(), key, modifiers);
        return QApplication::focusWidget();
    };
    EXPECT_EQ(press(Qt::Key_1), &control<tree::VQXAddTree>("AddTree1"));
    EXPECT_TRUE(list().mainList().isAncestorOf(press(Qt::Key_2)));
    EXPECT_TRUE(control<grid::Rowpad>("Rowpad1").isAncestorOf(press(Qt::Key_3)));
    EXPECT_TRUE(action("subset")->isChecked());
    const auto& tabs = control<QTabBar>("Tab_Rowpad1");
    press(Qt::Key_2);
    EXPECT_TRUE(control<grid::Rowpad>("Rowpad1").isAncestorOf(press(Qt::Key_PageDown)));
    EXPECT_EQ(tabs.currentIndex(), 1);
    // From tab 1 the first key leads to tab 0, and the second goes round to the last one.
    press(Qt::Key_PageUp), press(Qt::Key_PageUp);
    EXPECT_EQ(tabs.currentIndex(), tabs.count() - 1);
    press(Qt::Key_F4, {});
    EXPECT_TRUE(window->isEditing());
    action("menu_StView")->trigger();
    // In the view window the same key works on that window's own edit command; the editing of the
    // main window stays on.
    press(Qt::Key_F4, {});
    EXPECT_TRUE(window->active()->findChild<QAction*>("edit")->isChecked());
    EXPECT_TRUE(window->isEditing());
    // With Ctrl the key closes the view, and the list is in front again.
    press(Qt::Key_F4);
    EXPECT_EQ(window->active(), &list());
    press(Qt::Key_W);
    EXPECT_FALSE(list().isVisible());
    EXPECT_FALSE(action("mnuWindowClose")->isEnabled());
    // The list can be closed like other windows, and this command brings it back.
    action("mnuListInput")->trigger();
    EXPECT_EQ(window->active(), &list());
}

TEST_F(StaffWindow, NobodyStaysWithoutAName) {
    open();
    testing::activate(*window);
    choose("010102");
    grid::Rowpad& persons = list().mainList();
    const int before = persons.RecordCount();
    ASSERT_GT(before, 1);
    // Goes to the first row and lets pending events run, then tells who is in front. This is the
    // moment at which a person without a name is dropped.
    const auto leave = [&] {
        persons.RestorePosition({1, 1, 1});
        QCoreApplication::processEvents();
        return list().current().person;
    };
    const auto type = [](const char* text) {
        for (; *text; ++text) QTest::keyClick(QApplication::focusWidget(), *text);
    };
    action("YnEdit")->trigger();
    action("mnuAddRec")->trigger();
    action("subset")->trigger();  // he may get his first entry there
    EXPECT_EQ(persons.RecordCount(), before + 1);
    leave();
    EXPECT_EQ(persons.RecordCount(), before);

    // After a command keys mean nobody who stands in his place.
    action("mnuAddRec")->trigger();
    // A refresh drops the nameless person as well, and nobody takes his place as the current one.
    action("refresh")->trigger();
    EXPECT_EQ(persons.RecordCount(), before);
    EXPECT_EQ(list().current().person, "");
    leave();

    action("mnuAddRec")->trigger();
    const QString added = list().current().person;
    type("Li\r");
    leave();
    EXPECT_EQ(persons.RecordCount(), before + 1);
    // Undo returns to the added person and takes his name away again, so leaving him now removes
    // him as if he had never had one.
    action("undo")->trigger();
    EXPECT_EQ(list().current().person, added);
    leave();
    EXPECT_EQ(persons.RecordCount(), before);
    EXPECT_EQ(messages.texts(), QStringList());

    action("mnuAddRec")->trigger();
    while (persons.ColFieldName() != "A0107") QTest::keyClick(QApplication::focusWidget(), Qt::Key_Right);
    type("2\r");
    // He has no name but a sex, so something would be lost and the program asks. No keeps him and
    // puts the cursor on the name; Yes lets him go.
    messages.answer({desktop::Answer::No, desktop::Answer::Yes});
    EXPECT_NE(leave(), "");
    EXPECT_EQ(persons.ColFieldName(), "A0101");
    leave();
    EXPECT_EQ(persons.RecordCount(), before);
    ASSERT_EQ(messages.shown().size(), 2u);
    // The question lists what had been entered, with the typed 2 shown as its meaning.
    EXPECT_EQ(messages.shown()[0].names, QStringList("性别：女"));
}

TEST_F(StaffWindow, NobodyKeepsAnEmptyRecordThatWasOnlyAdded) {
    open();
    action("YnEdit")->trigger();
    const auto records = [&] { return session.StandardCn.value("select count(*) from A004A001").toInt(); };
    const int before = records();
    // The empty record has to disappear both when another person is chosen and when another window
    // comes to the front.
    for (const bool isOtherWindow : {false, true}) {
        action("mnuToSubList")->trigger();
        auto& tabs = control<QTabBar>("Tab_Rowpad1");
        for (int tab = 0; tab < tabs.count(); ++tab)
            if (tabs.tabData(tab) == "A004") tabs.setCurrentIndex(tab);
        // Stands for the user's click into the lower list, so that adding applies to it and not to
        // the list of persons.
        emit control<grid::Rowpad>("Rowpad1").GotFocus();
        action("mnuAddRec")->trigger();
        EXPECT_EQ(records(), before + 1);
        if (isOtherWindow)
            action("menu_StView")->trigger();
        else
            list().mainList().RestorePosition({3, 1, 1});
        EXPECT_EQ(records(), before);
    }
    window->showChild(list());
    // Commands are for the list that the user chose something for.
    for (const char* set : {"A025", "A001"}) {
        // The lower list is made the active one each time, so that the change back is the work of
        // setMainSet.
        emit control<grid::Rowpad>("Rowpad1").GotFocus();
        list().setMainSet(set);
        EXPECT_EQ(&list().ActiveRowpad(), &list().mainList());
    }
    emit control<grid::Rowpad>("Rowpad1").GotFocus();
    choose("0101");
    EXPECT_EQ(&list().ActiveRowpad(), &list().mainList());
    emit control<grid::Rowpad>("Rowpad1").GotFocus();
    action("mnuAddRec")->trigger();
    EXPECT_EQ(records(), before + 1);
    // Closing must remove the empty record too. The count can still be taken afterwards, because
    // the session outlives the window.
    window->close();
    window.reset();
    EXPECT_EQ(records(), before);
}

TEST_F(StaffWindow, AnotherCategoryBringsItsPersons) {
    open();
    action("A002")->trigger();
    EXPECT_EQ(session.CurrentTypeId, "A002");
    EXPECT_EQ(list().mainList().RecordCount(),
              session.StandardCn.value("select count(*) from A001A002").toInt());
    EXPECT_TRUE(action("A002")->isChecked());
    // The choice is also stored for the user: category and name are joined here into one string.
    EXPECT_EQ(session.StandardCn.value("select PersonType+PT_Dec from GZ_InitPD where Users='SA'"),
              "A002事业单位工作人员");
}

TEST_F(StaffWindow, ACategoryThatCantBeKeptIsntChosen) {
    open();
    const int persons = list().mainList().RecordCount();
    // Forbids writing to the one table that keeps the category. compare() gives 0 for equal names,
    // so the guard answers false for GZ_InitPD in upper or lower case and true for other tables.
    session.StandardCn.setWriteGuard([](const QString& table, ado::Connection::Write) {
        return table.compare("GZ_InitPD", Qt::CaseInsensitive) != 0;
    });
    action("A002")->trigger();
    EXPECT_EQ(messages.texts().size(), 1);
    // As the choice can't be stored, it mustn't take effect halfway: category, checked command,
    // table and list stay as they were.
    EXPECT_EQ(session.CurrentTypeId, "A001");
    EXPECT_TRUE(action("A001")->isChecked());
    EXPECT_EQ(list().mainList().ShownTable().name(), "A001A001");
    EXPECT_EQ(list().mainList().RecordCount(), persons);
}

TEST_F(StaffWindow, UnitsHaveAModeOfTheirOwn) {
    open("Staffbook 0");
    testing::picture(*window, "Units");
    EXPECT_EQ(session.CurrentTypeId, "C001");
    EXPECT_EQ(list().mainSet(), "B001");
    EXPECT_GT(list().mainList().RecordCount(), 0);
    action("YnEdit")->trigger();
    EXPECT_FALSE(action("mnuAddRec")->isEnabled());  // units are made in the organisation program
    testing::onDialog("", [](QWidget& dialog) {
        EXPECT_TRUE(dialog.findChild<QWidget*>("dephavechild")->isHidden());
        dialog.close();
    });
    action("mnuOption")->trigger();
    const auto& below = control<QWidget>("Picture2");
    // Triggering toggles the command, so it is done only when the lower list isn't open yet.
    if (!action("subset")->isChecked()) action("subset")->trigger();
    EXPECT_TRUE(below.isVisible());
    // Goes to the posts first and then back to the units, so that the lower part is seen both to
    // vanish and to return.
    for (const char* category : {"C902", "C001"}) {
        action(category)->trigger();
        EXPECT_EQ(session.CurrentTypeId, category);
        EXPECT_EQ(below.isVisible(), session.CurrentTypeId == "C001");  // posts have no sub-sets
    }
}

TEST_F(StaffWindow, EachUserFindsTheListAsHeLeftIt) {
    ado::Connection cn;
    installation.open(cn);
    // save() returns the number of the new scheme, which the settings below refer to.
    const int sorting = lists::Schemes(cn, lists::Schemes::Sorting, "A001")
                            .save({0, "出生", {{"A001", "A0111", "出生日期", ""}}});
    const start::SuiteConfig config;
    config.WriteIni("Staffbook LI", "Sort A001", QString::number(sorting));
    config.WriteIni("Staffbook LI", "EditType", "Edit");
    config.setCurrentUnitCode("LI", "0102");
    // Opens the program for SA and then for LI on the same settings. For SA nothing of them may
    // show: no editing, no sorting field, no unit.
    for (const bool isHis : {false, true}) {
        Session own(Edition::staffbook());
        start::Work work;
        work.login = {installation.server(), "Wage", isHis ? "LI" : "SA", installation.password()};
        ASSERT_EQ(own.open(start::suiteProgram("Staffbook"), work), 0);
        // Declared after the session it is built on, so it is destroyed before it at the end of
        // each turn.
        MainForm form(own);
        form.load();
        EXPECT_EQ(form.isEditing(), isHis);
        EXPECT_EQ(form.list().mainList().PersonSortKeys[0].field, isHis ? "A0111" : "");
        EXPECT_EQ(form.list().findChild<tree::VQXAddTree*>()->CurrentUnit, isHis ? "0102" : "");
    }
}

TEST_F(StaffWindow, AllToolBarsHaveRoomOnASmallScreen) {
    open();
    // Adds up the widths the bars ask for, as they would stand side by side in one row.
    int width = 0;
    for (const char* bar : {"Toolbar2", "Toolbar1", "tbToolbar"})
        width += control<QToolBar>(bar).sizeHint().width();
    EXPECT_LE(width, 1280);
}
