#pragma once

#include <QString>

#include "ado/Connection.h"

namespace reportkit {

// "INI/Data.ini": with what the tool connects, and the unit chosen last. The user's own file comes first;
// what it lacks is taken from the one beside the programs.
class DataFile {
  public:
    explicit DataFile(const QString& appPath) : appPath_(appPath) {}
    QString UnitCode() const { return value("CODE"); }
    QString UnitName() const { return value("CODE_D"); }
    void storeUnit(const QString& code, const QString& name) const;

    // As the file says; what is missing there as at the login that was handed over. Without a password for
    // this user somebody has to be asked.
    ado::Login login(const ado::Login& handedOver) const;

  private:
    QString value(const char* key) const;  // null: missing
    QString appPath_;
};

}  // namespace reportkit
