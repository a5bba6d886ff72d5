#include "start/Commands.h"

#include <QCursor>
#include <QKeySequence>
#include <QScopedValueRollback>
#include <QToolButton>

#include "start/Icons.h"

namespace start {

namespace {

constexpr const char *rightOf = "right", *possible = "possible";

}  // namespace

Commands::Commands(QWidget* window, const QString& title, desktop::Icon icon)
    : QObject(window), window_(window), title_(title), icon_(icon) {}

QAction* Commands::add(const Command& command) {
    auto* action = new QAction(start::icon(command.icon), command.caption, window_);
    action->setObjectName(command.key);
    action->setShortcut(QKeySequence(command.shortcut));
    if (!command.tip.isEmpty())
        action->setToolTip(command.shortcut.isEmpty() ? command.tip
                                                      : command.tip + "（" + command.shortcut + "）");
    action->setProperty(rightOf, command.right);
    action->setProperty(possible, true);
    if (command.step)
        connect(action, &QAction::triggered, this, [this, action, step = command.step, ready = ready_] {
            run([&] {
                if (!ready || ready()) return step();
                if (action->isCheckable()) action->toggle();  // back to where it was
            });
        });
    actions_.insert(command.key, action);
    update(action);
    return action;
}

void Commands::place(QWidget* where, const QStringList& keys) {
    for (const QString& entry : keys) {
        const QString key = entry.section('=', 0, 0), caption = entry.section('=', 1);
        if (key == "|") {
            auto* line = new QAction(where);
            line->setSeparator(true);
            where->addAction(line);
        } else if (actions_.contains(key)) {
            where->addAction(caption.isEmpty() ? actions_[key] : shownAs(where, key, caption));
        }
    }
}

// Another caption for the same command: it follows the state of the command's own action.
QAction* Commands::shownAs(QWidget* where, const QString& key, const QString& caption) {
    QAction* action = actions_[key];
    auto* shown = new QAction(action->icon(), caption, where);
    shown->setToolTip(action->toolTip());
    shown->setMenu(action->menu());
    shown->setCheckable(action->isCheckable());
    const auto follow = [action, shown] {
        shown->setEnabled(action->isEnabled());
        shown->setVisible(action->isVisible());
        shown->setChecked(action->isChecked());
    };
    follow();
    connect(action, &QAction::changed, shown, follow);
    connect(shown, &QAction::triggered, action, [action, follow] {
        action->trigger();
        follow();
    });
    return shown;
}

void Commands::setRights(const common::Rights& rights) {
    functions_ = rights.OperPriv;
    for (QAction* action : std::as_const(actions_)) update(action);
}

void Commands::enable(const QString& key, bool isPossible) {
    if (QAction* action = actions_.value(key)) {
        action->setProperty(possible, isPossible);
        update(action);
    }
}

void Commands::update(QAction* action) {
    const QString right = action->property(rightOf).toString();
    action->setEnabled(action->property(possible).toBool() && (right.isEmpty() || functions_.has(right)));
}

bool Commands::run(const std::function<void()>& step) {
    if (busy_) return false;
    bool isDone;
    {
        const QScopedValueRollback<bool> busy(busy_, true);
        isDone = desktop::attempt(window_, title_, step, icon_);
    }
    // A button that opened a menu or a dialog, or was hidden, isn't told that the mouse has left.
    for (auto* button : window_->findChildren<QToolButton*>())
        if (button->underMouse() &&
            (!button->isVisible() || !button->rect().contains(button->mapFromGlobal(QCursor::pos())))) {
            button->setAttribute(Qt::WA_UnderMouse, false);
            button->update();
        }
    emit done();
    return isDone;
}

}  // namespace start
