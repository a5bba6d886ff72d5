/*
 * Two stacks of steps, done and undone, in which the last element is the next to be moved by undo
 * or redo, so neither may be called on an empty one.
 */
#include "cards/CardHistory.h"

namespace cards {

QString stepText(const common::FieldValues& texts, const common::Field& field, const QVariant& before,
                 const QVariant& after) {
    const QString was = texts.text(field, before);
    return "指标项" + field.caption + "的值由 " + (was.isEmpty() ? QString("空值") : was) + " 修改为： " +
           texts.text(field, after);
}

void CardHistory::add(const Step& step) {
    if (step.act) forgetTyped();
    undone_.clear();
    done_.append(step);
    if (done_.size() > most) done_.removeFirst();
}

void CardHistory::undo() {
    const Step step = done_.takeLast();
    // A step written to the database leaves the history and can't be redone.
    if (!step.act) undone_.append(step);
}

void CardHistory::redo() {
    // Doesn't go through add, which would drop the steps still to be redone.
    done_.append(undone_.takeLast());
}

void CardHistory::forgetTyped() {
    done_.removeIf([](const Step& step) { return !step.act; });
    undone_.clear();
}

void CardHistory::clear() {
    done_.clear();
    undone_.clear();
}

}  // namespace cards
