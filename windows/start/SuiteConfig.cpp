#include "start/SuiteConfig.h"

#include <QApplication>
#include <QLabel>
#include <QPointer>
#include <QProgressBar>
#include <QVBoxLayout>

#include "common/Databases.h"
#include "desktop/Messages.h"
#include "files/Files.h"
#include "files/Profile.h"
#include "start/dlgDatabaseSettings.h"

namespace start {

namespace {

constexpr const char* fileName = "suite.ini";
constexpr int lastStep = 7;

QString& programFolder() {
    static QString folder;
    return folder;
}

QPointer<QWidget>& progressWindow() {
    static QPointer<QWidget> window;
    return window;
}

QWidget* makeProgressWindow() {
    auto* window = new QWidget(nullptr, Qt::SplashScreen);
    window->setObjectName("progress");
    auto* bar = new QProgressBar;
    bar->setRange(0, lastStep);
    bar->setTextVisible(false);
    auto* layout = new QVBoxLayout(window);
    layout->setContentsMargins(32, 24, 32, 24);
    layout->addWidget(new QLabel("正在启动，请稍候…"));
    layout->addWidget(bar);
    window->resize(360, 100);
    // It must vanish with the program when nobody closes it.
    QObject::connect(qApp, &QApplication::aboutToQuit, window, &QObject::deleteLater);
    return window;
}

}  // namespace

void SuiteConfig::setAppPath(const QString& folder) {
    programFolder() = folder;
}
QString SuiteConfig::AppPath() {
    return programFolder();
}

QString SuiteConfig::Database() const {
    return read("Login", "Database", common::standardDatabase);
}
QString SuiteConfig::CALDatabase() const {
    return read("Login", "CALDatabase", common::calculationDatabase);
}

// The file argument is accepted for old callers: there is one settings file.
QString SuiteConfig::ReadIni(const QString& section, const QString& key, const QString&) const {
    const QString own = files::Profile(files::writableFile(fileName)).value(section, key);
    if (!own.isNull()) return own;
    return files::Profile(files::fileIn(programFolder(), fileName)).value(section, key);
}

void SuiteConfig::WriteIni(const QString& section, const QString& key, const QString& value,
                           const QString&) const {
    files::Profile(files::writableFile(fileName)).setValue(section, key, value);
}

void SuiteConfig::ShowProgress(int step) const {
    QPointer<QWidget>& window = progressWindow();
    if (!window) window = makeProgressWindow();
    window->findChild<QProgressBar*>()->setValue(step);
    window->show();
    QApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}

void SuiteConfig::CloseProgress() const {
    delete progressWindow().data();
}

bool SuiteConfig::ShowDatabaseSettings(QWidget* parent) const {
    dlgDatabaseSettings dialog(*this, parent);
    return dialog.exec() == QDialog::Accepted;
}

int SuiteConfig::number(const QString& name, int missing) const {
    bool known = false;
    const int value = ReadIni("Remembered", name).toInt(&known);
    return known ? value : missing;
}

QString SuiteConfig::read(const QString& section, const QString& key, const QString& missing) const {
    const QString value = ReadIni(section, key);
    return value.isEmpty() ? missing : value;
}

void SuiteConfig::ShowAbout(QWidget* parent) const {
    desktop::MsgBox(parent, "人事工资管理系统\n机关和事业单位的人员、机构与工资管理", {});
}

}  // namespace start
