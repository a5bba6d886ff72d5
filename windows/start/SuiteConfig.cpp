/*
 * Reads and writes the settings of the suite. A value is looked up in the user's file first and
 * then in the one beside the programs, while writing touches only the user's. The program folder
 * is shared by all objects, so setAppPath has to run before the second file can be found.
 */
#include "start/SuiteConfig.h"

#include "common/Databases.h"
#include "desktop/Messages.h"
#include "files/Files.h"
#include "files/Log.h"
#include "files/Profile.h"
#include "start/dlgDatabaseSettings.h"

namespace start {

namespace {

constexpr const char* fileName = "suite.ini";

QString& programFolder() {
    static QString folder;
    return folder;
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
    // Only a null value leads on to the other file: an empty one that the user has stored counts.
    if (!own.isNull()) return own;
    return files::Profile(files::fileIn(programFolder(), fileName)).value(section, key);
}

void SuiteConfig::WriteIni(const QString& section, const QString& key, const QString& value) const {
    // Failures of store end in tolerate; who must know of them calls store itself.
    files::tolerate("settings", [&] { store(section, key, value); });
}

void SuiteConfig::store(const QString& section, const QString& key, const QString& value) const {
    files::Profile(files::writableFile(fileName)).setValue(section, key, value);
}

bool SuiteConfig::ShowDatabaseSettings(QWidget* parent) const {
    dlgDatabaseSettings dialog(*this, parent);
    return dialog.exec() == QDialog::Accepted;
}

int SuiteConfig::number(const QString& name, int missing) const {
    bool known = false;
    // A stored 0 is a value; empty text or "abc" gives the default.
    const int value = ReadIni("Remembered", name).toInt(&known);
    return known ? value : missing;
}

QString SuiteConfig::read(const QString& section, const QString& key, const QString& missing) const {
    const QString value = ReadIni(section, key);
    // Unlike in ReadIni, an empty value counts as missing here.
    return value.isEmpty() ? missing : value;
}

void SuiteConfig::ShowAbout(QWidget* parent) const {
    desktop::MsgBox(parent, "人事工资管理系统\n机关和事业单位的人员、机构与工资管理", {});
}

}  // namespace start
