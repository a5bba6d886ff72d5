/*
 * Reads and stores the connection settings and the last chosen unit in an INI file. Each value is
 * looked up in the file that findFile() yields and then in the one in the program folder;
 * storeUnit() writes to the user's writable file, and login() fills gaps from the login handed
 * over and the suite's configuration.
 */
#include "reportkit/DataFile.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>

#include "files/Files.h"
#include "files/Profile.h"
#include "start/SuiteConfig.h"

namespace reportkit {

namespace {

constexpr auto fileName = "INI/Data.ini", section = "SQL_DB";

}  // namespace

QString DataFile::value(const char* key) const {
    // Only a null value falls through to the other file; an entry that is present but empty counts
    // as given.
    const QString own = files::Profile(files::findFile(appPath_, fileName)).value(section, key);
    return own.isNull() ? files::Profile(files::fileIn(appPath_, fileName)).value(section, key) : own;
}

// The file may hold a password, so it belongs to its owner alone from the beginning.
void DataFile::storeUnit(const QString& code, const QString& name) const {
    const QString path = files::writableFile(fileName);
    QDir().mkpath(QFileInfo(path).path());
    QFile file(path);
    constexpr auto ownerOnly = QFile::ReadOwner | QFile::WriteOwner;
    // NewOnly creates the file with narrow rights at once and never touches an existing one, whose
    // rights the next step narrows before anything is written.
    if (!file.exists() && file.open(QFile::NewOnly | QFile::WriteOnly, ownerOnly)) file.close();
    file.setPermissions(ownerOnly);
    const files::Profile profile(path);
    profile.setValue(section, "CODE", code);
    profile.setValue(section, "CODE_D", name);
}

ado::Login DataFile::login(const ado::Login& handedOver) const {
    const start::SuiteConfig config;
    const auto either = [](const QString& one, const QString& other) { return one.isEmpty() ? other : one; };
    ado::Login out{either(handedOver.server, config.Server()),
                   either(value("SQL_DATA"), either(handedOver.database, config.Database())),
                   value("SQL_NAME"), value("SQL_PASSWORD")};
    // The password of one user is none of another.
    if (out.user.isEmpty() || out.user.compare(handedOver.user, Qt::CaseInsensitive) == 0) {
        out.user = either(out.user, handedOver.user);
        out.password = either(out.password, handedOver.password);
    }
    return out;
}

}  // namespace reportkit
