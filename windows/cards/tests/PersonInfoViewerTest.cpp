/*
 * Opens the read-only details window for a person as two users with different rights, and once for
 * a unit without a person. Each ShowDetails call is preceded by a handler for its dialog, which
 * looks at the lists and the photo and then closes it so that the call can return.
 */
#include "cards/PersonInfoViewer.h"

#include <gtest/gtest.h>

#include <QLabel>
#include <QListWidget>
#include <QListWidgetItem>
#include <QPixmap>
#include <QTableWidget>

#include "common/MediaStore.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"

using cards::PersonInfoViewer;

TEST(PersonInfoViewer, ShowsThePermittedSetsAndThePhoto) {
    const testing::Installation installation;
    ado::Connection cn;
    installation.open(cn);
    const ado::Recordset person = cn.Execute("select B0110,A0100 from A001A002 where A0101='夏雨'");
    QPixmap photo(60, 80);
    photo.fill(Qt::darkCyan);
    const QString file = installation.folder() + "/photo.png";
    ASSERT_TRUE(photo.save(file));
    // The photo has to be stored under the key and set that ShowDetails is called with below, or
    // the label would stay hidden.
    common::MediaStore(cn, "A002", {person.text("B0110"), person.text("A0100")}).write(1, file, "照片");

    const auto show = [&](const char* user, std::function<void(QListWidget&, QTableWidget&, QLabel&)> look) {
        testing::onDialog("PersonInfoViewer", [&](QWidget& dialog) {
            look(*dialog.findChild<QListWidget*>("sets"), *dialog.findChild<QTableWidget*>("rows"),
                 *dialog.findChild<QLabel*>("photo"));
            testing::picture(dialog, QString("PersonInfoViewer") + user);
            dialog.close();
        });
        PersonInfoViewer().ShowDetails({&cn, user, common::Rights::read(cn, user), "A002"},
                                       {person.text("B0110"), person.text("A0100")});
    };
    // Filled by the first call of show and compared in the second, so the user with all sets must
    // come first.
    int all = 0;
    show("SA", [&](QListWidget& sets, QTableWidget& rows, QLabel& shown) {
        all = sets.count();
        EXPECT_EQ(rows.verticalHeaderItem(0)->text(), "姓名");
        EXPECT_EQ(rows.item(0, 0)->text(), "夏雨");
        EXPECT_TRUE(shown.isVisible());
    });
    show("WANG", [&](QListWidget& sets, QTableWidget& rows, QLabel&) {
        EXPECT_LT(sets.count(), all);
        const QList<QListWidgetItem*> wages = sets.findItems("工资", Qt::MatchContains);
        ASSERT_FALSE(wages.isEmpty());
        // Choosing another set reloads the table; the wages have more than one row.
        sets.setCurrentItem(wages.last());
        EXPECT_GT(rows.rowCount(), 1);
    });
    testing::onDialog("PersonInfoViewer", [](QWidget& dialog) {
        EXPECT_EQ(dialog.windowTitle(), "机构信息");
        dialog.close();
    });
    // An empty person number asks for the unit itself, which the window title tells.
    PersonInfoViewer().ShowDetails({&cn, "SA", common::Rights::everything(), "C001"},
                                   {person.text("B0110"), ""});
}
