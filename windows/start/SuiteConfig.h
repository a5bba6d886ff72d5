#pragma once

#include <QString>
#include <QWidget>

namespace start {

inline constexpr int twipsPerPixel = 15;  // sizes are stored in twips

// The suite's settings file, "suite.ini" in the user's folder, else beside the programs. Callers make a new
// object for nearly every call, so it keeps no state; AppPath belongs to the program.
class SuiteConfig {
  public:
    static void setAppPath(const QString& folder);
    static QString AppPath();

    QString ReadIni(const QString& section, const QString& key, const QString& file = {}) const;
    // What a program only remembers isn't worth a failure: the log has it.
    void WriteIni(const QString& section, const QString& key, const QString& value) const;
    void store(const QString& section, const QString& key, const QString& value) const;  // or throws

    // Values of the last login.
    QString Server() const { return ReadIni("Login", "Server"); }
    void setServer(const QString& server) const { WriteIni("Login", "Server", server); }
    QString UserName() const { return ReadIni("Login", "UserName"); }
    void setUserName(const QString& user) const { WriteIni("Login", "UserName", user); }
    QString Database() const;  // without a login yet those of a new installation
    QString CALDatabase() const;
    // False when the user cancelled.
    bool ShowDatabaseSettings(QWidget* parent = nullptr) const;

    // Remembered values of the windows; a missing one is its default.
    QString PersonCategory() const { return remembered("PersonCategory", "A001"); }
    void setPersonCategory(const QString& value) const { remember("PersonCategory", value); }
    QString UnitCategory() const { return remembered("UnitCategory", "C001"); }
    void setUnitCategory(const QString& value) const { remember("UnitCategory", value); }
    // Where the lists of a user of the suite open; others may work at the same desk.
    QString CurrentUnitCode(const QString& user) const { return remembered("CurrentUnitCode " + user, ""); }
    void setCurrentUnitCode(const QString& user, const QString& value) const {
        remember("CurrentUnitCode " + user, value);
    }
    // PersonTreeWidth, UnitTreeWidth, PersonSplitTop, UnitSplitTop (twips), PersonShowChild, UnitShowChild,
    // PersonShowGrid, UnitShowGrid, ShowStation, AutoFieldCheck, LinkedTableMode (1 or 0)
    int number(const QString& name, int missing = 0) const;
    void setNumber(const QString& name, int value) const { remember(name, QString::number(value)); }
    QString StatusText() const { return remembered("StatusText", ""); }

    void ShowAbout(QWidget* parent = nullptr) const;

  private:
    QString read(const QString& section, const QString& key, const QString& missing) const;
    QString remembered(const QString& name, const QString& missing) const {
        return read("Remembered", name, missing);
    }
    void remember(const QString& name, const QString& value) const { WriteIni("Remembered", name, value); }
};

}  // namespace start
