#pragma once

#include <QAction>
#include <QHash>
#include <QPointer>
#include <QStringList>
#include <QToolBar>
#include <functional>

#include "common/Rights.h"
#include "desktop/Messages.h"

namespace start {

// Something that the user can do in a window.
struct Command {
    QString key, caption;
    std::function<void()> step = {};  // none: an entry that opens a menu, or one that is only pressed down
    QString icon = {};                // none: the one that commands with this caption have everywhere
    QString shortcut = {}, tip = {};
    QString right = {};  // function that the user needs, such as "FUNC_WORK_EDIT"
};

// The commands of a window. Each is declared once; menus, tool bars and pop-up menus name it by its key.
//
//   commands_.add({"Refresh", "刷新", [this] { refresh(); }, "refresh", "F5"});
//   commands_.place(ui_->toolbar, {"Refresh", "|", "Close"});
class Commands : public QObject {
    Q_OBJECT
  public:
    // The title and icon are those of the message that tells a failure.
    Commands(QWidget* window, const QString& title, desktop::Icon icon = desktop::Icon::Warning);

    QAction* add(const Command& command);
    // Commands that are added from now on run only when this answers True. It writes what is being typed.
    void require(std::function<bool()> ready) { ready_ = std::move(ready); }
    QAction* operator[](const QString& key) const { return actions_.value(key); }  // null: there is none
    // In this order; "|" is a line between groups, "Modify=修改(&E)" another caption, a missing key is passed
    // over.
    void place(QWidget* where, const QStringList& keys);
    // In a window without menus: Tab leads to the buttons, too.
    void placeAlone(QToolBar* bar, const QStringList& keys);

    // A command can be used when the window allows it and the user has the right.
    void setRights(const common::Rights& rights);
    void enable(const QString& key, bool isPossible);

    // Runs one step at a time. A failure is written to the log and shown, and answers False.
    bool run(const std::function<void()>& step);
    bool isBusy() const { return busy_; }

  signals:
    void done();  // a step has ended, well or not

  private:
    QAction* shownAs(QWidget* where, const QString& key, const QString& caption);
    bool isAllowed(const QAction* action) const;
    void update(QAction* action);

    QWidget* window_;
    QString title_;
    desktop::Icon icon_;
    QHash<QString, QAction*> actions_;
    std::function<bool()> ready_;
    common::Granted functions_ = common::Granted::everything();
    QPointer<QWidget> worksIn_;  // had the keys before Tab led to a button
    bool busy_ = false;
};

}  // namespace start
