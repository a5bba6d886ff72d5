#pragma once

#include <QMainWindow>
#include <QMap>
#include <initializer_list>
#include <map>

#include "start/Commands.h"

namespace staff {

// The menus and tool bars of the main window. Families of commands fill them without knowing of each other:
// a number says where an entry stands, and a line parts those with different whole numbers.
//
//   menus.place("mnuEdit", {{4.1, "mnuEditPicture"}, {4.3, "mnuEditMedia"}});
class Menus {
  public:
    Menus(QMainWindow& window, start::Commands& commands) : window_(window), commands_(commands) {}

    struct Entry {
        double place;
        const char* command;  // its key; "mnuCut=清空(&X)": with another caption
    };
    // A command that opens a menu, hidden while nobody places anything there.
    void add(const start::Command& command);
    // A menu beside a command that does something itself.
    void addBeside(const QString& command);
    // In a menu, by the key of its command, or in a bar, by its name. Commands that nobody has declared are
    // passed over.
    void place(const QString& where, std::initializer_list<Entry> entries);
    void build();  // once, when all families are there

  private:
    QStringList sorted(const QString& where) const;

    QMainWindow& window_;
    start::Commands& commands_;
    QStringList menus_, beside_;
    QMap<QString, std::multimap<double, QString>> entries_;
};

}  // namespace staff
