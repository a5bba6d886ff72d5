/*
 * Keeps a window's answers to main menu commands in a table by name, each with its step and two
 * tests that are asked anew every time. Subclasses fill it with answer() or answerLike(), and the
 * main menu asks and runs by name. Closing and handing over a query's result are settled here too.
 */
#include "staff/ChildWindow.h"

#include "staff/MainForm.h"

namespace staff {

ChildWindow::ChildWindow(MainForm& main) : main_(main), session_(main.session()) {}

bool ChildWindow::isPossible(const QString& command) const {
    const auto found = answers_.constFind(command);
    return found != answers_.constEnd() && found->isPossible();
}

bool ChildWindow::isOn(const QString& command) const {
    const auto found = answers_.constFind(command);
    return found != answers_.constEnd() && found->isOn();
}

void ChildWindow::run(const QString& command) {
    // The test also proves that the entry exists, so the subscript can't insert an empty one.
    if (isPossible(command)) answers_[command].step();
}

void ChildWindow::answer(const QString& command, std::function<void()> step, std::function<bool()> isPossible,
                         std::function<bool()> isOn) {
    answers_.insert(command, {std::move(step), std::move(isPossible), std::move(isOn)});
}

void ChildWindow::answerLike(const QHash<QString, QString>& keys, const start::Commands& commands) {
    for (auto each = keys.begin(); each != keys.end(); ++each)
        answer(
            each.key(), [action = commands[each.value()]] { action->trigger(); },
            [action = commands[each.value()]] { return action->isEnabled() && action->isVisible(); });
}

void ChildWindow::closeEvent(QCloseEvent* event) {
    event->setAccepted(mayClose());
    // Only a window that really closes leaves; a refusal by mayClose() keeps it.
    if (event->isAccepted()) main_.leave(*this);
}

queries::Scope ChildWindow::scope() const {
    return {session_.viewer(), treelocal()};
}

queries::QueryResult ChildWindow::found() const {
    queries::QueryResult out = result;
    // An answer that means everybody stays unrestricted; any other is narrowed to those shown
    // here.
    if (!out.isEverybody()) out.replace(shownOf(out.cxstring()));
    return out;
}

}  // namespace staff
