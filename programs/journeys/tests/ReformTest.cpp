// An officer reforms the wages of everybody who still waits, from Paydesk's entry to the next ordinary rise.
#include <QAbstractItemModel>
#include <QTableView>
#include <QTreeWidget>

#include "paydesk/frmmain.h"
#include "payreform/Edition.h"
#include "reform/tests/Office.h"
#include "staff/tests/StaffWindow.h"
#include "start/SuiteConfig.h"
#include "testing/Print.h"

namespace {

// One row of the parameter table. persons is the number that both reform messages must name, rise
// to risen feed the check of the next ordinary rise, and category doubles as the suffix of the
// table names and as the name of the test.
struct Expected {
    const char *category, *name;
    int persons;
    const char* total;  // in the wage records, on the form and the roster
    const char *rise, *wages, *risen;
};
// GoogleTest finds this by argument-dependent lookup. Without it a failing case would print the
// raw bytes of the struct, which are mostly pointers.
void PrintTo(const Expected& expected, std::ostream* out) {
    *out << expected.category;
}

class ReformJourney : public staff::StaffWindow, public testing::WithParamInterface<Expected> {
  protected:
    ReformJourney() : StaffWindow(payreform::edition()) {
        common::registerProcedures();
        ado::setServerTime(QDateTime(QDate(2026, 3, 9), QTime(8, 0)));
        // The path is set through a static call and outlives the fixture, so the destructor
        // empties it again for whatever runs next in the process.
        start::SuiteConfig::setAppPath(TEST_FOLDER "/../../payreform/beside");
    }
    ~ReformJourney() override { start::SuiteConfig::setAppPath({}); }

    // What the officer sees of the current wages in Paydesk.
    QStringList wageRecords(const QString& name) {
        // Paydesk gets a session of its own on the same installation, so it can only show what the
        // reform has really written to the database.
        paydesk::Session desk;
        EXPECT_EQ(desk.open({installation.server(), "Wage", "SA", installation.password()}, "WageCalc"), 0);
        desk.PersonType = GetParam().category;
        paydesk::frmmain window(desk);
        window.load();
        EXPECT_TRUE(start::suiteProgram("Payreform").isAllowed(desk.rights()));
        window.findChild<QAction*>("mnuXcxx")->trigger();
        auto& sets = *window.findChild<QComboBox*>("cmb_zj");
        sets.setCurrentIndex(sets.findData("A058"));
        // Changing the index in code doesn't emit activated, which Qt keeps for a choice by the
        // user, so the signal is sent by hand.
        emit sets.activated(sets.currentIndex());
        const QAbstractItemModel& rows =
            *window.findChild<grid::Rowpad*>("Rowpad2")->findChild<QTableView*>()->model();
        // While there are no rows the index is invalid and its text empty, so the wait goes on
        // until the last row is there and filled.
        testing::waitFor([&] { return !rows.index(rows.rowCount() - 1, 0).data().toString().isEmpty(); });
        // Searched from the bottom: if a name occurs more than once, the lowest row is returned.
        // Nobody found gives an empty list.
        for (int row = rows.rowCount() - 1; row >= 0; --row) {
            QStringList out;
            for (int column = 0; column < rows.columnCount(); ++column)
                out << rows.index(row, column).data().toString();
            if (out.contains(name)) return out;
        }
        return {};
    }
};

TEST_P(ReformJourney, LeadsToTheNextRise) {
    const Expected& expected = GetParam();
    open("Payreform");
    action(expected.category)->trigger();
    action("payreform")->trigger();
    // An assertion that stops the test, because the lines below index both messages.
    ASSERT_EQ(messages.shown().size(), 2) << messages.texts().join('\n').toStdString();
    EXPECT_TRUE(messages.texts()[0].contains(QString(" %1 人").arg(expected.persons)));
    EXPECT_TRUE(messages.shown()[0].loses);
    EXPECT_TRUE(messages.texts()[1].startsWith(
        QString("工资套改完成！共套改 %1 人。\n这是2006年7月的工资。").arg(expected.persons)));
    // Emptied so that the second run is counted alone. By then nobody is waiting, and one message
    // must say so.
    messages.clear();
    action("payreform")->trigger();
    ASSERT_EQ(messages.shown().size(), 1);
    EXPECT_TRUE(messages.texts()[0].startsWith("没有参加套改的人员！"));

    // The tree needs the unit and person code, not the name. For category A001 the table is
    // A001A001.
    const ado::Recordset found = session.StandardCn.Execute(
        QString("select B0110,A0100 from A001") + expected.category + " where A0101=?", {expected.name});
    action("mnuRegister")->trigger();
    chooseForm(1);
    auto* tree = window->active()->findChild<tree::VQXAddTree*>();
    ASSERT_TRUE(tree->Locate(common::PersonKey{found.text("B0110"), found.text("A0100")}));
    emit tree->NodeSelected();
    testing::picture(*window, QString("Reformed-form-") + expected.category);
    EXPECT_TRUE(shows(expected.total));
    action("mnuInformationList")->trigger();
    chooseForm(1);
    testing::picture(*window, QString("Reformed-roster-") + expected.category);
    EXPECT_TRUE(shows(expected.total));

    // The list is compared cell by cell, so "1178" has to stand there as exactly "1178.00". Only a
    // failure calls wageRecords again, to print the row.
    EXPECT_TRUE(wageRecords(expected.name).contains(QString(expected.total) + ".00"))
        << wageRecords(expected.name).join('|').toStdString();
    EXPECT_EQ(testing::nextRise(installation, session.StandardCn, expected.category, expected.rise,
                                expected.name, expected.wages),
              expected.risen);
}

INSTANTIATE_TEST_SUITE_P(Categories, ReformJourney,
                         testing::Values(Expected{"A001", "程国栋", 2, "1178", "1、正常晋升工资",
                                                  "E5806,E5804,C5804", "21 06 1219"},
                                         Expected{"A002", "余慧", 5, "997", "2、正常晋升工资",
                                                  "I5808,I5809,C5804", "17 341 1021"},
                                         Expected{"A021", "任铁柱", 2, "925", "3、正常晋升工资",
                                                  "E5808,I5807,E5811", "06 760 195"}),
                         [](const auto& test) { return std::string(test.param.category); });

}  // namespace
