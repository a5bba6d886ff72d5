/*
 * Collects which command goes into which menu or bar, and fills them in one pass at the end.
 * Families may call place before the commands exist, because it just notes their keys and build
 * looks them up. addBeside, however, needs its command declared already.
 */
#include "staff/Menus.h"

#include <QMenu>
#include <QToolBar>
#include <QToolButton>
#include <algorithm>

namespace staff {

namespace {

// Another way than the tool bar. Only what stands in a menu has another caption there, and so no name.
bool hasKey(const QAction& action) {
    return action.objectName().isEmpty() || !action.shortcut().isEmpty() ||
           std::ranges::any_of(action.associatedObjects(),
                               [](QObject* each) { return qobject_cast<QMenu*>(each) != nullptr; });
}

}  // namespace

void Menus::add(const start::Command& command) {
    auto* menu = new QMenu(&window_);
    menu->setObjectName(command.key + "Menu");
    commands_.add(command)->setMenu(menu);
    menus_ << command.key;
}

void Menus::addBeside(const QString& command) {
    commands_[command]->setMenu(new QMenu(&window_));
    beside_ << command;
}

void Menus::place(const QString& where, std::initializer_list<Entry> entries) {
    // The multimap sorts by place and keeps equal places in order of arrival.
    for (const Entry& each : entries) entries_[where].emplace(each.place, each.command);
}

QStringList Menus::sorted(const QString& where) const {
    QStringList out;
    int group = 0;
    for (const auto& [place, entry] : entries_.value(where)) {
        if (!commands_[entry.section('=', 0, 0)]) continue;
        // Places 4.1, 4.3 and 5.2 give two entries, a “|” and the third. Undeclared commands are
        // passed over before this test, so they leave no doubled line.
        if (!out.isEmpty() && int(place) != group) out << "|";
        group = int(place);
        out << entry;
    }
    return out;
}

void Menus::build() {
    for (const QString& menu : std::as_const(menus_)) {
        const QStringList entries = sorted(menu);
        commands_.place(commands_[menu]->menu(), entries);
        commands_[menu]->setVisible(!entries.isEmpty());
    }
    for (const QString& command : std::as_const(beside_))
        commands_.place(commands_[command]->menu(), sorted(command));
    for (const QString& where : entries_.keys())
        if (auto* bar = window_.findChild<QWidget*>(where)) commands_.place(bar, sorted(where));
    for (const QToolBar* bar : window_.findChildren<QToolBar*>())
        for (auto* button : bar->findChildren<QToolButton*>()) {
            const QAction* action = button->defaultAction();
            if (!action) continue;
            // With InstantPopup a click opens the menu; with MenuButtonPopup it runs the command,
            // and the arrow opens the menu.
            if (action->menu())
                button->setPopupMode(beside_.contains(action->objectName()) ? QToolButton::MenuButtonPopup
                                                                            : QToolButton::InstantPopup);
            if (!hasKey(*action)) button->setFocusPolicy(Qt::TabFocus);
        }
}

}  // namespace staff
