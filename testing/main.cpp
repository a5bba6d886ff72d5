#include <gtest/gtest.h>
#include <sqlite3.h>

#include <QApplication>
#include <QDialog>
#include <QFile>
#include <QHash>
#include <QPointer>

#include "ado/Connection.h"
#include "testing/Dialogs.h"
#include "testing/UserFolder.h"

// A database may answer rows in any order. Here those come backwards for which nobody asks one.
static int turnRound(sqlite3* database, char**, const sqlite3_api_routines*) {
    return sqlite3_exec(database, "pragma reverse_unordered_selects=on", nullptr, nullptr, nullptr);
}

// Wages depend on the year: it's the same one whenever the tests run.
class Today : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        ado::setServerTime(QDateTime(QDate(2026, 12, 31), QTime(12, 0)));
    }
};

class Dialogs : public testing::EmptyTestEventListener {
    void OnTestEnd(const testing::TestInfo&) override { testing::missDialogs(); }
};

// Without a display nobody makes a window active again when what stood before it closes.
class Desktop : public QObject {
    bool eventFilter(QObject* object, QEvent* event) override {
        const auto* dialog = qobject_cast<QDialog*>(object);
        if (!dialog) return false;
        if (event->type() == QEvent::Show) before_[object] = QApplication::activeWindow();
        if (event->type() != QEvent::Hide) return false;
        QWidget* window = before_.take(object);
        const QWidget* parent = dialog->parentWidget();
        if (parent && parent->window()->isVisible()) window = parent->window();
        if (window) QApplication::setActiveWindow(window);
        return false;
    }
    QHash<QObject*, QPointer<QWidget>> before_;
};

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    if (testing::GTEST_FLAG(list_tests)) return RUN_ALL_TESTS();
    if (QFile::exists(SUITE_SERVER "/files")) qputenv("TMPDIR", SUITE_SERVER "/files");
    qputenv("LC_ALL", "C.UTF-8");
    qputenv("CUPS_SERVER", "/nowhere");  // no test prints on paper
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    const testing::UserFolder home;  // never the settings of whoever runs the tests
    sqlite3_auto_extension(reinterpret_cast<void (*)()>(turnRound));
    testing::UnitTest::GetInstance()->listeners().Append(new Today);
    testing::UnitTest::GetInstance()->listeners().Append(new Dialogs);
    QApplication application(argc, argv);
    Desktop desktop;
    application.installEventFilter(&desktop);
    return RUN_ALL_TESTS();
}
