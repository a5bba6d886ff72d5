#include "start/Commands.h"

#include <QApplication>
#include <QCursor>
#include <QKeySequence>
#include <QRegularExpression>
#include <QScopedValueRollback>
#include <QToolButton>

#include "common/Refuse.h"
#include "start/Icons.h"

namespace start {

namespace {

constexpr const char *rightOf = "right", *possible = "possible";

// Who knows a command from one program finds it in the others by its picture. A command of its own meaning,
// such as the one that dissolves a unit, names another.
QString usualIcon(QString caption) {
    static const QHash<QString, QString> icons{
        {"选择", "person"},     {"编辑", "edit"},       {"保存", "save"},      {"刷新", "refresh"},
        {"增加", "add"},        {"插入", "insert"},     {"删除", "remove"},    {"撤消", "undo"},
        {"清空", "clear"},      {"计算", "calculator"}, {"审核", "check"},     {"指标审核", "check"},
        {"查找", "search"},     {"查找定位", "search"}, {"查询", "query"},     {"简单查询", "query"},
        {"预览", "preview"},    {"打印", "print"},      {"批打", "prints"},    {"导出", "output"},
        {"另存为", "output"},   {"输出数据", "output"}, {"发送", "send"},      {"上报", "send"},
        {"接收", "receive"},    {"设置", "settings"},   {"选项", "settings"},  {"登记表", "approval"},
        {"花名册", "roster"},   {"统计表", "count"},    {"汇总表", "count"},   {"业务花名册", "roster"},
        {"照片", "picture"},    {"子集", "subset"},     {"目录", "structure"}, {"模板", "approval"},
        {"详细信息", "person"}, {"返回", "back"},       {"关闭", "back"},      {"退出", "exit"},
        {"审批表", "approval"}, {"内容", "help"},       {"帮助内容", "help"}};
    static const QRegularExpression decoration(R"(\(&.\)|[\s….])");  // "退 出(&X)…"
    return icons.value(caption.remove(decoration));
}

}  // namespace

Commands::Commands(QWidget* window, const QString& title, desktop::Icon icon)
    : QObject(window), window_(window), title_(title), icon_(icon) {}

QAction* Commands::add(const Command& command) {
    const bool isUsual = command.icon.isEmpty() && command.step;
    auto* action = new QAction(start::icon(isUsual ? usualIcon(command.caption) : command.icon),
                               command.caption, window_);
    action->setObjectName(command.key);
    // The letter of the menu opens nothing in a tool bar.
    if (const qsizetype letter = command.caption.indexOf("(&"); letter > 0)
        action->setIconText(command.caption.first(letter));
    action->setShortcut(QKeySequence(command.shortcut));
    if (!command.tip.isEmpty())
        action->setToolTip(command.shortcut.isEmpty() ? command.tip
                                                      : command.tip + "（" + command.shortcut + "）");
    action->setProperty(rightOf, command.right);
    action->setProperty(possible, true);
    if (command.step)
        connect(action, &QAction::triggered, this, [this, action, step = command.step, ready = ready_] {
            run([&] {
                const bool wasAllowed = isAllowed(action), isReady = !ready || ready(),
                           isTaken = wasAllowed && !isAllowed(action);
                if (isReady && !isTaken) return step();
                if (action->isCheckable()) action->toggle();  // back to where it was
                if (isReady) common::refuse("您没有此功能的权限！");
            });
        });
    actions_.insert(command.key, action);
    update(action);
    return action;
}

void Commands::place(QWidget* where, const QStringList& keys) {
    if (auto* bar = qobject_cast<QToolBar*>(where)) bar->setToolButtonStyle(Qt::ToolButtonFollowStyle);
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

void Commands::placeAlone(QToolBar* bar, const QStringList& keys) {
    place(bar, keys);
    for (auto* button : bar->findChildren<QToolButton*>()) button->setFocusPolicy(Qt::TabFocus);
    connect(qApp, &QApplication::focusChanged, bar, [this, bar](QWidget* from, QWidget* to) {
        if (from && bar->isAncestorOf(to) && !bar->isAncestorOf(from)) worksIn_ = from;
    });
}

// Another caption for the same command: it follows the state of the command's own action.
QAction* Commands::shownAs(QWidget* where, const QString& key, const QString& caption) {
    QAction* action = actions_[key];
    window_->addAction(action);  // its own keys need a place in the window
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

bool Commands::isAllowed(const QAction* action) const {
    const QString right = action->property(rightOf).toString();
    return right.isEmpty() || functions_.has(right);
}

void Commands::update(QAction* action) {
    action->setEnabled(action->property(possible).toBool() && isAllowed(action));
}

bool Commands::run(const std::function<void()>& step) {
    if (busy_) return false;
    const auto keysIn = [this] { return qobject_cast<QToolButton*>(window_->window()->focusWidget()); };
    const QPointer<QToolButton> pressed = keysIn();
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
    // A button that can't be pressed any more hands the keys on to the next one, which nobody chose.
    if (pressed && !pressed->isEnabled() && keysIn() && worksIn_) worksIn_->setFocus();
    return isDone;
}

}  // namespace start
