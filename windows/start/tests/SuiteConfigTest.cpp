/*
 * Checks how settings are written, read back and edited in dialogs. Nearly every check reads
 * through a new SuiteConfig, so it proves that a value was stored and not just kept in the object.
 * Dialog handlers are arranged before the call that shows the dialog, because that call returns
 * only after the dialog is closed.
 */
#include "start/SuiteConfig.h"

#include <gtest/gtest.h>

#include <QDialog>
#include <QLineEdit>
#include <QPushButton>
#include <QTemporaryDir>

#include "desktop/Messages.h"
#include "files/Profile.h"
#include "start/RemoteTransfer.h"
#include "testing/Dialogs.h"
#include "testing/UserFolder.h"

using start::SuiteConfig;

namespace {

// The user folder is made anew for each test, so settings stored by one don't reach the next.
class SuiteConfigTest : public testing::Test {
  protected:
    testing::UserFolder home;
};

// Else the dialog offers the name of the missing folder as a file.
TEST_F(SuiteConfigTest, ReceivedFilesAreSoughtInAFolderThatExists) {
    const QByteArray before = qgetenv("HOME");
    // HOME leads to the fresh folder too, so that no files of the real user can be offered; the
    // old value is put back at the end.
    qputenv("HOME", home.path().toUtf8());
    SuiteConfig().WriteIni("Transfer", "Folder", home.path() + "/gone");
    testing::onDialog("RemoteTransfer", [](QWidget& dialog) {
        EXPECT_EQ(dialog.findChild<QLineEdit*>("fileNameEdit")->text(), "");
        dynamic_cast<QDialog&>(dialog).reject();
    });
    EXPECT_EQ(start::RemoteTransfer().ShowReceive(nullptr), "");
    qputenv("HOME", before);
}

TEST_F(SuiteConfigTest, DatabaseSettingsAreCheckedAndKept) {
    desktop::Messages messages;
    testing::onDialog("dlgDatabaseSettings", [](QWidget& dialog) {
        testing::picture(dialog, "dlgDatabaseSettings");
        dialog.findChild<QLineEdit*>("txtServer")->setText("/srv/wage");
        auto* calculation = dialog.findChild<QLineEdit*>("txtCALDatabase");
        EXPECT_EQ(calculation->text(), "WageCalc");  // as a new installation has it
        calculation->clear();
        // The empty second database is refused with a message and the dialog stays open. Only
        // because of that can the field be filled again and the button be clicked a second time.
        dialog.findChild<QPushButton*>("cmdOK")->click();
        calculation->setText("WageCalc");
        dialog.findChild<QPushButton*>("cmdOK")->click();
    });
    EXPECT_TRUE(SuiteConfig().ShowDatabaseSettings());
    // Exactly one message: the second click passed without complaint.
    EXPECT_EQ(messages.texts(), QStringList("服务器和两个数据库都要填写。"));
    EXPECT_EQ(SuiteConfig().Server(), "/srv/wage");
    EXPECT_EQ(SuiteConfig().CALDatabase(), "WageCalc");

    testing::onDialog("dlgDatabaseSettings", [](QWidget& dialog) {
        dialog.findChild<QLineEdit*>("txtServer")->setText("/elsewhere");
        dialog.findChild<QPushButton*>("cmdCancel")->click();
    });
    EXPECT_FALSE(SuiteConfig().ShowDatabaseSettings());
    // What was typed before the cancel must not have been stored.
    EXPECT_EQ(SuiteConfig().Server(), "/srv/wage");
}

TEST_F(SuiteConfigTest, RememberedValuesHaveDefaults) {
    const SuiteConfig config;
    EXPECT_EQ(config.PersonCategory(), "A001");
    // The default is given by the caller and holds as long as nothing is stored; afterwards 4500
    // comes before the same default.
    EXPECT_EQ(config.number("PersonTreeWidth", 3000), 3000);
    config.setNumber("PersonTreeWidth", 4500);
    EXPECT_EQ(SuiteConfig().number("PersonTreeWidth", 3000), 4500);
}

// Beside the programs stands what holds for everybody; a user's own settings come first, one by one.
TEST_F(SuiteConfigTest, SettingsOfAllUsersHoldAfterTheFirstOfOnesOwn) {
    const QTemporaryDir programs;
    files::Profile common(programs.filePath("SUITE.INI"));
    common.setValue("InputData", "DefaultAlign", "right");
    common.setValue("InputData", "View", "standard");
    SuiteConfig::setAppPath(programs.path());
    const SuiteConfig config;
    // An empty value of one's own is still a value: View gives "" and not "standard". DefaultAlign
    // was never set by the user, so "right" comes from the common file.
    config.WriteIni("InputData", "View", "");
    EXPECT_EQ(config.ReadIni("InputData", "DefaultAlign"), "right");
    EXPECT_EQ(config.ReadIni("InputData", "View"), "");
}

}  // namespace
