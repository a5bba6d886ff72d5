#pragma once

#include <QStringList>
#include <QWidget>
#include <optional>

namespace cards {

// A long text; nothing when cancelled.
std::optional<QString> editMemo(QWidget* parent, const QString& text);

// Lets the user choose down to which step to undo, or redo, of those given from the first to the last.
// Answers how many, 0 when cancelled.
enum class Way { Undo, Redo };
int chooseSteps(QWidget* parent, const QStringList& steps, Way way);

}  // namespace cards
