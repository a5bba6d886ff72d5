// Through the real windows, as an officer goes: keyboard in the card, buttons between the pages.
#include "intake/Wizard.h"

#include <gtest/gtest.h>

#include <QComboBox>
#include <QLineEdit>
#include <QRadioButton>
#include <QTableWidget>
#include <QTest>

#include "cards/Keyform.h"
#include "common/Procedures.h"
#include "common/Tables.h"
#include "desktop/Messages.h"
#include "grid/Rowpad.h"
#include "intake/frmPickstaff.h"
#include "start/SuiteConfig.h"
#include "testing/Dialogs.h"
#include "testing/Installation.h"
#include "testing/UserFolder.h"

using desktop::Answer;
using intake::Session;

namespace {

struct WizardTest : testing::Test {
    WizardTest() {
        common::registerProcedures();
        ado::setServerTime(QDateTime(QDate(2010, 3, 9), QTime(8, 0)));
        start::SuiteConfig::setAppPath(TEST_FOLDER "/../../payreform/beside");
        installation.open(cn);
    }
    ~WizardTest() override {
        wizard.reset();
        ado::setServerTime({});
    }
    void open(const QString& category, const QStringList& more = {}, const char* user = "LI") {
        wizard.reset();
        session = std::make_unique<Session>();
        start::Work work{
            {installation.folder(), "Wage", user, installation.password()}, category, {}, {}, more};
        ASSERT_EQ(session->open(start::suiteProgram("Intake"), work), 0);
        wizard = std::make_unique<intake::Wizard>(*session);
        wizard->load();
        wizard->show();
        QApplication::processEvents();
    }
    template <class Widget = QWidget>
    Widget* find(const QString& name) {
        for (auto* found : wizard->findChildren<Widget*>(name))
            if (found->isVisible()) return found;
        throw std::runtime_error("not on the screen: " + name.toStdString());
    }
    std::string page() { return wizard->windowTitle().toStdString(); }
    void press(const char* button) { QTest::mouseClick(find(button), Qt::LeftButton); }
    void next(int times = 1) {
        while (times-- > 0) press("cmdNext");
    }
    void fill(const QList<std::pair<QString, QString>>& fields) {
        auto* card = find<cards::Keyform>("HandInputData1");
        for (const auto& [field, text] : fields) {
            auto* box = card->findChild<QLineEdit*>(field);
            ASSERT_TRUE(box) << field.toStdString();
            box->setFocus(Qt::TabFocusReason);
            testing::type(text);
        }
    }
    void look(const char* name) { testing::picture(*wizard, QString("Intake-") + name); }
    int count(const QString& from) { return cn.value("select count(*) from " + from).toInt(); }

    testing::UserFolder home;
    testing::Installation installation;
    ado::Connection cn;
    std::unique_ptr<Session> session;
    std::unique_ptr<intake::Wizard> wizard;
    desktop::Messages messages;
};

TEST_F(WizardTest, ANewCivilServantFromCardToFiledWage) {
    open("A001");
    look("1-kind");
    EXPECT_EQ(page(), "调动（转岗）工资管理");
    next();
    look("2-empty");
    fill({{"B0110", "0101"},
          {"A0101", "新同志"},
          {"A0141", "1990-08-01"},
          {"G0144", "04"},
          {"C0125", "11"},
          {"C0117", "210"},
          {"G0132", "2000-05-01"},
          {"G0107", "10"},
          {"G0142", "4"}});
    look("2-record");
    next();
    EXPECT_EQ(messages.texts(), QStringList());
    EXPECT_EQ(page(), "工作简历信息");
    look("3-resume");
    next();
    look("4-years");
    next();
    look("5-education");
    next();
    look("6-placements");
    next();
    look("7-posts");
    next();
    look("8-result");
    EXPECT_EQ(page(), "调入结果");
    EXPECT_EQ(messages.texts(), QStringList());
    EXPECT_EQ(count("A001A001 where A0101='新同志'"), 0);
    QTest::keyClick(wizard.get(), Qt::Key_S, Qt::ControlModifier);
    EXPECT_EQ(messages.texts(), QStringList("保存成功!"));
    EXPECT_EQ(count("A001A001 where A0101='新同志'"), 1);
}

}  // namespace
